// A sentence in plain characters, cut into clauses that each know where in the player's text they stand.

/** A stretch of a sentence without blanks and quotes. */
export interface Clause {
  text: string;
  /** Where in the sentence each of its characters stands. */
  places: readonly number[];
}

export interface Span {
  start: number;
  end: number;
}

export function splitClauses(sentence: string): Clause[] {
  const text: string[] = [];
  const places: number[] = [];
  for (const { 0: sign, index } of sentence.matchAll(/[^\s「」『』“”‘’"'《》【】[\]。！？!?]/g)) {
    text.push(FULL_WIDTH.test(sign) ? String.fromCharCode(sign.charCodeAt(0) - 0xfee0) : sign);
    places.push(index);
  }
  const whole = { text: text.join(''), places };
  const clauses: Clause[] = [];
  let start = 0;
  for (const { 0: joint, index } of whole.text.matchAll(JOINTS)) {
    clauses.push(part(whole, start, index));
    start = index + joint.length;
  }
  return [...clauses, part(whole, start)].filter(({ text: words }) => words !== '');
}

export function part({ text, places }: Clause, start: number, end = text.length): Clause {
  return { text: text.slice(start, end), places: places.slice(start, end) };
}

/** Where the clause stands in the sentence. */
export function spanOf({ places }: Clause): Span {
  return { start: places[0] ?? 0, end: (places.at(-1) ?? -1) + 1 };
}

const FULL_WIDTH = /[０-９％＋－．]/;
/** Also where a duration begins or ends without a comma, and between two amounts: 10点体力和5点咒力. */
const JOINTS =
  /[，,；;：:、（）()]+|并且|并|且|同时|然后|以及|[和与](?=(?:\d|[一二两三四五六七八九十百]+点))|(?=持续[\d一二两三四五六七八九十百])|(?<=永久)|(?<=回合(?:之?内)?)(?=每个?回合)|(?<=[\d一二两三四五六七八九十百]个?(?:回合|轮)之?内)/g;

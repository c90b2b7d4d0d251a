// A sentence in plain characters, cut into clauses that each know where in the player's text they stand.
import { toPlainCharacter } from './characters.ts';
import { ADDRESS, COMING, NUMBER, OF_NAME, ROUNDS } from './words.ts';

/** A stretch of a sentence without blanks and quotes. */
export interface Clause {
  text: string;
  /** Where in the sentence each of its characters stands. */
  places: readonly number[];
  /** What stands before it: a comma, a semicolon, a number of its own. */
  mark?: string;
}

export interface Span {
  start: number;
  end: number;
}

/** Loosely, a blank counts as a comma, and so does the place where one was forgotten. */
export function splitClauses(sentence: string, isLoose = false): Clause[] {
  const text: string[] = [];
  const places: number[] = [];
  for (const { 0: sign, index } of sentence
    .replace(ENDING, '')
    .matchAll(isLoose ? SIGNS_AND_BLANKS : SIGNS)) {
    const plain = isLoose && HIM.test(sentence.slice(index)) ? '他方' : toPlainCharacter(sign);
    text.push(plain);
    places.push(...Array.from(plain, () => index));
  }
  const whole = withTimeFirst({ text: text.join(''), places });
  const clauses: Clause[] = [];
  let start = 0;
  let mark = '';
  const add = (end?: number) => clauses.push({ ...part(whole, start, end), mark });
  for (const { 0: joint, index } of whole.text.matchAll(isLoose ? LOOSE_JOINTS : JOINTS)) {
    if (index > start) {
      add(index);
      mark = '';
    }
    mark += joint;
    start = index + joint.length;
  }
  add();
  return clauses.filter(({ text: words }) => words !== '');
}

export function part({ text, places }: Clause, start: number, end = text.length): Clause {
  return { text: text.slice(start, end), places: places.slice(start, end) };
}

/** Where the clause stands in the sentence. */
export function spanOf({ places }: Clause): Span {
  return { start: Math.min(...places), end: Math.max(-1, ...places) + 1 };
}

/** What closes a sentence and says nothing, as in 恢复20点体力~ */
export const ENDING = /[。！？!?.．~～…\s]+$/;

/** Without marks, and without 也 before a deed, where it says nothing. A blank stays before the number of a point. */
const SIGNS =
  /(?!也[恢回获失损掉扣少减降提增加翻造受使让给对有+-])[^\s「」『』“”‘’"'《》【】[\]。！？!?]|\s(?=\d{1,2}[.、]\D)/g;
const SIGNS_AND_BLANKS = new RegExp(SIGNS.source.replace('\\s', ''), 'g');
/** Loosely he is the enemy, but 他化达到3层 speaks of 他化, and 「她的歌」 is a name. */
const HIM = new RegExp(`^[他她](?!${OF_NAME}|[^「“]*[」”])`);

/** Where a duration begins or ends without a comma, and between two amounts: 10点体力和5点咒力. */
const JOINT = [
  // 每有1层剑意，伤害提高5点 is one statement.
  '(?<!每有?[一1]?层[^，,\\d]{0,20})[，,；;：:、（）()]+',
  '并且|并|且|同时|然后|以及',
  // 1. 2. and ① ②
  String.raw`(?:^|\s|(?<=[；;，,：:]))\d{1,2}[.、](?=\D)|[①-⑨]`,
  String.raw`[和与](?=(?:\d|[一二两三四五六七八九十百]+点))`,
  `(?=(?:持续|维持|存在)(?:${NUMBER})|连续(?:${ROUNDS}))`,
  '(?<=永久|(?:本场|整场)战斗[中内]?)(?![中内])',
  '(?<=回合(?:之?内)?)(?=每个?回合)',
  `(?<=(?:${ROUNDS})之?内)`,
  `(?<=${COMING}(?:${ROUNDS})里?)(?!之?内|后|里)`,
].join('|');
const JOINTS = new RegExp(JOINT, 'g');
const LOOSE_JOINTS = new RegExp(
  [
    JOINT,
    String.raw`\s+`,
    String.raw`(?<=战斗|作战|攻击)(?=\d+个?回合)`,
    '(?:但是?|不过|再|又)(?=[使让给对敌自我恢回获造失消损加扣伤受])',
    '(?=换[取来])',
    String.raw`(?<=\d(?:点?(?:体力|咒力|血|蓝|伤害)|%|层[^，,\d]{1,4}|回合))(?=恢复|回复|获得|失去|造成|使(?!用)|让|令|附加|施加|召唤|伤害提高|受到)`,
  ].join('|'),
  'g',
);

/** 敌方每回合失去… is read as 每回合敌方失去…: what says when stands before who. */
function withTimeFirst(clause: Clause): Clause {
  const { index = 0, groups: { address = '', time = '' } = {} } = WHO_AND_WHEN.exec(clause.text) ?? {};
  if (!time) return clause;
  const from = index + address.length;
  const to = from + time.length;
  const others = withTimeFirst(part(clause, to));
  const pieces = [part(clause, 0, index), part(clause, from, to), part(clause, index, from), others];
  return { text: pieces.map(({ text }) => text).join(''), places: pieces.flatMap(({ places }) => places) };
}

const WHO_AND_WHEN = new RegExp(
  `(?<address>${ADDRESS})(?<time>在?(?:每个?回合(?:开始|结束)?[时都]?|下{1,2}一?个?(?:回合|轮)|(?:本|这一?个?)回合[内中]?|${COMING}(?:${ROUNDS})(?:之?内)?|(?:${ROUNDS})(?:之?内|[之以]?后)))`,
);

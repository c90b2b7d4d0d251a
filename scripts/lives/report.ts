// The census as a page of text.
import type { WheelsDocument } from '../../game/life-wheel/types.ts';
import { formatWheelCode } from '../../game/life-wheel/wheel-data.ts';
import { describeTally, percent, section } from '../tally.ts';
import { type Census, joinLine, readableRecords } from './census.ts';
import type { Life } from './life.ts';

/**
 * The order of the rows is the order of the sections on the page. Each key must name a tally in
 * the census's questions, and the number goes to describeTally with it.
 */
const QUESTIONS: readonly [question: keyof Census['questions'], heading: string, most: number][] = [
  ['ending', 'Endings', 9],
  ['grade', 'Grades', 12],
  ['identity', 'Identities', 12],
  ['faction', 'Factions', 12],
  ['deathPeriod', 'Deaths by period', 12],
  ['deathCause', 'Last lines of the dead', 25],
];

/**
 * Both the number of lives and the seconds are divisors here, so neither may be zero.
 */
export function describeCensus(
  census: Census,
  wheels: WheelsDocument,
  seconds: number,
  cores: number,
): string {
  const { lives } = census;
  // Keys of the texts read "title → result", and what stands before the first arrow is the title.
  const asked = new Set([...census.texts.keys()].map((line) => line.split(' → ')[0]));
  // A wheel is listed only if neither its code nor its title turned up. One that shares its title
  // with a wheel that was asked therefore stays off the list.
  const neverSpun = wheels.wheels.filter(
    (wheel) => !census.wheels.has(formatWheelCode(wheel.dbId)) && !asked.has(wheel.title),
  );
  return [
    `${lives} lives in ${seconds.toFixed(1)} s on ${cores} cores: ${Math.round(lives / seconds)} a second.`,
    `${(census.lines / lives).toFixed(1)} lines a life; two lives share ${percent(census.sharedLines, census.comparedLines).trim()} of them.`,
    ...QUESTIONS.map(([question, heading, most]) =>
      section(heading, describeTally(census.questions[question], lives, most)),
    ),
    section('Lines that come up most', describeTally(census.texts, lives, 25)),
    section(
      'Wheels never spun',
      neverSpun.map((wheel) => `${formatWheelCode(wheel.dbId)} ${wheel.title}`),
    ),
    section('Options never drawn', [...describeNeverDrawn(census)]),
  ].join('\n');
}

function* describeNeverDrawn({ wheels, texts }: Census): Generator<string> {
  for (const [key, { titles, spins, options }] of wheels)
    for (const { text, selectable, bestChance } of options.filter(Boolean)) {
      // One wheel can carry several titles, and a draw under one of them is enough to leave the
      // option out.
      if ([...titles].some((title) => texts.has(joinLine(title, text)))) continue;
      const reason =
        selectable === 0
          ? `weighed 0 in ${spins} audited spins`
          : `could come up in ${selectable} of ${spins} audited spins, at best with ${percent(bestChance, 1).trim()}`;
      yield `${key} ${joinLine([...titles].join(' / '), text)}: ${reason}`;
    }
}

/** The life as its player reads it. */
export function tellLife(life: Life): string {
  // Carried from record to record, so a heading comes only where the stage changes. It starts
  // undefined, which gives the first record its heading.
  let stage: string | undefined;
  const lines = readableRecords(life).flatMap((record) => {
    const heading = record.stage === stage ? [] : [`  【${record.stage}】`];
    stage = record.stage;
    return [...heading, `    ${record.title} → ${record.result}`];
  });
  return [`\nLife ${life.seed}: ${life.ending}`, ...lines].join('\n');
}

// What thousands of lives have in common, counted. Counts of several workers add up.
import type { WheelRecord } from '../../game/life-wheel/result-types.ts';
import { formatWheelCode } from '../../game/life-wheel/wheel-data.ts';
import { add, type Tally } from '../tally.ts';
import type { Life } from './life.ts';

/** From the audited lives: how often an option could have come up, and its best chance. */
interface OptionCount {
  text: string;
  selectable: number;
  /**
   * The highest probability seen in one draw, not an average.
   */
  bestChance: number;
}

export interface WheelCount {
  /** One wheel may be asked under several titles. */
  titles: Set<string>;
  /**
   * Counts only records that carry a snapshot of their options, so it can stay below the number of
   * times the wheel was drawn.
   */
  spins: number;
  options: OptionCount[];
}

export interface Census {
  lives: number;
  /**
   * A multiple draw is one line here but several entries in `texts`, so the two totals can differ.
   */
  lines: number;
  questions: Record<'ending' | 'grade' | 'identity' | 'faction' | 'deathPeriod' | 'deathCause', Tally>;
  /** Question and answer as a player reads them; each pick of a multiple draw by itself. */
  texts: Tally;
  wheels: Map<string, WheelCount>;
  /** Of neighbouring lives: how many answers both have, of how many. */
  sharedLines: number;
  /**
   * The lines of the later life alone, as the measure for `sharedLines`.
   */
  comparedLines: number;
}

export function createCensus(): Census {
  return {
    lives: 0,
    lines: 0,
    questions: {
      ending: new Map(),
      grade: new Map(),
      identity: new Map(),
      faction: new Map(),
      deathPeriod: new Map(),
      deathCause: new Map(),
    },
    texts: new Map(),
    wheels: new Map(),
    sharedLines: 0,
    comparedLines: 0,
  };
}

export const readableRecords = (life: Life): WheelRecord[] =>
  life.records.filter((record) => !record.skipped);

export const joinLine = (title: string, text: string): string => `${title} → ${text}`;

/**
 * Keeps the result of a multiple draw whole, so two lives share that line only if all its picks
 * agree in the same order.
 */
const lineOf = (record: WheelRecord): string => joinLine(record.title, record.result);

export function countLife(census: Census, life: Life, neighbour?: Life): void {
  const records = readableRecords(life);
  const { questions } = census;
  census.lives += 1;
  census.lines += records.length;
  add(questions.ending, life.ending);
  add(questions.grade, life.flags.sorcererGradeLabel ?? '（没有评级）');
  // An override goes before the identity, and an empty text counts as none. The grade above falls
  // back only on null or undefined.
  add(questions.identity, life.flags.identityOverride || life.flags.identity || '（没有身份）');
  add(questions.faction, life.flags.faction || '未定');
  if (life.flags.dead) {
    // The last line before the closing wheels is the one that killed.
    const last = records.findLast((record) => !record.nodeId?.startsWith('final-'));
    // A dead life without such a line still counts here, under an empty period, but adds no cause.
    add(questions.deathPeriod, last?.stage ?? '');
    if (last) add(questions.deathCause, lineOf(last));
  }
  for (const record of records) {
    // Under the title T, a multiple draw with the result "A；B" adds "T → A" and "T → B".
    const texts = record.type === 'multiDraw' ? record.result.split('；') : [record.result];
    for (const text of texts) add(census.texts, joinLine(record.title, text));
    countDraw(census.wheels, record);
  }
  if (neighbour) {
    // Repeated lines count each time: a life with A, A, B beside a neighbour with A, C shares 2 of
    // 3.
    const others = new Set(readableRecords(neighbour).map(lineOf));
    census.sharedLines += records.filter((record) => others.has(lineOf(record))).length;
    census.comparedLines += records.length;
  }
}

function countDraw(wheels: Census['wheels'], record: WheelRecord): void {
  const snapshot = record.optionsSnapshot;
  if (!snapshot) return;
  // Only a null id falls back to the node, so draws without a wheel of their own are kept apart by
  // where they were asked.
  const key = snapshot.wheelId === null ? snapshot.nodeId : formatWheelCode(snapshot.wheelId);
  const wheel = wheels.get(key) ?? { titles: new Set(), spins: 0, options: [] };
  wheels.set(key, wheel);
  wheel.titles.add(record.title);
  wheel.spins += 1;
  // The index, not the text, identifies an option, and the text first seen stays. A missing
  // probability counts as 1.
  for (const { index, text, selectable, probability = 1 } of snapshot.options) {
    const option = wheel.options[index] ?? { text, selectable: 0, bestChance: 0 };
    wheel.options[index] = option;
    option.selectable += selectable ? 1 : 0;
    option.bestChance = Math.max(option.bestChance, probability);
  }
}

/**
 * Changes `total` and may take over objects of `part`, so `part` should not be used again
 * afterwards.
 */
export function mergeCensus(total: Census, part: Census): void {
  total.lives += part.lives;
  total.lines += part.lines;
  total.sharedLines += part.sharedLines;
  total.comparedLines += part.comparedLines;
  // Both sides come from createCensus and have the same questions, so the tally looked up in
  // `total` exists.
  for (const [question, tally] of Object.entries(part.questions))
    for (const [key, count] of tally) add(total.questions[question as keyof Census['questions']], key, count);
  for (const [key, count] of part.texts) add(total.texts, key, count);
  for (const [key, wheel] of part.wheels) {
    const known = total.wheels.get(key);
    if (!known) {
      // From here on this is the total's own wheel, and later parts are added into it.
      total.wheels.set(key, wheel);
      continue;
    }
    known.spins += wheel.spins;
    for (const title of wheel.titles) known.titles.add(title);
    for (const [index, option] of wheel.options.entries()) {
      const sum = known.options[index];
      if (!sum) known.options[index] = option;
      else {
        sum.selectable += option.selectable;
        // Chances are not added up: 0.2 in one part and 0.35 in another give 0.35, as if one
        // worker had counted both.
        sum.bestChance = Math.max(sum.bestChance, option.bestChance);
      }
    }
  }
}

// What many nights come to.
import { distinct } from '../../game/base/lists.ts';
import { sum } from '../../game/base/numbers.ts';
import { add, describeTally, median, percent, section, type Tally } from '../tally.ts';
import { lastNodeOf, type PlayedNight } from './night.ts';
import { ROADS, type RoadName } from './roads.ts';

/** One row a night. */
export type Census = Outcome[];

interface Outcome {
  seed: number;
  character: string;
  lane: string;
  branch: string;
  /**
   * Null for a night that set out for no road. One night with a road is enough to turn the whole
   * report into the road table.
   */
  road: RoadName | null;
  isCleared: boolean;
  ending: string;
  lastPlace: string;
  score: number;
  battles: number;
  reloads: number;
}

export function outcomeOf({ plan, moments, result }: PlayedNight): Outcome {
  const node = lastNodeOf({ moments });
  // The last battle's opponent, or an empty name where the night had no battle.
  const enemy = moments.findLast((moment) => moment.kind === 'battle')?.battle.right.name ?? '';
  const count = (wanted: string) => moments.filter(({ kind }) => kind === wanted).length;
  // Regular fights share one encounter id, which would tell nothing about where the night stopped,
  // so for them the enemy's name stands in as the last place.
  return {
    seed: plan.seed,
    character: plan.character,
    lane: plan.lanes.join(','),
    branch: plan.branch,
    road: plan.road,
    isCleared: result.outcome === 'clear',
    ending: result.endingTitle,
    lastPlace: node?.encounterId === 'regular' ? enemy : `${result.stageId} ${node?.encounterId}`,
    score: result.score,
    battles: count('battle'),
    reloads: count('reload'),
  };
}

export function describeCensus(
  nights: Census,
  { seconds, cores }: { seconds: number; cores: number },
): string {
  const total = (field: 'battles' | 'reloads') => sum(nights.map((night) => night[field]));
  const rate = (nights.length / seconds).toFixed(1);
  // The branch is part of the key, so the same ending on two branches is counted as two.
  const endings = tallyOf(nights, ({ branch, ending }) => `${branch} ${ending}`);
  const head = `${nights.length} nights, ${total('battles')} battles, ${total('reloads')} reloads; ${rate} nights a second on ${cores} cores`;
  // Nights without a road still count in the head line here, but fall into no row of the table.
  if (nights.some(({ road }) => road)) return [head, section('Roads', roadTable(nights))].join('\n');
  return [
    head,
    section(
      'By character and lane',
      table(nights, ({ character, lane }) => `${character} ${lane}`),
    ),
    section(
      'By character and branch',
      table(nights, ({ character, branch }) => `${character} ${branch}`),
    ),
    section('Endings', describeTally(endings, nights.length)),
  ].join('\n');
}

/** A road is reached by its own ending only: a night can be cleared without it. */
function roadTable(nights: Census): string[] {
  // Roads keep the order of ROADS, with the characters sorted inside each. A road that no night
  // took gives no groups, and so no row.
  const rows = Object.entries(ROADS).flatMap(([name, { ending }]) =>
    groupsOf(
      nights.filter(({ road }) => road === name),
      ({ character }) => character,
    ).map(([character, group]) => {
      const reached = group.filter((night) => night.ending === ending);
      const cleared = group.filter(({ isCleared }) => isCleared);
      // Both shares are of the whole group: of 20 nights with 5 that reached the ending and 8
      // cleared, they are 5/20 and 8/20.
      const shares = [reached, cleared].map(({ length }) => percent(length, group.length));
      // The seed is that of the first night in the list that reached the ending, or a dash if none
      // did.
      return line(`${name} ${character}`, [group.length, ...shares, reached[0]?.seed ?? '-'], fallsOf(group));
    }),
  );
  return [line('', ['nights', 'reached', 'cleared', 'seed'], FALLS), ...rows];
}

const FALLS = 'falls most at (stage and encounter, or a regular enemy)';

function table(nights: Census, groupOf: (night: Outcome) => string): string[] {
  const rows = groupsOf(nights, groupOf).map(([name, group]) => {
    const cleared = percent(group.filter(({ isCleared }) => isCleared).length, group.length);
    // The median is taken over failed nights too, not only over the cleared ones.
    return line(name, [group.length, cleared, median(group.map(({ score }) => score))], fallsOf(group));
  });
  return [line('', ['nights', 'cleared', 'score'], FALLS), ...rows];
}

/**
 * Names come from the nights themselves, so no group is empty and dividing by its length is fine.
 */
function groupsOf(nights: Census, groupOf: (night: Outcome) => string): [string, Census][] {
  const names = distinct(nights.map(groupOf)).sort();
  return names.map((name) => [name, nights.filter((night) => groupOf(night) === name)]);
}

/**
 * Measured against the whole group, not against the fallen: 3 falls at one place in a group of 10
 * count as 3 of 10, even if only 4 nights fell.
 */
function fallsOf(group: Census): string {
  const fallen = group.filter(({ isCleared }) => !isCleared);
  return describeTally(
    tallyOf(fallen, ({ lastPlace }) => lastPlace),
    group.length,
    2,
  ).join(' ');
}

/**
 * The header rows pass through here too, which keeps them above their columns. With three figures
 * the places start after 26 + 27 + 2 = 55 characters; a longer name is not cut and pushes its row
 * to the right.
 */
function line(name: string, figures: readonly (string | number)[], places: string): string {
  return `${name.padEnd(26)}${figures.map((figure) => String(figure).padStart(9)).join('')}  ${places}`;
}

function tallyOf(nights: Census, keyOf: (night: Outcome) => string): Tally {
  const tally: Tally = new Map();
  for (const night of nights) add(tally, keyOf(night));
  return tally;
}

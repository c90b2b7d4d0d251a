// What many nights come to.
import { distinct } from '../../game/base/lists.ts';
import { sum } from '../../game/base/numbers.ts';
import { add, describeTally, median, percent, section, type Tally } from '../tally.ts';
import { lastNodeOf, type PlayedNight } from './night.ts';

/** One row a night. */
export type Census = Outcome[];

interface Outcome {
  character: string;
  lane: string;
  road: string;
  isCleared: boolean;
  ending: string;
  lastPlace: string;
  score: number;
  battles: number;
  reloads: number;
}

export function outcomeOf({ plan, moments, result }: PlayedNight): Outcome {
  const node = lastNodeOf({ moments });
  const count = (wanted: string) => moments.filter(({ kind }) => kind === wanted).length;
  return {
    character: plan.character,
    lane: plan.lanes.join(','),
    road: plan.road,
    isCleared: result.outcome === 'clear',
    ending: result.endingTitle,
    lastPlace: `${result.stageId} ${node?.encounterId}`,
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
  const endings = tallyOf(nights, ({ road, ending }) => `${road} ${ending}`);
  return [
    `${nights.length} nights, ${total('battles')} battles, ${total('reloads')} reloads; ${rate} nights a second on ${cores} cores`,
    section(
      'By character and lane',
      table(nights, ({ character, lane }) => `${character} ${lane}`),
    ),
    section(
      'By character and road',
      table(nights, ({ character, road }) => `${character} ${road}`),
    ),
    section('Endings', describeTally(endings, nights.length)),
  ].join('\n');
}

function table(nights: Census, groupOf: (night: Outcome) => string): string[] {
  const rows = distinct(nights.map(groupOf))
    .sort()
    .map((name) => {
      const group = nights.filter((night) => groupOf(night) === name);
      const fallen = group.filter(({ isCleared }) => !isCleared);
      const places = describeTally(
        tallyOf(fallen, ({ lastPlace }) => lastPlace),
        group.length,
        2,
      );
      const figures = [
        group.length,
        percent(group.length - fallen.length, group.length),
        median(group.map(({ score }) => score)),
      ];
      return line(name, figures, places.join(' '));
    });
  return [line('', ['nights', 'cleared', 'score'], 'falls most at (stage, encounter)'), ...rows];
}

function line(name: string, figures: readonly (string | number)[], places: string): string {
  return `${name.padEnd(26)}${figures.map((figure) => String(figure).padStart(9)).join('')}  ${places}`;
}

function tallyOf(nights: Census, keyOf: (night: Outcome) => string): Tally {
  const tally: Tally = new Map();
  for (const night of nights) add(tally, keyOf(night));
  return tally;
}

// Every ending is reached by a whole night, with the shipped numbers and a character that the workbench accepts.
// `npm run nights -- --road all --character strong` says how often, and names new seeds.
import { expect, it } from 'vitest';
import { keysOf } from '../../game/base/json.ts';
import { loadShippedNight, playNight } from '../../scripts/nights/night.ts';
import { drawPlan } from '../../scripts/nights/plan.ts';
import { ROADS } from '../../scripts/nights/roads.ts';
import { tellNight } from '../../scripts/nights/story.ts';
import { loadShippedDuel } from '../unit/duel/shipped.ts';

loadShippedDuel();
loadShippedNight();

/** The first is known to arrive on every road. The others are tried only where a changed card has made it fail. */
const SEEDS = [1, 3, 5, 7, 9];

it.each(keysOf(ROADS))('the road %s leads to its ending', async (road) => {
  const { ending } = ROADS[road];
  const endings: string[] = [];
  for (const seed of SEEDS) {
    const night = await playNight(drawPlan(seed, { road, character: 'strong', reload: '0' }));
    expect(tellNight(night)).not.toMatch(/undefined|NaN|\[object/);
    endings.push(night.result.endingTitle);
    if (endings.includes(ending)) break;
  }
  expect(endings).toContain(ending);
});

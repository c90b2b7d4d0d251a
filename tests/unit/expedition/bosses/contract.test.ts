/*
 * Feeds small handwritten objects to the readers that boss blocks and cards pass through, without
 * opening a battle. One test sorts cards into categories, one reads a stage and turns its three
 * grades into damage scales, and one decides whether a block belongs to a boss.
 */
import { expect, test } from 'vitest';
import type { HandCard } from '../../../../game/duel/types.ts';
import { getAbrevothBossMechanic } from '../../../../game/expedition/bosses/abrevoth/mechanic.ts';
import { getPholbriActionCategories } from '../../../../game/expedition/bosses/contract/grading.ts';
import { readStage } from '../../../../game/expedition/bosses/contract/mechanic.ts';
import { RESPONSE_TIERS } from '../../../../game/expedition/bosses/contract/types.ts';
import { scaleOfTier } from '../../../../game/expedition/bosses/contract/window.ts';

// Lists are compared in order, and that order is the grader's own: the fourth card names its
// summon tag first, yet healing comes first in the result. The third shows that a written
// interaction category replaces what the card type would give.
test.each<[Partial<HandCard>, string[]]>([
  [{ cardType: 'technique', effect: { block: 12 } }, ['attack', 'defense']],
  [{ cardType: 'basic', damage: 3, summary: '击退对方，再换位。' }, ['attack', 'control', 'movement']],
  [{ cardType: 'attack', interactionCategory: 'Support' }, ['support']],
  [{ tags: ['式神', '反轉術式'] }, ['healing', 'summon']],
  [{ label: '本回合待机' }, []],
])('the card %j counts as %j', (card, categories) => {
  expect(getPholbriActionCategories({ id: 'card', ...card })).toEqual(categories);
});

test.each([
  [{ responseIncomingScale: 0 }, [0.82, 0.92, 1.12]],
  [{ responseIncomingScale: 2, missedIncomingScale: 0.5 }, [0.99, 0.98, 1.01]],
  [{ responseIncomingScale: 0.7, safeIncomingScale: 0.1 }, [0.7, 0.71, 1.12]],
])('a stage written as %j scales the three grades by %j', (written, scales) => {
  const stage = readStage(written, {
    responseIncomingScale: 0.82,
    safeIncomingScale: 0.92,
    missedIncomingScale: 1.12,
  });
  expect(RESPONSE_TIERS.map((tier) => scaleOfTier(stage, tier))).toEqual(scales);
});

test('a block belongs to a boss by its id, its schema and its three stages', () => {
  const block = {
    id: 'abrevoth_station_canon_defeat',
    schema: 'vesk.velin.abrevoth-boss.v1',
    stages: [{}, {}, {}],
  };
  // An initial value of 0 is read as 1, so the reader keeps a lower bound even for a number that
  // was plainly written.
  expect(
    getAbrevothBossMechanic({ ...block, initialState: { bloodPressure: 0 } })?.initialState.bloodPressure,
  ).toBe(1);
  for (const change of [
    { id: 'other' },
    { schema: 'other' },
    { stages: [{}, {}] },
    { stages: [{}, {}, {}, {}] },
  ])
    expect(getAbrevothBossMechanic({ ...block, ...change })).toBeNull();
});

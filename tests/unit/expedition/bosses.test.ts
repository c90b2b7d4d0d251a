/*
 * Checks the small helpers that bosses share: reading a card's identity out of its id, telling
 * whose settings a battle holds, and turning a value into a percentage.
 */
import { expect, test } from 'vitest';
import {
  getAbrevothBossMechanicConfig,
  getMorvaneBurraskBossMechanicConfig,
  getTowerPercent,
} from '../../../game/expedition/boss-mechanics.ts';
import {
  haveMatchingTowerCardIdentity,
  isDravmireTacticCard,
  normalizeCardIdentity,
} from '../../../game/expedition/tactic-cards.ts';
import { newBattle } from '../duel/battle.ts';

// Space and case are ignored, and the family's longest known prefix goes: card_tower_wait loses
// card_ alone and stays tower_wait, while tower_tactic_card_wait becomes wait. An id without such
// a prefix stays whole.
test.each([
  ['tower', ' CARD_TOWER_TACTIC_refuse_pursuit ', 'refuse_pursuit'],
  ['tower', 'tower:wait', 'wait'],
  ['tower', 'tower_tactic_card_wait', 'wait'],
  ['tower', 'card_tower_wait', 'tower_wait'],
  ['selvique', 'card_selvique_scene_call', 'call'],
  ['dravmire', 'card_dravmire_tactic_read_feint', 'read_feint'],
  ['dravmire', 'dravmire-feint', 'dravmire-feint'],
] as const)('for %s, "%s" is %s', (family, id, identity) => {
  expect(normalizeCardIdentity(family, id)).toBe(identity);
});

test('two cards are the same when they share an identity, and an empty one is none', () => {
  const card = { id: 'card_tower_tactic_refuse_pursuit' };
  expect(haveMatchingTowerCardIdentity(card, { action: { towerTacticId: 'refuse_pursuit' } })).toBe(true);
  // The same text under another family's field is no match.
  expect(haveMatchingTowerCardIdentity(card, { pholbriTacticId: 'refuse_pursuit' })).toBe(false);
  // Both ids are nothing but prefix. Two empty identities would be equal, so they must be refused
  // explicitly.
  expect(haveMatchingTowerCardIdentity({ id: 'card_', effect: {} }, { id: 'tower_', effect: {} })).toBe(
    false,
  );
  expect(isDravmireTacticCard({ action: { cardId: 'Card_Dravmire_Tactic_x' } })).toBe(true);
  expect(isDravmireTacticCard({ dravmireTacticId: 'x' })).toBe(false);
});

test("a boss's settings are answered to his own family only", () => {
  const bossMechanic = { id: 'blood', schema: 'vesk.velin.abrevoth-boss.v1' };
  const battle = newBattle({ activityContext: { type: 'velin', bossMechanic } });
  // The schema decides, and the very object from the context comes back, not a copy.
  expect(getAbrevothBossMechanicConfig(battle)).toBe(bossMechanic);
  expect(getMorvaneBurraskBossMechanicConfig(battle)).toBeUndefined();
});

// A maximum of 0 counts as full, a negative value as 0, and 12.5 is rounded up to 13.
test.each([
  [3, 0, 100],
  [1, 3, 33],
  [-2, 10, 0],
  [1, 8, 13],
])('%i of %i fills a meter to %i', (value, maximum, percent) => {
  expect(getTowerPercent(value, maximum)).toBe(percent);
});

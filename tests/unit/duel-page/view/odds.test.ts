/*
 * Shows that the warning does not follow combat power: the judge has the higher value, yet the
 * text adds that brute force will hardly win only when he is the first of the two.
 */
import { expect, it } from 'vitest';
import { beginToWeighHands, describeOdds } from '../../../../client/duel/view/set-up/status-lines.ts';
import { JUDGE } from '../../duel/domains/opening.ts';
import { fighter, loadShippedDuel } from '../../duel/shipped.ts';

it('warns by the weight of the cards, whatever the combat power says', () => {
  loadShippedDuel();
  beginToWeighHands();
  const [judge, equal] = [fighter(JUDGE), fighter('zethrin_tessavine')];
  expect(judge.combatPowerUnit.value).toBeGreaterThan(equal.combatPowerUnit.value);
  expect(describeOdds(judge, equal)).toMatch(/^战力是六项能力和术式的总评，不等于胜算。.*硬拼很难赢/);
  expect(describeOdds(equal, judge)).toBe('战力是六项能力和术式的总评，不等于胜算。');
});

/*
 * Checks how the trait is recognised and what it does to the price and hit rate of a card.
 * Fighters are built with a single innate trait, and the same card is passed through again to see
 * that the discount does not pile up.
 */
import { expect, test } from 'vitest';
import { getSixEyesRuntimeAction, hasSixEyesRuntime } from '../../../../game/duel/field/six-eyes.ts';
import { newFighter, newResource } from '../battle.ts';

const bornWith = (trait: string) =>
  newResource('left', { characterCardProfile: newFighter('left', { innateTraits: [trait] }) });
const seer = bornWith('六眼');

test('the six eyes are known by their names', () => {
  expect(['Six-Eyes', 'six eyes', 'sixth sense'].map(bornWith).map(hasSixEyesRuntime)).toEqual([
    true,
    true,
    false,
  ]);
});

test('a card costs a tenth less and hits more often, however often it is asked', () => {
  // The inner cost is frozen, and a write to it would throw in a module, so the adjusted card
  // needs a cost of its own. 30 less a tenth is 27.
  const card = { id: 'blow', ceCost: 30, cost: Object.freeze({ ce: 30 }) };
  const adjusted = getSixEyesRuntimeAction(card, seer);
  expect(adjusted).toMatchObject({
    ceCost: 27,
    cost: { ce: 27, affectedByEfficiency: false },
    hitRateModifier: 0.2,
  });
  // A second pass returns the very same object; another tenth off would give 24.3.
  expect(getSixEyesRuntimeAction(adjusted, seer)).toBe(adjusted);
  expect(getSixEyesRuntimeAction({ ...card, costCe: 27 }, seer).costCe).toBe(27);
  expect(getSixEyesRuntimeAction(card, newResource('left'))).toBe(card);
});

test('a price that its author has fixed stays', () => {
  const card = { id: 'blow', cost: { ce: 30, affectedByGlobalModifiers: false } };
  // The fixed price blocks the discount alone; the bonus to the hit rate still applies.
  expect(getSixEyesRuntimeAction(card, seer)).toMatchObject({ cost: { ce: 30 }, hitRateModifier: 0.2 });
});

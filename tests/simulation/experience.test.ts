/*
 * Builds 4000 seeded turns whose result is a known sum of card worths, then checks that
 * `explainTurns` finds those worths again, split into a base and the part that each of the two
 * losses adds.
 */
import { expect, it } from 'vitest';
import { seededRandom } from '../../game/base/random.ts';
import { explainTurns } from '../../scripts/experience/explain.ts';

it('finds out what each card of a turn has brought', () => {
  const random = seededRandom('turns');
  const turns = Array.from({ length: 4000 }, () => {
    const lost = { other: random(), own: random() };
    const cards = ['blow', 'guard'].filter(() => random() < 0.6);
    const worths = new Map([
      ['blow', 30 - 20 * lost.other],
      ['guard', 10 + 20 * lost.own],
    ]);
    // The sum starts at -50 whatever is played. A blow at a loss of 0.5 for `other` adds 20 to it.
    const brought = cards.reduce((total, id) => total + (worths.get(id) ?? 0), -50);
    return { brought, cards, lost, circumstances: { always: 1 } };
  });
  const found = explainTurns(turns);
  // What is not seen often is not quite trusted.
  const roughly = (...worth: number[]) => worth.map((amount) => expect.closeTo(amount, -0.8));
  // Base, effect of `other`, effect of `own`. The precision of -0.8 lets each be off by about
  // 3.15, half of 10 to the power 0.8.
  expect(found.get('blow')).toEqual(roughly(30, -20, 0));
  expect(found.get('guard')).toEqual(roughly(10, 0, 20));
});

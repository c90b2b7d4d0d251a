// Shipped cards that wait for a technique's stock.
import { beforeEach, expect, it } from 'vitest';
import { getCustomAtomicHandPolicy } from '../../../../game/duel/atomic-runtime/availability.ts';
import { applyDuelActionEffect } from '../../../../game/duel/settlement/settle.ts';
import { getStock, setStock } from '../../../../game/duel/stocks/stocks.ts';
import { seat } from '../gates/seat.ts';
import { startDuel } from '../round/duel.ts';
import { fighter, loadShippedDuel } from '../shipped.ts';

beforeEach(loadShippedDuel);

// The last column is what settlement leaves of the nails: the resonance needs 2 and still has them
// afterwards, while the hairpin goes from 5 to 0.
it.each([
  ['straw_doll_resonance', 2, 2],
  ['straw_doll_hairpin', 5, 0],
])('%s is dealt from %i nails, and its gate takes none of them', (id, needed, left) => {
  const { battle, actor, opponent, offered } = seat(
    startDuel({ left: fighter('quelthy_bostrecht_main_start') }),
  );
  const policyAt = (nails: number) => {
    setStock(battle, 'left', 'nailMarks', nails);
    return getCustomAtomicHandPolicy(offered(id), actor, opponent, battle);
  };
  expect(policyAt(needed - 1)).toMatchObject({ available: false, visible: false });
  // This call has to come last because policyAt also sets the stock. Settlement below then starts
  // from exactly the needed nails, and a gate that took some would show in the final count.
  expect(policyAt(needed)).toMatchObject({ available: true, guaranteed: true });

  expect(applyDuelActionEffect(offered(id), actor, opponent, battle).blocked).toBeFalsy();
  expect(getStock(battle, 'left', 'nailMarks')).toBe(left);
});

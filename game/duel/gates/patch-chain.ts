// A card passes the same hands before it is priced, previewed, primed or settled: first the technique families
// that the moment asks, then its own authored effects, last its holder's eyes. What comes out is for that moment
// only, and is never kept in a pool or a hand.
import { ensureCustomAtomicActionTransforms } from '../atomic-runtime/transforms.ts';
import { stripCurseSpiritSummonEntryDamage } from '../field/once-summons.ts';
import { getSixEyesRuntimeAction } from '../field/six-eyes.ts';
import { patchForPlay } from '../techniques/orders.ts';
import type { ActualCosts, DuelAction, DuelBattle, DuelResource } from '../types.ts';

/** The end of every chain. It may be run on its own result: nothing counts twice. */
export function fitToHolder(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource | null,
  battle: DuelBattle,
): DuelAction {
  return getSixEyesRuntimeAction(ensureCustomAtomicActionTransforms(action, actor, opponent, battle), actor);
}

/** The whole chain, for a card whose turn has come. */
export function getDuelDefensePrimeRuntimeAction(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): DuelAction {
  return fitToHolder(patchForPlay(action, actor, opponent, battle), actor, opponent, battle);
}

/** The same for the settlement, which runs it again for a blood card once it knows what was really paid. */
export function patchForSettlement(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  paid?: ActualCosts,
): DuelAction {
  const patched = patchForPlay(action, actor, opponent, battle, paid);
  return stripCurseSpiritSummonEntryDamage(fitToHolder(patched, actor, opponent, battle));
}

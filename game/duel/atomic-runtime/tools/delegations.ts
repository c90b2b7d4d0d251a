// Handing the control of a side to somebody else. It shows as a status and changes no card.
import { countParam } from '../../atomic-effects/parameters.ts';
import { findCustomAtomicState, getCustomAtomicState } from '../../field/atomic-state.ts';
import { removeStatus, upsertDuelStatusEffect } from '../../statuses.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { AtomicDelegation, AtomicOutcome, DuelBattle, DuelResource, DuelSide } from '../../types.ts';
import type { ToolUse } from '../play.ts';

/**
 * Keeps at most one delegation for each side, in the battle's custom state, and shows it as a
 * status under one fixed id. Who controls a side is decided from the stored record alone; the
 * status is only its display, so both are written together and removed together. Settling goes
 * over both sides and ends what has run out.
 */
const STATUS_ID = 'customAtomicDelegation';

export function getCustomAtomicControllerSide(battle: DuelBattle, side: DuelSide): DuelSide | 'neutral' {
  // The last round is included: with expiresRound 7 the delegate still controls on turn 7, and on
  // turn 8 the side answers for itself again, even if the settling has not run yet.
  const delegation = findCustomAtomicState(battle)?.delegations[side];
  return delegation && delegation.expiresRound >= getDuelActionTurnNumber(battle)
    ? delegation.controllerSide
    : side;
}

/** The current turn is the first of its turns. */
export function delegateControl({ effect, params, actor, opponent, target, battle }: ToolUse): AtomicOutcome {
  const rounds = countParam(params.rounds);
  // "opponent" is meant from the actor's view, not the target's. Any word but "opponent" and
  // "neutral" gives the control to the actor.
  const controller = params.controllerSide === 'opponent' ? opponent : actor;
  const delegation: AtomicDelegation = {
    controllerSide: params.controllerSide === 'neutral' ? 'neutral' : controller.side,
    expiresRound: battle.round + rounds,
    sourceEffectId: effect.id,
  };
  // A later delegation of the same side takes the place of the earlier one, whatever rounds that
  // had left.
  getCustomAtomicState(battle).delegations[target.side] = delegation;
  upsertDuelStatusEffect(
    target,
    { id: STATUS_ID, label: '控制权委托', value: 1, rounds, category: '规则状态' },
    battle,
  );
  // The outcome gets a copy, so whoever changes it does not change the stored delegation.
  return { delegation: { ...delegation } };
}

export function endDelegation({ target, battle }: Pick<ToolUse, 'target' | 'battle'>): AtomicOutcome {
  delete getCustomAtomicState(battle).delegations[target.side];
  removeStatus(target, STATUS_ID);
  return {};
}

/** Ends those whose turns are over. */
export function settleCustomAtomicDelegations(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): void {
  for (const target of [actor, opponent]) {
    const delegation = findCustomAtomicState(battle)?.delegations[target.side];
    // The exact opposite of the test in getCustomAtomicControllerSide: a delegation that still
    // holds is not removed here.
    if (delegation && delegation.expiresRound < getDuelActionTurnNumber(battle))
      endDelegation({ target, battle });
  }
}

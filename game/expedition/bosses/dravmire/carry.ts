// What whoever takes over finds: the marks that are left, the sword as it was wounded, and the race where it stood.
import { clamp } from '../../../base/numbers.ts';
import { nullable, number, record, text, truth } from '../../../base/shape.ts';
import { getDuelMiracleStockpile, setDuelMiracleStockpile } from '../../../duel/stocks/miracles.ts';
import type { CarriedBossState, VelinBattle } from '../../battle/types.ts';
import { findLiveHandSword, getDravmireCursedToolHpRatio, getDravmireHandSword } from './hand-sword.ts';
import { DRAVMIRE_MECHANIC_ID } from './mechanic.ts';
import { interactionShape } from './state.ts';
import type { DravmireInteraction, DravmireInteractionView } from './types.ts';
import { viewShape } from './view.ts';

/**
 * Carries the hunt from one holder of the battle to the next: a snapshot is read out of a running
 * battle, described by a shape, and later written into another. The sword travels as a ratio of
 * its hit points, not as a count, so it can be laid over a sword with another maximum. Restoring
 * changes what the new battle already holds and builds nothing, so the sword must have been
 * released there first.
 */
export interface CarriedHunt extends CarriedBossState {
  miracleStockpile: number;
  handSwordActive: boolean;
  handSwordHpRatio: number;
  interaction: DravmireInteraction | null;
  interactionState: DravmireInteractionView | null;
}

export const carriedHuntShape = record<CarriedHunt>({
  id: text,
  miracleStockpile: number,
  handSwordActive: truth,
  handSwordHpRatio: number,
  interaction: nullable(interactionShape),
  interactionState: nullable(viewShape),
});

export function captureHunt(battle: VelinBattle): CarriedHunt {
  const { dravmireInteraction = null, dravmireInteractionState = null } = battle.activityContext;
  return {
    id: DRAVMIRE_MECHANIC_ID,
    miracleStockpile: getDuelMiracleStockpile(battle, 'right'),
    handSwordActive: findLiveHandSword(battle) !== undefined,
    handSwordHpRatio: getDravmireCursedToolHpRatio(battle),
    interaction: dravmireInteraction,
    interactionState: dravmireInteractionState,
  };
}

/**
 * Without a sword in this battle its carried state is dropped; the stockpile and the race are
 * still restored.
 */
export function restoreHunt(battle: VelinBattle, carried: CarriedHunt): void {
  setDuelMiracleStockpile(battle, 'right', carried.miracleStockpile);
  const sword = getDravmireHandSword(battle);
  if (sword) {
    // With maxHp 40 and a ratio of 0.35 the sword comes back with 14.
    sword.hp = clamp(Math.round(sword.maxHp * carried.handSwordHpRatio), 0, sword.maxHp);
    // Rounding can end a sword that was barely alive: maxHp 10 at ratio 0.04 gives 0, and it must
    // not stay active then.
    sword.active = carried.handSwordActive && sword.hp > 0;
  }
  // A null leaves whatever interaction the battle already has.
  if (carried.interaction) battle.activityContext.dravmireInteraction = carried.interaction;
  if (carried.interactionState) battle.activityContext.dravmireInteractionState = carried.interactionState;
}

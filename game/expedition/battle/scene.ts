// The few words in which every rule of the night speaks about a battle: whose it is, how long it has lasted, and how
// a scene declares its end.
import { ownEntry } from '../../base/json.ts';
import type { DuelBattle, DuelSide } from '../../duel/types.ts';
import { nightConfig } from '../night.ts';
import type { VelinEncounter } from '../types.ts';
import type { VelinBattle } from './types.ts';

/** Rounds of a status that stays until it is taken off. */
export const LASTING = 999;

export function isVelinBattle(battle: DuelBattle | null): battle is VelinBattle {
  return battle?.activityContext?.type === 'velin';
}

export function findEncounter(encounterId: string): VelinEncounter | undefined {
  return ownEntry(nightConfig().encounters, encounterId);
}

/** An enemy whom the document does not know is fought as an ordinary one. */
export function getEncounter(encounterId: string): VelinEncounter {
  return findEncounter(encounterId) ?? nightConfig().encounters.regular;
}

/** The rounds completed in all battles of this fight. */
export function getEffectiveBattleRound({ round, activityContext }: VelinBattle): number {
  return Math.max(0, activityContext.roundOffset) + round;
}

/** The same since its phase began. */
export function getEffectivePhaseRound({ round, activityContext }: VelinBattle): number {
  return Math.max(0, activityContext.phaseRoundOffset) + Math.max(0, round - activityContext.phaseStartRound);
}

/** The first result that is declared stays. It ends nothing by itself: the next end check reads it. */
export function setSpecialBattleEnd(
  battle: DuelBattle,
  winnerSide: DuelSide,
  endReason: string,
  detail: string,
): void {
  if (battle.resolved || battle.specialEndCondition?.ended) return;
  const loserSide = winnerSide === 'left' ? 'right' : 'left';
  battle.specialEndCondition = { ended: true, winnerSide, loserSide, endReason, detail };
}

/** A share as the whole number that the night's texts put before their "%". */
export function toPercent(ratio: number): number {
  return Math.round(ratio * 100);
}

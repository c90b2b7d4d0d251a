// An answer scales the damage that the player takes in the same round. The round's upkeep takes the status off.
import { clamp, roundTo } from '../../../base/numbers.ts';
import { findRunOfBattle } from '../../battle/objectives.ts';
import type { VelinBattle } from '../../battle/types.ts';
import { getBoonAggregate } from '../../run/boons.ts';
import { removeVelinStatuses, upsertVelinStatus } from './battle.ts';
import type { BossStage, ResponseTier, ResponseWindow } from './types.ts';

export type WindowScale = Pick<ResponseWindow, 'incomingHpScale' | 'pressureScalePenalty'>;

export interface WindowStatuses {
  guardId: string;
  missedId: string;
}

/** Whatever is written, a best answer lets less through than a safe one, and a miss more than no boss at all. */
export function scaleOfTier(stage: BossStage, tier: ResponseTier): number {
  const best = clamp(stage.responseIncomingScale, 0.05, 0.99);
  const safe = clamp(stage.safeIncomingScale, Math.min(0.98, best + 0.01), 0.99);
  return roundTo({ best, safe, miss: Math.max(1.01, stage.missedIncomingScale) }[tier], 4);
}

/** What a right answer lets through: less, for a party that has taken 破绽记录. */
export function rewardAnswer(battle: VelinBattle, incomingHpScale: number): number {
  const run = findRunOfBattle(battle)?.run;
  if (!run || incomingHpScale >= 1) return incomingHpScale;
  const keptOff = (1 - incomingHpScale) * getBoonAggregate(run.expedition).mechanicResponseScale;
  return roundTo(Math.max(0.05, 1 - keptOff), 4);
}

/** In place of an earlier one of the same turn. Answers the id of its status. */
export function openResponseWindow(
  { resourceState: { p1: player } }: VelinBattle,
  { guardId, missedId }: WindowStatuses,
  window: WindowScale & { responseTier: ResponseTier; label: string },
): string {
  const [id, category] = window.responseTier === 'miss' ? [missedId, '减益状态'] : [guardId, '防御状态'];
  removeVelinStatuses(player, [guardId, missedId]);
  upsertVelinStatus(player, { ...window, id, category, rounds: 1, value: window.incomingHpScale, stacks: 1 });
  return id;
}

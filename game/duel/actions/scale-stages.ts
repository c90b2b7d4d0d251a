// The stages of a blow that a battle card's "modifyScale" can change, and how two changes of one stage stack.
import type { JsonRecord } from '../../base/json.ts';
import { clamp } from '../../base/numbers.ts';
import { numberParam, withinReason } from '../atomic-effects/parameters.ts';
import { authoredText } from '../authored.ts';
import type { DuelAction, DuelEffects, TurnScales } from '../types.ts';

/** What operations change on the card itself. */
export type DirectCardActionPatch = Pick<DuelAction, 'blockIgnoreRatio' | 'hitRateModifier'>;

const SCALE_OF_STAGE: ReadonlyMap<string, keyof TurnScales> = new Map([
  ['outgoing', 'outgoingScale'],
  ['incomingHp', 'incomingHpScale'],
  ['incomingCe', 'incomingCeScale'],
  ['sureHit', 'sureHitScale'],
  ['domainPressure', 'domainPressureScale'],
  ['domainLoad', 'domainLoadScale'],
  ['cardOutput', 'damageScale'],
]);

export const DEFAULT_RANGE_ADJUSTMENT_SCALE = 0.6;
const MOST_IGNORED_BLOCK = 0.95;

/** Only "ceRegen" can aim at the opponent; every other stage is the player's own, whatever its target says. */
export function applyDirectBattleEffectScale(
  effects: DuelEffects,
  actionPatch: DirectCardActionPatch,
  operation: Readonly<JsonRecord>,
): void {
  const { stacking } = operation;
  const stage = authoredText(operation.stage);
  const value = numberParam(operation.value, stage === 'blockIgnore' ? 0 : 1);
  switch (stage) {
    case 'blockIgnore': {
      // A share starts at 0, and multiplying would keep it there.
      const share =
        stacking === 'multiply' ? value : stack(actionPatch.blockIgnoreRatio ?? 0, value, stacking);
      actionPatch.blockIgnoreRatio = clamp(share, 0, MOST_IGNORED_BLOCK);
      break;
    }
    case 'evasion':
      effects.evasionBonus = (effects.evasionBonus ?? 0) + value;
      break;
    case 'hitRate':
      actionPatch.hitRateModifier = (actionPatch.hitRateModifier ?? 0) + value;
      break;
    case 'ceRegen':
      if (operation.target === 'opponent')
        effects.opponentRegenInterference = Math.max(
          effects.opponentRegenInterference ?? 0,
          clamp(1 - value, 0, 1),
        );
      break;
    case 'rangeAdjustment':
      effects.rangeAdjustment = value !== 0;
      effects.rangeAdjustmentDamageScale = numberParam(
        operation.rangeAdjustmentDamageScale,
        DEFAULT_RANGE_ADJUSTMENT_SCALE,
      );
      break;
    default: {
      const key = SCALE_OF_STAGE.get(stage);
      if (!key) break;
      const current = effects[key];
      effects[key] = current === undefined ? value : stack(current, value, stacking);
    }
  }
}

function stack(current: number, value: number, stacking: unknown): number {
  if (stacking === 'multiply') return withinReason(current * value);
  if (stacking === 'add') return current + value;
  return stacking === 'max' ? Math.max(current, value) : value;
}

// Two places where a card is handed to rules that others wrote: an author's mechanism, and a scenario's boss. A
// failure there never stops the card. It is noted on the battle, and the card goes on as it was.
import { messageOf } from '../../base/errors.ts';
import { finiteOr, roundStored } from '../../base/numbers.ts';
import { applyActionPatch } from '../mechanism-scripts/apply.ts';
import { askScenarios } from '../scenario.ts';
import type {
  DamageAdjustment,
  DuelAction,
  DuelBattle,
  DuelResource,
  TowerInverseDamageAdjustment,
} from '../types.ts';

const ERROR_LIMIT = 8;

export function applyGenericSpecialMechanismPatch(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): ReturnType<typeof applyActionPatch> {
  try {
    return applyActionPatch(action, actor, opponent, battle);
  } catch (failure) {
    const message = messageOf(failure, '特殊机制接口执行失败。');
    battle.specialMechanismErrors = withNewest(battle.specialMechanismErrors, {
      actionId: action.id,
      message,
    });
    return { action, applied: [] };
  }
}

/** `damage` has the attacker's scales in it, and not yet the defender's. */
export function resolveTowerInverseDamageAdjustment(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  damage: number,
): TowerInverseDamageAdjustment | undefined {
  if (!(damage > 0)) return undefined;
  try {
    const answer = askScenarios((scenario) =>
      scenario.adjustDamage?.(action, actor, opponent, battle, damage),
    );
    return answer?.applied ? complete(answer, damage) : undefined;
  } catch (failure) {
    battle.towerBossMechanicErrors = withNewest(battle.towerBossMechanicErrors, {
      actionId: action.id,
      mechanicId: battle.activityContext?.bossMechanicId ?? '',
      message: messageOf(failure, '塔顶首领伤害机制执行失败。'),
    });
    return undefined;
  }
}

function complete(answer: DamageAdjustment, before: number): TowerInverseDamageAdjustment | undefined {
  const declared = answer.scale ?? answer.multiplier ?? Number.NaN;
  const meant = finiteOr(answer.damageAfter ?? Number.NaN, before * declared);
  if (!Number.isFinite(meant)) return undefined;
  const after = Math.max(0, meant);
  const scale = roundStored(finiteOr(declared, after / before), 4);
  return {
    ...answer,
    applied: true,
    scale,
    multiplier: scale,
    effectiveScale: roundStored(after / before, 4),
    damageBefore: roundStored(before, 1),
    damageAfter: roundStored(after, 1),
    label: answer.label || '强弱颠倒',
    detail: answer.detail || answer.reason || '强弱颠倒改变了本次直接伤害。',
  };
}

function withNewest<Entry>(errors: readonly Entry[] | undefined, newest: Entry): Entry[] {
  return [newest, ...(errors ?? [])].slice(0, ERROR_LIMIT);
}

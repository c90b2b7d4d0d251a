// A blow against a whole side. Every unit and the character meet all of it, each with its own defences, and nobody
// steps in front of anybody.
import { roundStored, sum } from '../../base/numbers.ts';
import { getDuelBattlefieldUnitsForSide, logSummon } from '../field/units.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { AreaReason, AreaResult, DamageTarget, DuelAction, DuelBattle, DuelResource } from '../types.ts';
import { applyDuelStandardDamageToTarget } from './standard-packet.ts';
import { characterTarget, unitTarget } from './targets.ts';

export interface AreaOptions {
  /** What each target meets, with the attacker's scales and the domains in it; else the amount. */
  damageBeforeTargetDefense?: number | undefined;
  blockIgnoreRatio?: number;
  reason?: AreaReason;
  selectionModePrefix?: string;
  includeCharacter?: boolean;
}

/** The finisher was the first area attack, and gives the others its name and its defaults. */
export function applyMaximumPomberlyAoeDamage(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  amount: number,
  options: AreaOptions = {},
): AreaResult {
  if (!(amount > 0)) return { aoe: true, damagePerTarget: 0, targetCount: 0, totalApplied: 0, applied: 0 };
  const { reason = 'maximum-pomberly-aoe', selectionModePrefix = 'maximum_pomberly_aoe' } = options;
  const packet = Math.max(0, options.damageBeforeTargetDefense ?? amount);
  const strike = (target: DamageTarget) =>
    applyDuelStandardDamageToTarget(target, packet, battle, {
      actor,
      opponent,
      action,
      sourceKind: 'aoe',
      source: reason,
      sourceLabel: action.label || action.name || '范围攻击',
      blockIgnoreRatio: options.blockIgnoreRatio,
      applyAttackerScales: false,
      applyDomainStateScale: false,
    });

  const unitApplications = getDuelBattlefieldUnitsForSide(battle, opponent.side).map((unit) => {
    const { id, name, side } = unit;
    const target = { type: 'unit', id, name, side, selectionMode: `${selectionModePrefix}_unit` } as const;
    return { target, application: strike(unitTarget(unit)) };
  });
  const characterApplication =
    options.includeCharacter === false ? undefined : strike(characterTarget(opponent));

  const taken = unitApplications.map(({ application }) => application.applied);
  if (characterApplication) taken.push(characterApplication.applied);
  const figures = {
    damagePerTarget: roundStored(packet, 1),
    targetCount: taken.length,
    totalApplied: roundStored(sum(taken), 1),
    defeatedUnits: unitApplications
      .filter(({ application }) => application.defeated)
      .map(({ target: { id, name } }) => ({ id, name })),
  };
  logSummon(battle, {
    round: getDuelActionTurnNumber(battle),
    actorSide: actor.side,
    opponentSide: opponent.side,
    actionId: action.id,
    cardId: action.cardId ?? '',
    reason,
    ...figures,
  });
  return {
    aoe: true,
    ...figures,
    applied: figures.totalApplied,
    unitTargetCount: unitApplications.length,
    unitApplications,
    ...(characterApplication && { characterApplication }),
  };
}

// The tools that change a summoned unit or send it away.
import { clamp } from '../../../base/numbers.ts';
import { numberParam, textParam } from '../../atomic-effects/parameters.ts';
import type { AtomicOutcome, BattlefieldUnit, DuelBattle, DuelResource } from '../../types.ts';
import type { ToolUse } from '../play.ts';

/** The owner's first unit in play that answers to the id. */
export function findCustomAtomicSummon(
  battle: DuelBattle,
  owner: DuelResource,
  summonId: string,
): BattlefieldUnit | undefined {
  if (!summonId) return undefined;
  return battle.battlefieldUnits?.find(
    ({ active, ownerSide, id, cardId, actionId, uniqueSummonKey, unitStats }) =>
      active &&
      ownerSide === owner.side &&
      [id, cardId, actionId, uniqueSummonKey, unitStats.customAtomicSummonId].includes(summonId),
  );
}

/** This is no blow: a unit that it brings to 0 HP is not defeated. */
export function updateSummon({ params, target, battle }: ToolUse): AtomicOutcome {
  const summonId = textParam(params.summonId);
  const unit = findCustomAtomicSummon(battle, target, summonId);
  if (unit) {
    const block = Math.max(0, (unit.unitStats.block ?? 0) + numberParam(params.defenseDelta));
    unit.hp = clamp(unit.hp + numberParam(params.hpDelta), 0, unit.maxHp || 99_999);
    unit.damage = Math.max(0, unit.damage + numberParam(params.attackDelta));
    unit.unitStats = { ...unit.unitStats, block };
  }
  return { summonId, found: unit !== undefined };
}

export function dismissSummon(
  { params, target, battle }: ToolUse,
  reason: NonNullable<BattlefieldUnit['removedReason']>,
): AtomicOutcome {
  const summonId = textParam(params.summonId);
  const unit = findCustomAtomicSummon(battle, target, summonId);
  if (unit) {
    unit.active = false;
    unit.hp = 0;
    unit.removedReason = reason;
  }
  return { summonId, found: unit !== undefined };
}

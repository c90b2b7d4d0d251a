// Whom a blow meets: the opposing character, or a unit that stands in its way.
import { withFields } from '../../base/json.ts';
import { getDuelBattlefieldUnitsForSide } from '../field/units.ts';
import { getBlimmerathProxyUnit, isDuelUnitAlive } from '../resources/battlefield.ts';
import type {
  BattlefieldUnit,
  CharacterTarget,
  DamageTarget,
  DuelBattle,
  DuelResource,
  DuelSide,
  HeldCard,
  TargetReport,
  UnitTarget,
  UnitTargetingRules,
} from '../types.ts';
import { isDuelWorldSlashAction } from './accuracy.ts';
import { getDuelSummonUnitThreatScore, interceptWithGuard, isDuelGuardUnit } from './guards.ts';

export function characterTarget(resource: DuelResource, selectionMode?: string): CharacterTarget {
  const { id, name, side } = resource;
  const target: CharacterTarget = { type: 'character', resource, id: id || side, name, side };
  return selectionMode ? chosen(target, selectionMode) : target;
}

export function unitTarget(unit: BattlefieldUnit, selectionMode?: string): UnitTarget {
  const { id, name, side } = unit;
  const target: UnitTarget = { type: 'unit', unit, id, name, side };
  return selectionMode ? chosen(target, selectionMode) : target;
}

export function holderOf(target: DamageTarget): DuelResource | BattlefieldUnit {
  return target.type === 'unit' ? target.unit : target.resource;
}

/** For results and logs, which must not hold on to a living resource or unit. */
export function reportTarget({
  type,
  id,
  name,
  side,
  intercepted = false,
  selectionMode = '',
}: DamageTarget): TargetReport {
  return { type, id, name, side, intercepted, selectionMode };
}

/**
 * The first that applies: nothing stops a world slash; the general stands for its summoner; the plan names a target;
 * a guard steps in; the character. Asking may spend the turn's interception of the defender's curses.
 */
export function resolveDuelDamageTarget(
  action: HeldCard,
  opponent: DuelResource,
  battle: DuelBattle,
  { damage }: { damage: number },
): DamageTarget {
  const plan = action.targetPlan ?? {};
  if (isDuelWorldSlashAction(action)) return characterTarget(opponent, 'world_slash_character');

  const general = getBlimmerathProxyUnit(battle, opponent.side);
  if (general)
    return { ...unitTarget(general, 'blimmerath_proxy_guard'), intercepted: true, isBlimmerathProxy: true };

  const named = findDuelBattlefieldTargetById(
    battle,
    plan.primaryTargetId || plan.explicitTargetId,
    opponent,
  );
  if (named) return { ...chosen(named, plan.selectionMode || 'explicit'), explicit: true };

  const canBeGuarded =
    damage > 0 && plan.allowUnitInterception !== false && !action.bypassGuard && !action.effects?.bypassGuard;
  const interception = canBeGuarded && interceptWithGuard(battle, plan.primaryTargetSide ?? opponent.side);
  if (interception) {
    const { guard, curseSpiritGuardState } = interception;
    return { ...unitTarget(guard, 'guard_priority'), intercepted: true, curseSpiritGuardState };
  }
  return characterTarget(opponent, plan.selectionMode || 'opponent_character');
}

/** A unit in play of either side, else the defender itself. */
export function findDuelBattlefieldTargetById(
  battle: DuelBattle,
  targetId: string | undefined,
  defender: DuelResource,
): DamageTarget | undefined {
  if (!targetId) return undefined;
  const unit = battle.battlefieldUnits?.find(
    (candidate) => candidate.id === targetId && isDuelUnitAlive(candidate),
  );
  if (unit) return unitTarget(unit);
  const character = characterTarget(defender);
  return character.id === targetId ? character : undefined;
}

/** A summon goes for the most dangerous of the enemy's units, and for the weaker of two that are alike. */
export function getPreferredDuelSummonAttackUnitTarget(
  battle: DuelBattle,
  defenderSide: DuelSide,
  attacker: BattlefieldUnit,
  { ignoreEnemyUnits, summonUnitTargetMode }: UnitTargetingRules,
): UnitTarget | undefined {
  if (ignoreEnemyUnits || summonUnitTargetMode?.toLowerCase() === 'character_only') return undefined;
  const [first] = getDuelBattlefieldUnitsForSide(battle, defenderSide)
    .filter(({ id }) => id !== attacker.id)
    .map((unit) => ({ unit, threat: getDuelSummonUnitThreatScore(unit) }))
    .sort((one, other) => other.threat - one.threat || one.unit.hp - other.unit.hp);
  if (!first) return undefined;
  const selectionMode = isDuelGuardUnit(first.unit) ? 'summon_unit_vs_guard' : 'summon_unit_duel';
  return { ...unitTarget(first.unit, selectionMode), explicit: true };
}

function chosen<Target extends DamageTarget>(target: Target, selectionMode: string): Target {
  return withFields(target, { explicit: false, intercepted: false, selectionMode });
}

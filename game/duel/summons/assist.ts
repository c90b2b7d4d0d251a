// Once a turn, after its side's last card, every friendly unit that can strike does so by itself.
import { clamp, roundStored, sum } from '../../base/numbers.ts';
import { getDuelSummonUnitThreatScore } from '../damage/guards.ts';
import { isMaximumPomberlyConsumableUnit, logSummon } from '../field/units.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { BattlefieldUnit, DuelBattle, DuelResource, DuelSide, SummonAssist } from '../types.ts';
import { resolveDuelSummonUnitAttack } from './unit-attack.ts';
import { getFriendlyUnits } from './upkeep.ts';

const MOST_ATTACKS_PER_UNIT = 3;
const MOST_ATTACKING_CURSES = 2;
const REPORTED_ATTACKS = 12;
const REPORTED_UNITS = 6;

/** Nothing when the side has had its assist this turn. A turn in which nobody could strike is not used up. */
export function applyDuelSummonAssist(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): SummonAssist | null {
  const { side } = actor;
  const round = getDuelActionTurnNumber(battle);
  if (battle.summonAssistState?.[side] === round) return null;
  const attackers = withoutSurplusCurses(getFriendlyAssistSummonUnits(battle, side), side);
  if (attackers.length === 0) return null;

  const attacks = attackers.flatMap((unit) =>
    Array.from({ length: clamp(Math.round(actionsPerRound(unit)), 1, MOST_ATTACKS_PER_UNIT) }, (_, index) =>
      resolveDuelSummonUnitAttack(unit, actor, opponent, battle, index),
    ),
  );
  const report = {
    round,
    damage: roundStored(sum(attacks.map(({ damageApplied }) => damageApplied)), 1),
    attacks: attacks.slice(0, REPORTED_ATTACKS),
    units: attackers.slice(0, REPORTED_UNITS).map((unit) => ({
      id: unit.id,
      name: unit.name,
      damage: unit.damage,
      actionsPerRound: actionsPerRound(unit),
    })),
  };
  battle.summonAssistState = { ...battle.summonAssistState, [side]: round };
  logSummon(battle, { ...report, actorSide: side, reason: 'friendly-summon-assist' });
  return {
    ...report,
    side,
    stabilityShock: roundStored(sum(attacks.map(({ stabilityShock }) => stabilityShock)), 4),
  };
}

function getFriendlyAssistSummonUnits(battle: DuelBattle, side: DuelSide): BattlefieldUnit[] {
  return getFriendlyUnits(battle, side).filter(({ damage }) => damage > 0);
}

/** Of a side's stocked curses only the most dangerous attack; its other units all do. */
function withoutSurplusCurses(units: BattlefieldUnit[], side: DuelSide): BattlefieldUnit[] {
  const surplus = units
    .filter((unit) => isMaximumPomberlyConsumableUnit(unit, side))
    .sort((one, other) => getDuelSummonUnitThreatScore(other) - getDuelSummonUnitThreatScore(one))
    .slice(MOST_ATTACKING_CURSES);
  return units.filter((unit) => !surplus.includes(unit));
}

const actionsPerRound = ({ unitStats }: BattlefieldUnit): number => unitStats.actionsPerRound || 1;

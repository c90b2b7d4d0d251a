// What a unit costs from turn to turn, and how it leaves without a blow: its time is over, or it is not paid.
import { roundStored } from '../../base/numbers.ts';
import { logSummon } from '../field/units.ts';
import { getControllingSide } from '../resources/battlefield.ts';
import { changeVirtualMass, getVirtualMass } from '../stocks/virtual-mass.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { BattlefieldUnit, DuelBattle, DuelResource, DuelSide, SummonUpkeep } from '../types.ts';

/** Answers the units that have left now. */
export function cleanupExpiredDuelBattlefieldUnits(battle: DuelBattle): BattlefieldUnit[] {
  const turn = getDuelActionTurnNumber(battle);
  const expired = (battle.battlefieldUnits ?? []).filter(
    ({ active, expiresAfterRound }) => active && expiresAfterRound > 0 && turn > expiresAfterRound,
  );
  for (const unit of expired) {
    unit.active = false;
    unit.expiredRound = turn;
    const { id: unitId, name: unitName, ownerSide } = unit;
    logSummon(battle, { round: turn, unitId, unitName, ownerSide, reason: 'duration-expired' });
  }
  return expired;
}

/** Once a turn for each unit, from the turn after its coming. Who came first is paid first. */
export function applyDuelSummonUpkeep(actor: DuelResource, battle: DuelBattle): SummonUpkeep | null {
  const { side } = actor;
  const round = getDuelActionTurnNumber(battle);
  const due = getFriendlyUnits(battle, side).filter(
    (unit) =>
      unit.spawnedRound < round &&
      unit.lastMaintenanceRound !== round &&
      (unit.starRagePelldryx || unit.maintenanceCeCost > 0),
  );
  if (due.length === 0) return null;
  const upkeep: SummonUpkeep = { round, side, paid: [], dismissed: [] };
  for (const unit of due)
    if (unit.starRagePelldryx) payInMass(unit, upkeep, battle);
    else payInCe(unit, upkeep, actor);
  const { paid, dismissed } = upkeep;
  logSummon(battle, { round, actorSide: side, reason: 'summon-maintenance-upkeep', paid, dismissed });
  return upkeep;
}

/** Those that obey the side and have not left. One that an effect has drained of its HP is still among them. */
export function getFriendlyUnits(battle: DuelBattle, side: DuelSide): BattlefieldUnit[] {
  return (battle.battlefieldUnits ?? []).filter(
    (unit) => unit.active && unit.control === 'player_controlled' && getControllingSide(unit) === side,
  );
}

function payInCe(unit: BattlefieldUnit, { round, paid, dismissed }: SummonUpkeep, actor: DuelResource): void {
  const { id, name } = unit;
  const cost = Math.max(1, unit.maintenanceCeCost);
  if (actor.ce >= cost) {
    actor.ce = roundStored(actor.ce - cost, 1);
    unit.lastMaintenanceRound = round;
    paid.push({ id, name, costCe: cost });
  } else {
    dismiss(unit, round, 'maintenance-ce-shortage');
    dismissed.push({ id, name, requiredCe: cost, availableCe: actor.ce });
  }
}

function payInMass(
  bird: BattlefieldUnit,
  { round, side, paid, dismissed }: SummonUpkeep,
  battle: DuelBattle,
): void {
  const { id, name } = bird;
  const mass = getVirtualMass(battle, side);
  if (mass >= 1) {
    changeVirtualMass(battle, side, -1);
    bird.lastMaintenanceRound = round;
    paid.push({ id, name, costVirtualMass: 1 });
  } else {
    dismiss(bird, round, 'maintenance-virtual-mass-shortage');
    dismissed.push({ id, name, requiredVirtualMass: 1, availableVirtualMass: mass });
  }
}

/** It is not defeated, and keeps its HP. */
function dismiss(
  unit: BattlefieldUnit,
  turn: number,
  reason: NonNullable<BattlefieldUnit['dismissedReason']>,
): void {
  unit.active = false;
  unit.dismissedRound = turn;
  unit.dismissedReason = reason;
}

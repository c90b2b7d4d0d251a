// The virtual mass of 星之怒. It starts at 1 and grows by itself, by one for every two turns, whether or not
// anybody looks in between. A side without the technique always reads 1, and what it writes is lost.
import { isDuelCounterAllowedForSide } from '../counters/owners.ts';
import { ensureCounter, setCounter } from '../counters/state.ts';
import { isDuelUnitAlive } from '../resources/battlefield.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { BattlefieldUnit, DuelBattle, DuelSide } from '../types.ts';

const NAMESPACE = 'star_rage';
const MASS = 'virtual_mass';
const TURNS_PER_MASS = 2;

export function getVirtualMass(battle: DuelBattle, side: DuelSide): number {
  if (isDuelCounterAllowedForSide(battle, side, NAMESPACE, MASS)) growWithTheTurns(battle, side);
  return ensureCounter(battle, side, NAMESPACE, MASS).value;
}

/** Answers the mass that is left, from 0 to 7. */
export function changeVirtualMass(battle: DuelBattle, side: DuelSide, by: number): number {
  setCounter(battle, side, NAMESPACE, MASS, getVirtualMass(battle, side) + by);
  return getVirtualMass(battle, side);
}

/** One more mass for a card that is played alone, once a turn. Answers what was really gained. */
export function grantStarRageSingleCardTurnBonus(battle: DuelBattle, side: DuelSide): number {
  const turn = getDuelActionTurnNumber(battle);
  if (setCounter(battle, side, NAMESPACE, '_single_card_bonus_round', turn).before === turn) return 0;
  const before = getVirtualMass(battle, side);
  return changeVirtualMass(battle, side, 1) - before;
}

/** The side's bird 佩尔德, which lives on its mass, while it is in play. */
export function findStarRagePelldryxUnit(battle: DuelBattle, side: DuelSide): BattlefieldUnit | undefined {
  return battle.battlefieldUnits?.find(
    (unit) =>
      unit.ownerSide === side &&
      isDuelUnitAlive(unit) &&
      (unit.starRagePelldryx || unit.name === '佩尔德' || unit.cardId === 'star_rage_pelldryx_unit'),
  );
}

function growWithTheTurns(battle: DuelBattle, side: DuelSide): void {
  const turn = getDuelActionTurnNumber(battle);
  const lastGrown = ensureCounter(battle, side, NAMESPACE, '_round', { initial: turn }).value;
  if (lastGrown === turn) return;
  const turns =
    ensureCounter(battle, side, NAMESPACE, '_auto_progress').value + Math.max(0, turn - lastGrown);
  const mass = ensureCounter(battle, side, NAMESPACE, MASS).value;
  setCounter(battle, side, NAMESPACE, MASS, mass + Math.floor(turns / TURNS_PER_MASS));
  setCounter(battle, side, NAMESPACE, '_auto_progress', turns % TURNS_PER_MASS);
  setCounter(battle, side, NAMESPACE, '_round', turn);
}

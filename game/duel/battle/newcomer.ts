// Somebody new stands where another fighter stood. What rules have noted there was about the other, so it goes.
import { timerStatusId } from '../atomic-runtime/tools/timers.ts';
import { findCustomAtomicState } from '../field/atomic-state.ts';
import { getDuelResourcePair } from '../resources/resource.ts';
import { removeStatus } from '../statuses.ts';
import {
  type AtomicTimer,
  type DuelBattle,
  type DuelSide,
  otherSide,
  type SummonLogEntry,
} from '../types.ts';

/** The units on the field, and the turn in which they last struck or guarded, stay with the side. */
const NOTED_OF_A_FIGHTER = [
  'blimmerathProxy',
  'bodyHoppingState',
  'curseSpiritSummonState',
  'domainScriptNoCardLocks',
  'handLockMessages',
  'inverseDamageCurve',
  'kelzornOrbitState',
  'maximumPomberlyState',
  'specialConstitutionState',
  'tenShadowsSummonState',
  'weaponInventoryCurseState',
  'ysmeerArsenalPending',
  'ysmeerManifestationSummonState',
] as const satisfies readonly (keyof DuelBattle)[];

export function forgetFormerFighter(battle: DuelBattle, side: DuelSide): void {
  for (const name of NOTED_OF_A_FIGHTER) delete battle[name]?.[side];
  for (const notes of Object.values(battle.special ?? {})) delete notes[side];
  delete battle.counterState?.sides[side];
  // What comes once a battle is also read from here.
  const isOfOthers = (entry: SummonLogEntry) => entry.reason !== undefined || entry.actorSide !== side;
  battle.summonLog = (battle.summonLog ?? []).filter(isOfOthers);
  forgetWrittenEffects(battle, side);
}

function forgetWrittenEffects(battle: DuelBattle, side: DuelSide): void {
  const state = findCustomAtomicState(battle);
  if (!state) return;
  state.counters[side] = {};
  state.counterModifiers[side] = {};
  state.temporaryTechniqueTags[side] = {};
  delete state.delegations[side];
  state.turnEndEffects = state.turnEndEffects.filter(({ ownerSide }) => ownerSide !== side);

  const isMeantForHim = ({ ownerSide, target }: AtomicTimer) =>
    side === (target === 'self' ? ownerSide : otherSide(ownerSide));
  // A wound that he left on his opponent still opens.
  for (const { id, ownerSide } of state.timers.filter(isMeantForHim))
    removeStatus(getDuelResourcePair(battle, ownerSide), timerStatusId(id));
  state.timers = state.timers.filter((timer) => !isMeantForHim(timer));
}

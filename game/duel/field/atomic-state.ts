// The record in which authored effects keep what outlasts one card.
import { getDuelActionTurnNumber } from '../turns.ts';
import type { AtomicSideMaps, CustomAtomicState, DuelBattle } from '../types.ts';

type Holder = Pick<DuelBattle, 'customAtomicState'>;

/** For writers: the battle's record, begun when it has none. */
export function getCustomAtomicState(battle: Holder): CustomAtomicState {
  const stored = battle.customAtomicState;
  if (stored && isWhole(stored)) return stored;
  battle.customAtomicState = Object.assign(stored ?? {}, completed(stored ?? {}));
  return battle.customAtomicState;
}

/** For readers. Most battles never see an authored effect, and looking at them shall not begin the record. */
export function findCustomAtomicState(battle: Holder): CustomAtomicState | undefined {
  return battle.customAtomicState ? getCustomAtomicState(battle) : undefined;
}

export function isWindowOpen(
  { activationRound = 0, expiresRound = 0 }: { activationRound?: number; expiresRound?: number },
  battle: Pick<DuelBattle, 'round'>,
): boolean {
  const turn = getDuelActionTurnNumber(battle);
  return turn >= activationRound && (expiresRound === 0 || turn <= expiresRound);
}

/** A record that came from an online room may have lost its empty parts on the way. */
function isWhole(state: Partial<CustomAtomicState>): boolean {
  return (
    hasBothSides(state.counters) &&
    hasBothSides(state.counterModifiers) &&
    hasBothSides(state.temporaryTechniqueTags) &&
    Boolean(state.timers && state.turnEndEffects && state.delegations && state.events)
  );
}

const hasBothSides = (maps: Partial<AtomicSideMaps<unknown>> | undefined): boolean =>
  Boolean(maps?.left && maps.right);

function completed(state: Partial<CustomAtomicState>): CustomAtomicState {
  return {
    schema: state.schema ?? 'vesk.duel.custom-atomic-state.v1',
    counters: withAllSides(state.counters),
    counterModifiers: withAllSides(state.counterModifiers),
    timers: state.timers ?? [],
    turnEndEffects: state.turnEndEffects ?? [],
    delegations: state.delegations ?? {},
    temporaryTechniqueTags: withAllSides(state.temporaryTechniqueTags),
    events: state.events ?? [],
  };
}

function withAllSides<Entry>(maps: Partial<AtomicSideMaps<Entry>> | undefined): AtomicSideMaps<Entry> {
  return { left: maps?.left ?? {}, right: maps?.right ?? {}, neutral: maps?.neutral ?? {} };
}

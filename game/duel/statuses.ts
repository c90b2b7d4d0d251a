// The marks on a side: how one is found and put on, and how it ages.
import { getDuelActionTurnNumber } from './turns.ts';
import type { DuelBattle, DuelResource, DuelStatusEffect } from './types.ts';

export type StatusHolder = Pick<DuelResource, 'statusEffects'>;

/** The strongest of that id, 0 without one. Whether it is in force yet does not matter. */
export function getDuelStatusEffectValue(resource: StatusHolder, id: string): number {
  let strongest = 0;
  for (const status of resource.statusEffects)
    if (status.id === id) strongest = Math.max(strongest, status.value || 1);
  return strongest;
}

export function findStatus(holder: StatusHolder, id: string): DuelStatusEffect | undefined {
  return holder.statusEffects.find((status) => status.id === id);
}

export function removeStatus(holder: StatusHolder, id: string): void {
  holder.statusEffects = holder.statusEffects.filter((status) => status.id !== id);
}

/** Writes over the status of that id; what the new one does not say stays. */
export function putStatus<Status extends DuelStatusEffect>(holder: StatusHolder, status: Status): void {
  const existing = findStatus(holder, status.id);
  if (existing) Object.assign(existing, status);
  else holder.statusEffects.push({ ...status });
}

/**
 * Puts the status on, or renews the one of that id: the greater strength and the longer time stay, unless the
 * strengths are to add up. The turn in which this happens does not shorten it.
 */
export function upsertDuelStatusEffect(
  resource: DuelResource,
  status: DuelStatusEffect,
  battle: Pick<DuelBattle, 'round'>,
  { addValue = false } = {},
): DuelStatusEffect {
  const { value, rounds, ...rest } = status;
  const appliedTurn = getDuelActionTurnNumber(battle);
  const existing = findStatus(resource, status.id);
  if (!existing) {
    const added = { ...rest, value: value ?? 1, rounds: Math.max(1, rounds ?? 1), appliedTurn };
    resource.statusEffects.push(added);
    return added;
  }
  const held = existing.value ?? 0;
  if (addValue) existing.value = Math.max(0, held + (value ?? 0));
  else if (value !== undefined) existing.value = Math.max(held, value);
  return Object.assign(existing, rest, { rounds: Math.max(existing.rounds ?? 0, rounds || 1), appliedTurn });
}

/**
 * How domains put a status on. It ages at the end of this very round, and of an old one only strength, time and
 * label are renewed: damage that is waiting keeps its round.
 */
export function addOrRefreshDuelStatusEffect(resource: DuelResource, status: DuelStatusEffect): void {
  const rounds = Math.max(1, status.rounds ?? 1);
  const value = status.value ?? 1;
  const existing = findStatus(resource, status.id);
  if (!existing) {
    resource.statusEffects.push({ ...status, rounds, value });
    return;
  }
  existing.rounds = Math.max(existing.rounds ?? 0, rounds);
  existing.value = Math.max(existing.value ?? 0, value);
  if (status.label) existing.label = status.label;
}

/** Whether the turn being played lies in its window. How many rounds it has left does not matter. */
export function isDuelStatusEffectActive(
  { triggerRound = 0, expiresRound, expiresAfterRound }: DuelStatusEffect,
  battle: Pick<DuelBattle, 'round'>,
): boolean {
  const turn = getDuelActionTurnNumber(battle);
  return turn >= triggerRound && turn <= (expiresRound || expiresAfterRound || turn);
}

/** The upkeep asks after the round is counted, so its turn is the battle's `round`. */
export function isStatusInForce(
  { triggerRound }: DuelStatusEffect,
  { round }: Pick<DuelBattle, 'round'>,
): boolean {
  return !triggerRound || triggerRound <= round;
}

/** One round has passed. What was put on in the coming turn keeps its time. */
export function tickStatus(status: DuelStatusEffect, battle: Pick<DuelBattle, 'round'>): DuelStatusEffect {
  const turn = getDuelActionTurnNumber(battle);
  const expiry = status.expiresRound || status.expiresAfterRound || 0;
  if (expiry > 0) return { ...status, rounds: turn <= expiry ? expiry - turn + 1 : 0 };
  if ((status.appliedTurn ?? 0) >= turn) return { ...status };
  return { ...status, rounds: Math.max(0, (status.rounds ?? 0) - 1) };
}

// The marks on a side: how one is found and put on, and how it ages.
import { turnOf } from './turns.ts';
import type { DuelBattle, DuelResource, DuelStatusEffect } from './types.ts';

type StatusHolder = Partial<Pick<DuelResource, 'statusEffects'>>;

/** The strongest of that id, 0 without one. Whether it is in force yet does not matter. */
export function getDuelStatusEffectValue(resource: StatusHolder | null | undefined, id: string): number {
  let strongest = 0;
  for (const status of resource?.statusEffects ?? [])
    if (status.id === id) strongest = Math.max(strongest, Number(status.value) || 1);
  return strongest;
}

export function findStatus(
  holder: StatusHolder | null | undefined,
  id: string,
): DuelStatusEffect | undefined {
  return holder?.statusEffects?.find((status) => status.id === id);
}

/** Writes over the status of that id; what the new one does not say stays. */
export function putStatus<Status extends DuelStatusEffect>(holder: StatusHolder, status: Status): void {
  holder.statusEffects ??= [];
  const existing = findStatus(holder, status.id);
  if (existing) Object.assign(existing, status);
  else holder.statusEffects.push({ ...status });
}

/** Renews the side's status of that id: the greater strength and the longer time stay. */
export function upsertDuelResourceStatus(resource: DuelResource, status: DuelStatusEffect): void {
  const { value, rounds, ...rest } = status;
  const existing = findStatus(resource, status.id);
  if (!existing) {
    resource.statusEffects.push({ ...status, rounds: Math.max(1, rounds ?? 1), value: value ?? 1 });
    return;
  }
  Object.assign(existing, rest, { rounds: Math.max(existing.rounds ?? 0, rounds ?? 1) });
  if (value !== undefined) existing.value = Math.max(existing.value ?? 0, value);
}

export function isStatusInForce(
  { triggerRound }: DuelStatusEffect,
  { round }: Pick<DuelBattle, 'round'>,
): boolean {
  return !triggerRound || triggerRound <= round;
}

/** One round has passed. What was put on in the coming turn keeps its time. */
export function tickStatus(status: DuelStatusEffect, battle: Pick<DuelBattle, 'round'>): DuelStatusEffect {
  const turn = turnOf(battle);
  const expiry = status.expiresRound || status.expiresAfterRound || 0;
  if (expiry > 0) return { ...status, rounds: turn <= expiry ? expiry - turn + 1 : 0 };
  if ((status.appliedTurn ?? 0) >= turn) return { ...status };
  return { ...status, rounds: Math.max(0, (status.rounds ?? 0) - 1) };
}

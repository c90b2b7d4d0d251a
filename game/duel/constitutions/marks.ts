// The marks that special constitutions leave on a fighter and on a battle.
import { toNumber } from '../../base/numbers.ts';
import { CONSTITUTION_STATUS_IDS } from '../../character/constitutions.ts';
import { findStatus } from '../statuses.ts';
import type { DuelBattle, DuelResource, DuelStatusEffect, SpecialConstitutionMarks } from '../types.ts';

/** A side's resource, or any other record that tells of its body. */
export type Fighter = Partial<DuelResource> & { profile?: unknown; raw?: unknown };
export type Marked = Partial<Pick<DuelBattle, 'specialConstitutionState' | 'round'>>;

/** Lasts the whole battle. */
const ALWAYS = 9999;
export const SHELL_LIMIT = 2;

/** A status with what it means in words of its own; the hooks below carry it out. */
export type ConstitutionStatus = DuelStatusEffect & Partial<Record<DescriptiveField, number>>;
type DescriptiveField =
  | 'techniqueEvasionBonus'
  | 'closedDomainSpecialEvasion'
  | 'cursedToolDamageScale'
  | 'meleeHitRateBonus'
  | 'meleeEvasionBonus'
  | 'actionSelectionBonus';

export function lasting(id: string, label: string): ConstitutionStatus {
  return { id, label, rounds: ALWAYS, value: 1 };
}

export function shellLayers(fighter: Fighter | null | undefined): number {
  return toNumber(findStatus(fighter, CONSTITUTION_STATUS_IDS.POSITIVE_ENERGY_SHELL)?.value);
}

export function marksOf(
  battle: Marked | null | undefined,
  actor: Fighter | null | undefined,
): SpecialConstitutionMarks {
  if (!battle) return {};
  battle.specialConstitutionState ??= {};
  const side = actor?.side || 'unknown';
  battle.specialConstitutionState[side] ??= {};
  return battle.specialConstitutionState[side];
}

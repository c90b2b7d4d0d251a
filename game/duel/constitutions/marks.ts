// The marks that special constitutions leave on a fighter and on a battle.
import { CONSTITUTION_STATUS_IDS } from '../../character/constitutions.ts';
import { findStatus, type StatusHolder } from '../statuses.ts';
import type { DuelBattle, DuelResource, DuelStatusEffect, SpecialConstitutionMarks } from '../types.ts';

export type Marked = Pick<DuelBattle, 'specialConstitutionState' | 'round'>;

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

export function shellLayers(fighter: StatusHolder): number {
  return findStatus(fighter, CONSTITUTION_STATUS_IDS.POSITIVE_ENERGY_SHELL)?.value ?? 0;
}

export function marksOf(battle: Marked, { side }: DuelResource): SpecialConstitutionMarks {
  battle.specialConstitutionState ??= {};
  battle.specialConstitutionState[side] ??= {};
  return battle.specialConstitutionState[side];
}

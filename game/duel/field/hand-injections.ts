// Units and cards that no hand is dealt and only a rule brings into play: `hand-injections.json`. What a lookup
// answers is a copy, for the caller to change.
import { copyPlain, isRecord, type JsonRecord, recordOf } from '../../base/json.ts';
import { state } from '../../state/state.ts';
import type { BattlefieldUnit, DuelAction, UnitStats } from '../types.ts';

/** Who a unit is and whose: all that its stats do not say. */
export type UnitIdentity = Omit<
  BattlefieldUnit,
  | 'hp'
  | 'maxHp'
  | 'damage'
  | 'damageType'
  | 'unitStats'
  | 'targetingRules'
  | 'guardRules'
  | 'maintenanceCeCost'
>;

export function getDuelHandInjectionV2Unit(unitId: string): UnitStats | undefined {
  return copyEntry(state.duelHandInjectionsV2?.runtimeUnits, unitId);
}

export function getDuelHandInjectionV2Template(templateId: string): DuelAction | undefined {
  const template = copyEntry(state.duelHandInjectionsV2?.templates, templateId);
  return template && { id: templateId, ...template };
}

/** A character document may bring its own version of a fighter that the rules make. The shipped one has none. */
export function getDuelCharacterV2RuntimeProfile(profileId: string): JsonRecord | undefined {
  return copyEntry(recordOf(state.duelCharacterV2).builtinRuntimeProfiles, profileId);
}

/** Without its entry the unit comes all the same, with 1 HP and no strength. */
export function buildRuntimeUnitFromHandInjection(
  unitId: string,
  overrides: UnitIdentity & Partial<BattlefieldUnit>,
): BattlefieldUnit {
  const entry = getDuelHandInjectionV2Unit(unitId) ?? {};
  const maxHp = Math.max(1, entry.maxHp ?? entry.currentHp ?? 1);
  const stats = {
    ...entry,
    maxHp,
    currentHp: Math.max(0, entry.currentHp ?? maxHp),
    damage: entry.damage ?? 0,
    block: entry.block ?? 0,
    damageType: entry.damageType || 'melee',
    accuracyProfile: entry.accuracyProfile || entry.attackProfile?.accuracyProfile || 'melee',
    evasionAllowed: entry.evasionAllowed ?? false,
  };
  return {
    hp: stats.currentHp,
    maxHp,
    damage: stats.damage,
    damageType: stats.damageType,
    targetingRules: {},
    guardRules: {},
    maintenanceCeCost: 0,
    ...overrides,
    unitStats: { ...stats, ...overrides.unitStats },
  };
}

function copyEntry(entries: unknown, id: string): JsonRecord | undefined {
  const entry = isRecord(entries) && Object.hasOwn(entries, id) ? entries[id] : undefined;
  return isRecord(entry) ? copyPlain(entry) : undefined;
}

// Units and cards that no hand is dealt and only a rule brings into play: `hand-injections.json`. What a lookup
// answers is a copy, for the caller to change.
import { isGiven, isRecord, type JsonRecord, ownEntry, recordOf } from '../../base/json.ts';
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
  const entry = isRecord(entries) ? ownEntry(entries, id) : undefined;
  return isRecord(entry) ? copySound(entry) : undefined;
}

const isText = (value: unknown): boolean => typeof value === 'string';

/** What a field of that name has to hold; the first pattern that fits decides. */
const KINDS: readonly (readonly [names: RegExp, fits: (value: unknown) => boolean])[] = [
  [
    /^(?:damage|block|weight|priority|rounds|value|minCe|actionsPerRound|vesk|insight|build)$/,
    Number.isFinite,
  ],
  [
    /(?:Hp|Regen|Flat|Ratio|Rate|Scale|Score|Delta|Cost|Priority|Rounds|Modifier|Multiplier)$/,
    Number.isFinite,
  ],
  [/^(?:id|name|label|type|accuracyProfile|effectSummary|logTemplate)$|(?:Id|Name|Type)$/, isText],
  [/^(?:raw|axes|cost|effects|attackProfile|summonSpec|statusEffect)$|(?:Stats|Rules)$/, isRecord],
  [/^tags$|Tags$/, (value) => Array.isArray(value) && value.every(isText)],
  [/Statuses$/, (value) => Array.isArray(value) && value.every(isRecord)],
];

/** A damaged field is left out, so its default counts and no unit's HP stops being a number. */
function copySound(record: JsonRecord): JsonRecord {
  const copy = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(copy);
    return isRecord(value) ? copySound(value) : value;
  };
  const sound = Object.entries(record).filter(([name, value]) => {
    const fits = KINDS.find(([names]) => names.test(name))?.[1] ?? isGiven;
    return fits(value);
  });
  return Object.fromEntries(sound.map(([name, value]) => [name, copy(value)]));
}

// Innate conditions of a body that override the usual rules: who has one, how it shifts the six stats, and what
// it adds to a character's profile. They are recognised in the character's own texts.
import { isRecord, type JsonRecord, listOf, recordOf } from '../base/json.ts';
import { toNumber } from '../base/numbers.ts';
import { linear } from '../base/patterns.ts';
import { toSafeText } from '../base/text.ts';
import type { DuelRank } from './ranks.ts';
import { normalizeCharacterRankForStrength, shiftRank as shiftKnownRank } from './ranks.ts';

/**
 * The order of these entries matters: `ids` takes it over, and getConstitutionIds returns its
 * finds in it, whatever order the evidence had.
 */
export const CONSTITUTION_IDS = {
  CE_HEAVENLY_TYRANT: 'ce_heavenly_tyrant',
  PHYSICAL_HEAVENLY_RESTRICTION: 'physical_heavenly_restriction',
  STAR_PLASMA_VESSEL: 'star_plasma_vessel',
  SUPER_INCARNATED_VESSEL: 'super_incarnated_vessel',
  HALF_HUMAN_HALF_CURSE: 'half_human_half_curse',
  FOUR_ARMS: 'four_arms',
  CURSE_SPIRIT_BODY: 'curse_spirit_body',
} as const;
export type ConstitutionId = (typeof CONSTITUTION_IDS)[keyof typeof CONSTITUTION_IDS];

/**
 * A constitution missing here, such as `four_arms`, simply brings no hand tag of its own.
 */
export const CONSTITUTION_HAND_TAGS: Readonly<Partial<Record<ConstitutionId, string>>> = {
  physical_heavenly_restriction: 'special_constitution_physical_tyrant',
  super_incarnated_vessel: 'special_constitution_super_vessel',
  half_human_half_curse: 'special_constitution_half_curse',
  curse_spirit_body: 'special_constitution_curse_body',
};

/** What a constitution leaves on a fighter during a duel. */
export const CONSTITUTION_STATUS_IDS = {
  ZERO_CE_BODY: 'zero_ce_body',
  WEAPON_MASTERY: 'physical_tyrant_weapon_mastery',
  TYRANT_INSTINCT: 'physical_tyrant_instinct',
  SECOND_AWAKENING: 'physical_tyrant_second_awakening',
  FOUR_ARMS: 'four_arms_extra_action',
  CURSE_BODY_REGEN: 'curse_spirit_body_regen',
  POSITIVE_ENERGY_SHELL: 'positive_energy_shell',
  FLESH_COLLAPSE: 'super_vessel_flesh_collapse',
} as const;

/** Written into an exported character whose stats already carry the shifts. */
export const CONSTITUTION_APPLIED_NOTE = '特殊体质面板已结算';

/**
 * Tested against the joined text of buildEvidenceText, not against single fields. The patterns
 * carry no `g` flag, so `test` keeps no position between calls and they can be shared.
 */
const EVIDENCE: Readonly<Record<ConstitutionId, RegExp>> = {
  ce_heavenly_tyrant:
    /ruvo\s*(?:[（(]\s*)?咒力强化型|咒力强化型天与咒缚|cursed[_\s-]?energy[_\s-]?heavenly[_\s-]?tyrant/i,
  physical_heavenly_restriction: linear(
    /天与咒缚\s*(?:[（(]\s*)?肉体强化型|零咒力ruvo型|零咒力.*天与|完全体天与|physical[_\s-]?heavenly[_\s-]?restriction|zero[_\s-]?ce[_\s-]?heavenly/is,
  ),
  star_plasma_vessel: /星浆体|星漿體|star[_\s-]?plasma[_\s-]?vessel/i,
  super_incarnated_vessel: /超级受肉体|超級受肉體|super[_\s-]?incarnated[_\s-]?vessel/i,
  half_human_half_curse: /半人半咒|half[_\s-]?human[_\s-]?half[_\s-]?curse/i,
  four_arms: /两面四臂|双面四臂|兩面四臂|four[_\s-]?arms/i,
  curse_spirit_body: /咒灵之躯|咒靈之軀|curse[_\s-]?spirit[_\s-]?body/i,
};

const ids: readonly ConstitutionId[] = Object.values(CONSTITUTION_IDS);

/**
 * Records are read through these fields alone, at every depth; a constitution named in another
 * field goes unseen. Only values become evidence, not field names. `specialConstitutions` and
 * `traits` are among them, so ids written by augmentProfile are read again.
 */
const EVIDENCE_FIELDS = [
  'id',
  'characterId',
  'profileId',
  'name',
  'displayName',
  'label',
  'description',
  'notes',
  'specialTalent',
  'heavenlyRestrictionType',
  'constitution',
  'bodyType',
  'technique',
  'techniqueName',
  'domainProfile',
  'isCurse',
  'isZeroCe',
  'hasCe',
  'traits',
  'innateTraits',
  'flags',
  'tags',
  'specialHandTags',
  '特殊手札',
  'advancedTechniques',
  'techniqueFamilies',
  'specialConstitutions',
  'raw',
  'profile',
  'characterCardProfile',
] as const;
/**
 * The source itself has depth 0. An entry of `source.characterCardProfile.profile.traits` has
 * depth 4 and is still read; anything nested deeper is dropped.
 */
const EVIDENCE_DEPTH = 4;
const EVIDENCE_LIST_LIMIT = 80;

/** All texts in which a constitution may be named, as one. */
export function buildEvidenceText(...values: unknown[]): string {
  // Shared by all values of one call. It ends cycles, and an object reachable by two ways, such as
  // a profile passed beside its owner, is read once.
  const visited = new Set<object>();

  function collect(value: unknown, depth: number): unknown[] {
    if (value === null || value === undefined || depth > EVIDENCE_DEPTH) return [];
    if (typeof value !== 'object')
      return ['string', 'number', 'boolean'].includes(typeof value) ? [value] : [];
    if (visited.has(value)) return [];
    visited.add(value);
    const inner: readonly unknown[] = Array.isArray(value)
      ? value.slice(0, EVIDENCE_LIST_LIMIT)
      : EVIDENCE_FIELDS.map((field) => (value as JsonRecord)[field]);
    return inner.flatMap((item) => collect(item, depth + 1));
  }

  // The blank between the texts lets a pattern with `\s*` span two neighbours: a name `ruvo`
  // followed directly by `咒力强化型` reads as `ruvo 咒力强化型` and counts as `ce_heavenly_tyrant`.
  return distinctTraits(values.flatMap((value) => collect(value, 0))).join(' ');
}

export function getConstitutionIds(...sources: unknown[]): ConstitutionId[] {
  const evidence = buildEvidenceText(...sources);
  const found = new Set(ids.filter((id) => EVIDENCE[id].test(evidence)));
  // The name ruvo alone means the body of the tyrant, unless his cursed energy was meant.
  if (!found.has('ce_heavenly_tyrant') && /ruvo/i.test(evidence)) found.add('physical_heavenly_restriction');
  // The boolean needs its own look, because in the evidence `isCurse: true` is just the word
  // `true`, without its field name.
  if (sources.some(isMarkedAsCurse)) found.add('curse_spirit_body');
  return ids.filter((id) => found.has(id));
}

function isMarkedAsCurse(source: unknown): boolean {
  if (!isRecord(source)) return false;
  const { characterCardProfile } = source;
  // Only a real `true` counts, on the source or on its card profile; a text or a 1 does not.
  return source.isCurse === true || (isRecord(characterCardProfile) && characterCardProfile.isCurse === true);
}

export function has(source: unknown, id: string): boolean {
  // Each call gathers the evidence anew, so a caller with several questions does better to keep
  // one result of getConstitutionIds. The cast lets any string be asked for; an unknown id gives
  // false.
  return (getConstitutionIds(source) as string[]).includes(id);
}

/** Moves the rank with which the text begins; a text without one counts as E. */
export function shiftRank(value: unknown, delta: unknown): DuelRank {
  return shiftKnownRank(normalizeCharacterRankForStrength(value) || 'E', Math.round(toNumber(delta)));
}

export type BaseStats = Record<string, unknown>;

/**
 * Shifts of several constitutions add up: a star plasma vessel that is also `ce_heavenly_tyrant`
 * has its cursedEnergy moved by 1 and then by 3. The physical restriction is missing here because
 * applyStatContract handles it apart.
 */
const SHIFTS: readonly (readonly [ConstitutionId, Readonly<Record<string, number>>])[] = [
  ['star_plasma_vessel', { cursedEnergy: 1, efficiency: 1 }],
  ['super_incarnated_vessel', { body: 2 }],
  ['ce_heavenly_tyrant', { cursedEnergy: 3, efficiency: 2 }],
];

/** The six stats as the source's constitutions leave them. Shifts happen once, locks always hold. */
export function applyStatContract(baseStats: unknown, source: unknown): BaseStats {
  // A shallow copy, so the caller's stats stay as they were.
  const stats: BaseStats = isRecord(baseStats) ? { ...baseStats } : {};
  const found = getConstitutionIds(source);
  const shifted = areShiftsApplied(source);
  // Does nothing once the source is marked as shifted, which keeps an exported character from
  // rising again at each import. A stat that is missing starts from E.
  const shift = (changes: Readonly<Record<string, number>>): void => {
    if (shifted) return;
    for (const [stat, delta] of Object.entries(changes)) stats[stat] = shiftRank(stats[stat], delta);
  };

  // This body returns early: the shifts of other constitutions are not added to it, and its three
  // energy stats are E even where the shifts were already applied.
  if (found.includes('physical_heavenly_restriction')) {
    shift({ body: 2, martial: 2 });
    return { ...stats, cursedEnergy: 'E', control: 'E', efficiency: 'E' };
  }
  for (const [id, changes] of SHIFTS) if (found.includes(id)) shift(changes);
  // The lock must follow the shifts. A tyrant who is also a super incarnated vessel first gains 2
  // ranks of body, then ends at E all the same.
  return found.includes('ce_heavenly_tyrant') ? { ...stats, body: 'E', martial: 'E' } : stats;
}

function areShiftsApplied(source: unknown): boolean {
  const record = recordOf(source);
  const flags = recordOf(record.flags);
  // Looked up directly because `specialConstitutionStatsApplied` is not among EVIDENCE_FIELDS; any
  // truthy value will do. The written forms below are found only in fields that are.
  if (record.specialConstitutionStatsApplied || flags.specialConstitutionStatsApplied) return true;
  const evidence = buildEvidenceText(source);
  return evidence.includes(CONSTITUTION_APPLIED_NOTE) || /special_constitution_stats_applied/i.test(evidence);
}

/** What a fighter can do at all. */
export interface Capabilities {
  hasCe: boolean;
  ceLimited: boolean;
  hasInnateTechnique: boolean;
  hasDomainAccess: boolean;
  isZeroCe: boolean;
  isCurse: boolean;
  isIncarnated: boolean;
  usesCursedTools: boolean;
}

/** What constitutions mean for cards, domain and tools. */
export interface ConstitutionFacts {
  /**
   * A missing key means that no constitution decides the matter, so the profile keeps its own
   * value; `false` is a decision and overrides it.
   */
  capabilities: Partial<Capabilities>;
  traits: string[];
  handTags: string[];
  advancedTechniques: string[];
}

export function describeConstitutions(found: readonly ConstitutionId[]): ConstitutionFacts {
  // Both lists are new arrays, so the pushes below leave `found` alone.
  const facts: ConstitutionFacts = {
    capabilities: {},
    traits: [...found],
    handTags: found.flatMap((id) => CONSTITUTION_HAND_TAGS[id] ?? []),
    advancedTechniques: [],
  };
  // The `else` settles a body with both: zero cursed energy wins, and the star plasma vessel
  // brings neither domain access nor 领域展开.
  if (found.includes('physical_heavenly_restriction')) {
    // Copied because the curse branch below may write `isCurse` into it; without the copy that
    // would change the shared constant for every later character.
    facts.capabilities = { ...ZERO_CE_CAPABILITIES };
    facts.traits.push('zero_ce', '零咒力', 'zero_ce_heavenly_restriction', 'cursed_tool_user');
    facts.handTags.push('zero_ce_heavenly_restriction');
  } else if (found.includes('star_plasma_vessel')) {
    facts.capabilities.hasDomainAccess = true;
    facts.advancedTechniques.push('领域展开');
    facts.traits.push('domain', '领域');
  }
  // Stands outside the choice above, so a zero-energy body can be a curse as well.
  if (found.includes('curse_spirit_body')) {
    facts.capabilities.isCurse = true;
    facts.traits.push('curse', '咒灵', '咒灵之躯');
  }
  return facts;
}

export const ZERO_CE_CAPABILITIES: Readonly<Partial<Capabilities>> = {
  isZeroCe: true,
  hasCe: false,
  ceLimited: true,
  hasInnateTechnique: false,
  hasDomainAccess: false,
  usesCursedTools: true,
};

/** A copy of the profile that states what its constitutions mean. */
export function augmentProfile(profile: unknown, source?: unknown): JsonRecord {
  const given = recordOf(profile);
  // The source may be left out; the profile's own texts are then the only evidence.
  const found = getConstitutionIds(source, profile);
  const { capabilities, traits, handTags, advancedTechniques } = describeConstitutions(found);
  const extend = (list: unknown, more: readonly unknown[]) => distinctTraits([...listOf(list), ...more]);
  const specialHandTags = extend(given.specialHandTags, handTags);
  // Capabilities follow the spread, so they overrule what the profile claims. `advancedTechniques`
  // is touched only when there is something to add; spreading `false` adds no key. The explicit
  // hand tags take in the full merged list, the profile's earlier tags included.
  return {
    ...given,
    ...capabilities,
    ...(advancedTechniques.length > 0 && {
      advancedTechniques: extend(given.advancedTechniques, advancedTechniques),
    }),
    specialConstitutions: found,
    traits: extend(given.traits, traits),
    specialHandTags,
    explicitSpecialHandTags: extend(given.explicitSpecialHandTags, specialHandTags),
  };
}

/** Each trait once; 无 and empty ones are none. */
export function distinctTraits<Trait>(values: readonly Trait[]): Trait[] {
  // Seeding the set with '' and 无 drops them like repeats. Values are compared by trimmed text but
  // returned untouched: of ` 领域` and `领域` the first one stays, blank included.
  const seen = new Set(['', '无']);
  return values.filter((value) => {
    const text = toSafeText(value).trim();
    if (seen.has(text)) return false;
    seen.add(text);
    return true;
  });
}

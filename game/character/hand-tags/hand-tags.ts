// A special hand tag names a family of cards that a character may be dealt. These 79 exist; a value counts only
// when it is written exactly so, and nothing is guessed from prose.
import { isRecord } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';

export const SPECIAL_HAND_TAGS = [
  // Restriction and tools
  'zero_ce_heavenly_restriction',
  'obquintar',
  'cursed_tool_user',
  'vondrecol',
  'ophirant',
  'wendrabo',
  'drisquane',
  'weapon_inventory_curse',
  // Small techniques
  'puppet_manipulation',
  'tool_manipulation',
  'seance_technique',
  'immortality_obrastel',
  'miracles',
  'strevholm_music',
  'solo_forbidden_area',
  'solo_solo_forbidden_area',
  'cockroach_swarm',
  'rot_technique',
  'explosive_body',
  'vispell',
  'inverse',
  'star_travel',
  'clonvey_helicopter_hair',
  'yelbrisk_jet_hair',
  'sabrille_hair',
  'sabrille_scorpion_hair',
  'offrey_doll',
  'zubrenn_flame_blade',
  'ostrevin_zubrenn_flame_blade',
  'grebbin_fist',
  'ostrevin_grebbin',
  'yorvell_eye_bind',
  'ostrevin_yorvell',
  'auspicious_beasts',
  'photo_manipulation',
  'moon_dregs',
  'manga_artist',
  // Named techniques
  'jacobs_ladder',
  'contract_recreation',
  'recontract_icon',
  'comedian',
  'simple_domain_sword',
  'wexmoor_guard',
  'simple_domain',
  'boogie_woogie',
  'ratio_technique',
  'straw_doll_technique',
  'cursed_speech',
  'rct_support',
  'bombrix_core_shift',
  'construction',
  'sky_manipulation',
  'granite_blast',
  'disaster_flames',
  'disaster_plants',
  'disaster_tides',
  'smallpox_deity_countdown',
  'ice_formation',
  'ysmeer_independent_unit',
  'embodied_killing_intent_light',
  'chaos_and_harmony',
  'ysmeer_ring',
  'copy',
  'calvenne_ysmeer_manifestation_modern',
  'tessavine_copy_lightweight',
  'tahlix_after68_black_flash',
  'high_level_anti_domain',
  // Great techniques
  'mythical_beast_amber',
  'brezzic_mythical_beast',
  'hollow_wicker_basket',
  'curse_spirit_manipulation',
  'black_bird_manipulation',
  'star_rage',
  'blood_manipulation',
  'projection_sorcery',
  'ten_shadows',
  'limitless',
  'ketrow_limitless',
  'shrine',
] as const;
export type SpecialHandTag = (typeof SPECIAL_HAND_TAGS)[number];

export const SPECIAL_HAND_TAG_LIMIT = 24;

/** The body without cursed energy. */
export const ZERO_ENERGY_RESTRICTION = 'zero_ce_heavenly_restriction';

/** They name no technique. A character without cursed energy can hold no other cards than these. */
export const BODY_AND_TOOL_TAGS: ReadonlySet<string> = new Set<SpecialHandTag>([
  ZERO_ENERGY_RESTRICTION,
  'cursed_tool_user',
  'obquintar',
  'vondrecol',
  'ophirant',
  'wendrabo',
  'drisquane',
  'weapon_inventory_curse',
]);

/** Every spelling under which records carry their tags. */
export const HAND_TAG_FIELDS = [
  'specialHandTags',
  'specialhandTags',
  '特殊手札',
  'explicitSpecialHandTags',
] as const;

function isSpecialHandTag(value: string): value is SpecialHandTag {
  return (SPECIAL_HAND_TAGS as readonly string[]).includes(value);
}

/** Every declared tag of the sources as one text, whether it exists or not. */
function buildEvidenceText(...sources: unknown[]): string {
  return declaredValues(sources).join(' ');
}

function normalizeMechanismSourceTags(...sources: unknown[]): SpecialHandTag[] {
  return existingTags(declaredValues(sources));
}

/** Tags written into prose count when they stand between separators. */
function normalizeMechanismSourceTagsFromText(text: unknown): SpecialHandTag[] {
  return existingTags(String(text ?? '').split(/[\s,，、;；|/／]+/));
}

/** A record speaks only through its tag fields, never through the name of its technique. */
function declaredValues(source: unknown): string[] {
  if (Array.isArray(source)) return source.flatMap(declaredValues);
  if (isRecord(source)) return HAND_TAG_FIELDS.flatMap((field) => declaredValues(source[field]));
  const text = source ? String(source).trim() : '';
  return text ? [text] : [];
}

function existingTags(values: readonly string[]): SpecialHandTag[] {
  return distinct(values.filter(isSpecialHandTag)).slice(0, SPECIAL_HAND_TAG_LIMIT);
}

export const specialHandTagRegistry = Object.freeze({
  namespace: 'VeskSpecialHandTagRegistry',
  version: '2.0.0-strict-structured-tags',
  rules: Object.freeze(
    SPECIAL_HAND_TAGS.map((tag) => Object.freeze({ tags: Object.freeze([tag]), exact: true })),
  ),
  canonicalTags: Object.freeze([...SPECIAL_HAND_TAGS]),
  buildEvidenceText,
  normalizeMechanismSourceTags,
  normalizeMechanismSourceTagsFromText,
});

declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskSpecialHandTagRegistry: typeof specialHandTagRegistry;
  }
}

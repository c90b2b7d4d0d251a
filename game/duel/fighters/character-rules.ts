// The character card rules, read once a document: for each archetype and each character, which cards are denied,
// forced, favoured or put into the hand. They govern who holds a card, never what it does.
import { type JsonRecord, keysOf, recordFor, recordOf, recordsOf } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { authoredText } from '../authored.ts';
import { uniqueFeatureList } from '../feature-text.ts';
import { oncePerFighter } from '../fighter-memory.ts';
import { getDuelCharacterCardRules } from '../rule-documents.ts';
import type { Capabilities, DuelCharacterProfile } from '../types.ts';
import { readCapabilities } from './capabilities.ts';

/**
 * One reading is shared by all who ask while the document stays the same, hence the read-only
 * types.
 */
export interface CharacterCardRules {
  defaults: Readonly<CardRuleDefaults>;
  archetypes: ReadonlyMap<string, ArchetypeRules>;
  /** In the order of the document. */
  characters: ReadonlyMap<string, CharacterRules>;
  sourceActionRules: ReadonlyMap<string, SourceActionRule>;
}

/**
 * The fields come from DEFAULT_WEIGHTS, so a weight added there is typed and read without further
 * work.
 */
export type CardRuleDefaults = { enabled: boolean } & Record<keyof typeof DEFAULT_WEIGHTS, number>;

/**
 * Turns an array of names into a record with one list for each name. The types and the readers run
 * off the same arrays, so they can't drift apart, but the arrays need their "as const".
 */
type Lists<Names extends readonly string[]> = Readonly<Record<Names[number], readonly string[]>>;
export type CardPolicyLists = Lists<typeof POLICY_LISTS>;

export interface ArchetypeRules extends CardPolicyLists {
  /**
   * Holds just what the document says with true or false. A capability that is absent leaves the
   * earlier patches standing when they are settled.
   */
  profilePatch: Partial<Capabilities>;
}

/** Holds what the entry says itself, and behind it what its nested `rules` say. */
export interface CharacterRules extends ArchetypeRules, Lists<typeof CHARACTER_LISTS> {
  /**
   * Keeps the entry out of the search by names, so that only the exact id finds it.
   */
  requireExactCharacterId: boolean;
  randomHandInjections: readonly HandInjection[];
  fixedHandInjections: readonly HandInjection[];
}

export interface HandInjection {
  actionId: string;
  /** Of a random one, each turn. */
  probability: number;
  /** Each kind of injection has its own weight and source for where these are absent. */
  weight?: number;
  handSource?: string;
  /**
   * True unless the document says false.
   */
  retainedPermanent: boolean;
  /**
   * A written 0 is kept here, whereas a weight of 0 or a minRound of 0 counts as absent.
   */
  hpBelowRatio?: number;
  minRound?: number;
}

export interface SourceActionRule
  extends Lists<typeof ACTION_LISTS>,
    Readonly<Record<(typeof ACTION_NEEDS)[number], boolean>> {
  cardType: string;
  sourceTechniqueFamily: string;
}

/**
 * The id is the entry's key in the document. It differs from the fighter's own id when the entry
 * was found by another name.
 */
export interface CharacterRuleEntry {
  id: string;
  rules: CharacterRules;
}

export function readCharacterCardRules(): CharacterCardRules {
  return readDocument(getDuelCharacterCardRules());
}

/** By his id; else the first entry that one of his names fits and that tells of the same stage of the story. */
export const getCharacterRuleEntry = oncePerFighter((profile): CharacterRuleEntry | null => {
  const { characters } = readCharacterCardRules();
  const ownId = profile.characterId || profile.id;
  const exact = characters.get(ownId);
  // An exact id settles it at once: neither the stage of the story nor requireExactCharacterId is
  // looked at.
  if (exact) return { id: ownId, rules: exact };
  const names = uniqueFeatureList([ownId, profile.displayName, profile.name]).map(normalizeCharacterKey);
  // The first fitting entry wins, so the order of the document matters where two entries share an
  // alias.
  for (const [id, rules] of characters) {
    if (rules.requireExactCharacterId || hasConflictingCharacterTimelineQualifier(profile, id)) continue;
    // Whole names are compared, without regard to case or outer blanks: " Ana " fits "ana", but
    // "Ana B" does not.
    if ([id, ...rules.aliases].some((name) => names.includes(normalizeCharacterKey(name))))
      return { id, rules };
  }
  return null;
});

/**
 * The entry's archetypes come before the profile's own. The order counts, because their capability
 * patches are applied in turn and the later one wins.
 */
export function getDuelCharacterArchetypes(profile: DuelCharacterProfile): string[] {
  return uniqueFeatureList([
    ...(getCharacterRuleEntry(profile)?.rules.archetypes ?? []),
    ...(profile.archetypes ?? []),
  ]);
}

function normalizeCharacterKey(name: string): string {
  return name.trim().toLowerCase();
}

/**
 * The patterns carry no g flag. With it, test() would remember its position and give changing
 * answers for the same text.
 */
const STORY_STAGES = [
  ['velin', /velin|维林/i],
  ['corlandis', /corlandis|科兰迪/i],
  ['frostrend_game', /frostrend|霜裂巡礼/i],
  ['volume0', /volume[_ -]?0|0卷|零卷|奥斯克维/i],
  ['after68', /after[_ -]?68|68年后|六十八年后/i],
] as const;

/**
 * A text may name several stages, or none.
 */
function getCharacterTimelineQualifiers(text: string): string[] {
  return STORY_STAGES.filter(([, words]) => words.test(text)).map(([stage]) => stage);
}

/** Both name stages of the story, and none that the other names. */
function hasConflictingCharacterTimelineQualifier(profile: DuelCharacterProfile, ruleKey: string): boolean {
  const { characterId, id, stage, displayName, name } = profile;
  const own = getCharacterTimelineQualifiers([characterId, id, stage, displayName, name].join(' '));
  const ruled = getCharacterTimelineQualifiers(ruleKey);
  // One common stage is enough for peace. A fighter with velin and after68 goes with a key that
  // names after68, but one with velin alone does not. If either side names no stage, nothing
  // conflicts. Only the entry's key is asked, not its aliases.
  return own.length > 0 && ruled.length > 0 && !own.some((qualifier) => ruled.includes(qualifier));
}

/** They stand for a value that is missing or 0. */
const DEFAULT_WEIGHTS = {
  baseWeight: 1,
  tagBoost: 1.75,
  tagPenalty: -1.1,
  archetypeBoost: 2.25,
  exclusiveBoost: 2.5,
  minimumWeight: 0.05,
  techniqueHandPriorityBonus: 160,
  supplementalHandPriorityCap: 70,
};

/**
 * Archetypes and characters share these. For a character they are read from the nested rules as
 * well.
 */
export const POLICY_LISTS = [
  'denyTags',
  'denyCardTypes',
  'weightBoostTags',
  'weightPenaltyTags',
  'forceAllowSourceActionIds',
  'forceDenySourceActionIds',
] as const;
/**
 * These are read from the entry itself and not from its nested rules.
 */
const CHARACTER_LISTS = ['aliases', 'archetypes', 'techniqueFamilies', 'variants', 'forceAllowTags'] as const;
/** Of whom a card is: an action and its rule both say it in these fields. */
export const OWNER_LISTS = [
  'exclusiveToArchetypes',
  'exclusiveToVariants',
  'exclusiveToCharacters',
  'forbiddenArchetypes',
  'requiredTraits',
  'forbiddenTraits',
] as const;
const ACTION_LISTS = ['tags', 'specialHandTags', ...OWNER_LISTS] as const;
/**
 * A need holds only where true itself is written.
 */
export const ACTION_NEEDS = [
  'requiresCe',
  'requiresInnateTechnique',
  'requiresDomainAccess',
  'requiresCursedTool',
  'requiresZeroCe',
] as const;

type Written = Readonly<JsonRecord>;

/**
 * Remembered by the document record, so changed rules have to arrive as a new record to be
 * noticed.
 */
const readDocument = oncePerRecord((document: Written): CharacterCardRules => {
  const defaults = recordOf(document.defaults);
  return {
    defaults: {
      enabled: defaults.enabled !== false,
      ...recordFor(keysOf(DEFAULT_WEIGHTS), (name) => toNumber(defaults[name]) || DEFAULT_WEIGHTS[name]),
    },
    archetypes: readMap(document.archetypes, readArchetype),
    characters: readMap(document.characters, readCharacter),
    sourceActionRules: readMap(document.sourceActionRules, readSourceActionRule),
  };
});

function readArchetype(written: Written): ArchetypeRules {
  return {
    ...recordFor(POLICY_LISTS, (name) => readList(written[name])),
    profilePatch: readCapabilities(recordOf(written.profilePatch)),
  };
}

function readCharacter(written: Written): CharacterRules {
  const nested = recordOf(written.rules);
  // The entry's own injections come first, then the nested ones. Unlike the lists, they are not
  // cleared of repeats.
  const injections = (name: string): HandInjection[] =>
    [...recordsOf(written[name]), ...recordsOf(nested[name])].map(readInjection);
  // The order of the fields matters: weightBoostTags stands below the spread of POLICY_LISTS in
  // order to replace the value from there. With "b" as the entry's own boost and "a" forced in the
  // nested rules, it holds both.
  return {
    ...recordFor(CHARACTER_LISTS, (name) => readList(written[name])),
    ...recordFor(POLICY_LISTS, (name) => readList(written[name], nested[name])),
    // Nested forced tags only favour cards; the entry's own also become traits.
    weightBoostTags: readList(written.weightBoostTags, nested.weightBoostTags, nested.forceAllowTags),
    profilePatch: readCapabilities(recordOf(written.profilePatch)),
    requireExactCharacterId: written.requireExactCharacterId === true,
    randomHandInjections: injections('randomHandInjections'),
    fixedHandInjections: injections('fixedHandInjections'),
  };
}

function readInjection(written: Written): HandInjection {
  // The second spelling counts only if the first is missing or null. An empty condition already
  // hides conditions.
  const condition = recordOf(written.condition ?? written.conditions);
  const weight = toNumber(written.weight);
  const handSource = authoredText(written.handSource);
  // NaN marks a missing ratio, so that it can be told from a written 0.
  const hpBelowRatio = toNumber(condition.hpBelowRatio ?? condition.requiresHpBelowRatio, Number.NaN);
  const minRound = toNumber(condition.minRound);
  // Spreading false adds nothing, so an absent value leaves no key behind and the fallback of each
  // kind of injection can take over.
  return {
    actionId: authoredText(written.actionId || written.id || written.cardId),
    probability: toNumber(written.probability ?? written.chance),
    retainedPermanent: written.retainedPermanent !== false,
    ...(weight !== 0 && { weight }),
    ...(handSource !== '' && { handSource }),
    ...(Number.isFinite(hpBelowRatio) && { hpBelowRatio }),
    ...(minRound > 0 && { minRound }),
  };
}

function readSourceActionRule(written: Written): SourceActionRule {
  // specialHandTags is read by the spread too, and then replaced by the union of both spellings.
  return {
    ...recordFor(ACTION_LISTS, (name) => readList(written[name])),
    ...recordFor(ACTION_NEEDS, (name) => written[name] === true),
    specialHandTags: readList(written.specialHandTags, written.特殊手札),
    cardType: authoredText(written.cardType),
    sourceTechniqueFamily: authoredText(written.sourceTechniqueFamily),
  };
}

/**
 * Object.entries lists keys that are whole numbers first, in rising order, and the rest as
 * written. The map keeps that order, which the search by names relies on.
 */
function readMap<Rule>(written: unknown, read: (entry: Written) => Rule): Map<string, Rule> {
  return new Map(Object.entries(recordOf(written)).map(([key, entry]) => [key, read(recordOf(entry))]));
}

/**
 * Flattening by one level lets a lone text stand for a list: "a" counts like a list with "a" in
 * it.
 */
function readList(...written: unknown[]): string[] {
  return uniqueFeatureList(written.flat());
}

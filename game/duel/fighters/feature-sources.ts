// Where the evidence about a fighter stands: which fields of his profile, his card profile and his own card count
// for which question.
import { uniqueFeatureList } from '../feature-text.ts';
import type {
  CharacterCardProfile,
  DuelCharacterCard,
  DuelCharacterProfile,
  LibraryPicks,
} from '../types.ts';

/**
 * Gathers the texts in which other code looks for evidence about a fighter, as a flat list for
 * each kind of question. One loose source type covers the three records, so the same field lists
 * serve them all and a field that a record lacks is simply undefined. The collectors differ in
 * which fields, script words and library picks they name; reading and flattening happen in one
 * shared helper. What a list leaves out matters as much as what it holds, since a text that is not
 * collected cannot count as evidence.
 */
type Field = keyof DuelCharacterProfile | keyof CharacterCardProfile | keyof DuelCharacterCard;
/**
 * These two hold objects, not texts, so no field list may name them; the collectors take single
 * words out of them instead.
 */
type TextField = Exclude<Field, 'domainScript' | 'selectedLibrary'>;

/** Any of the three records; each has only some of the fields. */
export type FeatureSource = Readonly<Partial<Record<TextField, unknown>>> & {
  readonly domainScript?: DuelCharacterProfile['domainScript'];
  readonly selectedLibrary?: LibraryPicks;
};

/**
 * Beyond what the technique list has, this one takes in stage, source layer, grades, power tier,
 * card tags, families and archetypes. Selected mechanisms and tool tags are absent here.
 */
const IDENTITY_FIELDS: readonly TextField[] = [
  'id',
  'characterId',
  'name',
  'displayName',
  'stage',
  'technique',
  'techniqueName',
  'techniqueText',
  'techniqueDescription',
  'domainProfile',
  'notes',
  'sourceLayer',
  'officialGrade',
  'visibleGrade',
  'powerTier',
  'externalResource',
  'traits',
  'innateTraits',
  'advancedTechniques',
  'loadout',
  'flags',
  'cardTags',
  'specialHandTags',
  '特殊手札',
  'techniqueFamilies',
  'archetypes',
];

/**
 * Grades, stage and families are left out, and the chosen mechanisms and tool tags come in. A new
 * profile field counts for a question only once it is added to the list concerned.
 */
const TECHNIQUE_FIELDS: readonly TextField[] = [
  'id',
  'characterId',
  'name',
  'displayName',
  'technique',
  'techniqueName',
  'techniqueText',
  'techniqueDescription',
  'domainProfile',
  'notes',
  'externalResource',
  'traits',
  'innateTraits',
  'advancedTechniques',
  'loadout',
  'flags',
  'specialHandTags',
  '特殊手札',
  'selectedMechanisms',
  'selectedToolTags',
];

export function collectIdentityTexts(source: FeatureSource): string[] {
  return readTexts(source, IDENTITY_FIELDS, scriptWords(source));
}

export function collectTechniqueEvidence(source: FeatureSource): string[] {
  // Takes the script's words without its type and effect tags, which the identity and domain
  // collectors do include.
  const { id, domainName, effectSummary } = source.domainScript ?? {};
  const { techniques, domains, advanced, resources, tools, cursedTools } = source.selectedLibrary ?? {};
  const picks = [techniques, domains, advanced, resources, tools, cursedTools];
  return readTexts(source, TECHNIQUE_FIELDS, [id, domainName, effectSummary, ...picks]);
}

/**
 * Confined to what he has or has picked. Notes and techniques are not read, so a mere mention of
 * the resource there is no evidence.
 */
export function collectFeatureYsmeerResourceEvidence(source: FeatureSource): string[] {
  const { resources, tools, cursedTools } = source.selectedLibrary ?? {};
  return readTexts(source, ['externalResource', 'selectedToolTags'], [resources, tools, cursedTools]);
}

export function collectActorDomainEvidenceParts(source: FeatureSource): string[] {
  return readTexts(source, ['domainProfile'], scriptWords(source));
}

/**
 * Tags may stand under either of the two keys, and both are read.
 */
export function getFeatureHandTags(source: FeatureSource): string[] {
  return readTexts(source, ['specialHandTags', '特殊手札']);
}

/** A source without an explicit list means all of its tags. */
export function getExplicitFeatureHandTags(source: FeatureSource): string[] {
  // An explicit list that is there but empty counts as absent, so it cannot be used to say that a
  // fighter has no tags.
  const explicit = readTexts(source, ['explicitSpecialHandTags']);
  return explicit.length > 0 ? explicit : getFeatureHandTags(source);
}

function scriptWords({ domainScript }: FeatureSource): unknown[] {
  const { id, domainName, effectSummary, scriptType, effectTags } = domainScript ?? {};
  return [id, domainName, effectSummary, scriptType, effectTags];
}

/**
 * `flat` opens one level, so a field may hold one text or a list of texts, and so may each further
 * value. The order of the fields is the order handed to uniqueFeatureList.
 */
function readTexts(source: FeatureSource, fields: readonly TextField[], further: unknown[] = []): string[] {
  return uniqueFeatureList([...fields.map((field) => source[field]), ...further].flat());
}

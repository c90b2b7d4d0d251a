// A form becomes a card of the pool, with its canonical record and the verdict on its budget.
import { distinct } from '../../base/lists.ts';
import { gradeLabel, isVisibleGradeKey, SPECIAL_GRADES } from '../../base/visible-grades.ts';
import { mergeDuelLocalList } from '../../character/custom-texts.ts';
import { buildDuelSpecialTagEvidenceText } from '../../character/hand-tags/hand-tag-evidence.ts';
import { inferCustomDuelMechanismSourceSpecialHandTags } from '../../duel/fighters/pool/mechanism-source-tags.ts';
import { buildCustomDuelSpecialHandTag } from '../../duel/fighters/pool/tag-lists.ts';
import {
  inferCustomDuelTechniqueFamilies,
  inferCustomDuelTechniqueSpecialHandTags,
  sanitizeCustomDuelTechniqueSpecialHandTags,
} from '../../duel/fighters/pool/technique-tags.ts';
import { duelRankValue } from '../../duel/rank-values.ts';
import { MAX_CHARACTER_CARDS, migrateLegacyCustomCharacter, NONE } from '../character/character.ts';
import type {
  CharacterValidationResult,
  CustomCharacterV3Record,
  ValidationIssue,
} from '../character/types.ts';
import {
  createCharacterSnapshot,
  summarizeValidation,
  validateCustomCharacter,
} from '../character/validation.ts';
import { buildCustomDuelCardAxes } from './axes.ts';
import { getValidDuelStage, readLibrary, readWrittenForm } from './form.ts';
import { toCanonicalHandCard } from './hand-forms.ts';
import { accept, refuse } from './outcome.ts';
import { normalizeCustomDuelHandCardsForCharacter } from './own-hand.ts';
import type { CustomDuelCard, CustomDuelFields, CustomDuelForm, LibrarySelection, Outcome } from './types.ts';

/** The sequence tells apart characters of one millisecond. An edited character keeps the id that it has. */
export function createCustomDuelCharacterId(now: number, sequence: number): string {
  // Base 36 keeps the time short: 1000 and sequence 2 give `custom_duel_rs_2`. The caller must
  // raise the sequence within one millisecond, since nothing here checks for a duplicate.
  return `custom_duel_${now.toString(36)}_${sequence}`;
}

/** Refuses nothing: the outcome of the validation travels in the card. */
export function buildCustomDuelCard(form: CustomDuelForm, characterId: string): CustomDuelCard {
  // The description has to be complete first, because validation migrates the whole card and its
  // canonical fields are then laid over it.
  const card = describeCharacter(form, characterId);
  return { ...card, ...validate(card) };
}

/** The card, if it may join the pool. */
export function admitCustomDuelCard(card: CustomDuelCard): Outcome<CustomDuelCard> {
  // Reads the verdict stored at build time and validates nothing again, so a card changed since
  // then has to be rebuilt before it comes here.
  const { ok, errors } = card.canonicalValidation;
  if (ok) return accept(card);
  // Only the first error reaches the player. The defaults cover a failed verdict with an empty
  // error list, and an empty message gives way to the general sentence.
  const { path = '', code = 'invalid', message = '' } = errors[0] ?? {};
  return refuse(path, code, `无法保存：${message || '自定义角色未通过 V3 结构与数值校验。'}`);
}

/** The record has been cut to its limit; `cardCount` is how many cards the player wrote. */
export function validateWithAllCards(
  character: CustomCharacterV3Record,
  cardCount: number,
): CharacterValidationResult {
  // The validator sees only the cards that are left in the record, so it cannot notice a surplus;
  // that is why the count comes in separately.
  const validation = validateCustomCharacter(character, { requireCards: false });
  // The count error goes first because admission reports `errors[0]`. `ok` is worked out anew, as
  // the validator's own `ok` knows nothing of the count.
  const errors = [...checkCardCount(cardCount), ...validation.errors];
  return { ...validation, ok: errors.length === 0, errors };
}

/**
 * A card without its verdict, which the type checker keeps from being passed on to admission.
 */
type UnvalidatedCard = Omit<CustomDuelCard, 'canonicalValidation'>;

/**
 * Gathers the card from the form without judging it. `hp`, `mp` and `baseStats` come from the
 * stats as written, while the axes adjust them for mechanisms and constitution. Empty texts become
 * `NONE`, and the three tag fields share one array, so a change made in place through one shows in
 * all.
 */
function describeCharacter(form: CustomDuelForm, characterId: string): UnvalidatedCard {
  // An unknown `visibleGrade` is stored as `grade2`, and only a special grade becomes the
  // `powerTier`; everything else is `custom` there.
  const { name, stats, technique, domain, visibleGrade, domainScript } = form;
  // Both are tested against `undefined` further down, so a manual score of 0 is kept and a missing
  // one leaves no key on the card.
  const { manualCombatScore, manualCombatUnit } = form;
  // Read once, so that the tags are inferred from the same selection that the card stores.
  const selectedLibrary = readLibrary(form.librarySelection, mergeDuelLocalList);
  const { tags, families } = inferTags(form, selectedLibrary, characterId);
  // The technique and the mechanism tags count as traits, also for the axes. A technique, two
  // traits and a mechanism tag that repeats one of them give three entries; the filter drops an
  // empty technique.
  const innateTraits = distinct([technique, ...form.traits, ...form.mechanismTags]).filter(Boolean);
  // A tool named in both lists counts once towards the axes.
  const loadout = distinct([...form.tools, ...form.toolTags]).filter(Boolean);
  // The axes and the card must carry the same flag, since it tells the stat contract whether the
  // constitution is already in the stats.
  const applied = form.specialConstitutionStatsApplied;
  return {
    name,
    hp: duelRankValue(stats.body),
    mp: duelRankValue(stats.cursedEnergy),
    四轴: buildCustomDuelCardAxes(stats, form.techniquePower, domain, loadout, innateTraits, applied),
    特殊手札: tags,
    specialHandTags: tags,
    explicitSpecialHandTags: tags,
    characterId,
    displayName: name,
    customDuel: true,
    stage: getValidDuelStage(form.stage),
    baseStats: { ...stats },
    specialConstitutionStatsApplied: applied,
    innateTraits,
    loadout,
    selectedMechanisms: distinct(form.mechanismTags),
    selectedToolTags: distinct(form.toolTags),
    selectedLibrary,
    techniqueText: technique || NONE,
    techniqueFamilies: families,
    externalResource: form.externalResource || NONE,
    techniqueName: technique || NONE,
    techniqueDescription: NONE,
    techniquePower: form.techniquePower || NONE,
    domainProfile: domain || NONE,
    ...(domainScript && { domainScript }),
    visibleGrade: isVisibleGradeKey(visibleGrade) ? visibleGrade : 'grade2',
    officialGrade: gradeLabel(visibleGrade),
    powerTier: SPECIAL_GRADES.includes(visibleGrade) ? visibleGrade : 'custom',
    ...(manualCombatScore !== undefined && { debugManualCombatScore: manualCombatScore }),
    ...(manualCombatUnit !== undefined && { debugManualCombatUnit: manualCombatUnit }),
    customHandCards: normalizeCustomDuelHandCardsForCharacter(
      form.customHandCards,
      characterId,
      domain,
      domainScript,
    ),
    notes: form.notes || NONE,
  };
}

/** Only the technique fields are evidence of a technique: a domain, a tool or a trait teaches none. */
function inferTags(form: CustomDuelForm, library: LibrarySelection, characterId: string) {
  // Depends on the character id alone, and heads both lists that go to the sanitizer.
  const owner = buildCustomDuelSpecialHandTag(characterId);
  const evidence = buildDuelSpecialTagEvidenceText(form.technique, library.techniques);
  const ofTechnique = inferCustomDuelTechniqueSpecialHandTags(form.technique, library.techniques);
  // This reads domains, tools, traits and resources as well, but what it finds must still pass the
  // sanitizer, which is given technique evidence only.
  const ofSources = inferCustomDuelMechanismSourceSpecialHandTags(
    ...[form.technique, library.techniques, form.domain, library.domains, form.tools, form.toolTags],
    ...[form.traits, form.mechanismTags, form.externalResource, library.resources],
  );
  // One gate for both results: whatever a list claims, it is held against the same evidence.
  const proven = (...lists: string[][]) =>
    sanitizeCustomDuelTechniqueSpecialHandTags([owner, ...lists.flat()], evidence);
  // Tags that the form already carries join in here, though not in the families, which rest on
  // inference alone.
  return {
    tags: proven(form.specialHandTags, form.特殊手札 ?? [], ofTechnique, ofSources),
    families: proven(inferCustomDuelTechniqueFamilies(evidence), ofTechnique),
  };
}

/** The tags that the words on the form prove by themselves. */
export function inferFieldTags(fields: CustomDuelFields): string[] {
  // The stored special tags are emptied first; otherwise they would be among the candidates, and a
  // tag could outlast the words that it came from.
  const form = readWrittenForm({ ...fields, specialHandTags: [] });
  // The empty id is the same on each call, so two readings of the form differ by their words and
  // not by their owner.
  return inferTags(form, form.librarySelection, '').tags;
}

/**
 * Turns the hand cards into canonical ones, migrates, validates, and takes record and snapshot
 * from the one validated value, so that the two agree.
 */
function validate(card: UnvalidatedCard) {
  const cards = card.customHandCards.map(toCanonicalHandCard);
  const migrated = migrateLegacyCustomCharacter({ ...card, cards }, { source: 'manual' });
  // The count is taken from the list before migration, which may hold more than the record.
  // `value` is split off because the summary needs only the verdict.
  const { value, ...verdict } = validateWithAllCards(migrated, cards.length);
  // The snapshot gets the same `requireCards` as the validation, so both go by one rule.
  const metadata = { characterRevision: value.editor.revision, requireCards: false };
  return {
    customSchemaVersion: 3,
    canonicalV3: { ...value },
    canonicalSnapshot: { ...createCharacterSnapshot(value, metadata) },
    canonicalValidation: { ...summarizeValidation(verdict) },
  };
}

/** The canonical record holds no more, so a further card would be played without being paid for. */
export function checkCardCount(count: number): ValidationIssue[] {
  // Exactly the maximum still passes. The answer is a list, empty when all is well, so that it can
  // be spread in front of other errors.
  if (count <= MAX_CHARACTER_CARDS) return [];
  const message = `每个角色最多 ${MAX_CHARACTER_CARDS} 张特殊手札，当前有 ${count} 张`;
  return [{ path: 'cards', code: 'card-limit', message }];
}

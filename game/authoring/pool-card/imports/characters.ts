// Three kinds of records tell of a character: a battle card, the character of a life, and the strength of a life.
// Each is brought into the words that the form understands.
import { type JsonRecord, recordOf } from '../../../base/json.ts';
import {
  buildDuelSpecialTagEvidenceText,
  getBrezzicSpecialHandTagsByEvidence,
  normalizeDuelSpecialHandTagsForImport,
  sanitizeDuelSpecialHandTagsForTechnique,
} from '../../../character/hand-tags/hand-tag-evidence.ts';
import { getTechniqueSpecialHandTagsByText } from '../../../character/hand-tags/technique-hand-tags.ts';
import { normalizeDuelRankForImport } from '../../../character/ranks.ts';
import type { BaseStat } from '../../../duel/types.ts';
import { getValidDuelStage, readManualCombatScore, readManualCombatUnit, readRanks } from '../form.ts';
import { firstLine } from '../written.ts';
import {
  normalizeDuelImportList,
  normalizeDuelSelectedLibraryForImport,
  normalizeImportedCustomDuelDomainScript,
  normalizeImportedCustomDuelHandCards,
  readImportedGrade,
} from './parts.ts';

/**
 * Turns three shapes of imported record into one flat character record keyed by the names that the
 * form's reader expects. Battle cards and wheel characters have a reader each, while a strength
 * export is first rearranged into a wheel character and then passes through that reader too. On
 * each path readStanding settles grade, stage and technique power, and proveTags weighs the
 * claimed tags against the texts of the record. No reader here returns a refusal: missing names
 * and notes get default words instead.
 */
type Written = Readonly<JsonRecord>;

export function normalizeCustomDuelCharacterCardImport(card: Written): JsonRecord {
  // This one name feeds the tag lookup, the evidence and the trait filter below, so the three must
  // keep using the same resolved text.
  const techniqueName = firstLine(card.techniqueName, card.techniqueText, card.technique);
  const domainProfile = firstLine(card.domainProfile, card.domain);
  const selectedLibrary = normalizeDuelSelectedLibraryForImport(card.selectedLibrary);
  // These texts serve twice: tags are derived from them here, and together with the library picks
  // they are the evidence that claimed tags are checked against.
  const described = [techniqueName, card.techniqueDescription, domainProfile, ...listEquipment(card)];
  // Stats may sit in a nested record or directly on the card, and the lookup below asks the nested
  // one first. With { baseStats: { body: 'A' }, talent: 'B' } readRanks gets 'A' for body and 'B'
  // for talent.
  const stats = recordOf(card.baseStats || card.stats);
  // Derived tags are mere claims too: they go through the same proof as those the card states
  // itself.
  const tags = [
    ...[card.specialHandTags, card.特殊手札, card.explicitSpecialHandTags, card.specialHandTag],
    card.techniqueFamilies,
    getTechniqueSpecialHandTagsByText(techniqueName),
    getBrezzicSpecialHandTagsByEvidence(card.displayName, card.name, ...described),
  ];
  // The result is built field by field, so a card field that is not named here does not reach the
  // form. A new field has to be added to this list.
  return {
    displayName: firstLine(card.displayName, card.name, card.characterId, '导入自定义角色'),
    ...readStanding(card),
    baseStats: readRanks((stat) => stats[stat] || card[stat]),
    specialConstitutionStatsApplied: card.specialConstitutionStatsApplied,
    techniqueName,
    domainProfile,
    ...proveTags(tags, card.techniqueFamilies, [...described, ...Object.values(selectedLibrary)]),
    domainScript: normalizeImportedCustomDuelDomainScript(card.domainScript),
    innateTraits: readOwnTraits(card.innateTraits || card.traits, techniqueName),
    loadout: normalizeDuelImportList(card.loadout || card.tools),
    selectedMechanisms: normalizeDuelImportList(card.selectedMechanisms || card.mechanismTags),
    selectedToolTags: normalizeDuelImportList(card.selectedToolTags || card.toolTags),
    selectedLibrary,
    externalResource: firstLine(card.externalResource),
    notes: firstLine(card.notes) || '由角色卡导入',
    customHandCards: normalizeImportedCustomDuelHandCards(card),
    debugManualCombatScore: readManualCombatScore(card.debugManualCombatScore),
    debugManualCombatUnit: readManualCombatUnit(card.debugManualCombatUnit),
    encodedCombatProfile: card.encodedCombatProfile,
  };
}

/**
 * Accepts raw values, because it is both the reader of wheel characters and the last step of
 * buildCharacterFromWheelExportObject.
 */
export function normalizeWheelImportCharacter(character: Written): JsonRecord {
  const techniqueName = firstLine(character.techniqueName, character.technique);
  const { specialHandTags, 特殊手札, specialHandTag, techniqueText, techniqueDescription } = character;
  // The families are not claimed as hand tags here, unlike on a battle card. They only go to
  // proveTags as families, which adds the proven tags to them but not the other way round.
  const tags = [specialHandTags, 特殊手札, specialHandTag, getTechniqueSpecialHandTagsByText(techniqueName)];
  const described = [techniqueName, techniqueText, techniqueDescription, character.domainProfile];
  // The record is spread first so that unknown fields, such as encodedCombatProfile, survive.
  // Placed last, the spread would bring the raw values back over the normalized ones.
  return {
    ...character,
    displayName: firstLine(character.displayName, character.name, '转盘导入角色'),
    ...readStanding(character),
    baseStats: readRanks((stat) => recordOf(character.baseStats)[stat]),
    techniqueName,
    ...proveTags(tags, character.techniqueFamilies, [...described, ...listEquipment(character)]),
    innateTraits: normalizeDuelImportList(character.innateTraits),
    loadout: normalizeDuelImportList(character.loadout),
    externalResource: firstLine(character.externalResource),
    notes: firstLine(character.notes) || '由转盘导出数据导入',
  };
}

/**
 * Only gathers and renames; normalizeWheelImportCharacter does the final reading. Tags are proved
 * here and then once more over there, so a tag has to pass both checks.
 */
export function buildCharacterFromWheelExportObject(source: Written): JsonRecord {
  // Without a nested strength the export itself plays that part, which lets a bare record with
  // rawRanks at its top level be read by the same lines.
  const strength = recordOf(source.strength || source);
  // Raw ranks carry the suffix Score. For body the lookup tries rawRanks.bodyScore, then
  // source.body, then source.体质, and a zero or empty value moves on to the next.
  const rawRanks = recordOf(strength.rawRanks || source.rawRanks);
  const techniqueName = firstLine(source.techniqueName, source.technique);
  const { displayName, name, visibleGrade, stage, techniquePower, externalResource, notes } = source;
  return normalizeWheelImportCharacter({
    displayName,
    name,
    visibleGrade,
    stage,
    techniquePower,
    externalResource,
    notes,
    baseStats: readRanks((stat) => rawRanks[`${stat}Score`] || source[stat] || source[STAT_LABELS[stat]]),
    techniqueName,
    ...readStrengthTags(source, recordOf(strength.techniqueSynergy), techniqueName),
    domainProfile: firstLine(source.domainProfile, source.domain),
    innateTraits: source.innateTraits || source.traits,
    loadout: source.loadout || source.tools,
    ...readStrengthNumbers(source, strength),
  });
}

/** A built card lists its technique among its traits. In the form's field it would fall apart into further ones. */
function readOwnTraits(traits: unknown, techniqueName: string): string[] {
  // Only an entry equal to the whole technique name is removed; one that merely contains it stays.
  // A plain text is not filtered, since it has not been split into entries yet.
  return normalizeDuelImportList(
    Array.isArray(traits) ? traits.filter((trait) => firstLine(trait) !== techniqueName) : traits,
  );
}

/**
 * The last place to look for a stat: exports may keep it at the top level under its Chinese label.
 * The Record type makes a stat without a label a type error.
 */
const STAT_LABELS: Readonly<Record<BaseStat, string>> = {
  cursedEnergy: '咒力总量',
  control: '咒力操纵',
  efficiency: '咒力效率',
  body: '体质',
  martial: '体术',
  talent: '悟性',
};

/**
 * The synergy profile may add tags of its own, so both it and the export are asked for claims
 * before the proof.
 */
function readStrengthTags(source: Written, synergy: Written, techniqueName: string) {
  const profile = recordOf(synergy.profile);
  const described = [
    ...[techniqueName, source.techniqueText, source.techniqueDescription],
    ...[synergy.displayName, synergy.sourceNote, profile.displayName, profile.name],
  ];
  const tags = [
    ...[source.specialHandTags, source.特殊手札, source.specialHandTag],
    ...[profile.specialHandTags, profile.特殊手札],
    getTechniqueSpecialHandTagsByText(techniqueName),
    getBrezzicSpecialHandTagsByEvidence(
      ...[source.displayName, source.name, source.externalResource, ...described],
      ...[source.innateTraits, source.traits, source.loadout, source.tools],
    ),
  ];
  // Owner, representative and domain name can back up a claimed tag, but they are kept out of the
  // derivation above, so they do not bring in a tag by themselves.
  const evidence = [...described, profile.owner, profile.representative, profile.domainName];
  return proveTags(tags, source.techniqueFamilies, evidence);
}

/**
 * A value set by hand goes before the computed one. Because of ??, a manual score of 0 is kept and
 * does not give way to instantPowerScore.
 */
function readStrengthNumbers(source: Written, strength: Written) {
  const { debugManualCombatScore: score, debugManualCombatUnit: unit } = source;
  // Axis scores are sought in the strength, then in the export's own profile, then at its top
  // level. An empty object found early already ends the search.
  const axesOf = (holder: Written) => recordOf(holder.instantCombatProfile).axisScores;
  // combatPowerUnit is filled in even when the strength has none, from the manual unit or else 1,
  // because readImportAsFields refuses by default a character whose profile lacks it.
  return {
    debugManualCombatScore: readManualCombatScore(score ?? strength.instantPowerScore),
    debugManualCombatUnit: readManualCombatUnit(unit ?? recordOf(strength.combatPowerUnit).value),
    encodedCombatProfile: {
      combatPowerUnit: strength.combatPowerUnit || { value: readManualCombatUnit(unit) ?? 1 },
      axisScores: axesOf(strength) || axesOf(source) || source.axisScores || {},
    },
  };
}

function readStanding({ visibleGrade, stage, techniquePower }: Written) {
  return {
    visibleGrade: readImportedGrade(visibleGrade),
    stage: getValidDuelStage(stage),
    techniquePower: normalizeDuelRankForImport(techniquePower),
  };
}

/**
 * Values are returned raw, be they lists, texts or undefined. They serve as words to search, not
 * as content for the form.
 */
function listEquipment(character: Written): unknown[] {
  const { externalResource, innateTraits, advancedTechniques, loadout, selectedMechanisms } = character;
  return [externalResource, innateTraits, advancedTechniques, loadout, selectedMechanisms];
}

/** A file may claim any tag; those of the great techniques stay only where its texts speak of them. */
function proveTags(claimed: unknown[], families: unknown, texts: unknown[]) {
  // Built once, so that the hand tags and the families are judged by the same evidence.
  const evidence = buildDuelSpecialTagEvidenceText(...texts);
  const proven = (...sources: unknown[]) =>
    sanitizeDuelSpecialHandTagsForTechnique(normalizeDuelSpecialHandTagsForImport(...sources), evidence);
  // This must come before the families, since the proven tags are themselves a source for that
  // list.
  const tags = proven(...claimed);
  // The second list is a copy, so changing one field later leaves the other alone.
  return { specialHandTags: tags, 特殊手札: [...tags], techniqueFamilies: proven(families, tags) };
}

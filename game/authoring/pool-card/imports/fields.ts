// Every import ends here: its character becomes the content of the form. It is read whole before the page writes
// anything, so a refusal leaves the form as it was.
import { type JsonRecord, recordOf } from '../../../base/json.ts';
import { normalizeDuelSpecialHandTagsForImport } from '../../../character/hand-tags/hand-tag-evidence.ts';
import { getTechniqueSpecialHandTagsByText } from '../../../character/hand-tags/technique-hand-tags.ts';
import { normalizeDuelRankForImport } from '../../../character/ranks.ts';
import { authoredText } from '../../../duel/authored.ts';
import { areStatsApplied, getValidDuelStage, readRanks } from '../form.ts';
import { accept, refuse } from '../outcome.ts';
import type { CustomDuelFields, Outcome, PendingCharacterParts } from '../types.ts';
import { firstLine, toFieldText } from '../written.ts';
import {
  normalizeDuelImportList,
  normalizeDuelSelectedLibraryForImport,
  normalizeImportedCustomDuelDomainScript,
  normalizeImportedCustomDuelHandCards,
  readImportedGrade,
} from './parts.ts';

/** Takes a record with a `character`. No id comes along: whoever is imported is a new character. */
export function readImportAsFields(
  payload: unknown,
  { requireCombatProfile = true } = {},
): Outcome<CustomDuelFields> {
  // The nested recordOf turns a payload that is no record into an empty character, which then
  // fails the name check instead of throwing.
  const character = recordOf(recordOf(payload).character);
  const name = firstLine(character.displayName);
  // Only the presence of combatPowerUnit is asked for, not its value. A battle card may come
  // without a profile, so a caller that accepts those has to pass requireCombatProfile: false.
  const lacksProfile = requireCombatProfile && !recordOf(character.encodedCombatProfile).combatPowerUnit;
  if (!name || lacksProfile) return refuse('character', 'required', '战力编码缺少角色战力表。');

  // Loadout and traits are text fields in the form, so a list becomes one text: two tools 'A' and
  // 'B' turn into 'A、B'. Entries left empty by toFieldText are dropped, so no stray separator
  // remains.
  const listed = (list: unknown) => normalizeDuelImportList(list).map(toFieldText).filter(Boolean).join('、');
  // The character of a code arrives as it was decoded, without passing the readers in
  // characters.ts. Grade, stage, ranks and lists are therefore normalized here, although for other
  // sources this is the second time. Mechanism and tool tags stay lists, unlike tools and traits.
  return accept({
    name,
    visibleGrade: readImportedGrade(character.visibleGrade),
    stage: getValidDuelStage(character.stage),
    techniquePower: normalizeDuelRankForImport(character.techniquePower),
    stats: readRanks((stat) => recordOf(character.baseStats)[stat]),
    technique: toFieldText(character.techniqueName),
    domain: toFieldText(character.domainProfile),
    tools: listed(character.loadout),
    traits: listed(character.innateTraits),
    externalResource: toFieldText(character.externalResource),
    notes: toFieldText(firstLine(character.notes) || '由本站战力编码导入'),
    manualCombatScore: authoredText(character.debugManualCombatScore),
    manualCombatUnit: authoredText(character.debugManualCombatUnit),
    librarySelection: normalizeDuelSelectedLibraryForImport(character.selectedLibrary),
    mechanismTags: normalizeDuelImportList(character.selectedMechanisms),
    toolTags: normalizeDuelImportList(character.selectedToolTags),
    ...readPendingParts(character),
  });
}

/** The tag of its former self would open that character's cards to it. */
const OWNER_TAG = /^custom_character_/i;

/**
 * Collects what has no text field of its own in the result: hand cards, tags, domain script and
 * the constitution flag.
 */
function readPendingParts(character: Readonly<JsonRecord>): PendingCharacterParts {
  // The form gets a single tag list, so families are merged into it together with the tags that
  // the technique name implies.
  const tags = normalizeDuelSpecialHandTagsForImport(
    ...[character.specialHandTags, character.特殊手札, character.techniqueFamilies],
    getTechniqueSpecialHandTagsByText(firstLine(character.techniqueName)),
  );
  // The filter looks at the start of a tag, in upper or lower case: custom_character_42 goes,
  // while a tag with these words further in stays.
  return {
    customHandCards: normalizeImportedCustomDuelHandCards(character),
    specialHandTags: tags.filter((tag) => !OWNER_TAG.test(tag)),
    domainScript: normalizeImportedCustomDuelDomainScript(character.domainScript),
    specialConstitutionStatsApplied: areStatsApplied(character),
  };
}

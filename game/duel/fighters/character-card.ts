// The door for character cards, whether they come from the roster, a login card or another player. A field of the
// wrong kind is left out; fields that the duel does not know travel along unread.

import { isRecord, type JsonRecord, recordFor, recordOf, recordsOf } from '../../base/json.ts';
import { LIBRARY_SHELVES } from '../../character/profile.ts';
import { authoredText, isSafeKey, readFields } from '../authored.ts';
import { readDomainScript } from '../battle-cards/domain-script.ts';
import { BATTLE_PANEL_STAT_KEYS } from '../battle-cards/ranks.ts';
import { textsOf } from '../cards/reading.ts';
import type { DuelBaseStats, DuelCharacterCard } from '../types.ts';
import { CAPABILITIES, readCapabilities } from './capabilities.ts';

/**
 * Read here as switches, and copied by name onto the profile when the card is evaluated.
 */
export const TRIAL_RIGHTS = ['hasLegalAgency', 'hasSelfAwareness', 'canDefend', 'canRemainSilent'] as const;

/**
 * Every known field is struck from the unread keys as it is read, and what remains is passed on as
 * it was written.
 */
export function readDuelCharacterCard(written: Readonly<JsonRecord>): DuelCharacterCard {
  // The fallback looks at the value before trimming: an empty characterId gives way to id, but one
  // made of blanks does not and ends up empty.
  const characterId = authoredText(written.characterId || written.id).trim();
  const displayName = authoredText(written.displayName || written.name).trim();
  const unread = new Set(Object.keys(written).filter(isSafeKey));
  const read = <Key extends keyof DuelCharacterCard, Value>(
    keys: readonly Key[],
    reader: (value: unknown) => Value | undefined,
  ) => {
    // Struck off whether or not the reader accepts the value. Otherwise an hp of "many" would be
    // refused by readFinite and still reach the card among the others.
    for (const key of keys) unread.delete(key);
    return readFields(written, keys, reader);
  };
  // Some fields come in two shapes: flags may be a record or a list, trialEligibility a record or
  // a text. In 四轴 an axis without a finite number becomes 0, so the four are complete.
  const known = {
    ...read(TEXTS, readText),
    ...read(LISTS, textsOf),
    ...read(SWITCHES, (value) => (typeof value === 'boolean' ? value : undefined)),
    ...read(NUMBERS, readFinite),
    ...read(['canonicalV3', 'canonicalSnapshot', 'canonicalValidation'], readRecord),
    ...read(['baseStats'], readBaseStats),
    ...read(['domainScript'], (value) => readDomainScript(value) ?? undefined),
    ...read(['selectedLibrary'], (value) => readFields(recordOf(value), LIBRARY_SHELVES, textsOf)),
    ...read(['flags'], (value) => readRecord(value) ?? textsOf(value)),
    ...read(['profilePatch'], (value) => readCapabilities(recordOf(value))),
    ...read(['trialEligibility'], (value) => (isRecord(value) ? readTextRecord(value) : readText(value))),
    ...read(['verdictLabels'], (value) => readTextRecord(recordOf(value))),
    ...read(['四轴'], (value) => recordFor(STORED_AXES, (axis) => readFinite(recordOf(value)[axis]) ?? 0)),
    ...read(['customHandCards'], recordsOf),
  };
  // Has to come after the reads above, which empty the set.
  const others = Object.fromEntries([...unread].map((key) => [key, written[key]]));
  // Later spreads win, so the cleaned id and names replace the raw ones that are still among the
  // others.
  return { ...others, ...known, characterId, displayName, name: authoredText(written.name) || displayName };
}

/**
 * Ranks stay texts here. The evaluation calls this again to reduce adjusted stats to the panel's
 * own keys.
 */
export function readBaseStats(written: unknown): DuelBaseStats {
  return readFields(recordOf(written), BATTLE_PANEL_STAT_KEYS, readText);
}

/**
 * A key that is added to one of these lists is checked from then on, instead of travelling along
 * unread.
 */
const TEXTS = [
  'stage',
  'visibleGrade',
  'officialGrade',
  'powerTier',
  'technique',
  'techniqueName',
  'techniqueText',
  'techniqueDescription',
  'techniquePower',
  'domainProfile',
  'domainId',
  'externalResource',
  'notes',
  'battleCharacterId',
  'battleCharacterName',
  'status',
  'sourceLayer',
  'trialSubjectType',
  'verdictVocabulary',
  'source',
  '__loginCardOwnerId',
] as const;
const LISTS = [
  'innateTraits',
  'traits',
  'advancedTechniques',
  'loadout',
  'selectedMechanisms',
  'selectedToolTags',
  'techniqueFamilies',
  'cardTags',
  'specialHandTags',
  '特殊手札',
  'explicitSpecialHandTags',
] as const;
/**
 * Only real booleans pass. A "true" in quotes or a 1 is left out, which leaves the question open
 * instead of answering it with false.
 */
const SWITCHES = [
  ...CAPABILITIES,
  ...TRIAL_RIGHTS,
  'specialConstitutionStatsApplied',
  'battleUnavailable',
  'customDuel',
  '__loginCardCharacter',
] as const;
/**
 * A number written as text, such as "12", is dropped, and so are NaN and the infinities.
 */
const NUMBERS = [
  'hp',
  'mp',
  'debugManualCombatScore',
  'debugManualCombatUnit',
  'customSchemaVersion',
] as const;
const STORED_AXES = ['玄契', '肉体', '悟性', '构筑'] as const;

/**
 * An empty string is kept as it is, while a value of another kind that yields no text counts as
 * absent.
 */
const readText = (value: unknown): string | undefined =>
  typeof value === 'string' ? value : authoredText(value) || undefined;
const readFinite = (value: unknown): number | undefined =>
  typeof value === 'number' && Number.isFinite(value) ? value : undefined;
const readRecord = (value: unknown): JsonRecord | undefined => (isRecord(value) ? value : undefined);
const readTextRecord = (record: Readonly<JsonRecord>) =>
  readFields(record, Object.keys(record).filter(isSafeKey), readText);

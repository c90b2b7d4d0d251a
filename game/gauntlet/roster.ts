// Who takes part: which card is the boss's, and which challengers are of the official roster.
import { isRecord, type JsonRecord, recordOf, recordsOf } from '../base/json.ts';
import { includesAny, toSafeText } from '../base/text.ts';
import type { DuelCharacterProfile } from '../duel/types.ts';
import { state } from '../state/state.ts';

interface NamedCard {
  characterId?: string;
  id?: string;
  battleCharacterId?: string;
}

/** Of every name and id that goes into the record or onto the leaderboard. */
export const LONGEST_NAME = 80;

const BOSS_IDS = ['karvelt_morvane_boss', 'karvelt_morvane_life_1', 'karvelt_morvane_life_2'];

/** A challenger who was renamed for his seat still carries the id that he came with. */
const ID_FIELDS = ['characterId', 'originalCharacterId', 'baseCharacterId', 'sourceCharacterId', 'id'];

export function nameChallenger({ name, displayName }: DuelCharacterProfile, fallback: string): string {
  return (name || displayName).trim().slice(0, LONGEST_NAME) || fallback;
}

export function getKarveltRosterProfileId({
  characterCardProfile,
  characterId,
  id,
}: DuelCharacterProfile): string {
  return (characterCardProfile.characterId || characterId || id).trim().slice(0, LONGEST_NAME);
}

export function isKarveltMorvaneCard({ characterId, id, battleCharacterId }: NamedCard): boolean {
  return includesAny((characterId || id || battleCharacterId || '').toLowerCase(), BOSS_IDS);
}

export function findKarveltMorvaneCard<Card extends NamedCard>(cards: readonly Card[]): Card | undefined {
  return cards.find(isKarveltMorvaneCard);
}

/** The boss is made for each battle, so a gauntlet never waits for his card to reach the pool. */
export function hasKarveltMorvaneRuntimeCard(): boolean {
  return true;
}

export function normalizeKarveltRosterKey(value: unknown): string {
  return toSafeText(value).toLowerCase().replace(/\s+/g, '');
}

export function getKarveltOfficialRosterKeySet(): Set<string> {
  const ids = recordsOf(state.characterCards?.cards).flatMap(({ characterId, id }) => [characterId, id]);
  return new Set(ids.map(normalizeKarveltRosterKey).filter(Boolean));
}

export function isKarveltRosterProfileOfficial(
  profile: unknown,
  officialKeys: ReadonlySet<string> = getKarveltOfficialRosterKeySet(),
): boolean {
  const hasOfficialId = (holder: Readonly<JsonRecord>): boolean =>
    ID_FIELDS.some((field) => officialKeys.has(normalizeKarveltRosterKey(holder[field])));
  return isRecord(profile) && [profile, recordOf(profile.characterCardProfile)].some(hasOfficialId);
}

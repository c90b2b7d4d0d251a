// The door for the server's answers about a card. The server's copy holds, except for what it has not been told yet.
import { isRecord, isSameJson, type JsonRecord, listOf, recordOf } from '../base/json.ts';
import { toNumber } from '../base/numbers.ts';
import { normalizeCharacterCard, normalizeCharacterEntries } from './characters.ts';
import { getCompetitionGroup, isPointsCompetitionCard } from './competition.ts';
import { normalizeCompetitionInfo } from './competition-info.ts';
import { copyCarried, firstText, isoTime, trimmedText, wholeNumber } from './fields.ts';
import { countSurplusCharacters } from './limits.ts';
import { settleName, writeName } from './name.ts';
import { normalizeVelinActivitySummary, raiseWinnings } from './payload.ts';
import { normalizePointsCompetitionGroup } from './points-terms.ts';
import type { LoginCardCharacterEntry, LoginCardPayload, PointsCompetitionInfo } from './types.ts';
import { isFromHere, noteAnswer, replaceVersion } from './versions.ts';

type Answer = Readonly<JsonRecord>;

/** What a request brings along. */
export interface Carried {
  nickname?: string;
  characters?: readonly LoginCardCharacterEntry[];
}

/** An account's answer, in place. One about another card changes nothing. */
export function mergeAuthoritativeLoginCardData(
  payload: LoginCardPayload,
  { card }: Answer,
  now: number,
  { nickname: sent, characters = [] }: Carried = {},
): void {
  if (!isRecord(card) || isAboutAnother(payload, card)) return;
  const { serverAccount, pointsProfile } = payload;
  const isOlder = toNumber(card.revision, Number.POSITIVE_INFINITY) < (serverAccount?.revision ?? 0);
  mergeRoster(payload, card, now, characters);
  if (serverAccount) {
    serverAccount.revision = wholeNumber(card.revision || serverAccount.revision, 1);
    serverAccount.lastSyncedAt = firstText(card.updatedAt, isoTime(now)).slice(0, 40);
    serverAccount.serverSchema = firstText(card.schema, serverAccount.serverSchema).slice(0, 80);
  }
  const profile = recordOf(card.profile);
  const nickname = trimmedText(profile.nickname, card.nickname);
  writeName(payload, settleName(payload, { nickname, sent, isOlder }));
  const { velin } = recordOf(card.activities);
  if (isRecord(velin)) {
    const told = normalizeVelinActivitySummary(velin);
    payload.activities = { velin: raiseWinnings(told, payload.activities?.velin) };
  }
  if (pointsProfile) {
    pointsProfile.group = normalizePointsCompetitionGroup(profile.zoneLabel) || pointsProfile.group;
    if (isRecord(card.ranked)) mergeRanked(pointsProfile, card.ranked);
  }
  if (isRecord(card.powerAssessment)) payload.powerAssessment = copyCarried(card.powerAssessment);
  if (isRecord(card.eligibility)) payload.rankedEligibility = copyCarried(card.eligibility);
}

/**
 * The competition's answer, in place. Only a card issued for it takes its characters from there, and a group that was
 * chosen while the server was away stays. Answers the card as the competition has it.
 */
export function mergeAuthoritativeCompetitionData(
  payload: LoginCardPayload,
  data: Answer,
  now: number,
  { nickname: sent }: Carried = {},
): PointsCompetitionInfo | null {
  const record = recordOf(data.competition || data.card || recordOf(data.payload).competition);
  const told = normalizeCompetitionInfo(record);
  if (told?.cardType !== 'pointsCompetition') return null;
  const info = { ...told, group: told.group || getCompetitionGroup(payload) };
  if (isPointsCompetitionCard(payload)) {
    mergeRoster(
      payload,
      { ...record, characters: [data.characters, record.characters].find(Array.isArray) },
      now,
    );
    const { length } = payload.characters;
    payload.competition = { ...info, characterCount: length, rosterCount: length };
  } else {
    const sourceCardType = firstText(payload.pointsProfile?.sourceCardType, record.sourceCardType, 'login');
    payload.pointsProfile = { ...info, sourceCardType };
  }
  const nickname = trimmedText(data.nickname, data.ownerNickname, record.nickname);
  writeName(payload, settleName(payload, { nickname, sent }));
  return told;
}

export const isPending = (entry: LoginCardCharacterEntry): boolean => entry.syncStatus === 'pending';
/** Whether the account has yet to hear of something on the card. */
export const hasNews = ({ nameNews, characters }: LoginCardPayload): boolean =>
  nameNews !== undefined || characters.some(isPending);
/** Another device has written the character since, and only the player knows which of the two shall stay. */
export const isInConflict = (entry: LoginCardCharacterEntry): boolean => entry.syncStatus === 'conflict';
/** What stands here stands nowhere else. */
export const isUnsent = (entry: LoginCardCharacterEntry): boolean => isPending(entry) || isInConflict(entry);

export function isAboutAnother(payload: LoginCardPayload, card: Answer): boolean {
  const [own, named] = [
    payload.serverAccount?.cardId ?? payload.ownerId,
    firstText(card.cardId, card.ownerId),
  ];
  return own !== '' && named !== '' && own !== named;
}

/**
 * Nothing is cut to a limit. An unsent character stays until the server shows that it has just that, and one that the
 * server has lost is unsent again.
 */
function mergeRoster(
  payload: LoginCardPayload,
  answer: Answer,
  now: number,
  carried: readonly LoginCardCharacterEntry[] = [],
): void {
  if (!Array.isArray(answer.characters)) return;
  const roster = new Map(
    normalizeCharacterEntries(answer.characters, now).map((entry) => [entry.characterId, entry]),
  );
  const hasLost = findLosses(payload, answer);
  for (const own of payload.characters) {
    const kept = roster.get(own.characterId);
    const isLost = hasLost(own, kept);
    if (!(isLost || isUnsent(own)) || isWritten(own, kept, now)) {
      if (kept) noteAnswer(payload, kept);
      continue;
    }
    const travelled = carried.find(({ characterId }) => characterId === own.characterId);
    // Edited again while it travelled, it replaces the version just written.
    const isEditedSince =
      kept && ((travelled && isWritten(travelled, kept, now)) || isFromHere(payload, kept));
    if (isEditedSince) noteAnswer(payload, kept);
    if (isLost || isEditedSince) replaceVersion(own, kept);
    else if (kept && revisionOf(kept) > revisionOf(own)) own.syncStatus = 'conflict';
    roster.set(own.characterId, own);
  }
  payload.characters = [...roster.values()];
  // A file has no room for the last of too many. Those must be ones that the server has.
  if (countSurplusCharacters(payload) > 0)
    payload.characters.sort((one, other) => Number(isUnsent(other)) - Number(isUnsent(one)));
}

/**
 * A server whose data was brought back from an older copy lacks what the card knows it had. It is recognised by its
 * lower revision; later, when other devices have raised that, by a missing character that nobody has deleted.
 */
function findLosses({ serverAccount }: LoginCardPayload, { revision, deletions }: Answer) {
  const own = serverAccount?.revision ?? 0;
  const current = toNumber(revision, Number.POSITIVE_INFINITY);
  const { since, characterIds } = recordOf(deletions);
  const knowsDeletions = own >= toNumber(since, current + 1);
  return (entry: LoginCardCharacterEntry, kept: LoginCardCharacterEntry | undefined): boolean =>
    kept
      ? own > current && revisionOf(entry) > revisionOf(kept)
      : knowsDeletions && !listOf(characterIds).includes(entry.characterId);
}

const revisionOf = ({ characterRevision = 0 }: LoginCardCharacterEntry): number => characterRevision;

/** The server's copy has just passed the normalizer, which may know more tags by now; so must the page's. */
function isWritten(
  own: LoginCardCharacterEntry,
  kept: LoginCardCharacterEntry | undefined,
  now: number,
): boolean {
  if (!kept) return false;
  const { powerAssessment: _notKept, ...card } = normalizeCharacterCard(own.card, own.characterId, now);
  return isSameJson(card, kept.card);
}

function mergeRanked(profile: PointsCompetitionInfo, ranked: Answer): void {
  profile.points = toNumber(ranked.points ?? profile.points, profile.points);
  profile.score = toNumber(ranked.points ?? profile.score, profile.score);
  profile.battleCount = wholeNumber(ranked.battleCount);
  profile.winCount = wholeNumber(ranked.winCount);
  profile.lossCount = wholeNumber(ranked.lossCount);
}

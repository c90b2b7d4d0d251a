// The door for the server's answers about a card. The server's copy holds, except for what it has not been told yet.
import { isRecord, isSameJson, type JsonRecord, recordOf } from '../base/json.ts';
import { toNumber } from '../base/numbers.ts';
import { normalizeCharacterCard, normalizeCharacterEntries } from './characters.ts';
import { isPointsCompetitionCard } from './competition.ts';
import { normalizeCompetitionInfo } from './competition-info.ts';
import { copyCarried, firstText, isoTime, trimmedText, wholeNumber } from './fields.ts';
import { countSurplusCharacters } from './limits.ts';
import { normalizeVelinActivitySummary, setNickname } from './payload.ts';
import { COMPETITION_NONE_NICKNAME, normalizePointsCompetitionGroup } from './points-terms.ts';
import type { LoginCardCharacterEntry, LoginCardPayload, PointsCompetitionInfo } from './types.ts';

type Answer = Readonly<JsonRecord>;

/**
 * An account's answer, in place. One about another card changes nothing. `carried` are the characters that the
 * request brought along.
 */
export function mergeAuthoritativeLoginCardData(
  payload: LoginCardPayload,
  { card }: Answer,
  now: number,
  carried: readonly LoginCardCharacterEntry[] = [],
): void {
  if (!isRecord(card) || isAboutAnother(payload, card)) return;
  const { serverAccount, pointsProfile } = payload;
  if (serverAccount) {
    serverAccount.revision = wholeNumber(card.revision || serverAccount.revision, 1);
    serverAccount.lastSyncedAt = firstText(card.updatedAt, isoTime(now)).slice(0, 40);
    serverAccount.serverSchema = firstText(card.schema, serverAccount.serverSchema).slice(0, 80);
  }
  const profile = recordOf(card.profile);
  const nickname = trimmedText(profile.nickname, card.nickname);
  if (nickname !== COMPETITION_NONE_NICKNAME) setNickname(payload, nickname);
  mergeRoster(payload, card.characters, now, carried);
  const { velin } = recordOf(card.activities);
  if (isRecord(velin)) payload.activities = { velin: normalizeVelinActivitySummary(velin) };
  if (pointsProfile) {
    pointsProfile.group = normalizePointsCompetitionGroup(profile.zoneLabel) || pointsProfile.group;
    if (isRecord(card.ranked)) mergeRanked(pointsProfile, card.ranked);
  }
  if (isRecord(card.powerAssessment)) payload.powerAssessment = copyCarried(card.powerAssessment);
  if (isRecord(card.eligibility)) payload.rankedEligibility = copyCarried(card.eligibility);
}

/** The competition's answer, in place. Only a card issued for it takes its characters from there. */
export function mergeAuthoritativeCompetitionData(
  payload: LoginCardPayload,
  data: Answer,
  now: number,
): void {
  const record = recordOf(data.competition || data.card || recordOf(data.payload).competition);
  const info = normalizeCompetitionInfo(record);
  if (info?.cardType !== 'pointsCompetition') return;
  if (isPointsCompetitionCard(payload)) {
    mergeRoster(payload, [data.characters, record.characters].find(Array.isArray), now);
    const { length } = payload.characters;
    payload.competition = { ...info, characterCount: length, rosterCount: length };
  } else {
    const sourceCardType = firstText(payload.pointsProfile?.sourceCardType, record.sourceCardType, 'login');
    payload.pointsProfile = { ...info, sourceCardType };
  }
  setNickname(payload, trimmedText(data.nickname, data.ownerNickname, record.nickname));
}

export const isPending = (entry: LoginCardCharacterEntry): boolean => entry.syncStatus === 'pending';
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

/** Nothing is cut to a limit, and an unsent character stays until the server shows that it has just that. */
function mergeRoster(
  payload: LoginCardPayload,
  sent: unknown,
  now: number,
  carried: readonly LoginCardCharacterEntry[] = [],
): void {
  if (!Array.isArray(sent)) return;
  const roster = new Map(normalizeCharacterEntries(sent, now).map((entry) => [entry.characterId, entry]));
  for (const own of payload.characters) {
    const kept = roster.get(own.characterId);
    if (!isUnsent(own) || isWritten(own, kept, now)) continue;
    const travelled = carried.find(({ characterId }) => characterId === own.characterId);
    // Edited again while it travelled, it replaces the version just written.
    if (kept && travelled && isWritten(travelled, kept, now)) replaceVersion(own, kept);
    else if (kept && revisionOf(kept) > revisionOf(own)) own.syncStatus = 'conflict';
    roster.set(own.characterId, own);
  }
  payload.characters = [...roster.values()];
  // A file has no room for the last of too many. Those must be ones that the server has.
  if (countSurplusCharacters(payload) > 0)
    payload.characters.sort((one, other) => Number(isUnsent(other)) - Number(isUnsent(one)));
}

const revisionOf = ({ characterRevision = 0 }: LoginCardCharacterEntry): number => characterRevision;

/** The entry is to stand in the place of that version, and waits to be sent. */
export function replaceVersion(
  entry: LoginCardCharacterEntry,
  { characterRevision = 0, snapshotHash = '' }: LoginCardCharacterEntry,
): void {
  Object.assign(entry, { characterRevision, snapshotHash, syncStatus: 'pending' });
}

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

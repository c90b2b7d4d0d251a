// The door for a card's account record, and the form in which it leaves again. Every card that is read, written
// or restored passes here; nothing is refused, and whatever is not known is dropped.
import { isRecord, type JsonRecord, recordFor, recordOf } from '../base/json.ts';
import { toNumber } from '../base/numbers.ts';
import { normalizeCharacterEntries } from './characters.ts';
import { toPointsIdentity } from './competition.ts';
import { normalizeCompetitionInfo, normalizePointsProfile } from './competition-info.ts';
import { copyCarried, firstText, isoTime, trimmedText, wholeNumber } from './fields.ts';
import { getLoginCardCharacterLimit, normalizeAdminCharacterLimit, settleLegacyRoster } from './limits.ts';
import type {
  CompetitionInfo,
  EmbeddablePayload,
  LoginCardPayload,
  LoginCardServerAccount,
  VelinActivitySummary,
  VelinWinnings,
} from './types.ts';

/**
 * Stamped on every payload that leaves the sanitizer; the schema that the source itself names is
 * not looked at.
 */
export const LOGIN_CARD_SCHEMA = 'vesk-login-card';
export const LOGIN_CARD_SERVER_SCHEMA = 'vesk.login-card.server.v2';
export const UNNAMED_OWNER = '未命名';
const LOGIN_CARD_VERSION = 1;
const LOGIN_CARD_SERVER_ACCOUNT_SCHEMA = 'vesk.login-card.client.v2';

/**
 * Builds a new record field by field, so what is not read here is lost, `nameNews` among it. It
 * must accept its own output, since `buildEmbeddablePayload` runs a finished payload through it
 * again.
 */
export function sanitizeLoginCardPayload(
  value: unknown,
  now: number,
  hasAdminSession = false,
): LoginCardPayload {
  const raw = recordOf(value);
  const ownerId = firstText(raw.ownerId, raw.ipDerivedId);
  // The placeholder keeps the name from being empty, and `isSignature` does not count it as a
  // name, so the account's name can still replace it.
  const nickname = trimmedText(raw.ownerNickname, raw.nickname, raw.name) || UNNAMED_OWNER;
  // The first array wins even when it is empty: `characters: []` hides a filled
  // `characterCardTable`.
  const characters = [raw.characters, raw.characterCardTable, raw.characterCards].find(Array.isArray);
  // The first truthy value is taken whole. If it turns out to lack a token, the other two are not
  // tried.
  const account = raw.serverAccount || raw.loginCardServer || raw.cloudAccount;
  const serverAccount = normalizeLoginCardServerAccount(account, ownerId);
  const velin = recordOf(raw.activities).velin || raw.velinIncident;
  const competition = normalizeCompetitionInfo(raw.competition || raw.比赛);
  const pointsProfile = normalizePointsProfile(raw.pointsProfile || raw.pointsEligibility, {
    ownerId,
    nickname,
  });
  // The conditional spreads leave out the key of a part that is absent. A version of 0 counts as
  // missing and becomes 1.
  const payload: LoginCardPayload = {
    schema: LOGIN_CARD_SCHEMA,
    version: toNumber(raw.version) || LOGIN_CARD_VERSION,
    createdAt: firstText(raw.createdAt) || isoTime(now),
    updatedAt: firstText(raw.updatedAt) || isoTime(now),
    creationIp: firstText(raw.creationIp, raw.creatorIp),
    creatorIp: firstText(raw.creatorIp, raw.creationIp),
    ipDerivedId: firstText(raw.ipDerivedId, raw.ownerId),
    ownerId,
    ownerNickname: nickname,
    nickname,
    characters: normalizeCharacterEntries(characters, now),
    ...(serverAccount && { serverAccount }),
    ...(isRecord(velin) && { activities: { velin: normalizeVelinActivitySummary(velin) } }),
    ...(competition && { competition }),
    ...(pointsProfile && { pointsProfile }),
    ...(isRecord(raw.powerAssessment) && { powerAssessment: copyCarried(raw.powerAssessment) }),
    ...(isRecord(raw.rankedEligibility) && { rankedEligibility: copyCarried(raw.rankedEligibility) }),
    ...readAdminFields(raw, now),
  };
  // An administrator's card keeps its characters also where no session is there to confirm it.
  payload.characters.splice(getLoginCardCharacterLimit(payload, true));
  // Runs after the list has been cut, and is the one step here that `hasAdminSession` reaches.
  settleLegacyRoster(payload, hasAdminSession);
  return payload;
}

/** A fresh copy as it is written into cards and into the tab's session. */
export function buildEmbeddablePayload(
  source: LoginCardPayload,
  now: number,
  hasAdminSession = false,
): EmbeddablePayload {
  // Sanitizing first means that a payload changed in place since it was loaded is cut and
  // normalized again before it is written.
  const { competition, pointsProfile, powerAssessment, rankedEligibility, ...rest } =
    sanitizeLoginCardPayload(source, now, hasAdminSession);
  // Held back from `account` so that the claim is written only together with its time, and the
  // limit with its mirror `adminLimits`.
  const { admin, adminAt, adminCharacterLimit, ...account } = rest;
  return {
    ...account,
    updatedAt: isoTime(now),
    ...(competition && writeCompetition(competition)),
    ...(pointsProfile && { pointsProfile }),
    ...(powerAssessment && { powerAssessment }),
    ...(rankedEligibility && { rankedEligibility }),
    ...(admin && adminAt && { admin, adminAt }),
    ...(adminCharacterLimit && { adminCharacterLimit, adminLimits: { characterLimit: adminCharacterLimit } }),
    characterCardTable: account.characters,
    characterCards: account.characters.map(({ card }) => card),
  };
}

/** Null without a card id or without a token: such a card has no account yet. */
export function normalizeLoginCardServerAccount(
  value: unknown,
  fallbackCardId: string,
): LoginCardServerAccount | null {
  const raw = recordOf(value);
  // The fallback lets a record that holds only a token still count as an account. Ids and tokens
  // that are too long are cut, not refused.
  const cardId = trimmedText(raw.cardId, fallbackCardId).slice(0, 140);
  const accessToken = trimmedText(raw.accessToken, raw.cardSecret, raw.token).slice(0, 160);
  if (!cardId || !accessToken) return null;
  // A `revision` of 0 counts as missing, so `serverRevision` is asked next.
  return {
    schema: LOGIN_CARD_SERVER_ACCOUNT_SCHEMA,
    cardId,
    accessToken,
    revision: wholeNumber(raw.revision || raw.serverRevision, 1),
    lastSyncedAt: firstText(raw.lastSyncedAt, raw.syncedAt).slice(0, 40),
    serverSchema: firstText(raw.serverSchema, LOGIN_CARD_SERVER_SCHEMA).slice(0, 80),
  };
}

export function normalizeVelinActivitySummary(value: unknown): VelinActivitySummary {
  const raw = recordOf(value);
  return {
    schema: 'vesk.login-card.activity.velin.v1',
    cardKey: firstText(raw.cardKey).slice(0, 140),
    bestScore: wholeNumber(raw.bestScore),
    cumulativeScore: wholeNumber(raw.cumulativeScore),
    completedRuns: wholeNumber(raw.completedRuns),
    failedRuns: wholeNumber(raw.failedRuns),
    latestRunId: firstText(raw.latestRunId).slice(0, 140),
    latestEndingId: firstText(raw.latestEndingId).slice(0, 80),
    latestEndingTitle: firstText(raw.latestEndingTitle).slice(0, 100),
    cloudStatus: firstText(raw.cloudStatus, 'local').slice(0, 24),
    syncedAt: firstText(raw.syncedAt).slice(0, 40),
  };
}

/** The same record with the larger of each figure: whoever tells less has not heard of every night. */
export function raiseWinnings<Told extends VelinWinnings>(
  told: Told,
  known: VelinWinnings | undefined,
): Told {
  // Each figure is compared by itself: told 80 best and 3 runs, known 60 best and 5 runs, gives 80
  // and 5. Nothing is added up, so repeating the call changes nothing. Texts such as `latestRunId`
  // stay as told, and without `known` the same object comes back, not a copy.
  return known ? { ...told, ...recordFor(WINNINGS, (each) => Math.max(told[each], known[each])) } : told;
}

/**
 * A figure missing from this list would be taken from `told` uncompared, and could fall.
 */
const WINNINGS = ['bestScore', 'cumulativeScore', 'completedRuns', 'failedRuns'] as const;

type AdminFields = Pick<LoginCardPayload, 'admin' | 'adminAt' | 'adminCharacterLimit'>;

/** Older cards keep all three in one record `admin`. */
function readAdminFields(raw: Readonly<JsonRecord>, now: number): AdminFields {
  // Only a literal `true` counts, in `admin` or in the older record's `enabled`; without it the
  // time and the limit are dropped as well.
  const older = recordOf(raw.admin);
  if (raw.admin !== true && older.enabled !== true) return {};
  // With `??` an explicit 0 ends the search, while null or a missing field passes it on to the
  // next place.
  const adminCharacterLimit = normalizeAdminCharacterLimit(
    raw.adminCharacterLimit ?? recordOf(raw.adminLimits).characterLimit ?? older.characterLimit,
  );
  // The time is always filled in, because `buildEmbeddablePayload` drops the claim when `adminAt`
  // is empty.
  return {
    admin: true,
    adminAt: firstText(raw.adminAt, older.enabledAt) || isoTime(now),
    ...(adminCharacterLimit && { adminCharacterLimit }),
  };
}

/**
 * The legacy form is written twice: `sanitizeLoginCardPayload` falls back to `比赛` when
 * `competition` is missing, so both must tell the same name and serial.
 */
function writeCompetition(info: CompetitionInfo): Pick<EmbeddablePayload, 'competition' | '比赛'> {
  if (info.cardType === 'pointsCompetition') return { competition: toPointsIdentity(info) };
  return { competition: info, 比赛: { 比赛名: info.name, 序号: info.serial } };
}

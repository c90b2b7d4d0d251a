// A character from the workbench or the wheel is stored: first on the card, where it stays whatever follows, then
// with the account server and, for a card in the points competition, on its roster there.
import { isRecord, recordOf } from '../../../game/base/json.ts';
import { findCharacterEntry, normalizeCharacterCard } from '../../../game/login-card/characters.ts';
import { isPointsEligibleLoginCard } from '../../../game/login-card/competition.ts';
import { isoTime } from '../../../game/login-card/fields.ts';
import { isCompetitionRosterComplete, settleLegacyRoster } from '../../../game/login-card/limits.ts';
import { mergeAuthoritativeCompetitionData } from '../../../game/login-card/merge.ts';
import { SEASON_2_COMPETITION_ID } from '../../../game/login-card/points-terms.ts';
import type { LoginCardCharacterEntry, LoginCardPayload } from '../../../game/login-card/types.ts';
import { commitEdit } from '../../../game/login-card/versions.ts';
import { breathe } from '../../platform/pause.ts';
import { requestPointsCompetitionServer } from '../server/competition-requests.ts';
import { enqueueLoginCardServerCharacter } from '../server/sync.ts';
import { dispatchCharactersImported } from '../session/news.ts';
import { saveQuietly } from '../session/save.ts';
import { characterLimit, hasAdminSession, isLoaded, keepCharacter, loadedCard } from '../session/session.ts';
import { setManagerStatus } from '../status-lines.ts';
import { settleConflict } from './conflict.ts';
import { describeWhereKept } from './where-kept.ts';

/**
 * Puts an exported character on the loaded card and carries it to the servers.
 * `addCharacterExportPayload` builds the entry, commits and keeps it locally, then hands it to
 * `syncLoginCardCharacterAuthorities`, which turns to the points roster only if the account server
 * has not failed. `resolveCharacterAuthoritySyncResult` folds both answers into success, success
 * with a warning, or failure. The steps share one payload object that the answers may change, so
 * the entry is looked up again after a server has replied.
 */
export type CharacterAuthorityOutcome = { serverSynced: boolean; pointsSynced: boolean } & (
  | { ok: true; warning: false }
  | { ok: true; warning: true; reason: string; message: string }
  | { ok: false; reason: string; message: string; conflict: boolean }
);

/**
 * `localSaved` marks a failure met after the local commit. A refusal without it came before the
 * commit, or because the card was switched during the sync.
 */
export type CharacterExportResult =
  | { ok: false; reason: string; message: string; localSaved?: true; conflict?: boolean }
  | {
      ok: true;
      replaced: boolean;
      serverSynced: boolean;
      pointsSynced: boolean;
      warning: boolean;
      characterCount: number;
      limit: number;
      competitionComplete: boolean;
      message: string;
    };

/** `begunFrom` is the version of the character from which an edit began; without it he is stored as he stands now. */
export async function addCharacterExportPayload(
  exported: unknown,
  begunFrom?: string,
): Promise<CharacterExportResult> {
  const payload = loadedCard();
  if (!payload) return refuse('login-required', '你没有使用卡面登录，无法写入登录卡。');
  const entry = makeEntry(exported, payload);
  if (!entry) return refuse('invalid-character', '角色卡格式无效，无法写入登录卡。');
  const limit = characterLimit();
  const replaced = findCharacterEntry(payload, entry.characterId) !== undefined;
  // With a limit of 5 and 5 characters stored, a known id passes and overwrites its entry, while a
  // sixth id is refused before the card is touched.
  if (!replaced && payload.characters.length >= limit)
    return refuse('limit', `这张${payload.competition ? '比赛卡' : '登录卡'}最多存 ${limit} 个角色。`);

  commitEdit(payload, entry, begunFrom);
  settleLegacyRoster(payload, hasAdminSession());
  // A slow server takes many seconds, and a reload in that time must not cost the character.
  keepCharacter(entry);
  await breathe();
  const outcome = await syncLoginCardCharacterAuthorities(entry, payload);
  // The player may have switched cards during the wait. Saving and the status line concern
  // whichever card is loaded, so going on would report this character under another card.
  if (!isLoaded(payload)) return refuse('login-card-changed', '登录卡已切换，请重新提交。');
  await saveQuietly();
  if (!outcome.ok) {
    const { reason, message, conflict } = outcome;
    setManagerStatus(message, true);
    dispatchCharactersImported();
    return { ok: false, reason, message, conflict, localSaved: true };
  }

  const stored = `已存入角色并自动覆写登录卡：${entry.displayName}。`;
  const said = replaced ? `已更新并自动覆写登录卡内角色：${entry.displayName}。` : stored;
  setManagerStatus(stored);
  await breathe();
  dispatchCharactersImported();
  return {
    ok: true,
    replaced,
    serverSynced: outcome.serverSynced,
    pointsSynced: outcome.pointsSynced,
    warning: outcome.warning,
    characterCount: payload.characters.length,
    limit,
    competitionComplete: isCompetitionRosterComplete(payload, hasAdminSession()),
    message: outcome.warning ? `${said} ${outcome.message}` : said,
  };
}

/** The edit was dropped for that of another device, as the player wished. */
export const GAVE_WAY = 'other-version-kept';

/**
 * The servers expect the revision and the hash that the entry carries; where another device was faster, the player
 * decides. Their answers are merged; saving is left.
 */
export async function syncLoginCardCharacterAuthorities(
  entry: LoginCardCharacterEntry,
  payload: LoginCardPayload,
): Promise<CharacterAuthorityOutcome> {
  const account = await enqueueLoginCardServerCharacter(entry, payload);
  if (!account.ok && account.status === 409) {
    const own = findCharacterEntry(payload, entry.characterId) ?? entry;
    const kept = await settleConflict(own, payload, account);
    // The entry now stands on the other version, so the same 409 does not come back. If yet
    // another edit has arrived in between, the next round settles that one too.
    if (kept === 'own') return syncLoginCardCharacterAuthorities(own, payload);
    if (kept === 'other') return giveWay(payload, own);
  }
  const goesOn = (account.ok || account.skipped) && isPointsEligibleLoginCard(payload);
  // The account server's answer may have changed the stored entry, and the roster write has to
  // carry its present revision.
  const points = goesOn
    ? await writeToRoster(findCharacterEntry(payload, entry.characterId) ?? entry, payload)
    : null;
  const outcome = resolveCharacterAuthoritySyncResult(account, points);
  // A conflict here means that `settleConflict` gave null and both versions stay where they are,
  // so no promise of a later sending is added.
  if (outcome.ok || outcome.conflict) return outcome;
  const own = findCharacterEntry(payload, entry.characterId) ?? entry;
  return { ...outcome, message: outcome.message + describeWhereKept(payload, own, account) };
}

function giveWay(
  payload: LoginCardPayload,
  { characterId, displayName }: LoginCardCharacterEntry,
): CharacterAuthorityOutcome {
  if (isLoaded(payload)) dispatchCharactersImported();
  const name = findCharacterEntry(payload, characterId)?.displayName ?? displayName;
  const message = `已改用另一台设备上的「${name}」，刚才的修改没有保留。`;
  // `ok` is false because the player's edit is gone, yet both flags are true: nothing of it is
  // left to send.
  return { ok: false, reason: GAVE_WAY, message, conflict: false, serverSynced: true, pointsSynced: true };
}

/** What counts here of either server's result. */
interface WriteResult {
  ok: boolean;
  skipped?: boolean;
  status?: number;
  reason?: string;
  message?: string;
}

/** `points` is null when the points server was not to be asked. */
function resolveCharacterAuthoritySyncResult(
  account: WriteResult,
  points: WriteResult | null,
): CharacterAuthorityOutcome {
  const failed = {
    ok: false,
    serverSynced: false,
    pointsSynced: false,
    conflict: account.status === 409,
  } as const;
  if (!account.ok && !account.skipped)
    return {
      ...failed,
      reason: account.reason || 'login-card-character-sync-failed',
      message: account.message || '角色服务器快照保存失败，已保留本地修改。',
    };
  // `pointsSynced` says that nothing is owed to the roster, so it is true for a null `points` as
  // well. An account write skipped with `ok` false ends here as a success whose `serverSynced` is
  // false.
  if (!points || points.ok) return { ok: true, warning: false, serverSynced: account.ok, pointsSynced: true };
  // The account write was skipped, so the points server was the only one to take the character,
  // and its refusal is a failure. Had the account server stored him, the same refusal would give
  // only the warning below.
  if (!account.ok)
    return {
      ...failed,
      reason: 'points-character-sync-failed',
      message: points.message || '积分赛服务器写入失败，已保留本地角色快照。',
    };
  return {
    ok: true,
    warning: true,
    reason: 'points-character-sync-deferred',
    message: '角色已保存到登录卡服务器；积分赛名单同步暂时失败，可稍后重试。',
    serverSynced: true,
    pointsSynced: false,
  };
}

async function writeToRoster(
  entry: LoginCardCharacterEntry,
  payload: LoginCardPayload,
): Promise<WriteResult> {
  const { competition } = payload;
  const isSeasonCard =
    competition?.cardType === 'pointsCompetition' && competition.competitionId === SEASON_2_COMPETITION_ID;
  // The draw noted on the entry wins over the card's active one, so editing an earlier character
  // keeps him with his own draw. For other cards the string is empty, and the spread below leaves
  // `drawId` out of the request.
  const drawId = isSeasonCard ? entry.drawId || competition.activeDrawId : '';
  const body = { entry, ...(drawId && { drawId }) };
  const result = await requestPointsCompetitionServer('upsertCharacter', body, payload);
  if (result.ok) mergeAuthoritativeCompetitionData(payload, result.data, Date.now());
  return result;
}

function makeEntry(exported: unknown, payload: LoginCardPayload): LoginCardCharacterEntry | null {
  const { character, card: carried, json } = recordOf(exported);
  // The character may come wrapped or bare, and the first filled place wins: `{ character: a,
  // json: b }` yields `a`. A plain string or number ends in null below.
  const written = character || carried || json || exported;
  if (!isRecord(written)) return null;
  const now = Date.now();
  const card = normalizeCharacterCard(written, '', now);
  // A known character hands his revision and hash on to the new entry, which tells the servers
  // what version the edit follows. An unknown id starts at revision 0 and carries no hash.
  const { characterRevision = 0, snapshotHash } = findCharacterEntry(payload, card.characterId) ?? {};
  return {
    characterId: card.characterId,
    displayName: card.displayName,
    updatedAt: isoTime(now),
    card,
    ...(snapshotHash && { snapshotHash }),
    characterRevision,
    syncStatus: 'pending',
  };
}

const refuse = (reason: string, message: string): CharacterExportResult => ({ ok: false, reason, message });

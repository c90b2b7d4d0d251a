// The points boards: everybody, the player's group, today's gains, a past season, and his own score.
import { messageOf } from '../../../game/base/errors.ts';
import { SEASON_2_COMPETITION_NAME } from '../../../game/login-card/points-terms.ts';
import {
  findCurrentPointsEntry,
  getPointsSeasonStatusText,
  isEntryOf,
  type PointsLeaderboardEntry,
  type PointsLeaderboardReply,
  readPointsEntry,
  readPointsLeaderboard,
} from '../../../game/online/points/board.ts';
import { isFrostrendSeason2Identity } from '../../../game/online/room/kinds.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';
import { listen } from '../../platform/page-events.ts';
import { getCompetitionIdentity } from '../connection/competition-identity.ts';
import { cardPath, fetchPoints, readPoints } from './requests.ts';

/**
 * Serves both as the limit sent to the server and as the cut made before drawing.
 */
const ROWS = 30;
const DAILY_ROWS = 10;
const REFRESH_MS = 30_000;

/** After a failure the boards keep what they showed. */
export async function loadPointsLeaderboard({ quiet = false } = {}): Promise<PointsLeaderboardReply | null> {
  // The chosen group goes before the group on the player's own card. If both are empty, the spread
  // below adds no group to the query.
  const group = els.pointsGroupSelect?.value || getCompetitionIdentity().group;
  if (!quiet) writeStatus(els.pointsCompetitionStatus, '正在加载积分榜。');
  try {
    const reply = await askForBoard(
      { competitionName: SEASON_2_COMPETITION_NAME, ...(group && { group }) },
      '积分榜',
    );
    // The season select is filled from the same reply, so past seasons need no request of their
    // own.
    syncPointsCompetitionSelect(reply);
    renderPointsLeaderboard(reply);
    // Not awaited, so the boards do not wait for the card. The badge first takes the score found
    // in the board, then the card's own once that answer arrives.
    void loadCurrentPointsCardScore();
    return reply;
  } catch (error) {
    // A failed background refresh stays silent here; only a load that the player asked for
    // replaces the status with the error.
    if (!quiet) writeStatus(els.pointsCompetitionStatus, messageOf(error, '积分榜读取失败。'), true);
    return null;
  }
}

export async function loadPointsHistoryLeaderboard({
  quiet = false,
} = {}): Promise<PointsLeaderboardReply | null> {
  const { pointsHistoryStatus: status, pointsHistoryLeaderboardList: list } = els;
  const seasonId = els.pointsHistorySeasonSelect?.value;
  // An empty value is that of the placeholder option, which stands there when no season is
  // archived. There is nothing to ask the server for.
  if (!seasonId) {
    showRows(list, [], '暂无历史赛季榜单。');
    return null;
  }
  if (!quiet) writeStatus(status, '正在读取历史赛季榜单。历史数据只读，不参与常驻积分。 ');
  try {
    const reply = await askForBoard({ seasonId }, '历史榜');
    // The slice holds the list to 30 rows even if the server sends more than the limit asked for.
    showRows(list, reply.totalEntries.slice(0, ROWS).map(renderPointsEntry), '该历史赛季暂无榜单记录。');
    writeStatus(status, `${reply.season.label || seasonId} · ${reply.totalEntries.length} 条记录 · 只读归档`);
    return reply;
  } catch (error) {
    // Unlike the current board, a quiet history load also writes its failure.
    writeStatus(status, messageOf(error, '历史榜读取失败。'), true);
    return null;
  }
}

/**
 * Sets an interval that is never cleared and a listener that goes with it, so it is meant to be
 * called once.
 */
export function startPointsLeaderboardRefresh(): void {
  const refresh = (): void => {
    // Skips the request while the browser tab or the points panel is hidden. A panel that is
    // missing altogether counts as shown. The next tick checks again, so nothing has to be
    // restarted.
    if (!document.hidden && !els.pointsPanel?.hidden) void loadPointsLeaderboard({ quiet: true });
  };
  setInterval(refresh, REFRESH_MS);
  listen('vesk-login-card-changed', refresh);
}

/** A list's rows, or the line that stands for none. */
export function showRows(list: HTMLElement | undefined, rows: readonly Markup[], none: string): void {
  show(list, rows.length > 0 ? html`${rows}` : html`<li class="muted">${none}</li>`);
}

/**
 * Builds the query through URLSearchParams, which escapes names with spaces or Chinese characters.
 * The limit is written last and so wins over one in the query. Failures reject and are left to the
 * two loaders.
 */
async function askForBoard(query: Record<string, string>, what: string): Promise<PointsLeaderboardReply> {
  const response = await fetchPoints(
    `/api/points-leaderboard?${new URLSearchParams({ ...query, limit: `${ROWS}` })}`,
  );
  return readPointsLeaderboard(await readPoints(response, what));
}

/** The boards may end above the player's row. A failure only hides the badge. */
async function loadCurrentPointsCardScore(): Promise<void> {
  const { cardId } = getCompetitionIdentity();
  // Without a card the badge stays as the board has just drawn it.
  if (!cardId) return;
  try {
    const { card } = await readPoints(await fetchPoints(cardPath(cardId)), '积分卡');
    // An answer without a card hides the badge as a failure does; it does not count as a score of
    // 0.
    renderPointsCurrentScore(card ? readPointsEntry(card).score : undefined);
  } catch {
    renderPointsCurrentScore(undefined);
  }
}

function renderPointsLeaderboard(reply: PointsLeaderboardReply): void {
  const identity = getCompetitionIdentity();
  const { cardId, nickname, group, stage } = identity;
  // Either the player's identity or the competition named in the reply is enough to show the fixed
  // text of the qualifying period in place of the season's status.
  const isQualifying =
    isFrostrendSeason2Identity(identity) || reply.competitionName === SEASON_2_COMPETITION_NAME;
  const season = isQualifying
    ? '霜裂巡礼第二赛季报名海选期：抽到并保存合格角色即可参加真人匹配。'
    : getPointsSeasonStatusText(reply, Date.now());
  // A message sent by the server takes the place of the season line.
  writeStatus(els.pointsCompetitionStatus, reply.message || season);
  writeStatus(
    els.pointsCompetitionCardStatus,
    cardId ? `${nickname} / ${group || '未选属群'} / ${stage || '未知赛段'}` : '未读取可参赛登录卡。',
  );
  // A player who is not among the entries gives undefined here, which hides the badge until the
  // card's own score is read.
  renderPointsCurrentScore(findCurrentPointsEntry(reply, cardId)?.score);
  const [total, ofGroup] = [reply.totalEntries.slice(0, ROWS), reply.groupEntries.slice(0, ROWS)];
  const gainers = reply.dailyGainEntries.slice(0, DAILY_ROWS);
  showRows(els.pointsTotalLeaderboardList, total.map(renderPointsEntry), '暂无总积分记录。');
  showRows(els.pointsGroupLeaderboardList, ofGroup.map(renderPointsEntry), '暂无群内个人榜记录。');
  showRows(els.pointsDailyGainLeaderboardList, gainers.map(renderPointsDailyGainEntry), '今日暂无加分记录。');
}

/**
 * Undefined means that the score is not known, and only then is the badge hidden. A score of 0 is
 * shown as 0, and 1499.6 as 1500.
 */
function renderPointsCurrentScore(score: number | undefined): void {
  els.pointsCurrentScoreBadge?.toggleAttribute('hidden', score === undefined);
  writeStatus(els.pointsCurrentScoreValue, score === undefined ? '--' : `${Math.round(score)}`);
}

function syncPointsCompetitionSelect({ archivedSeasons: seasons }: PointsLeaderboardReply): void {
  // Read before the options are replaced, since replacing them would lose the choice. The option
  // with the same id is then marked as selected.
  const chosen = els.pointsHistorySeasonSelect?.value;
  // With no archived season a single option with an empty id stands in, which the history loader
  // recognises as nothing chosen.
  const options = (seasons.length > 0 ? seasons : [{ id: '', label: '暂无历史赛季' }]).map(
    ({ id, label }) => html`<option value="${id}" ${id === chosen && 'selected'}>${label}</option>`,
  );
  show(els.pointsHistorySeasonSelect, html`${options}`);
  writeStatus(
    els.pointsHistoryStatus,
    seasons.length > 0 ? `已收纳 ${seasons.length} 个往期赛季；历史榜只读保存。` : '暂无需要收纳的往期赛季。',
  );
}

/**
 * The index is the place in the list as sent, counted from 0; row() adds 1 for display. Nothing is
 * sorted here.
 */
function renderPointsEntry(entry: PointsLeaderboardEntry, index: number): Markup {
  return row(entry, index, {
    name: entry.nickname || entry.cardId || '未命名',
    group: entry.group || '未分群',
    note: entry.message,
    figure: `${entry.score ?? 0} 分`,
    detail: `${entry.winCount} 胜 / ${entry.battleCount} 战`,
  });
}

function renderPointsDailyGainEntry(entry: PointsLeaderboardEntry, index: number): Markup {
  // The promotion mark is taken off a copy, so a promoted player looks like the others on today's
  // board while the entry itself stays as it was.
  return row({ ...entry, promoted: false }, index, {
    name: entry.nickname || entry.cardId || 'unknown',
    group: entry.group || '-',
    note: entry.dateEast8,
    figure: `+${Math.round(entry.dailyGain)} 分`,
    detail: `当前 ${Math.round(entry.score ?? 0)} 分`,
  });
}

/**
 * The texts that differ between the boards, so that row() alone decides the markup for both.
 */
type RowTexts = Record<'name' | 'group' | 'note' | 'figure' | 'detail', string>;

function row(
  entry: PointsLeaderboardEntry,
  index: number,
  { name, group, note, figure, detail }: RowTexts,
): Markup {
  // The card id is read for every row, so the mark follows the identity at the moment of drawing.
  const isOwn = isEntryOf(entry, getCompetitionIdentity().cardId);
  return html`<li class="points-rank-row${entry.promoted && ' promoted'}${isOwn && ' own'}">
    <b class="place">${index + 1}</b>
    <p><b>${name}</b><small>${group}${note && html` · <em>${note}</em>`}</small></p>
    <p><b>${figure}</b><small>${detail}</small></p>
  </li>`;
}

// The two boards: at once what this device knows, then together with what the server knows.
import { groupThousands } from '../../game/base/format.ts';
import {
  type BoardField,
  localLeaderboardData,
  mergeLeaderboardRows,
  SHOWN_ROWS,
  type VelinLeaderboardRow,
} from '../../game/expedition/records/boards.ts';
import { getLoginIdentity, UNNAMED_CARD } from '../../game/expedition/records/identity.ts';
import { syncServerPlayerProfile } from '../../game/expedition/records/profile.ts';
import { flushScoreRecovery } from '../../game/expedition/records/ranking-sync.ts';
import { nightStep } from '../../game/expedition/records/store.ts';
import type { VelinLeaderboard } from '../../game/expedition/scores/leaderboard.ts';
import { els } from '../page/elements.ts';
import { html } from '../page/markup.ts';
import { getDefaultVelinScoreOutbox } from './score-sync.ts';
import { commitVelinHtml } from './view/commit.ts';

/**
 * Draws the two rankings from local rows and the last server reply, and keeps that reply fresh.
 * refreshLeaderboards draws at once; readBoards then sends waiting scores, fetches the boards,
 * syncs the player's profile and draws again. `refreshing` and `lastRefreshAt` keep requests from
 * overlapping or following too closely. A failure drops the reply, so the local rows stand alone
 * beside a notice.
 */
const LEADERBOARD_REFRESH_MIN_INTERVAL_MS = 15_000;

/**
 * Callers that arrive during a request receive this same promise.
 */
let refreshing: Promise<void> | undefined;
let lastRefreshAt = 0;
/** What the server said last, and to which card. A refresh that comes too soon shows it again. */
let reply: { data: VelinLeaderboard; cardKey: string | undefined } | undefined;

export async function refreshLeaderboards({ force = false } = {}): Promise<void> {
  renderBoards();
  if (force) {
    // A forced refresh waits for the running one, which may have read the boards too early, and
    // then clears the time so that the check below lets it through.
    await refreshing;
    lastRefreshAt = 0;
  }
  if (!/^https?:$/.test(location.protocol)) return tell('当前为文件预览，展示本机保存榜单。');
  // Time counts from the start of the last attempt, failed or not: a call 10 s later is under
  // 15,000 ms and sends nothing.
  if (refreshing || Date.now() - lastRefreshAt < LEADERBOARD_REFRESH_MIN_INTERVAL_MS) return refreshing;
  lastRefreshAt = Date.now();
  refreshing = readBoards()
    .catch(tellUnreachable)
    .finally(() => {
      // Cleared after failure as well as success; a settled promise left here would block every
      // later unforced refresh.
      refreshing = undefined;
    });
  return refreshing;
}

async function readBoards(): Promise<void> {
  // Sent first, so that scores accepted now can already stand in the boards read next.
  await flushScoreRecovery();
  // Read once, so the question, the profile sync and the stored reply concern the same card even
  // if the login changes meanwhile.
  const identity = getLoginIdentity();
  const { data } = await getDefaultVelinScoreOutbox().leaderboard(identity?.cardKey);
  await nightStep(() => syncServerPlayerProfile(identity, data));
  reply = { data, cardKey: identity?.cardKey };
  renderBoards();
}

function tellUnreachable(): void {
  reply = undefined;
  renderBoards();
  const waiting = countWaiting();
  const left = waiting > 0 ? `${waiting} 条成绩已保留并会自动补传。` : '当前没有待上传成绩。';
  tell(`排行榜暂未连通，继续展示本机记录；${left}`);
}

function renderBoards(): void {
  const local = localLeaderboardData();
  const rowsOf = (board: keyof typeof local, field: BoardField) =>
    reply ? mergeLeaderboardRows(reply.data[board], local[board], field) : local[board];
  renderRankingList(els.velinBestLeaderboard, rowsOf('highest', 'bestScore'), 'bestScore');
  renderRankingList(
    els.velinCumulativeLeaderboard,
    rowsOf('cumulative', 'cumulativeScore'),
    'cumulativeScore',
  );
  // Without a reply the status line is left alone.
  if (reply) tellSynced(reply.data, reply.cardKey);
}

function tellSynced({ runCount, player }: VelinLeaderboard, askedFor: string | undefined): void {
  // The card that asked must still be logged in. Both keys could be undefined and so equal, hence
  // the check that `askedFor` exists.
  const isOwn = player && askedFor && askedFor === getLoginIdentity()?.cardKey;
  const own = isOwn ? ' 当前登录卡身份的云端活动档案已回读。' : '';
  const waiting = countWaiting();
  const left = waiting > 0 ? ` 本机仍有 ${waiting} 条记录等待补传。` : '';
  tell(`排行榜已同步，共 ${runCount} 次已结算行动。${own}${left}`);
}

function renderRankingList(list: Element | undefined, rows: VelinLeaderboardRow[], field: BoardField): void {
  // The rank is the place in the list plus one, so equal scores still get different numbers.
  const lines = rows.slice(0, SHOWN_ROWS).map(
    (row, at) => html`<li${row.localPending && html` class="is-local-pending"`}>
      <b>${at + 1}</b><p>${row.nickname || UNNAMED_CARD}${row.localPending && html`<small>待上传</small>`}</p><b>${groupThousands(row[field])}</b>
    </li>`,
  );
  const markup = lines.length > 0 ? html`${lines}` : html`<li class="empty">暂无已结算记录。</li>`;
  commitVelinHtml(list, markup, 'ranking');
}

const countWaiting = (): number => getDefaultVelinScoreOutbox().list().length;
/**
 * A string given to replaceChildren becomes a text node, so the message is not parsed as markup.
 */
const tell = (message: string): void => els.velinLeaderboardStatus?.replaceChildren(message);

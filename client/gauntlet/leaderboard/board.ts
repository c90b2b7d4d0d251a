// Loading the leaderboard into its foldout.
import { describeError } from '../../../game/base/errors.ts';
import { formatNumber } from '../../../game/base/format.ts';
import { type JsonRecord, recordsOf } from '../../../game/base/json.ts';
import { toSafeText } from '../../../game/base/text.ts';
import { KARVELT_FORMULA_VERSION, readKarveltBoardEntry } from '../../../game/gauntlet/board-entry.ts';
import {
  getKarveltLeaderboardCategoryLabel,
  getKarveltLeaderboardSeasonLabel,
  KARVELT_LEADERBOARD_SEASONS,
  normalizeKarveltLeaderboardCategory,
  normalizeKarveltLeaderboardSeasonId,
} from '../../../game/gauntlet/boards.ts';
import { els } from '../../page/elements.ts';
import { html, show } from '../../page/markup.ts';
import { setText } from '../../page/writes.ts';
import { readJsonRecord } from '../../platform/http.ts';
import { getKarveltLeaderboardSeasonId, getKarveltLeaderboardUrl, karveltLeaderboard } from './panel.ts';
import { BOARD_LENGTH, renderKarveltLeaderboard } from './table.ts';

/**
 * Loads the chosen board from the server and draws its rows, its seasons and a status line. A
 * refresh passes its guards, marks the category, asks the server and lets `readReply` check the
 * answer before anything is drawn from it. The shared `karveltLeaderboard` holds the category, the
 * request under way and the time of the last good load. Submitting a win uses the same reader and
 * the same drawing, so its reply also counts as a load. When a request fails, the old rows stay
 * and only the status line tells of it.
 */
type Reply = Readonly<JsonRecord>;

/** Every render of the gauntlet's page asks for the board. */
const FRESH_FOR_MS = 30_000;

/**
 * An unforced call 10 seconds after a good load does nothing, and one after 30 seconds asks again.
 * A failed load leaves `loadedAt` alone and so does not start this wait. While a request is under
 * way even a forced call is dropped, before its category is marked.
 */
export async function refreshKarveltLeaderboard(
  options: { force?: boolean; category?: string } = {},
): Promise<void> {
  const board = karveltLeaderboard;
  if (!els.karveltLeaderboardList || board.loading) return;
  if (!options.force && Date.now() - board.loadedAt < FRESH_FOR_MS) return;
  setKarveltLeaderboardCategory(options.category ?? board.category);
  const { category } = board;
  // Read before the select is drawn again, because new options would lose the player's choice. The
  // empty list on the next line stands for the built-in seasons until the server names its own.
  const season = getKarveltLeaderboardSeasonId();
  syncKarveltLeaderboardSeasonSelect([], season);
  // Set before the first `await`, so a second call cannot slip in between the check and the mark.
  board.loading = true;
  showBoardStatus('榜单加载中。');
  try {
    const query = new URLSearchParams({ limit: String(BOARD_LENGTH), category, season });
    const sent = await readReply(
      await fetch(`${getKarveltLeaderboardUrl()}?${query}`, { cache: 'no-store' }),
    );
    // What the server says it sent wins over what was asked. The request fills in only what the
    // reply leaves empty.
    const reply = { ...sent, category: sent.category || category, seasonId: sent.seasonId || season };
    syncKarveltLeaderboardSeasonSelect(recordsOf(sent.seasons), reply.seasonId);
    showBoard(reply);
    showBoardStatus(describeBoard(reply));
  } catch (error) {
    showBoardStatus(`榜单加载失败：${describeError(error)}`);
  } finally {
    // Also reached after a failure; a mark left standing would block every later refresh.
    board.loading = false;
  }
}

/** Throws what the server refuses with. */
export async function readReply(response: Response): Promise<Reply> {
  const reply = await readJsonRecord(response);
  // Both must hold, a good HTTP status and `ok: true` in the body. A refusal without a text of its
  // own becomes, for example, "HTTP 503".
  if (!response.ok || reply.ok !== true)
    throw new Error(toSafeText(reply.error) || `HTTP ${response.status}`);
  return reply;
}

export function showBoard({ entries, category }: Reply): void {
  // A submitted win sets this too, so the board it brought is not fetched again by an unforced
  // call within the next 30 seconds.
  karveltLeaderboard.loadedAt = Date.now();
  const rows = recordsOf(entries).map(readKarveltBoardEntry);
  show(
    els.karveltLeaderboardList,
    renderKarveltLeaderboard(rows, normalizeKarveltLeaderboardCategory(category)),
  );
}

export function showBoardStatus(text: string): void {
  setText(els.karveltLeaderboardStatus, text);
}

function setKarveltLeaderboardCategory(category: string): void {
  karveltLeaderboard.category = normalizeKarveltLeaderboardCategory(category);
  for (const tab of els.karveltLeaderboardTabs) {
    // Compared with the normalized category, not the text that was passed in, so the marked tab
    // agrees with the next request.
    const isActive = tab.dataset.karveltLeaderboardTab === karveltLeaderboard.category;
    tab.classList.toggle('active', isActive);
    tab.setAttribute('aria-pressed', String(isActive));
  }
}

function syncKarveltLeaderboardSeasonSelect(seasons: readonly Reply[], selectedId: unknown): void {
  const select = els.karveltLeaderboardSeasonSelect;
  if (!select) return;
  const listed: readonly Reply[] = seasons.length > 0 ? seasons : KARVELT_LEADERBOARD_SEASONS;
  // A season needs both an id and a label to be offered.
  const options = listed
    .filter(({ id, label }) => id && label)
    .map(({ id, label }) => html`<option value="${toSafeText(id)}">${toSafeText(label)}</option>`);
  show(select, html`${options}`);
  // Comes after the options are written, because a select can only take a value that one of its
  // options has.
  select.value = normalizeKarveltLeaderboardSeasonId(selectedId);
}

function describeBoard({ seasonId, category, formulaVersion, updatedAt }: Reply): string {
  // A reply without a usable `updatedAt` shows the present time of this device.
  const time = new Date(
    typeof updatedAt === 'string' || typeof updatedAt === 'number' ? updatedAt : Date.now(),
  );
  return `${getKarveltLeaderboardSeasonLabel(seasonId)} · ${getKarveltLeaderboardCategoryLabel(category)} · 结算公式 v${formatNumber(formulaVersion || KARVELT_FORMULA_VERSION)}：分数以选角总战力为绝对核心，受伤/回合/死亡只做小幅修正；zov与佩利索会计入强化战力惩罚。联机榜只收录联机卡维特通关，最大伤害按“打出伤害”记录。更新时间 ${time.toLocaleString()}`;
}

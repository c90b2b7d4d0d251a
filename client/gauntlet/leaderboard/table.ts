// The leaderboard's rows. Each kind of board is a list of columns and the lines that stand under an entry.
import { formatNumber } from '../../../game/base/format.ts';
import type { KarveltBoardEntry } from '../../../game/gauntlet/board-entry.ts';
import {
  getKarveltLeaderboardCategoryLabel,
  type KarveltLeaderboardCategory,
} from '../../../game/gauntlet/boards.ts';
import { ROSTER_SIZE } from '../../../game/gauntlet/challenge.ts';
import { html, type Markup } from '../../page/markup.ts';

/**
 * Rows past this count are cut from the end. Nothing here sorts, so the entries must arrive
 * already ranked: the place number is just the index plus one.
 */
export const BOARD_LENGTH = 30;
/**
 * Compared with a zero-based place, so places 0 to 9, shown as #1 to #10, can carry a message.
 */
const MESSAGES_SHOWN = 10;
/**
 * Stands in for an empty name, action or roster. Figures don't use it, so a zero is shown as a
 * zero.
 */
const UNKNOWN = '未记录';

type Column = readonly [heading: string, read: (entry: KarveltBoardEntry) => string | number];

const SCORE_COLUMNS: readonly Column[] = [
  ['分数', (entry) => entry.score],
  ['总战力', (entry) => entry.totalCombatPower],
  ['受伤', (entry) => entry.totalDamageTaken],
  ['回合', (entry) => entry.totalRounds],
  ['死亡', (entry) => entry.deaths],
];

/**
 * Typed by category, so a new kind of board does not compile until it has columns here. The three
 * score boards share one array and differ only in the lines that listLines puts under an entry.
 */
const COLUMNS: Readonly<Record<KarveltLeaderboardCategory, readonly Column[]>> = {
  score_preset: SCORE_COLUMNS,
  score_custom: SCORE_COLUMNS,
  online: SCORE_COLUMNS,
  damage: [
    ['造成者', (entry) => entry.maxRawDamageOwnerName || UNKNOWN],
    ['最大打出伤害', (entry) => entry.maxRawDamage],
    ['手札', (entry) => entry.maxRawDamageAction || UNKNOWN],
    ['回合', (entry) => entry.maxRawDamageRound],
    ['总打出伤害', (entry) => entry.totalRawDamageDealt],
    ['模式', (entry) => (entry.mode === 'online' ? '联机' : '单人')],
  ],
  failures: [
    ['失败次数', (entry) => entry.failures],
    ['最好命数', (entry) => entry.bestBossLife],
    ['摩沃恩剩余HP', (entry) => entry.bestBossHpLeft],
    ['最高打出', (entry) => entry.bestRawDamage],
    ['更新', (entry) => new Date(entry.updatedAt || Date.now()).toLocaleDateString()],
  ],
};

/** A phone has no room for eight columns, so every figure stands under its own heading. */
export function renderKarveltLeaderboard(
  entries: readonly KarveltBoardEntry[],
  category: KarveltLeaderboardCategory,
): Markup {
  if (entries.length === 0)
    return html`<p class="help">暂无${getKarveltLeaderboardCategoryLabel(category)}记录。</p>`;
  // A line that comes back empty from listLines stays an empty string here and gets no paragraph
  // of its own.
  const rows = entries.slice(0, BOARD_LENGTH).map(
    (entry, place) => html`<li>
      <h3><b>#${place + 1}</b><span title="${entry.nickname}">${entry.nickname}</span></h3>
      <dl>${COLUMNS[category].map(([heading, read]) => html`<div><dt>${heading}</dt><dd>${read(entry)}</dd></div>`)}</dl>
      ${listLines(entry, place, category).map((line) => line && html`<p>${line}</p>`)}
    </li>`,
  );
  return html`<p class="karvelt-board-head"><span>排名</span><span>登录卡</span></p><ol>${rows}</ol>`;
}

/**
 * Whatever does not apply is returned as an empty string, not left out; the caller skips it. The
 * first two categories return early and so never show a message.
 */
function listLines(entry: KarveltBoardEntry, place: number, category: KarveltLeaderboardCategory): string[] {
  const roster = entry.roster.join('、') || UNKNOWN;
  if (category === 'damage') return [`阵容：${roster}`];
  if (category === 'failures') return [`最近阵容：${roster}`];
  const message = place < MESSAGES_SHOWN && entry.message ? `留言：${entry.message}` : '';
  if (category === 'score_preset') return [message, `阵容：${roster}`];
  if (category === 'score_custom')
    return [message, `阵容：${roster} · 自定义 ${entry.customRosterCount} / ${ROSTER_SIZE}`];
  // Only the online category gets this far. A share without a name is called by its index plus
  // one, so index 2 reads 挑战者3. With no shares the joined string is empty and the whole line drops
  // out.
  const shares = entry.damageShares
    .map(({ name, index, percent }) => `${name || `挑战者${index + 1}`} ${formatNumber(percent)}%`)
    .join('、');
  return [message, `队伍：${roster}`, shares && `伤害占比：${shares}`];
}

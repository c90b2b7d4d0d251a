// The bar above a spectator's page, and the record of a competition.
import { MAX_ONLINE_SPECTATORS } from '../../../game/online/constants.ts';
import { hasBothLockedActions, hasBothLockedCharacters } from '../../../game/online/room/phases.ts';
import type { OnlineResolvedTurn, OnlineRoom } from '../../../game/online/types.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { setShown, setText } from '../../page/writes.ts';
import { actionNames, countSeats, modeLabel, phaseLabel } from './labels.ts';
import type { Viewer } from './viewer.ts';

/**
 * Draws what a spectator sees of a room: a bar of counts above the page and, for a competition, a
 * stage line with a record of the match. Both render functions first decide from room and viewer
 * whether their part is shown, then write into the elements that els holds. The stage's own text
 * is the memory of what was last drawn, so redrawing an unchanged state starts no animation. The
 * record falls back on the room's log while there is no summary, player comment or resolved turn
 * to show.
 */
const LOG_LINES = 18;
const DEAL_MS = 480;

export function renderSpectatorTopbar(room: OnlineRoom | null, viewer: Viewer): void {
  const isWatching = room !== null && viewer === 'spectator';
  document.body.classList.toggle('online-spectator-mode', isWatching);
  setShown(els.onlineSpectatorTopbar, isWatching);
  // The body class and the bar are switched before this return, so a page that stops watching
  // loses both.
  if (!isWatching) return;
  const { seats, joined, locked } = countSeats(room);
  const watching = `${room.spectators.length}/${MAX_ONLINE_SPECTATORS}`;
  setText(els.onlineSpectatorRoomLabel, `观战 · ${modeLabel(room)} · ${room.roomId}`);
  setText(
    els.onlineSpectatorCountLabel,
    `${phaseLabel(room.phase)} · 选手 ${joined}/${seats} · 已锁定 ${locked}/${seats} · 观战 ${watching}`,
  );
}

export function renderCompetitionSpectatorPanel(room: OnlineRoom | null, viewer: Viewer): void {
  // A spectator has the panel from the start; a player gets it only once the room has left
  // 'preparing'.
  const isShown = room?.competitionRoom === true && (viewer === 'spectator' || room.phase !== 'preparing');
  setShown(els.onlineCompetitionSpectatorPanel, isShown);
  show(els.onlineCompetitionTurnArchive, html`${isShown && renderRecord(room)}`);
  const stage = els.onlineCompetitionSpectatorStage;
  if (!isShown || !stage || stage.textContent === describeStage(room)) return;
  stage.textContent = describeStage(room);
  if (room.phase === 'preparing') return;
  stage.classList.add('deal-animation');
  setTimeout(() => stage.classList.remove('deal-animation'), DEAL_MS);
}

export function renderLastTurn({ turn, actions, result }: OnlineResolvedTurn): Markup {
  return html`<p><b>最近回合 R${turn}</b>：左方 ${actionNames(actions.left)}；右方 ${actionNames(actions.right)}；${result.summary}</p>`;
}

/** Newest first. */
export function renderRoomLog({ logs, round }: OnlineRoom, lines: number): Markup {
  // The tail is copied before it is reversed, so the room's own log keeps its order. With 20
  // entries and 18 lines, entries 20 down to 3 are shown. The number of lines must be above 0,
  // because slice(-0) takes the whole log.
  if (logs.length === 0) return html`<p>暂无回合记录。</p>`;
  const newest = logs.slice(-lines).reverse();
  return html`${newest.map(({ turn, message, type }) => html`<p>R${turn || round} · ${message || type}</p>`)}`;
}

const summaryOf = ({ reviewState }: OnlineRoom): string => reviewState.aiBattleSummary || reviewState.summary;

function describeStage(room: OnlineRoom): string {
  // The end is tested before the locks, so a finished room shows its summary whatever its seats
  // hold.
  if (room.phase === 'reviewing' || room.phase === 'ended')
    return `比赛结束：${summaryOf(room) || '等待 AI 战斗总结'}`;
  if (!hasBothLockedCharacters(room)) return '等待选手中';
  if (room.phase === 'battle_starting') return '双方已亮相，等待房主开赛';
  return hasBothLockedActions(room)
    ? '收牌完成，正在展示本回合手札与结算'
    : `第 ${room.round} 回合：等待双方锁定行动`;
}

function renderRecord(room: OnlineRoom): Markup {
  const { postBattleComments, lastResolvedTurn } = room.reviewState;
  const summary = summaryOf(room);
  const lines = [
    ...(summary ? [html`<p><b>AI战斗总结</b>：${summary}</p>`] : []),
    ...Object.values(postBattleComments).map(
      ({ side, text }) => html`<p><b>${side === 'right' ? '右方' : '左方'}感言</b>：${text}</p>`,
    ),
    ...(lastResolvedTurn?.turn ? [renderLastTurn(lastResolvedTurn)] : []),
  ];
  return lines.length > 0 ? html`${lines}` : renderRoomLog(room, LOG_LINES);
}

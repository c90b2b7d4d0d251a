// The room's code and its seats: two that face each other, or the five of a boss room.
import { recordOf } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import { DUEL_SIDES, type DuelSide } from '../../../game/duel/types.ts';
import { isKarveltRoom } from '../../../game/online/room/kinds.ts';
import { seatOf } from '../../../game/online/room/seats.ts';
import { otherSide } from '../../../game/online/sides.ts';
import type { OnlinePlayer, OnlineRoom } from '../../../game/online/types.ts';
import { state } from '../../../game/state/state.ts';
import { renderFighterName } from '../../duel/view/fighter-marks.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { setShown, setText } from '../../page/writes.ts';
import {
  challengeLabel,
  characterLabel,
  characterName,
  isTurnLocked,
  karveltRosterStatus,
  phaseLabel,
  playerLabel,
  playerSideLabel,
} from './labels.ts';
import { isSpecialSpectatorPanelActive } from './seat-board.ts';
import type { Viewer } from './viewer.ts';

/**
 * Capitalised for the element ids that `renderSeat` puts together: left gives
 * `onlineLeftPlayerLabel`, `onlineLeftCharacterLabel` and `onlineLeftResourceLabel`.
 */
const ID_WORDS = { left: 'Left', right: 'Right' } as const;

/**
 * Runs with a null room too and then writes the "nothing yet" words, so that no facts of a former
 * room stay behind.
 */
export function renderRoomFacts(room: OnlineRoom | null, viewer: Viewer): void {
  const code = room?.roomId ?? '未创建';
  // Spread into characters so that each gets its own span. The three characters of the placeholder
  // are laid out in the same way.
  show(els.onlineRoomCode, html`${[...code].map((letter) => html`<span>${letter}</span>`)}`);
  const opponent = otherSide(viewer);
  setText(els.onlineCurrentRoomCode, code);
  setText(els.onlinePlayerSide, playerSideLabel(viewer, room));
  setText(els.onlinePhaseLabel, phaseLabel(room?.phase));
  setText(els.onlineTurnLabel, room ? `第 ${room.round} 回合` : '未开始');
  setText(els.onlineOpponentStatus, opponentStatus(room, opponent));
  setText(els.onlineLocalLockStatus, lockLabel(room, viewer));
  setText(els.onlineOpponentLockStatus, lockLabel(room, opponent));

  const watching = room?.spectators.length ?? 0;
  setText(els.onlineSpectatorCount, String(watching));
  // Hands the number of spectators to the stylesheet as the custom property `--n`.
  els.onlineGallery?.style.setProperty('--n', String(watching));
}

export function renderSeats(room: OnlineRoom | null, viewer: Viewer): void {
  // The facing pair is drawn for every room, and for none, and is then merely hidden in a boss
  // room.
  show(els.onlinePlayerGrid, html`${DUEL_SIDES.map((side) => renderSeat(room, side, viewer))}`);
  setShown(els.onlinePlayerGrid, !isKarveltRoom(room));
  // A spectator of a raid has the seat board in its place.
  const hasRoster = room !== null && isKarveltRoom(room) && !isSpecialSpectatorPanelActive(room, viewer);
  // Emptied when it does not apply, so that hiding it leaves no old challengers in the page.
  show(els.onlineKarveltRosterGrid, hasRoster ? renderOnlineKarveltRoster(room, viewer) : html``);
  setShown(els.onlineKarveltRosterGrid, hasRoster);
}

/** The player stands on enamel; for a spectator the left seat does. */
export const groundOf = (side: DuelSide, viewer: Viewer): string =>
  side === (viewer === 'right' ? 'right' : 'left') ? 'enamel' : 'rail';

/**
 * The seat must draw without a room as well, which is why each helper called here takes null or
 * undefined. The viewer's own seat is headed by his role, the other by its presence; a spectator
 * equals neither side and reads presence on both.
 */
function renderSeat(room: OnlineRoom | null, side: DuelSide, viewer: Viewer): Markup {
  const seat = room?.players[side];
  const [name, role] = playerLabel(room, side, viewer);
  const id = `online${ID_WORDS[side]}`;
  return html`<section class="online-seat ${groundOf(side, viewer)}" data-vacant="${String(!seat?.playerId)}">
    <p>${side === viewer ? `${playerSideLabel(viewer, room)} · 你` : presenceOf(seat)}</p>
    <i class="figure" aria-hidden="true"></i>
    <h2 id="${id}PlayerLabel">${renderFighterName(name)}<small>${role}</small></h2>
    <p class="online-lock ${isLocked(room, side) && 'locked'}">${lockLabel(room, side)}</p>
    <p class="online-seated-with"><span id="${id}CharacterLabel">${characterLabel(seat)}</span><br><span id="${id}ResourceLabel">${resourceLabel(room, side)}</span></p>
  </section>`;
}

function renderOnlineKarveltRoster(room: OnlineRoom, viewer: Viewer): Markup {
  const rule =
    room.karveltBattleMode === 'wheel'
      ? '挑战者依次上阵，摩沃恩状态继承。'
      : '五名挑战者同时参战，摩沃恩手札按全体压力结算。';
  // Numbers follow the order of `karveltPlayers`, counted from 1, while the viewer's own seat is
  // found by its side and not by its place in the list.
  return html`<header><small>卡维特挑战方式</small><h2>${challengeLabel(room)}</h2><p>${rule}</p></header>
    ${room.karveltPlayers.map((seat, index) => renderChallenger(seat, index + 1, seat.side === viewer))}`;
}

/**
 * A vacant seat shows neither the offline mark nor a lock state, since both depend on `playerId`:
 * it reads as waiting and empty.
 */
function renderChallenger(seat: OnlinePlayer, number: number, isYou: boolean): Markup {
  const { playerId, displayName, connected, characterLocked } = seat;
  // The viewer's own seat says "you" before any name is considered. Another player without a
  // display name goes by his number, so the third reads "挑战者 3".
  const occupant = isYou ? '你' : playerId ? displayName || `挑战者 ${number}` : '等待加入';
  const lock = characterLocked ? '已锁定' : '未锁定';
  return html`<article class="${isYou ? 'enamel' : 'rail'}" data-you="${String(isYou)}" data-vacant="${String(!playerId)}">
    <i class="figure" aria-hidden="true"></i>
    <div><small>第 ${number} 位挑战者</small><h3>${occupant}${playerId && !connected && html`<small> 离线</small>`}</h3><p>角色：${characterName(seat)}</p></div>
    <p class="online-lock ${characterLocked && 'locked'}">${playerId ? lock : '空位'}</p>
  </article>`;
}

/**
 * A boss room has no single opponent, so the line tells how far the roster has joined and locked
 * instead.
 */
function opponentStatus(room: OnlineRoom | null, opponent: DuelSide | ''): string {
  if (room && isKarveltRoom(room)) return karveltRosterStatus(room);
  // With no opposing side the lookup is skipped, and `presenceOf` answers undefined as not joined.
  return presenceOf(opponent ? room?.players[opponent] : undefined);
}

function presenceOf(seat: OnlinePlayer | undefined): string {
  if (!seat?.playerId) return '未加入';
  return seat.connected ? '已加入' : '离线';
}

/**
 * Two different locks share one answer: the character's while the room prepares, the turn's in
 * every later phase. `lockLabel` picks its noun by the same test of the phase, so the two have to
 * change together.
 */
function isLocked(room: OnlineRoom | null, side: Viewer): boolean {
  if (!room || side === '' || side === 'spectator') return false;
  return room.phase === 'preparing' ? seatOf(room, side).characterLocked : isTurnLocked(room, side);
}

/**
 * With no room the phase is undefined, so the label reads as an action not locked.
 */
const lockLabel = (room: OnlineRoom | null, side: Viewer): string =>
  `${room?.phase === 'preparing' ? '角色' : '行动'}${isLocked(room, side) ? '已锁定' : '未锁定'}`;

/** What the room has recorded counts before what this page's battle holds. */
function resourceLabel(room: OnlineRoom | null, side: DuelSide): string {
  const key = side === 'left' ? 'p1' : 'p2';
  const battle = state.duelBattle;
  // This page's battle counts if it is online and belongs to this very room. Without the test, a
  // solo duel played during the wait would lend its HP and CE to the room's seats.
  const own = battle?.mode === 'online' && battle.onlineRoomId === room?.roomId ? battle : undefined;
  // Chosen for each side separately: if the room has recorded left but not right, right may still
  // come from the local battle.
  const resource = room?.battleState?.resourceState?.[key] ?? own?.resourceState[key];
  if (!resource) return 'HP / CE：等待战斗';
  const { hp, ce } = recordOf(resource);
  // Rounded for display alone, so an HP of 79.6 reads 80 while the stored value stays as it is.
  return `HP ${Math.round(toNumber(hp))} / CE ${Math.round(toNumber(ce))}`;
}

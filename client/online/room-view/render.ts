// Every room that arrives ends here: a late or foreign one is dropped, any other is drawn and handed to its battle.
import { isTurnPhase } from '../../../game/online/room/kinds.ts';
import { getPlayerSide, seatsOf } from '../../../game/online/room/seats.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { state } from '../../../game/state/state.ts';
import {
  clearBattleMode,
  getBattlePageState,
  setDuelBattleMode,
} from '../../duel/battle-page/battle-page.ts';
import { els } from '../../page/elements.ts';
import { setText } from '../../page/writes.ts';
import { clearOnlineDuelBattle, syncOnlineRoomState, syncOnlineSpectatorActions } from '../battle/index.ts';
import { noteSeatedCharacters, syncCharacterSelects } from '../connection/characters.ts';
import { renderDebugLog } from '../connection/debug-log.ts';
import { shouldIgnoreStaleRoomSnapshot } from '../connection/freshness.ts';
import { buildInviteLink } from '../connection/invite-link.ts';
import { handleEndedRoom, handleRoomGone } from '../connection/letting-go.ts';
import { remember } from '../connection/remembered.ts';
import { isCurrentOnlineRoomActive, uiState } from '../state.ts';
import { renderBackendControls } from './backend-controls.ts';
import { maybeEnterBattleView } from './battle-entry.ts';
import { syncOnlineCollapsiblePanels, updateButtons } from './buttons.ts';
import { renderOnlineDuelIntelPanel } from './intel.ts';
import { isTurnLocked, modeLabel, nextHint, phaseLabel } from './labels.ts';
import { syncOnlineTeamModeControls } from './mode-controls.ts';
import { renderSpecialSpectatorPanel } from './seat-board.ts';
import { renderRoomFacts, renderSeats } from './seats.ts';
import { renderCompetitionSpectatorPanel, renderSpectatorTopbar } from './spectator.ts';
import { showRoomStatus } from './status.ts';
import { getViewerSide, type Viewer, wasCurrentPlayerKicked } from './viewer.ts';

type RoomListener = (room: OnlineRoom | null) => void;

const NO_ROOM = '未加入房间。';

const listeners: RoomListener[] = [];
let lastPollRenderKey = '';
let removalNoticeShown = false;

export function render(room: OnlineRoom | null): void {
  if (room && !admit(room)) return;
  const side = getViewerSide(room);
  noteSeatedCharacters(room, side);
  syncCharacterSelects();
  if (room && side && uiState.playerId) remember(room.roomId, uiState.playerId, side);
  const before = uiState.currentRoom;
  uiState.currentRoom = room;
  uiState.currentRoomMode = room?.mode ?? uiState.currentRoomMode;
  syncOnlineTeamModeControls();
  if (room && uiState.playerId && !getPlayerSide(room, uiState.playerId)) {
    handleRemovedFromRoom(room);
    return;
  }
  renderSpectatorTopbar(room, side);
  handToBattle(room, side, before);
  drawPanel(room, side);
  for (const listener of listeners) listener(room);
}

/** A room that looks as it did is not drawn again. Its battle gets it all the same. */
export function renderPolledRoom(room: OnlineRoom, side: Viewer): void {
  if (!room.roomId) {
    handleRoomGone(uiState.roomId, '房间同步已断开，已自动退出并清理对战状态。');
    return;
  }
  if (!admit(room)) return;
  const viewer = room.viewerSide || side;
  const key = buildRenderKey(room, viewer);
  if (key === lastPollRenderKey) {
    // The player has cleared his battle, and a room that waits for him will not change.
    followInBattle(room, viewer, !state.duelBattle && isTurnPhase(room));
    showRoomStatus(`${phaseLabel(room.phase)} · ${room.roomId}`);
    return;
  }
  lastPollRenderKey = key;
  render(room);
}

export function forgetRenderKey(): void {
  lastPollRenderKey = '';
}

/** For what stands above the room's view and follows it, as the points page does. */
export function onRoomDrawn(listener: RoomListener): void {
  listeners.push(listener);
}

export function returnToBattleHomeAfterRoomExit(message = '已退出房间，返回对战首页。'): void {
  handleRoomGone(uiState.roomId, message);
  document.querySelector('[data-vesk-battle-root]')?.scrollIntoView({ block: 'start' });
}

/** Whether the room is to be drawn. One that has ended is let go of. */
function admit(room: OnlineRoom): boolean {
  if (!isCurrentOnlineRoomActive(room.roomId) || shouldIgnoreStaleRoomSnapshot(room)) return false;
  if (room.phase === 'ended') handleEndedRoom(room);
  return room.phase !== 'ended';
}

/** Whatever a server changes raises the revision. The rest is what this page may lay over its answer. */
function buildRenderKey(room: OnlineRoom, viewer: Viewer): string {
  const { roomId, revision, phase, round, turnState, battleState, spectators, logs } = room;
  return JSON.stringify([
    [roomId, revision, phase, round, viewer, turnState.turnId, turnState.locks],
    seatsOf(room).map((seat) => [seat.characterId, seat.characterLocked, seat.connected]),
    [battleState?.battleSeed, battleState?.stateHash, battleState?.spectatorFrame?.frameId],
    [spectators.length, logs.at(-1)?.type],
  ]);
}

function handleRemovedFromRoom(room: OnlineRoom): void {
  const tellsOfKick = wasCurrentPlayerKicked(room) && !removalNoticeShown;
  handleRoomGone(room.roomId, NO_ROOM);
  if (!tellsOfKick) return;
  removalNoticeShown = true;
  window.alert('你已被移出房间，已返回对战首页。');
}

function handToBattle(room: OnlineRoom | null, side: Viewer, before: OnlineRoom | null): void {
  if (!room || !side) {
    // A battle takes its mode with it when it goes.
    if (getBattlePageState().mode === 'online' && state.duelBattle?.mode !== 'online') clearBattleMode();
  } else if (room.phase === 'preparing') dropBattleOf(room);
  else if (state.duelBattle?.mode !== 'solo' || isOnRoomPage()) {
    // A solo battle keeps its mode, and its own two sides, until the player turns to the room.
    // Cleared once its end has been seen, a battle stays away: it would cover what can be done next.
    const mayEnter = isTurnPhase(room) || room.phase !== before?.phase;
    const localLocked = side === 'spectator' || (room.phase === 'turn_selecting' && isTurnLocked(room, side));
    setDuelBattleMode('online', { activeRoomId: room.roomId, playerSide: side, localLocked });
    followInBattle(room, side, mayEnter);
  }
}

const isOnRoomPage = (): boolean => getBattlePageState().activePage === 'online';

/** A solo duel with which the player passes the wait is left alone. */
function dropBattleOf({ roomId }: OnlineRoom): void {
  if (state.duelBattle?.mode !== 'solo') clearOnlineDuelBattle(roomId);
  const { mode, activeRoomId } = getBattlePageState();
  if (mode === 'online' || activeRoomId === roomId) clearBattleMode();
}

/** Who enters the battle's view has brought his battle up to the room already. */
function followInBattle(room: OnlineRoom, side: Viewer, mayEnter: boolean): void {
  if (mayEnter && isOnRoomPage() && maybeEnterBattleView(room, side)) return;
  if (side === 'spectator') syncOnlineSpectatorActions(room);
  if (side) syncOnlineRoomState(room, side);
}

function drawPanel(room: OnlineRoom | null, side: Viewer): void {
  els.onlineAlphaPanel?.setAttribute('data-phase', room?.phase ?? 'none');
  showRoomStatus(room ? `${phaseLabel(room.phase)} · ${modeLabel(room)} · ${room.roomId}` : NO_ROOM);
  renderRoomFacts(room, side);
  renderSeats(room, side);
  renderCompetitionSpectatorPanel(room, side);
  renderSpecialSpectatorPanel(room, side);
  renderOnlineDuelIntelPanel(room, side);
  setText(els.onlineNextStepHint, nextHint(room, side || 'left'));
  if (els.onlineInviteLink) els.onlineInviteLink.value = room ? buildInviteLink(room.roomId) : '';
  syncOnlineCollapsiblePanels(room);
  updateButtons(room, side);
  renderBackendControls();
  renderDebugLog();
}

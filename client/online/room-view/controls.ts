// What the buttons and selects of the room's page do.
import { findSeat, isKarveltCharacterUsedByOther, seatOf } from '../../../game/online/room/seats.ts';
import type { OnlineSide, SeatSide } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { whileBusy } from '../../page/busy-button.ts';
import { els } from '../../page/elements.ts';
import { onChange, onClick } from '../../page/handlers.ts';
import { listen } from '../../platform/page-events.ts';
import { clipboardApi } from '../../registries/api/clipboard.ts';
import {
  offerAnother,
  requireSelectedCharacterId,
  resolveSelectedCharacterId,
} from '../connection/characters.ts';
import { getRoomState } from '../connection/get-room.ts';
import { extractRoomIdFromInput, getOrCreateSpectatorId } from '../connection/identities.ts';
import { startPolling } from '../connection/polling.ts';
import { getBackendSettings } from '../connection/settings.ts';
import { isRoomGoneError } from '../errors.ts';
import type { OperationOptions } from '../requests.ts';
import { fillKarveltBots, lockCharacter, selectCharacter } from '../rooms/choosing.ts';
import { startCompetitionFromSpectatorOwner } from '../rooms/competition.ts';
import { createRoom, joinRoom, watchRoom } from '../rooms/entering.ts';
import { kickPlayer, leaveRoom, rematch, resetToPreparing } from '../rooms/leaving.ts';
import { shownRoom, uiState } from '../state.ts';
import { lockSelectedTurnFromBattle } from '../turn/lock.ts';
import { getRemovableSeat, updateButtons } from './buttons.ts';
import { getCharacterSelectForOnlineSide, syncOnlineTeamModeControls } from './mode-controls.ts';
import { onRoomDrawn, render, returnToBattleHomeAfterRoomExit } from './render.ts';
import { dismissRefusal, showRefusal, showStatus } from './status.ts';
import { getCurrentOnlineUiSide, getViewerSide } from './viewer.ts';

const LEFT_UNHEARD = '已退出房间，但没能通知服务器；对方稍后会看到你离线。';

/** The selects in which the player has chosen himself. What the page has put there, it may replace. */
const ownChoices = new Set<HTMLSelectElement>();

/** The seat that a rematch has emptied is taken once, and nothing is locked before. */
const seating = { hasBegun: false, done: Promise.resolve() };

export function bindRoomControls(): void {
  onPress(els.onlineCreateRoomBtn, () => enter(create));
  onClick(els.onlineJoinRoomBtn, () => enter(join));
  onClick(els.onlineWatchRoomBtn, () => enter(watch));
  onChange(els.onlineCreateModeSelect, syncOnlineTeamModeControls);
  onChange(els.onlineCreateKarveltBattleModeSelect, syncOnlineTeamModeControls);
  onChange(els.onlineCreateCharacterSelect, chooseCharacter);
  onChange(els.onlineJoinCharacterSelect, chooseCharacter);

  onPress(els.onlineLockCharacterBtn, () =>
    actFromSeat(async (...seat) => {
      await seating.done;
      return lockCharacter(...seat);
    }),
  );
  onRoomDrawn(sitDownAgain);
  onPress(els.onlineFillKarveltBotsBtn, () => act(fillKarveltBots));
  onPress(els.onlineRematchBtn, () => act(rematch));
  onPress(els.onlineResetPrepareBtn, () => act(resetToPreparing));
  onPress(els.onlineKickRightPlayerBtn, () =>
    act((roomId, caller) => kickPlayer(roomId, getRemovableSeat(uiState.currentRoom), caller)),
  );
  // These two show their failures themselves.
  onClick(els.onlineStartCompetitionSpectatorBtn, () => startCompetitionFromSpectatorOwner().catch(() => {}));
  onClick(els.onlineLockTurnBtn, () => lockSelectedTurnFromBattle().catch(() => {}));

  onClick(els.onlineLeaveRoomBtn, () => leave(getCurrentOnlineUiSide(), '房间已关闭，已清理本地对战状态。'));
  onClick(els.onlineExitSpectatorBtn, () =>
    leave('spectator', '房间已关闭，已退出观战并清理状态。', '已退出观战，返回对战首页。'),
  );
  listen('vesk-login-card-changed', dismissRefusal); // perhaps it asked for a card
  listen('vesk-login-card-changed', ({ hadCard }) => hadCard && uiState.roomId && giveUpFormerCardsSeat());
  onClick(els.onlineCopyRoomCodeBtn, () => copy(uiState.roomId));
  onClick(els.onlineCopyInviteBtn, () => copy(els.onlineInviteLink?.value ?? ''));
  onClick(els.onlineCopyDebugLogBtn, () => clipboardApi.writeText(els.onlineDebugLog?.textContent));
}

/**
 * A second tap before the room has answered would make another room, or be refused what the first one has done.
 * Whether the button may be pressed again, the room says.
 */
function onPress(button: HTMLButtonElement | undefined, work: () => Promise<void>): void {
  onClick(button, async () => {
    await whileBusy(button, work);
    updateButtons(uiState.currentRoom, getViewerSide(uiState.currentRoom));
  });
}

async function enter(way: () => Promise<OnlineRoom>): Promise<void> {
  try {
    const room = await way();
    dismissRefusal();
    render(room);
    startPolling(room.roomId, getViewerSide(room) || 'left');
    els.duelPages?.scrollTo({ top: 0, behavior: 'instant' });
  } catch (error) {
    showRefusal(error);
  }
}

/** The owner of a formal competition looks on, and so needs no character. */
function create(): Promise<OnlineRoom> {
  const mode = els.onlineCreateModeSelect?.value || '1v1';
  const isTeam = mode === '2v2';
  return createRoom({
    ...getBackendSettings(),
    characterId:
      mode === 'competition'
        ? ''
        : requireSelectedCharacterId(els.onlineCreateCharacterSelect, '创建房间', 0),
    allyCharacterId: isTeam ? resolveSelectedCharacterId(els.onlineCreateAllyCharacterSelect, 1) : '',
    mode: mode === 'points' ? 'competition' : mode,
    competitionType: mode === 'points' ? 'points' : 'formal',
    competitionRoom: mode === 'competition' || mode === 'points',
    karveltBattleMode: mode === 'karvelt' ? els.onlineCreateKarveltBattleModeSelect?.value : '',
    teamControlMode: isTeam ? els.onlineCreateTeamControlSelect?.value || 'ai_partner' : '',
  });
}

async function join(): Promise<OnlineRoom> {
  const roomId = extractRoomIdFromInput(els.onlineJoinRoomCodeInput?.value ?? '');
  refuseOwnRoom(roomId);
  if (roomId) await offerFreeCharacter(roomId);
  try {
    return await joinRoom(roomId, {
      ...getBackendSettings(),
      characterId: requireSelectedCharacterId(els.onlineJoinCharacterSelect, '加入房间', 1),
      allyCharacterId: resolveSelectedCharacterId(els.onlineJoinAllyCharacterSelect, 1),
    });
  } catch (error) {
    // Somebody else may have come with the same character at the same moment.
    if (roomId && (await offerFreeCharacter(roomId))) return join();
    throw error;
  }
}

/**
 * A boss room takes nobody twice, so whoever leaves the choice to the page comes as somebody who is still free.
 * Answers whether another had to be offered.
 */
async function offerFreeCharacter(roomId: string): Promise<boolean> {
  const select = els.onlineJoinCharacterSelect;
  return !!select && !ownChoices.has(select) && replaceTaken(select, await getRoomState(roomId));
}

function replaceTaken(select: HTMLSelectElement, room: OnlineRoom): boolean {
  return offerAnother(select, (characterId) =>
    isKarveltCharacterUsedByOther(room, characterId, room.viewerSide ?? ''),
  );
}

/** A second tab of the same browser is the same player, and would only get back the seat that he has. */
function refuseOwnRoom(roomId: string): void {
  const room = shownRoom(roomId);
  if (room && findSeat(room, uiState.playerId))
    throw new Error(
      `你已经坐在房间 ${roomId} 里。要让另一个人加入，请在另一个浏览器、无痕窗口或别的设备上打开邀请链接。`,
    );
}

function watch(): Promise<OnlineRoom> {
  const roomId = extractRoomIdFromInput(els.onlineJoinRoomCodeInput?.value || uiState.roomId);
  if (!roomId) throw new Error('请先输入房间码，或通过邀请链接进入后再观战。');
  showStatus(`正在进入观战：${roomId}`);
  return watchRoom(roomId, {
    ...getBackendSettings(),
    playerId: getOrCreateSpectatorId(),
    forceSpectator: true,
  });
}

function chooseCharacter(select: HTMLSelectElement): void {
  ownChoices.add(select);
  if (uiState.roomId && select === getCharacterSelectForOnlineSide())
    void actFromSeat((roomId, side, caller) => selectCharacter(roomId, side, select.value, caller));
}

/** With whom the select shows. As long as the seat stands empty, a bot could take the player's challenger. */
function sitDownAgain(room: OnlineRoom | null): void {
  const side = getViewerSide(room);
  const isEmptied =
    room?.phase === 'preparing' && side !== '' && side !== 'spectator' && !seatOf(room, side).characterId;
  if (!isEmptied) seating.hasBegun = false;
  if (!isEmptied || seating.hasBegun) return;
  const select = getCharacterSelectForOnlineSide(side);
  if (!select?.value) return;
  if (!ownChoices.has(select)) replaceTaken(select, room);
  seating.hasBegun = true;
  // Whatever speaks against it, the lock will say.
  const caller = { playerId: uiState.playerId, side };
  seating.done = selectCharacter(room.roomId, side, select.value, caller).then(render, () => {});
}

async function act(
  operation: (roomId: string, caller: OperationOptions) => Promise<OnlineRoom>,
): Promise<void> {
  dismissRefusal();
  await operation(uiState.roomId, { playerId: uiState.playerId, side: getCurrentOnlineUiSide() })
    .then(render)
    .catch(showRefusal);
}

async function actFromSeat(
  operation: (roomId: string, side: SeatSide, caller: OperationOptions) => Promise<OnlineRoom>,
): Promise<void> {
  const side = getCurrentOnlineUiSide();
  if (side !== 'spectator') await act((roomId, caller) => operation(roomId, side, caller));
}

/**
 * The player is out whatever the server says: the page has forgotten the room, and could neither follow it nor leave it
 * again. Only a player is missed, not a spectator.
 */
async function leave(side: OnlineSide, whenGone: string, whenLeft?: string): Promise<void> {
  try {
    await leaveRoom(uiState.roomId, { playerId: uiState.playerId, side });
    returnToBattleHomeAfterRoomExit(whenLeft);
  } catch (error) {
    returnToBattleHomeAfterRoomExit(isRoomGoneError(error) ? whenGone : (whenLeft ?? LEFT_UNHEARD));
  }
}

/** Where the browser refuses, the player would unknowingly send his friend what he had copied before. */
async function copy(text: string): Promise<void> {
  const { ok } = await clipboardApi.writeText(text);
  if (!ok) showRefusal(new Error(`浏览器不允许自动复制，请手动复制：${text}`));
}

/** The seat bears that card's name, and its points and credits are that card's. */
export async function giveUpFormerCardsSeat(): Promise<void> {
  const { roomId, playerId } = uiState;
  await leaveRoom(roomId, { playerId, side: getCurrentOnlineUiSide() }).catch(() => {}); // it will miss him
  returnToBattleHomeAfterRoomExit('登录卡已更换，已退出房间。');
}

// Which of the room's buttons the player may press, and which of its sections are folded.

import type { DuelSide } from '../../../game/duel/types.ts';
import { MAX_ONLINE_SPECTATORS, type RoomPhase } from '../../../game/online/constants.ts';
import { isFormalCompetitionRoom, isKarveltRoom, isTurnPhase } from '../../../game/online/room/kinds.ts';
import { hasBothLockedCharacters } from '../../../game/online/room/phases.ts';
import { hasBothPlayers, seatOf } from '../../../game/online/room/seats.ts';
import { otherSide, seatName } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { els } from '../../page/elements.ts';
import { setEnabled, setShown, setText } from '../../page/writes.ts';
import { hasPendingTurnLock } from '../pending-locks.ts';
import { isTurnLocked } from './labels.ts';
import { getCharacterSelectForOnlineSide } from './mode-controls.ts';
import { ownsRoom, type Viewer } from './viewer.ts';

/**
 * Works out the viewer's seat, ownership and choice of character once, then writes the state of
 * each button from them, so a call overwrites what earlier ones left. Without a room the buttons
 * that need one go off, while creating stays possible. The start button is left to
 * updateStartButton, and showCompetitionStarting changes it between two draws. Folding is
 * separate: syncOnlineCollapsiblePanels remembers on each section what it did last.
 */
export function updateButtons(room: OnlineRoom | null, side: Viewer): void {
  const seat = room && side !== '' && side !== 'spectator' ? seatOf(room, side) : undefined;
  // Spectators and viewers without a side have no seat, so this is false for them in every phase.
  const seatedIn = (...phases: RoomPhase[]): boolean => !!room && !!seat && phases.includes(room.phase);
  // In a competition room sitting on the owner's side proves nothing, as the owner may be looking
  // on; there only ownsRoom decides.
  const isOwner = !!room && (ownsRoom(room) || (!room.competitionRoom && side === room.ownerSide));
  // A character merely picked in the select is enough, since locking may be what first sends it to
  // the room.
  const hasChoice = Boolean(seat?.characterId || getCharacterSelectForOnlineSide(side)?.value);
  const isRaid = isKarveltRoom(room);
  const removable = getRemovableSeat(room);

  for (const button of [els.onlineCopyRoomCodeBtn, els.onlineCopyInviteBtn, els.onlineLeaveRoomBtn])
    setEnabled(button, room !== null);
  // A competition room is made without a character, so this one need not wait for the roster.
  setEnabled(els.onlineCreateRoomBtn, true);
  // With no room shown the count is taken as 0, so a room can be watched by its code alone.
  setEnabled(
    els.onlineWatchRoomBtn,
    side !== 'spectator' && (room?.spectators.length ?? 0) < MAX_ONLINE_SPECTATORS,
  );
  setShown(els.onlineFillKarveltBotsBtn, isRaid);
  setEnabled(
    els.onlineFillKarveltBotsBtn,
    isRaid && isOwner && seatedIn('preparing') && !hasBothPlayers(room),
  );
  setEnabled(els.onlineLockCharacterBtn, seatedIn('preparing') && hasChoice && !seat?.characterLocked);
  setEnabled(els.onlineRematchBtn, seatedIn('reviewing', 'turn_selecting'));
  setEnabled(els.onlineResetPrepareBtn, isOwner && seatedIn('reviewing', 'turn_selecting', 'preparing'));
  // An empty seat has no playerId, so there is nobody to remove and the button stays off.
  setEnabled(
    els.onlineKickRightPlayerBtn,
    isOwner && !isRaid && seatedIn('preparing', 'reviewing') && !!room?.players[removable].playerId,
  );
  setText(els.onlineKickRightPlayerBtn, `踢出${seatName(removable)}玩家`);
  setText(els.onlineResolveTurnBtn, room?.phase === 'turn_resolving' ? '结算中' : '双方锁定后自动结算');

  const turnWords = room?.phase === 'turn_selecting' ? '锁定行动' : '等待对战阶段';
  setEnabled(
    els.onlineLockTurnBtn,
    !!room && !isRaid && seatedIn('turn_selecting') && !hasSentTurn(room, side),
  );
  setText(els.onlineLockTurnBtn, isRaid ? '卡维特车轮战中' : turnWords);
  updateStartButton(room, side === 'spectator' && isOwner);
}

/**
 * Holds only until the next updateButtons, which sets both the state and the words of this button
 * again.
 */
export function showCompetitionStarting(isStarting: boolean): void {
  setEnabled(els.onlineStartCompetitionSpectatorBtn, !isStarting);
  setText(els.onlineStartCompetitionSpectatorBtn, isStarting ? '加载对战中' : '开赛');
}

/** The seat that is not the owner's. */
export const getRemovableSeat = (room: OnlineRoom | null): DuelSide =>
  otherSide(room?.ownerSide ?? 'left') || 'right';

/** Each section folds once when the battle begins and opens once after it; in between it is the player's. */
export function syncOnlineCollapsiblePanels(room: OnlineRoom | null): void {
  const hasBegun = room !== null && room.phase !== 'preparing' && room.phase !== 'battle_starting';
  for (const section of [els.onlineSyncSettingsDetails, els.onlineRoomSetupDetails]) {
    // The mark, not the section's open state, is compared. The first draw of a room in battle
    // folds it and sets the mark; later draws find the two equal and leave alone a section that
    // the player has reopened.
    if (!section || hasBegun === (section.dataset.autoCollapsed === 'battle')) continue;
    section.open = !hasBegun;
    section.dataset.autoCollapsed = hasBegun ? 'battle' : 'prepare';
  }
}

/**
 * A turn counts as sent as soon as this page has a lock under way, so it cannot be sent twice
 * while the room's answer is awaited.
 */
const hasSentTurn = (room: OnlineRoom, side: Viewer): boolean =>
  isTurnLocked(room, side) || hasPendingTurnLock(room.roomId, side) || room.localPendingLock === true;

/** A formal competition is started by its owner, who looks on. */
function updateStartButton(room: OnlineRoom | null, isWatchingOwner: boolean): void {
  const button = els.onlineStartCompetitionSpectatorBtn;
  const isWaiting = room?.phase === 'battle_starting';
  const isShown = isWatchingOwner && isFormalCompetitionRoom(room) && (isWaiting || isTurnPhase(room));
  setShown(button, isShown);
  // Stays visible during the turns but can be pressed only while the start is awaited and both
  // characters are locked.
  setEnabled(button, isShown && isWaiting && hasBothLockedCharacters(room));
  setText(button, isWaiting ? '开赛' : '正在加载对战');
}

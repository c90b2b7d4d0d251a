// Whoever opens an invite link finds the online page before him, with the room's code filled in.
import { activateBattlePage } from '../../duel/battle-page/battle-page.ts';
import { ensureLegacyDuelTabActive } from '../../duel/battle-page/duel-tab.ts';
import { els } from '../../page/elements.ts';
import { setValue } from '../../page/writes.ts';
import { stopPolling } from '../connection/errands.ts';
import { forgetInviteLink, parseInviteLink } from '../connection/invite-link.ts';
import { clearRemembered } from '../connection/remembered.ts';
import { uiState } from '../state.ts';
import { onRoomDrawn } from './render.ts';

/** An invitation to another room counts before the one that is remembered. */
export function takeInvitation(): void {
  const roomId = parseInviteLink();
  if (!roomId) return;
  if (uiState.roomId && uiState.roomId !== roomId) {
    stopPolling();
    clearRemembered();
  }
  setValue(els.onlineJoinRoomCodeInput, roomId);
  els.onlineJoinRoomCodeInput?.closest('section')?.classList.add('invited');
  ensureLegacyDuelTabActive();
  activateBattlePage('online');
  forgetWhenSpent(roomId);
}

/** Left in the address, it would cost the player his seat in his next room at the first reload. */
function forgetWhenSpent(roomId: string): void {
  let hasEntered = false;
  onRoomDrawn((room) => {
    if (room?.roomId === roomId) hasEntered = true;
    else if (room || hasEntered) forgetInviteLink();
  });
}

// The room's status line.
import { els } from '../../page/elements.ts';
import { refreshStatus } from '../../page/status-line.ts';
import { pushDebugEvent } from '../connection/debug-log.ts';
import { debugDetailOf, onlineMessageOf } from '../errors.ts';
import { uiState } from '../state.ts';

/** A room refuses its third player in English. */
const ROOM_IS_FULL = '房间已满，可以点“观战”进来看。';

/** The phase in which the player was refused something; empty when he was not. */
let refusedIn = '';

export function showStatus(text: string, isError = false): void {
  refusedIn = '';
  refreshStatus(els.onlineSyncStatus, text, isError);
}

export function showError(error: unknown): void {
  const reason = onlineMessageOf(error);
  const message = reason === 'room full' ? ROOM_IS_FULL : reason;
  const detail = debugDetailOf(error);
  showStatus(message, true);
  pushDebugEvent({ level: 'error', operation: detail.operation || 'ui', message, detail });
}

/** The reason stands until the player tries again or the room moves on. */
export function showRefusal(error: unknown): void {
  showError(error);
  refusedIn = shownPhase();
  revealStatus();
}

export function dismissRefusal(): void {
  refusedIn = '';
}

/** What each drawing and each poll says. */
export function showRoomStatus(text: string): void {
  if (refusedIn !== shownPhase()) showStatus(text);
}

/** The button that was pressed may stand a screen below the line that answers it. */
export function revealStatus(): void {
  els.onlineSyncStatus?.scrollIntoView({ block: 'center' });
}

const shownPhase = (): string => uiState.currentRoom?.phase ?? 'none';

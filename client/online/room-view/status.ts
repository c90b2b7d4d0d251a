// The room's status line.
import { els } from '../../page/elements.ts';
import { refreshStatus } from '../../page/status-line.ts';
import { pushDebugEvent } from '../connection/debug-log.ts';
import { debugDetailOf, onlineMessageOf } from '../errors.ts';

export function showStatus(text: string, isError = false): void {
  refreshStatus(els.onlineSyncStatus, text, isError);
}

export function showError(error: unknown): void {
  const message = onlineMessageOf(error);
  const detail = debugDetailOf(error);
  showStatus(message, true);
  pushDebugEvent({ level: 'error', operation: detail.operation || 'ui', message, detail });
}

/** The button that was pressed may stand a screen below the line that answers it. */
export function revealStatus(): void {
  els.onlineSyncStatus?.scrollIntoView({ block: 'center' });
}

// A failed operation: a message for the player, and what the code and the debug log want to know besides.
import { messageOf } from '../../game/base/errors.ts';
import { isRecord, recordOf } from '../../game/base/json.ts';
import { toSafeText } from '../../game/base/text.ts';
import { redactSecrets } from '../../game/online/redaction.ts';

export interface OnlineErrorDetail {
  requestId?: string;
  operation?: string;
  roomId?: string;
  side?: string;
  /** Masked. */
  playerId?: string;
  backendMode?: string;
  actionsCount?: number | undefined;
  elapsedMs?: number;
  // When no answer came
  timedOut?: boolean;
  timeoutMs?: number;
  // When it was a refusal
  status?: number;
  serverDebug?: unknown;
  serverCode?: string;
  serverStage?: string;
  serverRequestId?: string;
}

export class OnlineError extends Error {
  debugDetail: OnlineErrorDetail = {};
}

export function enrichError(cause: unknown, detail: OnlineErrorDetail): OnlineError {
  const error = new OnlineError(onlineMessageOf(cause), { cause });
  error.debugDetail = redactSecrets(detail);
  return error;
}

export const onlineMessageOf = (error: unknown): string =>
  messageOf(error) || toSafeText(error) || '联机操作失败。';

/** Empty for an error that did not come from a request. */
export const debugDetailOf = (error: unknown): OnlineErrorDetail =>
  isDetailed(error) ? error.debugDetail : {};

/** Whatever its class: a foreign caller may bring a copy. */
const isDetailed = (error: unknown): error is OnlineError => isRecord(recordOf(error).debugDetail);

export function isRoomGoneError(error: unknown): boolean {
  return (
    debugDetailOf(error).status === 404 || /房间不存在|房间已关闭|not found/i.test(onlineMessageOf(error))
  );
}

/** An id is the key to a seat, so a log shows only its ends. */
export function maskId(id: string): string {
  return id.length > 8 ? `${id.slice(0, 4)}...${id.slice(-4)}` : id || '-';
}

/** The detail of a debug event as one line. */
export function compactDebug(detail: unknown): string {
  if (detail === undefined || detail === null) return '';
  if (typeof detail === 'string') return detail.slice(0, 2000);
  try {
    return JSON.stringify(redactSecrets(detail)).slice(0, 3000);
  } catch {
    return toSafeText(detail).slice(0, 2000);
  }
}

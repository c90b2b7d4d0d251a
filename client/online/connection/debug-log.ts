// What online play has done lately, for a player who wants to tell us why it failed. It outlives a reload.
import { listOf } from '../../../game/base/json.ts';
import { anything, oneOf, record, text } from '../../../game/base/shape.ts';
import { redactSecrets } from '../../../game/online/redaction.ts';
import { els } from '../../page/elements.ts';
import { sessionStore } from '../../platform/storage.ts';
import { DEBUG_LOG_STORAGE_KEY } from '../../platform/storage-keys.ts';
import { ONLINE_DEBUG_LIMIT } from '../constants.ts';
import { compactDebug } from '../errors.ts';

/**
 * Keeps a bounded list of what online requests did, held in memory and mirrored to the session
 * store. A push redacts the event, puts it in front of the earlier ones, cuts the list, stores it
 * and redraws. Pushing and drawing both go through the same lazy restore, so either may come first
 * after a reload. What the store gives back is checked entry by entry, and entries of another
 * shape are dropped.
 */
const LEVELS = ['send', 'ok', 'error', 'info', 'warn', 'ai'] as const;

export interface OnlineDebugEvent {
  level: (typeof LEVELS)[number];
  operation: string;
  message: string;
  detail?: unknown;
}

interface LoggedEvent extends OnlineDebugEvent {
  time: string;
}

const isLoggedEvent = record<LoggedEvent>({
  time: text,
  level: oneOf(...LEVELS),
  operation: text,
  message: text,
  detail: anything,
});

/** Newest first. */
let debugEvents: LoggedEvent[] | undefined;

export function pushDebugEvent(event: OnlineDebugEvent): void {
  // These two levels would soon crowd everything else out of the limited list. A getRoom that
  // fails is still logged.
  const isPollThatWentWell = event.operation === 'getRoom' && ['send', 'ok'].includes(event.level);
  if (isPollThatWentWell) return;
  const logged = { time: new Date().toLocaleTimeString(), ...redactSecrets(event) };
  debugEvents = [logged, ...restoreDebugEvents()].slice(0, ONLINE_DEBUG_LIMIT);
  sessionStore.writeJson(DEBUG_LOG_STORAGE_KEY, debugEvents);
  renderDebugLog();
}

export function renderDebugLog(): void {
  if (!els.onlineDebugLog) return;
  els.onlineDebugLog.textContent = restoreDebugEvents().map(lineOf).join('\n') || '暂无联机调试日志。';
}

function restoreDebugEvents(): LoggedEvent[] {
  // The store is read once; after that the list in memory counts, even when it is empty.
  debugEvents ??= listOf(sessionStore.readJson(DEBUG_LOG_STORAGE_KEY))
    .filter(isLoggedEvent)
    .slice(0, ONLINE_DEBUG_LIMIT);
  return debugEvents;
}

function lineOf({ time, level, operation, message, detail }: LoggedEvent): string {
  return `[${time}] ${level} ${operation} ${message} ${compactDebug(detail)}`;
}

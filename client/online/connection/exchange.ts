// One request to the room endpoint and its answer: built, timed, logged, and turned into an error when it fails.
import { PLATFORM_BUILD_VERSION } from '../../../game/base/build.ts';
import { messageOf } from '../../../game/base/errors.ts';
import { type JsonRecord, recordOf } from '../../../game/base/json.ts';
import { firstText, trimmedText } from '../../../game/login-card/fields.ts';
import { ONLINE_PROTOCOL } from '../../../game/online/constants.ts';
import { normalizeRoomId } from '../../../game/online/fields.ts';
import {
  type OnlineRequestEnvelope,
  REQUEST_ID_LIMIT,
  type RoomOperation,
} from '../../../game/online/protocol.ts';
import { redactSecrets } from '../../../game/online/redaction.ts';
import type { OnlineSide } from '../../../game/online/sides.ts';
import { loginCard } from '../../login-card/port.ts';
import { cardHeaders } from '../../login-card/server/identity.ts';
import { jsonPost, readJsonRecord, withinTime } from '../../platform/http.ts';
import { enrichError, maskId, type OnlineError, type OnlineErrorDetail } from '../errors.ts';
import {
  getRemoteOperationTimeoutMs,
  makeRequestId,
  type OnlineBackendSettings,
  type OperationOptions,
} from '../requests.ts';
import { uiState } from '../state.ts';
import { type OnlineDebugEvent, pushDebugEvent } from './debug-log.ts';
import { getOrCreatePlayerId, getOrCreateSpectatorId } from './identities.ts';

/**
 * Turns an operation into an envelope, posts it within a time limit, and gives back the reply or
 * throws an error that carries the request's details. A caller builds the envelope first and then
 * hands it to the exchange, which reads the operation, the ids and the starting time from it. The
 * start, the success and the failure each go to the debug log, failures by way of one helper that
 * logs and enriches the error. Ids come from the options first, then from the page's state or the
 * stored identities.
 */
const SHORTEST_TIMEOUT_MS = 3000;

export interface RoomRequest {
  roomId?: string;
  side?: OnlineSide | '';
  payload?: JsonRecord;
  requestId?: string;
}

export type Reply = Readonly<JsonRecord>;

/** Without secrets, but for the card's token, by which the server knows who enters a points room. */
export function buildEnvelope(
  operation: RoomOperation,
  request: RoomRequest,
  options: OperationOptions,
): OnlineRequestEnvelope {
  const payload = recordOf(request.payload);
  // Read from the payload before redaction and spread after the redacted copy, so that the real
  // token wins over whatever redaction leaves under its name. An empty token adds no field,
  // because spreading an empty string gives nothing.
  const loginCardToken = trimmedText(payload.loginCardToken);
  // An id from the options goes before the request's own, and a new one is made only when both are
  // empty. A caller who sends the same thing again can so keep its id.
  return {
    protocol: ONLINE_PROTOCOL,
    operation,
    requestId: (options.requestId || request.requestId || makeRequestId(operation)).slice(
      0,
      REQUEST_ID_LIMIT,
    ),
    roomId: normalizeRoomId(request.roomId),
    playerId: options.playerId || getOperationPlayerId(operation),
    side: request.side || options.side || uiState.side,
    payload: { ...redactSecrets(payload), ...(loginCardToken && { loginCardToken }) },
    siteVersion: PLATFORM_BUILD_VERSION,
    sentAt: Date.now(),
  };
}

/** It never tries again: whoever calls knows whether a second request is safe. */
export async function exchange(
  envelope: OnlineRequestEnvelope,
  { backendMode, endpoint }: OnlineBackendSettings,
  wantedTimeoutMs?: number,
): Promise<Reply> {
  const { operation } = envelope;
  const base = { ...describeRequest(envelope), backendMode };
  // Counted from the making of the envelope, not from the sending, so a wait between the two is
  // included. It is a function because success and failure each need the time at their own moment.
  const elapsed = () => ({ ...base, elapsedMs: Date.now() - envelope.sentAt });
  // No wanted time, or 0, falls back to the operation's own. Either is then raised to the minimum:
  // 500 becomes 3000, while 8000 stays.
  const timeoutMs = Math.max(SHORTEST_TIMEOUT_MS, wantedTimeoutMs || getRemoteOperationTimeoutMs(operation));
  pushDebugEvent({ level: 'send', operation, message: '发送联机请求', detail: base });

  const { status, ok, reply } = await withinTime(timeoutMs, (signal) =>
    post(endpoint, envelope, signal).catch((cause: unknown) => {
      // Caught inside the timed callback, where the signal can still tell a time-out from a failed
      // connection. The message rounds to whole seconds, so 4500 ms reads as 5.
      const message = signal.aborted
        ? `联机请求超时（${Math.round(timeoutMs / 1000)} 秒）：${operation}`
        : `联机请求发送失败：${messageOf(cause)}`;
      throw loggedFailure(new Error(message, { cause }), {
        ...elapsed(),
        timedOut: signal.aborted,
        timeoutMs,
      });
    }),
  );
  // A refusal may come with a successful HTTP status, so the reply's own flag is checked too. Only
  // an explicit false refuses; a reply without the flag passes.
  if (!ok || reply.ok === false)
    throw loggedFailure(new Error(firstText(reply.error, `联机服务器请求失败：${status}`)), {
      ...elapsed(),
      status,
      serverDebug: reply.debug ?? null,
      serverCode: firstText(reply.code),
      serverStage: firstText(reply.stage),
      serverRequestId: firstText(reply.requestId),
    });

  pushDebugEvent({ level: 'ok', operation, message: `请求完成 ${status}`, detail: elapsed() });
  // Reached only by replies that were accepted, since a refusal has thrown above. The log shows
  // the newest first, so these stand above the line for the finished request.
  for (const event of serverAiEvents(envelope, recordOf(reply.debug)))
    pushDebugEvent({ ...event, operation });
  return reply;
}

/**
 * The details go into the log and into errors, so the player's id is masked and the payload is cut
 * down to a count: three actions give 3, and a payload without a list gives undefined.
 */
export function describeRequest(envelope: OnlineRequestEnvelope): OnlineErrorDetail {
  const { requestId, operation, roomId, side, playerId, payload } = envelope;
  return {
    requestId,
    operation,
    roomId: roomId || '-',
    side: side || '-',
    playerId: maskId(playerId),
    actionsCount: Array.isArray(payload.actions) ? payload.actions.length : undefined,
  };
}

/**
 * It returns the error and does not throw it, so callers must write the throw themselves.
 */
export function loggedFailure(error: Error, detail: OnlineErrorDetail): OnlineError {
  pushDebugEvent({ level: 'error', operation: detail.operation ?? '', message: error.message, detail });
  return enrichError(error, detail);
}

function getOperationPlayerId(operation: RoomOperation): string {
  if (operation === 'watchRoom') return getOrCreateSpectatorId();
  const takesSeat = operation === 'createRoom' || operation === 'joinRoom';
  // Creating or joining skips the shortcut and goes through getOrCreatePlayerId, which replaces a
  // spectator's id. Other operations send the id in the page's state as it stands.
  return (!takesSeat && uiState.playerId) || getOrCreatePlayerId();
}

async function post(endpoint: string, envelope: OnlineRequestEnvelope, signal: AbortSignal) {
  const response = await fetch(endpoint, {
    ...jsonPost(envelope, cardHeaders(loginCard().getServerIdentity?.())),
    signal,
  });
  const reply = await readJsonRecord(response);
  // A body that the time-out has cut off is no empty answer.
  if (signal.aborted) throw signal.reason;
  return { status: response.status, ok: response.ok, reply };
}

/** A server that lets an AI tell the turn says what it asked and what it heard. */
function* serverAiEvents(
  { operation, roomId }: OnlineRequestEnvelope,
  debug: Reply,
): Generator<Omit<OnlineDebugEvent, 'operation'>> {
  const ai = recordOf(debug.lastAiDebug);
  const { aiRequestPreview, responseTextPreview, source, model, durationMs } = ai;
  // The request and the answer are judged apart, so one reply can yield two events, such as the
  // question and then a time-out. A missing record reads as empty and yields none of the AI
  // events.
  if (aiRequestPreview) yield { level: 'ai', message: 'AI 请求内容', detail: aiRequestPreview };
  else if (operation === 'lockTurn' && debug.triggeredResolve === false) {
    // The round after the call is preferred, and the one before it serves only when that is null
    // or undefined; a round of 0 would be kept.
    const round = debug.roundAfter ?? debug.roundBefore;
    const detail = { roomId: debug.roomId || roomId, round, locks: debug.locks };
    yield { level: 'info', message: '未发送 AI 请求：双方尚未都锁定行动', detail };
  }
  if (responseTextPreview)
    yield { level: 'ai', message: 'AI 返回内容', detail: { source, model, durationMs, responseTextPreview } };
  else if (ai.timedOut || ai.fallback)
    yield { level: 'warn', message: `AI ${ai.timedOut ? '超时' : '失败'}，已使用本地处理`, detail: ai };
}

// Watches over one request. A reply may take long as long as it keeps coming: what ends it early is silence, or the
// caller, who no longer needs it.
import type { AiFailureDetails } from '../../../game/ai/replies/error.ts';
import { AI_STREAM_IDLE_TIMEOUT_MS, AI_STREAM_TOTAL_TIMEOUT_MS } from '../limits.ts';
import type { SendRequest } from './provider.ts';

type TimeoutKind = NonNullable<AiFailureDetails['timeoutKind']>;
type StreamActivity = NonNullable<AiFailureDetails['streamActivity']>;

/**
 * One monitor serves one request. Its timers start right here, before anything is sent, and an
 * abort cannot be taken back. Whoever creates it must call dispose at the end, or the timers run
 * on.
 */
export function createAiIdleTimeoutFetch(
  baseFetch: SendRequest,
  limits: { idleTimeoutMs?: number; totalTimeoutMs?: number; firstTimeoutMs?: number } = {},
  callerLeft?: AbortSignal,
) {
  // Zero or nothing means the default, and less than a second is raised to 1000. The two limits
  // below are never shorter than this one: an idle limit of 30000 lifts a first limit of 10000 to
  // 30000.
  const idleTimeoutMs = Math.max(1000, limits.idleTimeoutMs || AI_STREAM_IDLE_TIMEOUT_MS);
  const firstTimeoutMs = Math.max(idleTimeoutMs, limits.firstTimeoutMs ?? 0);
  const totalTimeoutMs = Math.max(idleTimeoutMs, limits.totalTimeoutMs || AI_STREAM_TOTAL_TIMEOUT_MS);
  const controller = new AbortController();
  const { signal } = controller;
  let timeoutKind: TimeoutKind = '';
  let activity: StreamActivity = 'request-start';
  // Until the headers are there the first limit applies, afterwards the idle limit.
  const getIdleLimitMs = (): number => (activity === 'request-start' ? firstTimeoutMs : idleTimeoutMs);
  let idleTimer = setTimeout(() => abort('idle'), getIdleLimitMs());
  const totalTimer = setTimeout(() => abort('total'), totalTimeoutMs);
  callerLeft?.addEventListener('abort', () => abort('consumer-cancelled'));

  function abort(kind: TimeoutKind): void {
    // The first reason stays. When an idle timeout makes the reader cancel in turn, the kind is
    // still "idle".
    timeoutKind ||= kind;
    controller.abort();
  }

  function touch(latest: StreamActivity): void {
    // Set before the timer is renewed, because getIdleLimitMs chooses the limit by it.
    activity = latest;
    clearTimeout(idleTimer);
    idleTimer = setTimeout(() => abort('idle'), getIdleLimitMs());
  }

  function watch(body: ReadableStream<Uint8Array>): ReadableStream<Uint8Array> {
    const reader = body.getReader();
    return new ReadableStream({
      async pull(onward) {
        const { done, value } = await reader.read();
        // A read may still succeed after the abort. Without this check its chunk would be passed
        // on and the idle timer started anew.
        if (signal.aborted) throw signal.reason;
        if (done) {
          activity = 'stream-complete';
          return onward.close();
        }
        touch('stream-chunk');
        onward.enqueue(value);
      },
      cancel: () => abort('consumer-cancelled'),
    });
  }

  const fetchImpl: SendRequest = async (url, request) => {
    // The silence is counted from the sending, not from the creation of the monitor.
    touch('request-start');
    // Before it is sent, a request waits for the device's proof, which heeds no signal.
    const aborted = new Promise<never>((_, reject) =>
      signal.addEventListener('abort', () => reject(signal.reason)),
    );
    // The race ends the wait on an abort even if baseFetch does not react to the signal.
    const response = await Promise.race([baseFetch(url, { ...request, signal }), aborted]);
    touch('response-headers');
    const { body, status, statusText, headers } = response;
    // The body can only be watched by building a new Response around it, which keeps status and
    // headers but not the url. A response without a body is returned as it came.
    return body ? new Response(watch(body), { status, statusText, headers }) : response;
  };

  return {
    fetchImpl,
    dispose(): void {
      clearTimeout(idleTimer);
      clearTimeout(totalTimer);
    },
    getTimeoutKind: (): TimeoutKind => timeoutKind,
    getStreamActivity: (): StreamActivity => activity,
    /** How long it may be silent now. */
    getIdleLimitMs,
    idleTimeoutMs,
    totalTimeoutMs,
  };
}

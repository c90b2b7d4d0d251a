// The bounded queue through which every runtime document is requested: few at a time, each attempt limited in
// time, one more attempt for a trouble that may pass.
import { APP_BUILD_VERSION } from '../../../game/base/build.ts';
import { isRecord, type JsonRecord } from '../../../game/base/json.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { withinTime } from '../../platform/http.ts';
import { pause } from '../../platform/pause.ts';

export const RUNTIME_LOAD_CONCURRENCY = 6;
export const RUNTIME_LOAD_MAX_PENDING = 192;
export const RUNTIME_LOAD_TIMEOUT_MS = 15_000;
export const RUNTIME_LOAD_RETRIES = 1;

interface LoadFailure {
  status?: number;
  noRetry?: boolean;
  cause?: unknown;
}

/** A load that failed; `status` is the reply's, or 408 when its time was over. */
export class RuntimeLoadError extends Error {
  readonly status: number;
  readonly noRetry: boolean;
  constructor(message: string, { status = 0, noRetry = false, cause }: LoadFailure = {}) {
    super(message, { cause });
    this.status = status;
    this.noRetry = noRetry;
  }
}

export interface RuntimeRequest extends RequestInit {
  /** Extra attempts. */
  retries?: number;
  /** For each attempt, body included. */
  timeoutMs?: number;
}

const runtimeLoadPending: (() => Promise<void>)[] = [];
let runtimeLoadActive = 0;

export function enqueueRuntimeLoad<Result>(
  operation: () => Promise<Result>,
  label = 'runtime-data',
): Promise<Result> {
  if (runtimeLoadPending.length >= RUNTIME_LOAD_MAX_PENDING)
    return Promise.reject(new RuntimeLoadError(`运行时资源队列已满：${label}`));
  return new Promise((resolve, reject) => {
    runtimeLoadPending.push(() => Promise.resolve().then(operation).then(resolve, reject));
    pumpRuntimeLoadQueue();
  });
}

export function pumpRuntimeLoadQueue(): void {
  while (runtimeLoadActive < RUNTIME_LOAD_CONCURRENCY) {
    const next = runtimeLoadPending.shift();
    if (!next) return;
    runtimeLoadActive += 1;
    void next().finally(() => {
      runtimeLoadActive -= 1;
      pumpRuntimeLoadQueue();
    });
  }
}

/** Where a shipped file stands; with its build, a new one never reads an older cached copy. */
export function documentAddress(path: string): string {
  return `./${path}?v=${APP_BUILD_VERSION}`;
}

/** A shipped document by its path. Its shape is proved by the data's tests, not again at every start. */
export async function fetchRuntimeRecord<Document extends object = JsonRecord>(
  path: string,
  options?: RuntimeRequest,
): Promise<Document> {
  const document = await fetchRuntimeJson(documentAddress(path), options);
  if (!isRecord(document)) throw new Error(`${path} must be a JSON record.`);
  return document as Document;
}

/** The document as parsed; what it holds is for its reader to check. */
export function fetchRuntimeJson(url: string, options: RuntimeRequest = {}): Promise<unknown> {
  const { retries = RUNTIME_LOAD_RETRIES, timeoutMs = RUNTIME_LOAD_TIMEOUT_MS, ...request } = options;
  return enqueueRuntimeLoad(async () => {
    for (let attempt = 0; attempt <= retries; attempt += 1) {
      try {
        return await requestJson(url, request, timeoutMs);
      } catch (error) {
        if (attempt === retries || !canRetryRuntimeLoad(error)) throw error;
        await waitForRuntimeLoadRetry(attempt);
      }
    }
    throw new RuntimeLoadError(`运行时资源加载失败：${url}`);
  }, url);
}

/** Retries what may pass by itself: no reply, an unreadable body, a busy or broken server. */
export function canRetryRuntimeLoad(error: unknown): boolean {
  const { status, noRetry } = error instanceof RuntimeLoadError ? error : { status: 0, noRetry: false };
  return !noRetry && (status === 0 || status === 408 || status === 429 || status >= 500);
}

export function waitForRuntimeLoadRetry(attempt: number): Promise<void> {
  const milliseconds = 250 * (attempt + 1) + Math.floor(Math.random() * 150);
  return pause(milliseconds);
}

function requestJson(url: string, request: RequestInit, timeoutMs: number): Promise<unknown> {
  return withinTime(timeoutMs, async (signal) => {
    try {
      const reply = await fetch(url, { ...request, signal });
      if (!reply.ok) throw new RuntimeLoadError(`${url} ${reply.status}`, { status: reply.status });
      return await reply.json();
    } catch (error) {
      if (signal.aborted)
        throw new RuntimeLoadError(`运行时资源加载超时：${url}`, { status: 408, noRetry: true });
      if (error instanceof RuntimeLoadError) throw error;
      // No reply, or one that is no JSON: the browser's own words are not for players.
      throw new RuntimeLoadError(`运行时资源加载失败：${url}`, { cause: error });
    }
  });
}

export const VeskRuntimeLoadQueue = Object.freeze({
  concurrency: RUNTIME_LOAD_CONCURRENCY,
  maxPending: RUNTIME_LOAD_MAX_PENDING,
  snapshot: () => ({
    active: runtimeLoadActive,
    pending: runtimeLoadPending.length,
    concurrency: RUNTIME_LOAD_CONCURRENCY,
    maxPending: RUNTIME_LOAD_MAX_PENDING,
  }),
});
publish('VeskRuntimeLoadQueue', VeskRuntimeLoadQueue);

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskRuntimeLoadQueue: typeof VeskRuntimeLoadQueue;
  }
}

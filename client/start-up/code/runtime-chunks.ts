// How the runtime chunks are loaded. Two loaders use them: the entry's and the full application's.
import { RUNTIME_CHUNKS, type RuntimeChunk } from './fixed-files.ts';
import { noteLostFile } from './site-files.ts';

/** They declare what the bootstrap chunk binds. */
export const DEPENDENCY_CHUNKS = RUNTIME_CHUNKS.slice(0, -1);
export const BOOTSTRAP_CHUNKS = RUNTIME_CHUNKS.slice(-1);

/** What the runtime initializer answers. */
export type RuntimeInitResult =
  { ok: true; reason: 'runtime ready' } | { skipped: true; reason: 'runtime already imported' };

export interface ChunkLoaderSettings {
  timeoutMs: number;
  /** Opens the messages about a chunk: "核心资源" or "运行时资源". */
  resourceName: string;
  addressOf: (chunk: RuntimeChunk) => string;
}

/** Answers a loader for single chunks; it resolves to true when the chunk had already run. */
export function createChunkLoader({ timeoutMs, resourceName, addressOf }: ChunkLoaderSettings) {
  return (chunk: RuntimeChunk): Promise<boolean> => {
    const selector = `script[data-vesk-runtime-chunk="${chunk.id}"]`;
    const known = document.head.querySelector<HTMLScriptElement>(selector);
    if (known?.dataset.loaded === 'true') return Promise.resolve(true);
    // An element that is neither loaded nor gone is still loading, and is waited for.
    const script = known ?? document.createElement('script');

    return new Promise((resolve, reject) => {
      const fail = (trouble: '超时' | '失败'): void => {
        clearTimeout(timer);
        script.dataset.loading = 'false';
        script.remove(); // the next attempt inserts a fresh one
        reject(new Error(`${resourceName}加载${trouble}：${chunk.id}。请检查网络后重试。`));
      };
      const timer = setTimeout(() => fail('超时'), timeoutMs);
      script.addEventListener(
        'error',
        () => {
          noteLostFile(script.src);
          fail('失败');
        },
        { once: true },
      );
      script.addEventListener(
        'load',
        () => {
          clearTimeout(timer);
          script.dataset.loading = 'false';
          script.dataset.loaded = 'true';
          resolve(false);
        },
        { once: true },
      );
      if (known) return;
      script.type = 'module';
      script.async = false; // scripts inserted one after another run in that order
      script.src = addressOf(chunk);
      script.dataset.veskRuntimeChunk = chunk.id;
      script.dataset.loading = 'true';
      document.head.append(script);
    });
  };
}

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    /** A loader has started the runtime chunks; false again when that start failed. */
    __VESK_SITE_RUNTIME_BOOTSTRAP_STARTED__: boolean;
    __VESK_RUN_RUNTIME_INIT__: () => Promise<RuntimeInitResult>;
  }
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-runtime-bootstrap-start': { buildVersion: string; reason: string };
    /** Some step of the start-up failed; a new request starts it again. */
    'vesk-runtime-bootstrap-error': { buildVersion?: string; reason: string; error: string };
  }
}

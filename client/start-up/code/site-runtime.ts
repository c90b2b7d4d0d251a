// The full application's own way to the runtime, for when nobody has started it yet: all chunks at once, run
// in their order. After a failed initialization it finds the chunks in place and only initializes again.
import { ENTRY_BUILD_VERSION } from '../../../game/base/build.ts';
import { messageOf } from '../../../game/base/errors.ts';
import { lookUp, publish } from '../../../game/registry/namespaces.ts';
import { announce } from '../../platform/page-events.ts';
import { once } from '../once.ts';
import type { RuntimeChunk } from './fixed-files.ts';
import { BOOTSTRAP_CHUNKS, createChunkLoader, DEPENDENCY_CHUNKS } from './runtime-chunks.ts';
import { siteFileAddress } from './site-files.ts';

export interface LoadedChunk {
  /** The chunk had already run. */
  skipped: boolean;
  id: string;
  path: string;
}

export type RuntimeStart =
  | { skipped: true; reason: 'runtime bootstrap already started' }
  | { skipped: false; entry: 'runtime-chunks'; version: string; loaded: LoadedChunk[] };

export interface SiteRuntime {
  startRuntimeBootstrap(): Promise<RuntimeStart>;
  /** The same start, announced to the page and shared by all who ask. */
  requestRuntimeBootstrap(options?: { reason?: string }): Promise<RuntimeStart>;
}

const loadChunk = createChunkLoader({
  timeoutMs: 30_000,
  resourceName: '运行时资源',
  addressOf: ({ id, path }) => siteFileAddress(path, { runtime: id }),
});

async function loadAll(chunks: readonly RuntimeChunk[]): Promise<LoadedChunk[]> {
  return Promise.all(chunks.map(async (chunk) => ({ skipped: await loadChunk(chunk), ...chunk })));
}

/** `afterStart` is called each time the runtime was started here. */
export function createSiteRuntime(afterStart: () => void): SiteRuntime {
  async function startRuntimeBootstrap(): Promise<RuntimeStart> {
    if (lookUp('__VESK_SITE_RUNTIME_BOOTSTRAP_STARTED__'))
      return { skipped: true, reason: 'runtime bootstrap already started' };
    publish('__VESK_SITE_RUNTIME_BOOTSTRAP_STARTED__', true);
    try {
      const loaded = [...(await loadAll(DEPENDENCY_CHUNKS)), ...(await loadAll(BOOTSTRAP_CHUNKS))];
      const initialize = lookUp('__VESK_RUN_RUNTIME_INIT__');
      if (!initialize) throw new Error('运行时初始化器未注册。');
      await initialize();
      afterStart();
      return { skipped: false, entry: 'runtime-chunks', version: ENTRY_BUILD_VERSION, loaded };
    } catch (error) {
      publish('__VESK_SITE_RUNTIME_BOOTSTRAP_STARTED__', false);
      throw error;
    }
  }

  let reason = 'entry';
  const announcedStart = once(async () => {
    const about = { buildVersion: ENTRY_BUILD_VERSION, reason };
    announce('vesk-runtime-bootstrap-start', about);
    try {
      const result = await startRuntimeBootstrap();
      announce('vesk-runtime-bootstrap-loaded', { ...about, result });
      return result;
    } catch (error) {
      announce('vesk-runtime-bootstrap-error', { ...about, error: messageOf(error) });
      throw error;
    }
  });

  return {
    startRuntimeBootstrap,
    requestRuntimeBootstrap(options = {}) {
      reason = options.reason || 'entry';
      return announcedStart();
    },
  };
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-runtime-bootstrap-loaded': { buildVersion: string; reason: string; result: RuntimeStart };
  }
}

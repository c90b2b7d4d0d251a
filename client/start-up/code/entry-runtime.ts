// The entry's way to the runtime: the chunks one after another, each after the one before it has run, then the
// initializer that the last of them registered.
import { ENTRY_BUILD_VERSION } from '../../../game/base/build.ts';
import { messageOf } from '../../../game/base/errors.ts';
import { lookUp, publish } from '../../../game/registry/namespaces.ts';
import { tellArrived, tellMissing } from '../../page/missing-notice.ts';
import { announce } from '../../platform/page-events.ts';
import { once } from '../once.ts';
import {
  APPLICATION_MODULE,
  CRITICAL_MODULES,
  FIGHT_MODULE,
  RUNTIME_CHUNKS,
  type RuntimeChunk,
} from './fixed-files.ts';
import { insist } from './insist.ts';
import { createChunkLoader } from './runtime-chunks.ts';
import { fetchCode, runCode, siteFileAddress, siteModules } from './site-files.ts';

const addressOf = ({ id, path }: RuntimeChunk): string => siteFileAddress(path, { runtime: id });

const loadChunk = createChunkLoader({ timeoutMs: 90_000, resourceName: '核心资源', addressOf });

/** Resolves to the chunk's id once it has run. */
export async function loadRuntimeChunk(chunk: RuntimeChunk): Promise<string> {
  await loadChunk(chunk);
  return chunk.id;
}

export const loadRuntimeChunks = once(async () => {
  if (lookUp('__VESK_SITE_RUNTIME_BOOTSTRAP_STARTED__'))
    return (
      lookUp('__VESK_RUN_RUNTIME_INIT__')?.() ??
      ({ skipped: true, reason: 'runtime bootstrap already started' } as const)
    );
  publish('__VESK_SITE_RUNTIME_BOOTSTRAP_STARTED__', true);
  try {
    for (const chunk of RUNTIME_CHUNKS) await loadRuntimeChunk(chunk);
    const initialize = lookUp('__VESK_RUN_RUNTIME_INIT__');
    if (!initialize) throw new Error('核心运行时初始化器未注册。');
    return await initialize();
  } catch (error) {
    publish('__VESK_SITE_RUNTIME_BOOTSTRAP_STARTED__', false);
    announceFailedStart(error);
    throw error;
  }
});

/** Fetches, without running it, all code between the login gate and the first wheel. */
export function fetchRuntime(): Promise<void> {
  return fetchCode('runtime', [
    ...[...CRITICAL_MODULES, FIGHT_MODULE].map((name) => siteFileAddress(name)),
    ...RUNTIME_CHUNKS.map(addressOf),
  ]);
}

export const fetchApplication = (): Promise<void> =>
  fetchCode('application', [siteFileAddress(APPLICATION_MODULE)]);

/**
 * Everything beyond the wheel page; it initializes itself before the load completes. The player is already playing, so
 * a network that fails is waited for however long it takes.
 */
export const loadFullApplication = once(async () => {
  try {
    const application = await insist(
      async () => {
        await fetchApplication();
        await runCode('application');
        return siteModules.load<object>(APPLICATION_MODULE);
      },
      { onLoss: () => tellMissing('pages') },
    );
    tellArrived('pages');
    const ready = Object.freeze({ buildVersion: ENTRY_BUILD_VERSION, application });
    publish('__VESK_APPLICATION_READY__', ready);
    window.dispatchEvent(new CustomEvent('vesk-application-ready', { detail: ready }));
    return application;
  } catch (error) {
    announceFailedStart(error);
    throw error;
  }
});

function announceFailedStart(error: unknown): void {
  announce('vesk-runtime-bootstrap-error', {
    buildVersion: ENTRY_BUILD_VERSION,
    reason: 'full-application-import',
    error: messageOf(error, '完整网站模块加载失败'),
  });
}

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    __VESK_APPLICATION_READY__: { readonly buildVersion: string; readonly application: object };
    /** The runtime initialization calls it once the wheel page works. */
    __VESK_LOAD_OPTIONAL_MODULES__: () => Promise<object>;
  }
}

// What the last runtime chunk does when it runs: offers the runtime initializer and starts it.
import { describeError } from '../../../game/base/errors.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { warn } from '../../platform/console.ts';
import { announce } from '../../platform/page-events.ts';
import type { RuntimeInitResult } from '../code/runtime-chunks.ts';
import { once } from '../once.ts';

export interface RuntimeBootstrap {
  /** Whether the runtime core had already run in this page before. */
  wasBooted: boolean;
  registerSiteModuleBoundaries(): void;
  init(): Promise<void>;
}

export function startRuntime({ wasBooted, registerSiteModuleBoundaries, init }: RuntimeBootstrap): void {
  const initialize = once(async (): Promise<RuntimeInitResult> => {
    if (wasBooted) return { skipped: true, reason: 'runtime already imported' };
    try {
      registerSiteModuleBoundaries();
      await init();
      return { ok: true, reason: 'runtime ready' };
    } catch (error) {
      publish('__VESK_SITE_RUNTIME_BOOTSTRAP_STARTED__', false);
      announce('vesk-runtime-bootstrap-error', {
        reason: 'runtime-initialization',
        error: describeError(error, '运行时初始化失败'),
      });
      throw error;
    }
  });
  publish('__VESK_RUN_RUNTIME_INIT__', initialize);
  if (wasBooted) warn('Vesk runtime bootstrap skipped because the app runtime was already imported.');
  else initialize().catch(() => {}); // told by the event, and to whoever waits for the result
}

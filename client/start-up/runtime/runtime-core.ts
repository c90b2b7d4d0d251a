// What the first runtime chunk sets up when it runs. The runtime starts once in a page, even if its chunks
// were to run again.
import { lookUp, publish } from '../../../game/registry/namespaces.ts';
import { takeOverUpdateNotice } from '../update-notice/runtime-half.ts';

/** Whether an earlier run of the runtime core had already booted this page. */
export let VESK_LEGACY_APP_ALREADY_BOOTED = false;

export function runRuntimeCore(): void {
  VESK_LEGACY_APP_ALREADY_BOOTED = lookUp('__VESK_LEGACY_APP_BOOTED__') === true;
  publish('__VESK_LEGACY_APP_BOOTED__', true);
  takeOverUpdateNotice();
}

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    __VESK_LEGACY_APP_BOOTED__: boolean;
  }
}

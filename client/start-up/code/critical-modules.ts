// The modules that the runtime chunks expect to find before they run.
import { once } from '../once.ts';
import { CRITICAL_MODULES, FIGHT_MODULE } from './fixed-files.ts';
import { siteModules } from './site-files.ts';

export const loadCriticalModules = once(async () => {
  const modules = await Promise.all(CRITICAL_MODULES.map((name) => siteModules.load<object>(name)));
  return [...modules, await siteModules.load<object>(FIGHT_MODULE)];
});

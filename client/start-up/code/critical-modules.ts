// The modules that the runtime chunks expect to find before they run.
import { once } from '../once.ts';
import { siteModules } from './site-files.ts';

export const CRITICAL_MODULES = [
  'modules/tools',
  'modules/ui',
  'modules/character',
  'modules/life-wheel',
  'modules/api',
] as const;
/** Loads the duel modules in an order of its own, and finds the others in place. */
export const FIGHT_MODULE = 'modules/fight';

export const loadCriticalModules = once(async () => {
  const modules = await Promise.all(CRITICAL_MODULES.map((name) => siteModules.load<object>(name)));
  return [...modules, await siteModules.load<object>(FIGHT_MODULE)];
});

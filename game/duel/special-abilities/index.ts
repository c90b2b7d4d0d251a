// The interpreter of special abilities, published for the moments of the duel that ask it.
import { publish } from '../../registry/namespaces.ts';
import { validateSpecialAbilityData } from './document.ts';
import { runBattleSpecialEntry, SPECIAL_ABILITY_RUNTIME_VERSION } from './runtime.ts';

export const battleSpecialRuntime = Object.freeze({
  runBattleSpecialEntry,
  validateSpecialAbilityData,
  SPECIAL_ABILITY_RUNTIME_VERSION,
});

publish('VeskBattleSpecialRuntime', battleSpecialRuntime);

declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskBattleSpecialRuntime: typeof battleSpecialRuntime;
  }
}

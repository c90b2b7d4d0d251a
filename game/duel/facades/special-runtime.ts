// The interpreter of special abilities, published for the moments of the duel that ask it.
import { validateSpecialAbilityData } from '../special-abilities/document.ts';
import { runBattleSpecialEntry, SPECIAL_ABILITY_RUNTIME_VERSION } from '../special-abilities/runtime.ts';

export const battleSpecialRuntime = Object.freeze({
  runBattleSpecialEntry,
  validateSpecialAbilityData,
  SPECIAL_ABILITY_RUNTIME_VERSION,
});

declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskBattleSpecialRuntime: typeof battleSpecialRuntime;
  }
}

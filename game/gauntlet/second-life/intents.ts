// In his second life the boss announces each attack, and one card of the player's hand answers it.
import { deepFreeze } from '../../base/json.ts';
import type { DuelBattle, KarveltSecondLifeIntent } from '../../duel/types.ts';
import type { GauntletBattle } from '../challenge.ts';

export interface KarveltIntentConfig extends Omit<KarveltSecondLifeIntent, 'turn' | 'actionId'> {
  /** What is left of the attack when it is answered. */
  damageScaleOnCounter?: number;
  /** By this share the boss's defence is lowered in that turn. */
  defenseReductionOnCounter?: number;
  /** At 0 the attack also loses its damage and its instant kill. */
  forcedHitRateOnCounter?: number;
}

export interface KarveltCounterHint {
  /** The `key` of the intent. */
  karveltCounterFor: string;
  /** It follows the card's own summary. */
  effectSummary: string;
}

/** By the id of the boss's action. */
export const KARVELT_SECOND_LIFE_INTENT_CONFIG: Readonly<Record<string, KarveltIntentConfig>> = deepFreeze({
  karvelt_second_life_dismantle: {
    key: 'dismantle',
    label: '解',
    notice: '[ 解 ]的咒词响起，这是针对物理的斩击？',
    counterId: 'karvelt_counter_cursed_energy_guard',
    counterLabel: '咒力防御',
    damageScaleOnCounter: 0.2,
    defenseReductionOnCounter: 0.1,
  },
  karvelt_second_life_cleave: {
    key: 'cleave',
    label: '捌',
    notice: '[ 捌 ]的咒词响起，这是针对咒力的斩击？',
    counterId: 'defensive_frame',
    counterLabel: '防御构筑',
    damageScaleOnCounter: 0.3,
    defenseReductionOnCounter: 0.2,
  },
  karvelt_second_life_furnace: {
    key: 'furnace',
    label: '灶·开',
    notice: '[灶·开]的咒词响起，这是针对单体的火炎地狱？',
    counterId: 'karvelt_counter_fly_head_interference',
    counterLabel: '蝇头干扰',
    forcedHitRateOnCounter: 0.1,
  },
  karvelt_bound_world_slash: {
    key: 'bound_world_slash',
    label: '束缚世界斩',
    notice: '[龙鳞，反反，成双之流星。]这是什么？',
    counterId: 'avoid_edge',
    counterLabel: '避其锋芒',
    forcedHitRateOnCounter: 0,
  },
});

/** By the id of the counter card's action. */
export const KARVELT_SECOND_LIFE_COUNTER_HINTS: Readonly<Record<string, KarveltCounterHint>> = deepFreeze({
  karvelt_counter_cursed_energy_guard: {
    karveltCounterFor: 'dismantle',
    effectSummary: '本回合打出时，可使摩沃恩本次「解」伤害减少 80%。',
  },
  defensive_frame: {
    karveltCounterFor: 'cleave',
    effectSummary: '本回合打出时，可使摩沃恩本次「捌」伤害减少 70%。',
  },
  karvelt_counter_fly_head_interference: {
    karveltCounterFor: 'furnace',
    effectSummary: '本回合打出时，摩沃恩本次攻击命中率降为 10%。',
  },
  avoid_edge: {
    karveltCounterFor: 'bound_world_slash',
    effectSummary: '本回合打出时，摩沃恩本次束缚世界斩无法命中。',
  },
});

export function isKarveltSecondLifeBattle(battle: DuelBattle): battle is GauntletBattle {
  return battle.karveltGauntlet?.bossLife === 2;
}

/** By the counter's action id or by its card id. */
export function findKarveltSecondLifeIntentConfigByCounterId(id: string): KarveltIntentConfig | undefined {
  const actionId = id.replace(/^card_/, '');
  return Object.values(KARVELT_SECOND_LIFE_INTENT_CONFIG).find(({ counterId }) => counterId === actionId);
}

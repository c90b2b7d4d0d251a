// Battle cards that do nothing, until a test says what.

import { deepFreeze } from '../../../../game/base/json.ts';
import type {
  BattleCard,
  BattleCardOperation,
  BattleCardsDocument,
} from '../../../../game/duel/battle-cards/types.ts';
import type { CardEffect, DirectBattleCard, DuelAction, FeatureCard } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';

/**
 * The changes replace whole fields: a new cost drops the default of 10 energy instead of merging
 * with it. The card is frozen to its depths, so a test that needs another card has to build one.
 */
export function battleCard(effect: CardEffect = {}, changes: Partial<DuelAction> = {}): DirectBattleCard {
  return deepFreeze({
    id: 'card_test',
    name: '试',
    type: 'attack',
    cost: { ce: 10 },
    contexts: ['normal'],
    scaling: { source: '攻击' } as BattleCard['scaling'],
    effect,
    ...changes,
  });
}

/** As the document writes them: what an operation does not use is null. */
export function operations(...written: Partial<BattleCardOperation>[]): CardEffect {
  const unused = { delta: null, value: null, ratio: null, duration: null, rangeAdjustmentDamageScale: null };
  return { effects: written.map((operation) => ({ ...unused, ...operation }) as BattleCardOperation) };
}

/**
 * The changes come last, so a test names only what matters to it. Entry damage stays enabled
 * unless they say otherwise.
 */
export function summoning(changes: Partial<BattleCard['summon']> = {}): Pick<BattleCard, 'summon'> {
  const nothing = { name: null, uniqueKey: null, lane: null, unit: null, guard: null, maintenance: null };
  return { summon: { unitId: 'unit_test', entryDamageDisabled: false, ...nothing, ...changes } };
}

/**
 * Replaces the whole document in the shared state, so cards from an earlier call are gone, and
 * these stay until something else is stocked.
 */
export function stockCards(...cards: FeatureCard[]): void {
  state.battleCards = deepFreeze({ cards }) as BattleCardsDocument;
}

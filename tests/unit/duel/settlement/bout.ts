// Two plain fighters, and cards that deal exactly what they print, so that every change of a number has one cause.
import { deepFreeze } from '../../../../game/base/json.ts';
import { toSelectedHandEntry } from '../../../../game/duel/hand/play/picks.ts';
import { primeDuelLockedDefenseActions } from '../../../../game/duel/settlement/priming.ts';
import { applyDuelActionEffect } from '../../../../game/duel/settlement/settle.ts';
import { getDuelSideResources } from '../../../../game/duel/sides.ts';
import type {
  CardEffect,
  DuelActionResult,
  DuelBattle,
  DuelEffects,
  DuelSide,
  PlayedCard,
} from '../../../../game/duel/types.ts';
import { newBattle } from '../battle.ts';
import { shippedCard } from '../shipped.ts';

export const HIT = () => 0;
export const MISS = () => 0.9999;

/** No tactic is neutral. This one raises every price by 12%, and leaves alone the blow of a counter. */
export function bout(changes: Partial<DuelBattle> = {}) {
  const battle = newBattle({
    selectedTactic: 'technique',
    opponentTactic: 'technique',
    rng: HIT,
    ...changes,
  });
  const { p1: left, p2: right } = battle.resourceState;
  for (const fighter of [left, right]) Object.assign(fighter, { hp: 500, maxHp: 500 });
  return { battle, left, right };
}

/** A battle card whose numbers no rank changes, and of which no body takes anything. */
export function card(
  effect: CardEffect,
  effects: DuelEffects = {},
  changes: Partial<PlayedCard> = {},
): PlayedCard {
  const { scaling, accuracy } = shippedCard('card_divergent_fist_delay');
  const neutral = Object.entries(scaling).map(([name, value]) => {
    if (/PerRank|bodyResistance/.test(name)) return [name, 0];
    return [name, /Multiplier/.test(name) ? 1 : value];
  });
  return deepFreeze({
    id: 'card_test',
    name: '试',
    type: 'attack',
    cost: { ce: 0 },
    contexts: ['normal'],
    tags: ['counter'],
    scaling: { ...Object.fromEntries(neutral), highCeThreshold: 2 },
    accuracy,
    effect: { ...effect, special: { ...effect.special, effects } },
    ...changes,
  });
}

export function tryCard(battle: DuelBattle, action: PlayedCard, side: DuelSide = 'left') {
  const { actor, opponent } = getDuelSideResources(battle, side);
  return applyDuelActionEffect(action, actor, opponent, battle);
}

export function play(battle: DuelBattle, action: PlayedCard, side: DuelSide = 'left'): DuelActionResult {
  const outcome = tryCard(battle, action, side);
  if (outcome.blocked) throw new Error(`${action.id} was refused: ${outcome.reason}`);
  return outcome;
}

export function lock(battle: DuelBattle, side: DuelSide, ...cards: PlayedCard[]) {
  const { actor, opponent } = getDuelSideResources(battle, side);
  const entries = cards.map((picked) => toSelectedHandEntry(picked, actor, battle));
  return primeDuelLockedDefenseActions(entries, actor, opponent, battle);
}

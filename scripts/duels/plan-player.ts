// Somebody who knows what his fighter plays for: he plays the card that is to win, and until it comes those that bring it.
import { distinct } from '../../game/base/lists.ts';
import { getActionLabel } from '../../game/duel/actions/words.ts';
import { listCardsOnOffer } from '../../game/duel/battle/availability.ts';
import { findCustomAtomicState } from '../../game/duel/field/atomic-state.ts';
import { calculateActionNumericPreview } from '../../game/duel/gates/holder-numbers.ts';
import { getActionId, getDuelActionEntry } from '../../game/duel/hand-card.ts';
import { getDuelSideResources } from '../../game/duel/sides.ts';
import { getDuelActionTurnNumber } from '../../game/duel/turns.ts';
import type { DuelAction, DuelBattle, DuelResource, DuelSide } from '../../game/duel/types.ts';
import type { Move } from './replay.ts';

/** The most important card first: what is to win, and then what brings it nearer. */
export type Plan = readonly Step[];

/** A card by its name, always or on a condition. */
export type Step = string | readonly [card: string, when: Condition];
export type Condition = (sight: Sight) => boolean;

export interface Sight {
  turn: number;
  own: DuelResource;
  other: DuelResource;
  /** How much of it his side has, by the name that the page shows. */
  stock: (label: string) => number;
}

/** Always the strongest cards. */
export const NO_PLAN: Plan = [];

export function* playByPlan(battle: DuelBattle, side: DuelSide, plan: Plan): Generator<Move> {
  const { actor, opponent } = getDuelSideResources(battle, side);
  const sight: Sight = {
    turn: getDuelActionTurnNumber(battle),
    own: actor,
    other: opponent,
    stock: (label) => countStock(battle, side, label),
  };
  const planned = plan.filter((step) => typeof step === 'string' || step[1](sight)).map(nameOf);
  const offered = listCardsOnOffer(battle, side)
    .map((card) => ({ id: getActionId(card), action: getDuelActionEntry(card) }))
    .map(({ id, action }) => ({
      id,
      name: getActionLabel(action),
      strength: strengthOf(action, actor, battle),
    }))
    .sort((one, other) => other.strength - one.strength);
  const others = offered.filter(
    ({ name, strength }) => strength > 0 && !plan.some((step) => nameOf(step) === name),
  );
  const wanted = [...planned.flatMap((name) => offered.filter((card) => card.name === name)), ...others];

  for (const { id } of distinct([...wanted, ...offered]).toReversed())
    if (battle.handState[side].pendingDiscardCount) yield { kind: 'discard', actionId: id, side };
  for (const { id } of wanted) {
    yield { kind: 'select', actionId: id, side };
    if (battle.maximumPomberlySelection?.side === side) yield { kind: 'confirmCurses' };
  }
}

export const nameOf = (step: Step): string => (typeof step === 'string' ? step : step[0]);

/** The number on the card's face. */
function strengthOf(action: DuelAction, actor: DuelResource, battle: DuelBattle): number {
  return calculateActionNumericPreview(action, actor, battle).finalDamage;
}

/** Of a technique's own counter, or of one that only cards know. */
function countStock(battle: DuelBattle, side: DuelSide, label: string): number {
  const known = Object.values(battle.counterState?.sides[side] ?? {}).flatMap((family) =>
    Object.values(family),
  );
  const local = Object.values(findCustomAtomicState(battle)?.counters[side] ?? {});
  return [...known, ...local].find((counter) => counter.label === label)?.value ?? 0;
}

// Two fighters, and one card at a time taken through the families' lists as pool, gate and settlement walk them.
import { deepFreeze } from '../../../../game/base/json.ts';
import { prepareForPlay, showToHolder } from '../../../../game/duel/gates/patch-chain.ts';
import { createEmptyDuelActionContext } from '../../../../game/duel/resources/action-context.ts';
import { getDuelSideResources } from '../../../../game/duel/sides.ts';
import { getStock, type Stock, setStock } from '../../../../game/duel/stocks/stocks.ts';
import {
  askTechniqueGates,
  patchByTechniques,
  reserveDuelDefensePrimeSpecialResources,
  resolveTechniquesAfterDamage,
  settleDeferredGains,
  spendTechniqueStocks,
} from '../../../../game/duel/techniques/orders.ts';
import type { DuelBattle, DuelSide, PlayedCard } from '../../../../game/duel/types.ts';
import { newBattle, newFighter } from '../battle.ts';

/** Cards are frozen on their way in: no step may write into the one that it is given. */
export function sitDown(changes: Partial<DuelBattle> = {}, side: DuelSide = 'left') {
  const battle = newBattle(changes);
  const { actor, opponent } = getDuelSideResources(battle, side);
  // Freezing happens in place, so the caller's own literal is frozen too, and a step that writes
  // into it throws.
  const show = (card: PlayedCard) => showToHolder(deepFreeze(card), actor, opponent, battle);
  return {
    battle,
    actor,
    opponent,
    show,
    /** The side's plan for the turn. */
    pick(...cards: PlayedCard[]) {
      // Each call replaces the side's whole plan. The card's id also serves as its instance id, so
      // two cards with one id cannot be told apart here.
      battle.selectedHandActions[side] = cards.map((action) => ({
        id: action.id,
        actionId: action.id,
        cardInstanceId: action.id,
        label: action.id,
        action,
        apCost: 1,
        ceCost: 0,
        source: 'existing-action-pool',
        status: 'CANDIDATE',
        selectedRound: battle.round + 1,
        side,
      }));
    },
    stock: (stock: Stock) => getStock(battle, side, stock),
    fill: (stock: Stock, amount: number) => setStock(battle, side, stock, amount),
    // The card is shown before the gates see it, whereas reserve below takes it as given and
    // changes the stock.
    refusal: (card: PlayedCard) => askTechniqueGates('late', show(card), actor, battle).reason,
    reserve: (card: PlayedCard) => reserveDuelDefensePrimeSpecialResources(card, actor, battle),
    play(
      card: PlayedCard,
      { evaded = false, domainPressure }: { evaded?: boolean; domainPressure?: number } = {},
    ) {
      // No gate is asked, so a refused card can be played as well. The patch has to come before
      // the payment, because a card's strength counts the stock that it is about to spend.
      const prepared = prepareForPlay(deepFreeze(card), actor, battle);
      const action = patchByTechniques('play', prepared, actor, opponent, battle);
      const results = spendTechniqueStocks(action, actor, battle);
      // The deferred gains are written into results itself, which is why the return value is
      // dropped and the merged result below shows the final amounts. A miss skips this step and
      // leaves them pending.
      if (!evaded) settleDeferredGains(results, actor, battle);
      const actorContext = createEmptyDuelActionContext();
      // Without a given pressure there is no direct resolution at all, which is not the same as a
      // pressure of 0.
      const directResolution = domainPressure === undefined ? undefined : { domainPressure };
      const landed = { action, actor, opponent, battle, actorContext, directResolution };
      return { action, actorContext, ...results, ...resolveTechniquesAfterDamage(landed) };
    },
  };
}

/** The left fighter owns that technique. */
export function sitDownAsOwner(tag: string) {
  return sitDown({ left: newFighter('left', { specialHandTags: [tag] }) });
}

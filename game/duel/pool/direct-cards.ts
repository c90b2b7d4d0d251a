// The battle cards of a fighter's own families. Common cards reach a hand by other ways.
import { oncePerRecord } from '../../base/remember.ts';
import { getRawDuelSpecialCards, prepareDirectBattleCardHandAction } from '../actions/battle-cards.ts';
import { isCommonDuelBattleCardDefinition, isDirectBattleCardDefinition } from '../actions/kinds.ts';
import { getBattleCardCandidates } from '../battle-cards/ownership.ts';
import { getActorFeatureSnapshot } from '../fighters/snapshot.ts';
import type { ActorFeatureSnapshot, DuelAction, DuelBattle, DuelResource } from '../types.ts';

/** Heaviest first. The list is the caller's own, the actions are shared. */
export function buildDirectBattleCardActions(actor: DuelResource, battle: DuelBattle): DuelAction[] {
  const snapshot = getActorFeatureSnapshot(actor, battle);
  const { cards, heldBy } = shelfOf(getRawDuelSpecialCards());
  let held = heldBy.get(snapshot);
  if (!held) {
    held = getBattleCardCandidates({ cards }, actor.characterCardProfile, {
      context: 'normal',
      includeDomainContext: true,
      actorSnapshot: snapshot,
    });
    heldBy.set(snapshot, held);
  }
  return held.map(prepareDirectBattleCardHandAction);
}

/** A fighter who changes, or borrows a technique, has another snapshot. */
const shelfOf = oncePerRecord((cards: readonly DuelAction[]) => ({
  cards: cards.filter(
    (card) => isDirectBattleCardDefinition(card) && !isCommonDuelBattleCardDefinition(card),
  ),
  heldBy: new WeakMap<ActorFeatureSnapshot, readonly DuelAction[]>(),
}));

// Which cards are a fighter's own, and what stands between them and his hand when a duel begins.
import { oncePerRecord } from '../../game/base/remember.ts';
import { explainDuelCardIneligibility } from '../../game/duel/hand/rights/eligibility.ts';
import { buildDuelActionPool } from '../../game/duel/pool/pool.ts';
import type { DuelAction, DuelCharacterProfile } from '../../game/duel/types.ts';
import { startBattle } from './replay.ts';

export interface Holding {
  card: DuelAction;
  /** Of one of his families, and not common to all. */
  isOwn: boolean;
  /** Why he may never hold it, and why he cannot play it at first. Each may be empty. */
  denial: string;
  refusal: string;
}

/** His whole pool. */
export const listHoldings = oncePerRecord(({ id }: DuelCharacterProfile): Holding[] => {
  const battle = startBattle({ left: id, right: id, difficulty: 'normal', seed: 'holdings', startedAt: 0 });
  const { p1, p2 } = battle.resourceState;
  return buildDuelActionPool(p1, p2, battle).map((card) => ({
    card,
    isOwn: Boolean(card.sourceTechniqueFamily),
    denial: explainDuelCardIneligibility(card, p1, battle),
    refusal: card.unavailableReason,
  }));
});

export function listOwnCards(fighter: DuelCharacterProfile): DuelAction[] {
  return listHoldings(fighter).flatMap(({ card, isOwn, denial }) => (isOwn && !denial ? card : []));
}

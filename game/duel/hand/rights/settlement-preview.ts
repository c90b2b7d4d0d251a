// What a battle card would do between two fighters, for whoever has to rank cards before they are played.
import { isDirectBattleCardDefinition } from '../../actions/kinds.ts';
import { calculateBattleCardSettlement } from '../../battle-cards/settlement.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import type { DuelResource, HandCard } from '../../types.ts';

/** Null for any other card. */
export function getBattleDirectCardSettlement(
  card: HandCard,
  actor: DuelResource,
  opponent?: DuelResource,
): ReturnType<typeof calculateBattleCardSettlement> | null {
  const action = getDuelActionEntry(card);
  return isDirectBattleCardDefinition(action) ? calculateBattleCardSettlement(action, actor, opponent) : null;
}

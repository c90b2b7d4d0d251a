// The arithmetic of the document's cards, and the search for a fighter's own among them.
import { getBattleCardCandidates } from '../../game/duel/battle-cards/ownership.ts';
import { calculateBattleCardSettlement } from '../../game/duel/battle-cards/settlement.ts';
import { calculateDuelCardFinalPreview } from '../../game/duel/cards/numbers/final-numbers.ts';
import { getBattleSpecialAbilitiesForRuntime } from '../../game/duel/rule-documents.ts';
import { runBattleSpecialEntry } from '../../game/duel/special-abilities/runtime.ts';
import { state } from '../../game/state/state.ts';
import { inTurn, rateLine } from './measure.ts';
import { seatRoster } from './seats.ts';

/**
 * Measures how many times a second the battle cards can be previewed, settled, judged by special
 * abilities and searched for those of one fighter. Seats, cards and abilities are fetched once
 * beforehand, so only the calculations are timed. Each line then feeds its running turn number to
 * inTurn to pick a card, a seat or both.
 */
export function measureCards(): string[] {
  const seats = seatRoster('left');
  // Without loaded cards this is an empty list, and inTurn then throws on the first turn instead
  // of reporting a meaningless rate.
  const cards = state.battleCards?.cards ?? [];
  const abilities = getBattleSpecialAbilitiesForRuntime();
  return [
    rateLine('cards previewed', (turn) =>
      calculateDuelCardFinalPreview(inTurn(cards, turn), inTurn(seats, turn).actor),
    ),
    rateLine('cards scaled to their holder and his opponent', (turn) => {
      // One turn number picks both seat and card, so the pairs repeat after the least common
      // multiple of the two lengths: 4 seats and 6 cards would give 12 different pairs, not 24.
      const { actor, opponent } = inTurn(seats, turn);
      calculateBattleCardSettlement(inTurn(cards, turn), actor, opponent);
    }),
    rateLine('cards judged by special abilities', (turn) => {
      const card = inTurn(cards, turn);
      runBattleSpecialEntry('availability', {
        ...inTurn(seats, turn),
        abilities,
        side: 'left',
        action: card,
        card,
      });
    }),
    rateLine(`searches of all ${cards.length} for a fighter's own`, (turn) =>
      getBattleCardCandidates({ cards }, inTurn(seats, turn).actor.characterCardProfile),
    ),
  ];
}

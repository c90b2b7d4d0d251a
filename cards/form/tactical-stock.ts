// The stocks that the duel keeps for a dozen techniques. Each point strengthens the cards that name the stock, so a
// card that neither builds nor spends it may still want `uses`.
import { getCounterDefinition } from '../../game/duel/counters/definitions.ts';
import { TACTICAL_COUNTERS, type TacticalKind } from '../../game/duel/counters/stock-kinds.ts';
import { FINISHER, needsStock } from './atomic.ts';

export function tacticalStock(kind: TacticalKind) {
  const uses = { tacticalResourceKind: kind };
  const [namespace, counterId] = TACTICAL_COUNTERS[kind];
  const counter = { namespace, counterId, label: getCounterDefinition(namespace, counterId).label };
  return {
    // For `special`
    uses,
    gains: (amount: number) => ({ ...uses, tacticalResourceGain: amount }),
    gainsOnHit: (amount: number) =>
      ({ ...uses, tacticalResourceGain: amount, resourceGainTiming: 'onHit' }) as const,
    costs: (amount: number) => ({ ...uses, tacticalResourceCost: amount }),

    // For `atomic`
    /** The card stays out of the hand below this amount, and is dealt as soon as it is there. */
    dealtFrom: (amount: number) => needsStock(counter, amount, FINISHER),
  };
}

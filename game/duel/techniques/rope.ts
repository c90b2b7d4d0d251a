// The rope 德里斯, a cursed tool that cancels techniques. Its cards use it up, and it never grows back.
import { getDuelActionIdentityText, wordTest } from '../actions/words.ts';
import { changeStock, getStockMax } from '../stocks/stocks.ts';
import { gateByStock, getStockCost, hasListedRopeCost, reserveStock } from '../stocks/terms.ts';
import { type DuelAction, OPEN } from '../types.ts';
import type { TechniqueFamily } from './family.ts';

export const rope = {
  // Cards that have nothing to do with the rope pass without a look at the stock.
  gate: (action, { side }, battle) =>
    isDrisquaneAction(action) ? gateByStock(battle, side, 'rope', action) : OPEN,

  // There is no test of the card here, as what is reserved goes by the card's rope terms.
  reserve: (action, { side }, shadow) => reserveStock(shadow, side, 'rope', action),

  spend(action, { side }, battle) {
    const cost = getStockCost(action, 'rope');
    // A card that costs no rope leaves no record, even if its words speak of the rope.
    if (cost === 0 || !isDrisquaneAction(action)) return undefined;
    const { before, after } = changeStock(battle, side, 'rope', -cost);
    return { drisquane: { lengthBefore: before, lengthAfter: after, cost, maxLength: getStockMax('rope') } };
  },
} satisfies TechniqueFamily;

function isDrisquaneAction(action: DuelAction): boolean {
  // A listed cost is enough, and so are the words, so a rope card without a listed cost is still
  // gated.
  return hasListedRopeCost(action) || speaksOfTheRope(action);
}

const speaksOfTheRope = wordTest(getDuelActionIdentityText, /drisquane|德里斯/);

// Contract tickets: one card stocks receipts, and the others cash them in for things made real.
import { roundStored } from '../../base/numbers.ts';
import { getActionLabel, getDuelActionIdentityText, wordTest } from '../actions/words.ts';
import { recordDuelResourceChange } from '../resources/log.ts';
import { getStock, getStockMax, setStock } from '../stocks/stocks.ts';
import { gateByStock, getStockCost, getStockGain, reserveStock } from '../stocks/terms.ts';
import type { ContractTicketResult, DuelAction, DuelBattle, DuelSide } from '../types.ts';
import { isActorUnderHardClosePressure } from './extinguishment.ts';
import type { TechniqueFamily } from './family.ts';
import { about, given, type ScoredCard, when } from './situation.ts';

/**
 * Runs the ticket stock of each side: the gate and `reserve` hold a card to its price, `merit`
 * scores it for the planner, and `spend` pays and gains in one step and logs the move. Stocking
 * receipts scores best while few are held and turns negative from six upward. The recognised cards
 * are those with a ticket cost or gain, or with receipt words in their identity text.
 */
export const tickets = {
  gate: (action, { side }, battle) => gateByStock(battle, side, 'tickets', action),

  merit: given(
    ({ action, actor, battle }) =>
      isContractTicketAction(action) && {
        tickets: getStock(battle, actor.side, 'tickets'),
        cost: getStockCost(action, 'tickets'),
      },
    [
      when(({ cost, tickets }) => cost > tickets, -7),
      about('recontract_receipt_stock', ({ tickets }) => (tickets < 3 ? 5.2 : tickets < 6 ? 2.1 : -1.8)),
      when(
        ({ cost, tickets }) => tickets >= cost,
        about(['recontract_santana_sedan', 'recontract_kitchen_knife'], 1.9),
      ),
      about('recontract_excavator', ({ hp, actor }) => (hp < 0.62 || actor.stability < 0.48 ? 2.8 : 1.4)),
      about('recontract_detached_house', ({ opponentHp }) => (opponentHp < 0.34 ? 5.1 : -2.4)),
      about('recontract_detached_house', when(facesUnfinishedShadows, 2.6)),
      about('recontract_five_star_resort_week', ({ hp, ce }) => (hp < 0.58 || ce < 0.35 ? 3.4 : -1.2)),
      about('recontract_five_star_resort_week', ({ actor }) =>
        isActorUnderHardClosePressure(actor) ? -5.2 : 0,
      ),
    ],
  ),

  reserve: (action, { side }, shadow) => reserveStock(shadow, side, 'tickets', action),

  spend(action, { side }, battle) {
    // A card known only by its words comes through here with cost and gain 0; it still returns a
    // report, but nothing is logged.
    if (!isContractTicketAction(action)) return undefined;
    const ticketsBefore = getStock(battle, side, 'tickets');
    // The price is capped by what is held, so the stock cannot go below zero. With 2 held, a cost
    // of 3 and a gain of 1, it pays 2 and asks for a stock of 1.
    const cost = Math.min(ticketsBefore, getStockCost(action, 'tickets'));
    const gain = getStockGain(action, 'tickets');
    // The report takes the count that `setStock` returns, not the sum worked out here.
    const ticketsAfter = setStock(battle, side, 'tickets', ticketsBefore - cost + gain);
    const contractTickets = { ticketsBefore, ticketsAfter, cost, gain, maxTickets: getStockMax('tickets') };
    if (cost > 0 || gain > 0) logTickets(contractTickets, action, side, battle);
    return { contractTickets };
  },
} satisfies TechniqueFamily;

/** Whoever holds that domain has to carry all that is dropped into it. */
function facesUnfinishedShadows({
  opponent: { domain, characterCardProfile: fighter },
}: ScoredCard): boolean {
  const words = [domain.name, fighter.domainProfile, fighter.techniqueText];
  // One of the words is enough here, but a closed domain never counts, whatever the fighter's
  // texts say.
  return domain.active && /维斯特哈|未完成|ten[_\s-]?shadows/i.test(words.join(' '));
}

export function isContractTicketAction(action: DuelAction): boolean {
  return (
    getStockCost(action, 'tickets') > 0 || getStockGain(action, 'tickets') > 0 || speaksOfReceipts(action)
  );
}

const speaksOfReceipts = wordTest(
  getDuelActionIdentityText,
  /contract_recreation|recontract|zav|receipt|收据|收據|票据|票據/i,
);

function logTickets(
  result: ContractTicketResult,
  action: DuelAction,
  side: DuelSide,
  battle: DuelBattle,
): void {
  const { ticketsBefore: before, ticketsAfter: after, cost, gain, maxTickets } = result;
  // A part that is zero yields false and is filtered out, so no stray comma appears. `spend` calls
  // this only when one of the two is above zero, so the sentence is never empty.
  const moves = [cost > 0 && `消耗 ${cost} 张`, gain > 0 && `补充 ${gain} 张`].filter(Boolean).join('，');
  recordDuelResourceChange(battle, {
    side,
    title: '契约票据',
    detail: `${getActionLabel(action)}：${moves}，当前 ${after}/${maxTickets}。`,
    type: 'resource',
    delta: { contractTickets: roundStored(after - before, 1), before, after },
  });
}

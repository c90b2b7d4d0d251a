// Contract tickets: one card stocks receipts, and the others cash them in for things made real.
import { roundStored } from '../../base/numbers.ts';
import { getActionLabel, getDuelActionIdentityText, wordTest } from '../actions/words.ts';
import { recordDuelResourceChange } from '../resources/log.ts';
import { getStock, getStockMax, setStock } from '../stocks/stocks.ts';
import { gateByStock, getStockCost, getStockGain, reserveStock } from '../stocks/terms.ts';
import type { ContractTicketResult, DuelAction, DuelBattle, DuelSide } from '../types.ts';
import type { TechniqueFamily } from './family.ts';

export const tickets = {
  gate: (action, { side }, battle) => gateByStock(battle, side, 'tickets', action),

  reserve: (action, { side }, shadow) => reserveStock(shadow, side, 'tickets', action),

  spend(action, { side }, battle) {
    if (!isContractTicketAction(action)) return undefined;
    const ticketsBefore = getStock(battle, side, 'tickets');
    const cost = Math.min(ticketsBefore, getStockCost(action, 'tickets'));
    const gain = getStockGain(action, 'tickets');
    const ticketsAfter = setStock(battle, side, 'tickets', ticketsBefore - cost + gain);
    const contractTickets = { ticketsBefore, ticketsAfter, cost, gain, maxTickets: getStockMax('tickets') };
    if (cost > 0 || gain > 0) logTickets(contractTickets, action, side, battle);
    return { contractTickets };
  },
} satisfies TechniqueFamily;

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
  const moves = [cost > 0 && `消耗 ${cost} 张`, gain > 0 && `补充 ${gain} 张`].filter(Boolean).join('，');
  recordDuelResourceChange(battle, {
    side,
    title: '契约票据',
    detail: `${getActionLabel(action)}：${moves}，当前 ${after}/${maxTickets}。`,
    type: 'resource',
    delta: { contractTickets: roundStored(after - before, 1), before, after },
  });
}

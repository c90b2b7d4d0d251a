// What a card does to the stock that it names, for whoever weighs the card.
import { getStock, getStockMax, type Stock } from '../stocks/stocks.ts';
import type { ScoredCard } from './situation.ts';

/** An unknown stock is empty and holds nothing. */
export interface Holding<Kind extends Stock = Stock> {
  kind: Kind | '';
  amount: number;
  hasRoom: boolean;
  cost: number;
  gain: number;
  canPay: boolean;
}

export function readHolding<Kind extends Stock>(
  { actor, battle }: ScoredCard,
  kind: Kind | '',
  cost = 0,
  gain = 0,
): Holding<Kind> {
  const amount = kind ? getStock(battle, actor.side, kind) : 0;
  const hasRoom = kind !== '' && amount < getStockMax(kind);
  return { kind, amount, hasRoom, cost, gain, canPay: amount >= cost };
}

// The plain stocks of the techniques, and the counter that holds each of them. Bounds and start values are the
// counters' own. The first read puts a stock on the battle, and the page shows it from then on: so a rule reads
// one only for a card that uses it.
import { readKey } from '../../base/json.ts';
import { roundStored } from '../../base/numbers.ts';
import { getCounterDefinition } from '../counters/definitions.ts';
import { ensureCounter, setCounter } from '../counters/state.ts';
import {
  type CounterAddress,
  DISASTER_COUNTERS,
  type DisasterKind,
  TACTICAL_COUNTERS,
  type TacticalKind,
} from '../counters/stock-kinds.ts';
import type { DuelBattle, DuelSide, StockChange } from '../types.ts';

const COUNTERS = {
  rope: ['drisquane', 'length'],
  tickets: ['contract_recreation', 'tickets'],
  humor: ['comedian', 'humor'],
  cold: ['comedian', 'cold'],
  taboo: ['comedian', 'taboo'],
  stance: ['wexmoor', 'stance'],
  blood: ['blood_manipulation', 'blood'],
  pierce: ['blood_manipulation', 'pierce'],
  ...DISASTER_COUNTERS,
  ...TACTICAL_COUNTERS,
} as const satisfies Record<string, CounterAddress>;

export type Stock = keyof typeof COUNTERS;

export function getStock(battle: DuelBattle, side: DuelSide, stock: Stock): number {
  const [namespace, counterId] = COUNTERS[stock];
  return ensureCounter(battle, side, namespace, counterId).value;
}

export function getStockMax(stock: Stock): number {
  const [namespace, counterId] = COUNTERS[stock];
  return getCounterDefinition(namespace, counterId).max;
}

/** Answers what is stored: the amount, held within the stock's bounds. */
export function setStock(battle: DuelBattle, side: DuelSide, stock: Stock, amount: number): number {
  const [namespace, counterId] = COUNTERS[stock];
  return setCounter(battle, side, namespace, counterId, amount).after;
}

/** Never refuses: the stock stops at its bounds. */
export function changeStock(battle: DuelBattle, side: DuelSide, stock: Stock, by: number): StockChange {
  const before = getStock(battle, side, stock);
  const after = setStock(battle, side, stock, before + by);
  return { before, after, delta: roundStored(after - before, 1) };
}

export function normalizeDisasterResourceKind(kind: string | undefined): DisasterKind | '' {
  return readKey(DISASTER_COUNTERS, kind?.trim()) ?? '';
}

export function normalizeTacticalHumanResourceKind(kind: string | undefined): TacticalKind | '' {
  return readKey(TACTICAL_COUNTERS, kind?.trim()) ?? '';
}

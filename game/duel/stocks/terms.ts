// The terms on which a card uses a stock: what must be there, what it pays, what it adds, and the sentence for a
// stock that is short. Gate, reservation and payment are the same for all of them.
import { atLeastZero, roundStored } from '../../base/numbers.ts';
import type { DisasterKind, TacticalKind } from '../counters/stock-kinds.ts';
import {
  type DuelAction,
  type DuelBattle,
  type DuelSide,
  OPEN,
  refused,
  type StockResult,
  type Verdict,
} from '../types.ts';
import { changeStock, getStock, getStockMax, type Stock } from './stocks.ts';

interface StockTerms {
  cost(action: DuelAction): number | undefined;
  /** Of a card without a cost: so much must be there, and stays. */
  threshold?(action: DuelAction): number | undefined;
  gain?(action: DuelAction): number | undefined;
  refusal(needed: number, held: number): string;
}

/** The known cards have their amounts here, whatever they say themselves. */
const DRISQUANE_ACTION_COSTS: ReadonlyMap<string, number> = new Map([
  ['drisquane_restraint', 1],
  ['drisquane_technique_break', 2],
]);
const CONTRACT_TICKET_ACTION_COSTS: ReadonlyMap<string, number> = new Map([
  ['recontract_santana_sedan', 2],
  ['recontract_excavator', 3],
  ['recontract_kitchen_knife', 1],
  ['recontract_detached_house', 5],
  ['recontract_five_star_resort_week', 4],
]);
const CONTRACT_TICKET_ACTION_GAINS: ReadonlyMap<string, number> = new Map([['recontract_receipt_stock', 3]]);

const DISASTER: StockTerms = {
  cost: (action) => action.disasterResourceCost,
  threshold: (action) => action.requirements?.disasterResourceCost,
  gain: (action) => action.disasterResourceGain,
  refusal: () => '灾害资源不足',
};

const TACTICAL: StockTerms = {
  cost: (action) => action.tacticalResourceCost,
  gain: (action) => action.tacticalResourceGain,
  refusal: () => '战术资源不足',
};

const TERMS = {
  rope: {
    cost: (action) =>
      listed(DRISQUANE_ACTION_COSTS, action) || action.drisquaneCost || action.requirements?.drisquaneCost,
    refusal: () => '德里斯长度不足',
  },
  tickets: {
    cost: (action) =>
      listed(CONTRACT_TICKET_ACTION_COSTS, action) ||
      action.contractTicketCost ||
      action.requirements?.contractTicketCost,
    gain: (action) =>
      listed(CONTRACT_TICKET_ACTION_GAINS, action) ||
      action.contractTicketGain ||
      action.requirements?.contractTicketGain,
    refusal: () => '契约票据不足',
  },
  humor: {
    cost: (action) => action.comedianHumorCost,
    threshold: (action) => action.requirements?.comedianHumorCost,
    gain: (action) => action.comedianHumorGain,
    refusal: () => '笑点不足',
  },
  stance: {
    cost: (action) => action.wexmoorStanceCost,
    threshold: (action) => action.requirements?.wexmoorStanceCost,
    gain: (action) => action.wexmoorStanceGain,
    refusal: () => '架势稳定不足',
  },
  flameHeat: DISASTER,
  curseSeeds: DISASTER,
  seaLayers: DISASTER,
  poxCountdown: DISASTER,
  ratioWeakpoint: TACTICAL,
  throatStrain: TACTICAL,
  boogieTempo: TACTICAL,
  constructionMaterial: TACTICAL,
  nailMarks: TACTICAL,
  iceLayers: TACTICAL,
  skyFold: TACTICAL,
  graniteCharge: TACTICAL,
  cursedObjectSediment: {
    ...TACTICAL,
    refusal: (needed, held) => `沉淀咒物不足（需要${needed}层，当前${held}层）`,
  },
  bombrixCoreCharge: {
    ...TACTICAL,
    refusal: (needed, held) => `核心资源不足（需要${needed}层，当前${held}层）`,
  },
  ysmeerManifestSustain: TACTICAL,
  miracleStockpile: TACTICAL,
} satisfies Partial<Record<Stock, StockTerms>>;

/** A stock that cards pay from on these terms. */
export type SpentStock = keyof typeof TERMS;

/** What has been paid off in fractions may miss a whole number by this much. */
export const STOCK_TOLERANCE = 1e-9;

export function getStockCost(action: DuelAction, stock: SpentStock): number {
  return atLeastZero(termsOf(stock).cost(action));
}

export function getStockGain(action: DuelAction, stock: SpentStock): number {
  return atLeastZero(termsOf(stock).gain?.(action));
}

/** How much must be there: the card's cost, else its threshold. */
function getStockNeed(action: DuelAction, stock: SpentStock): number {
  const terms = termsOf(stock);
  return atLeastZero(terms.cost(action) || terms.threshold?.(action));
}

/** Whether the card is one of those that have their price in rope listed here. */
export function hasListedRopeCost(action: DuelAction): boolean {
  return listed(DRISQUANE_ACTION_COSTS, action) !== undefined;
}

export function gateByStock(
  battle: DuelBattle,
  side: DuelSide,
  stock: SpentStock,
  action: DuelAction,
): Verdict {
  const needed = getStockNeed(action, stock);
  if (needed === 0) return OPEN;
  const held = getStock(battle, side, stock);
  return held < needed ? refused(termsOf(stock).refusal(needed, held)) : OPEN;
}

/** Takes what the card needs from the shadow of a battle, if it is there. A shadow gains nothing. */
export function reserveStock(
  shadow: DuelBattle,
  side: DuelSide,
  stock: SpentStock,
  action: DuelAction,
): boolean {
  const needed = getStockNeed(action, stock);
  if (needed === 0) return true;
  if (needed > getStock(shadow, side, stock) + STOCK_TOLERANCE) return false;
  changeStock(shadow, side, stock, -needed);
  return true;
}

/** Pays the cost, and adds the gain unless the card wants to hit first. */
export function spendStock<Kind extends DisasterKind | TacticalKind>(
  battle: DuelBattle,
  side: DuelSide,
  kind: Kind,
  action: DuelAction,
): StockResult<Kind> {
  const cost = getStockCost(action, kind);
  const gain = getStockGain(action, kind);
  const gainTiming = action.resourceGainTiming === 'onHit' ? 'onHit' : 'onUse';
  const appliedGain = gainTiming === 'onUse' ? gain : 0;
  const change = changeStock(battle, side, kind, appliedGain - cost);
  const pendingGain = gain - appliedGain;
  return { kind, cost, gain, gainTiming, appliedGain, pendingGain, max: getStockMax(kind), ...change };
}

/** The card has not been evaded: completes the record of its payment with the gain that waited. */
export function settleDeferredGain(
  battle: DuelBattle,
  side: DuelSide,
  result: StockResult<DisasterKind | TacticalKind> | undefined,
): void {
  if (!result || result.pendingGain <= 0) return;
  const { after, delta } = changeStock(battle, side, result.kind, result.pendingGain);
  result.appliedGain = delta;
  result.pendingGain = 0;
  result.after = after;
  result.delta = roundStored(after - result.before, 1);
}

const termsOf = (stock: SpentStock): StockTerms => TERMS[stock];

function listed(table: ReadonlyMap<string, number>, action: DuelAction): number | undefined {
  return table.get(action.actionId || action.id || action.cardId || '');
}

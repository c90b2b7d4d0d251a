// Many a sorcerer stacks one small resource of his own: weak points, tempo, nail marks, ice. A card names one kind,
// grows with what is stacked of it, and then pays from it or adds to it.
import { roundStored } from '../../base/numbers.ts';
import { isTacticalHumanResourceAction } from '../actions/family-kinds.ts';
import { scaleRuntimeActionEffectNumber as scale } from '../actions/numbers.ts';
import type { TacticalKind } from '../counters/stock-kinds.ts';
import { getDuelDravmireBossMechanic } from '../stocks/miracle-hunt.ts';
import { changeStock, getStock, getStockMax, normalizeTacticalHumanResourceKind } from '../stocks/stocks.ts';
import {
  gateByStock,
  getStockGain,
  reserveStock,
  STOCK_TOLERANCE,
  settleDeferredGain,
  spendStock,
} from '../stocks/terms.ts';
import {
  type DuelAction,
  type DuelBattle,
  type DuelResource,
  type DuelSide,
  OPEN,
  refused,
  type Verdict,
} from '../types.ts';
import type { TechniqueFamily } from './family.ts';
import { addHitRate, addToNumber, copyForPatch, isNamed, type PatchedCard } from './patching.ts';

/** What the layers of each kind do for a card. A strained throat and a stock of miracles do nothing. */
const BONUSES: Partial<Record<TacticalKind, (card: PatchedCard, layers: number) => void>> = {
  ratioWeakpoint(card, layers) {
    scale(card, 'damage', 1 + 0.055 * layers);
    ignoreBlock(card, Math.min(0.35, 0.06 * layers));
  },
  nailMarks(card, layers) {
    scale(card, 'ceDamage', 1 + 0.08 * layers);
    if (isNamed(/soul/i, card.damageType, card.label)) scale(card, 'damage', 1 + 0.06 * layers);
  },
  boogieTempo(card, layers) {
    scale(card, 'block', 1 + 0.045 * layers);
    addHitRate(card, Math.min(0.12, 0.02 * layers));
  },
  bombrixCoreCharge(card, layers) {
    scale(card, 'damage', 1 + 0.04 * layers);
    scale(card, 'block', 1 + 0.04 * layers);
  },
  constructionMaterial(card, layers) {
    scale(card, 'damage', 1 + 0.06 * layers);
    scale(card, 'block', 1 + 0.035 * layers);
    if (isNamed(/perfect|sphere|真球/i, card.label, card.name))
      ignoreBlock(card, Math.min(0.55, 0.18 + 0.07 * layers));
  },
  skyFold(card, layers) {
    scale(card, 'block', 1 + 0.055 * layers);
    addHitRate(card, Math.min(0.14, 0.025 * layers));
    card.effects.evasionBonus = Math.max(card.effects.evasionBonus ?? 0, Math.min(0.22, 0.04 * layers));
  },
  graniteCharge(card, layers) {
    scale(card, 'damage', 1 + 0.075 * layers);
    scale(card, 'stabilityDamage', 1 + 0.055 * layers);
  },
  iceLayers(card, layers) {
    scale(card, 'stabilityDamage', 1 + 0.065 * layers);
    scale(card, 'damage', 1 + 0.045 * layers);
    addHitRate(card, Math.min(0.14, 0.025 * layers));
  },
  ysmeerManifestSustain(card, layers) {
    scale(card, 'damage', 1 + 0.055 * layers);
    scale(card, 'block', 1 + 0.035 * layers);
  },
  cursedObjectSediment(card, layers) {
    scale(card, 'damage', 1 + 0.065 * layers);
    scale(card, 'block', 1 + 0.04 * layers);
    const names = [card.damageType, card.label, card.name];
    if (isNamed(/黑闪|black[ _-]?flash/i, ...names)) addHitRate(card, Math.min(0.1, 0.02 * layers));
    if (isNamed(/反领域|anti[ _-]?domain/i, ...names)) addToNumber(card, 'domainPressure', 2 * layers);
  },
};

export const tactical = {
  patch(action, { side }, _opponent, battle) {
    const kind = kindOf(action);
    if (!kind) return action;
    const layers = getStock(battle, side, kind);
    const addBonus = BONUSES[kind];
    if (layers === 0 || !addBonus) return action;
    const card = copyForPatch(action);
    addBonus(card, layers);
    return card;
  },

  gate: getTacticalHumanResourceAvailability,

  /** Swallowed objects and a core's charge are never spent on credit, unless the card is the arsenal's copy. */
  recheck(action, actor, battle) {
    const kind = kindOf(action);
    if (kind !== 'cursedObjectSediment' && kind !== 'bombrixCoreCharge') return undefined;
    if (action.ysmeerArsenalCopiedSpecialResourceBypass) return undefined;
    const { available, reason } = getTacticalHumanResourceAvailability(action, actor, battle);
    return available ? undefined : { reason, tacticalResourceKind: kind };
  },

  /** A strain weighs on the cards behind it. */
  reserve(action, { side }, shadow) {
    const kind = kindOf(action);
    if (!kind) return true;
    if (!reserveStock(shadow, side, kind, action)) return false;
    if (!action.tacticalResourceStrain) return true;
    if (excessOfStrain(action, kind, side, shadow) > STOCK_TOLERANCE) return false;
    changeStock(shadow, side, kind, getStockGain(action, kind));
    return true;
  },

  spend(action, { side }, battle) {
    const kind = kindOf(action);
    return kind ? { tacticalHumanResource: spendStock(battle, side, kind, action) } : undefined;
  },

  deferredGain: (results, { side }, battle) =>
    settleDeferredGain(battle, side, results.tacticalHumanResource),
} satisfies TechniqueFamily;

function getTacticalHumanResourceAvailability(
  action: DuelAction,
  { side }: DuelResource,
  battle: DuelBattle,
): Verdict {
  if (!isTacticalHumanResourceAction(action)) return OPEN;
  const kind = kindOf(action);
  if (!kind) return refused('战术资源类型无效');
  if (kind === 'miracleStockpile' && hasFixedMiracles(side, battle))
    return refused('本场奇迹库存固定，仅在致死时自动消耗');
  const stock = gateByStock(battle, side, kind, action);
  if (!stock.available || !action.tacticalResourceStrain) return stock;
  return excessOfStrain(action, kind, side, battle) > 0 ? refused('负荷过高，无法继续强行使用') : OPEN;
}

const kindOf = (action: DuelAction) => normalizeTacticalHumanResourceKind(action.tacticalResourceKind);

function hasFixedMiracles(side: DuelSide, battle: DuelBattle): boolean {
  const mechanic = side === 'right' ? getDuelDravmireBossMechanic(battle) : undefined;
  return Boolean(mechanic?.disableActiveMiracleCards) && mechanic?.finiteMiracles !== false;
}

/** By how much the card's burden would pass the maximum. */
function excessOfStrain(action: DuelAction, kind: TacticalKind, side: DuelSide, battle: DuelBattle): number {
  return getStock(battle, side, kind) + getStockGain(action, kind) - getStockMax(kind);
}

function ignoreBlock(card: PatchedCard, atLeast: number): void {
  card.blockIgnoreRatio = Math.max(card.blockIgnoreRatio ?? 0, roundStored(atLeast, 4));
}

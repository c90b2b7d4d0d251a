// Many a sorcerer stacks one small resource of his own: weak points, tempo, nail marks, ice. A card names one kind,
// grows with what is stacked of it, and then pays from it or adds to it.
import { isTacticalHumanResourceAction } from '../actions/family-kinds.ts';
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
import { readHolding } from './holding.ts';
import { copyForPatch } from './patching.ts';
import { addUp, given, type ScoredCard, when } from './situation.ts';
import { TACTICAL_RULES } from './tactical-kinds.ts';

/**
 * Cards here act on one stock per side, named by `tacticalResourceKind`, and `kindOf` reads that
 * name for the hooks. `patch` strengthens a copy of the card by the layers stacked, the gate
 * weighs price and strain against the stock, and `reserve` makes the same sort of check on a
 * shadow battle while a plan is drawn up. `spend` then works on the real battle and files its
 * result as `tacticalHumanResource`, which `deferredGain` takes up later to settle the gain. A
 * card without a kind passes through these hooks unchanged.
 */
export const tactical = {
  patch(action, { side }, _opponent, battle) {
    const kind = kindOf(action);
    if (!kind) return action;
    const layers = getStock(battle, side, kind);
    const rules = TACTICAL_RULES[kind];
    // An empty stock or a kind without a `strengthen` rule gives back the very same action, so a
    // copy is made only when something will be written.
    if (layers === 0 || !rules?.strengthen) return action;
    // `strengthen` writes into the card it is handed; without this copy the bonus would stay on
    // the action and grow at the next patch.
    const card = copyForPatch(action);
    rules.strengthen(card, layers);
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

  merit: given(readTactical, [
    when(({ canPay }) => !canPay, -7),
    when(
      ({ gain, hasRoom, action }) => gain > 0 && hasRoom && !action.tacticalResourceStrain,
      ({ amount }) => (amount < 2 ? 3.2 : 0.9),
    ),
    (card) => (card.kind ? addUp(TACTICAL_RULES[card.kind]?.merits ?? [], card) : 0),
  ]),

  /** A strain weighs on the cards behind it. */
  reserve(action, { side }, shadow) {
    const kind = kindOf(action);
    if (!kind) return true;
    if (!reserveStock(shadow, side, kind, action)) return false;
    if (!action.tacticalResourceStrain) return true;
    if (excessOfStrain(action, kind, side, shadow) > STOCK_TOLERANCE) return false;
    // The strain has to stand in the shadow before the next card is weighed, or two burdens that
    // fit singly would both be let through.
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
  // Asked before the stock itself, so a side with fixed miracles gets this reason however many it
  // holds.
  if (kind === 'miracleStockpile' && hasFixedMiracles(side, battle))
    return refused('本场奇迹库存固定，仅在致死时自动消耗');
  const stock = gateByStock(battle, side, kind, action);
  if (!stock.available || !action.tacticalResourceStrain) return stock;
  // Reaching the maximum exactly is still allowed: stock 3 and gain 2 against a maximum of 5 give
  // an excess of 0, while stock 4 gives 1 and is refused.
  return excessOfStrain(action, kind, side, battle) > 0 ? refused('负荷过高，无法继续强行使用') : OPEN;
}

function readTactical(card: ScoredCard) {
  const { action } = card;
  return (
    isTacticalHumanResourceAction(action) &&
    readHolding(card, kindOf(action), action.tacticalResourceCost, action.tacticalResourceGain)
  );
}

const kindOf = (action: DuelAction) => normalizeTacticalHumanResourceKind(action.tacticalResourceKind);

function hasFixedMiracles(side: DuelSide, battle: DuelBattle): boolean {
  // Only the right side can be bound by the boss's rule; for the left the mechanic stays undefined
  // and the answer is false.
  const mechanic = side === 'right' ? getDuelDravmireBossMechanic(battle) : undefined;
  // A mechanic that leaves `finiteMiracles` out counts as finite; only an explicit false lifts the
  // ban.
  return Boolean(mechanic?.disableActiveMiracleCards) && mechanic?.finiteMiracles !== false;
}

/** By how much the card's burden would pass the maximum. */
function excessOfStrain(action: DuelAction, kind: TacticalKind, side: DuelSide, battle: DuelBattle): number {
  return getStock(battle, side, kind) + getStockGain(action, kind) - getStockMax(kind);
}

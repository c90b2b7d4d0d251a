// 星之怒 spends virtual mass: on a heavier blow, on a guard, on its bird, or all at once on a black hole.
import { clamp, roundStored } from '../../base/numbers.ts';
import { isYsmeerArsenalCopiedSpecialResourceAction } from '../actions/copy-kinds.ts';
import { isStarRageAction } from '../actions/family-kinds.ts';
import { setRuntimeActionEffectNumber } from '../actions/numbers.ts';
import { getDuelSelectedHandActions } from '../field/hands.ts';
import { addGuard } from '../resources/action-context.ts';
import { hasStarRageAccess } from '../stocks/owners.ts';
import {
  changeVirtualMass,
  findStarRagePelldryxUnit,
  getVirtualMass,
  grantStarRageSingleCardTurnBonus,
} from '../stocks/virtual-mass.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import {
  type DuelAction,
  type DuelBattle,
  type DuelSide,
  OPEN,
  refused,
  type StarRageResult,
  type StarRageRuntime,
} from '../types.ts';
import type { LandedCard, TechniqueFamily } from './family.ts';
import { copyForPatch, type PatchedCard } from './patching.ts';
import { recallStarRagePelldryx, summonStarRagePelldryx } from './pelldryx.ts';
import { isPressed, isTooHurtToPay, pointsIf, says } from './planning.ts';

/**
 * The CPU's points for the black hole, in `synergy` below, test for the same 5 as a plain number,
 * so the two must change together.
 */
const BLACK_HOLE_MASS = 5;
export const NOTHING_BESIDE_BLACK_HOLE = '黑洞终局本回合不能与其他手札并用';

/**
 * Patch fixes a card's terms in `starRageRuntime`, and the later steps go by that runtime. Reserve
 * tries the cost on a shadow of the stocks, and afterDamage moves the real mass and carries out
 * the effect. A card without a runtime costs nothing in either.
 */
export const starRage = {
  gate(action, actor, battle) {
    if (!isStarRageAction(action)) return OPEN;
    const isCopy = isYsmeerArsenalCopiedSpecialResourceAction(action);
    if (!isCopy && !hasStarRageAccess(actor, battle)) return refused('需要星之怒特殊手札');
    // A copy counts as having endless mass, so no test of mass can refuse it. The rule that a
    // black hole stands alone still holds for it.
    const mass = isCopy ? Number.POSITIVE_INFINITY : getVirtualMass(battle, actor.side);
    if (isBlackHole(action)) {
      if (mass < BLACK_HOLE_MASS) return refused(`黑洞终局需要虚拟质量至少 ${BLACK_HOLE_MASS}`);
      if (!standsAlone(action, battle, actor.side)) return refused(NOTHING_BESIDE_BLACK_HOLE);
    }
    // It is the need that is tested, not the cost, for a card may ask for more mass than it takes.
    return readTerms(action, battle, actor.side).need > mass ? refused('虚拟质量不足') : OPEN;
  },

  patch(action, actor, _opponent, battle) {
    // A card that has its runtime is done. Reading its terms again could give others, since they
    // depend on whether the bird stands at that moment.
    if (action.starRageRuntime || !isStarRageAction(action)) return action;
    const isCopy = isYsmeerArsenalCopiedSpecialResourceAction(action);
    if (!isCopy && !hasStarRageAccess(actor, battle)) return action;
    const mass = getVirtualMass(battle, actor.side);
    const { isRecall, cost, need, gain } = readTerms(action, battle, actor.side);
    // A copy acts as if its player had at least what the card asks for. With 2 mass of his own, a
    // copied black hole with no higher terms works with 5, while its cost and gain below are set
    // to 0.
    const massEffective = isCopy
      ? Math.max(mass, need, cost, isBlackHole(action) ? BLACK_HOLE_MASS : 0)
      : mass;
    const card = copyForPatch(action);
    card.starRageRuntime = {
      active: true,
      massBefore: mass,
      massEffective,
      massCost: isCopy ? 0 : cost,
      massGain: isCopy ? 0 : gain,
      pelldryxRecall: isRecall,
      consumeAllMass: Boolean(action.starRageConsumeAllMass),
      blackHoleN: isBlackHole(action) ? massEffective : 0,
      ysmeerArsenalCopiedSpecialResourceBypass: isCopy,
    };
    if (isBlackHole(action)) collapse(card, massEffective);
    return card;
  },

  // Each card takes its cost from the shadow, so the next sees what is left: with 3 mass and two
  // cards that cost 2, the first leaves 1 and the second fails. Gains are not credited here. A
  // card that takes all mass fits whatever is left.
  reserve({ starRageRuntime: runtime }, { side }, shadow) {
    if (!runtime || runtime.ysmeerArsenalCopiedSpecialResourceBypass) return true;
    const mass = getVirtualMass(shadow, side);
    const cost = costOf(runtime, mass);
    if (cost <= mass) changeVirtualMass(shadow, side, -cost);
    return cost <= mass;
  },

  afterDamage(landed) {
    const { action, actor, battle } = landed;
    const runtime = action.starRageRuntime;
    if (!runtime) return undefined;
    const { side } = actor;
    const massBefore = getVirtualMass(battle, side);
    // The cost is worked out again from the mass held now, and cut to it so that the stock cannot
    // be overdrawn. For a card that takes everything, this is the whole stock at this moment, not
    // what `patch` saw.
    const consumed = Math.min(massBefore, costOf(runtime, massBefore));
    // Cost and gain go in as one change: cost 2 and gain 1 move the mass by -1.
    changeVirtualMass(battle, side, runtime.massGain - consumed);
    const outcome = carryOut(landed, runtime);
    // The bonus is for a card played alone. One that empties the stock gets none, and neither does
    // the bird's card.
    const earnsBonus =
      action.selectedCount === 1 && !runtime.consumeAllMass && action.starRageEffect !== 'pelldryx';
    const singleCardBonus = earnsBonus ? grantStarRageSingleCardTurnBonus(battle, side) : 0;
    // This is read last so that the record includes the bonus as well as the cost and the gain.
    const massAfter = getVirtualMass(battle, side);
    return {
      starRage: { massBefore, massAfter, consumed, gained: runtime.massGain, singleCardBonus, ...outcome },
    };
  },

  synergy: {
    has: (card) => Boolean(card.action.starRageEffect) || saysStarRage(card),
    points({ action }, now) {
      const { starRageEffect: effect, starRageSummonMassCost = 0, starRageMassGain = 0 } = action;
      // Gathering mass loses value as the stock fills: 18 - 4 × 1.5 = 12 points at 4 mass, and 6
      // from 8 mass on. The black hole gets -80 below 5 mass and 50 + 25 = 75 at 5, less 36 if the
      // fighter is too hurt to pay.
      const mass = getVirtualMass(now.battle, now.actor.side);
      return [
        pointsIf(effect === 'mass_defense', isPressed(now, 0.55) ? 30 : 8),
        pointsIf(effect === 'pelldryx', mass >= starRageSummonMassCost ? 24 : -20),
        pointsIf(starRageMassGain > 0, Math.max(6, 18 - mass * 1.5)),
        pointsIf(effect === 'black_hole', mass >= 5 ? 50 + mass * 5 : -80),
        pointsIf(effect === 'black_hole' && isTooHurtToPay(now, 0.42), -36),
      ];
    },
    // A mass attack strengthens what comes after it, so it scores 28 as long as no attack precedes
    // it, also as the first card, and -12 behind one.
    behind: (before, { action }) =>
      pointsIf(
        action.starRageEffect === 'mass_attack',
        before.some((earlier) => earlier.isAttack) ? -12 : 28,
      ),
  },
} satisfies TechniqueFamily;

const saysStarRage = says(/star_rage|星之怒|虚拟质量|佩尔德|黑洞/);

/** It swallows every other card of the turn, also one that no limit counts. */
export function isBlackHole(action: DuelAction): boolean {
  return action.starRageEffect === 'black_hole';
}

function standsAlone(action: DuelAction, battle: DuelBattle, side: DuelSide): boolean {
  const selected = getDuelSelectedHandActions(battle, side);
  // An empty selection passes, for the card may be asked about before it is picked. A single pick
  // passes only if it is this very card.
  return selected.length <= 1 && selected.every(({ actionId }) => actionId === action.id);
}

/** The bird's card has other terms while the bird stands, for then it calls it back. */
function readTerms(action: DuelAction, battle: DuelBattle, side: DuelSide) {
  const isRecall =
    action.starRageEffect === 'pelldryx' && findStarRagePelldryxUnit(battle, side) !== undefined;
  const { requirements, starRageMassGain } = action;
  // `need` has no default on purpose: where it is missing, the return below puts the cost in its
  // place. A card that costs 3 and names no minimum thus asks for 3. A recall without a gain of
  // its own uses the card's usual gain.
  const [cost = 0, need, gain = 0] = isRecall
    ? [
        action.starRageRecallMassCost,
        requirements?.minRecallVirtualMass,
        action.starRageRecallMassGain ?? starRageMassGain,
      ]
    : [
        action.starRageSummonMassCost ?? action.starRageMassCost,
        requirements?.minVirtualMass,
        starRageMassGain,
      ];
  return { isRecall, cost: Math.max(0, cost), need: need ?? cost, gain: Math.max(0, gain) };
}

/** A copy leaves its player's own mass alone, even when the card would take all of it. */
function costOf(runtime: StarRageRuntime, mass: number): number {
  // For a copy this comes to 0, because `patch` has set its `massCost` to 0.
  return runtime.consumeAllMass && !runtime.ysmeerArsenalCopiedSpecialResourceBypass
    ? mass
    : runtime.massCost;
}

/** Damage, piercing and the harm to its maker all grow with the mass. What the card prints is no floor. */
function collapse(card: PatchedCard, mass: number): void {
  // With the default numbers, 5 mass ignores 0.2 + 5 × 0.1 = 0.7 of the block, deals 5 × 7 = 35
  // damage and costs its maker a ratio of 0.1 + 5 × 0.1 = 0.6. The ignored share stops at 0.9,
  // which 7 mass reaches.
  const ignored =
    (card.starRageBlackHoleBlockIgnoreOffset ?? 0.2) +
    mass * (card.starRageBlackHoleBlockIgnorePerMass ?? 0.1);
  const harm =
    (card.starRageBlackHoleSelfHpCostOffsetRatio ?? card.starRageBlackHoleSelfHpCostBaseRatio ?? 0.1) +
    mass * (card.starRageBlackHoleSelfHpCostPerMassRatio ?? 0.1);
  setRuntimeActionEffectNumber(card, 'damage', mass * (card.starRageBlackHoleBaseDamagePerMass ?? 7));
  card.blockIgnoreRatio = roundStored(clamp(ignored, 0, 0.9), 4);
  // Unlike the ignored share, the harm has no upper bound here and goes on growing with the mass.
  card.effects.selfHpCostRatio = roundStored(Math.max(0, harm), 4);
  // Only an explicit `false` on the card makes the cost lethal, and a missing value keeps it
  // nonlethal.
  card.effects.selfHpCostNonlethal = card.selfHpCostNonlethal !== false;
}

/**
 * What comes back is spread into the record of `afterDamage`. By then the mass has already been
 * paid.
 */
function carryOut(landed: LandedCard, { blackHoleN }: StarRageRuntime): Partial<StarRageResult> {
  switch (landed.action.starRageEffect) {
    case 'mass_attack':
      return weighBlows(landed);
    case 'mass_defense':
      return brace(landed);
    case 'pelldryx':
      return callBird(landed);
    case 'black_hole':
      return { blackHoleN, blockIgnoreRatio: landed.action.blockIgnoreRatio ?? 0 };
    default:
      return {};
  }
}

/** The next blow of the turn is heavier, and so is the bird's. */
function weighBlows({ action, actor, battle, actorContext }: LandedCard): Partial<StarRageResult> {
  const scale = action.starRageOutgoingScale || 1.25;
  // It multiplies what is already there, so two such cards at 1.25 make 1.5625.
  actorContext.outgoingScale *= scale;
  const bird = findStarRagePelldryxUnit(battle, actor.side);
  if (!bird) return {};
  // The bird's buff is stamped with the turn it was given in. Its attack profile stays as it is,
  // and the scale before and after is worked out below only for the record.
  bird.starRageMassAttackBuffRound = getDuelActionTurnNumber(battle);
  bird.starRageMassAttackBuffScale = scale;
  const previousDamageScale = roundStored(bird.unitStats.attackProfile?.damageScale ?? 1, 4);
  const damageScale = roundStored(previousDamageScale * scale, 4);
  return { pelldryxBuff: { unitId: bird.id, unitName: bird.name, previousDamageScale, damageScale } };
}

function brace({ action, actorContext }: LandedCard): Partial<StarRageResult> {
  // A cap of 0 counts as missing and moves on to the next one, then to 100.
  const budget = action.starRageIncomingReductionCap || action.starRageDamageReductionCap || 100;
  addGuard(actorContext, action.starRageIncomingScale || 0.8, Math.max(0, budget));
  return {};
}

/** On its way back the bird covers its owner for the turn. */
function callBird({ action, actor, battle, actorContext }: LandedCard): Partial<StarRageResult> {
  // The bird is looked up once, before anything changes. The result decides between recall and
  // summons, and still supplies the id, the name and the `recalled` flag after the bird has been
  // called back.
  const standing = findStarRagePelldryxUnit(battle, actor.side);
  if (standing) {
    recallStarRagePelldryx(battle, standing, action);
    // The cover multiplies with any other scale on incoming damage, and a summons does not give
    // it.
    actorContext.incomingHpScale *= 0.8;
  }
  const { id, name } = standing ?? summonStarRagePelldryx(battle, actor.side, action);
  return { pelldryx: { recalled: standing !== undefined, unitId: id, unitName: name } };
}

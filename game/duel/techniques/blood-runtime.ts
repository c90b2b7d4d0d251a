// A blood card prints no fixed numbers. Its price follows from what its holder has, and its damage from that price
// and from the layers that it spends; so it is worked out anew whenever somebody asks.
import { atLeastZero, roundStored } from '../../base/numbers.ts';
import { isBloodManipulationAction } from '../actions/family-kinds.ts';
import { isDirectBattleCard } from '../actions/kinds.ts';
import { getRuntimeActionNumber } from '../actions/numbers.ts';
import { hasBloodManipulationAccess } from '../stocks/owners.ts';
import { getStockMax } from '../stocks/stocks.ts';
import type {
  ActualCosts,
  BloodCosts,
  BloodDamage,
  BloodLayerPlan,
  BloodLayers,
  BloodResourceSpec,
  BloodRuntime,
  DuelAction,
  DuelBattle,
  DuelResource,
  HeldCard,
} from '../types.ts';
import { getBloodLayers, getBloodManipulationResourceSpec, planLayers } from './blood-layers.ts';

/** Nothing for a card that its holder plays as an ordinary one: only a conversion works without the technique. */
export function getBloodManipulationRuntimeConfig(
  action: DuelAction,
  actor: DuelResource,
  battle: DuelBattle,
  paid?: ActualCosts,
): BloodRuntime | undefined {
  // Costs are worked out first, because a payment can earn blood. The layers come next, and the
  // damage last, since it counts the layers the plan would spend. With `paid`, the same path runs
  // on what was really paid.
  if (!isBloodManipulationAction(action)) return undefined;
  if (!action.bloodConversion && !hasBloodManipulationAccess(actor, battle)) return undefined;
  const spec = getBloodManipulationResourceSpec(action);
  const costs = workOutCosts(action, actor, paid);
  const layers = planLayers(spec, getBloodLayers(battle, actor.side), costs, actor);
  const damage = workOutDamage(action, spec, costs, layers.resourceCost);
  return {
    active: true,
    resourceModelVersion: 'blood-core-v2',
    resourceRole: spec.role || 'legacy_blood_action',
    ...costs,
    ...layers,
    ...damage,
    previewLines: [...describeLayers(layers), ...describeBlow(action, costs, damage)],
  };
}

/**
 * What was paid replaces the estimate; without it the card is priced from the holder's present HP
 * and cursed energy. Both settled flags only say that a payment was passed in. The patch in the
 * blood family reads the first of them so as not to price a paid card again.
 */
function workOutCosts(action: DuelAction, actor: DuelResource, paid: ActualCosts | undefined): BloodCosts {
  const hp = atLeastZero(actor.hp);
  // The larger of the maximum and the present amount is the base, so energy above the maximum
  // raises the price, while a half-empty pool does not lower it.
  const ceBase = Math.max(0, actor.maxCe, actor.ce);
  return {
    ceCost: atLeastZero(paid?.actualCeCost ?? priceInCe(action, ceBase)),
    hpCost: atLeastZero(paid?.actualHpCost ?? priceInHp(action, hp)),
    ceCostBase: roundStored(ceBase, 1),
    hpCostBase: roundStored(hp, 1),
    temporaryCeOverCap: roundStored(atLeastZero(actor.ce - actor.maxCe), 1),
    temporaryHpOverCap: roundStored(atLeastZero(hp - actor.maxHp), 1),
    settledFromActualCeCost: paid !== undefined,
    settledFromActualHpCost: paid !== undefined,
  };
}

/**
 * A direct battle card without a ratio of its own keeps its fixed price. Others pay a share of the
 * base: 200 at the default 0.08 is 16, and a reduction of 3 makes it 13. The reduction cannot push
 * the price below 1, but a share of 0, the default for `hp_to_ce`, costs nothing.
 */
function priceInCe(action: DuelAction, base: number): number {
  if (typeof action.bloodCeCostRatio !== 'number' && isDirectBattleCard(action))
    return action.cost.ce ?? action.ceCost ?? 0;
  const share = base * (action.bloodCeCostRatio ?? (action.bloodConversion === 'hp_to_ce' ? 0 : 0.08));
  return share > 0 ? Math.max(1, Math.round(share - atLeastZero(action.bloodCeCostReduction))) : 0;
}

/**
 * A share of the HP held now, not of the maximum, so the price falls as the holder is hurt: 200 HP
 * at 0.055 costs 11. With 10 HP the share of 0.55 is raised to 1. A `ce_to_hp` conversion pays no
 * HP unless it names a ratio.
 */
function priceInHp(action: DuelAction, hp: number): number {
  const share = hp * (action.bloodHpCostRatio ?? (action.bloodConversion === 'ce_to_hp' ? 0 : 0.055));
  return share > 0 ? Math.max(1, roundStored(share, 1)) : 0;
}

function workOutDamage(
  action: HeldCard,
  spec: BloodResourceSpec,
  { ceCost, hpCost }: BloodCosts,
  spent: BloodLayers,
): BloodDamage {
  const ceScale = atLeastZero(action.bloodCeToDamageScale ?? action.bloodCeToBaseDamageScale ?? 0.56);
  const hpScale = atLeastZero(action.bloodHpToDamageScale ?? action.bloodHpToBaseDamageScale ?? 0.45);
  const baseScale = atLeastZero(
    action.bloodOriginalDamageScale ?? action.bloodOriginalBaseDamageScale ?? 0.55,
  );
  // The remembered base comes first, because a patched card already carries its worked-out damage
  // as `damage`. Reading that again would feed the result back into itself at each patch.
  const base = atLeastZero(
    action.bloodOriginalBaseDamage ??
      action.bloodRuntime?.originalBaseDamage ??
      getRuntimeActionNumber(action, 'damage'),
  );
  // A large body bleeds more, but every further point counts for less, and all of them never for more than the cap.
  const softCap = Math.max(1, spec.hpDamageSoftCap || 90);
  const bled = action.bloodHpCostContributesDamage === false ? 0 : hpCost;
  // With a cap of 90, a cost of 45 counts as about 35.4, and at the default scale of 0.45 it adds
  // about 15.9 damage.
  const effectiveHpCost = softCap * (1 - Math.exp(-bled / softCap));

  const fromCe = ceCost * ceScale;
  const fromHp = effectiveHpCost * hpScale;
  const fromBlood = spent.blood * atLeastZero(spec.damagePerBlood);
  const fromPierce = spent.pierce * atLeastZero(spec.damagePerPierce);
  const total = fromCe + fromHp + fromBlood + fromPierce + base * baseScale;
  // The base part applies even when no pierce is spent. At a base of 0.15 and 0.15 per layer, two
  // layers ignore 0.45 of the block and four ignore 0.75; the limit is 0.9.
  const ignored = atLeastZero(spec.blockIgnoreBase) + spent.pierce * atLeastZero(spec.blockIgnorePerPierce);
  const blockIgnoreRatio = roundStored(Math.min(0.9, ignored), 4);
  // A conversion deals no damage, yet its parts are still reported. Armor break depends on spent
  // pierce alone: four layers at 0.04 give 0.16, and 0.4 is the most.
  return {
    hpCostForDamage: roundStored(bled, 1),
    effectiveHpCost: roundStored(effectiveHpCost, 3),
    hpDamageSoftCap: roundStored(softCap, 3),
    bloodCeToDamageScale: roundStored(ceScale, 4),
    bloodHpToDamageScale: roundStored(hpScale, 4),
    originalBaseDamage: roundStored(base, 3),
    damageFromCeCost: roundStored(fromCe, 3),
    damageFromHpCost: roundStored(fromHp, 3),
    damageFromBlood: roundStored(fromBlood, 3),
    damageFromPierce: roundStored(fromPierce, 3),
    dynamicDamage: action.bloodConversion ? 0 : roundStored(total, 1),
    blockIgnoreRatio,
    bloodPierceRatio: blockIgnoreRatio,
    armorBreakRatio: roundStored(Math.min(0.4, spent.pierce * atLeastZero(spec.armorBreakPerPierce)), 4),
  };
}

function describeLayers({ resourceBefore: held, resourceAfterPreview: after }: BloodLayerPlan): string[] {
  return [
    `赤血资源｜「血」${held.blood}层/${getStockMax('blood')}，「穿」${held.pierce}层/${getStockMax('pierce')}`,
    `资源变化｜血：${held.blood} → ${after.blood}；穿：${held.pierce} → ${after.pierce}`,
  ];
}

/**
 * Conversions get no line on HP loss, since that loss is not turned into damage for them.
 */
function describeBlow(action: DuelAction, { hpCost }: BloodCosts, damage: BloodDamage): string[] {
  const lines: string[] = [];
  if (!action.bloodConversion && hpCost > 0)
    lines.push(
      `失血折算｜预计实际失血${roundStored(hpCost, 1)}，软上限折算${roundStored(damage.effectiveHpCost, 1)}`,
    );
  if (damage.blockIgnoreRatio > 0)
    lines.push(`穿透预览｜无视格挡${Math.round(100 * damage.blockIgnoreRatio)}%`);
  return lines;
}

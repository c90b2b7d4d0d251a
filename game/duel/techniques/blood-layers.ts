// The layers of 「血」 and 「穿」, which last for the whole battle, and the part that each blood card plays in their
// cycle: it builds blood from what it pays, turns blood into pierce, or spends one of the two.
import { clamp, roundStored } from '../../base/numbers.ts';
import { oncePerWording } from '../actions/words.ts';
import { changeStock, getStock, getStockMax } from '../stocks/stocks.ts';
import type {
  BloodCosts,
  BloodLayerPlan,
  BloodLayers,
  BloodResourceSpec,
  DuelAction,
  DuelBattle,
  DuelResource,
  DuelSide,
} from '../types.ts';

export const BLOOD_FROM_CE: BloodResourceSpec = {
  role: 'blood_stock',
  gainBloodFromCeStepRatio: 0.08,
  gainBloodMax: 3,
};
export const BLOOD_FROM_HP: BloodResourceSpec = {
  role: 'blood_stock',
  gainBloodFromHpStepRatio: 0.025,
  gainBloodMax: 4,
};

/** For cards that bring no spec. The first row that knows an id or a name holds. */
const ROLES: readonly (readonly [RegExp, BloodResourceSpec])[] = [
  [/blood_ce_to_hp|咒力化血/, BLOOD_FROM_CE],
  [/blood_hp_to_ce|血铸咒力/, BLOOD_FROM_HP],
  [
    /blood_manipulation_007|伊芙缇/,
    { role: 'blood_burst', minBlood: 3, consumeBloodMax: 6, damagePerBlood: 8 },
  ],
  [
    /blood_manipulation_008|洛弥瑟珀/,
    {
      role: 'pierce_finisher',
      minPierce: 2,
      consumePierceMax: 4,
      damagePerPierce: 7,
      blockIgnoreBase: 0.15,
      blockIgnorePerPierce: 0.15,
      armorBreakPerPierce: 0.04,
    },
  ],
  [/blood_manipulation_009|维鲁丝缠臂/, { role: 'blood_builder', gainBloodOnActualHp: 2 }],
  [
    /blood_manipulation_010|卡伦朵/,
    {
      role: 'blood_guard',
      minBlood: 2,
      consumeBloodMax: 3,
      guardOutgoingPerBlood: 0.08,
      guardIncomingBase: 0.7,
      guardIncomingPerBlood: 0.1,
      guardReductionCapBase: 2,
      guardReductionCapPerBlood: 1,
    },
  ],
  [
    /blood_manipulation_011|茉希恩/,
    { role: 'pierce_builder', minBlood: 1, consumeBloodMax: 1, gainPierce: 2, damagePerBlood: 5 },
  ],
];

/** A card's own spec holds whole: nothing of the table is mixed into it. */
export function getBloodManipulationResourceSpec(action: DuelAction): Readonly<BloodResourceSpec> {
  return (
    action.bloodResource ??
    action.effect?.special?.bloodResource ??
    action.effects?.special?.bloodResource ??
    findRole(action)
  );
}

export function getBloodLayers(battle: DuelBattle, side: DuelSide): BloodLayers {
  return { blood: whole(getStock(battle, side, 'blood')), pierce: whole(getStock(battle, side, 'pierce')) };
}

/** All or nothing: false when one of the two is short. */
export function takeLayers(battle: DuelBattle, side: DuelSide, cost: BloodLayers): boolean {
  const held = getBloodLayers(battle, side);
  if (cost.blood > held.blood || cost.pierce > held.pierce) return false;
  changeStock(battle, side, 'blood', -cost.blood);
  changeStock(battle, side, 'pierce', -cost.pierce);
  return true;
}

/** The layer that is short, blood first. */
export function findMissingLayers(
  spec: BloodResourceSpec,
  held: BloodLayers,
): { demand: string; held: number } | undefined {
  const blood = whole(spec.minBlood);
  const pierce = whole(spec.minPierce);
  if (held.blood < blood) return { demand: `至少需要${blood}层「血」`, held: held.blood };
  if (held.pierce < pierce) return { demand: `至少需要${pierce}层「穿」`, held: held.pierce };
  return undefined;
}

/** What the card would spend and gain at these costs. It spends first, so never what it gains itself. */
export function planLayers(
  spec: BloodResourceSpec,
  held: BloodLayers,
  { ceCost, hpCost }: BloodCosts,
  { maxHp, maxCe }: DuelResource,
): BloodLayerPlan {
  const missing = findMissingLayers(spec, held);
  const ifPlayable = (layers: number | undefined) => (missing ? 0 : whole(layers));
  const cost = {
    blood: Math.min(held.blood, ifPlayable(spec.consumeBloodMax)),
    pierce: Math.min(held.pierce, ifPlayable(spec.consumePierceMax)),
  };
  const earned =
    getLayerGain(hpCost, maxHp, spec.gainBloodOnActualHp, spec.gainBloodFromHpStepRatio, spec.gainBloodMax) +
    getLayerGain(ceCost, maxCe, spec.gainBloodOnActualCe, spec.gainBloodFromCeStepRatio, spec.gainBloodMax);
  const gain = { blood: Math.min(earned, getStockMax('blood')), pierce: ifPlayable(spec.gainPierce) };
  const after = (layer: keyof BloodLayers) =>
    clamp(held[layer] - cost[layer] + gain[layer], 0, getStockMax(layer));
  return {
    resourceAvailable: !missing,
    unavailableReason: missing?.demand ?? '',
    resourceBefore: held,
    resourceCost: cost,
    resourceGain: gain,
    resourceAfterPreview: { blood: after('blood'), pierce: after('pierce') },
    bloodGain: gain.blood,
    pierceGain: gain.pierce,
    bloodBoostRatio: roundStored(cost.blood / getStockMax('blood'), 4),
  };
}

/** Lets a payment of exactly three steps count as three. */
const TOLERANCE = 1e-7;

/** Even the flat gain needs a real payment. A limit of 0 is none. */
function getLayerGain(paid: number, maximum: number, flat = 0, step = 0, limit = 0): number {
  if (paid <= 0) return 0;
  const gain = whole(flat) + (step > 0 ? Math.floor(paid / Math.max(1, maximum) / step + TOLERANCE) : 0);
  return limit ? Math.min(gain, whole(limit)) : gain;
}

const findRole = oncePerWording(({ id, actionId, cardId, name, label }): BloodResourceSpec => {
  const names = [id, actionId, cardId, name, label].join(' ');
  return ROLES.find(([words]) => words.test(names))?.[1] ?? {};
});

function whole(layers = 0): number {
  return Math.max(0, Math.round(layers));
}

// The two conversions that every owner of blood manipulation holds in every turn. Their real prices are shares.
import { getActorFeatureSnapshot } from '../fighters/snapshot.ts';
import { hasBloodManipulationAccess } from '../stocks/owners.ts';
import type { DuelAction, DuelBattle, DuelEffects, DuelResource } from '../types.ts';
import { BLOOD_FROM_CE, BLOOD_FROM_HP } from './blood-layers.ts';

export function buildBloodManipulationCoreActions(actor: DuelResource, battle: DuelBattle): DuelAction[] {
  if (!hasBloodManipulationAccess(actor, battle)) return [];
  const { ids } = getActorFeatureSnapshot(actor, battle);
  return CONVERSIONS.map((card) => ({ ...card, exclusiveToCharacters: [...ids] }));
}

const CONVERSIONS: readonly DuelAction[] = [
  {
    ...conversionCard('blood_ce_to_hp', '咒力化血', { weightDeltas: { resource: 0.8, sustain: 0.35 } }),
    description: '消耗20%咒力并按实际支付量回复体势；每实际支付8%最大咒力生成1层「血」，最多生成3层。',
    effectSummary: '消耗20%咒力，按实际支付量的65%回复体势（最多回复最大体势18%），并生成至多3层「血」。',
    bloodConversion: 'ce_to_hp',
    bloodCeCostRatio: 0.2,
    bloodCeToHpEfficiency: 0.65,
    bloodResource: BLOOD_FROM_CE,
  },
  {
    ...conversionCard('blood_hp_to_ce', '血铸咒力', {
      weightDeltas: { resource: 0.8, attack: 0.3 },
      selfHpCostNonlethal: true,
    }),
    description: '牺牲10%当前体势并按实际失血回复咒力；每实际失去2.5%最大体势生成1层「血」，最多生成4层。',
    effectSummary: '消耗10%当前体势，按实际失血的65%回复咒力（最多回复最大咒力18%），并生成至多4层「血」。',
    bloodConversion: 'hp_to_ce',
    bloodHpCostRatio: 0.1,
    bloodHpToCeEfficiency: 0.65,
    bloodResource: BLOOD_FROM_HP,
    selfHpCostNonlethal: true,
  },
];

function conversionCard(id: string, name: string, effects: DuelEffects): DuelAction {
  return {
    id,
    actionId: id,
    label: name,
    name,
    cardType: 'resource',
    type: 'blood_manipulation_conversion',
    tags: ['zozo', 'blood_manipulation', name, 'resource'],
    specialHandTags: ['blood_manipulation'],
    sourceTechniqueFamily: 'blood_manipulation',
    normalHandOnly: true,
    guaranteedPerTurn: true,
    retainedPermanent: true,
    apCost: 1,
    cost: { ce: 0 },
    ceCost: 0,
    damage: 0,
    block: 0,
    damageType: 'none',
    scalingProfile: 'blood_conversion',
    accuracyProfile: 'none',
    evasionAllowed: false,
    bloodConversionGainCapRatio: 0.18,
    effect: effects,
    effects,
    risk: 'medium',
    rarity: 'special',
    weight: 99,
  };
}

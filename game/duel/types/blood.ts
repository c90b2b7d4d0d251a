// Blood manipulation: what its cards say, what they come to for their holder, and what a play leaves.

export interface BloodActionFields {
  bloodConversion?: BloodConversion['type'];
  bloodResource?: BloodResourceSpec;
  bloodCeCostRatio?: number;
  bloodHpCostRatio?: number;
  bloodCeCostReduction?: number;
  bloodCeToHpEfficiency?: number;
  bloodHpToCeEfficiency?: number;
  bloodConversionGainCapRatio?: number;
  bloodCeToDamageScale?: number;
  bloodCeToBaseDamageScale?: number;
  bloodHpToDamageScale?: number;
  bloodHpToBaseDamageScale?: number;
  bloodOriginalDamageScale?: number;
  bloodOriginalBaseDamageScale?: number;
  bloodHpCostContributesDamage?: boolean;
  /** What the card printed before its first patch. */
  bloodOriginalBaseDamage?: number;
}

export interface BloodResourceSpec {
  role?: string;
  minBlood?: number;
  minPierce?: number;
  consumeBloodMax?: number;
  consumePierceMax?: number;
  gainBloodOnActualHp?: number;
  gainBloodOnActualCe?: number;
  gainBloodFromHpStepRatio?: number;
  gainBloodFromCeStepRatio?: number;
  gainBloodMax?: number;
  gainPierce?: number;
  damagePerBlood?: number;
  damagePerPierce?: number;
  blockIgnoreBase?: number;
  blockIgnorePerPierce?: number;
  armorBreakPerPierce?: number;
  hpDamageSoftCap?: number;
  guardOutgoingPerBlood?: number;
  guardIncomingBase?: number;
  guardIncomingPerBlood?: number;
  guardReductionCapBase?: number;
  guardReductionCapPerBlood?: number;
}

export interface BloodLayers {
  blood: number;
  pierce: number;
}

/** What a card's player really paid, which may be less than it asked. */
export interface ActualCosts {
  actualCeCost: number;
  actualHpCost: number;
}

/** A blood card as it stands for its holder at this moment. */
export interface BloodRuntime extends BloodCosts, BloodLayerPlan, BloodDamage {
  active: true;
  resourceModelVersion: string;
  resourceRole: string;
  previewLines: string[];
}

export interface BloodCosts {
  ceCost: number;
  hpCost: number;
  /** What the shares are taken of. */
  ceCostBase: number;
  hpCostBase: number;
  temporaryCeOverCap: number;
  temporaryHpOverCap: number;
  settledFromActualCeCost: boolean;
  settledFromActualHpCost: boolean;
}

export interface BloodLayerPlan {
  resourceAvailable: boolean;
  unavailableReason: string;
  resourceBefore: BloodLayers;
  resourceCost: BloodLayers;
  resourceGain: BloodLayers;
  resourceAfterPreview: BloodLayers;
  bloodGain: number;
  pierceGain: number;
  /** The share of a full stock of blood that is spent. */
  bloodBoostRatio: number;
}

export interface BloodDamage {
  hpCostForDamage: number;
  /** What the lost HP count for under the soft cap. */
  effectiveHpCost: number;
  hpDamageSoftCap: number;
  bloodCeToDamageScale: number;
  bloodHpToDamageScale: number;
  originalBaseDamage: number;
  damageFromCeCost: number;
  damageFromHpCost: number;
  damageFromBlood: number;
  damageFromPierce: number;
  dynamicDamage: number;
  /** Both hold the same share. */
  blockIgnoreRatio: number;
  bloodPierceRatio: number;
  armorBreakRatio: number;
}

export interface BloodConversion {
  type: 'ce_to_hp' | 'hp_to_ce';
  hpGain: number;
  ceGain: number;
  ceSpent: number;
  hpSpent: number;
  /** Before is after the payment. */
  beforeHp: number;
  beforeCe: number;
  afterHp: number;
  afterCe: number;
  allowOverCap: true;
}

export type BloodSettlement =
  | { blocked: true; reason?: string }
  | {
      blocked?: undefined;
      before: BloodLayers;
      after: BloodLayers;
      consumedBlood: number;
      consumedPierce: number;
      /** What the stocks could really hold. */
      gainedBlood: number;
      gainedPierce: number;
      persistentAcrossRounds: true;
    };

/** Of a card that was refused for want of layers. */
export interface RefusedBlood extends BloodRuntime {
  resource: { blocked: true };
}

/** Of a card that was played. */
export interface BloodResult extends BloodRuntime, ActualCosts {
  ceCostRatio: number;
  hpCostRatio: number;
  resource?: BloodSettlement | undefined;
  conversion?: BloodConversion | undefined;
  clearedAfterDamage: false;
  resetsOnNextRound: false;
  persistentAcrossRounds: true;
}

// 星之怒: what its cards say, the bird that they call, and what a play leaves.
import type { DuelSide, UnitControl, UnitStats } from '../types.ts';

export interface StarRageActionFields extends PelldryxScales {
  /** "mass_attack", "mass_defense", "pelldryx" or "black_hole"; any other card only pays and gains mass. */
  starRageEffect?: string;
  starRagePelldryxUnit?: PelldryxSpec;
  starRageMassCost?: number;
  starRageSummonMassCost?: number;
  starRageRecallMassCost?: number;
  starRageMassGain?: number;
  starRageRecallMassGain?: number;
  starRageConsumeAllMass?: boolean;
  starRageOutgoingScale?: number;
  starRageIncomingScale?: number;
  starRageIncomingReductionCap?: number;
  starRageDamageReductionCap?: number;
  starRageBlackHoleBaseDamagePerMass?: number;
  starRageBlackHoleBlockIgnorePerMass?: number;
  starRageBlackHoleBlockIgnoreOffset?: number;
  starRageBlackHoleSelfHpCostBaseRatio?: number;
  starRageBlackHoleSelfHpCostPerMassRatio?: number;
  starRageBlackHoleSelfHpCostOffsetRatio?: number;
}

/** How far the bird's blow follows its owner's cursed energy and martial skill. */
export interface PelldryxScales {
  starRageCePoolDamageScale?: number;
  starRageCePoolMaxMultiplier?: number;
  starRageMartialDamageScale?: number;
  starRageMartialMaxMultiplier?: number;
}

export interface PelldryxSpec extends UnitStats, PelldryxScales {
  cardId?: string;
  name?: string;
  label?: string;
}

/** Fixed when the card comes into the pool; it is spent against the mass that is left when it lands. */
export interface StarRageRuntime {
  active: true;
  massBefore: number;
  /** A copy counts as having the mass that it needs. */
  massEffective: number;
  massCost: number;
  massGain: number;
  pelldryxRecall: boolean;
  consumeAllMass: boolean;
  /** The mass of a black hole; 0 for any other card. */
  blackHoleN: number;
  ysmeerArsenalCopiedSpecialResourceBypass: boolean;
}

export interface StarRageResult {
  massBefore: number;
  massAfter: number;
  consumed: number;
  /** What the card promises, also where the stock cannot hold it. */
  gained: number;
  singleCardBonus: number;
  blackHoleN?: number;
  blockIgnoreRatio?: number;
  pelldryxBuff?: { unitId: string; unitName: string; previousDamageScale: number; damageScale: number };
  pelldryx?: { recalled: boolean; unitId: string; unitName: string };
}

export type PelldryxLogEntry = {
  round: number;
  actorSide: DuelSide;
  actionId: string;
  unitId: string;
  unitName: string;
} & (
  | { reason: 'star-rage-pelldryx-summon'; cardId: string; unitCardId: string; control: UnitControl }
  | { reason: 'star-rage-pelldryx-recall' }
);

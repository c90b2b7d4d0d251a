// 黑鸟操术: what its cards say, and what a play leaves.

export interface BlackBirdActionFields {
  blackBirdSpec?: BlackBirdSpec;
}

export interface BlackBirdSpec {
  /** "attack", "defense", "boost" or "gain"; any other card only pays. */
  effect?: string;
  featherCost?: number;
  /** Is taken from the limit of the stock. */
  maxFeatherCost?: number;
  effectMultiplier?: number;
  defenseRatio?: number;
  reductionCap?: number;
  gain?: number;
}

export interface FeatherCosts {
  featherCost: number;
  maxFeatherCost: number;
}

export interface BlackBirdRuntime extends FeatherCosts {
  active: true;
  effect: string;
  feathersBefore: number;
  maxFeathersBefore: number;
  effectMultiplier: number;
  ysmeerArsenalCopiedSpecialResourceBypass: boolean;
}

export interface BlackBirdResult {
  effect: string;
  feathersBefore: number;
  feathersAfter: number;
  maxFeathersBefore: number;
  maxFeathersAfter: number;
  consumed: number;
  maxConsumed: number;
  gained: number;
  effectMultiplier: number;
}

// 投射咒法: what its cards say, the statuses that they put on, and what a play leaves.

export interface ProjectionActionFields {
  projectionSorcery?: ProjectionSpec;
  /** The share of its previewed damage that is dealt, unless it is a battle card. */
  projectionDamageSettlementRatio?: number;
  /** Settles the turn's frames even when it is not the last card. */
  projectionSettleTurn?: boolean;
}

export interface ProjectionSpec {
  /** "frame_break", "self_bind", "frame_shield", "sync" or "overdrive". */
  effect?: string;
  minFrame?: number;
  requiresAnotherCard?: boolean;
  uniqueOnlyBaseDamageBonus?: number;
  nonUniqueBaseDamageBonus?: number;
  blockIgnoreRatio?: number;
  frameCost?: number;
  frameGain?: number;
  incomingHpScale?: number;
  incomingHpReductionCap?: number;
  frameGainPerDamage?: number;
  maxFrameGainOnDamage?: number;
  shieldMaxHpRatio?: number;
  shieldRounds?: number;
  reflectTrueDamageRatio?: number;
  damageScale?: number;
  extraFrameIfTurnDamageOver?: number;
  extraFrameGain?: number;
}

export interface ProjectionRuntime {
  active: true;
  frameBefore: number;
  selectedCount: number;
  effect: string;
  ysmeerArsenalCopiedSpecialResourceBypass: boolean;
}

export interface ProjectionStatusFields {
  /** Of the self-bound frame: the damage that gives one frame, the most that it gives, and those given so far. */
  frameGainPerDamage?: number;
  maxFrameGain?: number;
  gainedFrame?: number;
  /** Of the frame shield. */
  reflectTrueDamageRatio?: number;
}

export interface ProjectionResult {
  runtime?: ProjectionRuntime | undefined;
  immediate?: ProjectionImmediate | undefined;
  settlement?: ProjectionSettlement | undefined;
  reflect?: ProjectionReflect | undefined;
}

/** `transient`: the player has no frames, and nothing happened. */
export type ProjectionImmediate = { specialRuntime: true } & (
  | { transient: true }
  | ({ effect: string; frameBefore: number; frameAfter: number } & ProjectionEffectValues)
);

/** Each effect tells its own. */
export interface ProjectionEffectValues {
  frameCost?: number;
  incomingHpScale?: number;
  incomingHpReductionCap?: number;
  shield?: number;
  damageScale?: number;
  overdriveDamageThreshold?: number;
  overdriveFrameGain?: number;
}

export interface FrameChange {
  frame: number;
  /** What was asked for, also where the bounds did not let it happen. */
  delta: number;
  lockoutUntilRound: number;
}

export interface ProjectionSettlement extends Omit<FrameChange, 'frame'> {
  frameBefore: number;
  frameAfter: number;
  damage: number;
}

export interface ProjectionReflect {
  reflected: number;
  beforeHp: number;
  afterHp: number;
  source: 'projection_frame_shield';
}

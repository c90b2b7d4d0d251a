// What each side has left to fight with, and the log of how it changed.

import type { JsonRecord } from '../../base/json.ts';
import type { ConstitutionId } from '../../character/constitutions.ts';
import type { DuelCharacterProfile, DuelSide, KarveltSlot, ProjectionStatusFields } from '../types.ts';

/** What one side has left to fight with. HP is shown as 体势, CE as 咒力; both are kept to one decimal. */
export interface DuelResource {
  side: DuelSide;
  /** Of a fighter that was put together for one battle. */
  id?: string;
  profileId: string;
  name: string;
  characterCardProfile: DuelCharacterProfile;
  specialHandTags: string[];
  特殊手札: string[];
  explicitSpecialHandTags: string[];
  hp: number;
  maxHp: number;
  ce: number;
  maxCe: number;
  /** Regained each round, and the same as a share of `maxCe`. */
  ceRegen: number;
  regenRatio: number;
  isZeroCe: boolean;
  hasCe: boolean;
  /** From 0 to 1. */
  stability: number;
  domain: DuelDomainGauge;
  statusEffects: DuelStatusEffect[];
  /** By how much HP or CE stands above its maximum; absent while it does not. */
  temporaryHpOverCap?: number;
  temporaryCeOverCap?: number;
  specialConstitutions?: ConstitutionId[];
}

/** A fighter's domain and how close it is to collapse. */
export interface DuelDomainGauge {
  active: boolean;
  load: number;
  /** At this load the domain melts down; 0 is a fighter without a domain. */
  threshold: number;
  /** `load` over `threshold`, at most 1.5. */
  meltdownRisk: number;
  turnsActive: number;
  name?: string;
  label?: string;
}

/** A named, timed mark on one side. Most ids stand once on a resource; all windows count in turns. */
export interface DuelStatusEffect extends ProjectionStatusFields {
  id: string;
  label?: string;
  /** Strength or number of layers; absent or 0 counts as 1. */
  value?: number;
  /** Turns left; 999 and more last until something removes the status. */
  rounds?: number;
  /** The turn in which it was put on or renewed: that turn does not shorten it. */
  appliedTurn?: number;
  /** First and last turn on which it counts; 0 or absent is open. */
  triggerRound?: number;
  expiresRound?: number;
  expiresAfterRound?: number;
  category?: string;
  /** The technique that put it on. */
  source?: string;
  statusType?: 'abnormal';
  /** Says something to the player and changes nothing. */
  displayOnly?: boolean;
  /** Its holder was just saved by a miracle, and is open to a follow-up. */
  miracleFollowupWindow?: boolean;
  /** An area technique that its holder dodges does not even graze him. */
  mythicalBeastAmberAoeFullDodge?: boolean;

  /** Factors on what its holder deals and takes, and what it adds to its holder's rates. */
  outgoingScale?: number;
  incomingHpScale?: number;
  incomingCeScale?: number;
  domainLoadScale?: number;
  techniqueWeightScale?: number;
  evasionBonus?: number;
  hitRateModifier?: number;
  regenScaleBonus?: number;
  stacks?: number;
  /** The most layers that it can have. */
  max?: number;
  /** The maintenance card that granted it. */
  actionId?: string;
  /** A shield: its `value` is what it can still absorb. */
  duelShield?: boolean;
  /** What the gauntlet boss's slash shield may still prevent. */
  remainingReduction?: number;
  /** His slash guard is lowered, for the length of a hand that answers his attack. */
  karveltCounterDefenseWindow?: true;
  /** Of the window in which a scripted enemy was answered: how well, and what his pressure added to its scale. */
  responseTier?: string;
  pressureScalePenalty?: number;
  unconscious?: boolean;

  /** Of damage that a domain leaves for a later round. */
  sourceDomainName?: string;
  sourceSide?: DuelSide;
  sourceActionId?: string;
  blockIgnoreRatio?: number;
}

export interface DuelResourceState {
  schema: 'vesk-battle-runtime-resource-state';
  version: string;
  status: string;
  battleId: string;
  seed: string;
  replayKey: string;
  /** A copy of the battle's `round`. */
  round: number;
  /** Of the left side, and of the right one. */
  p1: DuelResource;
  p2: DuelResource;
  /** Newest first. */
  resourceLog: DuelResourceLogEntry[];
  residualLog: DuelResourceLogEntry[];
}

/** Whom an entry is about: one side, a challenger who waits in the gauntlet, or the battlefield. */
export type LoggedSide = DuelSide | KarveltSlot | 'neutral' | '';

export interface DuelResourceLogEntry {
  round: number;
  side: LoggedSide;
  title: string;
  detail: string;
  type: string;
  category: string;
  categoryLabel: string;
  /** The numbers and flags that changed. */
  delta: JsonRecord;
  battleId: string;
  seed: string;
}

/**
 * What a side's actions leave behind for the rest of one turn. Factors multiply and start at 1, bonuses and
 * budgets add up and start at 0.
 */
export interface DuelActionContext {
  turn: number;
  outgoingScale: number;
  incomingHpScale: number;
  incomingCeScale: number;
  sureHitScale: number;
  domainPressureScale: number;
  manualAttackScale: number;
  domainLoadScale: number;
  cardBlockIncomingHpScale: number;
  /** The share of the guards that bring a budget, and what is left of it; 0 sets no limit. */
  cappedIncomingHpScale: number;
  incomingHpReductionCap: number;
  evasionBonus: number;
  nextAttackAoe: boolean;
  nextAttackAoeDamageScale: number;
  consumeOutgoingScaleOnDamage: boolean;
  weightDeltas: Record<string, number>;
  actionLabels: string[];
}

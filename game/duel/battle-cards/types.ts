// The records of direct battle as the documents under `data/battle/` hold them. In a card, what does not apply
// is null, false or an empty list, never left out.

import type { JsonRecord } from '../../base/json.ts';
import type { DuelRank } from '../../character/ranks.ts';
import type { BaseStat } from '../types.ts';
import type { ScalingCoefficient } from './coefficients.ts';
import type { ACCURACY_PROFILES, CARD_RISKS, CARD_SOURCES, DOMAIN_ACTION_SCOPES } from './format.ts';

export type CardSource = (typeof CARD_SOURCES)[number];
export type CardRisk = (typeof CARD_RISKS)[number];
export type AccuracyProfile = (typeof ACCURACY_PROFILES)[number];
export type DomainActionScope = (typeof DOMAIN_ACTION_SCOPES)[number];

export interface BattleCardsDocument extends JsonRecord {
  cards: BattleCard[];
}

export interface BattleCharactersDocument extends JsonRecord {
  characters: BattleCharacter[];
}

export interface BattleDomainsDocument extends JsonRecord {
  domains: BattleDomain[];
}

export interface BattleCard {
  id: string;
  name: string;
  /** Its role: "attack", "support", "summon", "defense", or that of a domain's own cards. */
  type: string;
  /** What the player reads. */
  summary: string;
  cost: BattleCardCost;
  effect: BattleCardEffect;
  accuracy: {
    profile: AccuracyProfile;
    hitRate: number | null;
    modifier: number;
    evasionAllowed: boolean;
    onMiss: { damageScale: number | null; keepCard: boolean };
  };
  /** The first that is no general word names the family to which the card belongs ... */
  tags: string[];
  /** ... unless this list names one. */
  matchTags: string[];
  /** Where it may be offered: "normal", "domain", "trial_allowed". */
  contexts: string[];
  requirements: {
    blocksOnHardClosePressure: boolean | null;
    domainActive: boolean | null;
    minFrame: number | null;
    minVirtualMass: number | null;
    mythicalBeastAmberState: string | null;
    requiresOwnCurseSpiritUnit: boolean | null;
    requiresLimitlessBlueRedConvergence?: boolean | null;
  };
  /** Cards are offered from the heaviest to the lightest. */
  weight: number;
  risk: CardRisk;
  summon: BattleCardSummon;
  /** The domain of `domains.json` and the action of its owner that the card carries out. */
  domain: { id: string | null; action: string | null };
  /** A card with characters belongs to them alone. */
  exclusive: { characters: string[]; archetypes: string[]; variants: string[] };
  selection: {
    guaranteed: boolean;
    retention: 'none' | 'battle' | 'permanent';
    ignoreLimit: boolean;
    doesNotCountTowardLimit: boolean;
    lockReason: string | null;
  };
  scaling: BattleCardScaling;
}

export interface BattleCardCost {
  /** Action points, cursed energy, HP. */
  ap: number;
  ce: number;
  hp: number;
  /** False: the cursed energy is paid as written, whoever plays the card. */
  affectedByEfficiency?: boolean;
}

export interface BattleCardEffect {
  damage: number;
  damageType: string;
  ceDamage: number;
  /** In hundredths of the target's stability. */
  stabilityDamage: number;
  /** Below 0 it is relief. */
  domainLoad: number;
  domainPressure: number;
  healing: number;
  block: number;
  shield: number;
  effects: BattleCardOperation[];
  /** Read by the mechanics of single techniques, and by this layer where `BattleCardSpecial` says so. */
  special: BattleCardSpecial & JsonRecord;
}

export interface BattleCardSpecial {
  atomicEffects?: unknown[];
  dynamicResourceCost?: {
    resource?: string;
    basis?: 'max' | 'current';
    ratio: number;
    mode?: 'replace' | 'add';
    affectedByEfficiency?: boolean;
  };
  blockIgnoreRatio?: number;
  domainActionScope?: DomainActionScope;
  resourceGainTiming?: 'onUse' | 'onHit';
  tacticalResourceGain?: number;
  disasterResourceGain?: number;
}

/** One thing that a card does beside its numbers; `op` says which. */
export interface BattleCardOperation {
  cardIds: string[] | null;
  condition: unknown;
  consume: unknown;
  delta: number | null;
  duration: number | null;
  family: string | null;
  freeUse: boolean | null;
  nonlethal: boolean | null;
  op: string;
  pool: string | null;
  rangeAdjustment: unknown;
  rangeAdjustmentDamageScale: number | null;
  ratio: number | null;
  resource: string | null;
  sourceField: string | null;
  stage: string | null;
  stacking: string | null;
  status: BattleCardStatus | null;
  statusId: string | null;
  target: string | null;
  timing: string | null;
  unlockKey: string | null;
  value: number | null;
}

export interface BattleCardStatus {
  id: string;
  label: string;
  rounds: number;
  value: number | null;
  outgoingScale: number | null;
  incomingHpScale: number | null;
  incomingCeScale: number | null;
  hitRateModifier: number | null;
  evasionBonus: number | null;
  techniqueWeightScale: number | null;
  domainLoadScale: number | null;
}

export interface BattleCardSummon {
  unitId: string | null;
  name: string | null;
  /** Units with the same key can be called once a battle. */
  uniqueKey: string | null;
  lane: string | null;
  entryDamageDisabled: boolean;
  unit: {
    hp: number;
    damage: number;
    block: number;
    damageReductionRatio: number;
    blockIgnoreRatio: number;
    accuracyProfile: AccuracyProfile;
    damageType: string;
  } | null;
  guard: { protectOwner: boolean; interceptsOpponentAttacks: boolean; priority: number } | null;
  maintenance: { ceCost: number; mandatoryWhileAnyUnitTag: string | null } | null;
}

/** How a card's numbers grow with the ranks of who plays it. */
export type BattleCardScaling = { source: CardSource } & Record<ScalingCoefficient, number>;

export interface BattleCharacter {
  id: string;
  name: string;
  stats: Record<BaseStat, DuelRank> & JsonRecord;
  traits: string[];
  /** The families whose cards this character is dealt. */
  cardTags: string[];
  /** Of `domains.json`; empty for a character without a domain. */
  domainId: string;
  flags: Partial<Record<CharacterFlag, boolean>>;
}

export type CharacterFlag =
  | 'hasCe'
  | 'ceLimited'
  | 'hasInnateTechnique'
  | 'hasDomainAccess'
  | 'isZeroCe'
  | 'isCurse'
  | 'isIncarnated'
  | 'usesCursedTools'
  | 'hasRctOutputAccess'
  | 'isKarveltBoss';

export interface BattleDomain {
  id: string;
  name: string;
  ownerId: string;
  type: string;
  barrier: { type: string; completion: string; switchability: string; behavior: JsonRecord };
  sureHit: { enabled: boolean; type: string; description: string };
  effects: { id: string; label: string; description: string }[];
  /** What its owner can do while the domain stands, and what the other side can. */
  actions: BattleDomainAction[];
  opponentActions?: BattleDomainAction[];
  resource: {
    ceCostRatio: number;
    domainLoadBase: number;
    domainLoadGrowth: number;
    stabilityPressure: number;
  };
  /** Ids of the answers that it is meant to meet. */
  counterplay: string[];
  tags: string[];
}

export interface BattleDomainAction {
  id: string;
  label: string;
  status?: string;
  role: 'owner' | 'prosecution' | 'defense';
  description: string;
  cost: { ceRatio: number; minCe: number };
  effects: JsonRecord;
  risk: CardRisk;
  tags?: string[];
}

// Domains: what one is, what it leaves on a battle once it is open, and the trial and the jackpot that two of them hold.
import type { CardRisk } from '../battle-cards/types.ts';
import type {
  DomainTrialContext,
  DuelDomainSubPhase,
  DuelEffects,
  DuelSide,
  PerSide,
  TrialOverrides,
  TrialRights,
} from '../types.ts';
import type {
  DUEL_DOMAIN_BARRIER_LABELS,
  DUEL_DOMAIN_COMPLETION_LABELS,
  DUEL_DOMAIN_SWITCH_LABELS,
} from '../vocabulary.ts';

export type DomainBarrierType = keyof typeof DUEL_DOMAIN_BARRIER_LABELS;
export type DomainCompletion = keyof typeof DUEL_DOMAIN_COMPLETION_LABELS;
export type DomainSwitchability = keyof typeof DUEL_DOMAIN_SWITCH_LABELS;

/** The form of a domain, with every gap filled. */
export interface DomainBarrier {
  barrierType: DomainBarrierType;
  domainCompletion: DomainCompletion;
  domainSwitchability: DomainSwitchability;
  barrierBehavior: BarrierBehavior;
}

export interface BarrierBehavior {
  /** Free words; the shipped ones are "low", "medium", "high" and "extreme". */
  escapeDifficulty: string;
  externalBreakRisk: string;
  sureHitStability: string;
  domainLoadModifier: number;
  counterplayModifier: BarrierCounterplay;
}

/** How far a barrier yields to each answer: 1 is neutral, more is more. */
export type BarrierCounterplay = Record<
  'domainClash' | 'simpleDomain' | 'hollowWickerBasket' | 'zeroCeBypass' | 'physicalBreak',
  number
>;

export interface DomainBarrierModifiers extends Omit<DomainBarrier, 'barrierBehavior'> {
  escapeDifficulty: string;
  externalBreakRisk: string;
  physicalBreakScale: number;
  counterplayScale: BarrierCounterplay;
  domainLoadScale: number;
  sureHitScale: number;
  pressureScale: number;
  manualAttackScale: number;
}

/** A shipped domain, or one made from a fighter's script. It is shared: nobody writes into it. */
export interface DomainProfile extends DomainBarrier, TrialOverrides {
  id: string;
  ownerId: string;
  /** Empty for a shipped domain. */
  ownerName: string;
  domainName: string;
  /** "rule_trial" and "jackpot_rule" open a sub-phase; the others differ only in their numbers and tags. */
  domainClass: string;
  effectTags: string[];
  resourceRules: { domainLoadBase: number; domainLoadGrowth: number; stabilityPressure: number };
  /** What its owner can do while it stands, and what the accused of a trial can. */
  domainActions: DomainActionTemplate[];
  opponentActions: DomainActionTemplate[];
  /** For the player's eyes only. */
  domainEffects: { id: string; label: string; description: string }[];
  domainScript?: DomainScript;
  source?: string;
}

/** What a fighter's own domain does when it opens. Authors write it: `readDomainScript` is its door. */
export interface DomainScript {
  id?: string;
  language?: string;
  domainName?: string;
  scriptType?: string;
  activation?: string;
  /** Only told: any answer that takes hold blocks the script. */
  blockedBy?: string[];
  effectTags?: string[];
  barrierType?: string;
  domainCompletion?: string;
  resourceRules?: { domainLoadBase?: number; stabilityPressure?: number };
  effects?: DomainScriptEffects;
  fallback?: { strategy?: string; damage?: number; reason?: string };
  effectSummary?: string;
  /** Nobody knows what this domain does, so it does nothing. */
  intentionalNoEffect?: boolean;
  source?: string;
}

export interface DomainScriptEffects {
  damage?: number;
  nextRoundDamage?: number;
  opponentCeDamage?: number;
  /** In hundredths. */
  opponentStabilityDelta?: number;
  /** The damage of a script that does nothing else. */
  placeholderDamage?: number;
  blockIgnoreRatio?: number;
  skipOpponentNextCard?: boolean;
  grantExecutionSword?: boolean;
  forceTrialHands?: boolean;
  initializePoxCountdown?: boolean;
  poxCountdownValue?: number;
  poxCoffinStatus?: boolean;
}

/** A move that exists only inside a domain, as its document gives it. */
export interface DomainActionTemplate extends Omit<DomainActionFields, `domain${string}`> {
  id: string;
  label: string;
  description?: string;
  cost?: { ceRatio: number; minCe: number };
  effects?: DuelEffects;
  risk?: CardRisk;
  tags?: string[];
  logTemplate?: string;
}

/** What marks a card as a domain's own move. */
export interface DomainActionFields
  extends Partial<TrialRights>,
    Pick<TrialOverrides, 'trialSubjectType' | 'trialEligibility' | 'verdictVocabulary' | 'notes'> {
  domainSpecific?: boolean;
  domainProfileId?: string;
  domainName?: string;
  domainClass?: string;
  domainRole?: string;
  /** What the template says: "owner", "prosecution", "trial_control" or "defense". */
  role?: string;
  domainOwnerSide?: DuelSide;
  /** It is offered only against one class of accused. */
  targetSpecific?: boolean;
  targetClassProfileId?: string;
}

/** The keys of a card's `effects` that a domain, a trial or a jackpot carries out. */
export interface DomainEffects {
  /** On the load of the domain's owner, whoever plays the card. */
  ownerDomainLoadDelta?: number;
  evidencePressureDelta?: number;
  defensePressureDelta?: number;
  trialRoundDelta?: number;
  heavyVerdictRiskDelta?: number;
  selfIncriminationRiskDelta?: number;
  verdictProgress?: number | boolean;
  denyCharge?: boolean;
  redirectTrialTarget?: string;
  requestConfiscationTarget?: string;
  requestVerdict?: boolean;
  jackpotGaugeDelta?: number;
  jackpotRoundDelta?: number;
  jackpotProgress?: boolean;
  claimJackpot?: boolean;
}

export type DomainResponseId =
  | 'domain_clash'
  | 'simple_domain_guard'
  | 'hollow_wicker_basket_guard'
  | 'falling_blossom_emotion'
  | 'zero_ce_domain_bypass'
  | 'domain_survival_guard';

/** What a fighter can set against a domain. */
export interface DomainResponseProfile {
  canExpandDomain: boolean;
  hasSimpleDomain: boolean;
  hasHollowWickerBasket: boolean;
  hasFallingBlossomEmotion: boolean;
  hasZeroCeBypass: boolean;
  /** Only told: it opens no answer. */
  hasCursedToolBreak: boolean;
  responseTier: DomainResponseId | 'none';
  /** Exactly one while a domain threatens, else none. */
  allowedDomainResponseActions: DomainResponseId[];
}

/** What an answer did to a domain as it opened. Only one that took hold has the optional fields. */
export interface DomainResponseImpact {
  effective: boolean;
  weakened: boolean;
  scale: number;
  label: string;
  actionId?: string;
  barrierType?: DomainBarrierType;
  detail?: string;
}

/** The domain that a side has opened. */
export interface DomainProfileState extends DomainBarrier {
  ownerSide: DuelSide;
  domainId: string;
  domainName: string;
  ownerName: string;
  domainClass: string;
  barrierModifiers: DomainBarrierModifiers;
  effectTags: string[];
  profile: DomainProfile;
  /** Something has taken the edge off it: an answer, another domain, or its own load. */
  weakened: boolean;
  specialEffectEffective: boolean;
  specialEffectBlockType:
    | ''
    | 'unrevealed'
    | 'actor_domain_inactive'
    | 'opponent_domain_active'
    | 'domain_response';
  specialEffectBlockReason: string;
  effectDisclosure: 'implemented' | 'unrevealed';
  responseActionId: string;
  responseLabel: string;
  responseDetail: string;
  barrierHint: string;
  /** A turn. */
  roundStarted: number;
  status: 'CANDIDATE';
}

export interface DomainFields {
  domainProfileStates: PerSide<DomainProfileState>;
  /** The one that opened last. */
  domainProfileState?: DomainProfileState | null;
  /** "left:3:ketrow_serathune": a domain opens once for a side and a turn. */
  domainProfileActivations: string[];
  /** A finished one stays for the player to read, until the next takes its place. */
  domainSubPhase: DuelDomainSubPhase | null;
  domainTrialContext: DomainTrialContext | null;
}

// The two domains that change the game itself: a trial with evidence and a verdict, and a jackpot.
import type { DuelSide } from '../types.ts';

export type DuelDomainSubPhase = TrialSubPhase | JackpotSubPhase;

export type TrialSubjectType =
  | 'human'
  | 'curse_user'
  | 'incarnated'
  | 'intelligent_curse'
  | 'instinct_curse'
  | 'shikigami'
  | 'cursed_tool'
  | 'cursed_object'
  | 'unknown';

export type TrialEligibility =
  'full' | 'partial' | 'exorcism_ruling' | 'redirect_to_controller' | 'object_confiscation' | 'none';

export type VerdictKey = 'insufficient' | 'light' | 'confiscation' | 'execution';

/** A profile may name one of its own, which is judged like "legal". */
export type VerdictVocabulary = 'legal' | 'incarnated' | 'exorcism' | 'controller' | 'object' | (string & {});

export type TrialStatus = 'pending' | 'full' | 'partial' | 'weakened' | 'suppressed' | 'resolved' | 'none';

export type TrialEndReason =
  | 'verdictResolved'
  | 'domainMeltdown'
  | 'domainManuallyEnded'
  | 'domainOwnerDefeated'
  | 'domainResponseDisrupted'
  | 'battleEnded'
  | 'ineligibleTarget';

export interface TrialRights {
  hasLegalAgency: boolean;
  hasSelfAwareness: boolean;
  canDefend: boolean;
  canRemainSilent: boolean;
}

/** What a fighter or a domain may say of the accused, in place of what the court would find. */
export interface TrialOverrides extends Partial<TrialRights> {
  trialSubjectType?: string;
  /** One for all, or one for each subject type and a "default". */
  trialEligibility?: string | Partial<Record<TrialSubjectType | 'default', string>>;
  verdictVocabulary?: VerdictVocabulary;
  verdictLabels?: Partial<Record<VerdictKey, string>>;
  notes?: string;
}

/** What the court takes the accused for. */
export interface TrialSubject extends TrialRights {
  trialSubjectType: TrialSubjectType;
  trialEligibility: TrialEligibility;
  verdictVocabulary: VerdictVocabulary;
  targetLabel: string;
  eligibilityLabel: string;
  phaseLabel: string;
}

export interface TrialTargetProfile extends TrialSubject {
  verdictLabels: Record<VerdictKey, string>;
  notes: string;
  status: 'CANDIDATE';
}

/** The numbers that the cards of a trial move. */
export interface TrialValues {
  /** To 10, and to 8. */
  evidencePressure: number;
  defensePressure: number;
  /** From 1 to 6. Cards move it; the battle's clock does not. */
  trialRound: number;
  /** Each to 5: the first pushes the verdict up, the second down. */
  heavyVerdictRisk: number;
  selfIncriminationRisk: number;
}

interface SubPhase {
  owner: DuelSide;
  defender: DuelSide;
  domainId: string;
  domainName: string;
  status: 'CANDIDATE';
}

/** What the end of its domain writes on a sub-phase of either kind. */
interface SubPhaseEnd {
  /** It is over, with a verdict or without. */
  verdictResolved: boolean;
  trialStatus: TrialStatus;
  trialEndReason: TrialEndReason | '';
  endedByMeltdown?: boolean;
  endedByRelease?: boolean;
  endedByDefeat?: boolean;
}

export interface TrialSubPhase extends SubPhase, SubPhaseEnd, TrialSubject, TrialValues {
  type: 'trial';
  verdictLabels: Record<VerdictKey, string>;
  targetNotes: string;
  /** Once ready, always ready. */
  verdictReady: boolean;
  violenceRestricted: boolean;
  /** An answer weakened the domain as it opened. */
  responseEffective: boolean;
  responseScale: number;
  responseActionId: string;
  responseLabel: string;
  responseDetail: string;
  verdict?: string;
  verdictKey?: VerdictKey;
  redirectTrialTarget?: string;
  confiscationTarget?: string;
}

/** Its gauge is a counter of its owner. */
export interface JackpotSubPhase extends SubPhase, Partial<SubPhaseEnd> {
  type: 'jackpot';
  /** From 1 to 6, moved by cards. */
  jackpotRound: number;
  jackpotReady: boolean;
  jackpotResolved: boolean;
  jackpotResult?: 'jackpotStateCandidate';
}

export interface TrialResponseStatus {
  responseType: string;
  responseLabel: string;
  responseDetail: string;
  responseEffective: boolean;
  suppressedByDomainResponse: boolean;
}

/** What the player is shown of the last trial domain, also where no trial came of it. */
export interface DomainTrialContext extends TrialSubject {
  owner: DuelSide;
  target: DuelSide;
  /** The first optional four are missing where the context was only worked out from a sub-phase. */
  ownerName?: string;
  targetName?: string;
  trialTargetProfile?: TrialTargetProfile;
  roundStarted?: number;
  /** The turn of the verdict. */
  roundJudged?: number;
  domainId: string;
  domainName: string;
  responseStatus: TrialResponseStatus;
  trialStatus: TrialStatus;
  trialEndReason: TrialEndReason | '';
  status: 'CANDIDATE';
  verdict?: string;
  verdictKey?: VerdictKey;
}

/** What a domain's own move did beside its usual effects. The numbers are changes. */
export type DomainActionResult =
  | { trial: TrialCardResult | TrialRefusal | TrialVerdictResult }
  | { jackpot: JackpotResult }
  | { domainActionId: string; domainProfileId: string };

export interface TrialCardResult extends TrialValues {
  verdictReady: boolean;
}

export interface TrialRefusal {
  blocked: true;
  reason: 'cannotDefend' | 'cannotRemainSilent';
  trialSubjectType: TrialSubjectType;
}

export interface TrialVerdictResult
  extends Pick<TrialValues, 'evidencePressure' | 'defensePressure'>,
    Pick<TrialSubject, 'trialSubjectType' | 'trialEligibility' | 'verdictVocabulary'> {
  verdict: string;
  verdictKey: VerdictKey;
  verdictResolved: true;
}

export interface JackpotResult {
  jackpotGauge: number;
  jackpotRound?: number;
  jackpotReady: boolean;
  /** Only of a claim. */
  jackpotResolved?: boolean;
  status?: 'jackpotStateCandidate';
}

// Open domains, and the trial and the jackpot that two of them hold.
import type { JsonRecord } from '../../base/json.ts';
import type { DuelSide, PerSide } from '../types.ts';

/** The domain that a side has opened. */
export interface DomainProfileState extends JsonRecord {
  profile?: JsonRecord;
  /** An answer of the other side has taken the edge off it. */
  weakened?: boolean;
}

/** A trial or a jackpot inside a rule domain. */
export interface DuelDomainSubPhase extends JsonRecord {
  type: 'trial' | 'jackpot';
  owner: DuelSide;
  violenceRestricted?: boolean;
  verdictResolved?: boolean;
  jackpotResolved?: boolean;
  endedByMeltdown?: boolean;
  trialEndReason?: string;
  trialStatus?: string;
}

export interface DomainFields {
  domainProfileStates: PerSide<DomainProfileState>;
  domainSubPhase: DuelDomainSubPhase | null;
  domainTrialContext: JsonRecord | null;
}

// What the player is shown of a trial domain: whom it judges, how it was answered, and where the trial stands.
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  DomainProfile,
  DomainResponseImpact,
  DomainTrialContext,
  DuelBattle,
  DuelDomainSubPhase,
  DuelResource,
  TrialResponseStatus,
  TrialSubPhase,
  TrialTargetProfile,
} from '../types.ts';
import { buildDuelTrialTargetProfile, pickTrialSubject } from './accused.ts';

/** The answer that met a trial domain as it opened, under the names by which the trial keeps it. */
export type TrialResponse = Partial<
  Pick<
    TrialSubPhase,
    'responseEffective' | 'responseScale' | 'responseActionId' | 'responseLabel' | 'responseDetail'
  >
>;

/** What is known of a trial before it opens. */
export interface TrialOpening extends TrialResponse {
  trialTargetProfile?: TrialTargetProfile;
}

export type TrialContextOptions = TrialOpening &
  Partial<Pick<DomainTrialContext, 'trialStatus' | 'trialEndReason'>>;

/** It takes the place of the battle's context. */
export function buildDuelDomainTrialContext(
  domain: DomainProfile,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  options: TrialContextOptions = {},
): DomainTrialContext {
  const target = options.trialTargetProfile ?? buildDuelTrialTargetProfile(battle[opponent.side], domain);
  battle.domainTrialContext = {
    owner: actor.side,
    target: opponent.side,
    ownerName: actor.name,
    targetName: opponent.name,
    domainId: domain.id,
    domainName: domain.domainName,
    trialTargetProfile: target,
    ...pickTrialSubject(target),
    responseStatus: describeTrialResponse(options),
    trialStatus: options.trialStatus ?? (options.responseEffective ? 'weakened' : 'pending'),
    trialEndReason: options.trialEndReason ?? '',
    roundStarted: getDuelActionTurnNumber(battle),
    status: 'CANDIDATE',
  };
  return battle.domainTrialContext;
}

/** The battle's context; without one, what follows from its trial. That is not stored. */
export function getDuelActiveTrialContext(
  battle: DuelBattle,
  subPhase: DuelDomainSubPhase | null = battle.domainSubPhase,
): DomainTrialContext | null {
  if (battle.domainTrialContext || subPhase?.type !== 'trial') return battle.domainTrialContext;
  return {
    owner: subPhase.owner,
    target: subPhase.defender,
    domainId: subPhase.domainId,
    domainName: subPhase.domainName,
    ...pickTrialSubject(subPhase),
    responseStatus: describeTrialResponse(subPhase),
    trialStatus: subPhase.verdictResolved ? 'resolved' : getRunningStatus(subPhase),
    trialEndReason: subPhase.trialEndReason,
    status: 'CANDIDATE',
  };
}

export function toTrialResponse(impact: DomainResponseImpact): Required<TrialResponse> {
  return {
    responseEffective: impact.effective,
    responseScale: impact.scale,
    responseActionId: impact.actionId ?? '',
    responseLabel: impact.label,
    responseDetail: impact.detail ?? '',
  };
}

export function describeTrialResponse(response: TrialResponse): TrialResponseStatus {
  const { responseEffective = false, responseActionId = '', responseLabel, responseDetail = '' } = response;
  return {
    responseType: responseActionId,
    responseLabel: responseLabel || (responseEffective ? '已削弱' : '无硬防线'),
    responseDetail,
    responseEffective,
    suppressedByDomainResponse: responseEffective,
  };
}

export function getRunningStatus({ responseEffective }: TrialResponse): 'weakened' | 'full' {
  return responseEffective ? 'weakened' : 'full';
}

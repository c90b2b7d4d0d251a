// A trial opens: the accused is classified, the record is written, and both sides get the court's cards.
import { formatNumber } from '../../base/format.ts';
import { clamp, roundStored } from '../../base/numbers.ts';
import { invalidateDuelActionChoices } from '../choices.ts';
import { appendDuelDomainProfileLog } from '../domains/log.ts';
import type { ResourceLogCategory } from '../resources/log.ts';
import { addOrRefreshDuelStatusEffect } from '../statuses.ts';
import { updateDuelDomainTrialContext } from '../sub-phase.ts';
import type {
  DomainProfile,
  DuelBattle,
  DuelResource,
  TrialEligibility,
  TrialSubPhase,
  TrialTargetProfile,
} from '../types.ts';
import { buildDuelTrialTargetProfile, pickTrialSubject } from './accused.ts';
import {
  buildDuelDomainTrialContext,
  describeTrialResponse,
  getRunningStatus,
  type TrialOpening,
} from './trial-context.ts';
import { replaceDuelTrialHands } from './trial-hands.ts';

/** It takes the place of any sub-phase. An accused who cannot be tried leaves that as it was, and gives null. */
export function createDuelTrialSubPhase(
  domain: DomainProfile,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  opening: TrialOpening = {},
): TrialSubPhase | null {
  const target = opening.trialTargetProfile ?? buildDuelTrialTargetProfile(battle[opponent.side], domain);
  // Past this point the eligibility can no longer be `none`, for which STARTS has no entry.
  if (target.trialEligibility === 'none') {
    dismissCase(domain, actor, opponent, battle, target);
    return null;
  }

  const start = STARTS[target.trialEligibility];
  const {
    responseEffective = false,
    responseActionId = '',
    responseLabel = '',
    responseDetail = '',
  } = opening;
  // A missing scale or 0 becomes 0.65, and the rest is held between 0.22 and 0.95, so an effective
  // response never multiplies by 0 or by 1. A scale of 0.1 becomes 0.22. Without an effective
  // response the given scale is ignored and 1 is used.
  const responseScale = responseEffective ? clamp(opening.responseScale || 0.65, 0.22, 0.95) : 1;
  const { verdictVocabulary, targetLabel, eligibilityLabel, phaseLabel, ...subject } =
    pickTrialSubject(target);
  // Evidence starts at the eligibility's figure times the scale: a redirected trial of 1.4 met at
  // 0.65 comes to 0.91 before rounding, and a full trial starts at 0 at any scale. The response
  // does not touch `verdictReady`, so a weakened exorcism ruling still opens with its verdict
  // ready.
  const trial: TrialSubPhase = {
    type: 'trial',
    owner: actor.side,
    defender: opponent.side,
    domainId: domain.id,
    domainName: domain.domainName,
    ...subject,
    verdictVocabulary,
    verdictLabels: { ...target.verdictLabels },
    targetLabel,
    eligibilityLabel,
    phaseLabel,
    targetNotes: target.notes,
    evidencePressure: roundStored(start.evidence * responseScale, 1),
    defensePressure: 0,
    trialRound: 1,
    verdictReady: start.isReady,
    verdictResolved: false,
    violenceRestricted: true,
    heavyVerdictRisk: 0,
    selfIncriminationRisk: 0,
    responseEffective,
    responseScale,
    responseActionId,
    responseLabel,
    responseDetail,
    trialStatus: getRunningStatus(opening),
    trialEndReason: '',
    status: 'CANDIDATE',
  };
  battle.domainSubPhase = trial;
  // Both hands are built from the record, since the moves depend on the subject type, the
  // eligibility and the rights stored in it.
  replaceDuelTrialHands(battle, domain, trial);
  // The context is brought in line with the record, so that what the player is shown agrees with
  // the trial as it opened.
  updateDuelDomainTrialContext(battle, {
    ...pickTrialSubject(trial),
    responseStatus: describeTrialResponse(trial),
    trialStatus: trial.trialStatus,
    trialEndReason: '',
  });
  // Choices worked out from the old hands no longer hold once the court's cards are dealt.
  invalidateDuelActionChoices(battle);

  const course = responseEffective
    ? `领域应对已削弱规则推进，初始证据压力按 ${formatNumber(responseScale)} 倍保留。`
    : '证据压力与辩护压力开始记录，暴力行为受到限制。';
  appendDuelDomainProfileLog(battle, {
    side: actor.side,
    title: '审判子阶段',
    type: start.logType,
    detail: `${actor.name} 的${domain.domainName}把战斗拉入${trial.phaseLabel}；审判对象：${trial.targetLabel}，裁定类型：${trial.eligibilityLabel}，判决语义：${trial.verdictVocabulary}。${course}`,
  });
  return trial;
}

/** The less an accused can say for itself, the further along its trial begins. */
const STARTS: Readonly<
  Record<
    Exclude<TrialEligibility, 'none'>,
    { evidence: number; isReady: boolean; logType: ResourceLogCategory }
  >
> = {
  full: { evidence: 0, isReady: false, logType: 'trialTarget' },
  partial: { evidence: 0.4, isReady: false, logType: 'trialTarget' },
  exorcism_ruling: { evidence: 1.2, isReady: true, logType: 'exorcismRuling' },
  redirect_to_controller: { evidence: 1.4, isReady: true, logType: 'controllerRedirect' },
  object_confiscation: { evidence: 1.8, isReady: true, logType: 'objectConfiscation' },
};

/**
 * No sub-phase is set and no hand is dealt; the case leaves a context, a status on the accused and
 * a log entry.
 */
function dismissCase(
  domain: DomainProfile,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  target: TrialTargetProfile,
): void {
  // An existing context is not rebuilt, since building puts a new one in its place. The update
  // must come after, because a context built here starts as `pending` with no end reason.
  if (!battle.domainTrialContext)
    buildDuelDomainTrialContext(domain, actor, opponent, battle, { trialTargetProfile: target });
  updateDuelDomainTrialContext(battle, { trialStatus: 'none', trialEndReason: 'ineligibleTarget' });
  addOrRefreshDuelStatusEffect(opponent, { id: 'trialTargetIneligibleCandidate', label: '非审判主体' });
  appendDuelDomainProfileLog(battle, {
    side: actor.side,
    title: '审判目标类型不成立',
    type: 'trialTarget',
    detail: `${actor.name} 的${domain.domainName}尝试进入审判规则，但审判对象为${target.targetLabel}，裁定类型为${target.eligibilityLabel}；审判子阶段不完整展开，只保留规则压力。${target.notes}`,
  });
}

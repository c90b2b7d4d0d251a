// A trial in words: for its card, for the line above the hand, and for the entries of the log. A trial domain leaves
// a context also where no trial came of it, so everything here can be told without one.

import { formatNumber } from '../../../../game/base/format.ts';
import { getDuelResourceSideLabel } from '../../../../game/duel/resources/log.ts';
import { inferTrialEndReason } from '../../../../game/duel/sub-phases/lifecycle.ts';
import { getDuelTrialTargetLabel } from '../../../../game/duel/sub-phases/subject-types.ts';
import { getDuelActiveTrialContext } from '../../../../game/duel/sub-phases/trial-context.ts';
import {
  getDuelTrialEligibilityLabel,
  getDuelTrialEndReasonLabel,
  getDuelTrialPhaseLabel,
  getDuelTrialStatusLabel,
} from '../../../../game/duel/sub-phases/trial-labels.ts';
import { nameVerdict } from '../../../../game/duel/sub-phases/verdict.ts';
import type { DomainTrialContext, DuelBattle, TrialSubPhase } from '../../../../game/duel/types.ts';

/**
 * Puts the state of a trial into finished strings, so that whatever displays them needs no rules
 * of its own. getDuelTrialDisplayMeta needs a context and gives undefined without one; the running
 * trial is optional and is taken from the battle's sub-phase. The describe functions choose their
 * words by whether that trial exists, and most fall back on the context when it does not. This
 * type is derived from the function's result, so a field added there appears here by itself.
 */
export type TrialDisplayMeta = NonNullable<ReturnType<typeof getDuelTrialDisplayMeta>>;

export function getDuelTrialDisplayMeta(battle: DuelBattle) {
  const context = getDuelActiveTrialContext(battle);
  if (!context) return undefined;
  // A sub-phase of another type counts as no trial, and the context then speaks alone.
  const trial = battle.domainSubPhase?.type === 'trial' ? battle.domainSubPhase : undefined;
  // All four come from the same source, so a trial's fields are never mixed with those of the
  // context.
  const { owner, trialSubjectType, trialEligibility, verdictVocabulary } = trial ?? context;
  // The accused is called `defender` on a trial and `target` on a context, which is why this one
  // cannot join the line above.
  const target = trial?.defender ?? context.target;
  const response = describeResponse(context, trial);
  // Without a trial the second test holds as well, so an effective response marks the stage as
  // weakened until a trial's verdict is resolved.
  const isWeakened = response.isEffective && !trial?.verdictResolved;
  // Names use `||`, so an empty one falls through to the name kept in the context and then to the
  // side's label. The pressures test the trial and not the number, so a pressure of zero is still
  // shown as a figure.
  return {
    ownerName: battle[owner].name || context.ownerName || getDuelResourceSideLabel(owner),
    targetName: battle[target].name || context.targetName || getDuelResourceSideLabel(target),
    targetLabel: `审判对象：${getDuelTrialTargetLabel(trialSubjectType)}`,
    verdictType: getDuelTrialEligibilityLabel(trialEligibility),
    ...describeVocabulary(verdictVocabulary),
    currentStage: describeStage(context, trial) + (isWeakened ? '（被削弱）' : ''),
    responseLabel: response.label,
    responseResult: response.result,
    evidence: trial ? formatNumber(trial.evidencePressure) : '未进入',
    defense: trial ? formatNumber(trial.defensePressure) : '未进入',
    trialRound: trial ? formatNumber(trial.trialRound) : '-',
    verdictState: describeVerdict(context, trial),
    violenceBan: describeViolenceBan(context, trial),
    trialEndReasonLabel: getDuelTrialEndReasonLabel(
      trial?.trialEndReason || context.trialEndReason || inferEndReason(trial),
    ),
  };
}

type Trial = TrialSubPhase | undefined;

function describeResponse({ responseStatus: known }: DomainTrialContext, trial: Trial) {
  // Either source is enough: a trial that says false does not cancel an effective response
  // recorded in the context. The texts below prefer the trial's wording.
  const isEffective = trial?.responseEffective || known.responseEffective;
  const detail = trial?.responseDetail || known.responseDetail || '领域应对削弱了完整审判推进。';
  return {
    isEffective,
    label: trial?.responseLabel || known.responseLabel || (isEffective ? '已削弱' : '无硬防线'),
    result: isEffective ? `目标已识别但审判规则未完整成立；${detail}` : '完整审判规则持续推进。',
  };
}

function describeVocabulary(vocabulary: string): { evidenceLabel: string; scopeNote: string } {
  if (vocabulary === 'exorcism')
    return { evidenceLabel: '残秽证据 / 咒力罪证', scopeNote: '目标按咒灵规则处理。' };
  if (vocabulary === 'object' || vocabulary === 'controller')
    return { evidenceLabel: '操控链 / 物件记录', scopeNote: '目标不是独立被告，改为追查操控链或处理对象。' };
  // Every vocabulary not named above ends here, so a new one gets this neutral wording until it
  // has a branch.
  return { evidenceLabel: '残秽证据 / 行动记录', scopeNote: '这里只显示裁定与术式限制，不替角色追加罪名。' };
}

function describeStage(context: DomainTrialContext, trial: Trial): string {
  if (!trial) return getDuelTrialStatusLabel(context.trialStatus);
  // Resolved is tested before ready, so a trial with both flags set reads as over. describeVerdict
  // keeps the same order.
  if (trial.verdictResolved) return '规则子阶段结束';
  const phase = getDuelTrialPhaseLabel(trial.trialEligibility);
  // The round is shown only while the verdict is not ready: in round 2 the phase is followed by
  // "R2", and once it is ready the phase stands alone.
  return trial.verdictReady ? phase : `${phase} R${formatNumber(trial.trialRound)}`;
}

function describeVerdict(context: DomainTrialContext, trial: Trial): string {
  if (!trial) return context.trialStatus === 'resolved' ? '已结束' : '目标已识别';
  if (trial.verdictResolved) return trial.verdict || '已结算';
  // The name is worked out from the trial as it stands now, so it can still change before the
  // verdict is resolved.
  return trial.verdictReady ? `可申请判决，现在会判：${nameVerdict(trial)}` : '未就绪';
}

function describeViolenceBan({ responseStatus }: DomainTrialContext, trial: Trial): string {
  if (!trial) return responseStatus.responseEffective ? '被削弱' : '未生效';
  // A resolved verdict lifts the ban even if the restriction flag is still set.
  return trial.violenceRestricted && !trial.verdictResolved ? '生效' : '解除';
}

function inferEndReason(trial: Trial): string {
  // inferTrialEndReason is asked only after a meltdown, a release or a verdict. A running trial,
  // or none, gives "ongoing".
  const isOver = trial?.endedByMeltdown || trial?.endedByRelease || trial?.verdictResolved;
  return isOver ? inferTrialEndReason(trial) : 'ongoing';
}

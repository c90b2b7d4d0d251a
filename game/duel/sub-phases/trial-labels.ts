// What a trial calls things.
import { readKey } from '../../base/json.ts';
import { authoredText } from '../authored.ts';
import type { TrialEligibility, TrialSubPhase, VerdictKey } from '../types.ts';

/** What names no eligibility gives the fallback. */
export function normalizeDuelTrialEligibility(
  value: unknown,
  fallback?: TrialEligibility | '',
): TrialEligibility {
  // An empty fallback counts as none, hence `||`: an unreadable value with '' gives `partial`.
  return readEligibility(value) ?? (fallback || 'partial');
}

export function readEligibility(value: unknown): TrialEligibility | undefined {
  const name = authoredText(value).trim();
  // Older names are translated first: `limited` gives `partial`, and `no_trial` gives `none`. A
  // name in neither table gives undefined, which leaves the fallback to the caller.
  return OLDER_ELIGIBILITIES.get(name) ?? readKey(ELIGIBILITY_LABELS, name);
}

export function getDuelTrialEligibilityLabel(eligibility: unknown): string {
  // Only current names are known here, and anything else gets the label of `partial`, so an older
  // name must go through normalizeDuelTrialEligibility first.
  return ELIGIBILITY_LABELS[readKey(ELIGIBILITY_LABELS, eligibility) ?? 'partial'].name;
}

export function getDuelTrialPhaseLabel(eligibility: unknown): string {
  return ELIGIBILITY_LABELS[readKey(ELIGIBILITY_LABELS, eligibility) ?? 'partial'].phase;
}

export function getDuelTrialVerdictLabel(
  trial: Pick<TrialSubPhase, 'verdictLabels'>,
  key: VerdictKey,
  fallback: string,
): string {
  // An empty label counts as missing and gives the fallback.
  return trial.verdictLabels[key] || fallback;
}

/** A status or a reason without a label is shown as it is. */
export function getDuelTrialStatusLabel(status?: string | null): string {
  // Null, undefined and '' are all read as `pending`.
  return labelIn(STATUS_LABELS, status || 'pending');
}

export function getDuelTrialEndReasonLabel(reason?: string | null): string {
  // A running trial keeps '' as its end reason, which is read here as `ongoing`.
  return labelIn(END_REASON_LABELS, reason || 'ongoing');
}

/**
 * The keys double as the list of valid names for readEligibility, so an eligibility added here
 * becomes readable there too.
 */
const ELIGIBILITY_LABELS: Readonly<Record<TrialEligibility, { name: string; phase: string }>> = {
  full: { name: '完整审判', phase: '审判中' },
  partial: { name: '部分审判', phase: '部分审判中' },
  exorcism_ruling: { name: '祓除裁定', phase: '祓除裁定中' },
  redirect_to_controller: { name: '指向操控者', phase: '操控链裁定中' },
  object_confiscation: { name: '咒具没收 / 封锁', phase: '没收判定中' },
  none: { name: '不适用', phase: '对象不适用' },
};

const OLDER_ELIGIBILITIES = new Map<string, TrialEligibility>([
  ['eligible', 'full'],
  ['limited', 'partial'],
  ['uncertain', 'partial'],
  ['ineligible', 'none'],
  ['no_trial', 'none'],
]);

const STATUS_LABELS = {
  full: '审判中',
  partial: '部分审判中',
  weakened: '审判规则被削弱',
  suppressed: '目标已识别，审判规则未完整成立',
  pending: '审判准备中',
  resolved: '审判已结束',
  none: '未进入审判',
};

const END_REASON_LABELS = {
  verdictResolved: '判决完成',
  domainMeltdown: '领域熔断',
  domainManuallyEnded: '主动解除领域',
  domainResponseDisrupted: '领域对抗破坏',
  insufficientCeOrStability: '咒力不足',
  battleEnded: '战斗结束',
  ineligibleTarget: '对象不适用',
  ongoing: '未结束 / 持续中',
  none: '未进入审判',
};

function labelIn<Name extends string>(labels: Readonly<Record<Name, string>>, name: string): string {
  const known = readKey(labels, name);
  return known ? labels[known] : name;
}

// The verdict weighs the case, passes the sentence, and closes the court with its domain.
import { formatNumber } from '../../base/format.ts';
import { roundStored } from '../../base/numbers.ts';
import { appendDuelDomainProfileLog } from '../domains/log.ts';
import type { ResourceLogCategory } from '../resources/log.ts';
import { changeStability, clampDuelResource, getDuelResourcePair } from '../resources/resource.ts';
import { retellForViewer } from '../sides.ts';
import { addOrRefreshDuelStatusEffect } from '../statuses.ts';
import { closeDuelDomain, updateDuelDomainTrialContext } from '../sub-phase.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  DuelBattle,
  TrialEligibility,
  TrialSubPhase,
  TrialValues,
  TrialVerdictResult,
  VerdictKey,
} from '../types.ts';
import { findSentence } from './sentences.ts';
import { SUBJECT_RULES } from './subject-types.ts';
import {
  addExecutionSwordToHand,
  confiscateVerdictHandCards,
  removeTrialCardsFromHandState,
} from './trial-hands.ts';
import { getDuelTrialVerdictLabel } from './trial-labels.ts';

/** Whether the case is ripe is the gate's question. `before` is the trial as it stood before the card. */
export function resolveDuelTrialVerdict(
  trial: TrialSubPhase,
  battle: DuelBattle,
  before: Pick<TrialValues, 'evidencePressure' | 'defensePressure'>,
): { trial: TrialVerdictResult } {
  // Both fighters are found through the trial, not through whoever played the card, so the
  // sentence falls on the same sides whoever asked for it.
  const owner = getDuelResourcePair(battle, trial.owner);
  const accused = getDuelResourcePair(battle, trial.defender);
  // Weighed before the sentence changes either fighter. The key is settled first because the name,
  // the sentence, the load and the confiscation all depend on it.
  const verdictKey = weighCase(trial);
  const verdict = nameVerdict(trial, verdictKey);

  const sentence = findSentence(verdictKey, verdict, trial);
  for (const status of sentence.owner ?? []) addOrRefreshDuelStatusEffect(owner, status);
  for (const status of sentence.accused ?? []) addOrRefreshDuelStatusEffect(accused, status);
  let detail = retellForViewer(sentence.detail, trial.owner, battle);
  if (verdictKey === 'confiscation') detail += confiscate(trial, battle);
  // A failed case costs the owner more: 6 load and 0.02 stability, against 4 load for any other
  // verdict. Both are applied before the domain is closed.
  owner.domain.load += verdictKey === 'insufficient' ? 6 : 4;
  if (verdictKey === 'insufficient') changeStability(owner, -0.02);

  Object.assign(trial, { verdictReady: true, verdict, verdictKey });
  updateDuelDomainTrialContext(battle, {
    verdict,
    verdictKey,
    roundJudged: getDuelActionTurnNumber(battle),
  });
  // The verdict is already on the trial and in the domain's context by now. The steps below still
  // read the trial through the parameter, so they do not depend on the battle keeping it.
  closeDuelDomain(battle, owner, 'verdictResolved');
  owner.domain.turnsActive = 0;
  removeTrialCardsFromHandState(battle, trial.owner);
  removeTrialCardsFromHandState(battle, trial.defender);
  // Comes after both hands have been cleared of trial cards, so that the sweep runs over a hand
  // without the new sword.
  if (sentence.grantsSword) {
    addExecutionSwordToHand(battle, trial.owner);
    detail += ' 处刑人之剑已直接加入布拉文手牌，并标记为不会被普通刷新移除。';
  }
  // Clamped once the statuses, the load and the closing of the domain have all had their effect.
  clampDuelResource(owner);
  clampDuelResource(accused);
  announce(trial, battle, verdict, detail);

  // The two pressures are changes since `before`, whereas the log entry gives the totals.
  return {
    trial: {
      evidencePressure: roundStored(trial.evidencePressure - before.evidencePressure, 1),
      defensePressure: roundStored(trial.defensePressure - before.defensePressure, 1),
      verdict,
      verdictKey,
      trialSubjectType: trial.trialSubjectType,
      trialEligibility: trial.trialEligibility,
      verdictVocabulary: trial.verdictVocabulary,
      verdictResolved: true,
    },
  };
}

/** As it would be passed now. */
export function nameVerdict(trial: TrialSubPhase, verdictKey = weighCase(trial)): string {
  // Without a key the trial is weighed on the spot, which lets a caller ask for the name before
  // judgement. The resolver passes the key it has, so name and sentence rest on the same weighing.
  return getDuelTrialVerdictLabel(trial, verdictKey, SUBJECT_RULES.human.verdicts[verdictKey]);
}

/** How much of the case against each kind of accused counts. */
export const LIABILITY: Readonly<Record<TrialEligibility, number>> = {
  full: 1,
  partial: 0.92,
  exorcism_ruling: 0.88,
  redirect_to_controller: 0.82,
  object_confiscation: 0.78,
  none: 0.9,
};

/**
 * Thresholds are tested from the highest down. Evidence 6, defence 2 and heavy risk 1 weigh 6 -
 * 0.9 + 0.6 = 5.7: execution at full liability. Under object_confiscation the same case counts 5.7
 * * 0.78 = 4.446, a confiscation, and no pressure however high can turn that kind into an
 * execution.
 */
export function weighCase(trial: TrialSubPhase): VerdictKey {
  const pressure = getVerdictPressure(trial);
  if (pressure >= 5 && trial.trialEligibility !== 'object_confiscation') return 'execution';
  if (pressure >= 4.4) return 'confiscation';
  return pressure >= 2.3 ? 'light' : 'insufficient';
}

export function getVerdictPressure(trial: TrialSubPhase): number {
  // Self-incrimination lowers the pressure, and more so for a self-aware accused: a risk of 2
  // takes off 0.7, or 0.24 without self-awareness.
  const confession = (trial.hasSelfAwareness ? 0.35 : 0.12) * trial.selfIncriminationRisk;
  const weight =
    trial.evidencePressure - 0.45 * trial.defensePressure + 0.6 * trial.heavyVerdictRisk - confession;
  // Rounded, so that a case which weighs exactly a threshold reaches it.
  return roundStored(weight * LIABILITY[trial.trialEligibility], 6);
}

/** Answers what the log says of it. */
function confiscate(trial: TrialSubPhase, battle: DuelBattle): string {
  // This call acts on the hand of the accused, so the function is not a mere formatter and must
  // run once per verdict.
  const { count, targetKind } = confiscateVerdictHandCards(battle, trial.defender);
  const finding =
    targetKind === 'cursed_tool'
      ? '检测到咒具标签，没收所有咒具手札'
      : '未检测到咒具标签，没收所有玄契相关手札';
  return ` 手牌没收：${finding}，共 ${count} 张。`;
}

/**
 * Keyed by the trial's verdict vocabulary. A word not listed here is logged as a plain 'verdict'.
 */
const LOG_TYPES = new Map<string, ResourceLogCategory>([
  ['exorcism', 'exorcismRuling'],
  ['object', 'objectConfiscation'],
  ['controller', 'controllerRedirect'],
]);

function announce(trial: TrialSubPhase, battle: DuelBattle, verdict: string, detail: string): void {
  const yesOrNo = (holds: boolean): string => (holds ? 'yes' : 'no');
  const subject = `审判对象：${trial.targetLabel}，裁定类型：${trial.eligibilityLabel}，判决语义：${trial.verdictVocabulary}，法律主体 ${yesOrNo(trial.hasLegalAgency)}，自我意识 ${yesOrNo(trial.hasSelfAwareness)}。`;
  const numbers = `证据压力 ${formatNumber(trial.evidencePressure)}，辩护压力 ${formatNumber(trial.defensePressure)}，重判风险 ${formatNumber(trial.heavyVerdictRisk)}。`;
  appendDuelDomainProfileLog(battle, {
    side: trial.owner,
    title: `裁定结果：${verdict}`,
    type: LOG_TYPES.get(trial.verdictVocabulary) ?? 'verdict',
    detail: `${trial.domainName}结算：${detail} ${subject}${numbers}审判子阶段结束，战斗回到普通流程。`,
  });
}

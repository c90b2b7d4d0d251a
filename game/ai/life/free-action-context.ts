// What a model is told when it reads a free action: the wheel and its result, the life so far, and what it may answer.
import { APP_BUILD_VERSION } from '../../base/build.ts';
import { copyJson, pickFields } from '../../base/json.ts';
import {
  getAiFreeBias,
  getAiFreeInfluenceDisplayName,
  getAiFreeInfluenceExplanation,
  normalizeAiFreeText,
} from '../../life-wheel/free-action/free-action.ts';
import { getWeightedOptions } from '../../life-wheel/odds/draw.ts';
import type { WheelRecord } from '../../life-wheel/result-types.ts';
import {
  buildStrengthSnapshot,
  type StrengthSnapshot,
  scoreToHundred,
} from '../../life-wheel/strength/strength-snapshot.ts';
import type { WheelTask } from '../../life-wheel/types.ts';
import { getTaskWheel } from '../../life-wheel/wheel-data.ts';
import { getStateSummaryRows } from '../../records/state-summary.ts';
import { state } from '../../state/state.ts';
import { AI_FREE_BIAS_KEYS } from '../../state/story-flags.ts';
import { type AiCapabilityLedger, buildAiCapabilityLedger, roundForPayload } from './capability-ledger.ts';

/**
 * Takes the result already settled for this node as anchorText and sends it again as
 * selectedLegalResult, the name the rules use for it. The model is thus asked to read the action
 * around a fixed result, not to choose one.
 */
export function buildAiFreeAnalysisPayload(task: WheelTask, actionText: string, anchorText: string) {
  // Blank defaults keep these keys in the request, since JSON leaves out undefined values.
  const { nodeId, title = '', stage = '', why = '' } = task;
  const strength = buildStrengthSnapshot();
  // The ledger gets the same snapshot that is described below. Building a second one would do the
  // work twice and could let the two sections differ.
  const capabilityLedger = buildAiCapabilityLedger(strength);
  return {
    schema: 'vesk-life-ai-free-analysis-request',
    version: 1,
    buildVersion: APP_BUILD_VERSION,
    language: 'zh-CN',
    actionText: normalizeAiFreeText(actionText),
    anchorText: normalizeAiFreeText(anchorText),
    task: { nodeId, title, stage, why },
    legalCandidates: listLegalCandidates(task),
    selectedLegalResult: normalizeAiFreeText(anchorText),
    stateSummary: Object.fromEntries(getStateSummaryRows()),
    lifeState: buildAiLifeState(capabilityLedger),
    capabilityLedger,
    strength: strength && describeStrength(strength),
    recentRecords: state.records.slice(-14).map(describeRecord),
    allowedInfluenceKeys: AI_FREE_BIAS_KEYS.map((key) => ({
      key,
      displayName: getAiFreeInfluenceDisplayName(key),
      explanation: getAiFreeInfluenceExplanation(key),
    })),
    generationRules: GENERATION_RULES,
  };
}

/**
 * Sent to the model as they stand. They name fields of the payload, such as selectedLegalResult,
 * legalCandidates and capabilityLedger, so renaming one of those means changing the sentence as
 * well.
 */
const GENERATION_RULES = [
  'AI自由解析必须只把玩家文字解析为行动倾向、软扩展钩子和后续权重影响。',
  '当前正式结果必须使用 selectedLegalResult / legalCandidates，不得由 AI 生成不存在的正式结果。',
  '必须核对 capabilityLedger、strength、lifeState、recentRecords 和 legalCandidates；玩家没有的术式、领域、反转术式、咒具或硬资源不得写成已使用。',
  '可以提出关键节点之间的侦查、撤退、保护、谈判、修炼准备、束缚代价等过程钩子，但必须能收束回合法主线结果。',
  '不得直接改写角色生死、阵营、最终战胜负、核心角色命运或当前节点结果。',
];

/**
 * Lists what the wheel could still give at this node. A task without a wheel has an empty list.
 */
function listLegalCandidates(task: WheelTask) {
  const wheel = getTaskWheel(task);
  return (wheel ? getWeightedOptions(wheel, task) : [])
    .filter(({ weight }) => weight > 0)
    .slice(0, 24)
    .map(({ index, text, weight }) => ({ index, text, weight }));
}

/**
 * Identity, grade and abilities are taken from the ledger rather than from the flags, so the two
 * sections of a request cannot contradict each other on them.
 */
function buildAiLifeState(ledger: AiCapabilityLedger) {
  const { flags, answers } = state;
  // Most gaps are filled with ?? and so keep a stored blank. The corlandis outcome uses ||
  // instead, so that a blank third-party outcome also gives way to the spectator's result.
  // Histories are cut from the end: the last 12 influences and the last 16 bridge events.
  return copyJson({
    flags: {
      identity: ledger.identity,
      startTime: flags.startTime ?? '',
      location: flags.location ?? '',
      faction: ledger.faction,
      sorcererGrade: ledger.visibleGrade,
      dead: flags.dead,
      hasInnateTechnique: ledger.hasInnateTechnique,
      hasDomain: ledger.canUseDomainExpansion,
      hasCursedTool: ledger.hasCursedTools,
      velinOutcome: flags.velinOutcome ?? '',
      corlandisOutcome: flags.corlandisThirdPartyOutcome || flags.corlandisSpectatorResult || '',
      morvaneEntryStage: flags.morvaneEntryStageLabel ?? '',
      morvaneNerfDetails: flags.morvaneNerfDetails ?? [],
      aiFreeInteractionCount: flags.aiFreeInteractionCount ?? 0,
      aiFreeFactionHint: flags.aiFreeFactionHint ?? '',
      aiFreeLastInfluence: flags.aiFreeLastInfluence ?? '',
    },
    // Each earlier action stands here once, in the player's words and without its long explanation.
    aiFreeInfluences: flags.aiFreeInfluences.slice(-12).map(({ analysis: _analysis, ...told }) => told),
    aiFreeBridgeEvents: flags.aiFreeBridgeEvents.slice(-16),
    aiFreeWeightBias: getAiFreeBias(),
    // In words alone: the results themselves hold all that was ever analysed.
    answers: Object.fromEntries(Object.entries(answers).map(([nodeId, { text }]) => [nodeId, text])),
  });
}

/**
 * Close to the ledger's hidden scores but under the snapshot's own names: what is build there is
 * abilityBuildBonus here. It also adds the grade floor and the whole combat profile. The caller
 * checks for a missing snapshot first.
 */
function describeStrength(strength: StrengthSnapshot) {
  return {
    resource: roundForPayload(strength.resource),
    control: roundForPayload(strength.control),
    body: roundForPayload(strength.body),
    growth: roundForPayload(strength.growth),
    abilityBuildBonus: roundForPayload(strength.abilityBuildBonus),
    gradeEffectiveScore: roundForPayload(strength.gradeEffectiveScore),
    ...pickFields(strength, ['resourceScore100', 'controlScore100', 'bodyScore100', 'growthScore100']),
    abilityBuildBonusScore100: scoreToHundred(strength.abilityBuildBonus),
    gradeEffectiveScore100: roundForPayload(strength.gradeEffectiveScore),
    ...pickFields(strength, ['gradeFloor', 'instantCombatProfile']),
  };
}

/**
 * Picks named fields, so anything else a record holds stays out of the request. A record without a
 * selection mode is told as random, and one without a bridge gets null.
 */
function describeRecord(record: WheelRecord) {
  const {
    id,
    nodeId = '',
    title,
    stage = '',
    result,
    selectionMode = 'random',
    aiFreeBridge = null,
  } = record;
  return { id, nodeId, title, stage, result, selectionMode, aiFreeBridge };
}

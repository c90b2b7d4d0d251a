// After a free action in the story two short wheels tell how it unfolds and what it costs. They leave a state of
// body or mind and a slight leaning, never a new result of the story itself.
import { appendLimited } from '../../base/lists.ts';
import { clamp, roundTo } from '../../base/numbers.ts';
import { includesAny } from '../../base/text.ts';
import { state } from '../../state/state.ts';
import { AI_FREE_BIAS_KEYS, type AiFreeBiasKey } from '../../state/story-flags.ts';
import { isBaseAttributeTask } from '../abilities/synergy.ts';
import { hasTechniqueNow, isZeroCursedEnergyHeavenlyRestriction } from '../answers.ts';
import { AI_FREE_BRIDGE_BLOCKED_NODE_IDS, AI_FREE_BRIDGE_TASK_LIMIT } from '../constants.ts';
import { isStoryOutcomeTask } from '../odds/story-weights.ts';
import type { WheelDrawResult } from '../result-types.ts';
import type { TaskOption, WheelTask } from '../types.ts';
import {
  buildAiFreeAssistTrace,
  getAiFreeBias,
  getTopAiFreeInfluenceTags,
  normalizeAiFreeText,
  parseAiFreeInfluence,
  raiseAiFreeBias,
} from './free-action.ts';
import type { AiFreeAssistTrace, AiFreeBridgePhase } from './free-action-types.ts';

/** Puts the bridge before everything that waits. Called for every accepted result; most lead to none. */
export function enqueueAiFreeBridgeTasks(
  sourceTask: WheelTask | null | undefined,
  result: WheelDrawResult | null | undefined,
  parentRecordId: number,
): void {
  // Three conditions must hold: a task, a result, and a fitting moment. A result whose task was no
  // free action ends here without touching the queue or the counter.
  if (!sourceTask || !result || !shouldEnqueueAiFreeBridgeTasks(sourceTask, result)) return;
  const { aiFreeInteraction: interaction, aiFreeInfluence, aiFreeAssistTrace } = result;
  // With `||` an empty anchor also falls back to the drawn text, so the trace has a result to
  // refer to whenever the draw has one.
  const anchorText = interaction?.anchorText || result.text;
  // The influence and trace stored with the result are preferred, since they may hold what the AI
  // service understood. Reading the words again is the fallback and finds only the local
  // tendencies.
  const influence = aiFreeInfluence ?? parseAiFreeInfluence(interaction?.text ?? '', anchorText);
  const trace = aiFreeAssistTrace ?? buildAiFreeAssistTrace(influence, anchorText);
  // The builder makes two tasks and the limit is two, so the slice drops nothing until one of them
  // changes. A lower limit would keep the strategy wheel and lose the consequence wheel.
  const tasks = buildAiFreeBridgeTasks(sourceTask, parentRecordId, trace).slice(0, AI_FREE_BRIDGE_TASK_LIMIT);
  // Counts wheels, not actions: one free action with both wheels raises it by 2.
  state.flags.aiFreeBridgeQueuedCount = (state.flags.aiFreeBridgeQueuedCount ?? 0) + tasks.length;
  // One unshift with both tasks keeps their order, strategy first and consequence second.
  // Unshifting them one at a time would turn them round.
  state.taskQueue.unshift(...tasks);
}

function shouldEnqueueAiFreeBridgeTasks(
  task: WheelTask | null | undefined,
  result: WheelDrawResult | null | undefined,
): boolean {
  const { dead, finalSequenceStarted, easterEggFinalSequenceStarted } = state.flags;
  // A bridge wheel never gets a bridge of its own. Without the check on `task.aiFreeBridge`, a
  // free action on a bridge wheel could put two more in front, and the story behind them would
  // keep waiting.
  if (!state.aiFreeEnabled || !task || task.aiFreeBridge || result?.selectionMode !== 'aiFree') return false;
  // After death or once a final sequence runs, nothing may be pushed in front of the queue any
  // more.
  if (dead || finalSequenceStarted || easterEggFinalSequenceStarted) return false;
  return Boolean(result.aiFreeInteraction?.text) && isAiFreeBridgeEligibleTask(task);
}

/**
 * One of these in the stage, title or node id rules a task out, even where a story word stands
 * beside it. A title with both 领域 and 战 therefore gets no bridge.
 */
const CHARACTER_WORDS = [
  '基础生成',
  '人设',
  '能力生成',
  '隐藏强度',
  '评级',
  '术式',
  '咒具',
  '领域',
  '高级技巧',
];
/**
 * The single characters 战 and 后 match inside longer words, so this list is wide on purpose of use:
 * it is asked only after the blocked ids and the character words have sorted tasks out.
 */
const STORY_WORDS = [
  '剧情',
  '战',
  '结果',
  '结局',
  '后',
  '是否参加',
  '咒灵',
  '维林',
  '科兰迪',
  '奥斯克维',
  '霜裂',
  '巡礼',
  '埃莉奎',
  '奥布拉',
  '澜塾',
  '摩沃恩',
  '乌姆斯',
];

/** Only what happens in the story can unfold; who the character is cannot. */
function isAiFreeBridgeEligibleTask(task: WheelTask): boolean {
  // The spaces keep the fields apart. None of the searched words contains a space, so none can
  // match across the end of one field and the start of the next.
  const descriptor = `${task.stage ?? ''} ${task.title ?? ''} ${task.nodeId}`;
  if (AI_FREE_BRIDGE_BLOCKED_NODE_IDS.has(task.nodeId) || isBaseAttributeTask(task)) return false;
  if (includesAny(descriptor, CHARACTER_WORDS)) return false;
  return isStoryOutcomeTask(task) || includesAny(descriptor, STORY_WORDS);
}

/**
 * The parent record's id goes into both node ids, so the bridges of different records do not share
 * an id. Record 17 gives `aiFreeBridge-17-strategy` and `aiFreeBridge-17-consequence`.
 */
function buildAiFreeBridgeTasks(
  sourceTask: WheelTask,
  parentRecordId: number,
  trace: AiFreeAssistTrace,
): WheelTask[] {
  const bridge = { type: 'wheel', aiFreeBridge: true, stage: 'AI辅助扩展', parentRecordId } as const;
  return [
    {
      ...bridge,
      nodeId: `aiFreeBridge-${parentRecordId}-strategy`,
      title: 'AI辅助桥接：行动展开',
      why: `承接「${sourceTask.title || '当前主线'}」的行动策略；本节点只扩展过程，之后自动回到主线。`,
      options: buildAiFreeBridgeStrategyOptions(trace),
    },
    {
      ...bridge,
      nodeId: `aiFreeBridge-${parentRecordId}-consequence`,
      title: 'AI辅助桥接：代价与收束',
      why: '将行动展开收束为软收益或软代价，不直接改写正式剧情结果。',
      options: buildAiFreeBridgeConsequenceOptions(trace),
    },
  ];
}

/**
 * The tags do two jobs: they set the weight when the wheel is built, and they are the tendencies
 * that rise when the option is drawn. A missing base weight means 1.
 */
type BridgeOption = readonly [text: string, tags: readonly AiFreeBiasKey[], baseWeight?: number];

/**
 * Built anew for each call, because two texts depend on whether the character has a technique now.
 * The last option has no tags, so no tendency moves it from 0.82; it only becomes relatively rarer
 * as others grow.
 */
export function buildAiFreeBridgeStrategyOptions(trace: AiFreeAssistTrace): TaskOption[] {
  const options: readonly BridgeOption[] = [
    ['侦查情报：观察咒力残秽、地形与敌方意图，暂不改写当前结果。', ['investigation']],
    ['保护支援：把行动重心放在同伴、普通人或撤离路线的安全上。', ['highSchool', 'survival', 'healing']],
    [`修炼准备：${describePreparation()}`, ['training']],
    ['保命撤退：优先保存战力，寻找可回到主线的安全窗口。', ['survival']],
    [`强攻压制：${describeAttack()}`, ['aggression']],
    ['束缚交换：用明确代价换取短期收益，但不直接改写胜负。', ['binding']],
    ['低调收束：不额外扩大行动，保存当前正式结果并回到主线。', [], 0.82],
  ];
  return withHooks(options, 'strategy', trace);
}

/**
 * A character without cursed energy also fails `hasTechniqueNow`, so the second question only
 * separates the two ways of having no technique. Neither of those texts may promise one.
 */
function describePreparation(): string {
  if (hasTechniqueNow()) return '整理术式理解、咒力运转与可用资源，为后续行动做准备。';
  return isZeroCursedEnergyHeavenlyRestriction()
    ? '整理体术、感官、地形与咒具携带，不把行动写成术式发动。'
    : '整理咒力基础、体术节奏与撤退路线，不凭空获得新术式。';
}

function describeAttack(): string {
  return hasTechniqueNow()
    ? '以已确认的术式、体术或咒具抢先打断敌方节奏。'
    : '以体术、站位或已确认咒具抢先打断敌方节奏。';
}

const CONSEQUENCE_OPTIONS: readonly BridgeOption[] = [
  ['情报兑现：掌握一条可用情报，但暴露了部分行动意图。', ['investigation']],
  ['支援兑现：成功稳住一个保护目标，但自身状态有所消耗。', ['highSchool', 'survival', 'healing']],
  ['准备兑现：战前准备生效，但咒力、体力或时间被消耗。', ['training']],
  ['压制兑现：短暂打乱敌方节奏，但引来下一轮反击压力。', ['aggression']],
  ['代价兑现：束缚或交换条件生效，后续行动受到限制。', ['binding']],
  ['安全收束：没有额外收益，也没有扩大风险，流程回到主线。', [], 0.78],
];

function buildAiFreeBridgeConsequenceOptions(trace: AiFreeAssistTrace): TaskOption[] {
  return withHooks(CONSEQUENCE_OPTIONS, 'consequence', trace);
}

/**
 * Both wheels are put together here: ideas of the AI service first, then the fixed options.
 * Without such ideas the fixed options stand alone, so the wheel is never empty.
 */
function withHooks(
  options: readonly BridgeOption[],
  phase: AiFreeBridgePhase,
  trace: AiFreeAssistTrace,
): TaskOption[] {
  return [
    ...buildAiFreeRemoteBridgeHookOptions(trace, phase),
    ...options.map(([text, tags, baseWeight]) => aiFreeBridgeOption(text, tags, phase, trace, baseWeight)),
  ];
}

/** The AI service's own ideas, at most three; each a little rarer than the one before. */
function buildAiFreeRemoteBridgeHookOptions(
  trace: AiFreeAssistTrace,
  phase: AiFreeBridgePhase,
): TaskOption[] {
  // Blank ideas are dropped before the cut, so they do not use up one of the three places.
  const hooks = trace.expansionHooks.map(normalizeAiFreeText).filter(Boolean).slice(0, 3);
  const understood = getTopAiFreeInfluenceTags(trace.systemUnderstanding).slice(0, 3);
  // Every idea of one trace shares the same tags. Where nothing was understood, investigation
  // stands in, so drawing the idea still leaves a leaning.
  const tags = understood.length > 0 ? understood.map(({ key }) => key) : (['investigation'] as const);
  const prefix = phase === 'strategy' ? 'AI过程建议' : 'AI收束建议';
  // The base weights are 1.18, 1.10 and 1.02, all above the usual 1, before the tags multiply
  // them.
  return hooks.map((hook, place) =>
    aiFreeBridgeOption(`${prefix}：${hook}`, tags, phase, trace, 1.18 - 0.08 * place),
  );
}

function aiFreeBridgeOption(
  text: string,
  tags: readonly AiFreeBiasKey[],
  phase: AiFreeBridgePhase,
  trace: AiFreeAssistTrace | null,
  baseWeight = 1,
): TaskOption {
  // `applyAiFreeBridgeResult` reads phase and tags from a mark of the same name on the drawn
  // result; without that mark it writes nothing.
  return {
    text,
    weight: getAiFreeBridgeOptionWeight(tags, trace, baseWeight),
    aiFreeBridge: { phase, tags },
  };
}

/** What this strategy was understood to want counts more than how the life leans anyway. */
export function getAiFreeBridgeOptionWeight(
  tags: readonly AiFreeBiasKey[] = [],
  trace: AiFreeAssistTrace | null = null,
  baseWeight = 1,
): number {
  const bias = getAiFreeBias();
  // A base weight of 0 counts as 1 here, so 0 cannot be used to switch an option off.
  let weight = baseWeight || 1;
  for (const tag of tags) {
    const understood = trace?.systemUnderstanding.find(({ key }) => key === tag)?.amount ?? 0;
    // Each tag multiplies once, by the strategy or by the life's leaning, not both. An understood
    // amount of 1 gives 1.55, while a leaning of 3 gives only 1.36. The caps hold one tag to 2.2
    // and 1.7.
    if (understood > 0) weight *= 1 + Math.min(1.2, 0.55 * understood);
    else weight *= 1 + Math.min(0.7, 0.12 * bias[tag]);
  }
  // Tags multiply each other, so the result needs a ceiling: 1.18 with three tags at 2.2 would be
  // about 12.56 and becomes 6.
  return roundTo(clamp(weight, 0.12, 6), 4);
}

const REMEMBERED_BRIDGE_EVENTS = 40;
const REMEMBERED_STATUS_TEXTS = 12;
/**
 * Less than half of the 1 that a locally read strategy adds for each tendency it shows.
 */
const BRIDGE_RESULT_BIAS = 0.45;

/** Writes the result of a bridge wheel into the life. Every other result changes nothing. */
export function applyAiFreeBridgeResult(
  task: WheelTask,
  result: WheelDrawResult | null | undefined,
  recordId: number,
): void {
  const mark = result?.aiFreeBridge;
  if (!task.aiFreeBridge || !mark) return;
  const { flags } = state;
  // Tags may stem from what the AI service answered, so keys outside the known tendencies are
  // dropped before anything is stored.
  const tags = mark.tags.filter((tag) => AI_FREE_BIAS_KEYS.includes(tag));
  flags.aiFreeBridgeEvents = appendLimited(
    flags.aiFreeBridgeEvents,
    {
      recordId,
      parentRecordId: task.parentRecordId ?? null,
      nodeId: task.nodeId,
      title: task.title ?? '',
      phase: mark.phase,
      result: result.text,
      tags,
      boundary: '桥接节点只提供软过程、软代价和后续倾向，不直接改写当前正式结果。',
    },
    REMEMBERED_BRIDGE_EVENTS,
  );
  // Both wheels of a bridge write here, so one free action can add two status texts.
  flags.selfCombatStatusTexts = appendLimited(
    flags.selfCombatStatusTexts,
    result.text,
    REMEMBERED_STATUS_TEXTS,
  );
  if (tags.includes('training') || tags.includes('investigation')) flags.hiddenStrengthEligibleEvent = true;
  // Building an object from the tags lets a repeated tag count once. An option with three
  // different tags raises each of them by the full 0.45.
  raiseAiFreeBias(Object.fromEntries(tags.map((tag) => [tag, BRIDGE_RESULT_BIAS])));
}

// What comes next in a life, decided from its state alone: the closing wheels after a death or at the end of the
// easter-egg line, the waiting tasks, the main flow, and the three ways to be over. run.ts carries it out.
import { copyPlain } from '../../base/json.ts';
import type { WheelStoryFlags } from '../../state/story-flags.ts';
import { describeHelper } from '../helper-module.ts';
import type { CurrentTask, EndTask, WheelTask } from '../types.ts';

/**
 * These are also the keys of TERMINAL_DESCRIPTORS, so a new ending does not compile until it has
 * an end task there.
 */
export type Ending = 'death' | 'easterEgg' | 'complete';

/**
 * The originals are shared by every caller in the process. Their fields are plain strings, so the
 * shallow copy that getTerminalDescriptor hands out is enough to keep a caller's changes away from
 * them.
 */
const TERMINAL_DESCRIPTORS: Readonly<Record<Ending, EndTask>> = {
  death: {
    type: 'end',
    title: '流程已因死亡终止',
    stage: '结束',
    why: '规则：死亡后只保留最终评价/投币序列。',
  },
  easterEgg: {
    type: 'end',
    title: '彩蛋线流程完成',
    stage: '结束',
    why: '彩蛋线独立结束；普通主线不再继续。',
  },
  complete: { type: 'end', title: '流程完成', stage: '结束', why: '已完成当前 v1 候选流程。' },
};

/** What the decisions read of a life. */
export interface FlowState {
  /**
   * Each field may be absent: flags then read as false, the queue and the main flow as empty, the
   * index as 0. An empty state therefore leads to 'complete-main-flow'.
   */
  flags?: Partial<WheelStoryFlags>;
  taskQueue?: readonly WheelTask[];
  currentTask?: CurrentTask | null;
  /**
   * The place of the next node, not of the last one done. When it equals the length of mainFlow,
   * the main flow is used up.
   */
  mainIndex?: number;
  flow?: { mainFlow?: readonly string[] } | null;
}

interface FlowOptions {
  /** Whether later generations judge this life; the run knows. */
  shouldRunPostEvaluation?: boolean;
}

/**
 * An enqueue step leads to its complete step through the flag that its descriptor names in
 * setsFlag. Unless that flag is set, the same enqueue step is decided again.
 */
export type FlowAction =
  | 'enqueue-final-sequence'
  | 'complete-death-final-sequence'
  | 'enqueue-easter-egg-final-sequence'
  | 'complete-easter-egg-final-sequence'
  | 'consume-task-queue'
  | 'consume-main-flow'
  | 'complete-main-flow';

/** The first that holds is what happens next: death comes before everything. */
const DECISIONS: readonly [action: FlowAction, holds: (state: FlowState) => boolean][] = [
  ['enqueue-final-sequence', shouldStartFinalSequence],
  ['complete-death-final-sequence', shouldCompleteFinalSequence],
  ['enqueue-easter-egg-final-sequence', shouldStartEasterEggFinalSequence],
  ['complete-easter-egg-final-sequence', shouldCompleteEasterEggFinalSequence],
  ['consume-task-queue', (state) => queueOf(state).length > 0],
  ['consume-main-flow', (state) => mainIndexOf(state) < mainFlowOf(state).length],
];

/**
 * A dead life at node 3 of 10 shows why the order counts. Before finalSequenceStarted it gets its
 * closing tasks; with two tasks queued it consumes them; with the queue empty it ends as a death.
 * If the main flow were asked earlier, that life would go on with node 3.
 */
export function decideNextAction(state: FlowState): FlowAction {
  // When no rule holds, the life is neither dead nor on the easter-egg line, its queue is empty
  // and its main flow is used up, which leaves only the ordinary end.
  return DECISIONS.find(([, holds]) => holds(state))?.[0] ?? 'complete-main-flow';
}

/**
 * Any unknown kind gets the ordinary end. Object.hasOwn keeps inherited names such as 'toString'
 * from being taken for an ending.
 */
export function getTerminalDescriptor(kind: string): EndTask {
  return {
    ...(Object.hasOwn(TERMINAL_DESCRIPTORS, kind)
      ? TERMINAL_DESCRIPTORS[kind as Ending]
      : TERMINAL_DESCRIPTORS.complete),
  };
}

function isTerminalTask(task: CurrentTask | null | undefined): task is EndTask {
  return task?.type === 'end';
}

/**
 * The queue is not asked here: a death cuts in at once, whatever is still waiting, and the
 * descriptor tells the run to clear it.
 */
function shouldStartFinalSequence({ flags }: FlowState): boolean {
  return Boolean(flags?.dead) && !flags?.finalSequenceStarted;
}

/**
 * Waiting for the empty queue lets the closing wheels be drawn before the end task appears.
 */
function shouldCompleteFinalSequence(state: FlowState): boolean {
  const { dead, finalSequenceStarted } = state.flags ?? {};
  return Boolean(dead && finalSequenceStarted) && queueOf(state).length === 0;
}

/**
 * Unlike a death, this waits until the tasks already queued are done, so the easter-egg line is
 * played out before its coin wheel.
 */
function shouldStartEasterEggFinalSequence(state: FlowState): boolean {
  const { enteredEasterEgg, easterEggFinalSequenceStarted } = state.flags ?? {};
  return Boolean(enteredEasterEgg) && !easterEggFinalSequenceStarted && queueOf(state).length === 0;
}

/**
 * The flags of a death are tested earlier in DECISIONS, so a life that dies on the easter-egg line
 * ends as a death.
 */
function shouldCompleteEasterEggFinalSequence(state: FlowState): boolean {
  const { enteredEasterEgg, easterEggFinalSequenceStarted } = state.flags ?? {};
  return Boolean(enteredEasterEgg && easterEggFinalSequenceStarted) && queueOf(state).length === 0;
}

/**
 * Both closing sequences spread this and add their own nodeId and why. The const assertion keeps
 * the type as the literal 'wheel', which a WheelTask needs.
 */
const COIN_FLIP = { type: 'wheel', wheelId: 130, title: '观众是否会投币', stage: '结束/元互动' } as const;

/** After a death: what later generations say, when they say anything, and whether the audience throws a coin. */
export function createFinalSequenceDescriptor({ flags }: FlowState, options: FlowOptions = {}) {
  const tasks: WheelTask[] = [];
  // Pushed before the coin wheel, because the coin has to stay last.
  if (options.shouldRunPostEvaluation && !flags?.hadPostEvaluation)
    tasks.push({
      type: 'wheel',
      nodeId: 'final-postEvaluation',
      wheelId: 91,
      title: '后代评价',
      stage: '结束/评价',
      why: '死亡或流程终止后的最终评价池。',
    });
  if (!flags?.hadCoinFlip)
    tasks.push({ ...COIN_FLIP, nodeId: 'final-endingMeta', why: '无论任何路线，投币始终在最后。' });
  // The request for an outside decision depends on whether the option was given, not on its value:
  // {} yields true, while { shouldRunPostEvaluation: false } yields false, although neither adds
  // the evaluation. The task list may be empty; the flag is still named, so that the sequence can
  // go on to its end.
  return {
    kind: 'death-final-sequence',
    clearsTaskQueue: true,
    setsFlag: 'finalSequenceStarted',
    requiresExternalPostEvaluationDecision: !Object.hasOwn(options, 'shouldRunPostEvaluation'),
    taskCount: tasks.length,
    tasks,
  } as const;
}

export function createEasterEggFinalSequenceDescriptor({ flags }: FlowState) {
  const tasks: WheelTask[] = flags?.hadCoinFlip
    ? []
    : [{ ...COIN_FLIP, nodeId: 'easter-endingMeta', why: '彩蛋线独立结束；投币仍为最后节点。' }];
  // This sequence is only decided on an empty queue, so there is nothing to clear.
  return {
    kind: 'easter-egg-final-sequence',
    clearsTaskQueue: false,
    setsFlag: 'easterEggFinalSequenceStarted',
    taskCount: tasks.length,
    tasks,
  } as const;
}

/**
 * Which fields are filled depends on the action. An endTask is given by the three complete steps
 * alone, and its presence is what makes a transition terminal.
 */
interface TransitionDetails {
  descriptor?: object;
  endTask?: EndTask;
  queuedTaskCount?: number;
  nextTask?: WheelTask | null;
  mainIndex?: number;
  remainingMainFlowCount?: number;
  nextNodeId?: string | null;
}

/** The next step as a report. Whether its task applies is only known when the run reaches it. */
function createTransitionDescriptor(state: FlowState, options: FlowOptions = {}) {
  const action = decideNextAction(state);
  const details = describeTransition(action, state, options);
  const terminal = details.endTask !== undefined;
  return { action, terminal, continueFlow: !terminal, clearsPendingResult: true, ...details };
}

/**
 * The switch has no default on purpose of type checking: under strict checks a new FlowAction
 * without a case is an error here, since the function could end without a return.
 */
function describeTransition(action: FlowAction, state: FlowState, options: FlowOptions): TransitionDetails {
  const queue = queueOf(state);
  const mainFlow = mainFlowOf(state);
  const mainIndex = mainIndexOf(state);
  switch (action) {
    case 'enqueue-final-sequence':
      return { descriptor: createFinalSequenceDescriptor(state, options) };
    case 'complete-death-final-sequence':
      return { endTask: getTerminalDescriptor('death') };
    case 'enqueue-easter-egg-final-sequence':
      return { descriptor: createEasterEggFinalSequenceDescriptor(state) };
    case 'complete-easter-egg-final-sequence':
      return { endTask: getTerminalDescriptor('easterEgg') };
    case 'consume-task-queue':
      // The head of the queue is read and not removed, so asking for a report does not advance the
      // life.
      return { queuedTaskCount: queue.length, nextTask: copyPlain(queue[0] ?? null) };
    case 'consume-main-flow':
      // The count includes the node about to be taken: index 3 in a flow of 10 leaves 7, and the
      // next node is mainFlow[3].
      return {
        mainIndex,
        remainingMainFlowCount: mainFlow.length - mainIndex,
        nextNodeId: mainFlow[mainIndex] ?? null,
      };
    case 'complete-main-flow':
      return { endTask: getTerminalDescriptor('complete') };
  }
}

/**
 * The two terminal fields can differ: once the last task is done, the next step is terminal while
 * the current task is not yet an end task.
 */
function getContinuationState(state: FlowState, options: FlowOptions = {}) {
  const { terminal, continueFlow, action } = createTransitionDescriptor(state, options);
  return {
    terminal,
    continueFlow,
    currentTaskTerminal: isTerminalTask(state.currentTask),
    action,
    reason: terminal ? 'terminal-transition' : 'flow-has-next-step',
  };
}

function getNextStepHint(state: FlowState, options: FlowOptions = {}) {
  const transition = createTransitionDescriptor(state, options);
  const {
    action,
    terminal,
    nextTask = null,
    nextNodeId = null,
    endTask = null,
    descriptor = null,
  } = transition;
  // At most one of the three is set for an action. The enqueue steps set none and so fall back to
  // 'descriptor'.
  const sources = [nextTask && 'taskQueue', nextNodeId && 'mainFlow', endTask && 'terminal'];
  // The last two fields come from the state and not from the chosen action, so a step that
  // consumes the queue still tells whether main-flow nodes remain behind it.
  return {
    action,
    terminal,
    source: sources.find(Boolean) ?? 'descriptor',
    nextTask,
    nextNodeId,
    endTask,
    descriptor,
    requiresAppOwnedApplicabilityCheck: action === 'consume-task-queue' || action === 'consume-main-flow',
    requiresAppOwnedExpansion: action === 'consume-main-flow',
    pendingMainFlow: mainIndexOf(state) < mainFlowOf(state).length,
    queuedTaskCount: queueOf(state).length,
  };
}

function queueOf({ taskQueue }: FlowState): readonly WheelTask[] {
  return Array.isArray(taskQueue) ? taskQueue : [];
}

function mainFlowOf({ flow }: FlowState): readonly string[] {
  return Array.isArray(flow?.mainFlow) ? flow.mainFlow : [];
}

function mainIndexOf({ mainIndex }: FlowState): number {
  return mainIndex ?? 0;
}

/**
 * Kept by hand beside the object below: a function added there must be named here too, or the
 * lists handed out will lack it.
 */
const EXPECTED_EXPORTS = Object.freeze([
  'getFlowMetadata',
  'getExpectedExports',
  'isTerminalTask',
  'getTerminalDescriptor',
  'shouldStartFinalSequence',
  'shouldCompleteFinalSequence',
  'shouldStartEasterEggFinalSequence',
  'shouldCompleteEasterEggFinalSequence',
  'createFinalSequenceDescriptor',
  'createEasterEggFinalSequenceDescriptor',
  'createTransitionDescriptor',
  'getContinuationState',
  'getNextStepHint',
]);

const description = {
  namespace: 'VeskLifeWheelFlow',
  version: '0.1.0-flow-metadata-candidate',
  layer: 'life-wheel-flow',
  behavior: 'flow-metadata-transition-descriptor-only',
};
/**
 * The ownership fields follow the spread, so they win over fields of the same name from
 * describeHelper. The freeze covers the top level only.
 */
const metadata = Object.freeze({
  ...describeHelper(description),
  ownsAdvance: false,
  ownsRendering: false,
  ownsAnimation: false,
  ownsSound: false,
});

/**
 * Several of these functions have no export of their own, so other modules reach them only through
 * this object.
 */
export const VeskLifeWheelFlow = {
  namespace: description.namespace,
  version: description.version,
  metadata,
  expectedExports: EXPECTED_EXPORTS,
  // The lists are new arrays on each call, while metadata is the one frozen object.
  getFlowMetadata: () => ({
    metadata,
    terminalDescriptors: copyPlain(TERMINAL_DESCRIPTORS),
    expectedExports: [...EXPECTED_EXPORTS],
    appOwnedBehavior: [
      'advancing the run',
      'building a task from a node',
      'expanding tasks into the queue',
      'deciding whether a task applies',
      'writing skip records',
      'marking the completion',
      'deciding on the post-evaluation',
    ],
  }),
  getExpectedExports: () => [...EXPECTED_EXPORTS],
  isTerminalTask,
  getTerminalDescriptor,
  shouldStartFinalSequence,
  shouldCompleteFinalSequence,
  shouldStartEasterEggFinalSequence,
  shouldCompleteEasterEggFinalSequence,
  createFinalSequenceDescriptor,
  createEasterEggFinalSequenceDescriptor,
  createTransitionDescriptor,
  getContinuationState,
  getNextStepHint,
};

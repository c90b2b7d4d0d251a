// The two documents that a life follows, and the tasks made from them. What a draw leaves behind stands in
// result-types.ts, what the story remembers in game/state/story-flags.ts.
import type { AiFreeBridgeMark } from './free-action/free-action-types.ts';
import type { DeterministicGrade, WeightedWheelOption } from './result-types.ts';

/** One option of a wheel. A weight that is missing or not above 0 counts as 1. */
export interface WheelOption {
  text: string;
  weight?: number;
}

export interface WheelDefinition {
  /** The wheel's number; a wheel made from a task's own options carries the task's node id. */
  dbId: number | string;
  title: string;
  items: readonly WheelOption[];
  sourceNote?: string;
}

export interface WheelsDocument {
  exportTime: number;
  version: number;
  wheels: readonly WheelDefinition[];
  sourceNote?: string;
}

export const PERIOD_KEYS = [
  'ancient',
  'tresholt',
  'volume0',
  'mainStart',
  'velin',
  'frostrendGame',
  'corlandis',
  'after68',
] as const;
export type PeriodKey = (typeof PERIOD_KEYS)[number];

export interface ChoiceOption {
  text: string;
  next?: string;
}

export interface CustomNode {
  id: string;
  title: string;
  type: 'binaryChoice';
  options: readonly ChoiceOption[];
}

interface FlowNodeBase {
  title: string;
  stage: string;
  why?: string;
  condition?: string;
}

export interface DynamicWheelEntry {
  when: 'strongPower' | 'weakPower' | 'weakGrade' | 'highTalent' | 'default';
  wheelId: number;
  why?: string;
}

export type FlowNode =
  | (FlowNodeBase & { type: 'wheel'; wheelId?: number; options?: readonly WheelOption[] })
  | (FlowNodeBase & { type: 'dynamicWheel'; wheelSelection: readonly DynamicWheelEntry[] })
  | (FlowNodeBase & { type: 'computedGrade' })
  | (FlowNodeBase & {
      type: 'multiDraw';
      contentWheelId: number;
      countFrom: string;
      noRepeatScope?: 'singlePool';
    })
  | (FlowNodeBase & { type: 'subflow'; wheels: readonly number[] })
  | (FlowNodeBase & { type: 'customChoice'; customNodeId: string })
  | (FlowNodeBase & { type: 'timelineSubflow'; periods: readonly PeriodKey[] })
  | (FlowNodeBase & { type: 'branch' });

export interface TimelineItem {
  wheelId?: number;
  contentWheelId?: number;
  options?: readonly WheelOption[];
  type?: 'wheel' | 'multiDraw';
  nodeId?: string;
  title?: string;
  condition?: string;
  why?: string;
  countFrom?: string;
  noRepeatScope?: 'singlePool';
}

export interface WheelFlowConfig {
  schema: 'vesk-wheel-flow-config';
  version: string;
  status: string;
  sourceSupport: readonly string[];
  uiPolicy: Readonly<Record<string, boolean>>;
  customNodes: readonly CustomNode[];
  mainFlow: readonly string[];
  nodes: Readonly<Record<string, FlowNode>>;
  timeline: {
    startMapping: Readonly<Record<string, PeriodKey>>;
    periods: Readonly<Record<PeriodKey, readonly TimelineItem[]>>;
  };
  endingRules: {
    deathKeywords: readonly string[];
    skipFlowKeywords: readonly { keyword: string; skip: PeriodKey }[];
    onlyDeathEndsFlow: boolean;
  };
  deferredTriggerWheels: readonly { wheelId: number; title: string; reason: string }[];
}

/** An option that a task brings along: of a choice, or of a wheel made for this task alone. */
export interface TaskOption extends WheelOption, ChoiceOption {
  aiFreeBridge?: AiFreeBridgeMark;
}

/** The task being drawn or waiting in the queue. */
export interface WheelTask {
  type: 'wheel' | 'multiDraw' | 'choice' | 'computed' | 'expand';
  nodeId: string;
  wheelId?: number;
  options?: readonly TaskOption[];
  title?: string;
  stage?: string;
  why?: string;
  condition?: string;
  dynamicSource?: string;
  countFrom?: string;
  noRepeatScope?: 'singlePool';
  expand?: 'customTechnique' | 'timeline';
  timelinePeriod?: PeriodKey;
  /** The only outcome of a computed task, and how it came about. */
  computedOption?: WeightedWheelOption;
  computedGrade?: DeterministicGrade;
  /** Set on the two wheels that unfold a free action of the player. */
  aiFreeBridge?: true;
  parentRecordId?: number;
}

/** Stands in the place of the current task once the life is over. */
export interface EndTask {
  type: 'end';
  title: string;
  stage: string;
  why: string;
}

export type CurrentTask = WheelTask | EndTask;

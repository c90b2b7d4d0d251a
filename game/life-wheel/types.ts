// The records of a life-wheel run and of the two documents that it follows.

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

/** The task being drawn or waiting in the queue. */
export interface WheelTask {
  type: 'wheel' | 'multiDraw' | 'choice' | 'computed' | 'expand';
  nodeId: string;
  wheelId?: number;
  options?: readonly (WheelOption & ChoiceOption)[];
  title?: string;
  stage?: string;
  why?: string;
  condition?: string;
  dynamicSource?: string;
  countFrom?: string;
  noRepeatScope?: 'singlePool';
  expand?: 'customTechnique' | 'timeline';
  timelinePeriod?: PeriodKey;
}

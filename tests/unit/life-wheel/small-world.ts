// A world with a handful of wheels, for lives that a test can take in at a glance.
import { lifeWheelPorts } from '../../../game/life-wheel/ports.ts';
import { liveOneStep } from '../../../game/life-wheel/run/automatic.ts';
import { restart } from '../../../game/life-wheel/run/run.ts';
import type {
  FlowNode,
  TimelineItem,
  WheelDefinition,
  WheelFlowConfig,
} from '../../../game/life-wheel/types.ts';
import { state } from '../../../game/state/state.ts';
import { createInitialFlowFlags, type WheelStoryFlags } from '../../../game/state/story-flags.ts';

export function wheel(dbId: number, title: string, ...texts: string[]): WheelDefinition {
  return { dbId, title, items: texts.map((text) => ({ text })) };
}

/** A node that asks the wheel; its id is the wheel's title. */
export function ask(wheelId: number, title: string, stage = '剧情', condition?: string): FlowNode {
  return { type: 'wheel', wheelId, title, stage, ...(condition === undefined ? {} : { condition }) };
}

export interface SmallWorld {
  wheels?: readonly WheelDefinition[];
  nodes?: Readonly<Record<string, FlowNode>>;
  mainFlow?: readonly string[];
  customNodes?: WheelFlowConfig['customNodes'];
  periods?: Partial<Record<'ancient' | 'mainStart' | 'velin' | 'after68', readonly TimelineItem[]>>;
}

const CLOSING_WHEELS = [wheel(91, '后代评价', '一座桥以他命名'), wheel(130, '观众是否会投币', '会')];

export function openWorld(world: SmallWorld = {}): void {
  const wheels = [...(world.wheels ?? []), ...CLOSING_WHEELS];
  const nodes = world.nodes ?? {};
  const flow = {
    schema: 'vesk-wheel-flow-config',
    version: 'small',
    status: 'CANDIDATE',
    sourceSupport: [],
    uiPolicy: {},
    customNodes: world.customNodes ?? [],
    mainFlow: world.mainFlow ?? Object.keys(nodes),
    nodes,
    timeline: {
      startMapping: { 千年前: 'ancient', 剧情开始: 'mainStart', '68年后': 'after68' },
      periods: world.periods ?? {},
    },
    endingRules: {
      deathKeywords: ['死亡'],
      skipFlowKeywords: [{ keyword: '不能参加维林', skip: 'velin' }],
      onlyDeathEndsFlow: true,
    },
    deferredTriggerWheels: [],
  } as unknown as WheelFlowConfig;
  Object.assign(state, {
    wheels: { version: 3, exportTime: 17, wheels },
    wheelMap: new Map(wheels.map((entry) => [String(entry.dbId), entry])),
    flow,
    strength: {
      rankScale: { 'E-': 0, E: 1, D: 2, C: 3, B: 4, A: 5, S: 6, SS: 7, SSS: 8, 'EX-': 10, EX: 12 },
    },
    playMode: 'random',
    strengthDistributionMode: 'modern',
    aiFreeEnabled: false,
    debugMode: false,
  });
  remember();
}

/** A life that has these flags and answers and nothing else. */
export function remember(flags: Partial<WheelStoryFlags> = {}, answers: Record<string, string> = {}): void {
  state.flags = { ...createInitialFlowFlags(), ...flags };
  state.answers = Object.fromEntries(Object.entries(answers).map(([nodeId, text]) => [nodeId, { text }]));
}

/** Always the first option that can come up, or the last. */
export function drawFirst(): void {
  lifeWheelPorts.random = () => 0;
}

/** Lives from the first question to the end; every line is a title and what came of it. */
export function live(world: SmallWorld): string[] {
  openWorld(world);
  restart();
  while (state.currentTask?.type !== 'end') if (!liveOneStep()) throw new Error('stuck');
  return titles();
}

export const titles = (): string[] => state.records.map((record) => `${record.title}=${record.result}`);

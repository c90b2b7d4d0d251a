// One call begins a life for a test: what was answered, what is remembered, and how the run stands.

import type { WheelTask } from '../../../game/life-wheel/types.ts';
import { lifeWheelRunSlice } from '../../../game/state/life-wheel-run.ts';
import { type State, state } from '../../../game/state/state.ts';
import { createInitialFlowFlags, type WheelStoryFlags } from '../../../game/state/story-flags.ts';

const RANK_SCALE = {
  'E-': 0,
  E: 1,
  D: 2,
  C: 3,
  B: 4,
  A: 5,
  S: 6,
  SS: 7,
  SSS: 8,
  'EX-': 10,
  EX: 12,
};

interface Life extends Partial<Omit<State, 'flags' | 'answers'>> {
  flags?: Partial<WheelStoryFlags>;
  /** By node id. */
  answers?: Readonly<Record<string, string>>;
}

export function beginLife({ flags, answers = {}, ...run }: Life = {}): WheelStoryFlags {
  Object.assign(state, lifeWheelRunSlice(), {
    strength: { rankScale: RANK_SCALE },
    mechanisms: null,
    flow: null,
    wheelMap: new Map(),
    optionEffectIndex: new Map(),
    ...run,
    flags: { ...createInitialFlowFlags(), ...flags },
    answers: Object.fromEntries(Object.entries(answers).map(([nodeId, text]) => [nodeId, { text }])),
  });
  return state.flags;
}

/** The six attributes, all of one rank unless named. */
export function attributes(rank: string, others: Readonly<Record<string, string>> = {}) {
  return {
    cursedEnergy: rank,
    control: rank,
    martial: rank,
    body: rank,
    efficiency: rank,
    talent: rank,
    ...others,
  };
}

export function wheelTask(task: Partial<WheelTask> = {}): WheelTask {
  return { type: 'wheel', nodeId: 'test', ...task };
}

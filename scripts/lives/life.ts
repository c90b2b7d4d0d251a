// Whole lives without a page: the shipped documents, a seed, and every wheel drawn to the end.
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { seededRandom } from '../../game/base/random.ts';
import { lifeWheelPorts } from '../../game/life-wheel/ports.ts';
import type { WheelRecord } from '../../game/life-wheel/result-types.ts';
import { liveOneStep } from '../../game/life-wheel/run/automatic.ts';
import { restart } from '../../game/life-wheel/run/run.ts';
import { whileRunStandsStill } from '../../game/life-wheel/run-memo.ts';
import { buildOptionEffectIndex } from '../../game/life-wheel/story/option-effects.ts';
import type { CurrentTask, WheelFlowConfig, WheelsDocument } from '../../game/life-wheel/types.ts';
import { state } from '../../game/state/state.ts';
import type { WheelStoryFlags } from '../../game/state/story-flags.ts';

export function readDocument<Document>(name: string): Document {
  return JSON.parse(readFileSync(resolve('site/public/data', name), 'utf8'));
}

/** Opens the documents as the start-up of the page does. */
export function openDocuments(): void {
  const wheels = readDocument<WheelsDocument>('wheels.json');
  const { mechanisms, calibrationBattles, optionEffects } =
    readDocument<Pick<typeof state, 'mechanisms' | 'calibrationBattles' | 'optionEffects'>>(
      'runtime-foundation.json',
    );
  Object.assign(state, {
    wheels,
    wheelMap: new Map(wheels.wheels.map((wheel) => [String(wheel.dbId), wheel])),
    flow: readDocument<WheelFlowConfig>('flow-v1-candidate.json'),
    strength: readDocument('strength-v0.2-candidate.json'),
    mechanisms,
    calibrationBattles,
    optionEffects,
    optionEffectIndex: buildOptionEffectIndex(optionEffects),
  });
}

export interface Life {
  seed: number;
  /** The title of the task on which it ended. */
  ending: string;
  records: readonly WheelRecord[];
  flags: WheelStoryFlags;
}

/** No life asks this many questions; whoever does goes in circles. */
const MOST_STEPS = 500;

/** The same seed always lives the same life: to its end, or to the first task at which it shall stop. */
export function liveLife(seed: number, stopsAt: (task: CurrentTask) => boolean = isOver): Life {
  let step = 0;
  try {
    useChanceOfStep(seed, step);
    restart();
    whileRunStandsStill(() => {
      while (state.currentTask && !isOver(state.currentTask) && !stopsAt(state.currentTask)) {
        step += 1;
        useChanceOfStep(seed, step);
        if (!liveOneStep()) throw new Error(`nothing can come up at ${state.currentTask?.title}`);
        if (step > MOST_STEPS) throw new Error(`it goes in circles at ${state.currentTask?.title}`);
      }
    });
  } catch (cause) {
    const reason = cause instanceof Error ? cause.message : String(cause);
    throw new Error(`Life ${seed} breaks off at step ${step}: ${reason}`, { cause });
  }
  return { seed, ending: state.currentTask?.title ?? '', records: state.records, flags: state.flags };
}

const isOver = ({ type }: CurrentTask): boolean => type === 'end';

/** Every step has chance of its own, so that a life can be taken up at any of them. */
export function useChanceOfStep(seed: number, step: number): void {
  lifeWheelPorts.random = seededRandom(Math.imul(seed, 0x9e3779b1) + step);
}

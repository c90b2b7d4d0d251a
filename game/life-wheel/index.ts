// The life wheel as the rest of the game finds it: its registry, the five helpers and the flow for competitions.
import { publish } from '../registry/namespaces.ts';
import { VeskLifeWheelRandom } from './odds/weighted-pick.ts';
import { createLifeWheelRegistry, type LifeWheelRegistry } from './registry.ts';
import { VeskLifeWheelResult } from './result-snapshots.ts';
import { VeskCompetitionFlow } from './run/automatic.ts';
import { VeskLifeWheelFlow } from './run/flow-transitions.ts';
import { VeskLifeWheelState } from './snapshots.ts';
import { VeskLifeWheelData } from './wheel-data.ts';

/**
 * Declaration merging at compile time: it adds seven names to the Namespaces interface and
 * produces no code of its own. The publish calls below fill the same seven names at run time, so
 * add, rename or drop an entry in both places together.
 */
declare module '../registry/namespaces.ts' {
  interface Namespaces {
    VeskLifeWheelData: typeof VeskLifeWheelData;
    VeskLifeWheelState: typeof VeskLifeWheelState;
    VeskLifeWheelResult: typeof VeskLifeWheelResult;
    VeskLifeWheelFlow: typeof VeskLifeWheelFlow;
    VeskLifeWheelRandom: typeof VeskLifeWheelRandom;
    VeskLifeWheel: LifeWheelRegistry;
    VeskCompetitionFlow: typeof VeskCompetitionFlow;
  }
}

publish('VeskLifeWheelData', VeskLifeWheelData);
publish('VeskLifeWheelState', VeskLifeWheelState);
publish('VeskLifeWheelFlow', VeskLifeWheelFlow);
publish('VeskLifeWheelRandom', VeskLifeWheelRandom);
publish('VeskLifeWheelResult', VeskLifeWheelResult);
/**
 * The registry is built by this call while the module loads, so importing the module is enough to
 * create it. That is why its entry above names the type LifeWheelRegistry where the others use
 * typeof.
 */
export const LifeWheelModule = publish('VeskLifeWheel', createLifeWheelRegistry());
publish('VeskCompetitionFlow', VeskCompetitionFlow);

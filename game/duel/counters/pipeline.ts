// The counters as the rest of the game finds them.
import {
  COUNTER_DEFINITIONS,
  COUNTER_DISPLAY_LABELS,
  getCounterDefinition,
  isRegisteredCounter,
  registerCustomCounter,
  resolveCounterDisplayLabel,
} from './definitions.ts';
import { isCounterAllowedForSide } from './owners.ts';
import {
  adjustCounter,
  COUNTER_SCHEMA,
  COUNTER_VERSION,
  consumeCounter,
  ensureCounter,
  ensureCounterRoot,
  listCounters,
  readCounter,
  removeCounter,
  resetCounterNamespace,
  restoreCounterState,
  setCounter,
  snapshotCounterState,
} from './state.ts';
import { createCounterView } from './view.ts';

/**
 * Changes made through adjustCounter or consumeCounter end in setCounter, which clamps to the
 * defined bounds: adding 3 to comedian:humor at 5 stores 6 and reports a delta of 1.
 * configureCounter is ensureCounter under a second name, so it cannot alter a limit.
 */
export const counterPipeline = {
  namespace: 'VeskDuelCounterPipeline',
  schema: COUNTER_SCHEMA,
  version: COUNTER_VERSION,
  definitions: COUNTER_DEFINITIONS,
  displayLabels: COUNTER_DISPLAY_LABELS,
  getCounterDefinition,
  isRegisteredCounter,
  isCounterAllowedForSide,
  resolveCounterDisplayLabel,
  ensureCounterRoot,
  ensureCounter,
  configureCounter: ensureCounter,
  readCounter,
  setCounter,
  adjustCounter,
  consumeCounter,
  removeCounter,
  resetCounterNamespace,
  listCounters,
  createCounterView,
  registerCustomCounter,
  snapshotCounterState,
  restoreCounterState,
};

/**
 * Types only: typeof keeps the registry's view in step with the object above, whose members
 * therefore need no second listing.
 */
declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskDuelCounterPipeline: typeof counterPipeline;
  }
}

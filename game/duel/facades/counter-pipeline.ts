// The counters as the rest of the game finds them.

import {
  COUNTER_DEFINITIONS,
  COUNTER_DISPLAY_LABELS,
  getCounterDefinition,
  isRegisteredCounter,
  registerCustomCounter,
  resolveCounterDisplayLabel,
} from '../counters/definitions.ts';
import { isDuelCounterAllowedForSide, normalizeSide } from '../counters/owners.ts';
import {
  adjustCounter,
  COUNTER_SCHEMA,
  COUNTER_VERSION,
  type CounterBattle,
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
} from '../counters/state.ts';
import { createCounterView } from '../counters/view.ts';
import type { DuelSide } from '../types.ts';

/**
 * Publishes the counter operations under one namespace, together with their schema, version,
 * definitions and labels. Operations wrapped in ofAnySide take the battle first and a side second,
 * and that side is normalised before the counter state is touched. The rest, such as the snapshot
 * and restore functions, go out as imported. ensureCounter and configureCounter are two names for
 * the same underlying operation.
 */
export const counterPipeline = {
  namespace: 'VeskDuelCounterPipeline',
  schema: COUNTER_SCHEMA,
  version: COUNTER_VERSION,
  definitions: COUNTER_DEFINITIONS,
  displayLabels: COUNTER_DISPLAY_LABELS,
  getCounterDefinition,
  isRegisteredCounter,
  isCounterAllowedForSide: isDuelCounterAllowedForSide,
  resolveCounterDisplayLabel,
  ensureCounterRoot,
  ensureCounter: ofAnySide(ensureCounter),
  configureCounter: ofAnySide(ensureCounter),
  readCounter: ofAnySide(readCounter),
  setCounter: ofAnySide(setCounter),
  adjustCounter: ofAnySide(adjustCounter),
  consumeCounter: ofAnySide(consumeCounter),
  removeCounter: ofAnySide(removeCounter),
  resetCounterNamespace: ofAnySide(resetCounterNamespace),
  listCounters: ofAnySide(listCounters),
  createCounterView: ofAnySide(createCounterView),
  registerCustomCounter,
  snapshotCounterState,
  restoreCounterState,
};

/** Peers call the sides "p1" and "p2". */
function ofAnySide<Rest extends unknown[], Result>(
  operation: (battle: CounterBattle, side: DuelSide, ...rest: Rest) => Result,
) {
  // Only the second argument is converted; the battle and everything after the side are forwarded
  // in their original order. An operation with a different argument order must therefore not be
  // wrapped this way.
  return (battle: CounterBattle, side: unknown, ...rest: Rest): Result =>
    operation(battle, normalizeSide(side), ...rest);
}

/**
 * This adds a type to the registry's interface and produces no runtime code, so it does not
 * register the object by itself.
 */
declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskDuelCounterPipeline: typeof counterPipeline;
  }
}

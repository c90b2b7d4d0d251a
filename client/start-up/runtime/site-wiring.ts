// Lends the runtime's functions to the two registries through which the rest of the game reaches them.
// The duel and the workbench come later and lend their own.

import { drawMultiple, drawOne, getWeightedOptions } from '../../../game/life-wheel/odds/draw.ts';
import { getAdjustedWeight } from '../../../game/life-wheel/odds/weights.ts';
import { getAutoResultForTask } from '../../../game/life-wheel/run/acceptance.ts';
import { expandTask, selectDynamicWheel, taskFromNode } from '../../../game/life-wheel/run/flow.ts';
import { advanceToNextTask } from '../../../game/life-wheel/run/run.ts';
import { applyOptionEffects } from '../../../game/life-wheel/story/apply-option-effects.ts';
import { getTaskWheel, getWheel } from '../../../game/life-wheel/wheel-data.ts';
import { assertRequiredSiteModule } from '../../../game/registry/call-bridges.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';
import { spinWheel } from '../../wheel/page/disc/spin.ts';
import { buildWheelMarkup } from '../../wheel/page/disc/wheel-svg.ts';
import { renderCurrentTask } from '../../wheel/page/tasks/task-view.ts';
import type {} from '../entry/entry.ts'; // declares `VeskMain`

export function registerSiteModuleBoundaries(): void {
  assertRequiredSiteModule('VeskCharacter');
  const lifeWheel = assertRequiredSiteModule('VeskLifeWheel');
  lend(lifeWheel, {
    getWheel,
    getTaskWheel,
    taskFromNode,
    expandTask,
    selectDynamicWheel,
    renderCurrentTask,
    buildWheelMarkup,
    spinWheel,
    drawOne,
    drawMultiple,
    getWeightedOptions,
    getAdjustedWeight,
    applyOptionEffects,
    getAutoResultForTask,
    advanceToNextTask,
  });
  initializeSite().catch(() => {}); // the wiring stands without it
}

function lend(
  registry: Readonly<Record<string, unknown>>,
  functions: Readonly<Record<string, unknown>>,
): void {
  if (typeof registry.register === 'function') registry.register(functions);
}

/** Until the full application has loaded, `VeskMain` is the entry and cannot do this. */
async function initializeSite(): Promise<void> {
  await lookUp('VeskMain')?.initializeSite?.({ silent: true });
}

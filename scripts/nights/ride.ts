// Takes a new run straight to one stop, so that a trial need not play the night up to it.
import { keysOf } from '../../game/base/json.ts';
import { findEncounter } from '../../game/expedition/battle/scene.ts';
import { nightConfig } from '../../game/expedition/night.ts';
import { enqueueNextRouteNode, expandRouteSequence } from '../../game/expedition/road/queue.ts';
import { addNode, completeCurrentNode } from '../../game/expedition/run/nodes.ts';
import { synchronizeRunStage } from '../../game/expedition/run/stage-sync.ts';
import type { VelinRun, VelinRunNode } from '../../game/expedition/types.ts';

/**
 * `stop` is an encounter's id or a node's action, and is reached along the first route that has it. An encounter
 * that none lists stands at the end of the shadow line.
 */
export function rideTo(run: VelinRun, stop: string): VelinRunNode {
  const placeOn = (routeId: string): number =>
    expandRouteSequence(routeId).findIndex(
      (entry) => !entry.kind && [entry.encounterId, entry.action].includes(stop),
    );
  const listed = keysOf(nightConfig().routeSequences).find((id) => placeOn(id) >= 0);
  if (!listed && !findEncounter(stop)) throw new Error(`There is no stop ${stop}.`);
  const routeId = listed ?? 'ysquell_shadow';

  completeCurrentNode(run);
  Object.assign(run, { route: routeId, branchId: routeId });
  if (!run.routeHistory.includes(routeId)) run.routeHistory.push(routeId);
  synchronizeRunStage(run, null, routeId);
  run.routeQueue = listed ? expandRouteSequence(listed).slice(placeOn(listed)) : [];
  const node = enqueueNextRouteNode(run) ?? addNode(run, 'deathBattle', '死战', stop, { encounterId: stop });
  delete run.flags.pendingStageRest;
  return node;
}

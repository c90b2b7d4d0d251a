// What comes after a node: the next in the branch's queue. Runs that were saved before there were branches have no
// queue, and follow the fixed chain below.
import { ownEntry } from '../../base/json.ts';
import { nightConfig } from '../night.ts';
import { addNode } from '../run/nodes.ts';
import { leaveParty } from '../run/party.ts';
import type { VelinRun, VelinRunNode } from '../types.ts';
import { enqueueNextRouteNode, rollRandomNode } from './queue.ts';

/**
 * The chain is tried whenever the queue gives nothing, so a branch that has played its last entry
 * comes here too. Then a node is added only if the run's route or the completed action is one that
 * the chain knows.
 */
export function advanceRoute(run: VelinRun, completed: VelinRunNode): void {
  if (!enqueueNextRouteNode(run)) followOldChain(run, completed);
}

/** An event has a detail, an emergency an encounter. */
type Link = { action: string; route?: string; leaves?: string } & (
  | { detail: string }
  | { encounterId: string }
);

const CURTAIN_ORDER: Link = { action: 'curtain_order', detail: '高层下达了进入帐内的指令。' };

/** By the run's route: what ends that stretch of random nodes. */
const AFTER_RANDOM_NODES: Record<string, Link> = {
  inside_random: { action: 'ketrow_sealed', detail: '布伦沃带来了噩耗。', route: 'ketrow_news' },
  tahlix_randoms: { action: 'tail_granny_battle', encounterId: 'tail_granny_gorvash', route: 'tail_battle' },
  ysquell_randoms: { action: 'pholbri_rotation', encounterId: 'pholbri_rotation', route: 'pholbri_battle' },
};

/**
 * Looked up by the action of the node just completed, not by the route. A won tail_granny_battle
 * leads to klothwin_battle and that to gethry_treatment, which has no entry, so the chain stops
 * there.
 */
const AFTER_ACTION: Record<string, Link> = {
  tail_granny_battle: {
    action: 'klothwin_battle',
    encounterId: 'klothwin',
    route: 'klothwin_battle',
    leaves: 'gethry',
  },
  klothwin_battle: {
    action: 'gethry_treatment',
    detail: '达弗雷伊斯决定把重伤的格瑟里送去治疗。',
    route: 'gethry_treatment',
  },
  pholbri_rotation: { action: 'ysquell_gorvash', encounterId: 'ysquell_gorvash', route: 'ysquell_gorvash' },
  ysquell_gorvash: {
    action: 'dravmire_ambush',
    detail: '就在精疲力竭之际，菲利安德拉米袭击了达弗雷伊斯。',
    route: 'dravmire_event',
  },
};

/**
 * The route is asked first, and the completed action counts only where no route matches.
 */
function followOldChain(run: VelinRun, completed: VelinRunNode): void {
  const endOfStretch = ownEntry(AFTER_RANDOM_NODES, run.route);
  if (run.route === 'opening') {
    rollRandomNode(run);
    run.route = 'before_curtain';
  } else if (run.route === 'before_curtain') {
    // The very minute of the decision counts as reached. Before it, and once the flag is set, each
    // completed node brings another random one.
    const isTime = run.timeMinutes >= nightConfig().curtainDecisionTimeMinutes;
    if (isTime && !run.flags.curtainDecision) addLink(run, CURTAIN_ORDER);
    else rollRandomNode(run);
  } else if (endOfStretch) {
    // The count still includes the node just completed. From 3 it falls to 2 and 1, with a roll
    // each time, and at 0 the closing link follows.
    run.randomRemaining -= 1;
    if (run.randomRemaining > 0) rollRandomNode(run);
    else addLink(run, endOfStretch);
  } else {
    const next = ownEntry(AFTER_ACTION, completed.action);
    if (next) addLink(run, next);
  }
}

function addLink(run: VelinRun, link: Link): void {
  if (link.leaves) leaveParty(run, link.leaves);
  if ('detail' in link) addNode(run, 'event', '事件', link.action, { detail: link.detail });
  else addNode(run, 'emergency', '紧急战斗', link.action, { encounterId: link.encounterId });
  // A link without a route, such as the curtain order, leaves the run on the stretch it was on.
  run.route = link.route ?? run.route;
}

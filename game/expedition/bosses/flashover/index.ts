// 布拉斯's fire: its place in the table of bosses, and the published names.
import type { Boss } from '../boss.ts';
import { FLASHOVER_MECHANIC_ID } from './mechanic.ts';
import {
  getBurraskFlashoverBossInteractionState,
  initializeBurraskFlashoverBossMechanic,
  settleBurraskFlashoverCanonicalOutcome,
} from './outcome.ts';
import { resolveBurraskFlashover } from './scene.ts';

/**
 * Opening the node plays the whole scene and then answers true, even when the scene ended early
 * without a valid choice; the second object gathers the functions of outcome.ts under their
 * published names.
 */
export const FLASHOVER: Boss = {
  mechanicIds: [FLASHOVER_MECHANIC_ID],
  async openNode(identity, run, node) {
    await resolveBurraskFlashover(identity, run, node);
    return true;
  },
};

export const FLASHOVER_MEMBERS = {
  getBurraskFlashoverBossInteractionState,
  initializeBurraskFlashoverBossMechanic,
  settleBurraskFlashoverCanonicalOutcome,
};

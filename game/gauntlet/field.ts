// Somebody new takes a side of the field: the next challenger, or the boss's second life. The other side stays as
// it is, and so does whatever was summoned.
import { copyJson } from '../base/json.ts';
import { defineCardCounters } from '../duel/atomic-runtime/card-counters.ts';
import { updateDuelActionAvailability } from '../duel/battle/availability.ts';
import { cleanupDefeatedDuelDomains } from '../duel/battle/fallen.ts';
import { forgetFormerFighter } from '../duel/battle/newcomer.ts';
import { dropHandCaches } from '../duel/field/hand-caches.ts';
import { initializeDuelHandState } from '../duel/hand/state/hand.ts';
import { newHandFields } from '../duel/hand/state/new-hands.ts';
import { deriveDuelResourcesFromProfile } from '../duel/resources/derivation.ts';
import type { DuelBattle, DuelCharacterProfile, DuelResource, DuelSide } from '../duel/types.ts';
import { page } from './page-port.ts';

const NOTICE_MS = 3600;

/** `shape` has its say on the fresh resource before any card is dealt for it. */
export function takeField(
  battle: DuelBattle,
  side: DuelSide,
  profile: DuelCharacterProfile,
  shape?: (resource: DuelResource) => void,
): void {
  // A bound slash and the allies' blows kill outside the end check's own clean-up.
  cleanupDefeatedDuelDomains(battle);
  forgetFormerFighter(battle, side);
  const resource = deriveDuelResourcesFromProfile(profile, null, side);
  shape?.(resource);
  battle[side] = profile;
  battle.resourceState[side === 'left' ? 'p1' : 'p2'] = resource;
  defineCardCounters(battle);

  const { handState, domainHandState } = newHandFields();
  battle.handState[side] = handState[side];
  battle.domainHandState[side] = domainHandState[side];
  battle.selectedHandActions[side] = [];
  delete battle.actionPoints[side];
  dropHandCaches(battle, side);
  initializeDuelHandState(battle);
  updateDuelActionAvailability(battle);
}

export function sendInChallenger(
  battle: DuelBattle,
  challenger: DuelCharacterProfile,
  notice: string,
  shape?: (resource: DuelResource) => void,
): void {
  const createdAt = battle.now();
  battle.currentActions = [];
  battle.currentAction = null;
  battle.pendingAction = null;
  battle.karveltSwapNotice = { text: notice, createdAt, expiresAt: createdAt + NOTICE_MS };
  page.tell('swap', notice);
  takeField(battle, 'left', page.applyOverride(copyJson(challenger), 'left'), shape);
}

/** What a fighter has lost of his full HP. */
export function getLostHp({ hp, maxHp }: DuelResource): number {
  return Math.max(0, maxHp - Math.max(0, hp));
}

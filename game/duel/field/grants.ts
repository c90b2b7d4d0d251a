// Borrowed techniques: which a side holds this turn, and what goes with one when it ends.
import { ownEntry } from '../../base/json.ts';
import { invalidateDuelActionChoices } from '../choices.ts';
import { removeStatus } from '../statuses.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  DuelAction,
  DuelBattle,
  DuelResource,
  DuelSide,
  TemporaryTechniqueGrant,
  TemporaryTechniqueSlot,
} from '../types.ts';
import { findCustomAtomicState, isWindowOpen } from './atomic-state.ts';
import { dropHandCaches } from './hand-caches.ts';
import { dropSelectedCards, removeHandCards } from './hands.ts';

const NO_GRANTS: readonly TemporaryTechniqueGrant[] = Object.freeze([]);

export const grantStatusId = (slotId: string): string => `customAtomicTechniqueTag:${slotId}`;

/** Grants expire when they are read: those whose time is over leave here, with their cards. */
export function getActiveTemporaryTechniqueGrants(
  actor: DuelResource,
  battle: DuelBattle,
): readonly TemporaryTechniqueGrant[] {
  const slots = findCustomAtomicState(battle)?.temporaryTechniqueTags[actor.side];
  if (!slots) return NO_GRANTS;
  const grants: TemporaryTechniqueGrant[] = [];
  for (const [slotId, slot] of Object.entries(slots)) {
    const { tag, activationRound, expiresRound } = slot;
    if (expiresRound > 0 && expiresRound < getDuelActionTurnNumber(battle))
      removeTemporaryTechniqueSlot(battle, actor, slotId);
    else if (isTemporaryTechniqueSlotActive(slot, battle))
      grants.push({ slotId, tag, activationRound, expiresRound });
  }
  return grants;
}

/** Changes whenever a grant begins or ends, so that what is derived from a side's tags can be kept under it. */
export function getTemporaryTechniqueGrantKey(actor: DuelResource, battle: DuelBattle): string {
  const grants = getActiveTemporaryTechniqueGrants(actor, battle);
  if (grants.length === 0) return '';
  return grants
    .map(
      ({ slotId, tag, activationRound, expiresRound }) =>
        `${slotId}:${tag}:${activationRound}:${expiresRound}`,
    )
    .sort()
    .join(',');
}

export function getTemporaryTechniqueSlot(
  battle: DuelBattle,
  side: DuelSide,
  slotId: string,
): TemporaryTechniqueSlot | undefined {
  const state = findCustomAtomicState(battle);
  return state && ownEntry(state.temporaryTechniqueTags[side], slotId);
}

export function isTemporaryTechniqueSlotActive(
  slot: TemporaryTechniqueSlot | undefined,
  battle: DuelBattle,
): slot is TemporaryTechniqueSlot {
  return slot !== undefined && Boolean(slot.tag) && isWindowOpen(slot, battle);
}

/** Takes the slot's status with it, and its cards, picked or not. */
export function removeTemporaryTechniqueSlot(battle: DuelBattle, holder: DuelResource, slotId: string): void {
  const { side } = holder;
  const slots = findCustomAtomicState(battle)?.temporaryTechniqueTags[side];
  if (!slots || !Object.hasOwn(slots, slotId)) return;
  delete slots[slotId];
  removeStatus(holder, grantStatusId(slotId));

  const isBorrowed = (card: DuelAction): boolean => card.temporaryTechniqueSlot === slotId;
  removeHandCards(battle, side, isBorrowed);
  dropSelectedCards(battle, side, ({ action }) => isBorrowed(action));
  invalidateTemporaryTechniqueDerivedState(battle, side);
}

/** Forgets the cards that were offered for the tags that the side had until now. */
export function invalidateTemporaryTechniqueDerivedState(battle: DuelBattle, side: DuelSide): void {
  dropHandCaches(battle, side);
  invalidateDuelActionChoices(battle);
}

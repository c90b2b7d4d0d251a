// The cards that a fighter cannot hold for being who he is: shadows without the technique, the reverse technique
// for a curse or for one who never learnt it, and a curse's regeneration for anybody else.
import {
  isCurseRegenerationAction,
  isReverseCursedTechniqueAction,
  isReverseCursedTechniqueOutputAction,
} from '../actions/kinds.ts';
import { isTenShadowsSpecialHandAction } from '../actions/summon-kinds.ts';
import { isCursedSpiritActor } from '../fighters/cursed-spirit.ts';
import { getActorFeatureSnapshot, hasActorExplicitSpecialHandTag } from '../fighters/snapshot.ts';
import type { DuelAction, DuelBattle, DuelResource } from '../types.ts';
import {
  hasReverseCursedTechniqueAccess,
  hasReverseCursedTechniqueOutputAccess,
} from './reverse-technique.ts';

export function isDuelActionAllowedByActorIdentity(
  action: DuelAction,
  actor: DuelResource,
  battle: DuelBattle,
): boolean {
  if (isTenShadowsSpecialHandAction(action) && !hasTenShadows(actor, battle)) return false;
  // Whose these are was decided where they were built.
  if (action.specialHandCard || action.techniqueFeatureHand) return true;
  if (isReverseCursedTechniqueAction(action)) return canReverse(action, actor, battle);
  return !isCurseRegenerationAction(action) || isCursedSpiritActor(actor, battle);
}

export function hasTenShadows(actor: DuelResource, battle: DuelBattle): boolean {
  return hasActorExplicitSpecialHandTag(getActorFeatureSnapshot(actor, battle), 'ten_shadows');
}

function canReverse(action: DuelAction, actor: DuelResource, battle: DuelBattle): boolean {
  if (isCursedSpiritActor(actor, battle)) return false;
  return isReverseCursedTechniqueOutputAction(action)
    ? hasReverseCursedTechniqueOutputAccess(actor, battle)
    : hasReverseCursedTechniqueAccess(actor, battle);
}

// Whose technique it is: the three that only an explicit special hand tag proves, and blood, which a fighter's
// words prove.

import { oncePerRecord } from '../../base/remember.ts';
import { hasFeatureBloodTechniqueEvidence } from '../fighters/feature-evidence.ts';
import { getActorFeatureSnapshot } from '../fighters/snapshot.ts';
import type { ActorFeatureSnapshot, DuelBattle, DuelResource } from '../types.ts';

export function hasBloodManipulationAccess(actor: DuelResource, battle: DuelBattle): boolean {
  return provesBlood(getActorFeatureSnapshot(actor, battle));
}

export function hasStarRageAccess(actor: DuelResource, battle: DuelBattle): boolean {
  return hasExplicitTechniqueOwnershipTag(actor, battle, 'star_rage');
}

export function hasBlackBirdManipulationAccess(actor: DuelResource, battle: DuelBattle): boolean {
  return hasExplicitTechniqueOwnershipTag(actor, battle, 'black_bird_manipulation');
}

export function hasProjectionSorceryAccess(actor: DuelResource, battle: DuelBattle): boolean {
  return hasExplicitTechniqueOwnershipTag(actor, battle, 'projection_sorcery');
}

const provesBlood = oncePerRecord(({ text }: ActorFeatureSnapshot) => hasFeatureBloodTechniqueEvidence(text));

/** A borrowed tag does not count. */
function hasExplicitTechniqueOwnershipTag(
  actor: DuelResource,
  battle: DuelBattle,
  ownerTag: string,
): boolean {
  return [actor, actor.characterCardProfile, battle[actor.side]].some(({ explicitSpecialHandTags }) =>
    explicitSpecialHandTags.some((tag) => tag.trim().toLowerCase() === ownerTag),
  );
}

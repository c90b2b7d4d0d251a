// Whose technique it is: the three that only an explicit special hand tag proves, and blood, which a fighter's
// words prove. And whose hand is used to cursed tools.

import { oncePerRecord } from '../../base/remember.ts';
import { hasFeatureBloodTechniqueEvidence } from '../fighters/feature-evidence.ts';
import { getActorFeatureSnapshot, hasActorExplicitSpecialHandTag } from '../fighters/snapshot.ts';
import type { ActorFeatureSnapshot, DuelBattle, DuelResource, DuelStatusEffect } from '../types.ts';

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

/** Three techniques have a stock that exists for their owner alone: without it none of their cards can be played. */
export function canBorrowTechnique(tag: string, actor: DuelResource, battle: DuelBattle): boolean {
  return !OWNERS_ONLY.includes(tag) || hasExplicitTechniqueOwnershipTag(actor, battle, tag);
}

const OWNERS_ONLY = ['star_rage', 'black_bird_manipulation', 'projection_sorcery'];

export function actorHasCursedToolHolderQualification(actor: DuelResource, battle: DuelBattle): boolean {
  return (
    [actor.characterCardProfile, battle[actor.side]].some(
      ({ usesCursedTools, battleFlags }) => usesCursedTools || battleFlags.usesCursedTools === true,
    ) ||
    isTaggedAsToolUser(getActorFeatureSnapshot(actor, battle)) ||
    actor.statusEffects.some(isEquippedTool)
  );
}

const TOOL_USER_TAGS = ['cursed_tool_user', 'cursed_tool', 'curse_tool', '咒具'];
const EQUIPPED_TOOL = /equipped[_-]?(?:cursed)?[_-]?tool|cursed[_-]?tool[_-]?equipped|已装备咒具/i;

const isTaggedAsToolUser = oncePerRecord((snapshot: ActorFeatureSnapshot) =>
  TOOL_USER_TAGS.some((tag) => hasActorExplicitSpecialHandTag(snapshot, tag)),
);

function isEquippedTool({ id, label = '', rounds = 1 }: DuelStatusEffect): boolean {
  return rounds > 0 && EQUIPPED_TOOL.test(`${id} ${label}`);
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

// Who plays a part in a scripted scene. A fighter is cast by his id and by the encounter that the battle tells.
import type { DuelBattle, DuelResource, DuelSide } from '../../types.ts';

const BASIC_ONLY_TAG = 'velin_basic_only';

/** An enemy of the night who has no technique. */
export function isVelinBasicOnlyActor({ characterCardProfile: { cardTags, flags } }: DuelResource): boolean {
  return cardTags.includes(BASIC_ONLY_TAG) || flags.includes(BASIC_ONLY_TAG);
}

/** He who is called back from the dead at the top of the tower has nothing but his hands. */
export function isTowerGorvashNoCursedToolPhase(
  { activityContext: context }: DuelBattle,
  side: DuelSide,
): boolean {
  return (
    side === 'right' &&
    context?.type === 'velin' &&
    context.encounterId === 'tail_granny_gorvash' &&
    (context.phase ?? 1) >= 2 &&
    context.bossMechanic?.id === 'tower_seance_gorvash' &&
    context.bossMechanic.phase2?.noCursedToolAtTower === true
  );
}

/** On that night he has not yet tamed every shikigami: so in any battle, and on either side. */
export function isVelinYsquellActor(actor: DuelResource): boolean {
  return characterIdOf(actor) === 'ysquell_dalvreth_velin';
}

export function isMorvaneBurraskGuestActor(actor: DuelResource, battle: DuelBattle): boolean {
  return characterIdOf(actor) === 'burrask_velin' && encounterOf(battle) === 'morvane_burrask_challenge';
}

export function isMorvaneBlimmerathGuestActor(actor: DuelResource, battle: DuelBattle): boolean {
  return characterIdOf(actor) === 'morvane_velin' && encounterOf(battle) === 'morvane_death_battle';
}

export function isVelinSelviqueSceneEnemy(actor: DuelResource, battle: DuelBattle): boolean {
  return (
    actor.side === 'right' &&
    characterIdOf(actor) === 'selvique_velin' &&
    ['fenstrow_selvique_last_stand', 'selvique_pursuit'].includes(encounterOf(battle))
  );
}

export function encounterOf(battle: DuelBattle): string {
  return battle.activityContext?.encounterId ?? '';
}

function characterIdOf(actor: DuelResource): string {
  return actor.profileId || actor.characterCardProfile.characterId;
}

// When an ally whom the story sent into a battle falls, the player's own character takes over the same fight, once.
import { copyJson } from '../../base/json.ts';
import type { VelinPartyMember, VelinRun } from '../types.ts';
import { captureEnemyCarryover, updateCumulativeEnemyDamage } from './carryover.ts';
import { bossOf } from './find-boss.ts';
import { getEffectiveBattleRound, getEffectivePhaseRound, getEncounter } from './scene.ts';
import type { EncounterTerms, VelinActivityContext, VelinBattle } from './types.ts';

export interface FateHandoff {
  /** Who takes over. */
  actorName: string;
  message: string;
  /**
   * Terms for the battle that continues this one.
   */
  options: Partial<EncounterTerms>;
}

/**
 * Answers null unless a fallen ally, not the player, was the fighter that the story had set. It is
 * no mere query: on success it also brings the damage count in the battle's context up to date.
 */
export function createForcedActorFateHandoff(
  run: VelinRun,
  battle: VelinBattle,
  fallen: VelinPartyMember | null,
): FateHandoff | null {
  const context = battle.activityContext;
  if (!fallen || fallen.role === 'player' || battle.resourceState.p1.hp > 0) return null;
  if (!allowsHandoff(context) || getForcedSystemActorId(context) !== context.actorId) return null;
  const heir = run.party.find(({ id }) => id === 'player');
  // One who has not fought yet has no numbers, and is unhurt.
  if (!heir?.present || (heir.currentHp !== null && heir.currentHp <= 0)) return null;

  // Counts the HP lost since the last look, so the next battle starts from the full sum. A second
  // call adds nothing, as the tracked HP has moved along.
  const { cumulativeEnemyDamage } = updateCumulativeEnemyDamage(battle);
  return {
    actorName: heir.name,
    message: `${fallen.name}倒下了，你决定接过他的命运。`,
    options: {
      forcedActor: heir.id,
      phase: context.phase,
      rotationIndex: context.rotationIndex,
      rotationActors: [...context.rotationActors],
      roundOffset: getEffectiveBattleRound(battle) + (bossOf(battle)?.isTurnSettled?.(battle) ? 1 : 0),
      phaseRoundOffset: context.phase === 2 ? getEffectivePhaseRound(battle) : 0,
      enemyCarryover: captureEnemyCarryover(battle),
      bossBuff: copyJson(context.bossBuff),
      cumulativeEnemyDamage,
      fateHandoffUsed: true,
      fateHandoffFrom: fallen.id,
    },
  };
}

function allowsHandoff({ disableFateHandoff, fateHandoffUsed, encounterId }: VelinActivityContext): boolean {
  // Only an explicit false forbids it; an encounter without a fixed outcome allows it.
  // `fateHandoffUsed`, set in the options above, is what limits it to once.
  const isFixed = getEncounter(encounterId).bossMechanic?.fixedOutcome?.allowFateHandoff === false;
  return !disableFateHandoff && !isFixed && !fateHandoffUsed;
}

/** Empty where the player chose who fights. */
function getForcedSystemActorId({
  forcedActorId,
  encounterId,
  rotationActors,
  rotationIndex,
}: VelinActivityContext): string {
  const { forcedActor, rule } = getEncounter(encounterId);
  // The battle's own forced actor goes before the encounter's, and both before the rotation. An
  // index past the end of the rotation gives the empty string.
  return (
    forcedActorId || forcedActor || (rule === 'rotation_survival' && rotationActors[rotationIndex]) || ''
  );
}

// The battle against the boss who stocks miracles, and the one place where a boss's mechanic scales a blow: he
// hunts a weakened player harder, and the ratio sorcerer hits him harder while he is shaken.
import { clamp } from '../../base/numbers.ts';
import { askScenarios } from '../scenario.ts';
import { isDuelStatusEffectActive } from '../statuses.ts';
import type {
  BossMechanicDamageScale,
  DuelAction,
  DuelBattle,
  DuelResource,
  MiracleHuntSettings,
} from '../types.ts';

export const SHAKEN_STATUS_ID = 'dravmireMiracleShock';

const MECHANIC_ID = 'dravmire_miracle_hunt';
/**
 * Tested without anchors or case against all the card's texts joined, so one matching id, name or
 * tag is enough. The colon between 七 and 三 may be half-width, full-width or left out.
 */
const RATIO_TECHNIQUE = /ratio|十划咒法|十劃咒法|七[：:]?三/i;
/**
 * Frozen because every unscaled blow gets this same object.
 */
const UNSCALED: Readonly<BossMechanicDamageScale> = Object.freeze({ scale: 1, reason: '' });

export function getDuelDravmireBossMechanic({
  activityContext,
}: DuelBattle): MiracleHuntSettings | undefined {
  if (!activityContext) return undefined;
  const { bossMechanicId, bossMechanic } = activityContext;
  // `bossMechanicId` outranks the record's own id. A battle that names the mechanic but brings no
  // settings yields an empty record, so undefined alone means that the mechanic is off.
  return (bossMechanicId || bossMechanic?.id) === MECHANIC_ID ? (bossMechanic ?? {}) : undefined;
}

export function isDuelDravmireBossResource(resource: DuelResource, battle: DuelBattle): boolean {
  return resource.side === 'right' && getDuelDravmireBossMechanic(battle) !== undefined;
}

/** A scenario's answer comes first. The blow of a summoned unit has no card. */
export function getDuelActivityBossMechanicDamageScale(
  action: DuelAction | undefined,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): BossMechanicDamageScale {
  const scripted = askScenarios((scenario) => scenario.scaleDamage?.(action, actor, opponent, battle));
  if (scripted) return scripted;

  const mechanic = getDuelDravmireBossMechanic(battle);
  if (!mechanic) return UNSCALED;
  if (actor.side === 'right' && isWeakTarget(opponent, mechanic))
    return {
      scale: Math.max(1, mechanic.weakTargetDamageMultiplier ?? 1),
      reason: 'dravmire_weak_target_hunt',
    };
  if (actor.side === 'left' && action && isRatioFollowUp(action, opponent, battle))
    return {
      scale: Math.max(1, mechanic.fenstrowRatioFollowupMultiplier ?? 1),
      reason: 'fenstrow_ratio_miracle_followup',
    };
  return UNSCALED;
}

function isWeakTarget({ hp, maxHp }: DuelResource, mechanic: MiracleHuntSettings): boolean {
  // Without a threshold this is 0, which switches the hunt off. At 0.3, a player with 30 of 100 HP
  // is already weak; one whose `maxHp` is 0 counts as unhurt.
  const threshold = clamp(mechanic.weakTargetThreshold ?? 0, 0, 1);
  return threshold > 0 && (maxHp > 0 ? hp / maxHp : 1) <= threshold;
}

function isRatioFollowUp(action: DuelAction, boss: DuelResource, battle: DuelBattle): boolean {
  const { id, actionId, cardId, label, name, tags = [], specialHandTags = [] } = action;
  // The mark that `shakenStatus` makes has no trigger or expiry round, so it counts for as long as
  // it stands in the list.
  return (
    battle.activityContext?.actorId === 'fenstrow' &&
    boss.statusEffects.some(
      (status) => status.id === SHAKEN_STATUS_ID && isDuelStatusEffectActive(status, battle),
    ) &&
    RATIO_TECHNIQUE.test([id, actionId, cardId, label, name, ...tags, ...specialHandTags].join(' '))
  );
}

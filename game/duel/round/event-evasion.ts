// Whether a round's event hits. Cards have a check of their own, with a gentler curve: the two stay apart.
import { clamp, roundStored, sum } from '../../base/numbers.ts';
import { duelRandom } from '../chance.ts';
import { getDuelMartialScoreForEvasion, normalizeRate } from '../damage/hit-rates.ts';
import { getDuelActionContext } from '../resources/action-context.ts';
import { askScenarios } from '../scenario.ts';
import { isStatusInForce } from '../statuses.ts';
import type { AccuracyProfile, DuelBattle, DuelEventKind, DuelResource, EvasionResult } from '../types.ts';

export interface EventAttack {
  battle: DuelBattle;
  actor: DuelResource;
  opponent: DuelResource;
  profile: AccuracyProfile;
  /**
   * Decides whether there is a roll at all and is shown to scenarios. The check does not reduce
   * it: the caller applies the shares from the result.
   */
  damage: number;
  /** Names the draw. */
  label?: string;
  /**
   * Added before the clamp, so it cannot push the rate past the limits of the profile.
   */
  hitRateModifier?: number;
}

/**
 * Counter and domain events have no entry and get 'none', which has no row among the accuracies
 * and so counts as a hit without a roll.
 */
export function getDuelEventAccuracyProfile(kind: DuelEventKind): AccuracyProfile {
  return EVENT_PROFILES[kind] ?? 'none';
}

/** Draws once, unless a scenario decides, the attack does no damage, or its profile is never rolled. */
export function resolveDuelEvasionCheck(attack: EventAttack): EvasionResult {
  const { battle, actor, opponent, profile, damage, label = 'evasion' } = attack;
  // Scenarios come before the tests of profile and damage, so they can decide even an attack that
  // would not be rolled. Their answer is returned as it is, and no number is drawn.
  const dictated = askScenarios((scenario) =>
    scenario.overrideEvasion?.(battle, actor, opponent, { profile, label, damage }),
  );
  if (dictated) return dictated;
  const accuracy = ACCURACIES[profile];
  if (!accuracy || damage <= 0) return { checked: false, evaded: false, profile, hitRate: 1, roll: 0 };

  const attackerMartial = getDuelMartialScoreForEvasion(actor);
  const defenderMartial = getDuelMartialScoreForEvasion(opponent);
  const martialDiff = attackerMartial - defenderMartial;
  const evasionBonus = sumEvasionBonuses(opponent, battle);
  const aim = getBaseHitRate(martialDiff) + accuracy.bonus + normalizeRate(attack.hitRateModifier, 0);
  // Equal fighters in melee start from 0.66; an evasion bonus of 0.1 leaves 0.56. A bonus of 0.6
  // would leave 0.06, but the melee minimum holds it at 0.25.
  const hitRate = clamp(aim - evasionBonus, accuracy.min, accuracy.max);
  // The attack is evaded when the roll is above the rate, so a roll equal to it still hits. The
  // comparison uses the unrounded numbers; the result holds rounded ones.
  const roll = duelRandom(battle, `evasion:${label}`);
  // Set whatever the roll says. It does not turn a hit into a miss, but takes away the shares that
  // would land on one.
  const isFullDodge =
    profile === 'technique_area' && dodgesAsLightning(opponent, battle) && !INESCAPABLE.test(label);
  return {
    checked: true,
    evaded: roll > hitRate,
    profile,
    hitRate: roundStored(hitRate, 4),
    roll: roundStored(roll, 4),
    attackerMartial: roundStored(attackerMartial, 2),
    defenderMartial: roundStored(defenderMartial, 2),
    martialDiff: roundStored(martialDiff, 2),
    defenderEvasionBonus: roundStored(evasionBonus, 4),
    damageScaleOnMiss: isFullDodge ? 0 : accuracy.hpOnMiss,
    ceScaleOnMiss: isFullDodge ? 0 : accuracy.ceOnMiss,
    mythicalBeastAmberAoeFullDodge: isFullDodge,
  };
}

const EVENT_PROFILES: Readonly<Partial<Record<DuelEventKind, AccuracyProfile>>> = {
  initiative: 'melee',
  melee: 'melee',
  finisher: 'melee',
  technique: 'technique_projectile',
  backfire: 'technique_projectile',
};

type Accuracy = Record<'bonus' | 'min' | 'max' | 'hpOnMiss' | 'ceOnMiss', number>;

/**
 * The bounds hold after all bonuses, so neither side's advantage makes an outcome certain. The
 * last two columns are the shares of HP and energy damage that land despite a miss; a dodged melee
 * blow costs nothing.
 */
const ACCURACIES: Readonly<Partial<Record<AccuracyProfile, Accuracy>>> = {
  melee: { bonus: 0, min: 0.25, max: 0.9, hpOnMiss: 0, ceOnMiss: 0 },
  weapon: { bonus: 0.02, min: 0.25, max: 0.92, hpOnMiss: 0, ceOnMiss: 0 },
  execution_sword: { bonus: -0.04, min: 0.08, max: 0.86, hpOnMiss: 0, ceOnMiss: 0 },
  world_slash: { bonus: 0.04, min: 0.08, max: 0.92, hpOnMiss: 0, ceOnMiss: 0 },
  technique_projectile: { bonus: 0.08, min: 0.3, max: 0.94, hpOnMiss: 0.18, ceOnMiss: 0.25 },
  technique_area: { bonus: 0.23, min: 0.42, max: 0.95, hpOnMiss: 0.45, ceOnMiss: 0.5 },
};

/** For an attacker who is five ranks behind, four, and so on up to three ahead. */
const BASE_HIT_RATES = [0.25, 0.32, 0.4, 0.49, 0.58, 0.66, 0.73, 0.8, 0.86];

/**
 * The difference is rounded, then shifted by 5 to give the index: 0 reads 0.66, 0.5 rounds up to 1
 * and reads 0.73. Below −5 the first entry holds; from 4 on the list has run out and 0.9 applies.
 */
function getBaseHitRate(martialDiff: number): number {
  return BASE_HIT_RATES[Math.max(0, Math.round(martialDiff) + 5)] ?? 0.9;
}

/**
 * Adds the bonus from this turn's cards to those of statuses in force. A negative or non-finite
 * status bonus counts as 0, and the total is floored at zero, so it cannot raise the attacker's
 * chance.
 */
function sumEvasionBonuses(defender: DuelResource, battle: DuelBattle): number {
  const ofCards = normalizeRate(getDuelActionContext(battle, defender.side).evasionBonus, 0);
  const ofStatuses = defender.statusEffects
    .filter((status) => isStatusInForce(status, battle))
    .map(({ evasionBonus = 0 }) => (Number.isFinite(evasionBonus) ? Math.max(0, evasionBonus) : 0));
  return Math.max(0, ofCards + sum(ofStatuses));
}

/**
 * Matched against the attack's label, in either case. A match denies the full dodge alone: the
 * ordinary roll still takes place and may miss, with the profile's shares landing.
 */
const INESCAPABLE =
  /领域|必中|sure[_ -]?hit|unavoidable|不可闪避|无法闪避|世界斩|world[_ -]?slash|处刑人之剑|execution/i;

/** The amber's body leaves nothing for the edge of an area attack to graze. */
function dodgesAsLightning({ statusEffects }: DuelResource, battle: DuelBattle): boolean {
  // The status must be in force and either carry the dodge flag or give a positive evasion bonus;
  // its id alone is not enough.
  return statusEffects.some(
    (status) =>
      status.id === 'mythicalBeastAmber' &&
      isStatusInForce(status, battle) &&
      (status.mythicalBeastAmberAoeFullDodge || (status.evasionBonus ?? 0) > 0),
  );
}

// Whether a card hits the character at whom it is aimed.
import { clamp, roundStored } from '../../base/numbers.ts';
import { duelRandom } from '../chance.ts';
import { getConditionalEvasionBonus } from '../constitutions/hooks.ts';
import {
  getActiveDuelEvasionStatusBonus,
  getActiveDuelHitRateStatusModifier,
} from '../field/status-scales.ts';
import { normalizeDuelActionContextForTurn } from '../resources/action-context.ts';
import { getBattleSpecialAbilitiesForRuntime } from '../rule-documents.ts';
import { askScenarios } from '../scenario.ts';
import { runBattleSpecialEntry } from '../special-abilities/runtime.ts';
import { getDuelTacticActionModifiers, getDuelTacticDefenseModifiers } from '../tactics/modifiers.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelAction, DuelBattle, DuelResource, EvasionResult, PlayedCard } from '../types.ts';
import {
  type AccuracyProfileConfig,
  getDuelAccuracyProfileConfig,
  inferDuelAccuracyProfile,
} from './accuracy.ts';
import { getDuelHitRateFromMartialDiff, getDuelMartialScoreForEvasion, normalizeRate } from './hit-rates.ts';

/** What the card is about to do to the defender. */
export interface HostileOutput {
  /**
   * Also told to the scenario that may dictate the outcome; the two figures below are not.
   */
  damage: number;
  stabilityShock?: number;
  directCeDamage?: number;
}

/** Draws once, unless the card cannot be evaded, does no harm, or a scenario decides. */
export function resolveDuelActionEvasion(
  action: PlayedCard,
  attacker: DuelResource,
  defender: DuelResource,
  battle: DuelBattle,
  output: HostileOutput,
): EvasionResult {
  const profile = inferDuelAccuracyProfile(action);
  const config = getDuelAccuracyProfileConfig(profile);
  // Without a row there are no bounds to roll within, so "none" ends here as a sure hit, and so
  // does a card that does the opponent no harm.
  if (!config || !isHostile(action, output))
    return { checked: false, evaded: false, profile, hitRate: 1, roll: 0 };
  // Asked before anything is drawn or summed. The scenario's answer is returned as it stands, so
  // it has to be a complete result.
  const dictated = askScenarios((scenario) =>
    scenario.overrideEvasion?.(battle, attacker, defender, { action, damage: output.damage }),
  );
  if (dictated) return dictated;

  const attackerMartial = getDuelMartialScoreForEvasion(attacker);
  const defenderMartial = getDuelMartialScoreForEvasion(defender);
  const martialDiff = attackerMartial - defenderMartial;
  // Reckoned even when the hit rate is forced, because the result reports it.
  const evasionBonus = sumEvasionBonuses(action, defender, battle);
  const aim = getAim(action, attacker, defender, battle, martialDiff);
  // With a martial lead of 4 the aim is 0.66 + 2 × 0.055 = 0.77; a weapon adds 0.02 and an evasion
  // bonus of 0.1 leaves 0.69. A forced rate passes by the aim, the bonuses and the profile's
  // bounds, and is held only between 0 and 1.
  const hitRate =
    action.karveltForcedHitRate === undefined
      ? clamp(aim + config.hitBonus - evasionBonus, config.min, config.max)
      : clamp(action.karveltForcedHitRate, 0, 1);
  const roll = duelRandom(battle, `evasion:${action.id}`);
  // This does not make the card miss. It only wipes out the graze, so it matters when the roll has
  // failed.
  const isFullDodge = shouldMythicalBeastAmberFullyDodgeAoe(action, defender, battle, profile, attacker);
  // A roll equal to the rate still hits. The comparison uses the unrounded figures, so the stored
  // roll and rate can look equal on a card that was evaded.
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
    ...(isFullDodge ? NO_GRAZE : getGraze(action, config)),
    mythicalBeastAmberAoeFullDodge: isFullDodge,
    keepCardOnMiss: Boolean(
      action.onMiss?.keepCard || action.executionSword || action.retainedPermanent || action.noRefresh,
    ),
  };
}

/** What makes a character harder to hit, whoever strikes: its cards of this turn, its statuses and its tactic. */
export function getDefenderEvasionBonuses(
  defender: DuelResource,
  battle: DuelBattle,
): { action: number; status: number; tactic: number } {
  // Kept apart by source for callers that show them; the bonus that depends on the card played is
  // added in sumEvasionBonuses.
  return {
    action: normalizeDuelActionContextForTurn(battle, defender.side).evasionBonus,
    status: getActiveDuelEvasionStatusBonus(defender, battle),
    tactic: getDuelTacticDefenseModifiers(defender, battle).evasionBonus,
  };
}

/** Whether it does anything to the opponent beside its numbers. */
function hasDuelOpponentTargetEffect({ effects = {}, directEffectOperations = [] }: DuelAction): boolean {
  // Deltas of 0 and empty lists count as nothing. A card without damage that lays a status on the
  // opponent counts, and therefore has to roll.
  return Boolean(
    effects.opponentStatus ||
      effects.opponentStatuses?.length ||
      effects.opponentCounterOperations?.length ||
      effects.opponentStabilityDelta ||
      effects.opponentDomainLoadDelta ||
      effects.opponentRegenInterference ||
      Object.keys(effects.opponentWeightDeltas ?? {}).length ||
      directEffectOperations.some(({ target }) => target?.toLowerCase() === 'opponent'),
  );
}

/** A body of lightning leaves nothing for the edge of an area attack to graze. The abilities' document says whose. */
function shouldMythicalBeastAmberFullyDodgeAoe(
  action: DuelAction,
  defender: DuelResource,
  battle: DuelBattle,
  profile: string,
  attacker: DuelResource,
): boolean {
  // The abilities start from neutral scales of 1 and answer with their own. Only a damage scale of
  // exactly 0 is acted on: an answer of 0.5 changes nothing here, and neither do the CE and
  // stability scales.
  const { evasion } = runBattleSpecialEntry('evasionModifier', {
    abilities: getBattleSpecialAbilitiesForRuntime(),
    battle,
    side: defender.side,
    actor: defender,
    opponent: attacker,
    action,
    card: action,
    evasion: { damageScale: 1, ceScale: 1, stabilityScale: 1 },
    evasionProfile: profile,
    turn: getDuelActionTurnNumber(battle),
  });
  return evasion?.damageScale === 0;
}

function isHostile(
  action: PlayedCard,
  { damage, stabilityShock = 0, directCeDamage = 0 }: HostileOutput,
): boolean {
  // One positive figure is enough. A kill on hit may be written on the card or in its effects, and
  // makes the card hostile even at 0 damage.
  return (
    Math.max(damage, stabilityShock, directCeDamage) > 0 ||
    Boolean(action.instantKillOnHit || action.effects?.instantKillOnHit) ||
    hasDuelOpponentTargetEffect(action)
  );
}

function sumEvasionBonuses(action: DuelAction, defender: DuelResource, battle: DuelBattle): number {
  const bonuses = getDefenderEvasionBonuses(defender, battle);
  return (
    bonuses.action + bonuses.status + bonuses.tactic + getConditionalEvasionBonus(action, defender).bonus
  );
}

/** The attacker's side of the hit rate. */
function getAim(
  action: DuelAction,
  attacker: DuelResource,
  defender: DuelResource,
  battle: DuelBattle,
  martialDiff: number,
): number {
  // A base rate on the card replaces the martial one, while the rest is added. A base of 85 with a
  // modifier of -10 gives 0.85 - 0.1 = 0.75 before tactic and statuses. The sum has no bounds yet;
  // the caller sets them.
  return (
    normalizeRate(action.baseHitRate, getDuelHitRateFromMartialDiff(martialDiff)) +
    getDuelTacticActionModifiers(action, attacker, defender, battle).hitRateBonus +
    normalizeRate(action.hitRateModifier ?? action.effects?.hitRateModifier, 0) +
    getActiveDuelHitRateStatusModifier(attacker, battle)
  );
}

type Graze = Pick<AccuracyProfileConfig, 'damageScaleOnMiss' | 'ceScaleOnMiss' | 'stabilityScaleOnMiss'>;

const NO_GRAZE: Graze = { damageScaleOnMiss: 0, ceScaleOnMiss: 0, stabilityScaleOnMiss: 0 };

/**
 * Each scale falls back by itself: a card that writes only a damageScale of 30 gets 0.3 for damage
 * and keeps the profile's shares for CE and stability.
 */
function getGraze({ onMiss = {} }: DuelAction, usual: Graze): Graze {
  const { damageScale, ceDamageScale, stabilityScale } = onMiss;
  // For damage, null means that nothing is left, while a missing value means the profile's share.
  return {
    damageScaleOnMiss: damageScale === null ? 0 : normalizeRate(damageScale, usual.damageScaleOnMiss),
    ceScaleOnMiss: normalizeRate(ceDamageScale, usual.ceScaleOnMiss),
    stabilityScaleOnMiss: normalizeRate(stabilityScale, usual.stabilityScaleOnMiss),
  };
}

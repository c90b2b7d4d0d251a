// The technique that turns strength around: while its guard holds, weak blows hurt more and strong ones less.
import { isRecord } from '../../base/json.ts';
import { clamp, readNumber, roundStored } from '../../base/numbers.ts';
import { authoredText } from '../authored.ts';
import { recordDuelResourceChange } from '../resources/log.ts';
import { isDuelStatusEffectActive } from '../statuses.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  DuelAction,
  DuelBattle,
  DuelResource,
  InverseDamageCurveResolution,
  InverseDamageCurveSpec,
  InverseDamageCurveState,
} from '../types.ts';

/**
 * The keys double as the tier names: each one with "Scale" added is a field of the curve, such as
 * lowScale. Renaming a key means renaming that field too.
 */
const TIER_LABELS = { low: '弱攻放大', medium: '中段削减', high: '强攻反转' } as const;

/** What an author wrote, within bounds. One number that is none spoils the whole. */
export function normalizeDuelInverseDamageCurveSpec(written: unknown): InverseDamageCurveSpec | undefined {
  // Anything but a record means no curve, so activating such a card lays nothing.
  if (!isRecord(written)) return undefined;
  const bound = (value: unknown, least: number) => roundStored(Math.max(least, readNumber(value)), 3);
  const scale = (value: unknown) => roundStored(clamp(readNumber(value), 0.05, 3), 4);
  // Worked out first because it is the floor of mediumMax. With lowMax 50 and mediumMax 40
  // written, both end at 50, and no blow is medium any more.
  const lowMax = bound(written.lowMax ?? 35, 0);
  // Defaults stand in only for null or undefined. A written 0 is kept as a bound, while a scale of
  // 0 is raised to 0.05.
  const numbers = {
    lowMax,
    mediumMax: bound(written.mediumMax ?? 79, lowMax),
    lowScale: scale(written.lowScale ?? 1.25),
    mediumScale: scale(written.mediumScale ?? 0.78),
    highScale: scale(written.highScale ?? 0.42),
  };
  if (!Object.values(numbers).every(Number.isFinite)) return undefined;
  return { statusId: authoredText(written.statusId) || 'inverse_damage_curve_status', ...numbers };
}

/** The curve stays on the battle until the side lays another. The card's own status says how long it acts. */
export function activateDuelInverseDamageCurve(
  action: DuelAction,
  { side }: DuelResource,
  battle: DuelBattle,
): InverseDamageCurveState | undefined {
  // The two places are not merged. The effect's own spec is read only if the action has none.
  const spec = normalizeDuelInverseDamageCurveSpec(
    action.inverseDamageCurve ?? action.effect?.special?.inverseDamageCurve,
  );
  if (!spec) return undefined;
  const curve: InverseDamageCurveState = {
    schema: 'vesk.duel.inverse-damage-curve.v1',
    side,
    sourceCardId: action.cardId || action.id,
    activatedRound: getDuelActionTurnNumber(battle),
    ...spec,
  };
  battle.inverseDamageCurve ??= {};
  battle.inverseDamageCurve[side] = curve;
  // A copy, so that a caller who changes the answer leaves the battle's curve as it is.
  return { ...curve };
}

/**
 * The curve is not deleted when its guard runs out, so a later active status with the same id
 * wakes it again. A status without a round count passes as having one round left.
 */
function getActiveDuelInverseDamageCurve(
  { side, statusEffects }: DuelResource,
  battle: DuelBattle,
): InverseDamageCurveState | undefined {
  const curve = battle.inverseDamageCurve?.[side];
  if (!curve) return undefined;
  const isGuarded = statusEffects.some(
    (status) =>
      status.id === curve.statusId && (status.rounds ?? 1) > 0 && isDuelStatusEffectActive(status, battle),
  );
  return isGuarded ? curve : undefined;
}

/** What the defender's curve makes of the damage, told in the log. Nothing where no curve acts. */
export function resolveDuelInverseDamageCurve(
  damage: number,
  defender: DuelResource,
  battle: DuelBattle,
  { action, sourceKind = 'direct-card' }: { action?: DuelAction; sourceKind?: string } = {},
): InverseDamageCurveResolution | undefined {
  const curve = damage > 0 ? getActiveDuelInverseDamageCurve(defender, battle) : undefined;
  if (!curve) return undefined;
  const tier = getTier(damage, curve);
  const scale = curve[`${tier}Scale`];
  const damageBefore = roundStored(damage, 1);
  // With the default numbers, 30 becomes 37.5, 60 becomes 46.8 and 100 becomes 42, so the
  // strongest of the three hurts less than the middle one.
  const damageAfter = roundStored(damage * scale, 1);
  recordDuelResourceChange(battle, {
    side: defender.side,
    title: `反比例术式·${TIER_LABELS[tier]}`,
    detail: `来袭结算伤害 ${damageBefore.toFixed(1)}→${damageAfter.toFixed(1)}（×${scale.toFixed(2)}）。`,
    type: 'special',
    delta: {
      sourceKind,
      sourceActionId: action?.id ?? '',
      inverseTier: tier,
      inverseDamageBefore: damageBefore,
      inverseDamageAfter: damageAfter,
      inverseScale: scale,
    },
  });
  // At most one of the last two is above 0. A blow of 100 that lands as 42 has 58 prevented and 0
  // amplified; one of 30 has 7.5 amplified.
  return {
    schema: curve.schema,
    applied: true,
    tier,
    statusId: curve.statusId,
    sourceCardId: curve.sourceCardId,
    damageBefore,
    damageAfter,
    scale,
    prevented: roundStored(Math.max(0, damage - damageAfter), 1),
    amplified: roundStored(Math.max(0, damageAfter - damage), 1),
  };
}

/**
 * Both bounds belong to the lower tier. By default 35 is still low and is amplified, while 36 is
 * medium and drops to about 28.
 */
function getTier(damage: number, { lowMax, mediumMax }: InverseDamageCurveSpec): keyof typeof TIER_LABELS {
  if (damage <= lowMax) return 'low';
  return damage <= mediumMax ? 'medium' : 'high';
}

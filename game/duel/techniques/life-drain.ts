// Life drain: any card may heal its player from the damage that it really dealt to a fighter.
import { roundStored } from '../../base/numbers.ts';
import { getDuelActionTemporaryResourceCap } from '../field/status-scales.ts';
import { isDuelResourceDefeated } from '../resources/battlefield.ts';
import { nameFighter, recordDuelResourceChange } from '../resources/log.ts';
import { upsertDuelStatusEffect } from '../statuses.ts';
import type {
  AreaTarget,
  DamageApplication,
  DamageTarget,
  DuelAction,
  DuelBattle,
  DuelResource,
  LifeDrainResult,
  LifeDrainValues,
} from '../types.ts';

/**
 * Turns damage already applied to a character into HP and CE for the one who dealt it. It must run
 * after the damage, since it works from the applied amount and not from the card's printed one. A
 * draining card that cannot drain gets a result with a reason and changes nothing; a successful
 * one restores the actor, marks the opponent and writes the log.
 */
export const LIFE_DRAINED_STATUS_ID = 'lifeDrained';

/** Nothing for a card that does not drain; for one that does and could not, the reason. */
export function applyDuelLifeDrainAfterDamage(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  damageTarget: Pick<DamageTarget | AreaTarget, 'type'> | undefined,
  damageApplication: DamageApplication | undefined,
  battle: DuelBattle,
): LifeDrainResult | undefined {
  // The card's own field comes before the one in `effects`, even when it is 0, because `??` skips
  // only missing values. Negative values become 0.
  const read = (field: keyof LifeDrainValues): number =>
    Math.max(0, action[field] ?? action.effects?.[field] ?? 0);
  const hpRatio = read('lifeDrainHpRatio');
  const hpCap = read('lifeDrainHpCap');
  const ceRestore = read('lifeDrainCeRestore');
  // A cap alone does not make a card drain; it needs an HP ratio or a CE amount.
  if (hpRatio === 0 && ceRestore === 0) return undefined;

  const isFighter = damageTarget?.type === 'character';
  const drained = isFighter ? (damageApplication?.applied ?? 0) : 0;
  // Shared base of every answer: refusals add only a reason, while success overrides the flag and
  // the restored amounts.
  const dry = {
    active: true,
    triggered: false,
    damageApplied: roundStored(drained, 1),
    hpRatio: roundStored(hpRatio, 4),
    hpCap: roundStored(hpCap, 1),
    hpRestored: 0,
    ceRestored: 0,
  } as const;
  if (drained <= 0) return { ...dry, reason: isFighter ? 'no_applied_damage' : 'non_character_target' };
  // Keeps a drain from bringing back an actor who is already defeated.
  if (isDuelResourceDefeated(actor, battle)) return { ...dry, reason: 'actor_defeated' };

  // 80 damage at a ratio of 0.25 heals 20, or 15 under a cap of 15. A cap of 0 means no cap. CE is
  // a flat amount that does not grow with the damage.
  const result: LifeDrainResult = {
    ...dry,
    triggered: true,
    hpRestored: restore(actor, 'hp', Math.min(drained * hpRatio, hpCap || Number.POSITIVE_INFINITY)),
    ceRestored: restore(actor, 'ce', ceRestore),
    reason: 'damage_drain',
  };
  // The mark is set even when the actor was full and gained nothing.
  upsertDuelStatusEffect(
    opponent,
    { id: LIFE_DRAINED_STATUS_ID, label: '生命吸收', rounds: 1, value: 1 },
    battle,
  );
  logDrain(result, actor, battle);
  return result;
}

/** Answers what was really gained. */
function restore(actor: DuelResource, resource: 'hp' | 'ce', amount: number): number {
  const before = actor[resource];
  if (amount <= 0) return 0;
  actor[resource] = roundStored(
    Math.min(before + amount, getDuelActionTemporaryResourceCap(actor, resource)),
    1,
  );
  // Measured after the cap and the rounding: restoring 20 at 95 with a cap of 100 answers 5, and
  // that is the figure logged.
  return Math.max(0, roundStored(actor[resource] - before, 1));
}

function logDrain(result: LifeDrainResult, { name, side }: DuelResource, battle: DuelBattle): void {
  const { damageApplied, hpRestored, ceRestored } = result;
  const drainer = nameFighter({ name: name || '施术者' }, side);
  recordDuelResourceChange(battle, {
    side,
    title: '生命吸收',
    detail: `${drainer}从 ${damageApplied} 点实际伤害中恢复体势 ${hpRestored}、咒力 ${ceRestored}。`,
    type: 'special',
    delta: {
      lifeDrainDamageApplied: damageApplied,
      lifeDrainHpRestored: hpRestored,
      lifeDrainCeRestored: ceRestored,
    },
  });
}

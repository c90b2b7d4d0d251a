// Hit or miss. A miss leaves only a graze of the blow; a hit frees the gains that have waited for one.
import { resolveDuelActionEvasion } from '../damage/evasion.ts';
import { tellOfMiss } from '../damage/miss.ts';
import type { Strike } from '../play.ts';
import { settleDeferredGains } from '../techniques/orders.ts';
import type { EvasionResult } from '../types.ts';

/**
 * Decides whether a blow lands, and needs the scaled blow, because both the roll and the graze
 * work on its current numbers. The outcome stays on the play, where the graze and the report read
 * it, but is filed as a record only if something was checked. A miss is told before the blow is
 * cut down.
 */
export function evade(play: Strike): undefined {
  const evasion = roll(play);
  play.evasion = evasion;
  if (evasion.checked) play.records.evasion = evasion;
  if (evasion.evaded) {
    const { id, label } = play.action;
    tellOfMiss({ actionId: id, actionLabel: label || id }, play, evasion);
    graze(play);
  } else settleDeferredGains(play.records, play.actor, play.battle);
}

function roll({ action, actor, opponent, battle, blow, records }: Strike): EvasionResult {
  // A sure hit rolls nothing, yet counts as checked, so it is filed like a real roll.
  if (records.specialResolution?.treatedAsSureHit)
    return { checked: true, evaded: false, profile: 'special_resolution_sure_hit', hitRate: 1, roll: 0 };
  return resolveDuelActionEvasion(action, actor, opponent, battle, {
    damage: blow.damage,
    stabilityShock: blow.shock,
    directCeDamage: blow.ceDamage,
  });
}

function graze({ blow, evasion }: Strike): void {
  const { damageScaleOnMiss = 0, stabilityScaleOnMiss = 0, ceScaleOnMiss = 0 } = evasion;
  // A scale that the evasion leaves out is 0, so nothing of that part remains. Damage stays whole:
  // 25 at 0.5 is 12.5 and becomes 13, while shock and `ceDamage` keep their fractions.
  blow.damage = Math.max(0, Math.round(blow.damage * damageScaleOnMiss));
  blow.shock = Math.max(0, blow.shock * stabilityScaleOnMiss);
  blow.ceDamage = Math.max(0, blow.ceDamage * ceScaleOnMiss);
  blow.killsOutright = false;
}

// A designed domain brings effects, and the duel opens a domain by its script. What the script has a place for goes
// into it, and the rest is named, so that nobody waits for it.
import { toNumber } from '../../base/numbers.ts';
import type { AtomicEffect, DomainScriptEffects } from '../../duel/types.ts';
import { findEffectTool } from './tools.ts';

export interface SplitDomainEffects {
  effects: DomainScriptEffects;
  /** Tools whose effects a domain cannot have. */
  left: string[];
}

export function splitDomainEffects(written: readonly AtomicEffect[]): SplitDomainEffects {
  const split: SplitDomainEffects = { effects: {}, left: [] };
  for (const effect of written) {
    const place = findPlace(effect);
    if (place) split.effects[place.key] = (split.effects[place.key] ?? 0) + place.amount;
    else split.left.push(findEffectTool(effect.tool)?.label ?? effect.tool);
  }
  return split;
}

type Place = 'damage' | 'nextRoundDamage' | 'opponentCeDamage' | 'opponentStabilityDelta';

/** Only what the opponent loses at once, and the damage of the next round. */
function findPlace({ tool, target, when, params }: AtomicEffect): { key: Place; amount: number } | undefined {
  const loss = 0 - toNumber(params.amount);
  if (target === 'self' || when.length > 0 || !(loss > 0) || toNumber(params.ratio) !== 0) return undefined;
  const { resource } = params;
  if (tool === 'schedule_effect') {
    const isNextRound = toNumber(params.delayRounds) === 1 && params.scheduledTool === 'adjust_resource';
    return isNextRound && resource === 'hp' ? { key: 'nextRoundDamage', amount: loss } : undefined;
  }
  if (tool !== 'adjust_resource') return undefined;
  if (resource === 'hp') return { key: 'damage', amount: loss };
  if (resource === 'ce') return { key: 'opponentCeDamage', amount: loss };
  return resource === 'stability' ? { key: 'opponentStabilityDelta', amount: -100 * loss } : undefined;
}

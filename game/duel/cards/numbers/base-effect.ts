// A card's own numbers, before any fighter plays it. Battle cards bring coefficients and are settled by the
// battle data; all other cards grow with three weights of their own.

import { roundStored } from '../../../base/numbers.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import type { DuelAction, HandCard } from '../../types.ts';
import { type CardFacts, factsOf } from '../card-facts.ts';

export interface StandardBaseEffect {
  damage: number;
  block: number;
  shield: number;
  /** How much the card gains from its player's pool, control and body. */
  baseCePoolScale: number;
  baseCeControlScale: number;
  basePhysicalScale: number;
  baseStabilityDamage: number;
  baseStabilityRestore: number;
  baseCeDamage: number;
  baseDomainPressure: number;
  /** Below 0 it is relief. */
  baseDomainLoadDelta: number;
  baseHealing: number;
  baseEvidencePressure: number;
  baseDefensePressure: number;
  baseJackpotGauge: number;
  durationRounds: number;
  damageType: string;
  scalingProfile: string;
}

export interface DirectBaseEffect {
  damage: number;
  block: number;
  shield: number;
  ceDamage: number;
  stabilityDamage: number;
  domainLoad: number;
  domainPressure: number;
  healing: number;
  damageType: string | null;
}

export type DuelCardBaseEffect = StandardBaseEffect | DirectBaseEffect;

/** A battle card with its own scaling coefficients. */
export function isDirectSchemaBattleCard(action: DuelAction): boolean {
  return action.scaling !== undefined && hasBattleCardForm(action);
}

/** Actions in the shape of a battle card cost what they say, also without coefficients. */
export function hasBattleCardForm(action: DuelAction): boolean {
  return Boolean(action.effect && action.cost && action.contexts);
}

export function calculateDuelCardBaseEffect(card: HandCard): DuelCardBaseEffect {
  const action = getDuelActionEntry(card);
  return isDirectSchemaBattleCard(action)
    ? readDirectEffect(action)
    : readStandardEffect(action, factsOf(card));
}

export function readDirectEffect(action: DuelAction): DirectBaseEffect {
  const { effect = {} } = action;
  return {
    damage: effect.damage ?? 0,
    block: effect.block ?? 0,
    shield: effect.shield ?? 0,
    ceDamage: effect.ceDamage ?? 0,
    stabilityDamage: effect.stabilityDamage ?? 0,
    domainLoad: effect.domainLoad ?? 0,
    domainPressure: effect.domainPressure ?? 0,
    healing: effect.healing ?? 0,
    damageType: effect.damageType || null,
  };
}

/** The `base...` fields come first; where they are silent or 0, the plain ones count. */
export function readStandardEffect(action: DuelAction, facts: CardFacts): StandardBaseEffect {
  const { effect = {} } = action;
  return {
    damage: raiseTenShadowsDamage(facts, effect.damage ?? action.damage ?? 0),
    block: effect.block ?? action.block ?? 0,
    shield: action.baseShield ?? 0,
    baseCePoolScale: action.baseCePoolScale ?? 0,
    baseCeControlScale: action.baseCeControlScale ?? 0,
    basePhysicalScale: action.basePhysicalScale ?? 0,
    baseStabilityDamage:
      action.baseStabilityDamage || (action.stabilityDamage ?? effect.stabilityDamage ?? 0),
    baseStabilityRestore: action.baseStabilityRestore ?? 0,
    baseCeDamage: action.baseCeDamage || (action.ceDamage ?? effect.ceDamage ?? 0),
    baseDomainPressure: action.baseDomainPressure || (action.domainPressure ?? effect.domainPressure ?? 0),
    baseDomainLoadDelta: action.baseDomainLoadDelta || (action.domainLoadDelta ?? effect.domainLoad ?? 0),
    baseHealing: action.baseHealing || (action.healing ?? effect.healing ?? 0),
    baseEvidencePressure: action.baseEvidencePressure ?? 0,
    baseDefensePressure: action.baseDefensePressure ?? 0,
    baseJackpotGauge: action.baseJackpotGauge ?? 0,
    durationRounds: action.durationRounds ?? 0,
    damageType: effect.damageType || action.damageType || 'dynamic',
    scalingProfile: facts.scalingProfile,
  };
}

/** Attacks with the ten shadows hit a little harder than written. Their summoned units do not. */
function raiseTenShadowsDamage(facts: CardFacts, damage: number): number {
  const isRaised = facts.isTenShadows && !facts.isSummonedUnit && damage > 0;
  return isRaised ? roundStored(damage * 1.12 + 2, 1) : damage;
}

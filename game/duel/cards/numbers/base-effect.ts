// A card's own numbers, before any fighter plays it. Battle cards bring coefficients and are settled by the
// battle data; all other cards grow with three weights of their own.
import { isRecord, type JsonRecord, recordOf } from '../../../base/json.ts';
import { roundStored, toNumber } from '../../../base/numbers.ts';
import { authoredText } from '../../authored.ts';
import { type CardFacts, factsOf } from '../card-facts.ts';
import { actionOf } from '../reading.ts';
import type { CardInput } from '../types.ts';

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
export function isDirectSchemaBattleCard(action: Readonly<JsonRecord>): boolean {
  return isRecord(action.scaling) && isPricedByBattleData(action);
}

/** Actions in the shape of a battle card cost what they say, also without coefficients. */
export function isPricedByBattleData(action: Readonly<JsonRecord>): boolean {
  return isRecord(action.effect) && isRecord(action.cost) && Array.isArray(action.contexts);
}

export function calculateDuelCardBaseEffect(card?: CardInput): DuelCardBaseEffect {
  const action = actionOf(card);
  return isDirectSchemaBattleCard(action)
    ? readDirectEffect(action)
    : readStandardEffect(action, factsOf(card));
}

export function readDirectEffect(action: Readonly<JsonRecord>): DirectBaseEffect {
  const effect = recordOf(action.effect);
  return {
    damage: toNumber(effect.damage),
    block: toNumber(effect.block),
    shield: toNumber(effect.shield),
    ceDamage: toNumber(effect.ceDamage),
    stabilityDamage: toNumber(effect.stabilityDamage),
    domainLoad: toNumber(effect.domainLoad),
    domainPressure: toNumber(effect.domainPressure),
    healing: toNumber(effect.healing),
    damageType: authoredText(effect.damageType) || null,
  };
}

/** The `base...` fields come first; where they are silent or 0, the plain ones count. */
export function readStandardEffect(action: Readonly<JsonRecord>, facts: CardFacts): StandardBaseEffect {
  const effect = recordOf(action.effect);
  return {
    damage: raiseTenShadowsDamage(facts, toNumber(effect.damage ?? action.damage)),
    block: toNumber(effect.block ?? action.block),
    shield: toNumber(action.baseShield),
    baseCePoolScale: toNumber(action.baseCePoolScale),
    baseCeControlScale: toNumber(action.baseCeControlScale),
    basePhysicalScale: toNumber(action.basePhysicalScale),
    baseStabilityDamage:
      toNumber(action.baseStabilityDamage) || toNumber(action.stabilityDamage ?? effect.stabilityDamage),
    baseStabilityRestore: toNumber(action.baseStabilityRestore),
    baseCeDamage: toNumber(action.baseCeDamage) || toNumber(action.ceDamage ?? effect.ceDamage),
    baseDomainPressure:
      toNumber(action.baseDomainPressure) || toNumber(action.domainPressure ?? effect.domainPressure),
    baseDomainLoadDelta:
      toNumber(action.baseDomainLoadDelta) ||
      toNumber(action.domainLoadDelta ?? action.domainLoad ?? effect.domainLoad),
    baseHealing: toNumber(action.baseHealing) || toNumber(action.healing ?? effect.healing),
    baseEvidencePressure: toNumber(action.baseEvidencePressure),
    baseDefensePressure: toNumber(action.baseDefensePressure),
    baseJackpotGauge: toNumber(action.baseJackpotGauge),
    durationRounds: toNumber(action.durationRounds),
    damageType: authoredText(effect.damageType || action.damageType || 'dynamic'),
    scalingProfile: facts.scalingProfile,
  };
}

/** Attacks with the ten shadows hit a little harder than written. Their summoned units do not. */
function raiseTenShadowsDamage(facts: CardFacts, damage: number): number {
  const isRaised = facts.isTenShadows && !facts.isSummonedUnit && damage > 0;
  return isRaised ? roundStored(damage * 1.12 + 2, 1) : damage;
}

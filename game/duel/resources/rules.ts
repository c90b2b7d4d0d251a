// The coefficients of the resource model. A loaded document replaces the built-in table as a whole; what it
// leaves out, or sets to 0, takes the fallback of its formula.
import { isRecord, type JsonRecord } from '../../base/json.ts';
import { authoredText } from '../authored.ts';
import { services } from './services.ts';

/** By section and field. */
const RULE_FALLBACKS = {
  hp: {
    base: 118,
    bodyScale: 0,
    martialScale: 0,
    visibleGradeScale: 0,
    combatUnitScale: 0,
    zeroCeBodyBonus: 0,
    physicalTagBonus: 0,
    min: 1,
    max: 9999,
  },
  ce: {
    base: 82,
    cursedEnergyScale: 0,
    techniqueScale: 0,
    visibleGradeScale: 0,
    veskAxisScale: 0,
    min: 1,
    max: 9999,
  },
  regen: {
    baseRatio: 0.04,
    controlScale: 0,
    efficiencyScale: 0,
    talentScale: 0,
    efficiencyLockBonus: 0,
    minRatio: 0.01,
    maxRatio: 0.3,
  },
  stability: {
    base: 0.38,
    controlScale: 0,
    efficiencyScale: 0,
    talentScale: 0,
    topDomainBonus: 0,
    efficiencyLockBonus: 0,
    haxVolatilityPenalty: 0,
    min: 0,
    max: 1,
  },
  domain: {
    baseThreshold: 58,
    controlScale: 0,
    efficiencyScale: 0,
    talentScale: 0,
    visibleGradeScale: 0,
    topDomainBonus: 0,
    openDomainBonus: 0,
    customDomainBonus: 0,
    domainSustainBonus: 0,
    activationLoad: 0,
    eventLoad: 0,
    maintainLoad: 0,
    oppositionLoad: 0,
    lowCeLoad: 0,
    stabilityRelief: 0,
    meltdownCeLossRatio: 0.25,
    meltdownStabilityPenalty: 0.08,
  },
} as const;

export type RuleSection = keyof typeof RULE_FALLBACKS;
export type Coefficients<Section extends RuleSection> = Record<
  keyof (typeof RULE_FALLBACKS)[Section],
  number
>;

/** The same numbers as the shipped document: the rules of a page that has not loaded it yet. */
export const DEFAULT_DUEL_RESOURCE_RULES = deepFreeze({
  status: 'CANDIDATE',
  hp: {
    base: 118,
    bodyScale: 15.5,
    martialScale: 10.5,
    visibleGradeScale: 18,
    combatUnitScale: 0.012,
    zeroCeBodyBonus: 22,
    physicalTagBonus: 14,
    min: 80,
    max: 460,
  },
  ce: {
    base: 82,
    cursedEnergyScale: 20,
    techniqueScale: 9,
    visibleGradeScale: 22,
    veskAxisScale: 7.5,
    zeroCeCap: 32,
    min: 36,
    max: 560,
  },
  regen: {
    baseRatio: 0.04,
    controlScale: 0.0025,
    efficiencyScale: 0.0035,
    talentScale: 0.0015,
    efficiencyLockBonus: 0.01,
    minRatio: 0.025,
    maxRatio: 0.12,
  },
  stability: {
    base: 0.38,
    controlScale: 0.034,
    efficiencyScale: 0.028,
    talentScale: 0.018,
    topDomainBonus: 0.055,
    efficiencyLockBonus: 0.045,
    haxVolatilityPenalty: 0.055,
    min: 0.2,
    max: 0.96,
  },
  domain: {
    baseThreshold: 58,
    controlScale: 5.5,
    efficiencyScale: 4,
    talentScale: 3.2,
    visibleGradeScale: 7,
    topDomainBonus: 24,
    openDomainBonus: 32,
    customDomainBonus: 12,
    domainSustainBonus: 14,
    activationLoad: 16,
    eventLoad: 18,
    maintainLoad: 8,
    oppositionLoad: 10,
    lowCeLoad: 8,
    stabilityRelief: 9,
    meltdownCeLossRatio: 0.28,
    meltdownStabilityPenalty: 0.08,
  },
  statusEffects: {
    techniqueImbalance: {
      label: '术式失衡',
      rounds: 2,
      weightPenalty: 1.45,
      outputScale: 0.72,
      affectedEvents: ['technique', 'domain', 'finisher'],
    },
    ceRegenBlocked: { label: '咒力回流断裂', rounds: 1, regenScale: 0 },
  },
  events: {
    initiative: { actorCeCost: 5, targetHpDamage: 7, targetCeDamage: 2 },
    technique: { actorCeCost: 15, targetHpDamage: 14, targetCeDamage: 4 },
    melee: { actorCeCost: 4, actorHpRecoil: 2, targetHpDamage: 13, targetCeDamage: 1 },
    resource: { actorCeCost: 9, targetHpDamage: 10, targetCeDamage: 8, targetRegenInterference: 0.18 },
    domain: { actorCeCost: 24, targetHpDamage: 11, targetCeDamage: 8 },
    counter: { actorCeCost: 8, targetHpDamage: 8, targetCeDamage: 13, domainLoadInterference: 12 },
    finisher: { actorCeCost: 22, actorHpRecoil: 4, targetHpDamage: 21, targetCeDamage: 6 },
    backfire: { actorCeCost: 5, targetHpDamage: 12, targetCeDamage: 9 },
    neutral: { actorCeCost: 0, targetHpDamage: 0, targetCeDamage: 0 },
  },
  limits: { minHp: 0, minCe: 0 },
});

export function readResourceRules(): JsonRecord {
  return services.find('getDuelResourceRules')?.() ?? DEFAULT_DUEL_RESOURCE_RULES;
}

/** A section with every one of its numbers. */
export function readCoefficients<Section extends RuleSection>(
  rules: JsonRecord,
  section: Section,
): Coefficients<Section> {
  const written = isRecord(rules[section]) ? rules[section] : {};
  const fallbacks: Readonly<Record<string, number>> = RULE_FALLBACKS[section];
  return Object.fromEntries(
    Object.entries(fallbacks).map(([field, fallback]) => [field, readFinite(written[field]) || fallback]),
  ) as Coefficients<Section>;
}

/** What a meltdown leaves behind, and how much a blocked side still regains. */
export function readStatusRules(rules: JsonRecord) {
  const statuses = isRecord(rules.statusEffects) ? rules.statusEffects : {};
  const imbalance = isRecord(statuses.techniqueImbalance) ? statuses.techniqueImbalance : {};
  const blocked = isRecord(statuses.ceRegenBlocked) ? statuses.ceRegenBlocked : {};
  return {
    techniqueImbalance: {
      label: authoredText(imbalance.label) || '术式失衡',
      rounds: readFinite(imbalance.rounds) || 2,
    },
    ceRegenBlocked: {
      label: authoredText(blocked.label) || '咒力回流断裂',
      rounds: readFinite(blocked.rounds) || 1,
      regenScale: readFinite(blocked.regenScale),
    },
  };
}

function readFinite(value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : 0;
}

function deepFreeze<Value extends object>(value: Value): Readonly<Value> {
  for (const member of Object.values(value)) if (typeof member === 'object') deepFreeze(member);
  return Object.freeze(value);
}

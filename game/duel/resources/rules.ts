// The coefficients of the resource model. A loaded document replaces the built-in table as a whole; what it
// leaves out, or sets to 0, takes the fallback of its formula.
import { isRecord, type JsonRecord, recordOf } from '../../base/json.ts';
import { isList } from '../../base/lists.ts';
import { authoredText } from '../authored.ts';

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
      weightPenalty: readFinite(imbalance.weightPenalty) || 1.45,
      outputScale: readFinite(imbalance.outputScale) || 0.72,
      affectedEvents: isList(imbalance.affectedEvents)
        ? imbalance.affectedEvents
        : ['technique', 'domain', 'finisher'],
    },
    ceRegenBlocked: {
      label: authoredText(blocked.label) || '咒力回流断裂',
      rounds: readFinite(blocked.rounds) || 1,
      regenScale: readFinite(blocked.regenScale),
    },
  };
}

/** What a round's event costs and deals. A kind without a row of its own takes the neutral one. */
export function readEventRules(rules: JsonRecord, kind: string) {
  const events = recordOf(rules.events);
  const row = recordOf(events[kind] ?? events.neutral);
  return {
    actorCeCost: readFinite(row.actorCeCost),
    actorHpRecoil: readFinite(row.actorHpRecoil),
    targetHpDamage: readFinite(row.targetHpDamage),
    targetCeDamage: readFinite(row.targetCeDamage),
    targetRegenInterference: readFinite(row.targetRegenInterference),
    domainLoadInterference: readFinite(row.domainLoadInterference),
  };
}

function readFinite(value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : 0;
}

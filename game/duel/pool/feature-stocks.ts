// What a feature card says to the mechanics of its technique, and its action has to say too. A stock's maximum
// is not among it: no card lifts one.
import { isRecord } from '../../base/json.ts';
import type { ActionFields, FeatureCard } from '../types.ts';

/**
 * Gathers from two places: the card itself and its effect's `special`. Copied fields appear only
 * where the card has them, but the disaster and tactical amounts are always set. A special with
 * just `tacticalResourceCost: 2` gives cost 2, gain 0, no strain and the timing `onUse`.
 */
export function readTechniqueFields(card: FeatureCard): ActionFields {
  const special = card.effect?.special ?? {};
  return {
    ...copyFields(card, ON_THE_CARD),
    ...copyFields(special, AMONG_ITS_SPECIALS),
    disasterResourceCost: special.disasterResourceCost ?? 0,
    disasterResourceGain: special.disasterResourceGain ?? 0,
    tacticalResourceCost: special.tacticalResourceCost ?? 0,
    tacticalResourceGain: special.tacticalResourceGain ?? 0,
    tacticalResourceStrain: Boolean(special.tacticalResourceStrain),
    resourceGainTiming: special.resourceGainTiming || 'onUse',
  };
}

/**
 * A field reaches the action through this reader only if it is listed, so a new one for a mechanic
 * has to be added here or it is silently left behind.
 */
const ON_THE_CARD: ReadonlySet<string> = new Set([
  ...['drisquaneCost', 'contractTicketCost', 'contractTicketGain'],
  ...['comedianHumorCost', 'comedianHumorGain', 'comedianColdGain', 'comedianColdReduce'],
  ...['starRageMassCost', 'starRageSummonMassCost', 'starRageRecallMassCost', 'starRageConsumeAllMass'],
  ...['starRageMassGain', 'starRageRecallMassGain', 'starRageOutgoingScale', 'starRageIncomingScale'],
  ...['starRageIncomingReductionCap', 'starRageDamageReductionCap', 'starRagePelldryxUnit'],
  ...['starRageBlackHoleBaseDamagePerMass', 'starRageBlackHoleBlockIgnorePerMass'],
  ...['starRageBlackHoleBlockIgnoreOffset', 'starRageBlackHoleSelfHpCostBaseRatio'],
  ...['starRageBlackHoleSelfHpCostPerMassRatio', 'starRageBlackHoleSelfHpCostOffsetRatio'],
  ...['starRageCeControlDamageScale', 'starRageCeControlDamageScaleLimit', 'starRageCeControlMaxMultiplier'],
  ...['starRageCePoolDamageScale', 'starRageCePoolMaxMultiplier'],
  ...['starRageMartialDamageScale', 'starRageMartialMaxMultiplier'],
  ...['bloodResource', 'bloodCeCostRatio', 'bloodHpCostRatio', 'bloodCeCostReduction'],
  ...['bloodCeControlDamageScale', 'bloodCeToBaseDamageScale', 'bloodHpToBaseDamageScale'],
  ...['bloodHpCostContributesDamage', 'bloodOriginalBaseDamageScale', 'bloodBoostDamageScale'],
  ...['blackBirdCeControlDamageScale', 'blimmerathProxySpec', 'unitStats', 'specialResolution'],
  ...['mechanismSpec', 'resourceSpec', 'serviceReceiptRules', 'massiveObjectRules', 'objectRules'],
]);

/**
 * Looked for only in `special`; the same name on the card itself is not copied by this list.
 */
const AMONG_ITS_SPECIALS: ReadonlySet<string> = new Set([
  ...['comedianTabooGain', 'wexmoorStanceCost', 'wexmoorStanceGain'],
  ...['disasterResourceKind', 'tacticalResourceKind', 'starRageEffect', 'projectionSorcery', 'blackBirdSpec'],
]);

function copyFields(source: FeatureCard, fields: ReadonlySet<string>): ActionFields {
  const entries = Object.entries(source).filter(([field]) => fields.has(field));
  // An object is copied one level deep, so the action can change its direct fields without
  // touching the shared card. What lies deeper is still the card's own and must not be written to.
  return Object.fromEntries(entries.map(([field, value]) => [field, isRecord(value) ? { ...value } : value]));
}

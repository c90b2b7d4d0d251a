// A card that would do nothing is dealt to nobody.
import { isRecord } from '../../../base/json.ts';
import { isDirectBattleCardDefinition } from '../../actions/kinds.ts';
import { getRuntimeActionNumber } from '../../actions/numbers.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import type { DuelAction, HandCard } from '../../types.ts';

/** Whatever stands in one of these, if it is not 0 or false, gives a card something to do. */
const TELLING_FIELDS: readonly (keyof DuelAction)[] = [
  'techniqueFeatureHand',
  'specialHandCard',
  'domainSpecific',
  'domainRole',
  'summonSpec',
  'mechanismSpec',
  'resourceSpec',
  'projectionSorcery',
  'starRageEffect',
  'bloodConversion',
  'baseShield',
  'baseDomainPressure',
  'baseEvidencePressure',
  'baseJackpotGauge',
  'baseStabilityDamage',
  'baseStabilityRestore',
  'baseDomainLoadDelta',
  'baseHealing',
  'baseCeDamage',
  'ceDamage',
];

/**
 * The order is kept and the cards are passed on as they are, without copies.
 */
export function filterMeaningfulDuelHandCandidates<Card extends HandCard>(cards: readonly Card[]): Card[] {
  return cards.filter(hasMeaningfulDuelHandValues);
}

/**
 * One sign of use is enough. A cost in cursed energy counts as one, and so does a negative damage
 * or block, since only 0 is turned away.
 */
export function hasMeaningfulDuelHandValues(card: HandCard): boolean {
  const action = getDuelActionEntry(card);
  // The first price that is not null or undefined decides: with cost.ce 0 and ceCost 20 the chain
  // stops at 0, and the price is no sign. A ceDamage among the effects is asked for by itself
  // because the walk through the effects would pass over a value of 1.
  return (
    isDirectBattleCardDefinition(action) ||
    Boolean(action.cost?.ce ?? action.ceCost ?? action.costCe) ||
    getRuntimeActionNumber(action, 'damage') !== 0 ||
    getRuntimeActionNumber(action, 'block') !== 0 ||
    TELLING_FIELDS.some((field) => action[field]) ||
    Boolean(action.effects?.ceDamage) ||
    isMeaningfulDuelEffectValue(action.effects)
  );
}

/** 0 adds nothing, and 1 scales nothing. */
function isMeaningfulDuelEffectValue(value: unknown): boolean {
  // NaN and the infinities count as nothing, while -3 or 0.5 counts.
  if (typeof value === 'number') return Number.isFinite(value) && value !== 0 && value !== 1;
  if (typeof value === 'string') return value.trim() !== '';
  if (Array.isArray(value)) return value.some(isMeaningfulDuelEffectValue);
  // Only the values of a record are looked at, not its keys, so { ceDamage: 0 } is as empty as {}.
  // Null, undefined and false end here as false.
  return isRecord(value) ? Object.values(value).some(isMeaningfulDuelEffectValue) : value === true;
}

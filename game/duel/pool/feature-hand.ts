// The feature cards that a fighter owns, as actions. Of several cards that say the same, the first stands.
import { toNumber } from '../../base/numbers.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { normalizeFeatureText } from '../feature-text.ts';
import { doesFeatureCardMatchActor, getFeatureCardSpecialHandTags } from '../fighters/feature-matching.ts';
import { getActorFeatureSnapshot } from '../fighters/snapshot.ts';
import {
  decorateMythicalBeastAmberAction,
  shouldIncludeMythicalBeastAmberCard,
} from '../techniques/amber-cards.ts';
import type { DuelAction, DuelBattle, DuelResource, FeatureCard } from '../types.ts';
import {
  buildTechniqueFeatureHandAction,
  getFeatureActionId,
  getFeatureCardName,
  mapFeatureCardType,
} from './feature-action.ts';
import { getTechniqueFeatureHandCards } from './feature-cards.ts';
import { getFeatureStats, readFeatureNumbers } from './feature-numbers.ts';

/**
 * Goes through the cards in the document's order, which decides who wins among duplicates. An
 * action is built only for a card that has passed every check.
 */
export function buildTechniqueFeatureHandActions(actor: DuelResource, battle: DuelBattle): DuelAction[] {
  const snapshot = getActorFeatureSnapshot(actor, battle);
  // Without any text to match, the fighter gets no feature card.
  if (!snapshot.normalizedText) return [];
  const actions: DuelAction[] = [];
  const seen = new Set<string>();
  for (const { card, keys } of ownableCardsOf(getTechniqueFeatureHandCards())) {
    // Ownership is checked before duplicates. A card that he may not have leaves no key behind,
    // and so cannot shut out a later one that he may.
    if (!doesFeatureCardMatchActor(card, snapshot) || !shouldIncludeMythicalBeastAmberCard(card, actor))
      continue;
    // One shared key is enough: a card with a new id but the same meaning as an earlier one is
    // dropped, and so is one with the same id but other numbers.
    if (keys.some((key) => seen.has(key))) continue;
    for (const key of keys) seen.add(key);
    actions.push(decorateMythicalBeastAmberAction(buildTechniqueFeatureHandAction(card, snapshot), actor));
  }
  return actions;
}

/** Battle cards name their family in `matchTags`, so they are not among these and are not dealt twice. */
const ownableCardsOf = oncePerRecord((cards: readonly DuelAction[]) =>
  cards
    .filter((card) => getFeatureCardSpecialHandTags(card).length > 0 && getFeatureActionId(card) !== '')
    .map((card) => {
      const meaning = getFeatureCardSemanticDedupeKey(card);
      // The keys depend on the card alone, so they are worked out once for a document and serve
      // every fighter. The prefixes keep an id from being taken for a meaning.
      return { card, keys: [`id:${getFeatureActionId(card)}`, ...(meaning ? [`semantic:${meaning}`] : [])] };
    }),
);

/** All that a player can tell of the card; empty for one without a name. */
function getFeatureCardSemanticDedupeKey(card: FeatureCard): string {
  const name = normalizeFeatureText(getFeatureCardName(card));
  if (!name) return '';
  const stats = getFeatureStats(card);
  const { damage, block, ceCost, duration } = readFeatureNumbers(card);
  // A missing number counts as 0, so a card that leaves one out equals a card that writes 0.
  const further = [
    stats.baseCePoolScale ?? card.baseCePoolScale,
    stats.baseCeControlScale ?? card.baseCeControlScale,
    stats.basePhysicalScale ?? card.basePhysicalScale,
    stats.controlValue ?? card.baseStabilityDamage,
    stats.soulDamage ?? card.baseCeDamage,
    stats.domainLoadDelta ?? card.baseDomainLoadDelta,
    stats.domainPressure ?? card.baseDomainPressure,
  ].map((number) => toNumber(number));
  const profiles = [card.damageType, card.scalingProfile, card.accuracyProfile];
  const summary = normalizeFeatureText(
    card.effectSummary || card.shortEffect || card.effectDraft || card.longEffect || '',
  );
  // Every part has its fixed place, and the bar keeps neighbours apart: damage 1 and block 23 give
  // `1|23`, not the `12|3` of damage 12 and block 3. Two cards alike in all but damage, 120 and
  // 130, both stay.
  return [
    name,
    mapFeatureCardType(card),
    damage,
    block,
    ceCost,
    ...further,
    duration,
    ...profiles,
    summary,
  ].join('|');
}

// What a hand asks of a card that it holds: whether it stays, whether it takes room, and whether it is still of use.
import { oncePerWording } from '../../actions/words.ts';
import { getDuelBattlefieldUnits } from '../../field/units.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import { isDuelUnitAlive } from '../../resources/battlefield.ts';
import type { DuelBattle, HandCard, HeldCard } from '../../types.ts';

const SPECIAL_TAGS = ['特殊手札', '特色手札'];
const SUMMON_WORDS = /summon|shikigami|式神|召唤|召喚|布丽默拉|blimmerath/i;

/** A hand may mark the wrapper of a card, and an author its action. */
export function isMarked(card: HandCard, mark: keyof HeldCard): boolean {
  return Boolean(card[mark] || card.action?.[mark]);
}

/** The card's tags and the families that own it. A wrapper's own tags are only for display. */
export function tagsAndFamiliesOf(card: HandCard): readonly string[] {
  return readTags(getDuelActionEntry(card));
}

export function saysSpecial(card: HandCard): boolean {
  return (
    isMarked(card, 'specialHandCard') || tagsAndFamiliesOf(card).some((tag) => SPECIAL_TAGS.includes(tag))
  );
}

export function isSpecialTaggedHandCard(card: HandCard): boolean {
  const { specialHandTags, 特殊手札 } = getDuelActionEntry(card);
  return (
    Boolean(specialHandTags?.length || 特殊手札?.length) ||
    isMarked(card, 'techniqueFeatureHand') ||
    saysSpecial(card)
  );
}

/** It stays when it is played, and cannot be discarded. */
export function isPermanentHandCard(card: HandCard): boolean {
  if (isSpecialTaggedHandCard(card))
    return isMarked(card, 'executionSword') || isMarked(card, 'retainedSpecialHand');
  return Boolean(card.noRefresh || card.retainedPermanent || card.executionSword);
}

function isSummonHandCard(card: HandCard): boolean {
  if (card.summonSpec || card.blimmerathProxySpec || card.unitStats) return true;
  const { cardType, type, id, cardId, name, label, tags, specialHandTags } = card;
  return SUMMON_WORDS.test([cardType, type, id, cardId, name, label, tags, specialHandTags].join(' '));
}

export function isDuelHandLimitExemptCard(card: HandCard): boolean {
  return (
    isMarked(card, 'doesNotCountTowardHandLimit') ||
    isMarked(card, 'ignoreHandSizeLimit') ||
    isMarked(card, 'ignoreHandLimit') ||
    (isPermanentHandCard(card) && !isSpecialTaggedHandCard(card) && !isSummonHandCard(card))
  );
}

/** A card that keeps a unit going leaves with that unit. Any other card is valid. */
export function isMaintenanceCardCurrentlyValid(card: HandCard, battle: DuelBattle): boolean {
  const spec = card.maintenanceSpec ?? card.action?.maintenanceSpec;
  if (!spec) return true;
  const { mandatoryWhileAnyUnitTag: tag, mandatoryWhileUnitActive: unitCardId } = spec;
  const living = getDuelBattlefieldUnits(battle).filter(isDuelUnitAlive);
  return (
    (!tag || living.some((unit) => unit.tags.includes(tag) || unit.unitStats.tags?.includes(tag))) &&
    (!unitCardId || living.some((unit) => (unit.cardId || unit.id) === unitCardId))
  );
}

const readTags = oncePerWording(({ tags = [], specialHandTags = [], 特殊手札 = [] }): readonly string[] => [
  ...tags,
  ...specialHandTags,
  ...特殊手札,
]);

// The type of a card, and by it the two ends of a hand's ranking: the holder's own techniques, and the fillers.
import { collectDuelActionSearchText, wordTest } from '../../actions/words.ts';
import { authoredText } from '../../authored.ts';
import { findRawTemplate, inferCardType } from '../../cards/templates.ts';
import type { CardType } from '../../cards/vocabulary.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import type { DuelAction, HandCard } from '../../types.ts';
import { isMarked, saysSpecial, tagsAndFamiliesOf } from '../state/card-kinds.ts';

const FILLER_WORDS = /simple[_ -]?domain|domain_response|简易领域|领域应对|constitution|体质/;

/** What the card says, else its template, else its id. */
export function getCandidateCardType(card: HandCard): string {
  return (
    card.cardType || authoredText(findRawTemplate(card)?.cardType) || inferCardType(getDuelActionEntry(card))
  );
}

/** By the id alone. A domain's move that nobody knows is taken for one of a trial. */
export function inferFallbackCardType(action: DuelAction): CardType {
  const type = inferCardType(action);
  return type === 'special' ? 'rule_trial' : type;
}

/** A card of its holder's own technique. By its family that is known only once it has been weighted for him. */
export function isTechniquePriorityHandCandidate(card: HandCard): boolean {
  if (isMarked(card, 'techniqueFeatureHand')) return true;
  const families = card.characterCardProfile?.techniqueFamilies;
  if (families && tagsAndFamiliesOf(card).some((tag) => families.includes(tag))) return true;
  return saysSpecial(card) && speaksOfTechnique(getDuelActionEntry(card));
}

/** Simple domains, answers to domains and the cards of a constitution: they must not crowd techniques out. */
export function isSupplementalNonTechniqueHandCandidate(card: HandCard): boolean {
  return (
    (speaksOfFiller(getDuelActionEntry(card)) || FILLER_WORDS.test(getCandidateCardType(card))) &&
    !isTechniquePriorityHandCandidate(card)
  );
}

const speaksOfFiller = wordTest(collectDuelActionSearchText, FILLER_WORDS);
const speaksOfTechnique = wordTest((action) => {
  const { cardType, type, id, cardId, label, name, techniqueName, sourceTechniqueFamily } = action;
  const names = [id, cardId, label, name, techniqueName, sourceTechniqueFamily];
  return [cardType || type, ...names, ...tagsAndFamiliesOf(action)].join(' ');
}, /technique|术式|術式|咒法|玄契/i);

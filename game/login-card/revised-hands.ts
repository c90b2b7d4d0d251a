// The hand cards of a stored character after an edit: each as it was, with what its row in the editor now says otherwise.
import { normalizeCardV3 } from '../authoring/character/card.ts';
import { validateCardV3 } from '../authoring/character/validation.ts';
import { toPlayedHandCard } from '../authoring/pool-card/hand-forms.ts';
import { normalizeCustomDuelDirectHandCardShape } from '../authoring/pool-card/hand-shape.ts';
import { followChanges, isRecord, isSameJson, type JsonRecord, pickFields, recordsOf } from '../base/json.ts';
import { buildLoginCardCanonicalHand, getLoginCardEditableHands } from './canonical-hands.ts';
import type { Edit } from './editing.ts';

type Loose = Readonly<JsonRecord>;

export function reviseHands({ opened, untouched, edited }: Edit, characterId: string): JsonRecord[] {
  const stored = getLoginCardEditableHands(opened);
  const shown = recordsOf(untouched.customHandCards);
  return recordsOf(edited.customHandCards).map((hand) => {
    const before = shown.find((each) => isSameJson(each, hand)) ?? shown.find(({ id }) => id === hand.id);
    const own = before && stored[shown.indexOf(before)];
    return own ? reviseHand(own, before, hand, characterId) : playHand(hand, characterId);
  });
}

function reviseHand(stored: Loose, untouched: Loose, edited: Loose, characterId: string): JsonRecord {
  const [before, after] = [playHand(untouched, characterId), playHand(edited, characterId)];
  return {
    ...followChanges(stored, before, after),
    // As another kind of card it hits in another way.
    ...(untouched.cardType !== edited.cardType && pickFields(after, ['cardType', 'type', 'accuracy'])),
  };
}

/** The hand as the workbench would make it of what the panel says. */
function playHand(hand: Loose, characterId: string): JsonRecord {
  const canonical = buildLoginCardCanonicalHand(hand, 0, characterId, { normalizeCardV3 });
  const { rarity, weight, effectSourceText, originalEffectDescription, ...played } = toPlayedHandCard(
    validateCardV3(canonical),
  );
  return {
    ...hand,
    ...normalizeCustomDuelDirectHandCardShape(played, [], characterId),
    // A card that carries no canonical one is played by what it says itself.
    canonicalCard: isRecord(hand.canonicalCard) ? played.canonicalCard : undefined,
  };
}

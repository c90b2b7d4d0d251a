// The hand cards of a stored character after an edit: each as it was, with what its row in the editor now says otherwise.
import { normalizeCardV3 } from '../authoring/character/card.ts';
import { MAX_CHARACTER_CARDS } from '../authoring/character/character.ts';
import { validateCardV3 } from '../authoring/character/validation.ts';
import { followHandForm, toPlayedHandCard } from '../authoring/pool-card/hand-forms.ts';
import { normalizeCustomDuelDirectHandCardShape } from '../authoring/pool-card/hand-shape.ts';
import { isSameJson, type JsonRecord, pickFields, recordsOf } from '../base/json.ts';
import { buildLoginCardCanonicalHand, getLoginCardEditableHands } from './canonical-hands.ts';
import type { Edit } from './editing.ts';
import { firstText } from './fields.ts';

type Loose = Readonly<JsonRecord>;

export function reviseHands({ opened, untouched, edited }: Edit, characterId: string): JsonRecord[] {
  const stored = getLoginCardEditableHands(opened);
  const shown = recordsOf(untouched.customHandCards);
  const hands = recordsOf(edited.customHandCards).map((hand, row) => {
    const same = stored[shown.findIndex((each) => isSameJson(each, hand))];
    if (same) return same;
    const place = shown[row]?.id === hand.id ? row : shown.findIndex(({ id }) => id === hand.id);
    const [own, before] = [stored[place], shown[place]];
    const revised = own && before ? reviseHand(own, before, hand) : playHand(hand);
    return normalizeCustomDuelDirectHandCardShape(revised, [], characterId);
  });
  return hands.slice(0, Math.max(MAX_CHARACTER_CARDS, stored.length));
}

function reviseHand(own: Loose, untouched: Loose, edited: Loose): JsonRecord {
  const [before, after] = [playHand(untouched), playHand(edited)];
  return {
    ...followHandForm(own, before, after),
    // Several words may mean the same type.
    ...(untouched.cardType !== edited.cardType && pickFields(after, ['cardType', 'type'])),
    // A card that carries no canonical one is played by what it says itself.
    ...(!own.canonicalCard && { canonicalCard: undefined }),
  };
}

/** The hand as the workbench would make it of what its row says. */
function playHand(hand: Loose): JsonRecord {
  const canonical = buildLoginCardCanonicalHand(hand, 0, '', { normalizeCardV3 });
  return toPlayedHandCard(validateCardV3(canonical), firstText(hand.effectSourceText));
}

// A hand's card as the page draws it: its face, over what only the hand knows of it.
import { distinct } from '../../../base/lists.ts';
import { SHOWN_TAGS } from '../../cards/copy.ts';
import {
  buildDuelCardViewModel as buildCardFace,
  type DuelCardViewModel,
} from '../../cards/faces/view-model.ts';
import type { DuelCardFinalPreview } from '../../cards/numbers/final-numbers.ts';
import { buildDuelCharacterCardProfile } from '../../fighters/card-profile.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import type { CharacterCardProfile, DuelResource, HandCandidate, HandCard } from '../../types.ts';

/** Costs, availability and selection at one moment, and whose card it is. */
export type HandCardBaseView = Pick<
  HandCandidate,
  | 'id'
  | 'actionId'
  | 'apCost'
  | 'ceCost'
  | 'effectText'
  | 'tags'
  | 'available'
  | 'unavailableReason'
  | 'selected'
  | 'selectionStatus'
  | 'status'
  | 'source'
> & {
  /**
   * Empty when neither the card nor its action carries one.
   */
  cardInstanceId: string;
  label: string;
  risk: string;
  /**
   * An empty string stands for no weight, while a weight of 0 stays 0.
   */
  characterWeight: number | '';
  characterCardArchetypes: readonly string[];
  characterCardProfile: CharacterCardProfile;
  actor: DuelResource;
  finalPreview: DuelCardFinalPreview;
  debug: BaseDebugView;
};

interface BaseDebugView {
  actionId: string;
  effectTags: string[];
  status: string;
  source: string;
  /**
   * Falls back on the action's plain weight, so it can hold a number where characterWeight is
   * empty.
   */
  weight: number | '';
  characterArchetypes: readonly string[];
  domainClass: string;
  domainRole: string;
}

/** The face wins over the base view wherever both speak. */
export type ViewOver<Base> = Omit<Base, keyof DuelCardViewModel | 'debug'> &
  DuelCardViewModel & {
    /**
     * Named again because Omit takes away the keys of the face, and this one must be there even if
     * Base lacks it.
     */
    cardInstanceId: string;
    /**
     * The base's part is partial because a base may come without debug values; the five that are
     * added here are filled in for any card.
     */
    debug: Partial<BaseDebugView> &
      Pick<DuelCardViewModel, 'cardId' | 'cardType' | 'rarity' | 'contexts'> & { mechanicIds: string[] };
  };
export type HandCardView = ViewOver<HandCardBaseView>;

/** `offer` is the card's action as it would be offered now, `finalPreview` what would come of it. */
export function viewHandCard(
  card: HandCard,
  offer: HandCandidate,
  actor: DuelResource,
  finalPreview: DuelCardFinalPreview,
): HandCardView {
  const { action, id, actionId, tags, status, source } = offer;
  // One list serves both the view and its debug part, so changing it in place would show in both.
  const archetypes = action.characterCardArchetypes ?? [];
  // The action is handed on in place of the hand's card, so what only the card knows, its instance
  // id and a profile stored on it, has to travel in the base. A profile is built from the fighter
  // only when the card has none.
  return buildDuelCardViewModel<HandCardBaseView>(action, {
    id,
    actionId,
    cardInstanceId: card.cardInstanceId || action.cardInstanceId || '',
    label: offer.label || id,
    apCost: offer.apCost,
    ceCost: offer.ceCost,
    effectText: offer.effectText,
    risk: offer.riskLabel,
    tags,
    available: offer.available,
    unavailableReason: offer.unavailableReason,
    selected: offer.selected,
    selectionStatus: offer.selectionStatus,
    status,
    source,
    characterWeight: action.characterWeight ?? '',
    characterCardArchetypes: archetypes,
    characterCardProfile: card.characterCardProfile ?? buildDuelCharacterCardProfile(actor),
    actor,
    finalPreview,
    debug: {
      actionId,
      effectTags: tags,
      status,
      source,
      weight: action.characterWeight ?? action.weight ?? '',
      characterArchetypes: archetypes,
      domainClass: action.domainClass ?? '',
      domainRole: action.domainRole ?? '',
    },
  });
}

/**
 * Works with any part of the base view, even an empty one. The base also goes into the making of
 * the face, so what it holds can matter there before the two are merged.
 */
export function buildDuelCardViewModel<Base extends Partial<HandCardBaseView>>(
  card: HandCard,
  base: Base,
): ViewOver<Base> {
  const action = getDuelActionEntry(card);
  const face = buildCardFace(action, base);
  const { cardId, cardType, rarity, contexts } = face;
  // The face's tags come first, then those of the base: ['a', 'b'] and ['b', 'c'] give a, b and c.
  const tags = distinct([...face.tags, ...(base.tags ?? [])]);
  // The order of the spreads decides: the face is laid over the base, and the four keys after it
  // are laid over both. An empty instance id in the base does not win, because || moves on to the
  // card and then to the action. The short tag list is the face's own if it has one, else the
  // start of the merged tags.
  return {
    ...base,
    ...face,
    cardInstanceId: base.cardInstanceId || card.cardInstanceId || action.cardInstanceId || '',
    tags,
    uiTags: (face.uiTags.length > 0 ? face.uiTags : tags).slice(0, SHOWN_TAGS),
    debug: { ...base.debug, cardId, cardType, rarity, contexts, mechanicIds: action.mechanicIds ?? [] },
  };
}

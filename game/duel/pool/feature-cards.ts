// The document's cards that belong to a technique, and the common templates whose place they take.
import { oncePerRecord } from '../../base/remember.ts';
import { getRawDuelSpecialCards } from '../actions/battle-cards.ts';
import {
  DOMAIN_CONTROL_ACTION_IDS,
  isCommonDuelBattleCardDefinition,
  isReleasedCard,
} from '../actions/kinds.ts';
import { uniqueFeatureList } from '../feature-text.ts';
import type { DuelAction } from '../types.ts';

/** The same list for as long as the document stays. */
export function getTechniqueFeatureHandCards(): readonly DuelAction[] {
  return featureCardsIn(getRawDuelSpecialCards());
}

/** No card takes the place of a domain control. */
export function getTechniqueFeatureHandSourceActionIds(): ReadonlySet<string> {
  return sourceIdsOf(getTechniqueFeatureHandCards());
}

/** A technique that is both a template and a card is offered as the card: to its owners, and to nobody else. */
export function isActionTemplateShadowedBySpecialHand(
  template: DuelAction,
  sourceIds: ReadonlySet<string>,
): boolean {
  return sourceIds.has(template.id.trim());
}

const featureCardsIn = oncePerRecord((cards: readonly DuelAction[]) =>
  cards.filter(
    (card) =>
      !isPositiveEnergyOutput(card) &&
      !isCommonDuelBattleCardDefinition(card) &&
      isReleasedCard(card) &&
      card.draftRole !== 'conflict_only',
  ),
);

const sourceIdsOf = oncePerRecord((cards: readonly DuelAction[]): ReadonlySet<string> => {
  const ids = uniqueFeatureList(
    cards.flatMap(({ actionId, id, draftCardId }) => [actionId, id, draftCardId]),
  );
  return new Set(ids.filter((id) => !DOMAIN_CONTROL_ACTION_IDS.has(id)));
});

/** Whoever can put it out gets that action by rule. */
function isPositiveEnergyOutput({ actionId, cardId }: DuelAction): boolean {
  return actionId === 'reverse_cursed_technique_output' || cardId === 'card_reverse_cursed_technique_output';
}

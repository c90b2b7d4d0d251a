// The special cards that a player has written for a character of his own.
import type { JsonRecord } from '../../base/json.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { has } from '../../character/constitutions.ts';
import { BODY_AND_TOOL_TAGS, ZERO_ENERGY_RESTRICTION } from '../../character/hand-tags/hand-tags.ts';
import { getAtomicEffectsOf } from '../actions/atomic.ts';
import { getDuelSpecialCardByCardId } from '../actions/battle-cards.ts';
import { prepareDirectBattleCardRuntimeAction } from '../actions/preparation.ts';
import { getBattleRuntimeActionCostCe } from '../actions/price.ts';
import { withOwnIds } from '../actions/words-ids.ts';
import { isCursedTechniqueAction, isCursedToolAction } from '../constitutions/actions.ts';
import { isFreeWithoutEnergy } from '../constitutions/hooks.ts';
import { uniqueFeatureList } from '../feature-text.ts';
import { findOwnCard } from '../fighters/own-card.ts';
import { buildCustomDuelSpecialHandTag } from '../fighters/pool/tag-lists.ts';
import { isTechniqueTag } from '../fighters/pool/technique-tags.ts';
import type { DuelAction, DuelCharacterCard, DuelResource } from '../types.ts';
import { readAuthoredCard } from './authored/card.ts';

/** The actions are shared. A copy of a battle card is left out: that card is dealt to its owners only. */
export function buildCustomDuelSpecialActions(actor: DuelResource): DuelAction[] {
  const character = findOwnCard(actor.characterCardProfile);
  if (!character) return [];
  const actions = new Map<string, DuelAction>();
  for (const action of readCardsOf(character))
    if (!namesBattleCard(action) && !actions.has(action.id)) actions.set(action.id, action);
  return [...actions.values()];
}

const readCardsOf = oncePerRecord((owner: DuelCharacterCard) => {
  const lacksEnergy = has(owner, 'physical_heavenly_restriction');
  return withOwnIds(owner.customHandCards ?? []).flatMap((written: JsonRecord, place) => {
    const card = readAuthoredCard(written, `custom_action_${owner.characterId}_${place + 1}`);
    if (!card) return [];
    const own = normalizeOwnedCustomDuelSpecialAction(card, owner);
    return lacksEnergy ? giveToBody(own) : own;
  });
});

function namesBattleCard({ sourceCardId, cardId, actionId, id }: DuelAction): boolean {
  return [sourceCardId, cardId, actionId, id].some((name) => name && getDuelSpecialCardByCardId(name));
}

/**
 * A stored card has all tags of its owner, a new one none, and an older page may have left those that he had before.
 * It is no technique's card, which would deal and price it as its own; but it is one of his tools.
 */
function normalizeOwnedCustomDuelSpecialAction(
  card: DuelAction,
  { characterId, specialHandTags: given = [] }: DuelCharacterCard,
): DuelAction {
  const family = buildCustomDuelSpecialHandTag(characterId);
  const isTool = (tag: string): boolean => BODY_AND_TOOL_TAGS.has(tag) && tag !== ZERO_ENERGY_RESTRICTION;
  const isWritten = (tag: string): boolean =>
    !given.includes(tag) && !isTechniqueTag(tag) && !BODY_AND_TOOL_TAGS.has(tag);
  const specialHandTags = uniqueFeatureList([
    ...[card.specialHandTags, card.特殊手札].flatMap((tags = []) => tags.filter(isWritten)),
    ...given.filter(isTool),
    family,
  ]);
  return {
    ...card,
    customDuelCard: true,
    customCharacterId: characterId,
    sourceTechniqueFamily: family,
    specialHandTags,
    特殊手札: specialHandTags,
    specialHandCard: true,
    exclusiveToCharacters: [characterId],
    tags: uniqueFeatureList([...(card.tags ?? []).filter(isWritten), '特殊手札', ...specialHandTags]),
  };
}

/**
 * A body without cursed energy is dealt what costs it nothing. Prepared, a card says all by which it is priced; but what
 * changes its form when it is played may be no blow any more, and what is called a technique is none.
 */
function giveToBody(own: DuelAction): DuelAction {
  const played = prepareDirectBattleCardRuntimeAction(own);
  const hits = isFreeWithoutEnergy(played);
  const staysBlow = hits && getAtomicEffectsOf(played, 'set_action_mode').length === 0;
  const isFree = staysBlow || getBattleRuntimeActionCostCe(played, { maxCe: 0 }) === 0;
  if (!isFree || (hits && isCalledTechnique(played))) return own;
  const specialHandTags = [...(own.specialHandTags ?? []), ZERO_ENERGY_RESTRICTION];
  const tags = [...(own.tags ?? []), ZERO_ENERGY_RESTRICTION];
  return { ...own, specialHandTags, 特殊手札: specialHandTags, tags };
}

/** By its own name, or as a domain: its tags come from prose, and to older pages every attack was a `technique`. */
function isCalledTechnique(card: DuelAction): boolean {
  if (isCursedToolAction(card)) return false;
  const { name = '', label = '', cardType } = card;
  return cardType === 'domain' || isCursedTechniqueAction({ id: '', name, label });
}

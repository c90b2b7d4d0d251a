// The special hand tags of a player's own character: one that is his alone, and a short list of others.
import { SPECIAL_HAND_TAG_LIMIT } from '../../../character/hand-tags/hand-tags.ts';
import { uniqueFeatureList } from '../../feature-text.ts';

/** A text or a list of texts; an absent one says nothing. */
export type TextSource = string | readonly string[] | undefined;

/** The family of the cards that he wrote himself. */
export function buildCustomDuelSpecialHandTag(characterId: string): string {
  return `custom_character_${(characterId || 'custom').replace(/[^\w-]+/g, '_')}`;
}

/** 无 is how a form says that there are none. */
export function normalizeCustomDuelSpecialHandTags(...sources: TextSource[]): string[] {
  return uniqueFeatureList(sources.flat())
    .filter((tag) => tag !== '无')
    .slice(0, SPECIAL_HAND_TAG_LIMIT);
}

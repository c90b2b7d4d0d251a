// Who likes what. A target is any text that names one thing, such as `posts:ID`.
import { list, record, text } from '../../game/base/shape.ts';
import type { Account } from '../accounts/store.ts';
import { openTable } from '../disk.ts';

/**
 * Keeps two lists of card ids for a target: those that like it now, and those that ever did.
 * `setLike` writes both together, and the second list lets it tell a first like from a repeated
 * one. A target without a record reads as two empty lists.
 */
interface Likes {
  now: string[];
  /** Also the cards that have taken their like back. */
  ever: string[];
}

const likes = openTable('community-likes', record<Likes>({ now: list(text), ever: list(text) }));

const likesOf = (target: string): Likes => likes.get(target) ?? { now: [], ever: [] };

export const countLikes = (target: string): number => likesOf(target).now.length;
export const countCardsThatEverLiked = (target: string): number => likesOf(target).ever.length;

export const isLikedBy = (target: string, viewer: Account | undefined): boolean =>
  viewer !== undefined && likesOf(target).now.includes(viewer.cardId);

export function setLike(target: string, { cardId }: Account, isLiked: boolean): { isFirst: boolean } {
  const { now, ever } = likesOf(target);
  // The card is taken out before it may be added again, so liking twice leaves one entry.
  const others = now.filter((id) => id !== cardId);
  // Like, unlike, like gives true, false, false: the id stays in `ever` after the second step.
  const isFirst = isLiked && !ever.includes(cardId);
  likes.set(target, {
    now: isLiked ? [...others, cardId] : others,
    ever: isFirst ? [...ever, cardId] : ever,
  });
  return { isFirst };
}

export const forgetLikes = (target: string): void => likes.delete(target);

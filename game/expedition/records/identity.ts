// Whose night it is: the login card, under the key that names it in the store, in uploads and on the board.
import { copyJson } from '../../base/json.ts';
import type { DuelCharacterCard } from '../../duel/types.ts';
import { nightPorts } from '../ports.ts';
import type { VelinLoginIdentity } from '../types.ts';

export const UNNAMED_CARD = '未命名登录卡';

/** Null for a guest. */
export function getLoginIdentity(): VelinLoginIdentity | null {
  const holder = nightPorts.loginCard.holder();
  if (!holder) return null;
  const nickname = holder.nickname.trim() || UNNAMED_CARD;
  const cardType = holder.isCompetitionCard ? 'competition' : 'login';
  const sourceId =
    holder.competitionCardId ||
    holder.cardId ||
    holder.ownerId ||
    holder.ipDerivedId ||
    holder.id ||
    nickname;
  const { winnings } = holder;
  return { cardKey: toKey(`${cardType}:${sourceId}`), nickname, cardType, sourceId, winnings };
}

export const isCardLoaded = ({ cardKey }: VelinLoginIdentity): boolean =>
  getLoginIdentity()?.cardKey === cardKey;

/** Copies of those of the card's characters that can be told apart. */
export function getLoginCards(): DuelCharacterCard[] {
  const cards = nightPorts.loginCard.characterCards();
  return copyJson(cards.filter((card) => card.characterId || card.displayName || card.name));
}

/** Stored records hang on this form: the cut comes last, so a long key may end in a hyphen. */
function toKey(text: string): string {
  return text
    .normalize('NFKC')
    .replace(/[^\p{L}\p{N}_.:-]+/gu, '-')
    .replace(/^-+|-+$/g, '')
    .slice(0, 110);
}

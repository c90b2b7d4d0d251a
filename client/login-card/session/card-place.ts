// Under which name this browser keeps what belongs to one card alone.
import { hashText } from '../../../game/base/random.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';

/** Everybody may know a card's id, so only a file with the same token finds what lies there. */
export function placeOfCard({
  ownerId,
  serverAccount,
}: Pick<LoginCardPayload, 'ownerId' | 'serverAccount'>): string {
  const { cardId, accessToken } = serverAccount ?? { cardId: ownerId, accessToken: '' };
  return `${JSON.stringify(cardId)}:${hashText(accessToken)}`;
}

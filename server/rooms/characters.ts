// Which character a seat gets for the one that a request names. Nothing that its sender worked out is believed.
import { normalizeCustomDuelDirectHandCardShape } from '../../game/authoring/pool-card/hand-shape.ts';
import { normalizeLoginCardCharacterForPool } from '../../game/duel/fighters/pool/login-cards.ts';
import { findDuelCharacterCard } from '../../game/duel/fighters/pool/pool.ts';
import type { DuelCharacterCard } from '../../game/duel/types.ts';
import {
  getOnlinePlayerCharacterId,
  NO_CHARACTER,
  seatCharacterOf,
} from '../../game/online/room/characters.ts';
import type { SeatCharacter } from '../../game/online/types.ts';
import { assessCharacter } from '../accounts/assessment.ts';
import { findCharacter } from '../accounts/roster.ts';
import type { Account } from '../accounts/store.ts';
import { Refusal } from '../http.ts';

/** None for an id that is not shipped and came without a snapshot. */
export function admitCharacter(sent: SeatCharacter): SeatCharacter {
  const characterId = getOnlinePlayerCharacterId(sent);
  if (!characterId) return NO_CHARACTER;
  const own = sent.characterSnapshot && withoutClaims({ ...sent.characterSnapshot, characterId });
  return seatCharacterOf(findDuelCharacterCard(characterId, []) ?? own);
}

/** For points only the id counts: a shipped character, or one that is stored with the card and keeps its budget. */
export function admitRankedCharacter(characterId: string, account: Account, now: number): SeatCharacter {
  const shipped = findDuelCharacterCard(characterId, []);
  if (shipped) return seatCharacterOf(shipped);
  const stored = findCharacter(account, characterId);
  if (!stored) throw new Refusal(422, 'CHARACTER_NOT_RANKED', '积分赛只能使用官方角色或已存入登录卡的角色。');
  const { rankedAllowed, reason } = assessCharacter(stored.card);
  if (!rankedAllowed) throw new Refusal(422, 'CHARACTER_NOT_RANKED', reason);
  const handOver = { ownerId: '', now, shapeHandCard: normalizeCustomDuelDirectHandCardShape };
  return seatCharacterOf(withoutClaims(normalizeLoginCardCharacterForPool(stored.card, handOver)));
}

/** The gauges are derived again, and whose login card it lies on is nobody else's business. */
function withoutClaims({
  hp: _hp,
  maxHp: _maxHp,
  ce: _ce,
  maxCe: _maxCe,
  __loginCardOwnerId: _cardId,
  ...card
}: DuelCharacterCard & Partial<Record<'maxHp' | 'ce' | 'maxCe', unknown>>): DuelCharacterCard {
  return card;
}

// Which character a seat gets for the one that a request names. Nothing that its sender worked out is believed.
import { normalizeCustomDuelDirectHandCardShape } from '../../game/authoring/pool-card/hand-shape.ts';
import { normalizeLoginCardCharacterForPool } from '../../game/duel/fighters/pool/login-cards.ts';
import { findDuelCharacterCard } from '../../game/duel/fighters/pool/pool.ts';
import type { DuelCharacterCard } from '../../game/duel/types.ts';
import {
  cardOfSnapshot,
  getOnlinePlayerCharacterId,
  NO_CHARACTER,
  seatCharacterOf,
} from '../../game/online/room/characters.ts';
import type { SeatCharacter } from '../../game/online/types.ts';
import { asAssessed, assessCharacter } from '../accounts/assessment.ts';
import { findCharacter } from '../accounts/roster.ts';
import type { Account } from '../accounts/store.ts';
import { Refusal } from '../http.ts';

/** In characters of JSON. An answer repeats a seat's character a dozen times, to everybody, at every poll. */
const LARGEST_CHARACTER = 500_000;

/** None for an id that is not shipped and came without a snapshot. */
export function admitCharacter(sent: SeatCharacter): SeatCharacter {
  const characterId = getOnlinePlayerCharacterId(sent);
  if (!characterId) return NO_CHARACTER;
  const own = sent.characterSnapshot && withoutClaims({ ...sent.characterSnapshot, characterId });
  return seatCharacterOf(findDuelCharacterCard(characterId, []) ?? (own && withinLimit(own)));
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
  const card = normalizeLoginCardCharacterForPool(asAssessed(stored.card, characterId), handOver);
  return seatCharacterOf(withinLimit(withoutClaims(card)));
}

function withinLimit(card: DuelCharacterCard): DuelCharacterCard {
  if (JSON.stringify(cardOfSnapshot(card)).length <= LARGEST_CHARACTER) return card;
  throw new Refusal(422, 'CHARACTER_TOO_LARGE', '这个角色的数据过大，无法带入房间。');
}

/** Gauges and strength are derived again, and whose login card it lies on is nobody else's business. */
function withoutClaims({
  hp: _hp,
  maxHp: _maxHp,
  ce: _ce,
  maxCe: _maxCe,
  debugManualCombatScore: _score,
  debugManualCombatUnit: _unit,
  __loginCardOwnerId: _cardId,
  ...card
}: DuelCharacterCard & Partial<Record<'maxHp' | 'ce' | 'maxCe', unknown>>): DuelCharacterCard {
  return card;
}

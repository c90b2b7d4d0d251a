// Which character a seat gets for the one that a request names. Nothing that its sender worked out is believed.
import { checkCardCount } from '../../game/authoring/pool-card/build.ts';
import type { JsonRecord } from '../../game/base/json.ts';
import { LIMITS } from '../../game/community/limits.ts';
import { findDuelCharacterCard } from '../../game/duel/fighters/pool/pool.ts';
import type { DuelCharacterCard } from '../../game/duel/types.ts';
import { cutText } from '../../game/online/fields.ts';
import {
  cardOfSnapshot,
  getOnlinePlayerCharacterId,
  NO_CHARACTER,
  seatCharacterOf,
} from '../../game/online/room/characters.ts';
import type { SeatCharacter } from '../../game/online/types.ts';
import { asAssessed, assessCharacter, requireBearable } from '../accounts/assessment.ts';
import { findCharacter } from '../accounts/roster.ts';
import type { Account } from '../accounts/store.ts';
import { Refusal } from '../http.ts';

/** None for an id that is not shipped and came without a snapshot. */
export function admitCharacter(sent: SeatCharacter): SeatCharacter {
  const characterId = getOnlinePlayerCharacterId(sent);
  if (!characterId) return NO_CHARACTER;
  const own =
    sent.characterSnapshot && withoutClaims({ ...cardOfSnapshot(sent.characterSnapshot), characterId });
  return seatOf(findDuelCharacterCard(characterId, []) ?? (own && withinLimits(own)));
}

/** For points only the id counts: a shipped character, or one that is stored with the card and keeps its budget. */
export function admitRankedCharacter(characterId: string, account: Account, now: number): SeatCharacter {
  const shipped = findDuelCharacterCard(characterId, []);
  if (shipped) return seatOf(shipped);
  const stored = findCharacter(account, characterId);
  if (!stored) throw new Refusal(422, 'CHARACTER_NOT_RANKED', '积分赛只能使用官方角色或已存入登录卡的角色。');
  requireBearable(stored.card);
  return judge(stored.card, characterId, now);
}

/** For a formal competition, which asks for no login card. */
export function admitCompetitor(sent: SeatCharacter, now: number): SeatCharacter {
  const admitted = admitCharacter(sent);
  const { characterId, characterSnapshot: card } = admitted;
  return card && !findDuelCharacterCard(characterId, []) ? judge({ ...card }, characterId, now) : admitted;
}

function judge(card: Readonly<JsonRecord>, characterId: string, now: number): SeatCharacter {
  const { rankedAllowed, reason } = assessCharacter(card);
  if (!rankedAllowed) throw new Refusal(422, 'CHARACTER_NOT_RANKED', reason);
  return seatOf(withinLimits(withoutClaims(asAssessed(card, characterId, now))));
}

/** The card alone. A room repeats it a dozen times, and whoever fights evaluates it himself. */
function seatOf(card: DuelCharacterCard | null | undefined): SeatCharacter {
  const { characterId, characterSnapshot } = seatCharacterOf(card);
  return { characterId, characterSnapshot: characterSnapshot && cardOfSnapshot(characterSnapshot) };
}

function withinLimits(card: DuelCharacterCard): DuelCharacterCard {
  const [fault] = checkCardCount(card.customHandCards?.length ?? 0);
  if (fault) throw new Refusal(422, 'CHARACTER_TOO_LARGE', `${fault.message}。`);
  requireBearable({ ...card });
  return card;
}

/**
 * Gauges and strength are derived again, and whose login card it lies on is nobody else's business. The workbench's
 * own records tell it all twice more, and no duel reads them.
 */
function withoutClaims({
  hp: _hp,
  maxHp: _maxHp,
  ce: _ce,
  maxCe: _maxCe,
  debugManualCombatScore: _score,
  debugManualCombatUnit: _unit,
  __loginCardOwnerId: _cardId,
  canonicalV3: _record,
  canonicalSnapshot: _sealed,
  canonicalValidation: _verdict,
  displayName,
  ...card
}: DuelCharacterCard & Partial<Record<'maxHp' | 'ce' | 'maxCe', unknown>>): DuelCharacterCard {
  // Every page of the room sets it as a headline, which takes a browser minutes with thousands of brackets.
  return { ...card, displayName: cutText(LIMITS.characterName.max, displayName) };
}

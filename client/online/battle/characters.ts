// The characters of a room's two seats on this page. The players' own ones are lent to the pool while they fight.

import {
  DUEL_SIDES,
  type DuelCharacterCard,
  type DuelCharacterProfile,
  type DuelSide,
} from '../../../game/duel/types.ts';
import { buildOnlineSafeSnapshot } from '../../../game/online/battle/fighters.ts';
import type { SeatCharacter } from '../../../game/online/types.ts';
import { state } from '../../../game/state/state.ts';
import type { RoomSnapshot } from '../../duel/runtime/online-room.ts';
import {
  getDuelCharacterCardById,
  listOwnCharacters,
  notifyDuelCharacterPoolChanged,
} from '../../duel/runtime/pool.ts';
import type { Fighters } from '../../duel/runtime/view-port.ts';
import {
  evaluateDuelCharacterById,
  normalizeKarveltRosterBattleProfile,
} from '../../gauntlet/challengers.ts';

export function admitRoomFighters(snapshot: RoomSnapshot): Fighters | undefined {
  cacheOnlineSnapshotCustomCharacters(snapshot);
  const [left, right] = DUEL_SIDES.map((side) =>
    getOnlineSnapshotCharacterProfile(snapshot.players?.[side], side),
  );
  return left && right && { left, right };
}

/** Without a room, those of every room go. Answers how many went. */
export function clearOnlineTemporaryCustomDuelCards(roomId = ''): number {
  const kept = state.customDuelCards.filter(
    ({ __onlineTemporaryCustomDuel: isLent, __onlineRoomId: lentBy }) =>
      !isLent || (roomId && lentBy && lentBy !== roomId),
  );
  const gone = state.customDuelCards.length - kept.length;
  if (gone === 0) return 0;
  state.customDuelCards = kept;
  notifyDuelCharacterPoolChanged();
  return gone;
}

/** A character of the player's own is never replaced by a lent one of the same id. */
function cacheOnlineSnapshotCustomCharacters({ players = {}, roomId = '' }: RoomSnapshot): void {
  const lent = DUEL_SIDES.flatMap(
    (side) => normalizeOnlineSnapshotCustomCard(safeCardOf(players[side]), roomId) ?? [],
  );
  for (const card of lent) {
    const held = getDuelCharacterCardById(card.characterId);
    if (!held) state.customDuelCards.push(card);
    else if (held.__onlineTemporaryCustomDuel)
      state.customDuelCards[state.customDuelCards.indexOf(held)] = card;
  }
  if (lent.length > 0) notifyDuelCharacterPoolChanged();
}

function normalizeOnlineSnapshotCustomCard(
  card: DuelCharacterCard | undefined,
  roomId: string,
): DuelCharacterCard | undefined {
  return card?.customDuel && card.characterId ? lend(card, roomId) : undefined;
}

/** It stays in the pool until the room's battle is over. */
export function lend<Card extends DuelCharacterCard>(card: Card, roomId: string): Card {
  return { ...card, __onlineTemporaryCustomDuel: true, __onlineRoomId: roomId };
}

function getOnlineSnapshotCharacterProfile(
  player: SeatCharacter | undefined,
  side: DuelSide,
): DuelCharacterProfile | undefined {
  const card = safeCardOf(player);
  return card
    ? normalizeKarveltRosterBattleProfile(card, side)
    : evaluateDuelCharacterById(player?.characterId ?? '', side);
}

/** A lent card is no baseline: the other seat's character of the same id would become its twin. */
function safeCardOf(player: SeatCharacter | undefined): DuelCharacterCard | undefined {
  return player && buildOnlineSafeSnapshot(player, listOwnCharacters());
}

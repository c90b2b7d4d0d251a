// The room as one caller may see it: with his own hand, plan, id and card, and with nobody else's.
import { DUEL_SIDES } from '../../game/duel/types.ts';
import type { OnlineRoomReply } from '../../game/online/protocol.ts';
import { getPlayerSide } from '../../game/online/room/seats.ts';
import { hideFromViewer } from '../../game/online/rules/viewer.ts';
import { isBotId, normalizePlayableOnlineSide } from '../../game/online/sides.ts';
import type { OnlineRoom } from '../../game/online/types.ts';
import { digestOf } from '../accounts/store.ts';
import type { KeptRoom } from './hall.ts';

/** By their names, so that no place is forgotten: seats, roster, log, comments, result. */
const HOLDS_AN_ID = /[pP]layerId$|^lobbyPublishedBy$/;

export function viewRoom(kept: KeptRoom, playerId: string): OnlineRoomReply {
  const side = getPlayerSide(kept.room, playerId);
  const room = hideFromViewer(copyWithAliases(kept, playerId), side || 'spectator');
  // A plan that a forfeit has left unplayed stays hidden too.
  for (const other of DUEL_SIDES) if (other !== side) room.turnState.actions[other] = [];
  for (const seat of [...room.karveltPlayers, room.players.left, room.players.right])
    if (seat.playerId !== playerId) delete seat.competitionIdentity;

  const fighting = normalizePlayableOnlineSide(side);
  const privateState = fighting && kept.game?.fight?.hands[fighting];
  return { ok: true, room, side, ...(privateState && { privateState }) };
}

/** A player's id is his only key to his seat. The bots' stay, since the page counts the humans by them. */
function copyWithAliases({ room, aliasSalt }: KeptRoom, viewerId: string): OnlineRoom {
  const aliasOf = (id: string): string =>
    !id || id === viewerId || isBotId(id) ? id : `other_${digestOf(aliasSalt + id).slice(0, 16)}`;
  const disguise = (key: string, value: unknown): unknown =>
    typeof value === 'string' && HOLDS_AN_ID.test(key) ? aliasOf(value) : value;
  return JSON.parse(JSON.stringify(room, disguise));
}

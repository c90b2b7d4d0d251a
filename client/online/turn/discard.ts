// Where the server holds the hand, it is the server that discards from it.
import { distinct } from '../../../game/base/lists.ts';
import type { DuelSide } from '../../../game/duel/types.ts';
import { firstText } from '../../../game/login-card/fields.ts';
import { type OnlineBattleCommand, REQUEST_ID_LIMIT } from '../../../game/online/protocol.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { shouldUseRemote } from '../connection/settings.ts';
import { makeRequestId, type OperationOptions } from '../requests.ts';
import { send } from '../rooms/backends.ts';
import { shownRoom } from '../state.ts';

export async function discardHandCards(
  roomId: string,
  side: DuelSide,
  instanceIds?: string | readonly string[],
  { currentRoom, ...options }: OperationOptions & { currentRoom?: OnlineRoom | null } = {},
): Promise<OnlineRoom> {
  // A caller may hand over its own copy of the room; null or nothing means the one on the screen,
  // and only if its id matches.
  const room = currentRoom ?? shownRoom(roomId);
  if (!room || room.battleApiVersion < 2) throw new Error('当前房间不支持服务端权威弃牌。');
  // The wrapping and flattening make one id and a list of ids look alike, and empty texts drop
  // out, so the check below catches a choice that holds no usable id.
  const cardInstanceIds = distinct([instanceIds].flat().map((id) => firstText(id))).filter(Boolean);
  if (cardInstanceIds.length === 0) throw new Error('请选择需要弃置的手牌。');
  if (!shouldUseRemote(options)) throw new Error('本地模拟房间不使用服务端权威弃牌。');

  const command: OnlineBattleCommand = {
    type: 'discard_cards',
    requestId: (options.requestId || makeRequestId('discard_cards')).slice(0, REQUEST_ID_LIMIT),
    turnId: room.turnState.turnId,
    expectedRound: room.round,
    expectedRevision: room.revision,
    expectedBattleRevision: Math.max(1, room.battleRevision || room.revision),
    cardInstanceIds,
  };
  // The id goes out as it stands in the command, already cut to the limit, so that options and
  // command agree.
  return send(roomId, 'battleCommand', { command }, { ...options, side, requestId: command.requestId });
}

// The lobby: points rooms whose owners have published their codes, for those who would rather pick an opponent.
import { messageOf } from '../../../game/base/errors.ts';
import { recordOf } from '../../../game/base/json.ts';
import { firstText, wholeNumber } from '../../../game/login-card/fields.ts';
import { SEASON_2_COMPETITION_NAME } from '../../../game/login-card/points-terms.ts';
import { normalizeRoomId } from '../../../game/online/fields.ts';
import type { LobbyRoomEntry } from '../../../game/online/protocol.ts';
import { isPointsCompetitionRoom, normalizePhase } from '../../../game/online/room/kinds.ts';
import { listLobby, mayPublish, publishRoom } from '../../../game/online/rules/lobby.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';
import { setValue } from '../../page/writes.ts';
import { shouldUseRemote } from '../connection/settings.ts';
import { listLobbyRooms } from '../connection/transport.ts';
import { listLocalRooms, readLocalRoom } from '../local-rooms.ts';
import { onlinePage } from '../page-port.ts';
import type { OperationOptions } from '../requests.ts';
import { perform } from '../rooms/backends.ts';
import { uiState } from '../state.ts';
import { showRows } from './boards.ts';

/**
 * What a row shows. Leaving out roomCode and publishedAt lets local rooms and the server's answers
 * share one shape.
 */
type LobbyRow = Omit<LobbyRoomEntry, 'roomCode' | 'publishedAt'>;

export function renderPublishLobbyButton(room: OnlineRoom | null): void {
  const button = els.onlinePublishLobbyBtn;
  if (!button) return;
  // Hidden for other kinds of room; disabled for a points room that this player may not publish.
  // Without a room it is disabled in any case.
  button.hidden = !isPointsCompetitionRoom(room);
  button.disabled = !room || !mayPublish(room, uiState.playerId);
  button.textContent = room?.lobbyPublished ? '已发布到联机大厅' : '发布到联机大厅';
}

/** Never rejects: a failure is shown, and the rows stay. */
export async function listBattleLobbyRooms(
  options: OperationOptions & { quiet?: boolean } = {},
): Promise<LobbyRow[]> {
  // Quiet only spares the loading message; the result and a failure are written either way.
  const status = els.pointsBattleLobbyStatus;
  if (!options.quiet) writeStatus(status, '正在读取对战大厅。');
  try {
    const wanted = { competitionType: 'points', competitionName: SEASON_2_COMPETITION_NAME };
    // The server's rows are untyped and pass through readLobbyRow. Rooms kept in this browser are
    // filtered by the game's own rule and need no reading.
    const rooms = shouldUseRemote(options)
      ? (await listLobbyRooms(wanted, options)).map(readLobbyRow)
      : listLobby(listLocalRooms());
    showRows(els.pointsBattleLobbyList, rooms.map(lobbyRoomRow), '当前没有已发布的积分赛房间。');
    writeStatus(status, rooms.length > 0 ? `已发布房间 ${rooms.length} 个。` : '暂无已发布房间。');
    return rooms;
  } catch (error) {
    writeStatus(status, messageOf(error, '对战大厅读取失败。'), true);
    return [];
  }
}

/** Publishes and withdraws by turns. */
export async function publishRoomToLobby(
  roomId = uiState.roomId,
  options: OperationOptions = {},
): Promise<OnlineRoom> {
  // The room on display goes before the stored copy, which serves when none is shown. From here on
  // its own roomId is used, not the argument.
  const before = uiState.currentRoom ?? readLocalRoom(roomId);
  // Checked before sending, so the player gets this explanation at once and no request is made.
  if (!before || !mayPublish(before, uiState.playerId))
    throw new Error('请先成功创建积分赛房间，再发布到对战大厅。');
  // The wanted state is sent and not a command to toggle: a room that is unpublished here sends
  // true, and repeating the same request does not flip it back.
  const published = !before.lobbyPublished;
  const room = await perform(
    before.roomId,
    {
      name: 'publishRoomToLobby',
      payload: { published },
      // Used when the operation runs on a local room; it applies the same wanted state to the
      // stored room.
      local: (stored, caller, now) => publishRoom(stored, caller, published, now),
    },
    options,
  );
  // The returned room is drawn first, so the button's label changes without waiting for the list.
  onlinePage().render(room);
  // Not awaited, because the publishing has already succeeded and a failing list must not turn it
  // into an error.
  void listBattleLobbyRooms({ ...options, quiet: true });
  return room;
}

export function fillInRoomCode({ target }: MouseEvent): void {
  // The click may land on something inside the button, so the search climbs from the target to the
  // element that carries the code.
  const button = target instanceof Element ? target.closest('[data-points-lobby-fill]') : null;
  const roomId = normalizeRoomId(button?.getAttribute('data-points-lobby-fill'));
  // Clicks beside a button end here, as does a row whose room id is empty.
  if (!roomId) return;
  // Only fills in the code; joining remains a separate step on the online page, where the player
  // chooses his character.
  setValue(els.onlineJoinRoomCodeInput, roomId);
  writeStatus(els.pointsBattleLobbyStatus, `已填入房间码 ${roomId}，请到联机页选择角色后加入。`);
}

function readLobbyRow(value: unknown): LobbyRow {
  const sent = recordOf(value);
  // Accepts the code under either name, roomId first. A capacity that is missing or 0 becomes 2,
  // so a row does not read 1/0.
  return {
    roomId: normalizeRoomId(sent.roomId || sent.roomCode),
    phase: normalizePhase(sent.phase),
    competitionName: firstText(sent.competitionName),
    ownerName: firstText(sent.ownerName),
    playerCount: wholeNumber(sent.playerCount),
    capacity: wholeNumber(sent.capacity) || 2,
  };
}

function lobbyRoomRow({
  roomId,
  ownerName,
  competitionName,
  phase,
  playerCount,
  capacity,
}: LobbyRow): Markup {
  // The fallback words are for display alone: the button carries the bare roomId, so a placeholder
  // never ends up in the input.
  return html`<li class="points-battle-lobby-row">
    <p>
      <b>${roomId || '未知房间'}</b>
      <small>${ownerName || '房主'} · ${competitionName || '当前赛事'}</small>
      <small>${phase} · ${playerCount}/${capacity}</small>
    </p>
    <button type="button" class="plate" data-points-lobby-fill="${roomId}">填入房间码</button>
  </li>`;
}

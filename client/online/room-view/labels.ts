// A room in words: its phase and kind, who sits where with whom, and what is to be done next.
import { roundStored } from '../../../game/base/numbers.ts';
import type { DuelCharacterCard, DuelSide } from '../../../game/duel/types.ts';
import { getKarveltChallengeModeLabel, ROSTER_SIZE } from '../../../game/gauntlet/challenge.ts';
import { ONE_GAME_ONLY, type RoomPhase } from '../../../game/online/constants.ts';
import type { OnlineLockedAction } from '../../../game/online/locked-action.ts';
import { allyOf } from '../../../game/online/room/characters.ts';
import { isKarveltRoom, isPointsCompetitionRoom, isTurnPhase } from '../../../game/online/room/kinds.ts';
import {
  hasBothPlayers,
  isSeatAway,
  seatOf,
  seatsOf,
  tellOpponentIsAway,
} from '../../../game/online/room/seats.ts';
import { isKarveltSide, type OnlineSide, seatName } from '../../../game/online/sides.ts';
import type { OnlinePlayer, OnlineRoom, SeatCharacter } from '../../../game/online/types.ts';
import { getCharacterById } from '../connection/characters.ts';
import { ownsRoom, type Viewer } from './viewer.ts';

/**
 * Keyed by RoomPhase, so a phase added to that type will not compile until it is given words here.
 */
const PHASE_LABELS: Readonly<Record<RoomPhase, string>> = {
  preparing: '准备阶段',
  battle_starting: '进入对战',
  turn_selecting: '对战阶段',
  turn_resolving: '结算中',
  reviewing: '复盘阶段',
  ended: '已结束',
};
const MODE_LABELS = { karvelt: '卡维特大陆', '2v2': '2V2', '1v1': '1V1' } as const;
const LIST_LIMIT = 8;

/**
 * Without a room there is no phase, and callers pass `room?.phase` straight in.
 */
export const phaseLabel = (phase: RoomPhase | undefined): string => (phase ? PHASE_LABELS[phase] : '未开始');

/**
 * The points test has to come first: a points room that also has `competitionRoom` set would
 * otherwise be called a plain competition room.
 */
export function modeLabel(room: OnlineRoom): string {
  if (isPointsCompetitionRoom(room)) return '积分赛房间';
  return room.competitionRoom ? '比赛房间' : MODE_LABELS[room.mode];
}

export const challengeLabel = (room: OnlineRoom): string =>
  getKarveltChallengeModeLabel(room.karveltBattleMode);

/** One decimal at most. */
export function onlineNumber(value: unknown, fallback = '-'): string {
  // Number() turns null and an empty string into 0, so these count as numbers. Undefined, NaN and
  // text such as "abc" give the fallback.
  return Number.isFinite(Number(value)) ? String(roundStored(Number(value), 1)) : fallback;
}

/**
 * Blanks are dropped before the cut, so they use up none of the eight places: ten entries of which
 * two are blank still show eight. What lies beyond the limit goes without a mark.
 */
export function onlineListText(list: readonly string[] = []): string {
  const items = list.map((item) => item.trim()).filter(Boolean);
  return items.slice(0, LIST_LIMIT).join('、') || '未记录';
}

/**
 * `||` and not `??`, so that an empty name also falls through to the id.
 */
export const actionName = ({ displayName, actionId }: OnlineLockedAction): string =>
  displayName || actionId || '未知手札';

/**
 * An empty list joins to an empty string, and that is what brings up the "not locked" words.
 */
export const actionNames = (actions: readonly OnlineLockedAction[] = []): string =>
  actions.map(actionName).join('、') || '未锁定';

/**
 * The card stored with the seat goes before this page's own list, which is asked by id when the
 * seat has no snapshot. A null from the lookup becomes undefined to fit the return type.
 */
export const cardOfSeat = ({
  characterSnapshot,
  characterId,
}: SeatCharacter): DuelCharacterCard | undefined =>
  characterSnapshot ?? getCharacterById(characterId) ?? undefined;

/**
 * Where no card can be found the bare id is shown, so a seat whose choice is unknown to this page
 * does not look as if nothing had been chosen.
 */
export function characterName(seat: SeatCharacter): string {
  const card = cardOfSeat(seat);
  return card?.displayName || card?.name || seat.characterId || '未选择';
}

/** The name, and what is said of its bearer in smaller letters. */
export function playerLabel(room: OnlineRoom | null, side: DuelSide, viewer: Viewer): [string, string] {
  const seat = room?.players[side];
  // A seat object may exist with nobody in it. The `playerId` decides whether it is taken.
  if (!room || !seat?.playerId) return ['等待玩家', ''];
  const { characterSnapshot: card, role, connected, preBattleDeclaration: words } = seat;
  const title = room.competitionRoom ? '比赛选手' : role === 'owner' ? '房主' : '加入者';
  const declaration = room.competitionRoom && words ? `｜宣言：${words}` : '';
  return [
    card?.displayName || card?.name || (side === viewer ? '你' : '对方'),
    `（${title}）${connected ? '' : ' 离线'}${declaration}`,
  ];
}

/**
 * The order of the tests matters: the empty side, spectators and challengers have to be gone
 * before `room.players[side]` is read, since that record is read here by left and right.
 */
export function playerSideLabel(side: Viewer, room: OnlineRoom | null): string {
  if (!room || side === '') return '未加入';
  if (side === 'spectator') return '观战者';
  if (isKarveltSide(side)) return seatName(side).trim();
  // Any one of three signs makes the owner: the role on the seat, the room's `ownerSide`, or what
  // `ownsRoom` says.
  const isOwner = room.players[side].role === 'owner' || side === room.ownerSide || ownsRoom(room);
  return `${seatName(side)}${isOwner ? '房主' : '加入者'}`;
}

export function characterLabel(seat: OnlinePlayer | undefined): string {
  if (!seat?.characterId) return '角色：未选择';
  // With an empty ally id this is itself the empty string and adds nothing to the line below.
  const ally = seat.allyCharacterId && ` / 队友：${characterName(allyOf(seat))}`;
  return `角色：${characterName(seat)}${ally}（${seat.characterLocked ? '已锁定' : '未锁定'}）`;
}

/**
 * Locks are counted among the taken seats, so locked never exceeds joined, nor joined seats. Five
 * seats with three taken and two of those locked give 5, 3 and 2.
 */
export function countSeats(room: OnlineRoom): Record<'seats' | 'joined' | 'locked', number> {
  const seats = seatsOf(room);
  const taken = seats.filter(({ playerId }) => playerId);
  const locked = taken.filter(({ characterLocked }) => characterLocked);
  return { seats: seats.length, joined: taken.length, locked: locked.length };
}

export function karveltRosterStatus(room: OnlineRoom): string {
  const { seats, joined, locked } = countSeats(room);
  return `卡维特成员 ${joined}/${seats}，已锁定 ${locked}/${seats}，${challengeLabel(room)}`;
}

/**
 * No room, spectators and challengers are dealt with first, because `seatOf` is asked for a
 * player's seat and the later hints speak of two sides.
 */
export function nextHint(room: OnlineRoom | null, side: OnlineSide): string {
  if (!room) return '下一步：创建房间，或输入房间码加入。';
  if (side === 'spectator') return spectatorHint(room);
  const seat = seatOf(room, side);
  if (isKarveltRoom(room)) return challengerHint(room, seat);
  const isWaiting =
    room.phase === 'preparing' ? seat.characterLocked : isTurnPhase(room) && isTurnLocked(room, side);
  // An absent player is mentioned once this player has done his own part. Until then the hint
  // keeps to what he can do himself.
  if (isWaiting && seatsOf(room).some(isSeatAway)) return tellOpponentIsAway(room);
  switch (room.phase) {
    case 'preparing':
      if (!hasBothPlayers(room)) return '等待对方加入；房主可以先选择并锁定角色。';
      // Comes before the lock hint: a 2v2 seat without an ally is told to complete its pair first.
      if (room.mode === '2v2' && !seat.allyCharacterId) return '2V2 模式需要主角色和队友角色都已选择。';
      return seat.characterLocked ? '等待对方锁定角色。' : '请选择角色并锁定。';
    case 'battle_starting':
      return '同步中。';
    case 'turn_selecting':
      return isTurnLocked(room, side)
        ? '已锁定行动，等待对方。'
        : '选择手札后锁定行动；无可用手札时可直接锁定待机。';
    case 'turn_resolving':
      return '服务器正在结算双方行动。';
    case 'reviewing':
      return isPointsCompetitionRoom(room) ? ONE_GAME_ONLY : '可以再来一把、回到准备阶段或退出房间。';
    case 'ended':
      return '房间已结束。';
  }
}

/** Only the two seats lock turns. */
export const isTurnLocked = (room: OnlineRoom, side: Viewer): boolean =>
  (side === 'left' || side === 'right') && room.turnState.locks[side];

function spectatorHint(room: OnlineRoom): string {
  if (isKarveltRoom(room))
    return `观战模式：可查看五名挑战者准备状态；开战后进入卡维特${challengeLabel(room)}观战画面。`;
  return room.phase === 'preparing'
    ? '观战模式：可查看双方准备和锁定状态；不会占用玩家位置。'
    : '观战模式：只读同步双方锁定的实际手札。';
}

/**
 * Three stages while preparing: waiting for the roster to fill, then choosing, then waiting for
 * the others' locks. A challenger who locks early still reads the joining count until the roster
 * is full.
 */
function challengerHint(room: OnlineRoom, seat: OnlinePlayer): string {
  if (room.phase !== 'preparing') return `卡维特大陆联机${challengeLabel(room)}已开始。`;
  const { joined, locked } = countSeats(room);
  if (joined < ROSTER_SIZE) return `等待卡维特挑战者加入：${joined}/${ROSTER_SIZE}。`;
  return seat.characterLocked
    ? `等待其他挑战者锁定：${locked}/${ROSTER_SIZE}。`
    : `请选择挑战者角色并锁定；五人锁定后自动开始${challengeLabel(room)}。`;
}

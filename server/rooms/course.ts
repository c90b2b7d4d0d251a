// What follows by itself once a room has changed, or time has passed: a battle starts, a turn is settled, a result
// is told, a silent player forfeits, a forgotten room goes.
import { recordFor } from '../../game/base/json.ts';
import { DUEL_SIDES, type DuelBattle, type DuelSide } from '../../game/duel/types.ts';
import { isOver } from '../../game/online/battle/authoritative.ts';
import { snapshotForSeats } from '../../game/online/battle/snapshot.ts';
import { isKarveltRoom, isPointsCompetitionRoom, isTurnPhase } from '../../game/online/room/kinds.ts';
import { appendLog } from '../../game/online/room/log.ts';
import { openTurn, settleRoom, touch } from '../../game/online/room/phases.ts';
import { findSeat, seatsOf } from '../../game/online/room/seats.ts';
import { applyCompetitionBattleResult, forfeit } from '../../game/online/rules/competition.ts';
import { lockPlan } from '../../game/online/rules/turns.ts';
import { isBotId, seatName } from '../../game/online/sides.ts';
import type {
  CompetitionResultPayload,
  OnlineBattleState,
  OnlinePlayer,
  OnlineRoom,
} from '../../game/online/types.ts';
import { type Fight, pickCpuPlan, playTurn, startFight } from './fight.ts';
import { type Hall, type KeptRoom, randomCode } from './hall.ts';

/** Without a request. A result is looked at sooner than a battle is taken up again. */
const [ROOM_LIFE_MS, LIFE_AFTER_THE_END_MS] = [120 * 60_000, 30 * 60_000];
/** A page's last question may still be on its way then, and so may a friend who was invited. */
const LIFE_AFTER_ALL_LEFT_MS = 10 * 60_000;
/** A page asks for its room every two seconds, and one that nobody looks at once a minute. */
const SILENCE_IS_ABSENCE_MS = 30_000;
const FOLLOWED_EACH_MS = 100;
/** Else whoever is losing closes his page, and the other can only leave and lose. */
const SILENCE_FORFEITS_MS = 180_000;
/** So long the server must have listened in vain: it may have been held up itself, or its machine have slept. */
const LISTENED_FOR_MS = 20_000;

/** The last step of every change. Afterwards the room is one that a page's phase step leaves alone. */
export function followChange(hall: Hall, kept: KeptRoom): void {
  const { room } = kept;
  const now = hall.now();
  // Of a room that has ended, a page reads only that.
  if (room.phase === 'ended') room.battleState = null;
  if (!room.battleState) delete kept.game;
  else
    try {
      if (!kept.game) startGame(hall, kept, room.battleState);
      else if (kept.game.fight && room.phase === 'turn_resolving')
        settleTurn(room, room.battleState, kept.game.fight, now);
      if (kept.game?.fight) lockCpuPlan(room, kept.game.fight, now);
    } catch (error) {
      process.stderr.write(`房间 ${room.roomId} 结算出错：${String(error)}\n`);
      delete kept.game?.fight;
      openTurn(room, room.round);
      endBattle(room, { winnerSide: 'draw', summary: '结算出错，本局作废。', endReason: 'void' }, now);
    }
  touch(settleRoom(room, now), now);
  reportResult(hall, kept);
}

/** There are no timers: every request begins with this. Where many come at once, the first looks at all rooms for them. */
export function followTime(hall: Hall): void {
  const now = hall.now();
  if (Math.abs(now - hall.followedAt) < FOLLOWED_EACH_MS) return;
  hall.followedAt = now;
  for (const [roomId, kept] of hall.rooms) {
    noticeAbsence(kept, now);
    forfeitSilentSeat(hall, kept, now);
    const isLeft = haveAllLeft(kept);
    if (isLeft && kept.room.phase !== 'ended') {
      kept.room.phase = 'ended';
      followChange(hall, kept);
    }
    const lifeMs = isOver(kept.room) ? LIFE_AFTER_THE_END_MS : ROOM_LIFE_MS;
    if (now - kept.askedAt >= (isLeft ? LIFE_AFTER_ALL_LEFT_MS : lifeMs)) hall.rooms.delete(roomId);
  }
}

/** Whoever is only missed may come back. */
const haveAllLeft = ({ room, missedAt }: KeptRoom): boolean =>
  room.spectators.length === 0 &&
  seatsOf(room).every(
    ({ playerId, connected }) => isBotId(playerId) || !(connected || missedAt.has(playerId)),
  );

function startGame(hall: Hall, kept: KeptRoom, state: OnlineBattleState): void {
  const { room } = kept;
  const game = randomCode(hall, 8);
  state.battleId += `_${game}`;
  state.battleSeed += `-${game}`;
  room.battleRevision += 1;
  kept.game = { receipts: recordFor(DUEL_SIDES, () => new Set()) };
  if (isKarveltRoom(room)) return;

  state.authoritativeResolverSide = 'server';
  state.authoritativeReporterSide = 'server';
  for (const { playerId } of Object.values(room.players))
    if (!isBotId(playerId)) kept.heardAt.set(playerId, hall.now());
  kept.game.fight = startFight(room, randomCode(hall), hall.now);
}

function settleTurn(room: OnlineRoom, state: OnlineBattleState, fight: Fight, now: number): void {
  const { battle } = fight;
  const { round: turn, turnState } = room;
  playTurn(fight, turnState.actions);
  // After the deal, which can use up a status or lock a hand.
  state.resourceState = snapshotForSeats(battle);
  state.authoritativeTurn = turn;
  room.battleRevision += 1;

  const summary = `第 ${turn} 回合已由服务器结算。`;
  const initiative = battle.initiativeState;
  const result = { summary, ...(initiative && { initiative }) };
  room.reviewState.lastResolvedTurn = { turn, source: 'server', actions: turnState.actions, result };
  appendLog(room, { type: 'turn_resolved', message: summary, turn }, now);
  openTurn(room, battle.resolved ? turn : turn + 1);
  room.phase = 'turn_selecting';
  if (battle.resolved) endBattle(room, describeEnd(battle), now);
}

function lockCpuPlan(room: OnlineRoom, fight: Fight, now: number): void {
  for (const side of DUEL_SIDES) {
    const seat = room.players[side];
    if (room.phase === 'turn_selecting' && isBotId(seat.playerId) && !seat.actionLocked)
      lockPlan(room, seat, pickCpuPlan(fight, side), now);
  }
}

type Ending = Pick<CompetitionResultPayload, 'winnerSide' | 'summary'> & Partial<CompetitionResultPayload>;

function describeEnd(battle: DuelBattle): Ending {
  const { winnerSide, endReason, endReasonLabel = endReason, left, right } = battle;
  const verdict =
    winnerSide === 'left' || winnerSide === 'right'
      ? `${seatName(winnerSide)}${battle[winnerSide].name}获胜`
      : '双方战平';
  const summary = `${verdict}（${endReasonLabel}）。`;
  return { winnerSide, summary, endReason, leftName: left.name, rightName: right.name };
}

function endBattle(room: OnlineRoom, ending: Ending, now: number): void {
  room.phase = 'reviewing';
  room.reviewState.winnerSide = ending.winnerSide;
  room.reviewState.summary = ending.summary;
  const { competitionType, round: endingRound } = room;
  if (!competitionType) return;
  const result = { ...ending, competitionType, endingRound, reportSource: 'server' };
  applyCompetitionBattleResult(room, result, { playerId: '', serverAuthoritative: true }, now);
}

/** The room tells the pages all that they show of a decided battle, so the server forgets its own. */
function reportResult(hall: Hall, { room, game, cardIds }: KeptRoom): void {
  if (room.phase !== 'reviewing' || !room.battleState || !game?.fight) return;
  const { battle } = game.fight;
  delete game.fight;
  const changes = hall.onResult({
    battleId: room.battleState.battleId,
    at: hall.now(),
    winnerSide: room.reviewState.winnerSide,
    isForfeit: !battle.resolved,
    isForPoints: isPointsCompetitionRoom(room),
    sides: recordFor(DUEL_SIDES, (side) => ({
      cardId: cardIds.get(room.players[side].playerId) ?? '',
      power: battle[side].combatPowerUnit.value,
    })),
  });
  const told = DUEL_SIDES.flatMap((side) => {
    const change = changes?.get(cardIds.get(room.players[side].playerId) ?? '');
    return change === undefined ? [] : `${seatName(side)} ${change > 0 ? '+' : ''}${change}`;
  });
  if (told.length > 0) room.reviewState.summary += `积分：${told.join('，')}。`;
}

/** Before his request is answered. Whoever was missed is there again, unless he goes for good. */
export function noteCall({ room, heardAt, missedAt }: KeptRoom, playerId: string, now: number): void {
  const seat = findSeat(room, playerId);
  if (!seat) return;
  heardAt.set(playerId, now);
  if (missedAt.delete(playerId)) setConnected(room, seat, true, now);
}

function noticeAbsence({ room, heardAt, missedAt }: KeptRoom, now: number): void {
  for (const seat of seatsOf(room)) {
    const { playerId, connected } = seat;
    if (!connected || now - (heardAt.get(playerId) ?? now) < SILENCE_IS_ABSENCE_MS) continue;
    missedAt.set(playerId, now);
    setConnected(room, seat, false, now);
  }
}

function setConnected(room: OnlineRoom, seat: OnlinePlayer, connected: boolean, now: number): void {
  seat.connected = connected;
  touch(settleRoom(room, now), now);
}

/** Of two silent seats, the one that fell silent first. */
function forfeitSilentSeat(hall: Hall, kept: KeptRoom, now: number): void {
  const { room, heardAt, missedAt } = kept;
  if (!isPointsCompetitionRoom(room) || !isTurnPhase(room)) return;
  const since = (times: Map<string, number>, side: DuelSide): number =>
    now - (times.get(room.players[side].playerId) ?? now);
  const [silent] = DUEL_SIDES.filter(
    (side) => since(heardAt, side) >= SILENCE_FORFEITS_MS && since(missedAt, side) >= LISTENED_FOR_MS,
  ).sort((one, other) => since(heardAt, other) - since(heardAt, one));
  if (!silent) return;
  forfeit(room, silent, now);
  followChange(hall, kept);
}

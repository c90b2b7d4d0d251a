// A room whose result counts: how it is started, and how its one result is locked.
import type { DuelSide } from '../../duel/types.ts';
import { isPointsCompetitionRoom } from '../room/kinds.ts';
import { appendLog } from '../room/log.ts';
import { createBattleSeedState, hasBothLockedCharacters } from '../room/phases.ts';
import { buildCompetitionResultPayload } from '../room/read-battle.ts';
import { getPlayerSide } from '../room/seats.ts';
import { isKarveltSide, otherSide, seatName } from '../sides.ts';
import type { CompetitionResultPayload, OnlineRoom, PostBattleComment } from '../types.ts';
import { type Caller, changed, RoomRefusal, type RuleOutcome, speaksForOwner, unchanged } from './caller.ts';

/**
 * Whoever stands behind a result. A Caller fits this shape, and so does a seat, which is what
 * forfeit passes. The playerId ends up in the locked record.
 */
export interface Reporter {
  playerId: string;
  /** The server's word counts whichever side it is given under. */
  serverAuthoritative?: boolean;
}

export function startCompetition(room: OnlineRoom, { playerId }: Caller, now: number): RuleOutcome {
  assertCompetitionRoom(room);
  // The id is compared, not the side: the owner of a formal competition holds no seat, while
  // ownerSide still says left, so a test by side would take the left fighter for him.
  if (playerId !== room.ownerPlayerId) throw new RoomRefusal('NOT_ALLOWED', '只有房主可以点击开赛。');
  if (!hasBothLockedCharacters(room)) throw new RoomRefusal('WRONG_PHASE', '双方选手尚未锁定。');
  // A second press must not open a battle again that is decided.
  if (room.phase !== 'battle_starting') return unchanged('spectator');

  room.competitionStarted = true;
  room.phase = 'turn_selecting';
  // A battle that is already there keeps its id and seed. Only a null state gets a new one.
  room.battleState ??= createBattleSeedState(room, now);
  appendLog(room, { type: 'competition_started', message: '房主已点击开赛，比赛进入对战阶段。' }, now);
  return changed(room, 'spectator', now);
}

/** A page's word on who has won. Only a room without a server takes it. */
export function reportCompetitionResult(
  room: OnlineRoom,
  caller: Caller,
  result: CompetitionResultPayload,
  now: number,
): RuleOutcome {
  assertCompetitionRoom(room);
  // Refused for every page, the owner's included. In a points room a result comes through
  // applyCompetitionBattleResult, as forfeit does it.
  if (isPointsCompetitionRoom(room))
    throw new RoomRefusal('NOT_ALLOWED', '积分赛胜负只能由服务器权威结算并上传，不能使用本地结果。');
  // The place that the id holds in the room goes before the side the caller claims, and that
  // before the side in the payload. Someone seated right who claims left counts as right.
  const side = getPlayerSide(room, caller.playerId) || caller.side || result.reporterSide;
  if (isKarveltSide(side)) throw new RoomRefusal('NOT_ALLOWED', '当前身份不在比赛房间内。');

  // A spectator has no fighting side of his own, so the payload's reporterSide stands for him. For
  // a seated player the payload's word is overwritten.
  const reporterSide = side === 'spectator' ? result.reporterSide : side;
  applyCompetitionBattleResult(room, { ...result, reporterSide }, caller, now);
  return changed(room, side, now);
}

/** The first result that is accepted stays for good. Later ones can only add a comment. */
export function applyCompetitionBattleResult(
  room: OnlineRoom,
  input: Partial<CompetitionResultPayload>,
  { playerId, serverAuthoritative }: Reporter,
  now: number,
): void {
  // The input may be partial, as from forfeit. The lines below read only the completed payload.
  const result = buildCompetitionResultPayload(input);
  const { reporterSide: side, winnerSide } = result;
  // An ending round of 0 counts as not given: in round 4 the log then says turn 4.
  const turn = result.endingRound || room.round;
  const locked = room.reviewState.competitionResult;
  room.phase = 'reviewing';

  // An empty winner on either side is no conflict, but a draw against a win is. The locked record
  // is left as it is, and the reporter's comment is still taken below.
  if (locked?.winnerSide && winnerSide && locked.winnerSide !== winnerSide) {
    const message = `已忽略${seatName(side)}提交的冲突胜负结果，比赛结果以服务器首次锁定记录为准。`;
    const winners = { existingWinner: locked.winnerSide, reportedWinner: winnerSide };
    appendLog(room, { type: 'competition_result_conflict_ignored', message, side, turn, ...winners }, now);
  }
  if (!locked) {
    // This test guards only the first result. Who fails it loses his comment as well, because of
    // the return; once a result is locked, a comment from either side gets through.
    if (!serverAuthoritative && !speaksForOwner(room, { side, playerId })) {
      const message = '非房主侧胜负上报已忽略，比赛结果以房主侧为准。';
      appendLog(room, { type: 'competition_result_non_owner_ignored', message, side, turn, winnerSide }, now);
      return;
    }
    // Must come before the log entry, which quotes the summary that this call settles.
    lockResult(room, result, playerId, now);
    appendLog(
      room,
      { type: 'competition_battle_summary', message: room.reviewState.summary, side, turn },
      now,
    );
  }
  addPostBattleComment(room, { side, playerId, text: result.postBattleComment }, now);
}

/** It replaces the side's earlier one. An empty one is none. */
export function addPostBattleComment(
  room: OnlineRoom,
  comment: Omit<PostBattleComment, 'at'>,
  now: number,
): void {
  // Comments are kept by side, not by player. An empty text leaves the side's earlier comment
  // standing and logs nothing.
  const { side, text } = comment;
  if (!text) return;
  room.reviewState.postBattleComments[side] = { ...comment, at: now };
  appendLog(
    room,
    { type: 'competition_post_comment', message: `${seatName(side)}战后感言：${text}`, side },
    now,
  );
}

/** Who leaves a battle for points has lost it. */
export function forfeit(room: OnlineRoom, leaver: DuelSide, now: number): void {
  const winnerSide = otherSide(leaver);
  // The match id has neither round nor time in it, so a forfeit in room r7 of season s1 is
  // s1:r7:forfeit, whenever it happens.
  const result: Partial<CompetitionResultPayload> = {
    winnerSide,
    reporterSide: winnerSide,
    endReason: 'forfeit',
    summary: `${seatName(leaver)}主动退出，判定对方获胜。`,
    competitionType: 'points',
    matchId: `${matchOf(room)}:forfeit`,
  };
  // The result goes in under the winner's side but with the leaver's playerId. If a result is
  // locked already, it stays, and a forfeit that contradicts it is only logged.
  applyCompetitionBattleResult(room, result, room.players[leaver], now);
  appendLog(
    room,
    { type: 'points_forfeit', message: `${seatName(leaver)}主动退出，积分赛按败者结算。` },
    now,
  );
}

function lockResult(
  room: OnlineRoom,
  result: CompetitionResultPayload,
  reporterPlayerId: string,
  now: number,
): void {
  const review = room.reviewState;
  // Without an id from the reporter one is made from season, room, round and time: s1, r7, round 3
  // and time 1700 give s1:r7:3:1700.
  const matchId = result.matchId || `${matchOf(room)}:${room.round}:${now}`;
  review.winnerSide = result.winnerSide;
  review.summary = result.summary || review.summary || '比赛已结束，等待总结。';
  review.aiBattleSummary = result.aiSummary;
  // A competitionResult that is not null is itself the lock that applyCompetitionBattleResult
  // looks for. It keeps the summary as reported, while review.summary may hold the fallback text.
  review.competitionResult = { ...result, matchId, locked: true, reportedAt: now, reporterPlayerId };
}

function matchOf({ rankedSeasonId, roomId }: OnlineRoom): string {
  return `${rankedSeasonId || 'season'}:${roomId}`;
}

function assertCompetitionRoom(room: OnlineRoom): void {
  if (!room.competitionRoom) throw new RoomRefusal('INVALID_REQUEST', '当前房间不是比赛房间。');
}

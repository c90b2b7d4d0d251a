// What a page tells its room: each turn that it has settled itself, and the result of a competition.
import { formatNumber } from '../../base/format.ts';
import { normalizeOnlineResolvedActions } from '../../duel/round/online-plan.ts';
import type { DuelBattle } from '../../duel/types.ts';
import { roomTurnId } from '../room/phases.ts';
import type { CompetitionResultPayload, OnlineRoom, TurnStateReport } from '../types.ts';
import { isSettledByServer } from './authoritative.ts';
import { snapshotOnlineResourceStateForReport } from './snapshot.ts';

/** A report without the room's turn, which is added when it is sent. */
export type TurnReport = Omit<TurnStateReport, keyof ReturnType<typeof expectTurnOf>>;

/** Nothing where no report is due. The same outcome of a turn is reported once, whatever becomes of it. */
export function takeTurnReport(
  battle: DuelBattle,
  room: OnlineRoom,
  finishedTurn = 0,
): TurnReport | undefined {
  // Only an online gauntlet counts. For any other battle `gauntlet` stays undefined and the turn
  // is reported as an ordinary duel.
  const gauntlet = battle.karveltGauntlet?.online ? battle.karveltGauntlet : undefined;
  const side = gauntlet?.onlinePlayerSide || battle.onlinePlayerSide || 'left';
  // Both are checked because the gauntlet's seat is preferred above: with a gauntlet seat of
  // 'left', a battle marked 'spectator' would otherwise pass.
  if (battle.onlinePlayerSide === 'spectator' || side === 'spectator') return undefined;
  // A gauntlet still reports in a room that the server settles; an ordinary duel there does not.
  if (!gauntlet && isSettledByServer(room)) return undefined;

  const turn = finishedTurn || battle.round;
  const { p1, p2 } = battle.resourceState;
  // Hit points are rounded so that tiny differences make no new outcome: 41.6 and 42.3 both give
  // 42, and the second call returns nothing.
  const key = [room.roomId, side, turn, Math.round(p1.hp), Math.round(p2.hp), battle.winnerSide].join(':');
  if (key === battle.onlineLastAuthoritativeReportKey) return undefined;
  // Only the latest key is kept, and it is kept before the report is built. The caller has to hold
  // on to the report, since asking again for the same outcome yields undefined.
  battle.onlineLastAuthoritativeReportKey = key;

  const bossActions = gauntlet ? normalizeOnlineResolvedActions(battle.cpuActions, 'right', battle) : [];
  return {
    turn,
    round: battle.round,
    side,
    battleSeed: battle.onlineBattleSeed || battle.seed,
    resolved: battle.resolved,
    winnerSide: battle.winnerSide,
    summary: battle.resolutionReason || battle.actionUiMessage,
    resourceState: snapshotOnlineResourceStateForReport(battle),
    karveltActions: gauntlet
      ? { [side]: normalizeOnlineResolvedActions(battle.currentActions, 'left', battle) }
      : {},
    bossActions,
    morvaneActions: bossActions,
  };
}

/**
 * `TurnReport` leaves out exactly the keys returned here, so a field added to this object also
 * disappears from that type.
 */
export function expectTurnOf(room: OnlineRoom) {
  return {
    expectedBattleId: room.battleState?.battleId ?? '',
    expectedTurnId: roomTurnId(room),
    expectedRound: room.round,
  };
}

const ARCHIVED_ENTRIES = 24;
const COMMENT_LIMIT = 160;

export function buildCompetitionResultReport(
  battle: DuelBattle,
  comment: string,
): Partial<CompetitionResultPayload> {
  // The archive takes the last 24 log entries, so of 30 it keeps indexes 6 to 29, and copies just
  // four fields of each.
  return {
    winnerSide: battle.winnerSide,
    endingRound: battle.endingRound || battle.round,
    summary: buildFallbackDuelBattleSummary(battle),
    aiSummary: '',
    postBattleComment: comment.slice(0, COMMENT_LIMIT),
    reporterSide: 'left',
    reportSource: 'duel_runtime',
    leftName: battle.left.name,
    rightName: battle.right.name,
    endReason: battle.endReason || battle.resolutionReason || '',
    turnArchive: battle.resourceLog
      .slice(-ARCHIVED_ENTRIES)
      .map(({ round, title, detail, delta }) => ({ round, title, detail, delta })),
  };
}

/**
 * A winner is named only for 'left' or 'right'. With any other value the sentence says that the
 * contest ended without a natural winner.
 */
function buildFallbackDuelBattleSummary(battle: DuelBattle): string {
  const { winnerSide } = battle;
  const winner = winnerSide === 'left' || winnerSide === 'right' ? battle[winnerSide].name : '';
  const when = `第 ${formatNumber(battle.endingRound || battle.round)} 回合`;
  return winner ? `${when}，${winner} 胜出。` : `${when}，比赛结束但未自然分出胜负。`;
}

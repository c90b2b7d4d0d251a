// The leaderboard as the game server tells it: two boards, and what it knows of the card that asks.
import { isRecord, type JsonRecord, recordOf, recordsOf } from '../../base/json.ts';
import { atLeastZero, toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import type { VelinWinnings } from '../../login-card/types.ts';
import type { VelinScoreSubmission } from './submission.ts';

/**
 * Turns the server's untyped reply into a typed leaderboard. readLeaderboard rejects the reply as
 * a whole only when ok is not true or one of the two boards is not an array; from there
 * readStanding and readServerRun convert field by field. Texts pass through toSafeText and numbers
 * through countOf, so one bad field does not cost the whole board. The caller has to handle
 * undefined, which fetchLeaderboard treats as invalid data.
 */
export interface VelinLeaderboard {
  highest: VelinStanding[];
  cumulative: VelinStanding[];
  /** How many settled runs the server holds. */
  runCount: number;
  updatedAt: string;
  /**
   * Null when the reply has no record for the asking card, which differs from a standing with zero
   * scores.
   */
  player: VelinStanding | null;
  /** The asking card's runs, the newest first. */
  recentRuns: VelinServerRun[];
}

export interface VelinStanding extends VelinWinnings {
  cardKey: string;
  nickname: string;
  cardType: string;
  updatedAt: string;
}

/**
 * The same fields as a submission except the ledger, which is not read back from the server.
 */
export interface VelinServerRun extends Omit<VelinScoreSubmission, 'ledger'> {
  submittedAt: string;
}

/** Nothing unless the reply holds both boards. Whatever else it lacks reads as empty. */
export function readLeaderboard(reply: unknown): VelinLeaderboard | undefined {
  const { ok, highest, cumulative, runCount, updatedAt, player, recentRuns } = recordOf(reply);
  // An empty array passes, so a board without scores is a valid answer. A missing board is not.
  if (ok !== true || !Array.isArray(highest) || !Array.isArray(cumulative)) return undefined;
  return {
    highest: recordsOf(highest).map(readStanding),
    cumulative: recordsOf(cumulative).map(readStanding),
    runCount: countOf(runCount),
    updatedAt: toSafeText(updatedAt),
    player: isRecord(player) ? readStanding(player) : null,
    recentRuns: recordsOf(recentRuns).map(readServerRun),
  };
}

function readStanding(row: JsonRecord): VelinStanding {
  return {
    cardKey: toSafeText(row.cardKey),
    nickname: toSafeText(row.nickname),
    cardType: toSafeText(row.cardType),
    bestScore: countOf(row.bestScore),
    cumulativeScore: countOf(row.cumulativeScore),
    completedRuns: countOf(row.completedRuns),
    failedRuns: countOf(row.failedRuns),
    updatedAt: toSafeText(row.updatedAt),
  };
}

/**
 * Any outcome other than the exact word clear reads as failed, the same rule readScoreSubmission
 * follows.
 */
function readServerRun(run: JsonRecord): VelinServerRun {
  return {
    cardKey: toSafeText(run.cardKey),
    nickname: toSafeText(run.nickname),
    cardType: toSafeText(run.cardType),
    runId: toSafeText(run.runId),
    score: countOf(run.score),
    outcome: run.outcome === 'clear' ? 'clear' : 'failed',
    route: toSafeText(run.route),
    endingId: toSafeText(run.endingId),
    endingTitle: toSafeText(run.endingTitle),
    stageId: toSafeText(run.stageId),
    selectedCharacter: toSafeText(run.selectedCharacter),
    submittedAt: toSafeText(run.submittedAt),
  };
}

function countOf(value: unknown): number {
  // Rounded to a whole number first: 12.6 counts as 13. atLeastZero then keeps negative values out
  // of the scores and counts.
  return atLeastZero(Math.round(toNumber(value)));
}

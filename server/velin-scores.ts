// The leaderboard of the Velin Incident. Only the runs are kept; every board is added up from them, so a run is
// counted exactly when it is on the disk.
import { sum } from '../game/base/numbers.ts';
import { number, oneOf, record, text } from '../game/base/shape.ts';
import type {
  VelinLeaderboard,
  VelinServerRun,
  VelinStanding,
} from '../game/expedition/scores/leaderboard.ts';
import {
  describeFixedResult,
  readScoreSubmission,
  type VelinScoreSubmission,
} from '../game/expedition/scores/submission.ts';
import { askingCard, hasAccount } from './accounts/asking.ts';
import { digestOf } from './accounts/store.ts';
import { openTable } from './disk.ts';
import { type Body, type Call, Refusal, type Route } from './http.ts';

const MOST_RUNS = 100_000;
const BOARD_LENGTH = 100;
const RECENT_RUNS = 30;
/** Far above the richest award of a night, and low enough that no total loses a digit. */
const MOST_POINTS = 1_000_000;

interface KeptRun {
  run: VelinServerRun;
  /** Stands for the ledger too, which is checked and not kept. */
  resultHash: string;
}

const runs = openTable(
  'velin-runs',
  record<KeptRun>({
    resultHash: text,
    run: record<VelinServerRun>({
      cardKey: text,
      nickname: text,
      cardType: text,
      runId: text,
      score: number,
      outcome: oneOf('clear', 'failed'),
      route: text,
      endingId: text,
      endingTitle: text,
      stageId: text,
      selectedCharacter: text,
      submittedAt: text,
    }),
  }),
);

export const submitVelinScore: Route = async (call) => {
  const submission = readSubmission(await call.readBody());
  requireOwner(call, submission.cardKey);
  const { ledger: _checked, ...result } = submission;
  const key = JSON.stringify([result.cardKey, result.runId]);
  const resultHash = digestOf(describeFixedResult(submission));

  const known = runs.get(key);
  if (known && known.resultHash !== resultHash)
    throw new Refusal(409, 'run-conflict', '同一行动编号已经记录了另一份结算。');
  if (known) return { body: { ok: true, run: known.run } };

  if (runs.makeRoom(MOST_RUNS, ({ run }) => run.score)) boards = undefined;
  const run = { ...result, submittedAt: new Date().toISOString() };
  runs.set(key, { run, resultHash });
  if (boards) addToBoards(boards, run);
  return { body: { ok: true, run } };
};

export const readVelinLeaderboard: Route = ({ url }) => {
  boards ??= drawUpBoards();
  const { runsByCard, ...common } = boards;
  const cardKey = url.searchParams.get('cardKey');
  if (!cardKey) return { body: { ok: true, ...common } };
  const own = runsByCard.get(cardKey);
  const player = own ? standingOf(own) : null;
  return { body: { ok: true, ...common, player, recentRuns: own?.slice(0, RECENT_RUNS) ?? [] } };
};

function readSubmission(body: Body): VelinScoreSubmission {
  const submission = readScoreSubmission(body);
  if (!submission) throw new Refusal(400, 'incomplete-run', '成绩缺少登录卡、行动编号或积分明细。');
  const points = submission.ledger.map((award) => award.points);
  const arePoints = points.every((each) => Number.isInteger(each) && each >= 0 && each <= MOST_POINTS);
  if (!arePoints || body.score !== sum(points))
    throw new Refusal(400, 'score-mismatch', '积分与积分明细不符。');
  return submission;
}

/** Old cards have no account, and nothing to prove themselves with. */
function requireOwner(call: Call, cardKey: string): void {
  const cardId = cardKey.slice(cardKey.indexOf(':') + 1);
  if (hasAccount(cardId) && askingCard(call)?.cardId !== cardId)
    throw new Refusal(403, 'not-the-owner', '这份成绩属于另一张登录卡，请先读取该卡。');
}

/** The newest first. */
type CardRuns = [VelinServerRun, ...VelinServerRun[]];

interface Boards extends Omit<VelinLeaderboard, 'player' | 'recentRuns'> {
  runsByCard: Map<string, CardRuns>;
}

let boards: Boards | undefined;

/** A card's figures only rise, so nobody else can move up with it. */
function addToBoards(known: Boards, run: VelinServerRun): void {
  const own: CardRuns = [run, ...(known.runsByCard.get(run.cardKey) ?? [])];
  known.runsByCard.set(run.cardKey, own);
  const standing = standingOf(own);
  const others = (rows: readonly VelinStanding[]) => rows.filter(({ cardKey }) => cardKey !== run.cardKey);
  known.highest = rankBy('bestScore', [...others(known.highest), standing]);
  known.cumulative = rankBy('cumulativeScore', [...others(known.cumulative), standing]);
  known.runCount += 1;
  known.updatedAt = run.submittedAt;
}

function drawUpBoards(): Boards {
  const all = runs
    .all()
    .map(({ run }) => ({ run, at: Date.parse(run.submittedAt) }))
    .sort((one, other) => other.at - one.at)
    .map(({ run }) => run);
  const runsByCard = new Map<string, CardRuns>();
  for (const run of all) {
    const own = runsByCard.get(run.cardKey);
    if (own) own.push(run);
    else runsByCard.set(run.cardKey, [run]);
  }
  // Of two equal scores, the card whose last run lies further back leads.
  const standings = [...runsByCard.values()].map(standingOf).reverse();
  return {
    highest: rankBy('bestScore', standings),
    cumulative: rankBy('cumulativeScore', standings),
    runCount: all.length,
    updatedAt: all[0]?.submittedAt ?? new Date().toISOString(),
    runsByCard,
  };
}

const rankBy = (field: 'bestScore' | 'cumulativeScore', standings: readonly VelinStanding[]) =>
  standings.toSorted((one, other) => other[field] - one[field]).slice(0, BOARD_LENGTH);

function standingOf(own: CardRuns): VelinStanding {
  const [{ cardKey, nickname, cardType, submittedAt }] = own;
  const completedRuns = own.filter(({ outcome }) => outcome === 'clear').length;
  return {
    cardKey,
    nickname,
    cardType,
    bestScore: own.reduce((best, { score }) => Math.max(best, score), 0),
    cumulativeScore: sum(own.map(({ score }) => score)),
    completedRuns,
    failedRuns: own.length - completedRuns,
    updatedAt: submittedAt,
  };
}

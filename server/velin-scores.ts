// The leaderboard of the Velin Incident. Only the runs are kept, each with what its card had won by then, so a run is
// counted exactly when it is on the disk, and its card's earlier ones may go.
import { appendLimited } from '../game/base/lists.ts';
import { sum } from '../game/base/numbers.ts';
import { number, oneOf, optional, record, text } from '../game/base/shape.ts';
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
import { settings } from './settings.ts';

const BOARD_LENGTH = 100;
const RECENT_RUNS = 30;
/** Far above the richest award of a night, and low enough that no total loses a digit. */
const MOST_POINTS = 1_000_000;

type Winnings = Pick<VelinStanding, 'bestScore' | 'cumulativeScore' | 'completedRuns' | 'failedRuns'>;

interface KeptRun {
  run: VelinServerRun;
  /** Stands for the ledger too, which is checked and not kept. */
  resultHash: string;
  /** All that its card had won with it. Earlier builds wrote none, and every run of theirs counts by itself. */
  winnings?: Winnings;
}

const runs = openTable(
  'velin-runs',
  record<KeptRun>({
    resultHash: text,
    winnings: optional(
      record<Winnings>({
        bestScore: number,
        cumulativeScore: number,
        completedRuns: number,
        failedRuns: number,
      }),
    ),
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
  const key = keyOf(result);
  const resultHash = digestOf(describeFixedResult(submission));

  const known = runs.get(key);
  if (known && known.resultHash !== resultHash)
    throw new Refusal(409, 'run-conflict', '同一行动编号已经记录了另一份结算。');
  if (known) return { body: { ok: true, run: known.run } };

  boards ??= drawUpBoards();
  const latest = boards.nights.get(result.cardKey)?.at(-1);
  // Whoever stands on the board goes on: his earlier runs make room for the new one.
  if (!runs.makeRoom(settings.mostRuns, isNeeded) && !latest)
    throw new Refusal(507, 'server-full', '排行榜已满，成绩留在本机，稍后会自动重试。');
  // Of a card's runs the last one counts, so a clock that was set back must not put another in its place.
  const at = Math.max(Date.now(), latest ? Date.parse(latest.run.submittedAt) + 1 : 0);
  const run = { ...result, submittedAt: new Date(at).toISOString() };
  const counted = { run, resultHash, winnings: addUp(latest?.winnings, run) };
  runs.set(key, counted);
  addToBoards(boards, counted);
  return { body: { ok: true, run } };
};

export const readVelinLeaderboard: Route = ({ url }) => {
  boards ??= drawUpBoards();
  const { nights, ...common } = boards;
  const cardKey = url.searchParams.get('cardKey');
  if (!cardKey) return { body: { ok: true, ...common } };
  const own = nights.get(cardKey) ?? [];
  const latest = own.at(-1);
  const recentRuns = own.map(({ run }) => run).reverse();
  return { body: { ok: true, ...common, player: latest ? standingOf(latest) : null, recentRuns } };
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

/** With what its card has won, also where the disk does not say so. */
type CountedRun = KeptRun & { winnings: Winnings };

interface Boards extends Omit<VelinLeaderboard, 'player' | 'recentRuns'> {
  /** The last runs of each card, the newest last. */
  nights: Map<string, CountedRun[]>;
}

let boards: Boards | undefined;

/** A card's last run tells of all before it, unless an earlier build has written it. */
function isNeeded({ run }: KeptRun): boolean {
  const latest = boards?.nights.get(run.cardKey)?.at(-1)?.run;
  return !latest || latest === run || !runs.get(keyOf(latest))?.winnings;
}

const keyOf = ({ cardKey, runId }: Pick<VelinServerRun, 'cardKey' | 'runId'>): string =>
  JSON.stringify([cardKey, runId]);

function addUp(before: Winnings | undefined, { score, outcome }: VelinServerRun): Winnings {
  const { bestScore, cumulativeScore, completedRuns, failedRuns } = before ?? NOTHING;
  return {
    bestScore: Math.max(bestScore, score),
    cumulativeScore: cumulativeScore + score,
    completedRuns: completedRuns + Number(outcome === 'clear'),
    failedRuns: failedRuns + Number(outcome === 'failed'),
  };
}
const NOTHING: Winnings = { bestScore: 0, cumulativeScore: 0, completedRuns: 0, failedRuns: 0 };

/** A card's figures only rise, so nobody else can move up with it. */
function addToBoards(known: Boards, counted: CountedRun): void {
  keepNight(known.nights, counted);
  const { cardKey, submittedAt } = counted.run;
  const others = (rows: readonly VelinStanding[]) => rows.filter((row) => row.cardKey !== cardKey);
  known.highest = rankBy('bestScore', [...others(known.highest), standingOf(counted)]);
  known.cumulative = rankBy('cumulativeScore', [...others(known.cumulative), standingOf(counted)]);
  known.runCount += 1;
  known.updatedAt = submittedAt;
}

function drawUpBoards(): Boards {
  const nights: Boards['nights'] = new Map();
  const inOrder = runs
    .all()
    .map((kept) => ({ kept, at: Date.parse(kept.run.submittedAt) }))
    .sort((one, other) => one.at - other.at);
  for (const { kept } of inOrder) {
    const before = nights.get(kept.run.cardKey)?.at(-1)?.winnings;
    keepNight(nights, { ...kept, winnings: kept.winnings ?? addUp(before, kept.run) });
  }
  // Of two equal scores, the card whose last run lies further back leads.
  const standings = [...nights.values()].flatMap((own) => own.slice(-1).map(standingOf));
  return {
    highest: rankBy('bestScore', standings),
    cumulative: rankBy('cumulativeScore', standings),
    runCount: sum(standings.map(({ completedRuns, failedRuns }) => completedRuns + failedRuns)),
    updatedAt: inOrder.at(-1)?.kept.run.submittedAt ?? new Date().toISOString(),
    nights,
  };
}

/** Behind the cards that have played earlier. */
function keepNight(nights: Boards['nights'], counted: CountedRun): void {
  const { cardKey } = counted.run;
  const own = appendLimited(nights.get(cardKey) ?? [], counted, RECENT_RUNS);
  nights.delete(cardKey);
  nights.set(cardKey, own);
}

const rankBy = (field: 'bestScore' | 'cumulativeScore', standings: readonly VelinStanding[]) =>
  standings.toSorted((one, other) => other[field] - one[field]).slice(0, BOARD_LENGTH);

const standingOf = ({ run, winnings }: CountedRun): VelinStanding => ({
  cardKey: run.cardKey,
  nickname: run.nickname,
  cardType: run.cardType,
  ...winnings,
  updatedAt: run.submittedAt,
});

// A finished night as it travels to the leaderboard. The outbox and the game server read it by the same rules.
import { recordOf } from '../../base/json.ts';
import { atLeastZero, toNumber } from '../../base/numbers.ts';
import { list, number, record, text } from '../../base/shape.ts';
import { toSafeText } from '../../base/text.ts';
import type { VelinScoreLedgerEntry } from '../types.ts';

export interface VelinScoreSubmission {
  cardKey: string;
  nickname: string;
  cardType: string;
  runId: string;
  score: number;
  outcome: 'clear' | 'failed';
  route: string;
  endingId: string;
  endingTitle: string;
  stageId: string;
  selectedCharacter: string;
  ledger: SubmittedAward[];
}

/** Whoever receives a ledger adds it up, whatever the sender's build calls its awards. */
type SubmittedAward = Omit<VelinScoreLedgerEntry, 'type'> & { type: string };

const MOST_AWARDS = 128;

/** Nothing where the card key, the run's id or a readable ledger is missing. */
export function readScoreSubmission(value: unknown): VelinScoreSubmission | undefined {
  const given = recordOf(value);
  const cut = (name: keyof VelinScoreSubmission, longest: number) =>
    toSafeText(given[name]).slice(0, longest);
  const submission: VelinScoreSubmission = {
    cardKey: cut('cardKey', 140),
    nickname: cut('nickname', 80) || '未命名登录卡',
    cardType: cut('cardType', 32) || 'login',
    runId: cut('runId', 140),
    score: atLeastZero(Math.round(toNumber(given.score))),
    outcome: given.outcome === 'clear' ? 'clear' : 'failed',
    route: cut('route', 80),
    endingId: cut('endingId', 80),
    endingTitle: cut('endingTitle', 100),
    stageId: cut('stageId', 80),
    selectedCharacter: cut('selectedCharacter', 100),
    ledger: isLedger(given.ledger) ? given.ledger.slice(0, MOST_AWARDS).map(copyAward) : [],
  };
  return submission.cardKey && submission.runId && submission.ledger.length > 0 ? submission : undefined;
}

/** What of a run can never change once it is settled. A card may be renamed; that makes no other result. */
export function describeFixedResult(submission: VelinScoreSubmission): string {
  const { cardKey, runId, outcome, endingId, score, ledger } = submission;
  return JSON.stringify([cardKey, runId, outcome, endingId, score, ledger]);
}

const isLedger = list(
  record<SubmittedAward>({ id: text, nodeId: text, type: text, points: number, crisis: number, at: text }),
);

function copyAward({ id, nodeId, type, points, crisis, at }: SubmittedAward): SubmittedAward {
  return { id, nodeId, type, points, crisis, at };
}

/*
 * Builds a complete score submission for the outbox tests, which override just the fields that
 * matter to them.
 */
import type { VelinScoreSubmission } from '../../../../game/expedition/scores/submission.ts';

/** A short night; its one award is its whole score. */
export function submission(changes: Partial<VelinScoreSubmission> = {}): VelinScoreSubmission {
  // The award follows an overridden score, so ledger and total agree unless the ledger itself is
  // replaced.
  const points = changes.score ?? 1000;
  return {
    cardKey: 'login:甲',
    nickname: '甲',
    cardType: 'login',
    runId: 'velin-run-1',
    score: points,
    outcome: 'failed',
    route: 'perimeter_watch',
    endingId: 'action_failed',
    endingTitle: '行动中止',
    stageId: 'perimeter',
    selectedCharacter: '岚',
    ledger: [
      { id: 'score-1', nodeId: 'node-1', type: 'enter', points, crisis: 1, at: '2026-01-01T00:00:00.000Z' },
    ],
    ...changes,
  };
}

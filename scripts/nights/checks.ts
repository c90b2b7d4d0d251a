// What must hold in every night, however often the page is closed. Each check throws what it finds.
import { distinct } from '../../game/base/lists.ts';
import { sum } from '../../game/base/numbers.ts';
import { awaitsSettlement } from '../../game/expedition/road/settlement.ts';
import type { VelinScoreSubmission } from '../../game/expedition/scores/submission.ts';
import type { VelinCardRecord, VelinRun } from '../../game/expedition/types.ts';

/** Of the run as it is stored, between any two things that the player does. */
export function checkRun(run: VelinRun): void {
  const current = run.nodes.filter(({ status }) => status === 'current');
  // None or several current nodes are accepted only while the run awaits its settlement.
  demand(current.length === 1 || awaitsSettlement(run), `${current.length} nodes are current.`);
  checkLedger(run);
  const completed = run.nodes.filter(({ status }) => status === 'completed');
  // A ledger entry whose node id is missing from the run fails here as well.
  const isEarned = run.ledger.every(({ nodeId }) => completed.some(({ id }) => id === nodeId));
  demand(isEarned, 'A node that is not completed has scored.');
  const battles = completed.filter(({ encounterId }) => encounterId).length;
  demand(run.sharedBattleRewards.length <= battles, 'There are more rewards than battles.');
  const { boonHistory, keyVictories } = run.expedition;
  // Boons may not outnumber key victories, nor those the completed encounters: 3 boons after 2 key
  // victories throw.
  demand(
    boonHistory.length <= keyVictories.length && keyVictories.length <= battles,
    'A boon was given twice.',
  );
  for (const { name, currentHp, maxHp, currentCe, maxCe } of run.party)
    demand(isWithin(currentHp, maxHp) && isWithin(currentCe, maxCe), `${name} is out of bounds.`);
}

/** `before` is the card's record as the night began. */
export function checkSettlement(
  before: VelinCardRecord,
  after: VelinCardRecord,
  uploads: readonly VelinScoreSubmission[],
): VelinScoreSubmission {
  // Completed and failed runs are added up, so either outcome must raise the sum by one, as from 4
  // + 2 to 7.
  const settled = (record: VelinCardRecord) => record.completedRuns + record.failedRuns;
  demand(settled(after) === settled(before) + 1, 'The night was not settled exactly once.');
  const [upload] = uploads;
  // Thrown directly rather than through demand, so that the compiler knows below that the upload
  // exists.
  if (!upload || uploads.length > 1) throw new Error(`The board got ${uploads.length} scores.`);
  checkLedger(upload);
  demand(after.cumulativeScore === before.cumulativeScore + upload.score, 'Card and board count apart.');
  // Only the first of the card's runs is looked at, and a card without runs fails.
  demand(
    after.runs[0]?.rankingSync?.status === 'synced',
    'The card does not know that its score has arrived.',
  );
  return upload;
}

/**
 * Serves the stored run and the uploaded score alike. Entries for nodes a, b and a are 3 with 2
 * distinct ids, and throw.
 */
function checkLedger({ score, ledger }: Pick<VelinScoreSubmission, 'score' | 'ledger'>): void {
  demand(score === sum(ledger.map(({ points }) => points)), `The score ${score} is not the ledger's sum.`);
  demand(distinct(ledger.map(({ nodeId }) => nodeId)).length === ledger.length, 'A node has scored twice.');
}

/**
 * A pool held as null passes. A missing maximum counts as 0, so only an amount of 0 fits it.
 */
function isWithin(held: number | null, most: number | null): boolean {
  return held === null || (held >= 0 && held <= (most ?? 0));
}

function demand(holds: boolean, complaint: string): void {
  if (!holds) throw new Error(complaint);
}

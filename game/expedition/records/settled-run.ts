// What stays of a night that is over. Earlier builds kept it whole, characters and all, and with thirty of them for
// every card the device's storage was full.
import { copyJson, type JsonRecord, keysOf, pickFields } from '../../base/json.ts';
import { sum } from '../../base/numbers.ts';
import { type FieldShapes, number, oneOf, optional, text } from '../../base/shape.ts';
import { count } from '../run/shapes.ts';
import type { VelinRun, VelinSettledRun } from '../types.ts';
import { mend } from './mend.ts';
import { filledText, rankingSyncShape, readLedger } from './read-run.ts';

/** The board has its score: nothing of it will be asked for again. */
export const isConfirmed = ({ rankingSync }: VelinSettledRun): boolean => rankingSync?.status === 'synced';

export function fileAway(run: VelinRun): VelinSettledRun {
  const settled: VelinSettledRun = run;
  return copyJson(pickFields(settled, [...keysOf(FACTS), 'ledger']));
}

/** Its awards stay only until the board has them. */
export function readSettledRun(written: JsonRecord): VelinSettledRun | undefined {
  const run = mend<Facts>(pickFields(written, keysOf(FACTS)), FACTS);
  const ledger = readLedger(written.ledger);
  if (!run || !ledger) return run;
  const scored = { score: sum(ledger.map(({ points }) => points)), ...run };
  return isConfirmed(scored) ? scored : { ...scored, ledger };
}

type Facts = Omit<VelinSettledRun, 'ledger'>;

const FACTS: FieldShapes<Facts> = {
  runId: filledText,
  schema: optional(text),
  contentVersion: optional(text),
  cardKey: optional(text),
  nickname: optional(text),
  cardType: optional(text),
  selectedCharacter: optional(text),
  selectedCharacterName: optional(text),
  startedAt: optional(text),
  finishedAt: optional(text),
  submittedAt: optional(text),
  outcome: optional(oneOf('active', 'clear', 'failed')),
  score: optional(count),
  crisis: optional(number),
  route: optional(text),
  branchId: optional(text),
  stageId: optional(text),
  endingId: optional(text),
  endingTitle: optional(text),
  endingResult: optional(text),
  rankingSync: optional(rankingSyncShape),
};

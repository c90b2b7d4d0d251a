// One card's record in the store. Whoever reads gets a copy; whoever changes it works on what is stored just then.
import { copyJson, ownEntry } from '../../base/json.ts';
import { raiseWinnings } from '../../login-card/payload.ts';
import { nightConfig, nowIso, render } from '../night.ts';
import { migrateRunToV2 } from '../run/run.ts';
import type { VelinCardRecord, VelinLoginIdentity, VelinRun } from '../types.ts';
import { ProgressNotSaved, peekStore, reportUnsavedProgress, writeStore } from './store.ts';

/** A record that is created is written at once. Where storage refuses that, there is still one to look at. */
export function getCardRecord(identity: VelinLoginIdentity | null, create = true): VelinCardRecord | null {
  if (!identity) return null;
  const { nickname, cardType } = identity;
  const stored = peekRecord(identity);
  if (stored) return { ...copyJson(stored), nickname, cardType };
  if (!create) return null;
  const record = createCardRecord(identity);
  try {
    writeRecord(identity, record);
  } catch (error) {
    reportUnsavedProgress(error);
  }
  return copyJson(record);
}

/** Without the cost of copying thirty settled runs beside it. */
export function getActiveRun(identity: VelinLoginIdentity | null): VelinRun | null {
  return identity && copyJson(peekRecord(identity)?.activeRun ?? null);
}

export function updateCardRecord(
  identity: VelinLoginIdentity,
  change: (record: VelinCardRecord) => void,
): Readonly<VelinCardRecord> {
  const record = getCardRecord(identity, false) ?? createCardRecord(identity);
  change(record);
  return writeRecord(identity, record);
}

/** Happens in every round of a boss, so the settled runs beside it are neither copied nor read again. */
export function saveRun(identity: VelinLoginIdentity, run: VelinRun): Readonly<VelinCardRecord> {
  requireLatest(identity, run);
  const record = peekRecord(identity) ?? createCardRecord(identity);
  run.revision = revisionOf(run) + 1;
  return writeRecord(identity, { ...record, activeRun: migrateRunToV2(run) });
}

/**
 * A question may stand while another tab plays on, ends the night or begins the next. Its answer would undo all of
 * that, so the step ends here.
 */
export function requireLatest(identity: VelinLoginIdentity, run: VelinRun): void {
  const { activeRun = null, runs = [] } = peekRecord(identity) ?? {};
  const isOvertaken = activeRun
    ? activeRun.runId !== run.runId || revisionOf(activeRun) > revisionOf(run)
    : runs.some(({ runId }) => runId === run.runId);
  if (!isOvertaken) return;
  render();
  throw new ProgressNotSaved('这一夜已在另一个标签页继续，这里的选择不再计入。');
}

const revisionOf = ({ revision = 0 }: Readonly<VelinRun>): number => revision;

/** For the middle of a round, which a refused save must not break off. Answers whether the run was kept. */
export function trySaveRun(identity: VelinLoginIdentity, run: VelinRun): boolean {
  try {
    saveRun(identity, run);
    return true;
  } catch (error) {
    reportUnsavedProgress(error);
    return false;
  }
}

/** The share by which all points ever won, tonight's too, raise a member's maxima in battle. */
export function getEntryBonusRatio(identity: VelinLoginIdentity, run: VelinRun | null): number {
  const { battleEntryBonusPerPoints, battleEntryMaxResourceRatioPerStep } = nightConfig().score;
  const record = peekRecord(identity) ?? getCardRecord(identity);
  const points = (record?.cumulativeScore ?? 0) + (run?.score ?? 0);
  return Math.min(0.15, Math.floor(points / battleEntryBonusPerPoints) * battleEntryMaxResourceRatioPerStep);
}

/** As it is stored, so nobody may change it, with whatever more the card has won on another device. */
export function peekRecord({ cardKey, winnings }: VelinLoginIdentity): Readonly<VelinCardRecord> | undefined {
  const stored = ownEntry(peekStore().cards, cardKey);
  return stored && raiseWinnings(stored, winnings);
}

function writeRecord(identity: VelinLoginIdentity, changed: VelinCardRecord): Readonly<VelinCardRecord> {
  const { cardKey, nickname, cardType } = identity;
  const record = { ...changed, nickname, cardType, updatedAt: nowIso() };
  writeStore({ cards: { ...peekStore().cards, [cardKey]: record } });
  return record;
}

function createCardRecord({ cardKey, nickname, cardType, winnings }: VelinLoginIdentity): VelinCardRecord {
  const record: VelinCardRecord = {
    cardKey,
    nickname,
    cardType,
    introSeen: false,
    bestScore: 0,
    cumulativeScore: 0,
    completedRuns: 0,
    failedRuns: 0,
    runs: [],
    activeRun: null,
    updatedAt: nowIso(),
  };
  return raiseWinnings(record, winnings);
}

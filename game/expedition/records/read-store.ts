// The door for the progress store. Damage costs as little as it can: never another card, and of a card never more
// than the run in which it lies.
import { isRecord, type JsonRecord, ownEntry, recordOf, recordsOf } from '../../base/json.ts';
import { sum } from '../../base/numbers.ts';
import { text } from '../../base/shape.ts';
import { readEach, withDefaults } from '../document/fields.ts';
import { nowIso } from '../night.ts';
import { count } from '../run/shapes.ts';
import type { VelinCardRecord, VelinProgressStore } from '../types.ts';
import { UNNAMED_CARD } from './identity.ts';
import { readActiveRun } from './read-run.ts';
import { readSettledRun } from './settled-run.ts';

export const STORAGE_SCHEMA = 'vesk.velin.client-progress.v1';

export function readProgressStore(value: unknown): VelinProgressStore {
  const written = recordOf(recordOf(value).schema === STORAGE_SCHEMA ? value : undefined);
  return {
    schema: STORAGE_SCHEMA,
    cards: readEach(written.cards, readCardRecord),
    updatedAt: text(written.updatedAt) ? written.updatedAt : nowIso(),
  };
}

/** Whether the door has left out a card, a settled run or the run that was under way. */
export function hasLostProgress(written: unknown, store: VelinProgressStore): boolean {
  const { cards } = recordOf(written);
  if (!isRecord(cards)) return true;
  return Object.entries(cards).some(([cardKey, record]) => {
    const kept = ownEntry(store.cards, cardKey);
    if (!kept || !isRecord(record)) return true;
    const { runs = [], activeRun } = record;
    return !Array.isArray(runs) || runs.length > kept.runs.length || Boolean(activeRun && !kept.activeRun);
  });
}

function readCardRecord(written: JsonRecord, cardKey: string): VelinCardRecord {
  const runs = recordsOf(written.runs).flatMap((run) => readSettledRun(run) ?? []);
  const scores = runs.map(({ score = 0 }) => score);
  const ended = (outcome: string) => runs.filter((run) => run.outcome === outcome).length;
  // A damaged counter is counted again from the runs that are kept.
  const counter = (stored: unknown, counted: number) => (count(stored) ? stored : counted);
  return {
    cardKey,
    ...withDefaults(written, { nickname: UNNAMED_CARD, introSeen: false, updatedAt: '' }),
    cardType: written.cardType === 'competition' ? 'competition' : 'login',
    bestScore: counter(written.bestScore, Math.max(0, ...scores)),
    cumulativeScore: counter(written.cumulativeScore, sum(scores)),
    completedRuns: counter(written.completedRuns, ended('clear')),
    failedRuns: counter(written.failedRuns, ended('failed')),
    runs,
    activeRun: readActiveRun(written.activeRun, cardKey),
    ...(text(written.cloudSyncedAt) ? { cloudSyncedAt: written.cloudSyncedAt } : {}),
  };
}

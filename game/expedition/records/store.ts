// The progress of every login card on this device, as one text in storage.
import { copyJson, parseJson } from '../../base/json.ts';
import { nowIso, showStatus } from '../night.ts';
import { nightPorts } from '../ports.ts';
import type { VelinCardRecord, VelinProgressStore } from '../types.ts';
import { readActiveRun } from './read-run.ts';
import { hasLostProgress, readProgressStore, STORAGE_SCHEMA } from './read-store.ts';

export const STORAGE_KEY = 'vesk-velin-incident-progress-v1';

/** A copy to change and write back. What cannot be read is an empty store, which the next write replaces. */
export function readStore(): VelinProgressStore {
  return copyJson(peekStore());
}

/** The store itself, which nobody may change. Every end check of a battle asks, so it is parsed once for each text. */
export function peekStore(): Readonly<Omit<VelinProgressStore, 'cards'>> & {
  readonly cards: Readonly<Record<string, Readonly<VelinCardRecord>>>;
} {
  const text = nightPorts.store.read(STORAGE_KEY);
  if (parsed?.text !== text) {
    const written = parseJson(text);
    parsed = { text, store: readProgressStore(written) };
    if (text && hasLostProgress(written, parsed.store)) nightPorts.page.tellOfLostProgress();
  }
  return parsed.store;
}

/**
 * What is written is also kept for the next read, so nobody may change it afterwards. Throws where storage refuses:
 * the step cannot go on as if it were saved. See `nightStep`.
 */
export function writeStore({ cards }: Pick<VelinProgressStore, 'cards'>): void {
  const store = { schema: STORAGE_SCHEMA, cards, updatedAt: nowIso() };
  const text = JSON.stringify(store);
  if (!nightPorts.store.write(STORAGE_KEY, text)) throw new ProgressNotSaved(STORAGE_REFUSES);
  const kept = Object.entries(cards).map(([cardKey, record]) => [cardKey, asReloaded(record)] as const);
  parsed = { text, store: { ...store, cards: Object.fromEntries(kept) } };
}

const STORAGE_REFUSES = '进度未能保存：浏览器存储已满或不可用。此前保存的进度仍在，请腾出存储空间后重试。';

/** Says why. */
export class ProgressNotSaved extends Error {}

/** Around whatever a tap or a battle's end sets off. A refused save ends it there, and the player is told. */
export async function nightStep<Result>(step: () => Result | Promise<Result>): Promise<Result | undefined> {
  try {
    return await step();
  } catch (error) {
    reportUnsavedProgress(error);
    return undefined;
  }
}

/** Any other error is thrown on. */
export function reportUnsavedProgress(error: unknown): void {
  if (!(error instanceof ProgressNotSaved)) throw error;
  showStatus(error.message, true);
}

let parsed: { text: string | null; store: VelinProgressStore } | undefined;

/** A run that has changed comes in through the door, so the night goes on with just what a reload would find. */
function asReloaded(record: VelinCardRecord): VelinCardRecord {
  const { cardKey, activeRun } = record;
  if (!activeRun || activeRun === parsed?.store.cards[cardKey]?.activeRun) return record;
  return { ...record, activeRun: readActiveRun(copyJson(activeRun), cardKey) };
}

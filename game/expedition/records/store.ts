// The progress of every login card on this device, as one text in storage.
import { copyJson, parseJson } from '../../base/json.ts';
import { nowIso, showStatus } from '../night.ts';
import { nightPorts } from '../ports.ts';
import type { VelinCardRecord, VelinProgressStore } from '../types.ts';
import { readActiveRun } from './read-run.ts';
import { hasLostProgress, readProgressStore, STORAGE_SCHEMA } from './read-store.ts';
import { isConfirmed } from './settled-run.ts';

export const STORAGE_KEY = 'vesk-velin-incident-progress-v1';

/** A copy to change and write back. What cannot be read is an empty store, which the next write replaces. */
export function readStore(): VelinProgressStore {
  return copyJson(peekStore());
}

/** The store itself, which nobody may change. */
export function peekStore(): Readonly<Omit<VelinProgressStore, 'cards'>> & {
  readonly cards: Readonly<Record<string, Readonly<VelinCardRecord>>>;
} {
  return parseStore().store;
}

/** At every start of the page: what earlier builds kept of settled runs leaves room for nothing else. */
export function shrinkStore(): void {
  const { text, store, isDamaged } = parseStore();
  if (text && !isDamaged && JSON.stringify(store).length < text.length) writeStore(store);
}

/**
 * What is written is also kept for the next read, so nobody may change it afterwards. Where storage is full, the runs
 * that the board knows give way to the one under way. Throws where it still refuses: the step cannot go on as if it
 * were saved. See `nightStep`.
 */
export function writeStore({ cards }: Pick<VelinProgressStore, 'cards'>): void {
  if (!write(cards) && !write(mapCards(cards, withoutConfirmedRuns)))
    throw new ProgressNotSaved(STORAGE_REFUSES);
}

function write(cards: Cards): boolean {
  const store = { schema: STORAGE_SCHEMA, cards, updatedAt: nowIso() };
  const text = JSON.stringify(store);
  if (!nightPorts.store.write(STORAGE_KEY, text)) return false;
  parsed = { text, store: { ...store, cards: mapCards(cards, asReloaded) }, isDamaged: false };
  return true;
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

/** `text` is null where nothing is stored, and damaged is what holds more than could be read. */
let parsed: { text: string | null; store: VelinProgressStore; isDamaged: boolean } | undefined;

/** Every end check of a battle asks, so each text is parsed once. */
function parseStore(): NonNullable<typeof parsed> {
  const text = nightPorts.store.read(STORAGE_KEY);
  if (parsed?.text === text) return parsed;
  const written = parseJson(text);
  const store = readProgressStore(written);
  parsed = { text, store, isDamaged: Boolean(text) && hasLostProgress(written, store) };
  if (parsed.isDamaged) nightPorts.page.tellOfLostProgress();
  return parsed;
}

type Cards = VelinProgressStore['cards'];

function mapCards(cards: Cards, change: (record: VelinCardRecord) => VelinCardRecord): Cards {
  return Object.fromEntries(Object.entries(cards).map(([cardKey, record]) => [cardKey, change(record)]));
}

/** All but the newest, which the login card tells of. */
function withoutConfirmedRuns(record: VelinCardRecord): VelinCardRecord {
  return { ...record, runs: record.runs.filter((run, at) => at === 0 || !isConfirmed(run)) };
}

/** A run that has changed comes in through the door, so the night goes on with just what a reload would find. */
function asReloaded(record: VelinCardRecord): VelinCardRecord {
  const { cardKey, activeRun } = record;
  if (!activeRun || activeRun === parsed?.store.cards[cardKey]?.activeRun) return record;
  return { ...record, activeRun: readActiveRun(copyJson(activeRun), cardKey) };
}

// The counters of a battle, kept in one record inside it. Names and bounds always come from the definitions, so
// that neither a card nor a peer can raise a limit.
import { copyJson, isGiven, isRecord, ownEntry, recordOf, withFields } from '../../base/json.ts';
import { clamp, finiteOr, readNumber, toNumber } from '../../base/numbers.ts';
import { authoredText } from '../authored.ts';
import type { CounterEntry, CounterState, DuelBattle, DuelSide } from '../types.ts';
import {
  forgetCustomCounters,
  type LocatedCounter,
  locateCounter,
  normalizeKey,
  TECHNIQUE_STARTS,
} from './definitions.ts';
import { type Fighters, sideOwnsCounterDefinition } from './owners.ts';

export const COUNTER_SCHEMA = 'vesk-duel-counter-state-v1';
export const COUNTER_VERSION = 4;

/** What counters need of a battle. */
export type CounterBattle = Fighters &
  Partial<Pick<DuelBattle, 'round' | 'counterState' | 'cardCounters'>> & {
    resourceState?: { round?: number } | null;
  };

export interface CounterOptions {
  /** Of a new entry, and of a round-scoped one in each new round. */
  initial?: number | undefined;
  roundScoped?: boolean;
  source?: string | undefined;
  /** Rounds to wait before the value counts, and how many rounds it counts; either one opens a new window. */
  activationDelayRounds?: number | undefined;
  durationRounds?: number | undefined;
}

/** Handed to a side that may not own the counter; it is kept nowhere. */
export interface TransientCounterEntry extends CounterEntry {
  rejected: true;
  transient: true;
  rejectionReason: 'counter-owner-mismatch';
}

export interface CounterChange {
  ok: boolean;
  rejected: boolean;
  before: number;
  after: number;
  delta: number;
  entry: CounterEntry;
}

export interface CounterConsumption {
  ok: boolean;
  before: number;
  after: number;
  consumed: number;
  requested: number;
  entry: CounterEntry;
}

const LAST_ROUND = 10_000;
const SOURCE_LENGTH = 120;
/** More than all techniques together; a peer's snapshot ends here. */
const COUNTERS_PER_SIDE = 400;

/** The battle's own clock. The copy in the resources may run ahead and only serves a battle without one. */
export function currentRound(battle: CounterBattle): number {
  return roundNumber(battle.round ?? battle.resourceState?.round);
}

export function ensureCounterRoot(battle: CounterBattle): CounterState {
  if (!isRecord(battle)) throw new Error('counter pipeline requires a battle object');
  const root = battle.counterState;
  if (root?.schema === COUNTER_SCHEMA && root.version === COUNTER_VERSION && isRecord(root.sides))
    return root;
  battle.counterState = cleanRoot(root, battle);
  return battle.counterState;
}

/** The live entry, created when it is missing. */
export function ensureCounter(
  battle: CounterBattle,
  side: DuelSide,
  namespace: string,
  counterId: string,
  options: CounterOptions = {},
): CounterEntry | TransientCounterEntry {
  const counter = locateCounter(namespace, counterId, battle, side);
  const { definition } = counter;
  const { initial } = options;
  if (!sideOwnsCounterDefinition(battle, side, definition))
    return withFields(cleanEntry(undefined, counter, currentRound(battle), initial), {
      rejected: true,
      transient: true,
      rejectionReason: 'counter-owner-mismatch',
    });

  const family = openNamespace(ensureCounterRoot(battle), side, counter.namespace);
  const round = currentRound(battle);
  const entry = cleanEntry(ownEntry(family, counter.counterId), counter, round, initial);
  family[counter.counterId] = entry;
  if ((options.roundScoped === true || definition.roundScoped) && entry.round !== round) {
    entry.value = initialValue(counter, initial);
    entry.round = round;
  }
  if (isGiven(options.source)) entry.source = cutSource(options.source);
  return entry;
}

/** The value as it counts this round: 0 before and after its window. */
export function readCounter(
  battle: CounterBattle,
  side: DuelSide,
  namespace: string,
  counterId: string,
  options?: CounterOptions,
): number {
  return countingValue(ensureCounter(battle, side, namespace, counterId, options), battle);
}

export function setCounter(
  battle: CounterBattle,
  side: DuelSide,
  namespace: string,
  counterId: string,
  value: number,
  options: CounterOptions = {},
): CounterChange {
  const entry = ensureCounter(battle, side, namespace, counterId, options);
  const before = entry.value;
  entry.value = clamp(finiteOr(value, before), entry.min, entry.max);
  entry.updatedRound = currentRound(battle);
  const { activationDelayRounds, durationRounds } = options;
  if (isGiven(activationDelayRounds) || isGiven(durationRounds))
    openWindow(entry, Math.max(0, activationDelayRounds ?? 0), durationRounds ?? 0);
  const rejected = 'rejected' in entry;
  return { ok: !rejected, rejected, before, after: entry.value, delta: entry.value - before, entry };
}

export function adjustCounter(
  battle: CounterBattle,
  side: DuelSide,
  namespace: string,
  counterId: string,
  delta: number,
  options: CounterOptions = {},
): CounterChange {
  const { value } = ensureCounter(battle, side, namespace, counterId, options);
  const wanted = value + finiteOr(delta, 0);
  return setCounter(battle, side, namespace, counterId, wanted, options);
}

/** Takes the whole amount or nothing, unless all or a part is asked for. */
export function consumeCounter(
  battle: CounterBattle,
  side: DuelSide,
  namespace: string,
  counterId: string,
  amount: number | 'all',
  options: CounterOptions & { consumeAll?: boolean; allowPartial?: boolean } = {},
): CounterConsumption {
  const entry = ensureCounter(battle, side, namespace, counterId, options);
  const before = countingValue(entry, battle);
  const requested = amount === 'all' || options.consumeAll ? before : Math.max(0, finiteOr(amount, 0));
  if (requested > before && options.allowPartial !== true)
    return { ok: false, before, after: before, consumed: 0, requested, entry };
  const consumed = Math.min(before, requested);
  const change = setCounter(battle, side, namespace, counterId, before - consumed, options);
  // Whoever may not own the counter has nothing to pay with.
  if (change.rejected && consumed > 0)
    return { ok: false, before, after: before, consumed: 0, requested, entry: change.entry };
  return { ok: true, before, after: change.after, consumed, requested, entry: change.entry };
}

/** Whether the side has such a namespace at all. */
export function removeCounter(
  battle: CounterBattle,
  side: DuelSide,
  namespace: string,
  counterId: string,
): boolean {
  const counter = locateCounter(namespace, counterId, battle, side);
  const counters = ensureCounterRoot(battle).sides[side];
  const family = counters && ownEntry(counters, counter.namespace);
  if (!isRecord(family)) return false;
  delete family[counter.counterId];
  return true;
}

/** Also forgets what cards added to the namespace, for every battle of the page. */
export function resetCounterNamespace(battle: CounterBattle, side: DuelSide, namespace: string): boolean {
  const counters = ensureCounterRoot(battle).sides[side];
  const name = normalizeKey(namespace, 'default');
  forgetCustomCounters(name);
  if (!counters || !Object.hasOwn(counters, name)) return false;
  delete counters[name];
  return true;
}

const byAddress = new Intl.Collator('en');

export function listCounters(
  battle: CounterBattle,
  side: DuelSide,
  options: { namespace?: string; visibleOnly?: boolean } = {},
): (CounterEntry & { namespace: string })[] {
  const root = ensureCounterRoot(battle);
  const counters = cleanRoot(root, battle).sides[side] ?? {};
  root.sides[side] = counters;
  return Object.entries(counters)
    .filter(([namespace]) => !options.namespace || namespace === options.namespace)
    .flatMap(([namespace, family]) => Object.values(family).map((entry) => ({ ...entry, namespace })))
    .filter((entry) => entry.visible || !options.visibleOnly)
    .sort((left, right) =>
      byAddress.compare(`${left.namespace}:${left.id}`, `${right.namespace}:${right.id}`),
    );
}

export function snapshotCounterState(battle: CounterBattle): CounterState {
  const cleaned = cleanRoot(ensureCounterRoot(battle), battle);
  battle.counterState = cleaned;
  return copyJson(cleaned);
}

/** A snapshot of another schema is refused and the battle keeps what it has. */
export function restoreCounterState(battle: CounterBattle, snapshot: unknown): CounterState {
  if (!isRecord(snapshot) || snapshot.schema !== COUNTER_SCHEMA || !isRecord(snapshot.sides))
    throw new Error('counter snapshot schema mismatch');
  const restored = cleanRoot(snapshot, battle);
  battle.counterState = restored;
  return restored;
}

/** A well-formed state of whatever stood there: an older one, a peer's, or nothing. */
function cleanRoot(root: unknown, battle: CounterBattle): CounterState {
  const cleaned: CounterState = { schema: COUNTER_SCHEMA, version: COUNTER_VERSION, sides: {} };
  const sides = isRecord(root) && isRecord(root.sides) ? root.sides : {};
  const round = currentRound(battle);
  for (const side of ['left', 'right'] as const) {
    const counters = sides[side];
    if (!isRecord(counters)) continue;
    cleaned.sides[side] = {};
    let kept = 0;
    for (const [namespace, family] of Object.entries(counters))
      for (const [counterId, entry] of Object.entries(recordOf(family))) {
        if (!isRecord(entry) || namespace.trim() === '' || counterId.trim() === '') continue;
        kept += 1;
        if (kept > COUNTERS_PER_SIDE) break;
        const counter = locateCounter(namespace, counterId, battle, side);
        openNamespace(cleaned, side, counter.namespace)[counter.counterId] = cleanEntry(
          entry,
          counter,
          round,
        );
      }
  }
  return cleaned;
}

function openNamespace(root: CounterState, side: DuelSide, namespace: string): Record<string, CounterEntry> {
  root.sides[side] ??= {};
  const counters = root.sides[side];
  const existing = ownEntry(counters, namespace);
  if (isRecord(existing)) return existing;
  const created: Record<string, CounterEntry> = {};
  counters[namespace] = created;
  return created;
}

/** Always a new entry: what an earlier reference is told no longer counts. */
function cleanEntry(
  stored: unknown,
  counter: LocatedCounter,
  round: number,
  initial?: unknown,
): CounterEntry {
  const source = recordOf(stored);
  const { label, min, max, format, visible, roundScoped } = counter.definition;
  const value = typeof source.value === 'number' ? source.value : Number.NaN;
  return {
    id: counter.counterId,
    label,
    value: Number.isFinite(value) ? clamp(value, min, max) : initialValue(counter, initial),
    min,
    max,
    format,
    visible,
    roundScoped,
    round: isGiven(source.round) ? roundNumber(source.round) : round,
    updatedRound: isGiven(source.updatedRound) ? roundNumber(source.updatedRound) : round,
    activationRound: roundNumber(source.activationRound),
    expiresRound: roundNumber(source.expiresRound),
    source: cutSource(source.source || 'counter-pipeline'),
  };
}

function initialValue({ address, definition }: LocatedCounter, override: unknown): number {
  const { min, max } = definition;
  const initial = ownEntry(TECHNIQUE_STARTS, address) ?? definition.initial;
  const wanted = isGiven(override) ? readNumber(override) : initial;
  return Number.isFinite(wanted) ? clamp(wanted, min, max) : initial;
}

/** Between round 0 and round 1: a window that ends in round 0, where 0 itself means no end. */
const AFTER_ROUND_ZERO = 0.5;

function openWindow(entry: CounterEntry, delay: number, duration: number): void {
  entry.activationRound = roundNumber(entry.updatedRound + delay);
  const last = entry.activationRound + Math.max(1, duration) - 1;
  entry.expiresRound = duration > 0 ? roundNumber(last) || AFTER_ROUND_ZERO : 0;
}

function countingValue(entry: CounterEntry, battle: CounterBattle): number {
  const round = currentRound(battle);
  const isOver = entry.expiresRound > 0 && entry.expiresRound < round;
  return entry.activationRound > round || isOver ? 0 : entry.value;
}

const roundNumber = (value: unknown): number => clamp(toNumber(value), 0, LAST_ROUND);
const cutSource = (value: unknown): string => authoredText(value).slice(0, SOURCE_LENGTH);

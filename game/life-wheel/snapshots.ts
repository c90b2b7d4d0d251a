// The state of a life as plain data: copies that can be written as JSON, and short reports on them.
import type { JsonRecord } from '../base/json.ts';
import type { BacktrackSnapshot } from '../state/life-wheel-run.ts';
import type { State } from '../state/state.ts';
import { createHelper } from './helper-module.ts';
import { lifeWheelPorts } from './ports.ts';
import type { WheelRecord } from './result-types.ts';
import type { EndTask, WheelTask } from './types.ts';

/** Records, answers and queues nest their audits; a copy keeps this many levels of them. */
const RUN_DEPTH = 6;
/**
 * Counted like RUN_DEPTH: the result itself is level 1, and objects on level 6 come out empty.
 */
const PENDING_RESULT_DEPTH = 5;

/** A deep copy in plain data. Sets become lists, maps records, dates texts; functions are left out. */
function clonePlain(value: unknown, { maxDepth = 8 }: { maxDepth?: number } = {}): unknown {
  // Each call starts with a fresh path, so nothing is remembered between copies.
  return copyAt(value, 1, maxDepth, []);
}

/** The same for what is plain data already and stays of its type. */
function copyRunData<Value>(value: Value, maxDepth: number): Value {
  // The cast holds only for plain data: a Set inside would come back as an array while the type
  // still said Set.
  return clonePlain(value, { maxDepth }) as Value;
}

/**
 * Copies one value and calls itself for its members, one level deeper each time. With maxDepth 2,
 * { a: { b: { c: 1 } } } becomes { a: { b: {} } }: b stands on level 3 and is emptied.
 */
function copyAt(value: unknown, level: number, maxDepth: number, path: object[]): unknown {
  // Simple values pass at any depth; the limit cuts objects only.
  if (typeof value !== 'object' || value === null) return value;
  // A list that is cut stays a list, so readers can still ask for its length.
  if (level > maxDepth) return Array.isArray(value) ? [] : {};
  // path holds only the objects around this one, so the mark means a true cycle. An object that
  // merely appears twice is copied twice.
  if (path.includes(value)) return '[Circular]';
  // Must come before the general branch: a date has no keys of its own and would end as an empty
  // record.
  if (value instanceof Date) return value.toISOString();
  path.push(value);
  const copy = (member: unknown): unknown => copyAt(member, level + 1, maxDepth, path);
  let result: unknown;
  if (Array.isArray(value)) result = value.map(copy);
  else if (value instanceof Set) result = [...value].map(copy);
  else {
    // Map keys turn into strings, so 1 and '1' would fall together and the later entry would win.
    const source = (value instanceof Map ? Object.fromEntries(value) : value) as JsonRecord;
    const record: JsonRecord = {};
    for (const key of Object.keys(source))
      if (typeof source[key] !== 'function') record[key] = copy(source[key]);
    result = record;
  }
  // Without this, a second mention of the same object beside the first would be taken for a cycle.
  path.pop();
  return result;
}

/** The flags as they are saved: the skipped periods are a list. */
export function serializeFlags(flags: object | null | undefined): Record<string, unknown> {
  // The copy turns the Set of skipped periods into a list; restoreFlags makes it a Set again.
  const serialized = clonePlain(flags ?? {}) as Record<string, unknown>;
  // Fills in only a missing list, so even null flags yield { skipPeriods: [] }.
  serialized.skipPeriods ??= [];
  return serialized;
}

function summarizeFlags(flags?: object | null) {
  const serialized = serializeFlags(flags);
  // Empty lists and records count as truthy; 0, false and empty texts do not. Null flags therefore
  // report one key and one truthy key, skipPeriods, with a skipPeriodCount of 0.
  const truthyKeys = Object.keys(serialized).filter((key) => serialized[key]);
  return {
    keyCount: Object.keys(serialized).length,
    truthyKeyCount: truthyKeys.length,
    truthyKeys,
    skipPeriodCount: Array.isArray(serialized.skipPeriods) ? serialized.skipPeriods.length : 0,
    dead: Boolean(serialized.dead),
    finalSequenceStarted: Boolean(serialized.finalSequenceStarted),
    enteredEasterEgg: Boolean(serialized.enteredEasterEgg),
  };
}

/** A task as it stands in the queue, or an item of the timeline. */
type TaskFields = Partial<Omit<WheelTask, 'type'>> & { contentWheelId?: number };

function getTaskMetadata(task?: (TaskFields & { type?: string }) | EndTask | null) {
  if (!task) return null;
  // The wider type lets an end task, which has no nodeId or wheel, be read by the same lines; its
  // absent fields become empty texts, null or 0.
  const fields: TaskFields = task;
  return {
    type: task.type ?? '',
    nodeId: fields.nodeId ?? '',
    wheelId: fields.wheelId ?? fields.contentWheelId ?? null,
    title: fields.title ?? '',
    stage: fields.stage ?? '',
    condition: fields.condition ?? '',
    why: fields.why ?? '',
    countFrom: fields.countFrom ?? '',
    noRepeatScope: fields.noRepeatScope ?? '',
    timelinePeriod: fields.timelinePeriod ?? '',
    optionCount: fields.options?.length ?? 0,
    expand: fields.expand ?? '',
    dynamicSource: fields.dynamicSource ?? '',
  };
}

/**
 * Bulky traces shrink to yes or no. createRecord stores null where there was none, which reads as
 * false. A skipped record has no selectionMode and is reported as 'random'.
 */
function getRecordMetadata(record?: Partial<WheelRecord> | null) {
  if (!record) return null;
  return {
    id: record.id ?? 0,
    nodeId: record.nodeId ?? '',
    title: record.title ?? '',
    stage: record.stage ?? '',
    result: record.result ?? '',
    type: record.type ?? '',
    skipped: Boolean(record.skipped),
    selectionMode: record.selectionMode ?? 'random',
    runType: record.runType ?? '',
    runLabel: record.runLabel ?? '',
    aiFreeEnabled: Boolean(record.aiFreeEnabled),
    hasOptionsSnapshot: Boolean(record.optionsSnapshot),
    hasOptionEffects: Boolean(record.optionEffects),
    hasAiFreeInteraction: Boolean(record.aiFreeInteraction),
    hasAiFreeInfluence: Boolean(record.aiFreeInfluence),
    hasAiFreeBridge: Boolean(record.aiFreeBridge),
  };
}

interface ListOptions {
  limit?: number;
}

/** The first entries of a list, and whether there were more. */
function firstOf<Item, Shown>(items: readonly Item[], limit: number, show: (item: Item) => Shown) {
  // show runs only on the entries kept. Of 60 items with a limit of 50, total is 60, truncated is
  // true and 50 are shown.
  return {
    total: items.length,
    limit,
    truncated: items.length > limit,
    items: items.slice(0, limit).map(show),
  };
}

function createQueueSnapshot(queue: readonly WheelTask[] = [], { limit = 50 }: ListOptions = {}) {
  return firstOf(queue, limit, getTaskMetadata);
}

interface RecordsOptions extends ListOptions {
  includeSkipped?: boolean;
  includeFullRecords?: boolean;
}

/**
 * Totals count all records, but truncated refers to the list after filtering. With 60 records, 15
 * of them skipped, includeSkipped false and limit 50, total is 60, visibleTotal 45 and truncated
 * false.
 */
function createRecordsSnapshot(records: readonly WheelRecord[] = [], options: RecordsOptions = {}) {
  const { limit = 50, includeSkipped = true, includeFullRecords = false } = options;
  const skippedTotal = records.filter((record) => record.skipped).length;
  const shown = includeSkipped ? records : records.filter((record) => !record.skipped);
  const show = (record: WheelRecord) =>
    includeFullRecords ? copyRunData(record, RUN_DEPTH) : getRecordMetadata(record);
  // The total from firstOf is not taken, since it would count only the filtered records.
  const { truncated, items } = firstOf(shown, limit, show);
  return {
    total: records.length,
    visibleTotal: records.length - skippedTotal,
    skippedTotal,
    limit,
    truncated,
    items,
  };
}

/** What the debug view needs to return to this moment. */
function createBacktrackSnapshotData(appState: Partial<State> = {}): BacktrackSnapshot {
  // Copies, so that later draws cannot alter the saved moment. The records list is level 1, a
  // record 2, its audit 3, the options 4, one option 5 and its resultTags 6: a RUN_DEPTH of 5
  // would empty those tags.
  return {
    mainIndex: appState.mainIndex ?? 0,
    taskQueue: copyRunData(appState.taskQueue ?? [], RUN_DEPTH),
    currentTask: copyRunData(appState.currentTask ?? null, RUN_DEPTH),
    records: copyRunData(appState.records ?? [], RUN_DEPTH),
    recordSeq: appState.recordSeq ?? 0,
    answers: copyRunData(appState.answers ?? {}, RUN_DEPTH),
    flags: serializeFlags(appState.flags),
  };
}

type BacktrackEntry = State['backtrackSnapshots'][number];

function createBacktrackHistorySnapshot(
  entries: readonly BacktrackEntry[] = [],
  { limit = 50, includeSnapshots = false }: ListOptions & { includeSnapshots?: boolean } = {},
) {
  // Full snapshots are copied only on request; otherwise the counts stand in for them. An entry
  // without a snapshot gets a null summary.
  return firstOf(entries, limit, ({ recordId, snapshot }) => ({
    recordId: Number(recordId),
    ...(includeSnapshots ? { snapshot: copyRunData(snapshot, RUN_DEPTH) } : {}),
    snapshotSummary: snapshot
      ? {
          mainIndex: snapshot.mainIndex,
          queueLength: snapshot.taskQueue.length,
          recordCount: snapshot.records.length,
          recordSeq: snapshot.recordSeq,
          answerCount: Object.keys(snapshot.answers).length,
        }
      : null,
  }));
}

interface HistoryOptions extends RecordsOptions {
  recordLimit?: number;
  backtrackLimit?: number;
  includeBacktrackSnapshots?: boolean;
  capturedAt?: string;
}

function createStateHistorySnapshot(appState: Partial<State> = {}, options: HistoryOptions = {}) {
  // Both special limits fall back to the common one: limit 20 with recordLimit 5 shows 5 records
  // and 20 backtrack entries.
  const { limit = 50, recordLimit = limit, backtrackLimit = limit } = options;
  // VeskLifeWheelState is defined at the end of the module, so this may run only once the module
  // has loaded. In the records options, limit must follow the spread, or the common limit would
  // override recordLimit.
  return {
    schema: 'vesk-life-wheel-history-snapshot',
    version: 1,
    metadata: VeskLifeWheelState.getMetadata(),
    capturedAt: options.capturedAt ?? currentTimeText(),
    summary: summarizeLifeWheelState(appState),
    records: createRecordsSnapshot(appState.records, { ...options, limit: recordLimit }),
    backtrackHistory: createBacktrackHistorySnapshot(appState.backtrackSnapshots, {
      limit: backtrackLimit,
      includeSnapshots: options.includeBacktrackSnapshots ?? false,
    }),
  };
}

/**
 * Accepts a partial state and counts what is absent as 0 or false. hasCurrentTask stays true after
 * a life has ended, because endLife puts a closing task there; currentTaskType tells the two
 * apart.
 */
function summarizeLifeWheelState(appState: Partial<State> = {}) {
  const records = appState.records ?? [];
  const skippedRecordCount = records.filter((record) => record.skipped).length;
  return {
    hasWheels: Boolean(appState.wheels),
    hasFlow: Boolean(appState.flow),
    hasCurrentTask: Boolean(appState.currentTask),
    currentTaskType: appState.currentTask?.type ?? '',
    mainIndex: appState.mainIndex ?? 0,
    queueLength: appState.taskQueue?.length ?? 0,
    recordCount: records.length,
    visibleRecordCount: records.length - skippedRecordCount,
    skippedRecordCount,
    answerCount: Object.keys(appState.answers ?? {}).length,
    isSpinning: Boolean(appState.isSpinning),
    aiFreeEnabled: Boolean(appState.aiFreeEnabled),
    debugMode: Boolean(appState.debugMode),
    flags: summarizeFlags(appState.flags),
  };
}

interface StateSnapshotOptions extends RecordsOptions {
  queueLimit?: number;
  includeRecords?: boolean;
  includeAnswers?: boolean;
  includeFlags?: boolean;
  capturedAt?: string;
}

function createLifeWheelStateSnapshot(appState: Partial<State> = {}, options: StateSnapshotOptions = {}) {
  // Records are left out unless asked for, though the summary still counts them. When included
  // they follow options.limit, while the queue has its own queueLimit.
  const { queueLimit = 50, includeRecords = false, includeAnswers = true, includeFlags = true } = options;
  return {
    schema: 'vesk-life-wheel-state-snapshot',
    version: 1,
    metadata: VeskLifeWheelState.getMetadata(),
    capturedAt: options.capturedAt ?? currentTimeText(),
    summary: summarizeLifeWheelState(appState),
    mainIndex: appState.mainIndex ?? 0,
    currentTask: getTaskMetadata(appState.currentTask),
    pendingResult: copyRunData(appState.pendingResult ?? null, PENDING_RESULT_DEPTH),
    taskQueue: createQueueSnapshot(appState.taskQueue, { limit: queueLimit }),
    recordSeq: appState.recordSeq ?? 0,
    ...(includeRecords ? { records: createRecordsSnapshot(appState.records, options) } : {}),
    ...(includeAnswers ? { answers: copyRunData(appState.answers ?? {}, RUN_DEPTH) } : {}),
    ...(includeFlags ? { flags: serializeFlags(appState.flags) } : {}),
    backtrackSnapshotCount: appState.backtrackSnapshots?.length ?? 0,
  };
}

function currentTimeText(): string {
  // Takes the time from the ports, as restart does, so both follow the same clock. A capturedAt
  // given in the options replaces it.
  return new Date(lifeWheelPorts.now()).toISOString();
}

/**
 * The way in for callers: apart from serializeFlags, these functions are not exported by
 * themselves, so a new one must be listed here to be reached.
 */
export const VeskLifeWheelState = createHelper(
  {
    namespace: 'VeskLifeWheelState',
    version: '0.1.0-snapshot-candidate',
    layer: 'life-wheel-state',
    behavior: 'snapshot-metadata-only',
  },
  {
    clonePlain,
    serializeFlags,
    summarizeFlags,
    getTaskMetadata,
    getRecordMetadata,
    createQueueSnapshot,
    createRecordsSnapshot,
    createBacktrackSnapshotData,
    createBacktrackHistorySnapshot,
    createStateHistorySnapshot,
    summarizeLifeWheelState,
    createLifeWheelStateSnapshot,
  },
);

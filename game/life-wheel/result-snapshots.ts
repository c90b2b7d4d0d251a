// Results and records as plain reports, for logs, exports and the debug view.
import { parseJson } from '../base/json.ts';
import { createHelper } from './helper-module.ts';
import { lifeWheelPorts } from './ports.ts';
import type { WheelDrawResult, WheelOptionsSnapshot, WheelRecord } from './result-types.ts';
import type { WheelTask } from './types.ts';

/**
 * Turns draw results and life records into new plain objects with every gap filled by a default,
 * so that readers need no null checks. Two summarizers condense a single result or record, and the
 * log, summary and export reports run their records through the same one. Nested data is copied
 * through JSON, which keeps a report apart from the running life. The reports differ mainly in how
 * they treat skipped records and which end of the list a limit keeps.
 */
type MaybeResult = Partial<WheelDrawResult> | null | undefined;
/** Some callers write `reason` for `why`. */
type MaybeRecord = (Partial<WheelRecord> & { reason?: string }) | null | undefined;

/** A copy through JSON; null for what JSON cannot hold. */
function copyOrNull<Value>(value: Value | null | undefined): Value | null {
  // Both kinds of nothing become null, which lets callers add `?? []` where a report needs a list.
  if (value === undefined || value === null) return null;
  if (typeof value !== 'object') return value;
  try {
    return parseJson(JSON.stringify(value)) as Value;
  } catch {
    // JSON.stringify throws on cycles and on BigInt; the report then loses this one field instead
    // of failing as a whole.
    return null;
  }
}

/**
 * A multiple draw answers with the indexes of its results, even when that list is empty, and any
 * other result with its own index. Whatever is not an integer is dropped, so results at 3,
 * undefined and 5 give [3, 5], and a missing result gives [].
 */
function getPendingResultIndexes(result?: MaybeResult): number[] {
  const indexes = result?.results ? result.results.map((option) => option.index) : [result?.index];
  return indexes.filter((index): index is number => Number.isInteger(index));
}

/** How many options of a draw could come up. */
export function countSelectableOptions(
  snapshot?: { options?: readonly { selectable?: boolean }[] } | null,
): number {
  // Only an explicit `false` rules an option out; one without the field counts as selectable.
  return (snapshot?.options ?? []).filter((option) => option.selectable !== false).length;
}

/**
 * `count` prefers the number the result states, then the length of its results, then the indexes
 * found. Three results of which one lacks an index, with no stated count, give a `count` of 3 but
 * an `indexCount` of 2.
 */
function summarizeResult(result?: MaybeResult) {
  const indexes = getPendingResultIndexes(result);
  return {
    text: result?.text ?? '',
    indexes,
    indexCount: indexes.length,
    count: result?.count ?? result?.results?.length ?? indexes.length,
    requestedCount: result?.requestedCount ?? null,
    selectionMode: result?.selectionMode ?? 'random',
    hasMultipleResults: Array.isArray(result?.results),
    hasAiFreeInteraction: Boolean(result?.aiFreeInteraction),
    hasAiFreeInfluence: Boolean(result?.aiFreeInfluence),
    hasAiFreeBridge: Boolean(result?.aiFreeBridge),
  };
}

/**
 * Large parts such as the influence or the bridge shrink to yes or no. An absent selection mode
 * stays '' here, as it does for records from `recordSkip`, while the debug summary reports
 * 'random' for them.
 */
function summarizeRecord(record?: MaybeRecord) {
  const snapshot: Partial<WheelOptionsSnapshot> = record?.optionsSnapshot ?? {};
  return {
    id: record?.id ?? 0,
    nodeId: record?.nodeId ?? '',
    title: record?.title ?? '',
    stage: record?.stage ?? '',
    result: record?.result ?? '',
    skipped: Boolean(record?.skipped),
    type: record?.type ?? '',
    runType: record?.runType ?? '',
    runLabel: record?.runLabel ?? '',
    selectionMode: record?.selectionMode ?? '',
    aiFreeEnabled: Boolean(record?.aiFreeEnabled),
    hasAiFreeInteraction: Boolean(record?.aiFreeInteraction),
    hasAiFreeInfluence: Boolean(record?.aiFreeInfluence),
    hasAiFreeAssistTrace: Boolean(record?.aiFreeAssistTrace),
    hasAiFreeBridge: Boolean(record?.aiFreeBridge),
    optionCount: snapshot.options?.length ?? 0,
    selectableOptionCount: countSelectableOptions(snapshot),
    selectedIndexes: copyOrNull(snapshot.selectedIndexes) ?? [],
    resultTags: copyOrNull(record?.optionEffects?.resultTags) ?? [],
  };
}

/**
 * `selectedResults` keeps one entry per drawn option and writes null for an index that is no
 * integer, whereas `selectedIndexes` leaves such an option out; the two lists need not line up.
 * For a single draw `selectedResults` is empty, and the answer stands in `selectedText`.
 */
function createResultSnapshot(result?: MaybeResult, task?: Partial<WheelTask> | null) {
  return {
    schema: 'vesk-life-wheel-result-snapshot',
    version: 1,
    result: summarizeResult(result),
    task: task
      ? {
          type: task.type ?? '',
          nodeId: task.nodeId ?? '',
          title: task.title ?? '',
          stage: task.stage ?? '',
          wheelId: task.wheelId ?? null,
          condition: task.condition ?? '',
          countFrom: task.countFrom ?? '',
        }
      : null,
    selectedText: result?.text ?? '',
    selectedIndexes: getPendingResultIndexes(result),
    selectedResults: (result?.results ?? []).map((option) => ({
      index: Number.isInteger(option.index) ? option.index : null,
      text: option.text ?? '',
      weight: option.weight ?? 0,
      selectionMode: option.selectionMode ?? result?.selectionMode ?? 'random',
    })),
    aiFreeInteraction: copyOrNull(result?.aiFreeInteraction),
    aiFreeInfluence: copyOrNull(result?.aiFreeInfluence),
    aiFreeAssistTrace: copyOrNull(result?.aiFreeAssistTrace),
    aiFreeBridge: copyOrNull(result?.aiFreeBridge),
  };
}

type Records = readonly MaybeRecord[];
const isSkipped = (record: MaybeRecord): boolean => Boolean(record?.skipped);
/**
 * The exact opposite of `isSkipped`, so the two groups always add up to the total. A null entry
 * counts as a result.
 */
const isResult = (record: MaybeRecord): boolean => !record?.skipped;

function createResultLogSnapshot(
  records: Records = [],
  options: { includeSkipped?: boolean; limit?: number; capturedAt?: string } = {},
) {
  // The limit applies after skipped records are filtered out, and it keeps the earliest ones. Ten
  // records with three skipped and a limit of 5 leave 7 visible, 5 listed and `truncated` true.
  // Zero or less means no limit.
  const { includeSkipped = false, limit = records.length } = options;
  const visible = includeSkipped ? records : records.filter(isResult);
  return {
    schema: 'vesk-life-wheel-result-log-snapshot',
    version: 1,
    metadata: VeskLifeWheelResult.getMetadata(),
    capturedAt: options.capturedAt ?? new Date(lifeWheelPorts.now()).toISOString(),
    totalRecordCount: records.length,
    visibleRecordCount: visible.length,
    skippedRecordCount: records.filter(isSkipped).length,
    includeSkipped,
    limit,
    truncated: limit > 0 && visible.length > limit,
    records: (limit > 0 ? visible.slice(0, limit) : visible).map(summarizeRecord),
  };
}

function createResultSummary(records: Records = [], options: { includeSkipped?: boolean } = {}) {
  // This option changes only `visibleRecordCount`. The other counts and `lastRecord` come out the
  // same either way, so ten records with three skipped always give 7 results.
  const { includeSkipped = false } = options;
  const results = records.filter(isResult);
  // Any truthy answer counts, so a test may simply return the field it looks for.
  const count = (holds: (record: MaybeRecord) => unknown): number => results.filter(holds).length;
  return {
    schema: 'vesk-life-wheel-result-summary',
    version: 1,
    totalRecordCount: records.length,
    visibleRecordCount: includeSkipped ? records.length : results.length,
    resultRecordCount: results.length,
    skippedRecordCount: records.length - results.length,
    aiFreeRecordCount: count((record) => record?.selectionMode === 'aiFree'),
    aiFreeInteractionCount: count((record) => record?.aiFreeInteraction),
    aiFreeBridgeCount: count((record) => record?.aiFreeBridge),
    halfCustomRecordCount: count((record) => record?.selectionMode === 'halfCustom'),
    includeSkipped,
    lastRecord: results.length > 0 ? summarizeRecord(results.at(-1)) : null,
  };
}

/** The public form knows nothing of what was passed over. */
function createResultExportSummary(records: Records = [], { debugMode = false } = {}) {
  // In public form the skipped ones are gone before the lists are split, so `skippedRecordCount`
  // is 0, while `totalRecordCount` still counts every record given.
  const visible = debugMode ? records : records.filter(isResult);
  const results = visible.filter(isResult);
  const skipped = visible.filter(isSkipped);
  return {
    schema: 'vesk-life-wheel-result-export-summary',
    version: 1,
    exportMode: debugMode ? 'debug' : 'public',
    debugMode,
    totalRecordCount: records.length,
    visibleRecordCount: visible.length,
    resultRecordCount: results.length,
    skippedRecordCount: skipped.length,
    records: visible.map(summarizeRecord),
    resultRecords: results.map(summarizeRecord),
    skippedRecords: skipped.map(summarizeRecord),
  };
}

/** Why each step of the life came about; with a limit, of the latest ones. */
function createResultDebugSummary(records: Records = [], { limit = 0 } = {}) {
  // Takes from the end, unlike the log: ten records with a limit of 3 give the last three, still
  // in order. The test for a positive limit matters, as `slice(-limit)` with -2 would cut off the
  // first two.
  const included = limit > 0 ? records.slice(-limit) : records;
  return {
    schema: 'vesk-life-wheel-result-debug-summary',
    version: 1,
    totalRecordCount: records.length,
    includedRecordCount: included.length,
    truncated: included.length < records.length,
    logicChain: included.map((record) => {
      // May be undefined, as for the record that `runAllDebug` writes when it gives up; the fields
      // read from it then fall back to '' or [].
      const snapshot = record?.optionsSnapshot;
      return {
        id: record?.id ?? null,
        nodeId: record?.nodeId ?? '',
        title: record?.title ?? '',
        stage: record?.stage ?? '',
        result: record?.result ?? '',
        selectionMode: record?.selectionMode ?? 'random',
        skipped: isSkipped(record),
        reason: record?.why || record?.reason || '',
        condition: snapshot?.condition ?? '',
        selectedText: snapshot?.selectedText ?? '',
        selectedIndexes: copyOrNull(snapshot?.selectedIndexes) ?? [],
        aiFreeAssistTrace: copyOrNull(record?.aiFreeAssistTrace),
        aiFreeBridge: copyOrNull(record?.aiFreeBridge),
        optionEffects: copyOrNull(record?.optionEffects),
        options: copyOrNull(snapshot?.options) ?? [],
      };
    }),
  };
}

function validateResultRecord(record?: MaybeRecord) {
  // Asks whether the fields exist, not what they hold: an empty title passes. A null record is
  // treated as {} and misses all three.
  const missing = ['id', 'title', 'result'].filter((field) => !Object.hasOwn(record ?? {}, field));
  return {
    ok: missing.length === 0,
    missing,
    hasOptionsSnapshot: Boolean(record?.optionsSnapshot),
    skipped: isSkipped(record),
  };
}

/**
 * `createResultLogSnapshot` reads its metadata from this constant. That works because it does so
 * only when called, after the module has loaded.
 */
export const VeskLifeWheelResult = createHelper(
  {
    namespace: 'VeskLifeWheelResult',
    version: '0.1.0-result-snapshot-candidate',
    layer: 'life-wheel-result',
    behavior: 'result-snapshot-metadata-only',
  },
  {
    getPendingResultIndexes,
    countSelectableOptions,
    summarizeResult,
    summarizeRecord,
    createResultSnapshot,
    createResultLogSnapshot,
    createResultSummary,
    createResultExportSummary,
    createResultDebugSummary,
    validateResultRecord,
  },
);

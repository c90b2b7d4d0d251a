// The debug log: the newest entries, in memory only.
import { isRecord } from '../../../game/base/json.ts';
import { createSubmodule, type Submodule } from '../../../game/registry/buckets.ts';

/**
 * Levels of a detail that are kept, counting the detail itself as the first.
 */
const DETAIL_DEPTH = 4;
const MAX_LIST_ITEMS = 24;

export interface DebugLogEntry {
  /** The number of entries held before this one, plus one; a full log gives every entry the same. */
  id: number;
  channel: string;
  message: string;
  detail: unknown;
  level: string;
  createdAt: string;
}

export interface DebugLogSnapshot {
  schema: 'vesk-debug-log-snapshot';
  version: 1;
  enabled: boolean;
  maxEntries: number;
  entries: DebugLogEntry[];
  createdAt: string;
}

/**
 * Written out by hand because several operations return `debugLog`, whose type would otherwise
 * depend on itself.
 */
interface LogOperations {
  initialize(options?: { enabled?: unknown; maxEntries?: unknown; clear?: unknown }): DebugLogSnapshot;
  setEnabled(value: unknown): Submodule<LogOperations>;
  isEnabled(): boolean;
  addEntry(
    channel?: unknown,
    message?: unknown,
    detail?: unknown,
    options?: { force?: boolean; depth?: number; level?: string; createdAt?: string },
  ): DebugLogEntry | null;
  getEntries(options?: { channel?: string; limit?: number }): DebugLogEntry[];
  clear(): Submodule<LogOperations>;
  createSnapshot(): DebugLogSnapshot;
}

let enabled = false;
let maxEntries = 200;
let entries: DebugLogEntry[] = [];

const operations = {
  initialize(options = {}) {
    enabled = options.enabled === true;
    // Missing, zero or unreadable limits keep the previous one, and negative limits become 1. So
    // `-5` gives 1, while `'abc'` leaves 200 in place.
    const cap = Number(options.maxEntries);
    if (cap) maxEntries = Math.max(1, cap);
    // Initializing empties the log unless `clear` is exactly false. Kept entries may then exceed a
    // lowered limit until the next `addEntry` trims them.
    if (options.clear !== false) entries = [];
    return createSnapshot();
  },
  setEnabled(value) {
    enabled = value === true;
    return debugLog;
  },
  isEnabled: () => enabled,
  addEntry(channel, message, detail, options = {}) {
    // While the log is off, nothing is stored and the caller gets null; `force` stores the entry
    // anyway without switching the log on.
    if (!enabled && options.force !== true) return null;
    const entry: DebugLogEntry = {
      id: entries.length + 1,
      channel: String(channel || 'debug'),
      message: String(message ?? ''),
      detail: reduceToData(detail ?? null, options.depth ?? DETAIL_DEPTH),
      level: options.level || 'info',
      createdAt: options.createdAt || new Date().toISOString(),
    };
    // Trims from the front: with a limit of 200, the 201st entry pushes out the oldest.
    entries = [...entries, entry].slice(-maxEntries);
    return { ...entry };
  },
  getEntries,
  clear() {
    entries = [];
    return debugLog;
  },
  createSnapshot,
} satisfies LogOperations;

export const debugLog: Submodule<LogOperations> = createSubmodule(
  'VeskDebugLog',
  { layer: 'debug-log', behavior: 'inert-memory-log', consoleBehavior: 'none', defaultEnabled: false },
  operations,
);

function getEntries({ channel, limit = 0 }: { channel?: string; limit?: number } = {}): DebugLogEntry[] {
  // The channel is chosen before the limit applies, so a limit of 2 means the newest two of that
  // channel, oldest first. A limit of 0 or less returns all of them.
  const chosen = channel ? entries.filter((entry) => entry.channel === channel) : entries;
  // Details are reduced again to the standard depth, so an entry added with a `depth` of 6 still
  // comes out with 4 levels. The fresh copies keep readers from changing nested lists and records
  // in the log.
  return chosen
    .slice(limit > 0 ? -limit : 0)
    .map((entry) => ({ ...entry, detail: reduceToData(entry.detail, DETAIL_DEPTH) }));
}

function createSnapshot(): DebugLogSnapshot {
  return {
    schema: 'vesk-debug-log-snapshot',
    version: 1,
    enabled,
    maxEntries,
    entries: getEntries(),
    createdAt: new Date().toISOString(),
  };
}

/** A copy without functions, with short lists, and with nothing below the given depth. */
function reduceToData(value: unknown, depth: number): unknown {
  // Whatever sits at depth 0 becomes null, plain values included: from depth 4,
  // `{a:{b:{c:{d:1}}}}` ends as `{a:{b:{c:{d:null}}}}`. This also ends the recursion for values
  // that contain themselves.
  if (depth <= 0) return null;
  if (Array.isArray(value))
    return value.slice(0, MAX_LIST_ITEMS).map((item) => reduceToData(item, depth - 1));
  // Numbers, texts and everything else that is neither a list nor a record pass through unchanged.
  if (!isRecord(value)) return value;
  const fields = Object.entries(value).filter(([, field]) => typeof field !== 'function');
  return Object.fromEntries(fields.map(([key, field]) => [key, reduceToData(field, depth - 1)]));
}

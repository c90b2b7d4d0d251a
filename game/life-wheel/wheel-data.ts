// The wheels as data: finding a wheel by its number or its code, its options by place or by text, and the
// reports on the whole collection. Nothing here draws or changes anything.
import { isRecord, recordOf } from '../base/json.ts';
import { toSafeText } from '../base/text.ts';
import { state } from '../state/state.ts';
import { createHelper } from './helper-module.ts';
import type { WheelDefinition, WheelOption, WheelTask } from './types.ts';

/** The wheel of the loaded data, by its number or its code. */
export function getWheel(wheelId: unknown): WheelDefinition | null {
  // The state goes in as the source, so its ready `wheelMap` serves if it is a Map; otherwise a
  // map is built from its list for this one call.
  return findWheel(state, wheelId);
}

/** The wheel that the task draws from: made of its own options, or the one that it names. */
export function getTaskWheel(task: WheelTask | null | undefined): WheelDefinition | null {
  return findTaskWheel(state, task);
}

/** 85, "085" and "W085" are all the wheel 85; a text without digits stays what it is. */
function normalizeWheelId(value: unknown): string {
  const text = toSafeText(value).trim();
  // Only the first run of digits counts, and `Number` drops its leading zeros: "W085" gives "085",
  // then 85, then "85".
  const digits = /\d+/.exec(text);
  return digits ? String(Number(digits[0])) : text;
}

/** The name under which people and conditions know a wheel: W001. */
export function formatWheelCode(value: unknown): string {
  const id = normalizeWheelId(value);
  // Padding only fills up to three digits: 7 becomes W007, while 1234 becomes W1234. An id without
  // digits passes through unchanged.
  return /^\d+$/.test(id) ? `W${id.padStart(3, '0')}` : id;
}

/** Wheels come as a map, inside the runtime's state, as a list or as their document. */
type WheelSource = unknown;

/**
 * The list itself is tried first, then `wheels` of a document, then `wheelData.wheels` of the
 * state. The array is new in each case, so a caller may sort or cut it, but the wheels in it are
 * shared. A Map has no such list and gives an empty one; lookups take it through `wheelMapOf`
 * instead.
 */
function toWheelArray(source: WheelSource): WheelDefinition[] {
  if (Array.isArray(source)) return [...source];
  if (!isRecord(source)) return [];
  if (Array.isArray(source.wheels)) return [...source.wheels];
  const inner = source.wheelData;
  return isRecord(inner) && Array.isArray(inner.wheels) ? [...inner.wheels] : [];
}

function buildWheelMap(source: WheelSource): Map<string, WheelDefinition> {
  const map = new Map<string, WheelDefinition>();
  for (const wheel of toWheelArray(source)) {
    const id = normalizeWheelId(wheel?.dbId);
    if (!id) continue;
    // A wheel stored as "085" is found under "85", "085" and "W085". If two wheels share a key,
    // the later one in the list wins.
    for (const key of [id, String(wheel.dbId), formatWheelCode(id)]) map.set(key, wheel);
  }
  return map;
}

/**
 * A ready map is used as it is. Any other source is indexed anew on each call, so many lookups in
 * a plain list are cheaper with a map from `buildWheelMap`.
 */
function wheelMapOf(source: WheelSource): ReadonlyMap<string, WheelDefinition> {
  if (source instanceof Map) return source;
  if (isRecord(source) && source.wheelMap instanceof Map) return source.wheelMap;
  return buildWheelMap(source);
}

function findWheel(source: WheelSource, wheelId: unknown): WheelDefinition | null {
  const id = normalizeWheelId(wheelId);
  if (!id) return null;
  const wheels = wheelMapOf(source);
  // A ready map may have been keyed by another spelling, hence three tries: the bare number, the
  // id as given, the code. All three are texts, so a key of type number would not be found.
  return wheels.get(id) ?? wheels.get(String(wheelId)) ?? wheels.get(formatWheelCode(id)) ?? null;
}

function findTaskWheel(source: WheelSource, task: WheelTask | null | undefined): WheelDefinition | null {
  // A task's own options outrank its `wheelId`; an empty list of options counts as none.
  if (!task?.options?.length) return findWheel(source, task?.wheelId);
  return { dbId: task.nodeId || 'virtual', title: task.title || '虚拟转盘', items: task.options };
}

type MaybeWheel = WheelDefinition | null | undefined;

function getWheelMetadata(wheel: MaybeWheel) {
  const { id, code, title, itemCount, hasItems } = summarizeWheel(wheel);
  return { id, code, dbId: wheel?.dbId ?? null, title, itemCount, hasItems };
}

function summarizeWheel(wheel: MaybeWheel) {
  const id = normalizeWheelId(wheel?.dbId);
  const itemCount = itemsOf(wheel).length;
  return { id, code: formatWheelCode(id), title: wheel?.title ?? '', itemCount, hasItems: itemCount > 0 };
}

/**
 * A missing wheel, or one whose `items` is no list, counts as a wheel without options. The array
 * returned is the wheel's own, so it must not be changed.
 */
function itemsOf(wheel: MaybeWheel): readonly WheelOption[] {
  return Array.isArray(wheel?.items) ? wheel.items : [];
}

/**
 * `rawWeight` is null both for an absent weight and for one stored as null; `hasWeight` tells the
 * two apart. The default weight of 1 is not applied here.
 */
function describeOption(item: WheelOption | null, index: number) {
  const hasWeight = Object.hasOwn(item ?? {}, 'weight');
  return { index, text: toSafeText(item?.text), item, rawWeight: item?.weight ?? null, hasWeight };
}
type OptionRef = ReturnType<typeof describeOption>;

function buildOptionLookup(wheel: MaybeWheel) {
  const options = itemsOf(wheel).map(describeOption);
  // Options may share a text, so each text leads to a list in wheel order: for A, B, A the entry
  // of A holds the indexes 0 and 2.
  const byText = new Map<string, OptionRef[]>();
  for (const option of options) byText.set(option.text, [...(byText.get(option.text) ?? []), option]);
  return {
    wheel: getWheelMetadata(wheel),
    byIndex: new Map(options.map((option) => [option.index, option])),
    byText,
    optionCount: options.length,
  };
}

// The next three take a wheel, or a source and a wheel id in its place.

function getWheelOptionByIndex(...query: [MaybeWheel, unknown] | [WheelSource, unknown, unknown]) {
  const [wheel, index] = readQuery(query);
  // A numeric text such as "2" works as an index. Places outside the list, fractions and negative
  // numbers give null.
  return itemsOf(wheel).map(describeOption)[Number(index)] ?? null;
}

function getWheelOptionByText(
  ...query: [MaybeWheel, unknown] | [WheelSource, unknown, unknown]
): OptionRef[] {
  const [wheel, text] = readQuery(query);
  // The comparison is exact, and the text asked for is not trimmed or converted. Each match is
  // returned, or an empty list.
  return itemsOf(wheel)
    .map(describeOption)
    .filter((option) => option.text === text);
}

/**
 * The third value decides which form was meant, not the number of arguments: with an undefined
 * third value, the first is read as the wheel itself.
 */
function readQuery(query: [MaybeWheel, unknown] | [WheelSource, unknown, unknown]): [MaybeWheel, unknown] {
  const [first, second, third] = query;
  return third === undefined ? [first as MaybeWheel, second] : [findWheel(first, second), third];
}

function listWheelOptions(...query: [MaybeWheel] | [WheelSource, unknown]) {
  const [first, wheelId] = query;
  const wheel = wheelId === undefined ? (first as MaybeWheel) : findWheel(first, wheelId);
  // The `item` is dropped, so the listing holds no reference to the wheel's own options.
  return itemsOf(wheel)
    .map(describeOption)
    .map(({ index, text, rawWeight, hasWeight }) => ({ index, text, rawWeight, hasWeight }));
}

function summarizeWheelCollection(source: WheelSource) {
  const wheels = toWheelArray(source);
  const seen = new Set<string>();
  const duplicateIds: string[] = [];
  for (const id of wheels.map((wheel) => normalizeWheelId(wheel?.dbId)).filter(Boolean)) {
    // Each repetition is reported, after normalizing: 5, "005" and 5 give two entries "5" here and
    // a unique count of 1.
    if (seen.has(id)) duplicateIds.push(id);
    seen.add(id);
  }
  return {
    wheelCount: wheels.length,
    uniqueWheelCount: seen.size,
    duplicateIds,
    emptyWheelCount: wheels.filter((wheel) => itemsOf(wheel).length === 0).length,
  };
}

/** Wheels of the custom technique and of the easter-egg line, which the flow document does not name. */
const SPECIAL_CONFIGURED_WHEEL_IDS = [
  85, 86, 87, 88, 89, 90, 92, 105, 117, 118, 119, 120, 121, 122, 123, 124,
];

/** Every wheel that a life can reach, in the order of their numbers. */
function collectConfiguredWheelIds(flow: unknown, options: { includeSpecial?: boolean } = {}): string[] {
  const { nodes, timeline, deferredTriggerWheels } = recordOf(flow);
  const ids: unknown[] = [];
  // All nodes are read, whether or not `mainFlow` names them, and no condition is evaluated.
  for (const node of Object.values(recordOf(nodes)).map(recordOf)) {
    ids.push(node.wheelId, node.contentWheelId);
    ids.push(...asRecords(node.wheelSelection).map((entry) => entry.wheelId));
    if (Array.isArray(node.wheels)) ids.push(...node.wheels);
  }
  const items = Object.values(recordOf(recordOf(timeline).periods)).flatMap(asRecords);
  for (const item of items) ids.push(item.wheelId, item.contentWheelId);
  ids.push(...asRecords(deferredTriggerWheels).map((entry) => entry.wheelId));
  // Only an explicit false leaves the special wheels out.
  if (options.includeSpecial !== false) ids.push(...SPECIAL_CONFIGURED_WHEEL_IDS);
  // Duplicates fall away after normalizing, so 85 and "W085" become one id.
  const normalized = new Set(ids.map(normalizeWheelId).filter(Boolean));
  // The ids are texts; compared as such, "10" would come before "9".
  return [...normalized].sort((left, right) => Number(left) - Number(right));
}

function asRecords(value: unknown): Readonly<Record<string, unknown>>[] {
  return Array.isArray(value) ? value.map(recordOf) : [];
}

function buildWheelLookupSnapshot(source: WheelSource, wheelId: unknown) {
  const wheel = findWheel(source, wheelId);
  const options = listWheelOptions(wheel);
  // `VeskLifeWheelData` is defined further down, which works because this body runs only when
  // called, after the module has loaded.
  return {
    schema: 'vesk-life-wheel-lookup-snapshot',
    version: 1,
    metadata: VeskLifeWheelData.getMetadata(),
    query: { wheelId, normalizedWheelId: normalizeWheelId(wheelId), code: formatWheelCode(wheelId) },
    found: wheel !== null,
    wheel: getWheelMetadata(wheel),
    options,
    optionCount: options.length,
  };
}

function buildWheelCatalogSnapshot(
  source: WheelSource,
  flow: unknown,
  options: { includeSpecial?: boolean } = {},
) {
  const configuredWheelIds = collectConfiguredWheelIds(flow, options);
  const wheels = toWheelArray(source).map((wheel) => {
    const { id, code, title, itemCount } = summarizeWheel(wheel);
    return { id, code, title, itemCount, configured: configuredWheelIds.includes(id) };
  });
  // `configuredWheelCount` counts wheels present in the source, while `configuredWheelIds` may
  // also name wheels that the source lacks, so the two can differ.
  return {
    schema: 'vesk-life-wheel-catalog-snapshot',
    version: 1,
    metadata: VeskLifeWheelData.getMetadata(),
    summary: summarizeWheelCollection(source),
    configuredWheelCount: wheels.filter((wheel) => wheel.configured).length,
    configuredWheelIds,
    wheels,
  };
}

/**
 * An empty collection is not ok. A wheel with an empty `items` list passes, since only a missing
 * list counts as a flaw. `missingIds` holds positions from 0; `missingItems` holds ids, or the
 * position as text where there is no id.
 */
function validateWheelData(source: WheelSource) {
  const wheels = toWheelArray(source);
  const missingIds: number[] = [];
  const missingItems: string[] = [];
  for (const [position, wheel] of wheels.entries()) {
    const id = normalizeWheelId(wheel?.dbId);
    if (!id) missingIds.push(position);
    if (!Array.isArray(wheel?.items)) missingItems.push(id || String(position));
  }
  const { duplicateIds } = summarizeWheelCollection(source);
  const flaws = missingIds.length + missingItems.length + duplicateIds.length;
  return {
    ok: wheels.length > 0 && flaws === 0,
    wheelCount: wheels.length,
    missingIds,
    missingItems,
    duplicateIds,
  };
}

/**
 * In this helper `getWheel` and `getTaskWheel` expect the source as their first argument, unlike
 * the exported functions of the same names, which read the state.
 */
export const VeskLifeWheelData = createHelper(
  {
    namespace: 'VeskLifeWheelData',
    version: '0.1.0-lookup-snapshot-candidate',
    layer: 'life-wheel-data',
    behavior: 'lookup-snapshot-metadata-only',
  },
  {
    normalizeWheelId,
    formatWheelCode,
    toWheelArray,
    buildWheelMap,
    getWheel: findWheel,
    hasWheel: (source: WheelSource, wheelId: unknown) => findWheel(source, wheelId) !== null,
    getTaskWheel: findTaskWheel,
    getWheelMetadata,
    buildOptionLookup,
    getWheelOptionByIndex,
    getWheelOptionByText,
    listWheelOptions,
    summarizeWheel,
    summarizeWheelCollection,
    collectConfiguredWheelIds,
    buildWheelLookupSnapshot,
    buildWheelCatalogSnapshot,
    validateWheelData,
  },
);

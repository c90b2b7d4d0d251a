// One text and one fingerprint for a record, in whatever order its fields were written.
import { isRecord } from '../../base/json.ts';

/** Of plain JSON data, such as a canonical record. What has no JSON form is written as null. */
export function stableStringify(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(stableStringify).join(',')}]`;
  if (!isRecord(value)) return JSON.stringify(value) ?? 'null';
  const members = Object.keys(value)
    .sort()
    .map((key) => `${JSON.stringify(key)}:${stableStringify(value[key])}`);
  return `{${members.join(',')}}`;
}

/** Sixteen hexadecimal digits. Stored snapshots carry them, so the lanes must stay as they are. */
export function stableHash(value: unknown): string {
  const source = typeof value === 'string' ? value : stableStringify(value);
  return hashLane(source, 0x811c9dc5, 0x01000193) + hashLane(source, 0x85ebca6b, 0xc2b2ae35);
}

function hashLane(source: string, start: number, factor: number): string {
  let lane = start;
  for (let place = 0; place < source.length; place++)
    lane = Math.imul(lane ^ source.charCodeAt(place), factor);
  return (lane >>> 0).toString(16).padStart(8, '0');
}

// The copy with which work on a model's reply begins.
import { isRecord, type JsonRecord } from '../../base/json.ts';

/** A sound draft is eight levels deep; some thousands would overflow the stack of whoever walks it. */
const DEPTH_LIMIT = 32;

/**
 * Unlike the duel's copies it keeps every key, "__proto__" too, as plain data: the check shall see what the model
 * wrote. Records and lists that lie too deep become null.
 */
export function copyDraft(value: unknown, depth = 0): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (depth >= DEPTH_LIMIT) return null;
  if (Array.isArray(value)) return value.map((entry) => copyDraft(entry, depth + 1));
  return Object.fromEntries(
    Object.entries(value).map(([key, member]) => [key, copyDraft(member, depth + 1)]),
  );
}

/** What is no record is copied as an empty one. */
export function copyDraftRecord(value: unknown): JsonRecord {
  const copy = copyDraft(value);
  return isRecord(copy) ? copy : {};
}

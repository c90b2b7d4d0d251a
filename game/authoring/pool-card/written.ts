// Reading what a form, a file or a login card holds, where anything may stand under any name.
import { copyJson, isRecord, type JsonRecord } from '../../base/json.ts';
import { normalizeCustomDuelText } from '../../character/custom-texts.ts';
import { authoredText, copyAuthoredRecord } from '../../duel/authored.ts';

/** Far beyond anything that the game itself writes. */
const LIMITS = { depth: 16, entries: 256, keys: 256 };

/** A deep copy without the keys that reach a prototype; nothing for what is no record or has no JSON form. */
export function cloneDuelImportValue(value: unknown): JsonRecord | undefined {
  try {
    const copy = copyJson(value);
    return isRecord(copy) ? copyAuthoredRecord(copy, LIMITS) : undefined;
  } catch {
    return undefined;
  }
}

/** The first of them that is a text, as it stands. Nothing, false, 0, records and lists are none. */
export function firstText(...values: unknown[]): string {
  return values.map((value) => authoredText(value || '')).find(Boolean) ?? '';
}

/** The same, as one short line. */
export function firstLine(...values: unknown[]): string {
  return normalizeCustomDuelText(firstText(...values));
}

/** A stored card says 无 for an empty field. Put back into the form, it would count as a trait or a domain. */
export function toFieldText(stored: unknown): string {
  const text = firstLine(stored);
  return text === '无' ? '' : text;
}

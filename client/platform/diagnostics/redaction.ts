// What may enter a problem report. Everything passes through here when it is recorded, not when the report is
// written, so no secret waits in memory.

const REDACTED = '[redacted]';

/** Patterns of secrets inside texts; a match vanishes as a whole. The order matters: see the label's comment. */
const secretPatterns: readonly RegExp[] = [
  // Keys as AI services issue them (not the game's own names, which begin with "vesk-"), and credentials
  // after the word "Bearer".
  /(?<!ve)sk-[\w-]{10,}|bearer\s+[\w.~+/-]{10,}=*/gi,
  // A label and its value, also as JSON or a header writes them: `"password":"…"`, `Authorization: Basic …`,
  // `Cookie: a=…; b=…`. It runs second and so takes the label of an already redacted value away with it.
  /(?:token|secret|password|authorization|cookie|api[_-]?key)["']?[\s:=]+["']?(?:(?:basic|bearer|digest)\s+)?[^\s"',;，。；]{4,}(?:;\s*[^\s"',;=]+=[^\s"',;]*)*/gi,
];

const sensitiveName =
  /password|passwd|pwd|token|secret|authorization|cookie|credential|private|story|prompt|chat|message|content|api[_-]?key|installation[_-]?id|public[_-]?key/i;

/** Whether a field or storage key of this name holds what a report must not show. */
export const isSensitiveName = (name: string): boolean => sensitiveName.test(name);

/** The value as one line of text without secrets; a longer one is cut and ends in "...". */
export function cleanText(value: unknown, limit = 240): string {
  const redacted = secretPatterns.reduce((text, pattern) => text.replace(pattern, REDACTED), textOf(value));
  const line = redacted.replace(/\s+/g, ' ').trim();
  return line.length > limit ? `${line.slice(0, limit)}...` : line;
}

/** Text of anything; objects that refuse to be text must not break the call that is being recorded. */
function textOf(value: unknown): string {
  if (value === null || value === undefined) return '';
  try {
    return String(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}

/** An address without its query and fragment, where personal data travels. */
export function cleanAddress(value: unknown): string {
  const address = textOf(value);
  try {
    const { protocol, host, pathname } = new URL(address, document.baseURI);
    // A `data:` address is all content.
    return cleanText(protocol === 'data:' ? protocol : `${protocol}//${host}${pathname}`, 360);
  } catch {
    return cleanText(address.split(/[?#]/)[0], 360);
  }
}

const MOST_DEPTH = 3;
const MOST_ITEMS = 20;
const MOST_FIELDS = 40;

/** A small copy of the value without secrets: three levels deep, the first items and fields of each. */
export function cleanValue(value: unknown, depth = 0): unknown {
  if (typeof value === 'string') return cleanText(value);
  if (typeof value === 'function') return '[function]';
  if (value === null || ['undefined', 'number', 'boolean'].includes(typeof value)) return value;
  if (depth >= MOST_DEPTH) return '[truncated]';
  if (Array.isArray(value)) return value.slice(0, MOST_ITEMS).map((item) => cleanValue(item, depth + 1));
  if (!isPlainRecord(value)) return cleanText(value);
  return Object.fromEntries(
    Object.entries(value)
      .slice(0, MOST_FIELDS)
      .map(([name, field]) => [name, isSensitiveName(name) ? REDACTED : cleanValue(field, depth + 1)]),
  );
}

function isPlainRecord(value: unknown): value is Record<string, unknown> {
  if (typeof value !== 'object' || value === null) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === null || prototype === Object.prototype;
}

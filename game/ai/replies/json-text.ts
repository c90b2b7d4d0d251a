// Finding JSON in what a model wrote around it, and forgiving its two commonest slips.
import { messageOf } from '../../base/errors.ts';
import { isRecord, type JsonRecord } from '../../base/json.ts';

export type JsonRepair = 'removed-trailing-commas' | 'decoded-double-json';
export type ParsedJson =
  { ok: true; value: JsonRecord; repairs: JsonRepair[] } | { ok: false; error: string };

/** Not trimmed: a pattern that skips blanks would stall on a reply that ends in thousands of them. */
export function findFencedBlocks(text: string): string[] {
  return [...text.matchAll(/```(?:json)?([\s\S]*?)```/gi)].map(([, inside = '']) => inside);
}

/**
 * Takes outermost objects only: `{"a":{}} {"b":1}` gives two, and the inner `{}` is not listed
 * separately. Balanced braces do not make valid JSON; `parseJsonCandidate` finds that out.
 */
export function extractBalancedJsonObjects(
  text: string,
  maximum: number,
): { objects: string[]; sawUnclosedObject: boolean } {
  const objects: string[] = [];
  let depth = 0;
  let start = 0;
  for (const at of placesOutsideStrings(text)) {
    if (text[at] === '{' && depth++ === 0) start = at;
    // A stray `}` at depth 0 is skipped before the decrement, so the depth never falls below zero.
    if (text[at] !== '}' || depth === 0 || --depth > 0) continue;
    // Stopping here leaves the depth at 0, so an object left open after the last one taken is not
    // reported.
    if (objects.push(text.slice(start, at + 1)) >= maximum) break;
  }
  return { objects, sawUnclosedObject: depth > 0 };
}

/**
 * The text is parsed untouched first, so valid JSON is never altered. If stripping commas changes
 * nothing, the first error stands.
 */
export function parseJsonCandidate(text: string, allowRepair: boolean): ParsedJson {
  const asWritten = parseObject(text, []);
  if (asWritten.ok || !allowRepair) return asWritten;
  const repaired = stripTrailingJsonCommas(text);
  return repaired === text ? asWritten : parseObject(repaired, ['removed-trailing-commas']);
}

function parseObject(text: string, repairs: JsonRepair[]): ParsedJson {
  try {
    const value: unknown = JSON.parse(text);
    // JSON that was encoded twice parses to a string first. Each further call takes off one layer
    // and notes it behind the earlier repairs.
    if (typeof value === 'string' && value.trimStart().startsWith('{'))
      return parseObject(value, [...repairs, 'decoded-double-json']);
    return isRecord(value) ? { ok: true, value, repairs } : { ok: false, error: 'root-not-object' };
  } catch (error) {
    return { ok: false, error: messageOf(error, 'invalid-json') };
  }
}

function stripTrailingJsonCommas(text: string): string {
  // The sticky flag tests exactly at `lastIndex`. Without it the search could run ahead to a later
  // comma, even one inside a string.
  const trailingComma = /,\s*[}\]]/y;
  let kept = '';
  let from = 0;
  for (const at of placesOutsideStrings(text)) {
    trailingComma.lastIndex = at;
    if (!trailingComma.test(text)) continue;
    kept += text.slice(from, at);
    // Only the comma is left out: `[1, ]` becomes `[1 ]`.
    from = at + 1;
  }
  return kept + text.slice(from);
}

/**
 * Neither the quotes nor anything between them is yielded. Inside a string a backslash takes the
 * next character with it, so an escaped quote does not end the string.
 */
function* placesOutsideStrings(text: string): Generator<number> {
  let isInString = false;
  for (let at = 0; at < text.length; at++) {
    if (text[at] === '"') isInString = !isInString;
    else if (!isInString) yield at;
    else if (text[at] === '\\') at++;
  }
}

// The clipboard wrapper: tells how a copy went and never fails. What to do without a clipboard is the caller's.

import { describeError } from '../../../game/base/errors.ts';
import { isRecord } from '../../../game/base/json.ts';
import { toSafeText } from '../../../game/base/text.ts';
import { createSubmodule } from '../../../game/registry/buckets.ts';
import { createDependencyRing } from '../../../game/registry/facade.ts';

type ClipboardLike = Pick<Clipboard, 'writeText'>;

export interface ClipboardOptions {
  clipboard?: unknown;
  /** An object with a `clipboard` of its own, as the browser's navigator is. */
  clipboardHost?: unknown;
}

export interface ClipboardResult {
  ok: boolean;
  /**
   * 'clipboard.writeText' whenever a write was tried, also a failed one; 'none' when there was no
   * clipboard to try.
   */
  method: string;
  textLength: number;
  /**
   * Filled when a write was tried and failed, while `reason` is filled when no clipboard was
   * found. After a success both are empty.
   */
  error: string;
  reason: string;
}

const namespace = 'VeskClipboardApi';
/**
 * Handed to the dependency ring as its values and read anew by `resolveClipboard` at each call, so
 * no clipboard is remembered between calls.
 */
const registered = new Map<string, unknown>();

const operations = {
  // Tells only that a clipboard was found. The browser may still refuse the write itself.
  canWriteText: (options?: ClipboardOptions): boolean => resolveClipboard(options) !== undefined,
  writeText,
  copyText: writeText,
  createClipboardResult,
  createUnavailableResult,
};

export const clipboardApi = Object.assign(
  createSubmodule(namespace, { layer: 'api-clipboard-helper', behavior: 'clipboard-wrapper' }, operations),
  createDependencyRing({
    namespace,
    expectedDependencyNames: ['clipboardHost', 'clipboard'],
    // A function, because `clipboardApi` is still being built at this point and reading it
    // directly would throw.
    self: (): unknown => clipboardApi,
    values: registered,
    refuse: (name) => `${namespace}: unexpected dependency '${name}'`,
  }),
);

async function writeText(value: unknown, options?: ClipboardOptions): Promise<ClipboardResult> {
  // Converted before the clipboard is looked up, so that every outcome can report the text's
  // length.
  const text = toSafeText(value);
  const clipboard = resolveClipboard(options);
  if (!clipboard) return createUnavailableResult(text);
  try {
    // Awaited inside the `try`, since a rejected promise would otherwise escape the `catch` and
    // reach the caller.
    await clipboard.writeText(text);
    return createClipboardResult(true, { textLength: text.length });
  } catch (failure) {
    const error = describeError(failure, 'clipboard write failed');
    return createClipboardResult(false, { textLength: text.length, error });
  }
}

function createClipboardResult(
  ok: boolean,
  detail: Partial<Omit<ClipboardResult, 'ok'>> = {},
): ClipboardResult {
  // The detail is spread last and so replaces the defaults; its type leaves out `ok`, which only
  // the first argument sets.
  return { ok, method: 'clipboard.writeText', textLength: 0, error: '', reason: '', ...detail };
}

function createUnavailableResult(text: unknown): ClipboardResult {
  return createClipboardResult(false, {
    method: 'none',
    textLength: toSafeText(text).length,
    reason: 'clipboard-unavailable',
  });
}

/** A host that the caller names stands for itself; a registered one without a clipboard leaves it to the browser. */
function resolveClipboard({ clipboard, clipboardHost }: ClipboardOptions = {}): ClipboardLike | undefined {
  const hosts = clipboardHost ? [clipboardHost] : [registered.get('clipboardHost'), globalThis.navigator];
  const offered = hosts.map((host) => (isRecord(host) ? host.clipboard : undefined));
  // The first usable one wins: the caller's clipboard, then the registered one, then those of the
  // hosts. A registered clipboard thus goes before a host that the caller names. Candidates
  // without a `writeText` function are passed over, and undefined means that none is left.
  return [clipboard, registered.get('clipboard'), ...offered].find(isClipboard);
}

function isClipboard(value: unknown): value is ClipboardLike {
  return isRecord(value) && typeof value.writeText === 'function';
}

// The text formats of logs, panels and exports under their published names, and files as descriptors.
import { decodeBase64Url, encodeBase64Url } from '../../../game/base/base64.ts';
import { formatNumber, formatPercent, markdownInline, markdownTableCell } from '../../../game/base/format.ts';
import { sanitizeFilenamePart, toSafeText } from '../../../game/base/text.ts';
import * as time from '../../../game/base/time.ts';
import { createSubmodule } from '../../../game/registry/buckets.ts';

/**
 * Numbers are milliseconds since 1970, as `Date` reads them.
 */
type Moment = Date | number | string | null;

export interface TextFile {
  filename: string;
  type: string;
  text: string;
  textLength: number;
}

export const exportUtils = createSubmodule(
  'VeskExportUtils',
  { layer: 'tool-export-utils', behavior: 'export-helper' },
  {
    formatDateForFilename,
    formatDateTime: (moment?: Moment): string => time.formatDateTime(toDate(moment)),
    formatNumber,
    formatPercent,
    markdownInline,
    markdownTableCell,
    sanitizeFilenamePart,
    serializeJson,
    createTextFileDescriptor,
    // The default name carries the current time, and any name is then cleaned by
    // `createTextFileDescriptor`. An empty filename or type counts as not given.
    createJsonFileDescriptor(
      value: unknown,
      filename?: string,
      options: { spaces?: string | number; type?: string } = {},
    ): TextFile {
      return createTextFileDescriptor(
        serializeJson(value, options),
        filename || `export-${formatDateForFilename()}.json`,
        options.type || 'application/json;charset=utf-8',
      );
    },
    // Copies the input into bytes, and numbers outside 0 to 255 wrap around: 256 becomes 0 and -1
    // becomes 255. Null gives an empty array.
    base64UrlEncodeBytes: (bytes?: Uint8Array | readonly number[] | null): string =>
      encodeBase64Url(Uint8Array.from(bytes ?? [])),
    base64UrlDecodeToBytes: (text?: unknown): Uint8Array => decodeBase64Url(toSafeText(text)),
  },
);

/** Nothing and 0 mean now. */
function toDate(moment?: Moment): Date {
  // A `Date` is passed on as it is, so `new Date(0)` does mean 1970 while the number 0 does not.
  // An empty text also means now.
  if (moment instanceof Date) return moment;
  return moment ? new Date(moment) : new Date();
}

function formatDateForFilename(moment?: Moment): string {
  return time.formatDateForFilename(toDate(moment));
}

function serializeJson(value: unknown, options: { spaces?: string | number } = {}): string {
  // Null and undefined are written as `{}`. Only an absent `spaces` gives the indent of 2; an
  // explicit undefined writes everything on one line.
  return JSON.stringify(value ?? {}, null, 'spaces' in options ? options.spaces : 2);
}

function createTextFileDescriptor(text: unknown, filename?: string, type?: string): TextFile {
  // Converted once, so that text and length belong together. The length counts UTF-16 units, not
  // bytes: one emoji can count as 2, so it is no file size.
  const written = toSafeText(text);
  return {
    filename: sanitizeFilenamePart(filename || 'export.txt', 'export.txt'),
    type: type || 'text/plain;charset=utf-8',
    text: written,
    textLength: written.length,
  };
}

// Feedback packages as files: their names, their text, and whether they are complete.
import { isRecord, type JsonRecord } from '../../../game/base/json.ts';
import { cleanFilenamePart, sanitizeFilenamePart } from '../../../game/base/text.ts';
import { createSubmodule } from '../../../game/registry/buckets.ts';

export interface FilenameOptions {
  prefix?: string;
  schema?: string;
  version?: string | number;
  suffix?: string;
  extension?: string;
}

export interface ValidationOptions {
  required?: readonly string[];
  schema?: unknown;
  status?: unknown;
}

/**
 * `missing` and `checked` hold field names, not values. `ok` is true only when `missing` is empty
 * and both comparisons passed.
 */
export interface FeedbackValidation {
  ok: boolean;
  missing: string[];
  schemaOk: boolean;
  statusOk: boolean;
  checked: string[];
}

export interface FeedbackExport {
  ok: boolean;
  validation: FeedbackValidation;
  filename: string;
  type: string;
  text: string;
  textLength: number;
}

export const feedbackExportApi = createSubmodule(
  'VeskFeedbackExportApi',
  {
    layer: 'api-feedback-export-helper',
    behavior: 'export-descriptor-helper',
    changesCombatState: false,
    decidesWinner: false,
  },
  {
    serializeFeedbackPackage,
    getFeedbackFilename,
    validateFeedbackPackage,
    // Hands the same options object to the check, the serializer and the name builder. The text
    // and name are made even when the check fails, so a caller must read `ok` before treating the
    // package as complete.
    buildFeedbackExportDescriptor(
      feedback: unknown,
      options: FilenameOptions & ValidationOptions & { type?: string; spaces?: string | number } = {},
    ): FeedbackExport {
      const validation = validateFeedbackPackage(feedback, options);
      const text = serializeFeedbackPackage(feedback, options);
      return {
        ok: validation.ok,
        validation,
        filename: getFeedbackFilename(feedback, options),
        type: options.type || 'application/json;charset=utf-8',
        text,
        textLength: text.length,
      };
    },
    sanitizeFilenamePart,
  },
);

function serializeFeedbackPackage(feedback: unknown, options: { spaces?: string | number } = {}): string {
  // Null and undefined are written as `{}`. Leaving `spaces` out indents by 2, while passing
  // `spaces: undefined` gives one compact line, because the test is for the key and not its value.
  return JSON.stringify(feedback ?? {}, null, 'spaces' in options ? options.spaces : 2);
}

function getFeedbackFilename(feedback: unknown, options: FilenameOptions = {}): string {
  const about = fieldsOf(feedback);
  // The package's own schema and version win over the options, but a `suffix` option wins over its
  // ids. With schema `a`, version 2 and id `x`, and parts that need no cleaning, the name is
  // `vesk-feedback-a-2-x.json`.
  const parts = [
    sanitizeFilenamePart(options.prefix || 'vesk-feedback', 'vesk-feedback'),
    sanitizeFilenamePart(about.schema || options.schema || 'package', 'package'),
    sanitizeFilenamePart(about.version || options.version || 'candidate', 'candidate'),
    cleanFilenamePart(options.suffix || about.battleId || about.id),
  ].filter((part) => part !== '');
  // Leading dots go because the template below adds its own, so `.json` and `json` end alike.
  const extension = sanitizeFilenamePart(options.extension || 'json', 'json').replace(/^\.+/, '');
  return `${parts.join('-')}.${extension}`;
}

function validateFeedbackPackage(feedback: unknown, options: ValidationOptions = {}): FeedbackValidation {
  const about = fieldsOf(feedback);
  // An empty `required` list switches the field check off; anything but an array brings back the
  // three defaults. The copy keeps the result apart from the caller's list.
  const checked = Array.isArray(options.required) ? [...options.required] : ['schema', 'version', 'status'];
  // Only presence as an own field counts, so a field that holds null or undefined is not missing.
  const missing = checked.filter((field) => !Object.hasOwn(about, field));
  // A falsy expectation accepts every schema; any other must be strictly equal. The status works
  // the same way.
  const schemaOk = !options.schema || about.schema === options.schema;
  const statusOk = !options.status || about.status === options.status;
  return { ok: missing.length === 0 && schemaOk && statusOk, missing, schemaOk, statusOk, checked };
}

/**
 * Input that is not a record becomes an empty one, so it is reported as lacking its required
 * fields instead of throwing.
 */
function fieldsOf(feedback: unknown): JsonRecord {
  return isRecord(feedback) ? feedback : {};
}

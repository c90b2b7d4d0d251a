// Plain records with a schema: copying them, picking from them, and checking that they are what they claim.
import { copyPlain, isRecord, type JsonRecord } from '../../../game/base/json.ts';
import { createSubmodule } from '../../../game/registry/buckets.ts';

/**
 * Checks records against a list of required own keys and against expected schema, version and
 * status values, and copies whole values or picked keys. The key check comes first, the envelope
 * check adds the value comparisons to its result, and the assert form turns a failed result into
 * an exception. Nothing is kept between calls.
 */
const namespace = 'VeskSchemaHelpers';

export interface FieldCheck {
  ok: boolean;
  missing: string[];
  checked: string[];
}

export interface EnvelopeOptions {
  required?: readonly string[];
  schema?: unknown;
  version?: unknown;
  status?: unknown;
}

export interface EnvelopeCheck extends FieldCheck {
  isObject: boolean;
  schemaOk: boolean;
  versionOk: boolean;
  statusOk: boolean;
}

export const schemaHelpers = createSubmodule(
  namespace,
  { layer: 'tool-schema-helpers', behavior: 'pure-helper' },
  {
    isPlainObject: isRecord,
    clonePlain: (value: unknown): unknown => copyPlain(value),
    requireFields,
    validateSchemaEnvelope,
    // The error names no failing part; a caller that has to report one needs the result of
    // validateSchemaEnvelope.
    assertSchemaEnvelope(value: unknown, options?: EnvelopeOptions): true {
      if (validateSchemaEnvelope(value, options).ok) return true;
      throw new Error(`${namespace}: schema envelope validation failed`);
    },
    pickKnownKeys(value: unknown, keys: readonly string[]): JsonRecord {
      // Null and undefined become an empty object here, because Object.hasOwn would throw on them.
      const source = Object(value ?? {});
      const known = keys.filter((key) => Object.hasOwn(source, key));
      return Object.fromEntries(known.map((key) => [key, copyPlain(source[key])]));
    },
  },
);

function requireFields(value: unknown, fields: unknown): FieldCheck {
  const source = Object(value ?? {});
  // A field list that is not an array counts as empty, so nothing is missing and ok is true.
  const checked: string[] = Array.isArray(fields) ? [...fields] : [];
  const missing = checked.filter((field) => !Object.hasOwn(source, field));
  return { ok: missing.length === 0, missing, checked };
}

function validateSchemaEnvelope(value: unknown, options: EnvelopeOptions = {}): EnvelopeCheck {
  const { missing, checked } = requireFields(value, options.required ?? ['schema', 'version']);
  const isObject = isRecord(value);
  const fields: JsonRecord = isObject ? value : {};
  // A falsy schema or status option switches its comparison off, but version is compared whenever
  // the key is present: { version: undefined } demands a record whose version is undefined.
  const schemaOk = !options.schema || fields.schema === options.schema;
  const versionOk = !('version' in options) || fields.version === options.version;
  const statusOk = !options.status || fields.status === options.status;
  const ok = isObject && missing.length === 0 && schemaOk && versionOk && statusOk;
  return { ok, isObject, missing, schemaOk, versionOk, statusOk, checked };
}

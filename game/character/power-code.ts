// The combat-power code: one line of text that carries a character from one installation to another, as
// PREFIX.CHECKSUM.BODY. The body is obfuscated, not secret; the checksum tells a damaged code from a whole one.
import { decodeBase64Url, encodeBase64Url } from '../base/base64.ts';
import { isRecord, parseJson, recordOf } from '../base/json.ts';
import { hashText } from '../base/random.ts';
import { toSafeText } from '../base/text.ts';

export const COMBAT_POWER_CODE_PREFIX = 'VESKCP1';

/** Every installation mixes its codes with this text. It is part of the format: changing it orphans all codes. */
export const COMBAT_POWER_CODE_KEY = 'vesk-life-wheel.combat-power.code-v1.68';

export const COMBAT_POWER_CODE_SCHEMA = 'vesk-combat-power-code';

export interface CombatPowerCodeOptions {
  prefix?: string;
  key?: string;
  /** The payload's own schema and version, checked unless `validateSchema` is false. */
  schema?: string;
  version?: number;
  validateSchema?: boolean;
}

export interface CombatPowerEnvelope {
  schema: 'vesk-combat-power-envelope';
  version: 1;
  prefix: string;
  checksum: string;
  body: string;
  code: string;
}

export function hashCombatPowerEnvelope(text: unknown): number {
  return hashText(toSafeText(text) || 'duel-seed');
}

/** Mixes the bytes with prefix, key and position; the same call restores them. */
export function mixCombatPowerEnvelopeBytes(
  bytes: ArrayLike<number>,
  options?: CombatPowerCodeOptions,
): Uint8Array {
  const { prefix, key } = withDefaults(options);
  const stream = toUtf8(`${prefix}|${key}`);
  return Uint8Array.from(
    bytes,
    (byte, index) => byte ^ (stream[index % stream.length] ?? 0) ^ (17 * index + 29),
  );
}

export function buildCombatPowerEnvelope(
  payload: unknown,
  options?: CombatPowerCodeOptions,
): CombatPowerEnvelope {
  const { prefix } = withDefaults(options);
  const text = JSON.stringify(payload);
  const checksum = checksumOf(text);
  const body = encodeBase64Url(mixCombatPowerEnvelopeBytes(toUtf8(text), options));
  return {
    schema: 'vesk-combat-power-envelope',
    version: 1,
    prefix,
    checksum,
    body,
    code: `${prefix}.${checksum}.${body}`,
  };
}

export function encodeCombatPowerEnvelope(payload: unknown, options?: CombatPowerCodeOptions): string {
  return buildCombatPowerEnvelope(payload, options).code;
}

/** The payload of the first code in the text. Its errors are written for players. */
export function decodeCombatPowerEnvelope(text: unknown, options?: CombatPowerCodeOptions): unknown {
  const { prefix, validateSchema } = withDefaults(options);
  const code = extractCombatPowerCode(text, options);
  if (!code) throw new Error(`没有找到 ${prefix} 战力编码。`);
  const [checksum, body] = code.slice(prefix.length + 1).split('.');
  const content = fromUtf8(mixCombatPowerEnvelopeBytes(decodeBase64Url(body ?? ''), options));
  if (content === undefined || checksumOf(content) !== checksum)
    throw new Error('战力编码校验失败，可能被截断或改写。');
  const payload = parseJson(content);
  if (payload === undefined || (validateSchema && !validateCombatPowerEnvelopePayload(payload, options).ok))
    throw new Error('战力编码格式不兼容。');
  return payload;
}

export function validateCombatPowerEnvelopePayload(
  payload: unknown,
  options?: CombatPowerCodeOptions,
): { ok: boolean; errors: string[] } {
  const { schema, version } = withDefaults(options);
  const errors: string[] = [];
  const record = recordOf(payload);
  if (!isRecord(payload)) errors.push('payload is not an object');
  if (record.schema !== schema) errors.push(`schema must be ${schema}`);
  if (record.version !== version) errors.push(`version must be ${version}`);
  return { ok: errors.length === 0, errors };
}

/** The first code in the text, whatever stands around it, or the empty text. */
export function extractCombatPowerCode(text: unknown, options?: CombatPowerCodeOptions): string {
  const prefix = withDefaults(options).prefix.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
  return new RegExp(`${prefix}\\.[\\w-]+\\.[\\w-]+`).exec(toSafeText(text))?.[0] ?? '';
}

function withDefaults(options: CombatPowerCodeOptions = {}): Required<CombatPowerCodeOptions> {
  return {
    prefix: options.prefix || COMBAT_POWER_CODE_PREFIX,
    key: options.key || COMBAT_POWER_CODE_KEY,
    schema: options.schema || COMBAT_POWER_CODE_SCHEMA,
    version: options.version || 1,
    validateSchema: options.validateSchema !== false,
  };
}

function checksumOf(text: string): string {
  return hashCombatPowerEnvelope(text).toString(36);
}

function toUtf8(text: string): Uint8Array {
  const pieces = encodeURIComponent(text).match(/%..|./g) ?? [];
  return Uint8Array.from(pieces, (piece) =>
    piece.length === 3 ? Number.parseInt(piece.slice(1), 16) : piece.charCodeAt(0),
  );
}

/** Undefined when the bytes are no text. */
function fromUtf8(bytes: Uint8Array): string | undefined {
  try {
    return decodeURIComponent(Array.from(bytes, (byte) => `%${byte.toString(16).padStart(2, '0')}`).join(''));
  } catch {
    return undefined;
  }
}

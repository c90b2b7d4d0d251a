// What a new card notes of where it was made.
import { recordOf } from '../../../game/base/json.ts';
import { hashText } from '../../../game/base/random.ts';
import { firstText } from '../../../game/login-card/fields.ts';
import { deployment } from '../../platform/deployment.ts';
import { withinTime } from '../../platform/http.ts';

/**
 * Answers two questions, the address this device is seen under and a short hash of a text, and
 * neither needs its service to be there. A lookup that is not configured or fails gives `UNKNOWN`,
 * and hashing goes on without Web Crypto.
 */
const UNKNOWN = 'unknown';
const IP_ECHO_TIMEOUT_MS = 3000;

export async function detectClientIp(): Promise<string> {
  if (!deployment.ipEchoService) return UNKNOWN;
  try {
    const address = new URL(deployment.ipEchoService);
    address.searchParams.set('format', 'json');
    return await withinTime(IP_ECHO_TIMEOUT_MS, async (signal) => {
      const reply = await fetch(address, { cache: 'no-store', signal });
      return reply.ok ? firstText(recordOf(await reply.json()).ip, UNKNOWN) : UNKNOWN;
    });
  } catch {
    return UNKNOWN;
  }
}

/** 24 hexadecimal digits; 8 on a page served without TLS, which has no SHA-256. */
export async function sha256Short(text: string): Promise<string> {
  const subtle = globalThis.crypto?.subtle;
  // Of a character that takes two UTF-16 units, only the first is hashed.
  if (!subtle) return hex(hashText(Array.from(text, (character) => character[0]).join('')), 8);
  const digest = await subtle.digest('SHA-256', new TextEncoder().encode(text));
  // Twelve bytes at two digits each make the 24; unpadded, byte 10 would give `a` instead of `0a`.
  return Array.from(new Uint8Array(digest, 0, 12), (byte) => hex(byte, 2)).join('');
}

const hex = (value: number, digits: number): string => value.toString(16).padStart(digits, '0');

// Endpoints echo what they were sent. No text of theirs is shown or stored before the secrets are out of it.
import { toSafeText } from '../../base/text.ts';

const BEARER = /Bearer\s+[^\s"'，。；;]+/gi;
/** Our own names begin with "vesk-", which ends like the prefix of a key. */
const KEY_OR_OWN_NAME = /(ve)?sk-[\w-]+/g;
const UUID = /[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}/gi;
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
const CONTROL_CHARACTER = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\u007f]/g;
/** Local endpoints take "1" or "x" as a key. That is no secret, and hiding it would shred every message. */
const SHORTEST_SECRET = 4;

let currentSecrets: () => readonly string[] = () => [];

/** A key can have any form, so whoever holds the player's says what it is at the moment. */
export function connectAiSecrets(secrets: () => readonly string[]): void {
  currentSecrets = secrets;
}

/** For a message that the player reads. */
export function redactAiFailureText(value: unknown): string {
  return redactAiSecrets(value).replace(UUID, '[redacted-key]').slice(0, 260);
}

/** For a record of what happened. */
export function redactAiDiagnosticText(value: unknown, maximum = 180): string {
  return redactAiSecrets(value)
    .replace(UUID, '[redacted-id]')
    .replace(CONTROL_CHARACTER, ' ')
    .slice(0, maximum || 180);
}

/** The whole text, without credentials and keys. */
export function redactAiSecrets(value: unknown): string {
  return currentSecrets()
    .filter((secret) => secret.length >= SHORTEST_SECRET)
    .reduce((text, secret) => text.replaceAll(secret, '[redacted-key]'), toSafeText(value))
    .replace(BEARER, 'Bearer [redacted]')
    .replace(KEY_OR_OWN_NAME, (found, isOurs) => (isOurs ? found : '[redacted-key]'));
}

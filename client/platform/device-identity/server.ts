// The game server's side of the device identity: it knows the installation's public key, hands out one-time
// challenges and turns a signed one into a short-lived assertion.
import type { JsonRecord } from '../../../game/base/json.ts';
import { resolveOfficialApiUrl } from '../app-platform.ts';
import { jsonPost, readJsonRecord } from '../http.ts';

/** A refusal of the server or of the phone's keystore, with the reason as a code. */
export class DeviceIdentityError extends Error {
  readonly reasonCode: string;
  readonly status: number | undefined;

  constructor(message: string, reasonCode: string, status?: number) {
    super(message);
    this.name = 'DeviceIdentityError';
    this.reasonCode = reasonCode;
    this.status = status;
  }
}

export async function askDeviceServer(
  step: 'register' | 'challenge' | 'verify',
  body: JsonRecord,
): Promise<JsonRecord> {
  const response = await fetch(resolveOfficialApiUrl(`/api/device-installations/${step}`), {
    ...jsonPost(body),
    cache: 'no-store',
  });
  const reply = await readJsonRecord(response);
  if (!response.ok || reply.ok === false)
    throw new DeviceIdentityError(
      String(reply.error || `设备身份请求失败（HTTP ${response.status}）`),
      String(reply.reasonCode || 'device-identity-request-failed'),
      response.status,
    );
  return reply;
}

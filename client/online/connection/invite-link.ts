// An invitation is this page's own address with the room's code in it.
import { normalizeRoomId } from '../../../game/online/fields.ts';

export const INVITE_KEY = 'onlineRoom';
const READ_KEYS = [INVITE_KEY, 'room'];

/** What the sender's own address may hold and nobody else shall get. */
const PRIVATE_KEYS = [
  'playerId',
  'apiKey',
  'api_key',
  'authorization',
  'token',
  'secret',
  'endpoint',
  'proxyEndpoint',
];

export function buildInviteLink(roomId: string): string {
  const link = new URL(window.location.href);
  link.searchParams.set(INVITE_KEY, normalizeRoomId(roomId));
  for (const key of PRIVATE_KEYS) link.searchParams.delete(key);
  return link.href;
}

/** The room to which this page's address invites; empty when there is none. */
export function parseInviteLink(): string {
  const { search, hash } = window.location;
  return normalizeRoomId(codeIn(search) || codeIn(hash.slice(1)));
}

/** Takes the invitation out of this page's address. */
export function forgetInviteLink(): void {
  if (!parseInviteLink()) return;
  const address = new URL(window.location.href);
  for (const key of READ_KEYS) address.searchParams.delete(key);
  if (codeIn(address.hash.slice(1))) address.hash = '';
  try {
    window.history.replaceState(window.history.state, '', address);
  } catch {
    // A browser refuses this when it is done too often. The next drawing tries again.
  }
}

function codeIn(query: string): string | undefined {
  const keys = new URLSearchParams(query);
  return READ_KEYS.map((key) => keys.get(key) ?? '').find(Boolean);
}

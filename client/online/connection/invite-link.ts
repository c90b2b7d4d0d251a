// An invitation is this page's own address with the room's code in it.
import { normalizeRoomId } from '../../../game/online/fields.ts';

export const INVITE_KEY = 'onlineRoom';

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

function codeIn(query: string): string | null {
  const keys = new URLSearchParams(query);
  return keys.get(INVITE_KEY) || keys.get('room');
}

// A page that only listens, and a server that answers what a test tells it to.
import { afterEach, beforeEach, vi } from 'vitest';
import { stopPolling } from '../../../../client/online/connection/errands.ts';
import { remoteCapabilityCache } from '../../../../client/online/connection/handshake.ts';
import { clearRemembered, remember } from '../../../../client/online/connection/remembered.ts';
import { clearBackendSettings } from '../../../../client/online/connection/settings.ts';
import { connectOnlinePage, onlinePage } from '../../../../client/online/page-port.ts';
import { uiState } from '../../../../client/online/state.ts';
import { ONLINE_PROTOCOL } from '../../../../game/online/constants.ts';
import { type OnlineRequestEnvelope, REQUIRED_CAPABILITIES } from '../../../../game/online/protocol.ts';
import type { OnlineSide } from '../../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../../game/online/types.ts';
import { OWNER } from '../rooms.ts';

/**
 * The handshake answer that meets every required capability. Each name in the list becomes a key
 * set to true, so a newly required capability is included by itself.
 */
export const GOOD_PING = {
  protocol: ONLINE_PROTOCOL,
  capabilities: Object.fromEntries(
    [...REQUIRED_CAPABILITIES, 'localProcessSerialization'].map((name) => [name, true]),
  ),
};

/** A body, a whole response, an error of the network, or no answer at all. */
type Answer = object | Response | Error | 'silence';

/**
 * Shared by all tests of a file, so calls add up until the reset in useQuietPage.
 */
export const page = { render: vi.fn(), renderPolledRoom: vi.fn(), showStatus: vi.fn(), showError: vi.fn() };

/**
 * Call it once at the top of a test file; it registers the hooks for every test there.
 */
export function useQuietPage(): void {
  beforeEach(() => {
    vi.useFakeTimers();
    for (const listener of Object.values(page)) listener.mockReset();
    // Only these four functions are replaced; the rest of the page port stays as it was.
    connectOnlinePage({ ...onlinePage(), ...page });
    clearRemembered();
    clearBackendSettings();
    // Without this, an address checked in one test would skip its ping in the next.
    remoteCapabilityCache.clear();
  });
  afterEach(() => {
    // Polling stops while the fake clock that holds its timer is still in place.
    stopPolling();
    vi.useRealTimers();
  });
}

/** Answers the list to which the requests are added, but for the pings. */
export function serve(
  answer: (request: OnlineRequestEnvelope, earlier: number) => Answer,
  ping: object = GOOD_PING,
): OnlineRequestEnvelope[] {
  // The returned array is the live one and grows as requests arrive.
  const requests: OnlineRequestEnvelope[] = [];
  vi.stubGlobal(
    'fetch',
    vi.fn(async (_address: string, { body, signal }: RequestInit) => {
      const request: OnlineRequestEnvelope = JSON.parse(String(body));
      // push returns the new length, so the first request gets 0 as its count of earlier ones.
      // Pings are neither listed nor counted.
      const given = request.operation === 'ping' ? ping : answer(request, requests.push(request) - 1);
      // Stays open until the request is aborted and then fails with the abort reason, as fetch
      // does.
      if (given === 'silence')
        return new Promise((_resolve, reject) =>
          signal?.addEventListener('abort', () => reject(signal.reason)),
        );
      // Thrown inside an async function, it reaches the caller as a rejected fetch.
      if (given instanceof Error) throw given;
      return given instanceof Response ? given : Response.json(given);
    }),
  );
  return requests;
}

export const refusal = (status: number, error: string, code = ''): Response =>
  Response.json({ ok: false, error, code }, { status });

/**
 * Seats a player without any request: the seat is remembered for later reloads and the room is put
 * on the page at once.
 */
export function sitIn(room: OnlineRoom, side: OnlineSide = 'left', playerId = OWNER.playerId): void {
  remember(room.roomId, playerId, side);
  uiState.currentRoom = { ...room, viewerSide: side };
}

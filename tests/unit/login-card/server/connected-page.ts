// A page with the login card's module and a real game server behind it, over a line that a test can disturb.
import { cpSync, renameSync, rmSync } from 'node:fs';
import type { Window } from 'happy-dom';
import { afterEach, beforeEach, vi } from 'vitest';
import { recordOf, recordsOf } from '../../../../game/base/json.ts';
import type { LoginCardPayload } from '../../../../game/login-card/types.ts';
import { startServer, type TestServer } from '../../server/server-fixture.ts';

type Disturbance = (send: () => Promise<Response>, signal: AbortSignal | undefined) => Promise<Response>;

export const AWAY: Disturbance = () => Promise.reject(new TypeError('Failed to fetch'));
export const ANSWER_LOST: Disturbance = (send, signal) => send().then(() => AWAY(send, signal));
export const SILENT: Disturbance = (_send, signal) =>
  new Promise((_answer, fail) => signal?.addEventListener('abort', () => fail(signal.reason)));

/** The server acts at once; its answer arrives when the test lets it. */
export function lateAnswer() {
  let [arrive, noteHandled] = [() => {}, () => {}];
  const arrival = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  const handled = new Promise<void>((resolve) => {
    noteHandled = resolve;
  });
  const disturbance: Disturbance = async (send) => {
    const response = await send();
    noteHandled();
    await arrival;
    return response;
  };
  return { disturbance, handled, arrive };
}

export const line = {
  /** Paths, in the order in which they were asked. */
  asked: [] as string[],
  disturbances: [] as { part: string; disturbance: Disturbance }[],
  /** For the next request whose path holds this part. */
  disturb(part: string, disturbance: Disturbance): void {
    line.disturbances.push({ part, disturbance });
  },
  count: (ending: string): number => line.asked.filter((path) => path.endsWith(ending)).length,
};

export let server: TestServer;
export let page: Awaited<ReturnType<typeof loadModules>>;
export const alerts: string[] = [];

export function connectPage(): void {
  const { fetch } = globalThis;
  beforeEach(async () => {
    server = await startServer();
    (window as unknown as Window).happyDOM.setURL(server.origin);
    Object.assign(line, { asked: [], disturbances: [] });
    alerts.length = 0;
    vi.stubGlobal('alert', (message: string) => alerts.push(message));
    vi.stubGlobal('fetch', (address: string, request: RequestInit) => {
      const { pathname, href } = new URL(address, server.origin);
      line.asked.push(pathname);
      const send = () => fetch(href, request);
      const place = line.disturbances.findIndex(({ part }) => pathname.includes(part));
      const [found] = place < 0 ? [] : line.disturbances.splice(place, 1);
      return found ? found.disturbance(send, request.signal ?? undefined) : send();
    });
    page = await loadModules();
  });
  afterEach(async () => {
    vi.useRealTimers();
    // As it was loaded, without a card: what it still saves would come into the next test's phone and storage.
    page.returnToSession(page.session);
    await server.stop();
  });
}

export async function restartServer(): Promise<void> {
  server = await server.restart();
}

/** Answers how to bring the server back with its data as it is now. */
export function copyServerData(): () => Promise<void> {
  const copy = `${server.dataFolder}-copy`;
  cpSync(server.dataFolder, copy, { recursive: true });
  return async () => {
    rmSync(server.dataFolder, { recursive: true });
    renameSync(copy, server.dataFolder);
    await restartServer();
  };
}

export function load(written: object): LoginCardPayload {
  const payload = page.sanitizeLoginCardPayload(written, Date.now());
  page.beginCardSession(payload, null);
  return payload;
}

/** An old card, loaded and given its account. */
export async function loadWithAccount(written: object = {}): Promise<LoginCardPayload> {
  const payload = load({ ownerId: '旧卡/1', nickname: '阿霜', ...written });
  await page.ensureLoginCardServerAccount(payload);
  return payload;
}

/** The names of the characters that the server holds for the card. */
export async function namesOnServer(payload: LoginCardPayload): Promise<unknown[]> {
  const { data } = await page.requestLoginCardServer('read', payload);
  return recordsOf(recordOf(data?.card).characters).map(({ displayName }) => displayName);
}

async function loadModules() {
  return {
    card: (await import('../../../../client/login-card/index.ts')).LoginCardModule,
    ...(await import('../../../../client/login-card/card/persist.ts')),
    ...(await import('../../../../client/login-card/issuing/orders.ts')),
    ...(await import('../../../../client/login-card/server/account.ts')),
    ...(await import('../../../../client/login-card/server/account-requests.ts')),
    ...(await import('../../../../client/login-card/server/competition-requests.ts')),
    ...(await import('../../../../client/login-card/server/deletions.ts')),
    ...(await import('../../../../client/login-card/server/sync.ts')),
    ...(await import('../../../../client/login-card/server/transport.ts')),
    ...(await import('../../../../client/login-card/session/session.ts')),
    ...(await import('../../../../client/platform/deployment.ts')),
    ...(await import('../../../../game/login-card/name.ts')),
    ...(await import('../../../../game/login-card/payload.ts')),
    ...(await import('../../../../game/login-card/versions.ts')),
  };
}

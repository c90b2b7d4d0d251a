/*
 * Sends real HTTP requests to a server started afresh for each test and checks the status, the
 * JSON and the headers that come back. Tests put their server in one shared variable, and the hook
 * after each test stops it. Where a test also calls a server module directly, it imports that
 * module only after `startServer`, which resets the module cache; so it gets the very instance,
 * with the same memory, that answers the requests. Time limits are tested by replacing `Date.now`,
 * not by waiting.
 */
import { mkdirSync, mkdtempSync, symlinkSync, writeFileSync } from 'node:fs';
import { request as httpRequest } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { startServer, type TestServer } from './server-fixture.ts';

let server: TestServer;
// Runs after a failed test too, so the port is freed and the data folder removed either way.
afterEach(() => server.stop());

describe('the entry queue', () => {
  // Asking is also joining: the first poll with a new ticket gives it its place. The ticket goes
  // into the address unescaped, so it must consist of characters that are plain in a query.
  const poll = (ticket: string) => server.ask(`/api/bootstrap-admission?ticket=${ticket}`);

  it('lets in as many as may start at once, the others in the order in which they came', async () => {
    server = await startServer({ ADMIT_AT_ONCE: '1' });
    expect((await poll('bootstrap-first')).body).toMatchObject({ admitted: true, ticket: 'bootstrap-first' });
    expect(await poll('bootstrap-second')).toMatchObject({ status: 202, body: { queuePosition: 1 } });
    expect(await poll('bootstrap-third')).toMatchObject({ status: 202, body: { queuePosition: 2 } });
    expect((await poll('bootstrap-first')).body.admitted).toBe(true); // asked again after a reload

    // Frees the only slot. Without this report the second ticket would go on waiting.
    await server.ask('/api/bootstrap-admission', { complete: true, ticket: 'bootstrap-first' });
    // The third asks before the second on purpose: the slot is free, but it belongs to the head of
    // the line and not to whoever polls first, so the position stays 2.
    expect(await poll('bootstrap-third')).toMatchObject({ status: 202, body: { queuePosition: 2 } });
    expect((await poll('bootstrap-second')).body.admitted).toBe(true);
  });

  it('is not held up by a start-up that never reports back, nor by one who has left the line', async () => {
    server = await startServer({ ADMIT_AT_ONCE: '1' });
    // The first ticket takes the only slot and never completes; the second waits behind it and
    // never polls again.
    for (const ticket of ['bootstrap-stuck', 'bootstrap-gone']) await poll(ticket);
    // From here the clock stands still 91 seconds ahead, so the time allowed for a start-up and
    // the time a silent ticket keeps its place must both be shorter than that.
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 91_000);
    expect((await poll('bootstrap-later')).body.admitted).toBe(true);
  });
});

describe('a device that proves itself', () => {
  const installationId = 'installation-0001';

  async function makeKey() {
    // `false` makes only the private key unexportable; the public key of a generated pair can
    // still be exported, which registration needs.
    const pair = await crypto.subtle.generateKey({ name: 'ECDSA', namedCurve: 'P-256' }, false, [
      'sign',
      'verify',
    ]);
    return { pair, publicKeyJwk: await crypto.subtle.exportKey('jwk', pair.publicKey) };
  }

  // The order of the fields matters: `prove` joins their values as they stand here, and the server
  // must build the same text to check the signature.
  const request = { method: 'POST', path: '/api/ai', requestId: 'r-1', bodyHash: 'h' };

  /** Asks for a challenge, and signs the request with it. */
  async function prove(key: CryptoKey) {
    const { body: challenge } = await server.ask('/api/device-installations/challenge', { installationId });
    // Six lines are signed: `POST`, `/api/ai`, `r-1`, `h`, then the nonce and the time of issue
    // from the challenge.
    const text = [...Object.values(request), challenge.nonce, challenge.issuedAt].join('\n');
    const algorithm = { name: 'ECDSA', hash: 'SHA-256' };
    const signature = await crypto.subtle.sign(algorithm, key, new TextEncoder().encode(text));
    return {
      installationId,
      ...challenge,
      ...request,
      signature: Buffer.from(signature).toString('base64url'),
    };
  }

  it('gets an assertion for a signed request, once a challenge', async () => {
    server = await startServer();
    const { pair, publicKeyJwk } = await makeKey();
    await server.ask('/api/device-installations/register', { installationId, platform: 'web', publicKeyJwk });
    // Both challenges are fetched before either is used, so the last check can show that spending
    // one leaves the other valid.
    const [proof, another] = [await prove(pair.privateKey), await prove(pair.privateKey)];
    const { body: proven } = await server.ask('/api/device-installations/verify', proof);
    expect(proven).toMatchObject({ ok: true, installationPrefix: 'installa' });

    const { isAsserted } = await import('../../../server/device-installations.ts');
    const assertion = String(proven.requestAssertion);
    expect(isAsserted(assertion, request)).toBe(true);
    expect(isAsserted(assertion, { ...request, path: '/api/other' })).toBe(false);
    // The last character gives way to one that takes three bytes in UTF-8. The string is as long
    // as before but its bytes are not, and the answer must still be `false`, not an exception.
    expect(isAsserted(`${assertion.slice(0, -1)}咒`, request)).toBe(false);
    // Only the next reading of the clock is replaced. It gives the exact moment of expiry, at
    // which the assertion must already be void.
    vi.spyOn(Date, 'now').mockReturnValueOnce(Number(proven.assertionExpiresAt));
    expect(isAsserted(assertion, request)).toBe(false);

    expect(await server.ask('/api/device-installations/verify', proof)).toMatchObject({
      status: 401,
      body: { ok: false, reasonCode: 'challenge-expired' },
    });
    expect((await server.ask('/api/device-installations/verify', another)).status).toBe(200);
  });

  it('gets none with another key, or for another request than it has signed', async () => {
    server = await startServer();
    const [own, foreign] = [await makeKey(), await makeKey()];
    await server.ask('/api/device-installations/register', {
      installationId,
      publicKeyJwk: own.publicKeyJwk,
    });
    // The first proof signs the right text with a key that was not registered; the second has the
    // right key, but its `bodyHash` is changed after signing.
    for (const forged of [
      await prove(foreign.pair.privateKey),
      { ...(await prove(own.pair.privateKey)), bodyHash: 'another' },
    ])
      expect(await server.ask('/api/device-installations/verify', forged)).toMatchObject({
        status: 401,
        body: { reasonCode: 'invalid-signature' },
      });
  });

  it('keeps its key: nobody else can register under its id', async () => {
    server = await startServer();
    const first = await makeKey();
    const second = await makeKey();
    const register = ({ publicKeyJwk }: { publicKeyJwk: object }) =>
      server.ask('/api/device-installations/register', { installationId, publicKeyJwk });
    // A key refused for its curve must not occupy the id, or the registration on the next line
    // would fail.
    expect((await register({ publicKeyJwk: { ...first.publicKeyJwk, crv: 'P-384' } })).status).toBe(400);
    expect((await register(first)).status).toBe(200);
    // Repeating the same key is no conflict, so a device may register again; only a different key
    // gets 409.
    expect((await register(first)).status).toBe(200);
    expect(await register(second)).toMatchObject({ status: 409, body: { ok: false } });
  });
});

it('counts the openings of a site in all and by the day', async () => {
  server = await startServer();
  const open = async (dayKey: string) => {
    const { totalCount, todayCount } = (await server.ask('/api/usage-stats', { site: 'a', dayKey })).body;
    return [totalCount, todayCount];
  };
  expect(await open('2026-01-01')).toEqual([1, 1]);
  expect(await open('2026-01-02')).toEqual([2, 1]);
  expect(await open('2026-01-02')).toEqual([3, 2]);
  expect(await open('2026-01-01')).toEqual([4, 0]); // a clock that is behind
  expect(await open('9999-99-99')).toEqual([5, 0]); // and one that is far ahead
  // The two odd days raised the total to 5 but left the current day alone: its count goes on from
  // 2 to 3. Had `9999-99-99` become the current day, this would give 0.
  expect(await open('2026-01-02')).toEqual([6, 3]);
  // Without a body this is a GET, which reads the counts and adds nothing.
  const read = await server.ask('/api/usage-stats?site=a&dayKey=2026-01-02');
  expect(read.body).toMatchObject({ totalCount: 6, todayCount: 3 });
});

describe('the administrator session', () => {
  const USED = '/monitor.html#used';

  it('opens with the printed address, once', async () => {
    server = await startServer({ ADMIN_NAME: '值班员' });
    const { adminEntryPath } = await import('../../../server/admin-session.ts');
    expect((await server.ask('/api/admin/auth')).status).toBe(401);
    // `manual` keeps `fetch` from following the redirect, so its headers can be read. The wrong
    // code comes first, which shows that a bad guess does not use up the real one.
    const guess = await fetch(`${server.origin}/api/admin/enter?code=guess`, { redirect: 'manual' });
    expect([guess.headers.get('location'), guess.headers.get('set-cookie')]).toEqual([USED, null]);
    const address = `${server.origin}${adminEntryPath()}`;
    const entered = await fetch(address, { redirect: 'manual' });
    // `fetch` keeps no cookies here, so the name and value are cut off before the attributes and
    // sent back by hand.
    const cookie = entered.headers.get('set-cookie')?.split(';')[0] ?? '';
    const session = await fetch(`${server.origin}/api/admin/auth`, { headers: { cookie } });
    expect(await session.json()).toEqual({ ok: true, username: '值班员' });
    const again = await fetch(address, { redirect: 'manual' });
    expect([again.headers.get('location'), again.headers.get('set-cookie')]).toEqual([USED, null]);
  });

  it('opens again for whoever has the password, and not for whoever tries them all', async () => {
    server = await startServer({ ADMIN_NAME: '值班员', ADMIN_PASSWORD: '末班车' });
    const enter = (password: string) =>
      fetch(`${server.origin}/api/admin/enter`, { method: 'POST', body: JSON.stringify({ password }) });
    const entered = await enter('末班车');
    const cookie = entered.headers.get('set-cookie')?.split(';')[0] ?? '';
    expect((await fetch(`${server.origin}/api/admin/auth`, { headers: { cookie } })).status).toBe(200);
    expect((await enter('首班车')).status).toBe(403);
    // The right password is refused too, straight after a wrong one; otherwise the limit would not
    // slow down someone going through a list.
    expect((await enter('末班车')).status).toBe(429);
  });
});

describe('requests that make no sense', () => {
  // `undefined` sends a GET, a string goes out as it is, and an object is sent as JSON. Hence `{}`
  // is enough to make a POST that `/api/admin/auth` does not take.
  it.each([
    ['/api/bootstrap-admission', undefined, 400, 'invalid-ticket'],
    ['/api/bootstrap-admission', 'not json', 400, 'invalid-json'],
    ['/api/usage-stats', { site: 'a', dayKey: 'today' }, 400, 'invalid-field'],
    ['/api/device-installations/register', { installationId: 'installation-1' }, 400, 'invalid-public-key'],
    ['/api/device-installations/challenge', { installationId: 'nobody-known' }, 404, 'installation-unknown'],
    ['/api/admin/auth', {}, 405, 'method-not-allowed'],
    ['/api/usage-stats', { site: 'x'.repeat(70_000) }, 413, 'body-too-large'],
  ])('%s with %j is refused with %i', async (path, body, status, reasonCode) => {
    server = await startServer();
    expect(await server.ask(path, body)).toMatchObject({ status, body: { ok: false, reasonCode } });
    expect((await server.ask('/api/usage-stats')).status).toBe(200); // and the server goes on
  });
});

describe("the site's files", () => {
  /** Sends the path as it stands; fetch would tidy it up first. */
  const statusOf = (path: string) =>
    new Promise((answer) => {
      const { hostname, port } = new URL(server.origin);
      httpRequest({ hostname, port, path }, (response) => {
        // The body has to be drained even though nobody reads it, or the response would never end.
        response.resume();
        answer(response.statusCode);
      }).end();
    });

  it('are served with their type, and nothing outside their folder is', async () => {
    const folder = mkdtempSync(join(tmpdir(), 'site-'));
    const site = join(folder, 'site');
    mkdirSync(site);
    writeFileSync(join(site, 'index.html'), '<h1>转盘</h1>');
    // A real file just outside the site, so that a 404 below means refusal and not a missing file.
    writeFileSync(join(folder, 'secret.txt'), 'secret');
    // The link's own path lies inside the site; only its target gives it away.
    symlinkSync(join(folder, 'secret.txt'), join(site, 'link.txt'));
    server = await startServer({}, site);

    const page = await fetch(`${server.origin}/`);
    expect(page.headers.get('content-type')).toBe('text/html; charset=utf-8');
    expect(await page.text()).toBe('<h1>转盘</h1>');
    const known = { headers: { 'if-none-match': page.headers.get('etag') ?? '' } };
    expect((await fetch(`${server.origin}/`, known)).status).toBe(304);
    expect(await statusOf('/preview/')).toBe(200);
    // Besides the ways out of the folder, two paths are malformed: `%00` decodes to a null
    // character, which Node's file functions reject, and a lone `%` cannot be decoded at all. Both
    // must end in a plain 404.
    for (const path of [
      '/../secret.txt',
      '/%2e%2e/secret.txt',
      '/..%2fsecret.txt',
      '/link.txt',
      '/%00',
      '/%',
    ])
      expect(await statusOf(path), path).toBe(404);
  });
});

// The page asks a real server over a real socket: the game's own, or one that misbehaves.
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import {
  pickDuelCpuHandActionsCloudFirst,
  shouldUseDuelCloudCpuPlanner,
} from '../../../../client/duel/runtime/cloud-planner.ts';
import type { CpuPlanRequest } from '../../../../game/duel/reports/cpu-plan-request.ts';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { handleApi } from '../../../../server/api.ts';
import { loadShippedDuel, shippedBattle } from '../../duel/shipped.ts';

let battle: DuelBattle;
// Planning writes its choice and its log into the battle, so each test gets a new one, built after
// the duel's data is loaded.
beforeEach(() => {
  loadShippedDuel();
  battle = shippedBattle('fenstrow_caldrewe_velin', 'fenstrow_caldrewe_velin', { cpuComputeMode: 'auto' });
});

async function serve(listener: RequestListener): Promise<string> {
  const server = createServer(listener);
  // Port 0 lets the system pick a free port, which is known only once the server listens; hence
  // the wait before the address is read.
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  onTestFinished(() => {
    // A silent server leaves its request open, and close alone would wait for that connection.
    server.closeAllConnections();
    server.close();
  });
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  // The page claims port 8787, but its origin leads to the server just started, and the requests
  // go to the origin.
  vi.stubGlobal('window', { location: { protocol: 'http:', hostname: '127.0.0.1', port: '8787', origin } });
  vi.stubGlobal('document', { documentElement: { dataset: {} } });
  return origin;
}

/**
 * Turns a reply into a whole server: it reads the request's JSON, hands it to the reply and sends
 * back what that returns. So an answer can name cards from the very request that it answers.
 */
const answering =
  (reply: (request: CpuPlanRequest) => unknown): RequestListener =>
  async (request, response) =>
    response.end(JSON.stringify(reply((await json(request)) as CpuPlanRequest)));

const firstPlayable = ({ candidates }: CpuPlanRequest) => candidates.find(({ available }) => available)?.id;

it('picks what the game’s server chose', async () => {
  const apiBase = await serve(handleApi);
  const picks = await pickDuelCpuHandActionsCloudFirst(battle, { difficulty: 'hard' });
  // The log names the origin as apiBase, and each picked card must be among the ids that the
  // server sent.
  expect(battle.cpuPlannerLog).toMatchObject({
    source: 'cloud',
    computeMode: 'auto',
    apiBase,
    difficulty: 'hard',
    actionIds: expect.arrayContaining(picks.map(({ id }) => id)),
    finalSelectedCount: 3,
  });
});

it('picks the cards that it knows of an answer, and notes the others', async () => {
  await serve(
    answering((request) => ({
      ok: true,
      actionIds: ['nobody', firstPlayable(request)],
      log: { source: 'me' },
    })),
  );
  expect(await pickDuelCpuHandActionsCloudFirst(battle)).toHaveLength(1);
  // The server's log says that its source is “me”, but the page's own word for it stays. The
  // unknown id is noted as a failure without spoiling the valid pick beside it.
  expect(battle.cpuPlannerLog).toMatchObject({
    source: 'cloud',
    selectionFailures: [{ actionId: 'nobody', reason: 'candidate-not-found' }],
  });
});

// The last value is the trace that the failure leaves in the log. A refusal keeps the server's own
// words, even when it brings ids along. “No plan” is a list of the wrong kind, while
// “selection-empty” is a proper list in which no id is known.
it.each<[string, RequestListener, RegExp]>([
  ['is silent', () => {}, /abort/i],
  ['hangs up', (request) => request.destroy(), /fetch failed/],
  ['answers 503', (_request, response) => response.writeHead(503).end(), /^cloud-cpu-plan-503$/],
  ['answers no JSON', (_request, response) => response.end('<html>'), /JSON/],
  ['refuses', answering(() => ({ ok: false, error: '休息中', actionIds: ['any'] })), /^休息中$/],
  ['has no plan', answering(() => ({ ok: true, actionIds: 'all' })), /^cloud-cpu-empty-plan$/],
  [
    'names unknown cards',
    answering(() => ({ ok: true, actionIds: ['x', null] })),
    /^cloud-cpu-selection-empty$/,
  ],
])('plans by itself when the server %s', async (_name, listener, cloudError) => {
  await serve(listener);
  // The player of the page notices no gap: the local plan picks three cards as the server's would.
  expect(await pickDuelCpuHandActionsCloudFirst(battle)).toHaveLength(3);
  expect(battle.cpuPlannerLog).toMatchObject({
    source: 'local-fallback',
    cloudError: expect.stringMatching(cloudError),
    finalSelectedCount: 3,
  });
});

it('discards before it asks, so that the answer can be picked in every turn', async () => {
  await serve(handleApi);
  // The round is moved on by hand while the battle stays the same, so what one plan did to the
  // hand is still there for the next.
  for (; battle.round < 4; battle.round += 1) {
    await pickDuelCpuHandActionsCloudFirst(battle);
    expect(battle.cpuPlannerLog).toMatchObject({ source: 'cloud', finalSelectedCount: 3 });
  }
});

it.each<[string, RequestListener]>([
  ['an answer', handleApi],
  ['a failure', (_request, response) => response.writeHead(503).end()],
])('drops %s that nobody waits for any more', async (_name, listener) => {
  await serve(listener);
  // isWanted says no from the start, so the reply comes to nobody. After a failure the local plan
  // must stay out as well, or it would choose cards for a turn that is over.
  expect(await pickDuelCpuHandActionsCloudFirst(battle, { isWanted: () => false })).toEqual([]);
  expect([battle.selectedHandActions.right, battle.cpuPlannerLog]).toEqual([[], undefined]);
});

describe('whether the server is asked', () => {
  // The battle from the setup has the mode auto. With it a local address is asked on port 8787 but
  // not on 5173, and a page opened from a file has no server to ask. The mode local and an online
  // battle rule the server out even on a public host.
  it.each<[string, Partial<DuelBattle>, boolean]>([
    ['https://game.example/', {}, true],
    ['http://localhost:8787/', { cpuComputeMode: 'cloud' }, true],
    ['https://game.example/', { cpuComputeMode: 'local' }, false],
    ['https://game.example/', { mode: 'online' }, false],
    ['http://localhost:5173/', {}, false],
    ['http://[::1]:5173/', {}, false],
    ['file:///game/index.html', {}, false],
  ])('%s with %j: %s', (address, changes, isAsked) => {
    // A URL has the protocol, hostname, port and origin of a real location, so it can stand in for
    // one; the hostname of the IPv6 row keeps its square brackets.
    vi.stubGlobal('window', { location: new URL(address) });
    expect(shouldUseDuelCloudCpuPlanner({ ...battle, ...changes })).toBe(isAsked);
  });
});

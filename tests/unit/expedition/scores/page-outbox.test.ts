// The page's outbox against the real game server.
import { afterEach, expect, it, vi } from 'vitest';
import { getDefaultVelinScoreOutbox } from '../../../../client/expedition/score-sync.ts';
import { startServer } from '../../server/server-fixture.ts';
import { submission } from './submission-fixture.ts';

// Takes the stubbed window and document away again, so that they do not reach another test.
afterEach(() => vi.unstubAllGlobals());

it('keeps a score while the server is away, and then finds it on the board', async () => {
  const server = await startServer();
  // Nothing answers at this address, so the first upload ends with status 0.
  const page = { location: new URL('http://127.0.0.1:9') };
  vi.stubGlobal('window', page);
  vi.stubGlobal('document', { documentElement: { dataset: {} } });
  const outbox = getDefaultVelinScoreOutbox();
  expect(await outbox.submit(submission())).toMatchObject({ remaining: 1, result: { status: 0 } });

  // The outbox stays the same: it must find the new address through the page at its next upload.
  page.location = new URL(server.origin);
  expect(await outbox.flush({ force: true })).toMatchObject({ synced: 1, remaining: 0 });
  expect((await outbox.leaderboard('login:甲')).data.player).toMatchObject({ bestScore: 1000 });
  // Same run, other score: the real server refuses it as a conflict.
  expect((await outbox.submit(submission({ score: 7 }))).result).toMatchObject({
    status: 409,
    conflict: true,
  });
  await server.stop();
});

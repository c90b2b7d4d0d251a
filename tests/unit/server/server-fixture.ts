// A game server for one test, on a free port, with its modules loaded afresh under the given settings.
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { vi } from 'vitest';

export interface TestServer {
  origin: string;
  dataFolder: string;
  /** Requests the path and reads the JSON answer. With a body the request is a POST, unless it says otherwise. */
  ask(
    path: string,
    body?: unknown,
    request?: { method?: string; headers?: Record<string, string> },
  ): Promise<{ status: number; body: Record<string, unknown> }>;
  /** A new server on the same port, which knows only what this one has written to the disk. */
  restart(): Promise<TestServer>;
  stop(): Promise<void>;
}

export async function startServer(
  given: Record<string, string> = {},
  site = '',
  port = 0,
): Promise<TestServer> {
  const dataFolder = given.DATA_DIR ?? mkdtempSync(join(tmpdir(), 'server-data-'));
  const environment = { TEST_SEED: '1', ...given, DATA_DIR: dataFolder };
  vi.resetModules();
  for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value);
  const { handleApi, addressOf } = await import('../../../server/api.ts');
  const { sendSiteFile } = await import('../../../server/site-files.ts');
  vi.unstubAllEnvs();
  const server = createServer(async (request, response) => {
    response.setHeader('Connection', 'close'); // or after a restart `fetch` would try a connection that is gone
    if (await handleApi(request, response)) return;
    if (!(await sendSiteFile(site, addressOf(request).pathname, request, response)))
      response.writeHead(404).end('{}');
  });
  await new Promise<void>((ready) => server.listen(port, '127.0.0.1', ready));
  const taken = (server.address() as AddressInfo).port;
  const origin = `http://127.0.0.1:${taken}`;
  const close = (): Promise<void> =>
    new Promise((closed) => {
      server.closeAllConnections();
      server.close(() => closed());
    });
  return {
    origin,
    dataFolder,
    async ask(path, body, request = {}) {
      const sent =
        body === undefined
          ? {}
          : { method: 'POST', body: typeof body === 'string' ? body : JSON.stringify(body) };
      const response = await fetch(`${origin}${path}`, { ...sent, ...request });
      return { status: response.status, body: (await response.json()) as Record<string, unknown> };
    },
    async restart() {
      await close();
      return startServer(environment, site, taken);
    },
    async stop() {
      await close();
      rmSync(dataFolder, { recursive: true, force: true });
    },
  };
}

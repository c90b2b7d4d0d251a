// A game server for one test, on a free port, with its modules loaded afresh under the given settings.
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { vi } from 'vitest';

export interface TestServer {
  origin: string;
  /** Requests the path and reads the JSON answer. */
  ask(path: string, body?: unknown): Promise<{ status: number; body: Record<string, unknown> }>;
  stop(): Promise<void>;
}

export async function startServer(environment: Record<string, string> = {}, site = ''): Promise<TestServer> {
  vi.resetModules();
  for (const [name, value] of Object.entries(environment)) vi.stubEnv(name, value);
  const { handleApi, addressOf } = await import('../../../server/api.ts');
  const { sendSiteFile } = await import('../../../server/site-files.ts');
  vi.unstubAllEnvs();
  const server = createServer(async (request, response) => {
    if (await handleApi(request, response)) return;
    if (!(await sendSiteFile(site, addressOf(request).pathname, request, response)))
      response.writeHead(404).end('{}');
  });
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return {
    origin,
    async ask(path, body) {
      const response = await fetch(
        `${origin}${path}`,
        body === undefined
          ? {}
          : { method: 'POST', body: typeof body === 'string' ? body : JSON.stringify(body) },
      );
      return { status: response.status, body: (await response.json()) as Record<string, unknown> };
    },
    stop: () =>
      new Promise((stopped) => {
        server.closeAllConnections();
        server.close(() => stopped());
      }),
  };
}

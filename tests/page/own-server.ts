// A server for one test alone, which may stop it and start it again. Its rooms deal the same hands at every run.
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { test as base } from './page-test.ts';

export interface OwnServer {
  address: string;
  stop(): Promise<void>;
  /** At the same address, and with what it has kept on disk. */
  start(): Promise<void>;
}

/** The pages of such a test come from this server. */
export const test = base.extend<{ server: OwnServer; serverSettings: Record<string, string> }>({
  serverSettings: [{}, { option: true }],
  server: async ({ serverSettings }, use, { outputDir }) => {
    let running: ChildProcess | undefined;
    const server: OwnServer = {
      address: '',
      async start() {
        const port = server.address ? new URL(server.address).port : '0';
        const env = {
          ...process.env,
          PACKING_EFFORT: '1',
          TEST_SEED: '1',
          ...serverSettings,
          PORT: port,
          DATA_DIR: `${outputDir}/server`,
        };
        const started = spawn(process.execPath, ['dist/server/main.js'], {
          env,
          stdio: ['ignore', 'pipe', 'inherit'],
        });
        running = started;
        [server.address = ''] = String(await once(started.stdout, 'data')).split('\n');
      },
      async stop() {
        if (running?.exitCode === null) await Promise.all([once(running, 'exit'), running.kill()]);
        running = undefined;
      },
    };
    await server.start();
    await use(server);
    await server.stop();
  },
  baseURL: ({ server }, use) => use(server.address),
});

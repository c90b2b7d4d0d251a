// A server for one test alone, which may stop it and start it again. Its rooms deal the same hands at every run.
import { type RunningServer, startBuiltServer } from '../../scripts/server-process.ts';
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
    let running: RunningServer | undefined;
    const server: OwnServer = {
      address: '',
      async start() {
        const env = {
          ...process.env,
          PACKING_EFFORT: '1',
          TEST_SEED: '1',
          ...serverSettings,
          DATA_DIR: `${outputDir}/server`,
        };
        const port = server.address ? new URL(server.address).port : '0';
        running = await startBuiltServer({ env, port });
        server.address = running.address;
      },
      stop: async () => running?.stop(),
    };
    await server.start();
    await use(server);
    await server.stop();
  },
  baseURL: ({ server }, use) => use(server.address),
});

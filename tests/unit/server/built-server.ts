// The server as it is shipped, in a process of its own: one that can really crash, and really be killed.
import { once } from 'node:events';
import { mkdtempSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'vite';
import { startBuiltServer } from '../../../scripts/server-process.ts';

const ROOT = resolve(import.meta.dirname, '../../..');

export interface BuiltServer {
  origin: string;
  dataFolder: string;
  /** All that it has written to its error log. */
  complaints(): string;
  /** Steps of its code since the last call. Only a server that runs with the `WORK_METER` counts them. */
  countSteps(): Promise<number>;
  kill(): Promise<void>;
}

export const WORK_METER = ['--import', pathToFileURL(join(import.meta.dirname, 'work-meter.mjs')).href];

/** Answers a new folder with the server in it, and the shipped documents beside it as its site. */
export async function buildServer(): Promise<string> {
  const folder = mkdtempSync(join(tmpdir(), 'built-server-'));
  const [ssr, outDir] = [join(ROOT, 'server/main.ts'), join(folder, 'server')];
  await build({ root: ROOT, configFile: false, logLevel: 'error', build: { ssr, outDir } });
  symlinkSync(join(ROOT, 'site/public'), join(folder, 'site'), 'junction');
  writeFileSync(join(folder, 'package.json'), '{"type":"module"}');
  return folder;
}

export async function runServer(
  folder: string,
  dataFolder = mkdtempSync(join(folder, 'data-')),
  nodeOptions: string[] = [],
): Promise<BuiltServer> {
  const server = await startBuiltServer({
    env: { DATA_DIR: dataFolder },
    script: join(folder, 'server/main.js'),
    nodeOptions,
    isQuiet: true,
  });
  return {
    origin: new URL(server.address).origin,
    dataFolder,
    complaints: server.complaints,
    async countSteps() {
      server.process.send('count');
      return Number((await once(server.process, 'message'))[0]);
    },
    kill: () => server.stop('SIGKILL'),
  };
}

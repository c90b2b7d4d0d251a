// The server as it is shipped, in a process of its own: one that can really crash, and really be killed.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'vite';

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
  const env = { PORT: '0', DATA_DIR: dataFolder };
  const running = spawn(process.execPath, [...nodeOptions, join(folder, 'server/main.js')], {
    env,
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
  });
  const ended = once(running, 'close');
  let complaints = '';
  const { stdout, stderr } = running;
  if (!stdout || !stderr) throw new Error('The server has no pipes.');
  stderr.on('data', (text) => {
    complaints += text;
  });
  const failed = ended.then(() => Promise.reject(new Error(complaints)));
  const address = String(await Promise.race([once(stdout, 'data'), failed]));
  return {
    origin: new URL(address).origin,
    dataFolder,
    complaints: () => complaints,
    async countSteps() {
      running.send('count');
      return Number((await once(running, 'message'))[0]);
    },
    async kill() {
      running.kill('SIGKILL');
      await ended;
    },
  };
}

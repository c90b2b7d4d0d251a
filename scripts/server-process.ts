// The built server in a process of its own, on a free port: for measurements, and for tests that end or replace it.
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';

interface ServerStart {
  /** All that it finds in its environment, but for the port. README.md lists its settings. */
  env: NodeJS.ProcessEnv;
  port?: string;
  script?: string;
  nodeOptions?: readonly string[];
  /** What is waited for in the lines with which it opens. */
  greeting?: RegExp;
  /** Keeps its complaints out of the terminal. */
  isQuiet?: boolean;
}

export interface RunningServer {
  /** What was waited for. */
  address: string;
  process: ChildProcess;
  /** All that it has written to its error log. */
  complaints(): string;
  stop(signal?: NodeJS.Signals): Promise<void>;
}

/** Fails with the server's own words when it does not start. */
export async function startBuiltServer({
  env,
  port = '0',
  script = 'dist/server/main.js',
  nodeOptions = [],
  greeting = /http:\S+(?=\n)/,
  isQuiet = false,
}: ServerStart): Promise<RunningServer> {
  const server = spawn(process.execPath, [...nodeOptions, script], {
    env: { ...env, PORT: port },
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
  });
  const ended = once(server, 'close');
  let complaints = '';
  server.stderr?.setEncoding('utf8').on('data', (text) => {
    complaints += text;
    if (!isQuiet) process.stderr.write(text);
  });
  const greeted = new Promise<string>((resolve) => {
    let told = '';
    server.stdout?.setEncoding('utf8').on('data', (text) => {
      told += text;
      const [found] = greeting.exec(told) ?? [];
      if (found) resolve(found);
    });
  });
  const failed = ended.then(() => Promise.reject(new Error(`The built server did not start: ${complaints}`)));
  return {
    address: await Promise.race([greeted, failed]),
    process: server,
    complaints: () => complaints,
    async stop(signal) {
      server.kill(signal);
      await ended;
    },
  };
}

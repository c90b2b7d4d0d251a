// A class that plays, and a streamer's viewers at the door: how long the built server lets them wait. Everything goes
// to a server of its own on this machine, and ends by itself.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { print } from '../harness.ts';
import { startBuiltServer } from '../server-process.ts';
import { type Arrival, arrive } from './arrival.ts';
import { playInPairs } from './players.ts';

const usage = `npm run crowd -- --players 60 --arrivals 300
  Sixty play in pairs for twenty seconds. Then three hundred come to the gate within ten, and read it for as long as
  a page waits in line.
npm run crowd -- --server ../other/dist/server/main.js
  The same with another build, to compare.`;

/**
 * Arrivals are spread evenly over this time: 300 of them come about 33 ms apart, the last after
 * some 9967 ms.
 */
const ARRIVE_WITHIN_MS = 10_000;

const { values } = parseArgs({
  options: {
    players: { type: 'string', default: '60' },
    arrivals: { type: 'string', default: '300' },
    seconds: { type: 'string', default: '20' },
    server: { type: 'string', default: 'dist/server/main.js' },
    help: { type: 'boolean', default: false },
  },
});

if (values.help) print(usage);
else await visit(values.server);

async function visit(script: string): Promise<void> {
  // The server keeps its data in a fresh temporary folder. `DATA_DIR` stands behind the spread
  // environment, so it wins over one that the shell has set.
  const dataFolder = mkdtempSync(join(tmpdir(), 'crowd-'));
  const server = await startBuiltServer({ env: { ...process.env, DATA_DIR: dataFolder }, script });
  const { address: origin } = server;
  try {
    const [players, arrivals] = [Number(values.players), Number(values.arrivals)];
    // A count of 0 skips its half of the run. The players have finished before the first visitor
    // comes, so neither measure includes the other's requests.
    if (players > 0) {
      const { polls, locks } = await playInPairs(origin, players, Number(values.seconds) * 1000);
      print(`${players} players`, describe('polls', polls), describe('locks', locks));
    }
    if (arrivals > 0) {
      // Every arrival begins at once and sleeps for its own delay; its clock starts only after
      // that sleep.
      const coming = Array.from({ length: arrivals }, (_, place) =>
        arrive(origin, (place * ARRIVE_WITHIN_MS) / arrivals),
      );
      print(`${arrivals} arrivals`, ...describeArrivals(await Promise.all(coming)));
    }
  } finally {
    // The server stops first, because it may use the folder for as long as it runs. Both steps
    // also follow a failed measurement.
    await server.stop();
    rmSync(dataFolder, { recursive: true });
  }
}

/**
 * Those who gave up are counted apart, as their times would only show how long a page is patient.
 */
function describeArrivals(arrivals: readonly Arrival[]): string[] {
  const inside = arrivals.filter(({ isIn }) => isIn);
  return [
    describe(
      'from the first request to the gate',
      inside.map(({ milliseconds }) => milliseconds),
    ),
    `  ${arrivals.length - inside.length} gave up`,
  ];
}

function describe(what: string, milliseconds: readonly number[]): string {
  // Sorts a copy and takes the value at a share of the last index. Of 60 values, 0.95 gives index
  // 56, the 57th smallest, and 1 gives the slowest. An empty list gives index -1, hence 0 ms.
  const sorted = milliseconds.toSorted((one, other) => one - other);
  const at = (share: number): string =>
    `${Math.round(sorted[Math.floor(share * (sorted.length - 1))] ?? 0)} ms`;
  return `  ${sorted.length} ${what}: half within ${at(0.5)}, 95 of 100 within ${at(0.95)}, the slowest ${at(1)}`;
}

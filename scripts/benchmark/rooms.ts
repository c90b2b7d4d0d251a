// What a turn of an online room costs the server and the wire.
import { snapshotOnlineResourceStateForReport } from '../../game/online/battle/snapshot.ts';
import { entryOf, playGauntlet } from '../gauntlets/gauntlet.ts';
import { playRooms } from '../rooms/room.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { median } from '../tally.ts';
import { millisecondLine } from './measure.ts';

/**
 * The rooms are played with the seeds 0 to 7, so a later run measures the same ones.
 */
const SEEDS = Array.from({ length: 8 }, (_, seed) => seed);

export function measureRooms(): string[] {
  loadShippedDuel();
  // All turns go into one list, so a room that lasted longer has more say in the median.
  const turns = [...playRooms(SEEDS)].flatMap((room) => room.turns);
  const times = turns.map(({ milliseconds }) => milliseconds);
  const [polls, locks] = [turns.map(({ pollBytes }) => pollBytes), turns.map(({ lockBytes }) => lockBytes)];
  return [
    millisecondLine('from the second lock to its answer, the median turn', median(times)),
    millisecondLine(`the slowest of ${turns.length}`, Math.max(...times)),
    weightLine('the answer to a poll', polls),
    weightLine('a lock', locks),
    weightLine("the battle in a boss room's last report", SEEDS.slice(0, 3).map(weighBossReport)),
  ];
}

/**
 * The fight is played to its end first, since the report is weighed with everything that has
 * gathered by then.
 */
function weighBossReport(seed: number): number {
  const { battle } = playGauntlet(entryOf(seed));
  // The mark is set after the fight, so it can change the report but not the play.
  battle.karveltGauntlet.online = true;
  return Buffer.byteLength(JSON.stringify(snapshotOnlineResourceStateForReport(battle)));
}

function weightLine(what: string, bytes: readonly number[]): string {
  // Here a kilobyte is 1024 bytes: 1536 bytes are shown as 1.5.
  const inKilobytes = (count: number): string => (count / 1024).toFixed(1);
  return `${inKilobytes(median(bytes)).padStart(9)} KB ${what}, at most ${inKilobytes(Math.max(...bytes))}`;
}

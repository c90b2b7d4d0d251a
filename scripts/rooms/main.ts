// Plays hundreds of online rooms through the server's operations on all cores and reports on them, or tells a few.
import { keysOf } from '../../game/base/json.ts';
import { simulate } from '../harness.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { add, countOf, describeTally, section, type Tally, totalOf } from '../tally.ts';
import { type PlayedRoom, playRooms } from './room.ts';

const usage = `npm run rooms -- --count 500
  Plays five hundred rooms, four at a time: 1v1 of shipped and of own characters, 2v2 and formal ones. In turn 4 one
  player reloads and somebody comes to watch. After every turn each page must have the server's battle.
npm run rooms -- --read 1 --seed 7
  Tells one from the server's log.`;

/**
 * Each tally maps a name to a number. The first three gain one per room; sums holds running
 * totals, at present only the turns.
 */
type Census = Record<'kinds' | 'winners' | 'endings' | 'sums', Tally>;

await simulate<Census, Record<never, never>>(
  {
    usage,
    size: () => 500,
    open: loadShippedDuel,
    // The same path as the count, with a list of one seed, so a room that is told has been checked
    // like the others.
    tell: (seed) => [...playRooms([seed])].map(tellRoom).join(''),
    // Takes its share of the seeds and counts each room as it finishes. A room that breaks off
    // throws out of playRooms and is not counted.
    count(seeds) {
      const census: Census = { kinds: new Map(), winners: new Map(), endings: new Map(), sums: new Map() };
      for (const { kind, battle, endReason, turns } of playRooms(seeds)) {
        add(census.kinds, kind);
        add(census.winners, battle.winnerSide);
        add(census.endings, endReason);
        add(census.sums, 'turns', turns.length);
      }
      return census;
    },
    // Adds a part into the total key by key: three wins of one side and two more in the part make
    // five.
    merge(total, part) {
      for (const name of keysOf(total)) for (const [key, count] of part[name]) add(total[name], key, count);
    },
    // Each room adds exactly one kind, so the sum of the kinds is the number of rooms and serves
    // as the base of all three sections.
    describe({ kinds, winners, endings, sums }, { seconds, cores }) {
      const rooms = totalOf(kinds);
      return [
        `${rooms} rooms of ${countOf(sums, 'turns')} turns in ${seconds.toFixed(1)} s on ${cores} cores: all ended, and every page kept in step.`,
        section('Kinds', describeTally(kinds, rooms)),
        section('Winners', describeTally(winners, rooms)),
        section('Endings', describeTally(endings, rooms)),
      ].join('\n');
    },
  },
  import.meta.url,
);

function tellRoom({ seed, kind, summary, battle }: PlayedRoom): string {
  // toReversed makes a copy, so the battle's own log keeps its order.
  const log = battle.resourceLog.toReversed().map(({ title, detail }) => `  ${title}：${detail}`);
  return [`Seed ${seed}, ${kind}: ${battle.left.name} against ${battle.right.name}`, ...log, summary].join(
    '\n',
  );
}

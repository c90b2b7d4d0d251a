// Has the game server's planner try out its cards in thousands of duels, and writes down what each of them has brought.
import { writeFileSync } from 'node:fs';
import { randomPick, randomSample, seededRandom } from '../../game/base/random.ts';
import { planTurn } from '../../server/duel-cpu-plan.ts';
import type { Duel } from '../duels/duel.ts';
import { listRoster } from '../duels/fighters.ts';
import type { Match } from '../duels/match.ts';
import { playDuelAgainstServer } from '../duels/server-planner.ts';
import { simulate } from '../harness.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { explainTurns, type PlayedTurn } from './explain.ts';

/**
 * Measures the worth of cards by experiment. Each seed yields one duel between fighters of equal
 * grade, in which the right side plans from a random part of its hand; each turn then becomes a
 * record of what was played and how the lead moved. `simulate` gathers the records of all seeds,
 * and `explainTurns` turns them into worths, which are written to the file that the planner learns
 * from.
 */
const usage = `npm run experience -- --count 30000
  Fights that many duels between equals and writes server/card-experience.json anew, by which the server's hard level
  plans. What it knows already decides what it tries, so a second run knows more than the first.`;

const FILE = 'server/card-experience.json';
/** The planner sees only this share of its hand, another one every turn, so that each card is played at times. */
const SEEN = 0.6;
/** All that a card does shows within so many turns. */
const TURNS_COUNTED = 2;
/** Worths are in HP of a body of this size. */
const BODY = 300;

await simulate<PlayedTurn[], Record<string, string>>(
  {
    usage,
    open: loadShippedDuel,
    tell: (seed) => JSON.stringify(tryCards(seed), null, 2),
    count: (seeds) => seeds.flatMap(tryCards),
    // Pushed one at a time, because spreading a very long part into a single call can exceed the
    // limit on arguments.
    merge(total, part) {
      for (const turn of part) total.push(turn);
    },
    // Describing has a side effect: it overwrites the file. The JSON is put together by hand to
    // keep each card on one line.
    describe(turns) {
      const worths = explainTurns(turns);
      const lines = [...worths].map(([id, worth]) => `  "${id}": [${worth.join(', ')}]`);
      writeFileSync(FILE, `{\n${lines.join(',\n')}\n}\n`);
      return `${FILE} tells of ${worths.size} cards in ${turns.length} turns.`;
    },
  },
  import.meta.url,
);

function tryCards(seed: number): PlayedTurn[] {
  // One generator serves both the draw of the fighters and the samples of each turn, so a seed
  // repeats its duel only while the order of draws stays the same.
  const random = seededRandom(`experience ${seed}`);
  const duel = playDuelAgainstServer(drawMatch(seed, random), (request) => {
    const { candidates } = request;
    // Rounded up, so 7 candidates leave 5 and a single one is kept; a hand that has candidates
    // never becomes empty.
    const seen = randomSample(random, candidates, Math.ceil(candidates.length * SEEN));
    return planTurn({ ...request, candidates: seen });
  });
  return listTurns(duel);
}

function drawMatch(seed: number, random: () => number): Match {
  const right = randomPick(random, listRoster());
  // Drawn from the full roster of that grade, so a fighter may meet itself.
  const left = randomPick(
    random,
    listRoster().filter(({ visibleGrade }) => visibleGrade === right?.visibleGrade),
  );
  if (!left || !right) throw new Error('There is nobody to fight.');
  return {
    number: seed,
    left: left.id,
    right: right.id,
    seed: `experience-${seed}`,
    startedAt: 0,
    difficulty: 'hard',
    player: 'normal',
    seat: 'left',
    tactic: 'balanced',
  };
}

function listTurns({ battle, turns }: Duel): PlayedTurn[] {
  const { p1, p2 } = battle.resourceState;
  // One state for each turn, taken before its cards are played, and a last one for the end of the
  // duel. The right side is "own" throughout.
  const states = [
    ...turns.map(({ sides: { left, right } }) => ({ own: right.hp / p2.maxHp, other: left.hp / p1.maxHp })),
    { own: p2.hp / p2.maxHp, other: p1.hp / p1.maxHp },
  ];
  // Places past the end use the final state: after 5 turns, place 6 reads state 5. With 80% of its
  // own body left against 50%, the lead is 300 × 0.3 = 90.
  const leadIn = (place: number): number => {
    const state = states[Math.min(place, turns.length)];
    return state ? BODY * (state.own - state.other) : 0;
  };
  return turns.map(({ sides: { left, right } }, place) => {
    const { own = 1, other = 1 } = states[place] ?? {};
    // A lead that goes from 90 to 150 within two turns has brought 60. The circumstances take
    // their share of that, so that a card is not credited with the strength of its fighter or an
    // open domain.
    return {
      brought: leadIn(place + TURNS_COUNTED) - leadIn(place),
      cards: right.picks.map(({ actionId }) => actionId),
      lost: { own: 1 - own, other: 1 - other },
      circumstances: {
        [battle.right.id]: 1,
        'own body': own,
        'other body': other,
        'own domain': Number(right.hasDomainOpen),
        'other domain': Number(left.hasDomainOpen),
        'first turn': Number(place === 0),
      },
    };
  });
}

// What each card is worth, so that all cards and circumstances together best explain how the turns went.
import { add, type Tally } from '../tally.ts';

export interface PlayedTurn {
  /** By how much the lead has grown. */
  brought: number;
  cards: string[];
  /** How much of its body each side had lost, as a share. */
  lost: { other: number; own: number };
  /** What else has decided it, each with its extent. */
  circumstances: Record<string, number>;
}

/** Between two fresh fighters, and what comes to it as the other side is worn down, and as one's own is. */
export type CardWorth = [fresh: number, otherWornDown: number, ownWornDown: number];

const ROUNDS = 300;
/** What was seen less often than this is hardly trusted. */
const DOUBT = 10;
/** Of a card that was played less often, nothing is told. */
const LEAST_PLAYS = 30;

export function explainTurns(turns: readonly PlayedTurn[]): Map<string, CardWorth> {
  const causes = turns.map(({ cards, lost, circumstances }) => [
    ...Object.entries(circumstances),
    ...cards.flatMap((id) => [
      [nameAspect(id, 0), 1] as const,
      [nameAspect(id, 1), lost.other] as const,
      [nameAspect(id, 2), lost.own] as const,
    ]),
  ]);
  const worths = shareOut(
    turns.map(({ brought }) => brought),
    causes,
  );
  const worthOf = (id: string, aspect: number): number => Math.round(worths.get(nameAspect(id, aspect)) ?? 0);
  const plays: Tally = new Map();
  for (const id of turns.flatMap(({ cards }) => cards)) add(plays, id);
  const known = [...plays].flatMap(([id, times]) => (times < LEAST_PLAYS ? [] : id)).sort();
  return new Map(known.map((id) => [id, [worthOf(id, 0), worthOf(id, 1), worthOf(id, 2)]]));
}

const nameAspect = (id: string, aspect: number): string => `${id} ${aspect}`;

/** One cause after the other takes its share of what the others leave unexplained, until they agree. */
function shareOut(
  outcomes: readonly number[],
  causes: readonly (readonly (readonly [cause: string, extent: number])[])[],
): Map<string, number> {
  const unexplained = [...outcomes];
  const places = new Map<string, { turn: number; extent: number }[]>();
  for (const [turn, each] of causes.entries())
    for (const [cause, extent] of each) {
      const known = places.get(cause) ?? [];
      known.push({ turn, extent });
      places.set(cause, known);
    }

  const worths = new Map<string, number>();
  for (let round = 0; round < ROUNDS; round += 1)
    for (const [cause, seen] of places) {
      const before = worths.get(cause) ?? 0;
      let owed = 0;
      let weight = DOUBT;
      for (const { turn, extent } of seen) {
        owed += extent * ((unexplained[turn] ?? 0) + extent * before);
        weight += extent ** 2;
      }
      const worth = owed / weight;
      for (const { turn, extent } of seen)
        unexplained[turn] = (unexplained[turn] ?? 0) - extent * (worth - before);
      worths.set(cause, worth);
    }
  return worths;
}

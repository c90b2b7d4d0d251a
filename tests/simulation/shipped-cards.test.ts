/*
 * Plays the actions that the fighters' pools hold through battles and checks the numbers that come
 * out. While the module loads, each fighter meets itself and its pool fills `OWNED`, one action
 * and one owner per id, which the tests share and only read. Each test makes its own battles
 * through `meet`, so nothing that is played leaks into the next battle. The last group takes two
 * owners from the same map, lets them fight, and compares the logs under equal and different
 * seeds.
 */
import { describe, expect, it } from 'vitest';
import { copyJson } from '../../game/base/json.ts';
import { seededRandom } from '../../game/base/random.ts';
import { buildDuelActionPool } from '../../game/duel/pool/pool.ts';
import { getCeCap, getHpCap } from '../../game/duel/resources/resource.ts';
import { getDuelSideResources } from '../../game/duel/sides.ts';
import { DUEL_SIDES, type DuelBattle, type DuelSide, type HeldCard } from '../../game/duel/types.ts';
import { state } from '../../game/state/state.ts';
import { isMadeUp, listFighters } from '../../scripts/duels/fighters.ts';
import { newUnit } from '../unit/duel/battle.ts';
import { openDomain } from '../unit/duel/domains/opening.ts';
import { lock, play, tryCard } from '../unit/duel/settlement/bout.ts';
import { fighter, fighterIds, loadShippedDuel, shippedBattle } from '../unit/duel/shipped.ts';

// This must run before the constants below, which read the roster and build pools while the module
// loads.
loadShippedDuel();

/** With the made-up fighters, for some constitutions are nobody's in the roster. */
const ROSTER = new Map(fighterIds().map((id) => [id, fighter(id)]));
for (const madeUp of listFighters().filter(isMadeUp)) ROSTER.set(madeUp.id, madeUp);
/**
 * Takes places 0, 8, 16 and so on, from the fighters of `fighterIds` alone.
 */
const OPPONENTS = fighterIds().filter((_, place) => place % 8 === 0);

/**
 * Each side gets its own shallow copy of the profile, so a fighter can meet itself without both
 * sides being handed one object. Anything nested in the profile is still shared.
 */
function meet(left: string, right: string, changes: Partial<DuelBattle> = {}): DuelBattle {
  const profileOf = (id: string) => ({ ...(ROSTER.get(id) ?? fighter(id)) });
  return shippedBattle(profileOf(left), profileOf(right), changes);
}

function poolOf(battle: DuelBattle, side: DuelSide = 'left') {
  const { actor, opponent } = getDuelSideResources(battle, side);
  return buildDuelActionPool(actor, opponent, battle);
}

/** Every action that any fighter's pool holds, with the first who owns it. */
const OWNED = new Map<string, { owner: string; action: HeldCard }>();
// The first owner of an id keeps it, so the order of the roster decides who plays a card that
// several fighters hold. Availability and cost are as that owner's mirror match showed them.
for (const owner of ROSTER.keys())
  for (const action of poolOf(meet(owner, owner)))
    if (!OWNED.has(action.id)) OWNED.set(action.id, { owner, action });

/**
 * The place in this list goes into the seed and into the fault message, so reordering it changes
 * the dice of the battles.
 */
const SETTINGS: ((battle: DuelBattle) => void)[] = [
  () => {},
  bringUnits,
  (battle) => openDomain(battle),
  (battle) => {
    bringUnits(battle);
    openDomain(battle, undefined, 'right');
  },
];

/**
 * Replaces whatever units the battle had with one for each side.
 */
function bringUnits(battle: DuelBattle): void {
  battle.battlefieldUnits = DUEL_SIDES.map((side) =>
    newUnit(side, { id: side, damage: 12, maintenanceCeCost: 4, tags: ['guard', 'cursed_spirit'] }),
  );
}

/**
 * Gives the path to the first number that is NaN or infinite, or undefined if there is none. With
 * a bad `hp` in the second member of the list passed below, it reads "NaN in .1.hp". It keeps no
 * note of what it has visited, so the data must not refer back to itself.
 */
function findBadNumber(value: unknown, path: string): string | undefined {
  if (typeof value === 'number') return Number.isFinite(value) ? undefined : path;
  if (typeof value !== 'object' || value === null) return undefined;
  for (const [key, member] of Object.entries(value)) {
    // The profile is left out at whatever depth it appears.
    const bad = key === 'characterCardProfile' ? undefined : findBadNumber(member, key);
    if (bad) return `${path}.${bad}`;
  }
  return undefined;
}

function isInBounds({ resourceState: { p1, p2 }, battlefieldUnits = [] }: DuelBattle): boolean {
  // Both ends are allowed. The callers add 1e-6 to the caps of hp and ce for rounding, but nothing
  // may fall below zero by even that much.
  const within = (value: number, most: number) => value >= 0 && value <= most;
  return (
    [p1, p2].every(
      (side) =>
        within(side.hp, getHpCap(side) + 1e-6) &&
        within(side.ce, getCeCap(side) + 1e-6) &&
        within(side.stability, 1) &&
        side.domain.load >= 0,
    ) && battlefieldUnits.every(({ hp, maxHp }) => within(hp, maxHp))
  );
}

describe('every shipped card', () => {
  it('has an owner who is offered it', () => {
    // Goes by `cardId`, since the keys of `OWNED` are action ids and need not match the ids in the
    // card list.
    const offered = new Set([...OWNED.values()].map(({ action }) => action.cardId));
    // The manifestation hands it over; no pool holds it.
    offered.add('card_calvenne_true_pure_love_cannon');
    // If no cards were loaded, this is undefined and fails against the empty list instead of
    // passing for nothing.
    expect(state.battleCards?.cards.map(({ id }) => id).filter((id) => !offered.has(id))).toEqual([]);
  });

  it('is played against ten opponents, with and without units and domains, and leaves sound numbers', () => {
    const faults: string[] = [];
    const neverPlayed: string[] = [];
    for (const [id, { owner, action }] of OWNED) {
      let played = 0;
      for (const opponent of OPPONENTS)
        for (const [place, arrange] of SETTINGS.entries()) {
          // Card, opponent and setting make up the seed, so one reported fault can be played again
          // without the battles before it.
          const battle = meet(owner, opponent, { rng: seededRandom(`${id} ${opponent} ${place}`) });
          arrange(battle);
          const { p1, p2 } = battle.resourceState;
          // The second time, a summon is a duplicate and a stock may be short.
          for (const selectedLast of [false, true]) {
            // Taken anew before each of the two tries, as the first may well have paid.
            const before = [p1.hp, p1.ce, p2.hp, p2.ce].join();
            const outcome = tryCard(battle, { ...action, selectedLast });
            if (!outcome.blocked) played += 1;
            // The first fault found is the one told: a bad number, then a value out of bounds,
            // then a blocked try that still changed hp or ce on either side.
            const fault =
              findBadNumber([outcome, p1, p2, battle.actionContext, battle.battlefieldUnits], 'NaN in ') ??
              (isInBounds(battle) ? undefined : 'out of bounds') ??
              (outcome.blocked && before !== [p1.hp, p1.ce, p2.hp, p2.ce].join()
                ? 'a refusal paid'
                : undefined);
            if (fault) faults.push(`${id} against ${opponent} in setting ${place}: ${fault}`);
          }
        }
      // An action has 80 tries: ten opponents, four settings, twice each. One that goes through is
      // enough, and actions without a source card or marked unavailable are not held to it.
      if (played === 0 && action.sourceCardId && action.available) neverPlayed.push(id);
    }
    // One in eight gives ten only for 73 to 80 fighters, so a roster that outgrows this must
    // change the step or the count.
    expect(OPPONENTS).toHaveLength(10);
    expect(faults.slice(0, 10)).toEqual([]);
    expect(neverPlayed).toEqual([]);
  });

  it('costs what its pool showed, and priming it changes nothing but plan, context and markers', () => {
    for (const { owner, action } of OWNED.values()) {
      if (!action.available) continue;
      const battle = meet(owner, owner);
      // The pool is built before the snapshot, so that whatever building it writes to the battle
      // is not taken for a change made by priming.
      poolOf(battle);
      // Copies all but the three members that priming may change. The copy matters: a plain
      // reference would change along with the battle and always compare equal.
      const untouched = () => {
        const {
          selectedHandActions: _plan,
          actionContext: _context,
          defensePrimeState: _marks,
          ...rest
        } = battle;
        return copyJson(rest);
      };
      const before = untouched();
      lock(battle, 'left', action);
      expect(untouched(), action.id).toEqual(before);
      // Two digits allow a difference below 0.005. An action without a shown cost gives NaN, which
      // is close to nothing, so it fails.
      expect(play(battle, action).costCe, action.id).toBeCloseTo(action.costCe ?? Number.NaN, 2);
    }
  });
});

describe('chance', () => {
  // The owners of the first two matching actions, in the order of `OWNED`.
  const [first = '', second = ''] = [...OWNED.values()]
    .filter(({ action }) => /ten_shadows_hounds|ratio_seven_three/.test(action.id))
    .map(({ owner }) => owner);

  /** Each side plays its way through the cards that it is offered. */
  function fight(changes: Partial<DuelBattle>): DuelBattle {
    const battle = meet(first, second, changes);
    // The battle's own round is the counter, and this loop is what moves it on after both sides
    // have had their turn.
    for (; battle.round < 12; battle.round += 1)
      for (const side of DUEL_SIDES) {
        const { actor } = getDuelSideResources(battle, side);
        // Filled up before each pool is built, so that neither side runs dry before the last
        // round.
        Object.assign(actor, { hp: actor.maxHp, ce: actor.maxCe });
        const open = poolOf(battle, side).filter(({ available, sourceCardId }) => available && sourceCardId);
        // Picks by round and not by chance: round 7 with five open cards takes the one at place 2.
        // With none open, the remainder is NaN, nothing is picked and the side passes.
        const picked = open[battle.round % open.length];
        if (picked) play(battle, { ...picked, selectedLast: true }, side);
      }
    return battle;
  }
  const storyOf = ({ resourceLog }: DuelBattle) => resourceLog.map(({ detail }) => detail);

  it('gives the same battle for the same seed, and another for another', () => {
    const battle = fight({ rng: seededRandom('one') });
    // A battle that hardly rolled would be alike under any seed, and the comparisons below would
    // prove little.
    expect(battle.randomLog.length).toBeGreaterThan(8);
    expect(copyJson(fight({ rng: seededRandom('one') }))).toEqual(copyJson(battle));
    expect(storyOf(fight({ rng: seededRandom('two') }))).not.toEqual(storyOf(battle));
  });

  it('rolls alike in two copies of an online battle, whatever their own dice say', () => {
    const room = { mode: 'online', onlineRoomId: 'room', onlineBattleSeed: 'shared' } as const;
    // The two dice sit at opposite ends of their range. Any roll that used them instead of the
    // shared seed would set the two logs apart.
    const here = fight({ ...room, rng: () => 0 });
    const there = fight({ ...room, rng: () => 0.99 });
    expect(there.randomLog).toEqual(here.randomLog);
    expect(storyOf(there)).toEqual(storyOf(here));
    expect(fight({ ...room, onlineBattleSeed: 'other' }).randomLog).not.toEqual(here.randomLog);
  });
});

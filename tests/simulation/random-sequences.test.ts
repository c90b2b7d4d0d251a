// Cards of all families in any order, refused ones too, through pool, priming, gate and settlement.
import { expect, it } from 'vitest';
import { randomPick, seededRandom } from '../../game/base/random.ts';
import { applyDuelSelectedHandActions } from '../../game/duel/hand/play/execution.ts';
import { primeDuelLockedDefenseActions } from '../../game/duel/settlement/priming.ts';
import { DUEL_SIDES, type DuelBattle, type DuelSide } from '../../game/duel/types.ts';
import { seat } from '../unit/duel/gates/seat.ts';
import { plan } from '../unit/duel/round/duel.ts';
import { loadShippedDuel, shippedBattle } from '../unit/duel/shipped.ts';
import {
  ALL_FAMILIES,
  type Family,
  ownerOf,
  shelveFamilyCards,
} from '../unit/duel/techniques/family-cards.ts';

/** `SEQUENCES=10000 npx vitest run random-sequences` looks further. */
const SEQUENCES = Number(process.env.SEQUENCES ?? 100);
const TURNS = 6;
/** These start full, and would show on anybody whom a rule asked about them. The blade may draw their cards. */
const HOLDERS: Record<string, readonly Family[]> = {
  drisquane: ['rope', 'copy'],
  black_bird_manipulation: ['black_bird_manipulation', 'copy'],
};

loadShippedDuel();
shelveFamilyCards();

it(
  'keeps every stock within its bounds and with its owner, and a refused card pays nothing',
  () => {
    const faults = new Set<string>();
    const outcomes = { played: new Set<string>(), refused: new Set<string>() };
    for (let sequence = 0; sequence < SEQUENCES; sequence += 1) {
      const random = seededRandom(`families ${sequence}`);
      // Three draws without their duplicates, cut to a random length. `slice` drops the fraction
      // of an end between 1 and 4, so draws a, b, a with 0.5 give two items, a and b. An empty
      // list gives an empty choice.
      const some = <Item>(items: readonly Item[]) =>
        [...new Set([1, 2, 3].flatMap(() => randomPick(random, items) ?? []))].slice(0, 1 + random() * 3);
      const families = { left: some(ALL_FAMILIES), right: some(ALL_FAMILIES) };
      // The battle draws from the same stream as the choice of cards, so the number of the
      // sequence fixes both.
      const battle = shippedBattle(ownerOf(families.left), ownerOf(families.right), {
        rng: random,
        seed: `${sequence}`,
      });

      for (; battle.round < TURNS; battle.round += 1) {
        battle.actionContext = null;
        for (const side of DUEL_SIDES) {
          const { actor, opponent, pool } = seat(battle, side);
          // Emptied before planning, so that the cards of an earlier turn do not remain selected.
          battle.selectedHandActions[side] = [];
          const actions = plan(
            battle,
            side,
            ...some(pool().filter(({ specialHandCard }) => specialHandCard)),
          );
          const blame = (fault: string) => faults.add(`${fault}: ${actions.map(({ id }) => id)}`);

          // Taken before priming, since both checks of payment compare with it: locking must not
          // change a stock, and a refusal must leave what was there before the lock.
          const before = describeHoldings(battle, side);
          primeDuelLockedDefenseActions(actions, actor, opponent, battle);
          if (hasPaid(battle, side, before)) blame('paid when locked');
          const { applied } = applyDuelSelectedHandActions(actor, opponent, battle, { actions });
          if (!applied && hasPaid(battle, side, before)) blame('paid when refused');
          for (const fault of findFaults(battle, side, families[side])) blame(fault);
          for (const { id } of actions) outcomes[applied ? 'played' : 'refused'].add(id);
        }
      }
    }
    // Ten are enough to read; the set has already merged equal faults.
    expect([...faults].slice(0, 10)).toEqual([]);
    // More than 40 different cards have to be played and more than 40 refused, or one half of the
    // rule would go nearly untested.
    expect(Math.min(outcomes.played.size, outcomes.refused.size)).toBeGreaterThan(40);
  },
  // A busy machine takes more than a second for each.
  SEQUENCES * 10_000,
);

/**
 * The address joins namespace and id, so equal ids in two namespaces stay apart. A side without
 * counters gives an empty list.
 */
function listCounters({ counterState }: DuelBattle, side: DuelSide) {
  return Object.entries(counterState?.sides[side] ?? {}).flatMap(([namespace, counters]) =>
    Object.values(counters).map((counter) => ({ ...counter, address: `${namespace}:${counter.id}` })),
  );
}

function describeHoldings(battle: DuelBattle, side: DuelSide): Map<string, number> {
  const { hp, ce } = seat(battle, side).actor;
  const stocks = listCounters(battle, side).map(({ address, value }) => [address, value] as const);
  return new Map([['hp', hp], ['ce', ce], ...stocks]);
}

/**
 * Reports a change in either direction, a gain as well as a loss. A counter that is gone differs
 * from its old value and counts; one that first appears afterwards does not, because the walk goes
 * over `before`.
 */
function hasPaid(battle: DuelBattle, side: DuelSide, before: ReadonlyMap<string, number>): boolean {
  const after = describeHoldings(battle, side);
  return [...before].some(([name, value]) => after.get(name) !== value);
}

/**
 * Gathers the names of stocks outside their bounds, of stocks that are not finite, and of
 * namespaces in HOLDERS whose counters show on a side with none of the families listed there. The
 * negated comparison catches NaN as well. A side with copy may show both namespaces.
 */
function findFaults(battle: DuelBattle, side: DuelSide, families: readonly Family[]): string[] {
  const counters = listCounters(battle, side);
  const unbounded = counters.filter(({ value, min, max }) => !(value >= min && value <= max));
  const broken = [...describeHoldings(battle, side)].filter(([, value]) => !Number.isFinite(value));
  const foreign = Object.entries(HOLDERS).filter(
    ([namespace, holders]) =>
      !holders.some((family) => families.includes(family)) &&
      counters.some(({ address }) => address.startsWith(namespace)),
  );
  return [...unbounded.map(({ address }) => address), ...[...broken, ...foreign].map(([name]) => name)];
}

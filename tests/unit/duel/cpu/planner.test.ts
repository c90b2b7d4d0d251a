/*
 * Runs the hand planner on small made-up situations and reads its decision from the log. The first
 * group covers the shortcut for a certain kill, the second the search that runs when there is
 * none, the third what the difficulty levels change. Made-up cards with plain numbers keep the
 * expected plan easy to work out by hand.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { getDuelCpuDifficultyConfig } from '../../../../game/duel/cpu/difficulty.ts';
import { type PlanOptions, planDuelCpuHandSequence } from '../../../../game/duel/cpu/planner.ts';
import { askGateBehind } from '../../../../game/duel/cpu/sequence.ts';
import type { Situation } from '../../../../game/duel/cpu/situation.ts';
import type { DuelAction } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { loadShippedDuel } from '../shipped.ts';
import { blow, situationOf } from './table.ts';

beforeEach(loadShippedDuel);

const plan = (now: Situation, options?: PlanOptions) => planDuelCpuHandSequence(now, options).log;
/**
 * Each jab is one weaker than the last, 20, 19, 18 and so on, so the best choice among them has no
 * ties.
 */
const jabs = (count: number) => Array.from({ length: count }, (_, place) => blow(`jab${place}`, 20 - place));

describe('a kill', () => {
  it('takes the hardest blows, and no more than it needs', () => {
    // 90 + 50 = 140 covers the 120 health, so the blow of 40 stays out and the target drops to two
    // cards.
    expect(plan(situationOf([blow('a', 40), blow('b', 90), blow('c', 50)], {}, { hp: 120 }))).toMatchObject({
      fastPath: 'lethal-confirmed',
      actionIds: ['b', 'c'],
      score: 140,
      targetSelections: 2,
    });
  });

  it('that three cards cannot bring about is left to the search', () => {
    // All five jabs would make 90, but the best three make only 57 of the 80 needed. The strategy
    // is still KILL, without the fast path.
    const log = plan(situationOf(jabs(5), {}, { hp: 80 }));
    expect(log).toMatchObject({ strategy: 'KILL', actionIds: ['jab0', 'jab1', 'jab2'], selectedCount: 3 });
    expect(log.fastPath).toBeUndefined();
  });
});

describe('the search', () => {
  // A curse from the stock, free of charge. Five of them may go out in one plan, beyond the three
  // cards that the other plans keep to.
  const curse = (id: string): DuelAction => ({
    id,
    tags: ['咒灵库存'],
    ceCost: 0,
    summonSpec: { unitCardId: id },
  });
  const curses = ['c1', 'c2', 'c3', 'c4', 'c5'];

  // The expected ids are in playing order. In the second row a and b would cost 140 energy
  // together, so the weak c joins a instead.
  it.each<[string, DuelAction[], string[]]>([
    [
      'sets up before it strikes',
      [blow('fist', 30), { id: 'focus', ceCost: 0, effects: { outgoingScale: 1.2 } }],
      ['focus', 'fist'],
    ],
    [
      'stays within its cursed energy',
      [blow('a', 90, { ceCost: 70 }), blow('b', 80, { ceCost: 70 }), blow('c', 10)],
      ['c', 'a'],
    ],
    ['plays a critical card alone', [blow('all', 300, { risk: 'critical' }), ...jabs(2)], ['all']],
    [
      'plays an exclusive card alone',
      [...jabs(2), blow('solo', 300, { exclusiveHandSelection: true })],
      ['solo'],
    ],
    ['releases five stocked curses at once', [...jabs(1), ...curses.map(curse)], curses],
  ])('%s', (_name, cards, actionIds) => {
    expect(plan(situationOf(cards), { difficulty: 'hard' }).actionIds).toEqual(actionIds);
  });

  it('guards when it is low', () => {
    const cards = [...jabs(3), { id: 'guard', ceCost: 0, block: 6 }, blow('heavy', 60)];
    // The same cards at two levels of health, so only the danger can bring the guard into the
    // plan.
    const guardsAt = (hp: number) => plan(situationOf(cards, { hp })).actionIds.includes('guard');
    expect([100, 30].map(guardsAt)).toEqual([false, true]);
  });

  it('says so when nothing can be played', () => {
    expect(plan(situationOf([blow('dear', 50, { ceCost: 500 })]))).toMatchObject({
      reason: 'no-playable-hand-actions',
      actionIds: [],
      targetSelections: 0,
    });
  });

  // On hard, 18 energy is just enough to aim at three cards and 17 is not. Normal stays at two
  // even with 100.
  it.each([
    ['normal', 100, 2],
    ['hard', 18, 3],
    ['hard', 17, 2],
  ] as const)(
    'in defence without a guard, %s with %i cursed energy aims at %i cards',
    (difficulty, ce, target) => {
      expect(plan(situationOf(jabs(4), { hp: 30, ce }), { difficulty }).targetSelections).toBe(target);
    },
  );

  it('shows the gate the planned cards, and puts the real picks back even when the gate throws', () => {
    const now = situationOf(jabs(2));
    const { selectedHandActions } = now.battle;
    const picks = selectedHandActions.right;
    // Reads the selection at the moment it is asked and carries it out in the error text, which
    // shows that the planned cards stood there, stamped with the current round.
    const fail = () => {
      throw new Error(
        selectedHandActions.right.map(({ id, selectedRound }) => `${id}@${selectedRound}`).join(),
      );
    };
    expect(() => askGateBehind(now.cards, now, fail)).toThrow('jab0@1,jab1@1');
    // The very same array must be back, not a copy, even though the gate threw.
    expect(selectedHandActions.right).toBe(picks);
  });
});

describe('the levels', () => {
  it('above the easy one draw nothing from the battle’s chance', () => {
    const draws = (['easy', 'normal', 'hard'] as const).map((difficulty) => {
      const now = situationOf(jabs(4));
      const rng = vi.spyOn(now.battle, 'rng');
      plan(now, { difficulty });
      return rng.mock.calls.length;
    });
    // Easy draws once for each card still open at each step: four, then three, then two. With a
    // single plan in mind no further draw is made for a mistake.
    expect(draws).toEqual([4 + 3 + 2, 0, 0]);
  });

  it('err only where more than one plan is kept in mind', () => {
    const unlucky = (beamWidth?: number) => {
      const now = situationOf(jabs(4));
      // 0.1 lies below the easy level's mistake rate of 0.2, so a mistake is due whenever one is
      // possible. With a width of 1 there is no second plan to slip to.
      now.battle.rng = () => 0.1;
      return plan(now, { difficulty: 'easy', beamWidth });
    };
    expect(unlucky()).toMatchObject({ beamWidth: 1, mistakeApplied: false });
    expect(unlucky(3)).toMatchObject({ beamWidth: 3, mistakeApplied: true });
  });

  it('take from the hand rules only the fields that these give', () => {
    // The 0 must count as a given value and not as a missing one. Label, mistake rate and pool
    // keep their built-in values.
    state.techniqueHandRules = { cpuDifficulty: { options: { easy: { beamWidth: 2, scoreNoise: 0 } } } };
    expect(getDuelCpuDifficultyConfig('easy')).toEqual({
      id: 'easy',
      label: '简单：陪练',
      beamWidth: 2,
      scoreNoise: 0,
      mistakeRate: 0.2,
      mistakePool: 3,
    });
  });
});

/*
 * Checks the stocks that techniques draw on, each of which can be reached through the general
 * counter functions or through the functions of its own family. Both ways lead to the same
 * counters in the battle, so the tests write or read by one and compare by the other. Limits,
 * rounding and growth over the rounds are applied when a family function looks at its counter,
 * which is why the order of the reads matters here.
 */
import { describe, expect, it } from 'vitest';
import { readCounter, setCounter } from '../../../../game/duel/counters/state.ts';
import { getBlackBirdState, updateBlackBirdCounter } from '../../../../game/duel/stocks/feathers.ts';
import { getFrameCounter } from '../../../../game/duel/stocks/frames.ts';
import { getStock } from '../../../../game/duel/stocks/stocks.ts';
import {
  changeVirtualMass,
  getVirtualMass,
  grantStarRageSingleCardTurnBonus,
} from '../../../../game/duel/stocks/virtual-mass.ts';
import { newBattle, newFighter } from '../battle.ts';

const battleOfAnOwner = () =>
  newBattle({ left: newFighter('left', { specialHandTags: ['star_rage', 'projection_sorcery'] }) });

describe('start values', () => {
  it('hold when a card or an ability reads the counter before the family does', () => {
    const battle = battleOfAnOwner();
    // The general reads must come first. A family read before them could have stored the start
    // values itself and hidden a missing default.
    const first = [
      readCounter(battle, 'left', 'drisquane', 'length'),
      readCounter(battle, 'left', 'projection_sorcery', 'projectionFrame'),
      readCounter(battle, 'left', 'star_rage', 'virtual_mass'),
    ];
    expect(first).toEqual([5, 10, 1]);
    const second = [
      getStock(battle, 'left', 'rope'),
      getFrameCounter(battle, 'left', 'frame'),
      getVirtualMass(battle, 'left'),
    ];
    expect(second).toEqual(first);
  });
});

describe('virtual mass', () => {
  it('grows by one in two turns, whether or not anybody looks, up to seven', () => {
    const battle = battleOfAnOwner();
    // Turn n is round n − 1, and the mass is 1 plus half the round, rounded down: turn 6 is round
    // 5 and gives 3, turn 7 gives 4. Turn 40 would give 20 and stops at 7. Reading turn 2 twice
    // adds nothing.
    const inTurn = (turn: number) => getVirtualMass(Object.assign(battle, { round: turn - 1 }), 'left');
    expect([1, 2, 2, 6, 7, 40].map(inTurn)).toEqual([1, 1, 1, 3, 4, 7]);
    // Taking 9 from 7 stops at 0, not at the start value of 1.
    expect(changeVirtualMass(battle, 'left', -9)).toBe(0);
  });

  it('rewards a card played alone once a turn', () => {
    const battle = battleOfAnOwner();
    const grant = () => grantStarRageSingleCardTurnBonus(battle, 'left');
    expect([grant(), grant()]).toEqual([1, 0]);
    // A new round opens the bonus again. One round is too few for natural growth, so the two
    // grants alone lift the mass from 1 to 3.
    battle.round += 1;
    expect([grant(), getVirtualMass(battle, 'left')]).toEqual([1, 3]);
  });

  it('stays at one for a side without the technique, and is kept nowhere', () => {
    const battle = battleOfAnOwner();
    expect([
      changeVirtualMass(battle, 'right', 3),
      grantStarRageSingleCardTurnBonus(battle, 'right'),
    ]).toEqual([1, 0]);
    // Neither call may create a counter entry for a side that lacks the technique; the 1 is an
    // answer, not a stored value.
    expect(battle.counterState?.sides.right).toBeUndefined();
  });
});

describe('feathers', () => {
  it('are whole, and never more than their limit, whoever cut it', () => {
    const battle = newBattle();
    // The limit is written past the family functions, with a fraction. The family's read rounds it
    // down to 20, cuts the feathers to match and stores them, as the general read afterwards
    // shows.
    setCounter(battle, 'left', 'black_bird_manipulation', 'feather_limit', 20.5);
    expect(getBlackBirdState(battle, 'left')).toEqual({ feathers: 20, maxFeathers: 20 });
    expect(readCounter(battle, 'left', 'black_bird_manipulation', 'feathers')).toBe(20);
    // A requested limit of 30 is cut to 25, and the 40 feathers are then held to that limit.
    const lifted = updateBlackBirdCounter(battle, 'left', { feathers: 40, maxFeathers: 30 });
    expect(lifted).toEqual({ feathers: 25, maxFeathers: 25 });
  });
});

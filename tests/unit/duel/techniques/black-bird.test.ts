/*
 * Plays feather cards on a table and checks what they cost, what they add and why they are turned
 * down. `withFeathers` seats an owner of the technique with a given stock and limit. Each test
 * then works on that one live table, so earlier picks and plays decide what later calls return.
 * The last test seats a fighter without the technique instead.
 */
import { describe, expect, it } from 'vitest';
import { updateBlackBirdCounter } from '../../../../game/duel/stocks/feathers.ts';
import type { BlackBirdSpec, DuelAction } from '../../../../game/duel/types.ts';
import { sitDown, sitDownAsOwner } from './table.ts';

const card = (id: string, blackBirdSpec: BlackBirdSpec): DuelAction => ({ id, label: id, blackBirdSpec });
const peck = { ...card('peck', { effect: 'attack', featherCost: 3 }), damage: 20, stabilityDamage: 4 };
const boost = card('boost', { effect: 'boost' });
const command = card('command', { effect: 'gain', gain: 4 });

function withFeathers(feathers: number, maxFeathers = 25) {
  const table = sitDownAsOwner('black_bird_manipulation');
  updateBlackBirdCounter(table.battle, 'left', { feathers, maxFeathers });
  return table;
}

describe('black bird', () => {
  it('boosts an attack that was dealt before the boost was picked, once', () => {
    const { show, pick, play, actor } = withFeathers(25);
    const dealt = show(peck);
    pick(boost, dealt);
    play(boost);
    expect(actor.statusEffects).toMatchObject([{ id: 'blackBirdBoost', value: 2 }]);
    // The array is complete before the first play, so its second card is shown after the boost was
    // played, while `dealt` was shown before. Both must come out doubled: damage 20 to 40,
    // stability damage 4 to 8, feathers 3 to 6.
    for (const held of [dealt, show(peck)])
      expect(play(held)).toMatchObject({
        action: { damage: 40, stabilityDamage: 8 },
        blackBirdManipulation: { consumed: 6 },
      });

    const shownBoosted = show(peck);
    pick(shownBoosted);
    expect(play(shownBoosted).action.damage).toBe(20);
  });

  // A peck with its boost, or with a second peck, needs 6 of the 5 feathers, but a peck already
  // picked is not counted against itself. A limit cost of 26 exceeds the limit of 25; one of 23
  // would leave room for 2 feathers, too few for the picked peck's 3.
  it.each([
    [[peck], boost, '乌羽数量不足'],
    [[peck], { ...peck, id: 'other' }, '乌羽数量不足'],
    [[peck], peck, ''],
    [[command], boost, '乌羽助力不能与乌羽号令、乌羽号召并用'],
    [[boost], command, '乌羽助力不能与乌羽号令、乌羽号召并用'],
    [[], card('cut', { maxFeatherCost: 26 }), '乌羽上限不足'],
    [[peck], card('cut', { maxFeatherCost: 23 }), '乌羽数量不足'],
  ])('with five feathers judges a card by the other picks (%#)', (picked, asked, reason) => {
    const { pick, refusal } = withFeathers(5);
    pick(...picked);
    expect(refusal(asked)).toBe(reason);
  });

  it('keeps nothing back for picks that have paid', () => {
    const { pick, refusal, battle } = withFeathers(3);
    const other = { ...peck, id: 'other' };
    pick(peck, other);
    // Leaves only the second card pending, as if the first had paid. Three feathers cover its
    // price; counting both would demand 6 and refuse it.
    battle.pendingHandActions.left = battle.selectedHandActions.left.slice(1);
    expect(refusal(other)).toBe('');
  });

  it('cuts the stock to a new limit and refills no higher', () => {
    const { play, battle } = withFeathers(25);
    // Paying 2 leaves 23 feathers, but the limit drops by 5 to 20 and cuts the stock with it, so
    // the gain of 4 that follows adds nothing.
    play(card('神风', { featherCost: 2, maxFeatherCost: 5 }));
    expect(play(command).blackBirdManipulation).toMatchObject({ feathersAfter: 20, gained: 0 });
    expect(battle.resourceLog.map(({ detail }) => detail)).toEqual([
      '我方岚 使用 神风：乌羽 25 -> 20，上限 25 -> 20。',
    ]);
    expect(withFeathers(19, 20).play(command).blackBirdManipulation?.gained).toBe(1);
  });

  it('guards, and a locked plan cannot overdraw', () => {
    const { show, reserve } = withFeathers(5);
    const flock = show(
      card('flock', { effect: 'defense', featherCost: 3, defenseRatio: 0.3, reductionCap: 40 }),
    );
    expect(flock.effects).toMatchObject({ incomingHpScale: 0.7, incomingHpReductionCap: 40 });
    expect([flock, flock].map(reserve)).toEqual([true, false]);
  });

  it('is closed to strangers, who pay nothing for a copy', () => {
    const { refusal, play } = sitDown();
    const copy = { ...peck, ysmeerArsenalFreeUse: true };
    expect([peck, copy].map(refusal)).toEqual(['需要黑鸟操术特殊手札', '']);
    expect(play(copy).blackBirdManipulation?.consumed).toBe(0);
  });
});

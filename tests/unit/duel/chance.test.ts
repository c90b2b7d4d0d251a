/*
 * Checks the random numbers of a duel and the names built from its seed. A solo battle draws from
 * its own generator, with a second one for dealing cards, while an online battle derives each draw
 * from shared data and a counter per label, so that peers agree. Draws are logged, and the replay
 * key is rebuilt from the operations recorded so far.
 */
import { expect, test } from 'vitest';
import {
  createDuelBattleId,
  createDuelBattleSeed,
  createDuelDealRng,
  createDuelSeededRng,
  duelRandom,
  hashDuelSeed,
  updateDuelResourceReplayKey,
} from '../../../game/duel/chance.ts';
import { newBattle } from './battle.ts';

/**
 * The seed and the room are the same for both peers, while the generators differ. Equal draws
 * therefore prove that the generator is not used online.
 */
const onlineBattle = (seed: string) =>
  newBattle({ mode: 'online', onlineBattleSeed: 'S', onlineRoomId: 'R', rng: createDuelSeededRng(seed) });

test.each([
  ['abc', 440920331],
  ['', 806822147],
  ['你', 3848247743],
])('the hash of "%s" is %i', (text, hash) => expect(hashDuelSeed(text)).toBe(hash));

test('a solo battle draws from its seed and logs each draw, whatever is dealt in between', () => {
  const battle = newBattle({ round: 2, rng: createDuelSeededRng('abc'), dealRng: createDuelDealRng('abc') });
  expect(duelRandom(battle)).toBe(0.5166419988963753);
  expect(battle.dealRng()).not.toBe(0.5166419988963753);
  expect(duelRandom(battle, 'roundEvent')).toBe(0.6596221292857081);
  // The log counts turns from one, so round 2 is written as 3, and it shortens values to eight
  // decimals. The dealt number is missing from it.
  expect(battle.randomLog).toEqual([
    { round: 3, label: 'duel', value: 0.516642 },
    { round: 3, label: 'roundEvent', value: 0.65962213 },
  ]);
});

test('online peers draw alike, also when other draws come between', () => {
  const [one, other] = [onlineBattle('one'), onlineBattle('other')];
  const drawn = [duelRandom(one, 'roundEvent'), duelRandom(one, 'roundEvent')];
  expect(drawn[0]).toBe(0.4806961005087942);
  expect(drawn[1]).not.toBe(drawn[0]);
  const first = duelRandom(other, 'roundEvent');
  duelRandom(other, 'evasion');
  // The 'evasion' draw in between has a counter of its own and does not shift the second
  // 'roundEvent'.
  expect([first, duelRandom(other, 'roundEvent')]).toEqual(drawn);
  one.round = 1;
  duelRandom(one, 'roundEvent');
  expect(one.onlineRandomCounters).toEqual({ 'R:1:roundEvent': 2, 'R:2:roundEvent': 1 });
});

test('two starts in one millisecond differ, and the replay key names the battle and its operations', () => {
  const battle = newBattle({ operations: ['strategy:balanced', 'round:1'] });
  const { left, right } = battle;
  expect(createDuelBattleSeed(left, right, 36, 1)).not.toBe(createDuelBattleSeed(left, right, 36, 2));
  // The time is written in base 36, so 36 becomes '10'.
  expect(createDuelBattleId(left, right, 'seed', 36)).toMatch(/^duel_10_[0-9a-z]{1,7}$/);
  updateDuelResourceReplayKey(battle);
  const key =
    'battle-system-v3.6-direct-runtime:duel_test:seed:left_fighter>right_fighter:strategy:balanced,round:1';
  expect([battle.replayKey, battle.resourceState.replayKey]).toEqual([key, key]);
});

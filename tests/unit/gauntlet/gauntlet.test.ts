/*
 * Checks the small lookups of the gauntlet one by one: the boss's HP factor, the HP and seat of a
 * challenger, who counts as boss or as official, the counter cards, and the names of the boards.
 * Most rows are odd or broken input, which has to end in a usable default.
 */
import { expect, test } from 'vitest';
import type { KarveltGauntlet } from '../../../game/duel/types.ts';
import {
  getKarveltLeaderboardCategoryLabel,
  normalizeKarveltLeaderboardSeasonId,
} from '../../../game/gauntlet/boards.ts';
import {
  getKarveltLocalPlayerIndex,
  getKarveltOnlineHpMultiplier,
  getKarveltRosterBaseHp,
} from '../../../game/gauntlet/challenge.ts';
import { isKarveltMorvaneCard, isKarveltRosterProfileOfficial } from '../../../game/gauntlet/roster.ts';
import {
  findKarveltSecondLifeIntentConfigByCounterId,
  KARVELT_SECOND_LIFE_COUNTER_HINTS,
} from '../../../game/gauntlet/second-life/intents.ts';
import { newBattle } from '../duel/battle.ts';
import { fighterIds, loadShippedDuel } from '../duel/shipped.ts';

// Each player beyond the first adds 0.18, and the count is cut to a whole number from 1 to 5: 9
// players count as 5, so 1 + 4 × 0.18 = 1.72, and 2.9 count as 2.
test.each([
  [true, 3, 1.36],
  [true, 9, 1.72],
  [true, 2.9, 1.18],
  [true, 0, 1],
  [true, 'many', 1],
  [false, 5, 1],
])('online %s with %s players, the boss has %s times his HP', (online, humanPlayerCount, factor) => {
  expect(getKarveltOnlineHpMultiplier({ online, humanPlayerCount })).toBe(factor);
});

// A maxHp of 0 gives way to hp, a tiny value is raised to 1, and without any usable number the
// result is 360.
test.each([
  [{ maxHp: 0, hp: 512.4 }, 512],
  [{ resourceState: { maxHp: 0.2 } }, 1],
  [{ hp: 'much' }, 360],
  [{}, 360],
])('a challenger with %j has %i HP', (profile, hp) => {
  expect(getKarveltRosterBaseHp(profile)).toBe(hp);
});

// Seats count from 1 and places from 0. A seat that is not a challenger's follows whoever is
// fighting, here index 4.
test.each([
  ['karvelt3', 2],
  ['spectator', 4],
  ['', 4],
])('from the seat "%s" the player has the place %i while the fifth fights', (onlinePlayerSide, place) => {
  const karveltGauntlet = { onlinePlayerSide, currentIndex: 4 } as KarveltGauntlet;
  expect(getKarveltLocalPlayerIndex(newBattle({ karveltGauntlet }))).toBe(place);
});

test('the boss is known by a part of his id, a challenger by the id that he came with', () => {
  expect(isKarveltMorvaneCard({ id: 'x_KARVELT_MORVANE_LIFE_2_y' })).toBe(true);
  expect(isKarveltMorvaneCard({ characterId: 'karvelt_morvane_life_3' })).toBe(false);
  loadShippedDuel();
  // The blank and the capitals must not matter.
  const originalCharacterId = ` ${fighterIds()[0]?.toUpperCase()}`;
  expect(isKarveltRosterProfileOfficial({ id: 'seat1', characterCardProfile: { originalCharacterId } })).toBe(
    true,
  );
  expect([{ id: 'mine' }, {}, null].some((profile) => isKarveltRosterProfileOfficial(profile))).toBe(false);
});

test('every counter card leads back to the attack that its hint names', () => {
  // The id works bare and with the card_ prefix.
  for (const [id, { karveltCounterFor }] of Object.entries(KARVELT_SECOND_LIFE_COUNTER_HINTS))
    for (const spelling of [id, `card_${id}`])
      expect(findKarveltSecondLifeIntentConfigByCounterId(spelling)?.key).toBe(karveltCounterFor);
  expect(findKarveltSecondLifeIntentConfigByCounterId('card_unknown')).toBeUndefined();
});

test('an unknown season is the current one, an unknown category the official board', () => {
  expect([' BETA1 ', 'beta9'].map((id) => normalizeKarveltLeaderboardSeasonId(id))).toEqual([
    'beta1',
    'beta2',
  ]);
  // Every plain object inherits a constructor, so a careless lookup would find a function here
  // instead of falling back to the official board.
  expect(['score', 'constructor', 'damage'].map(getKarveltLeaderboardCategoryLabel)).toEqual([
    '官方榜单',
    '官方榜单',
    '最大伤害',
  ]);
});

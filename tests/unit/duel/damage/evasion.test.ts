/*
 * Checks whether a duel action hits: how a card gets its accuracy profile, how martial lead,
 * tactics, statuses and card modifiers form the hit rate, and what a miss still lets through. Most
 * tests build an arena with a fixed roll and pass a card through aim, which returns the whole
 * evasion result. The battle's randomLog serves as the witness of whether a roll was drawn at all.
 * The fixed dodge rate of units is a separate lookup, tested at the end.
 */
import { beforeEach, expect, test } from 'vitest';
import { inferDuelAccuracyProfile } from '../../../../game/duel/damage/accuracy.ts';
import { resolveDuelActionEvasion } from '../../../../game/duel/damage/evasion.ts';
import { getDuelHitRateFromMartialDiff } from '../../../../game/duel/damage/hit-rates.ts';
import { getDuelUnitFixedEvasionRate } from '../../../../game/duel/damage/unit-evasion.ts';
import { ensureDuelActionContext } from '../../../../game/duel/resources/action-context.ts';
import type { AccuracyProfile, BattlefieldUnit, PlayedCard } from '../../../../game/duel/types.ts';
import { newUnit } from '../battle.ts';
import { withScenario } from '../scenario.ts';
import { loadShippedDuel } from '../shipped.ts';
import { type Arena, arena } from './arena.ts';

beforeEach(loadShippedDuel);

/**
 * Each draw yields the same number, so a test places the roll above, on or below the rate as it
 * needs.
 */
const rolling = (roll: number) => arena({ rng: () => roll });
const aim = ({ battle, attacker, defender }: Arena, card: Partial<PlayedCard> = {}, damage = 10) =>
  resolveDuelActionEvasion({ id: 'blow', ...card }, attacker, defender, battle, { damage });

test.each([
  [-25, 0.42],
  [-9, 0.495],
  [0, 0.66],
  [4, 0.77],
  [16, 0.86],
])('a martial lead of %d hits at %d', (diff, rate) => {
  expect(getDuelHitRateFromMartialDiff(diff)).toBeCloseTo(rate, 6);
});

// Many rows carry hints that contradict each other, to fix which one wins. A ban on evasion beats
// a named profile, a known profile beats the card's name, and the name beats the card type.
// Profiles are read without regard to case or outer spaces. 'constructor' is a property that plain
// objects inherit, so a careless table lookup would find it; here it must count as unknown and
// leave the choice to the name.
test.each<[Partial<PlayedCard>, AccuracyProfile]>([
  [{ evasionAllowed: false, accuracyProfile: 'weapon' }, 'none'],
  [{ effects: { activateDomain: true } }, 'none'],
  [{ accuracyProfile: 'domain_sure_pressure' }, 'none'],
  [{ accuracyProfile: ' Technique_Melee ', name: '范围' }, 'melee'],
  [{ accuracyProfile: 'technique_bind' }, 'technique_bind'],
  [{ accuracyProfile: 'constructor', name: '短刀' }, 'weapon'],
  [{ effects: { karveltBoundWorldSlash: true }, instantKillOnHit: true }, 'world_slash'],
  [{ instantKillOnHit: true, name: '范围' }, 'execution_sword'],
  [{ name: '范围之剑' }, 'technique_area'],
  [{ cardType: 'curse_tool', name: '远程' }, 'weapon'],
  [{ cardType: 'basic', name: '苍' }, 'technique_projectile'],
  [{ cardType: 'technique', damageType: 'Physical' }, 'melee'],
  [{ cardType: 'technique' }, 'technique_projectile'],
  [{}, 'melee'],
])('%j is aimed as %s', (card, profile) => {
  expect(inferDuelAccuracyProfile({ id: 'blow', ...card })).toBe(profile);
});

test('martial arts and the defender’s footwork make the rate, and a roll above it misses', () => {
  // A lead of 4 gives 0.77, and the footwork takes 0.05 from the turn's context and 0.03 from the
  // status, which leaves 0.69. The roll of 0.7 lies just above that and misses.
  const field = rolling(0.7);
  field.attacker.characterCardProfile.raw.martialScore = 4;
  ensureDuelActionContext(field.battle).right.evasionBonus = 0.05;
  field.defender.statusEffects = [{ id: 'light', evasionBonus: 0.03 }];
  expect(aim(field)).toMatchObject({
    hitRate: 0.69,
    evaded: true,
    martialDiff: 4,
    defenderEvasionBonus: 0.08,
  });
  expect(field.battle.randomLog).toEqual([{ round: 1, label: 'evasion:blow', value: 0.7 }]);
});

// The starting rate is 0.66, that of equal martial scores. A modifier of 5 is read as five per
// cent and gives 0.71, and a base of 80 as 0.8. The result is held between 0.25 and 0.9: 0.66 -
// 0.6 would be 0.06 but ends at 0.25. A forced rate ignores both the floor and the other modifier.
test.each<[Partial<PlayedCard>, number]>([
  [{ accuracyProfile: 'technique_area' }, 0.89],
  [{ hitRateModifier: 5 }, 0.71],
  [{ baseHitRate: 80 }, 0.8],
  [{ baseHitRate: 1 }, 0.9],
  [{ effects: { hitRateModifier: -0.6 } }, 0.25],
  [{ karveltForcedHitRate: 0.1, hitRateModifier: 0.5 }, 0.1],
])('%j hits at %d', (card, hitRate) => {
  expect(aim(rolling(0), card).hitRate).toBe(hitRate);
});

test('both tactics and the attacker’s statuses count', () => {
  const field = arena({ selectedTactic: 'assault', opponentTactic: 'counter' });
  field.attacker.statusEffects = [{ id: 'dazzled', hitRateModifier: -0.2 }];
  // The status takes 0.2 from 0.66, and the two tactics together another 0.04.
  expect(aim(field).hitRate).toBe(0.42);
});

test('a roll that equals the rate hits', () => {
  expect(aim(rolling(0.5), { baseHitRate: 0.5 }).evaded).toBe(false);
});

test('a harmless card draws nothing, but a status on the opponent must hit', () => {
  const field = rolling(0.99);
  // Without damage the check is skipped before any draw, so the rate of 1 and the roll of 0 only
  // fill the result. A status meant for the opponent brings the check back even at zero damage.
  expect(aim(field, {}, 0)).toEqual({ checked: false, evaded: false, profile: 'melee', hitRate: 1, roll: 0 });
  expect(field.battle.randomLog).toEqual([]);
  expect(aim(field, { effects: { opponentStatuses: [{ id: 'slow' }] } }, 0).evaded).toBe(true);
});

test('an area attack grazes, unless its card or the defender’s amber says otherwise', () => {
  const field = rolling(0.99);
  const area = { accuracyProfile: 'technique_area' };
  const graze = (card: Partial<PlayedCard>) => {
    const result = aim(field, card);
    return [result.damageScaleOnMiss, result.ceScaleOnMiss, result.mythicalBeastAmberAoeFullDodge];
  };
  expect(graze(area)).toEqual([0.45, 0.5, false]);
  // An explicit null means that no damage grazes; it does not fall back to the usual 0.45. The CE
  // share keeps its own default.
  expect(graze({ ...area, onMiss: { damageScale: null } })).toEqual([0, 0.5, false]);
  field.defender.statusEffects = [{ id: 'mythicalBeastAmber', rounds: 9 }];
  expect(graze(area)).toEqual([0, 0, true]);
  // The amber status is still on the defender here, yet a projectile grazes as usual: the full
  // dodge concerns area attacks only.
  expect(graze({ accuracyProfile: 'technique_projectile' })).toEqual([0.18, 0.25, false]);
});

test('a scenario decides in the roll’s place', () => {
  const miss = { checked: true, evaded: true, profile: 'scripted', hitRate: 0, roll: 1 };
  withScenario({ overrideEvasion: () => miss });
  const field = rolling(0);
  // Identity, not equality: the scenario's object is handed back as it is, and no roll is logged.
  expect(aim(field)).toBe(miss);
  expect(field.battle.randomLog).toEqual([]);
});

test('two copies of an online battle roll alike, whatever their own generators do', () => {
  const [here, there] = [0.1, 0.9].map((roll) => {
    const field = arena({ mode: 'online', onlineRoomId: 'room', rng: () => roll });
    return [aim(field).roll, aim(field).roll];
  });
  // The local generators return 0.1 and 0.9, so equal rolls prove that an online battle does not
  // use them. The second check makes sure that successive draws still differ from each other.
  expect(here).toEqual(there);
  expect(new Set(here).size).toBe(2);
});

// Values above 1 are percentages: 120 is cut to 0.95, and 35 gives 0.35. Some units have a rate by
// name or card id, but a stated rate wins even when it is 0.
test.each<[Partial<BattlefieldUnit>, number]>([
  [{}, 0],
  [{ unitStats: { fixedEvasionRate: 120 } }, 0.95],
  [{ unitStats: { evasionRate: 35 } }, 0.35],
  [{ name: '奎隆伊斯蜜' }, 0.35],
  [{ name: '奎隆伊斯蜜', unitStats: { fixedEvasionRate: 0 } }, 0],
  [{ cardId: 'calvenne_ysmeer_manifestation_volume0' }, 0.6],
])('a unit with %j dodges at %d', (changes, rate) => {
  expect(getDuelUnitFixedEvasionRate(newUnit('left', changes))).toBe(rate);
});

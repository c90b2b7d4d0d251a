/*
 * Follows summoned units from the card that calls them to the unit in play: the once-per-battle
 * rule, the room they take, the strength they lend and the documents they are built from. Marking
 * a summon and asking about it both go through the battle, by side and by key. The shipped data is
 * loaded before each test because templates and units are looked up in it by id.
 */
import { beforeEach, expect, test } from 'vitest';
import {
  hasActiveCalvenneYsmeerManifestation,
  isRctOutputInstantKillImmuneTarget,
} from '../../../../game/duel/field/companion.ts';
import {
  buildRuntimeUnitFromHandInjection,
  getDuelHandInjectionV2Template,
  getDuelHandInjectionV2Unit,
} from '../../../../game/duel/field/hand-injections.ts';
import {
  getDuelCePoolMultiplierForResource,
  getScaledStarRageMultiplier,
} from '../../../../game/duel/field/multipliers.ts';
import {
  hasCalvenneYsmeerManifestationBeenSummoned,
  hasCurseSpiritManipulationSummonBeenUsed,
  hasTenShadowsShikigamiBeenSummoned,
  markOncePerBattleSummon,
  stripCurseSpiritSummonEntryDamage,
} from '../../../../game/duel/field/once-summons.ts';
import { getActiveCurseSpiritManipulationUnitCount } from '../../../../game/duel/field/units.ts';
import type { BattlefieldUnit, DuelAction, SummonedLogEntry } from '../../../../game/duel/types.ts';
import { newBattle, newFighter, newResource, newUnit } from '../battle.ts';
import { loadShippedDuel } from '../shipped.ts';

beforeEach(loadShippedDuel);

/**
 * The unit's id follows from the card's id, so two cards with different ids share a summon only
 * through their key.
 */
const summon = (id: string, uniqueSummonKey = ''): DuelAction => ({
  id,
  summonSpec: { unitCardId: `${id}_unit`, uniqueSummonKey },
});

test.each([
  ['ten_shadows_hound', hasTenShadowsShikigamiBeenSummoned],
  ['calvenne_ysmeer_manifestation', hasCalvenneYsmeerManifestationBeenSummoned],
  ['vaze_centipede', hasCurseSpiritManipulationSummonBeenUsed],
])('%s comes once for each side, under whichever card shares its key', (id, wasSummoned) => {
  // Two of the keys are names that a plain object inherits. A lookup that reached the prototype
  // would call toString used before anything was summoned, or lose a mark set under __proto__.
  for (const key of ['shared', '__proto__', 'toString']) {
    const battle = newBattle();
    expect(wasSummoned(battle, 'left', summon(id, key))).toBe(false);
    markOncePerBattleSummon(battle, 'left', summon(id, key), newUnit('left'));
    // Another card with the same key is used up, while the same card under another key is free, so
    // the key decides before the card's id does.
    expect(wasSummoned(battle, 'left', summon(`${id}_again`, key))).toBe(true);
    expect(wasSummoned(battle, 'left', summon(id, 'another'))).toBe(false);
    expect(wasSummoned(battle, 'right', summon(id, key))).toBe(false);
  }
});

test('the rabbits may come again', () => {
  const battle = newBattle();
  markOncePerBattleSummon(battle, 'left', summon('ten_shadows_rabbit'), newUnit('left'));
  // The rabbit stays available although it was marked a moment ago; the exception lies in the rule
  // and not in the marking.
  expect(hasTenShadowsShikigamiBeenSummoned(battle, 'left', summon('ten_shadows_rabbit'))).toBe(false);
});

test('a copied battle knows its summons from the log alone', () => {
  // No summon was marked in this battle, so the answer can come from the log alone. The entry is
  // matched by side and unit id, hound_unit, and its flag says which rule it belongs to; the curse
  // rule therefore ignores it.
  const entry = {
    actorSide: 'left',
    unitCardId: 'hound_unit',
    uniqueTenShadowsSummon: true,
  } as SummonedLogEntry;
  const battle = newBattle({ summonLog: [entry] });
  expect(hasTenShadowsShikigamiBeenSummoned(battle, 'left', summon('hound'))).toBe(true);
  expect(hasTenShadowsShikigamiBeenSummoned(battle, 'right', summon('hound'))).toBe(false);
  expect(hasCurseSpiritManipulationSummonBeenUsed(battle, 'left', summon('hound'))).toBe(false);
});

test.each([
  [10, 'melee'],
  [0, 'none'],
])('a stocked curse with a block of %d enters without a blow', (block, accuracyProfile) => {
  const blow = { damage: 40, effect: { damage: 40, block }, accuracyProfile: 'melee' };
  // Damage stands both on the card and in its effect, and both have to go to 0. With a block of 10
  // the card still does something and keeps its accuracy profile; with 0 nothing is left and the
  // profile becomes none.
  expect(stripCurseSpiritSummonEntryDamage({ ...summon('vaze_centipede'), ...blow })).toMatchObject({
    damage: 0,
    effect: { damage: 0, block },
    accuracyProfile,
    evasionAllowed: false,
  });
  // A card that is no stocked curse passes with its 40 damage intact.
  expect(stripCurseSpiritSummonEntryDamage({ ...summon('hound'), ...blow }).effect?.damage).toBe(40);
});

test('only a side’s own curses in play fill its zone', () => {
  // Each entry spoils one condition of a unit that would otherwise count: being in play, its side,
  // its control, its name or its zone. Only the first, unchanged unit remains, hence 1.
  const others: Partial<BattlefieldUnit>[] = [
    { active: false },
    { side: 'right', controllerSide: 'right' },
    { side: 'neutral', controllerSide: '', control: 'neutral_uncontrolled' },
    { name: '佩尔德' },
    { zoneLabel: '式神区' },
  ];
  const battlefieldUnits = [{}, ...others].map((changes) =>
    newUnit('left', { zoneLabel: '咒灵式神区', ...changes }),
  );
  expect(getActiveCurseSpiritManipulationUnitCount(newBattle({ battlefieldUnits }), 'left')).toBe(1);
});

// A neutral unit without a controller still belongs to the side, but one that the other side
// controls does not. Here the name is enough to recognise it.
test.each<[Partial<BattlefieldUnit>, boolean]>([
  [{}, true],
  [{ side: 'neutral', controllerSide: '' }, true],
  [{ controllerSide: 'right' }, false],
  [{ active: false }, false],
])('a companion with %j is its side’s: %s', (changes, isThere) => {
  const battle = newBattle({ battlefieldUnits: [newUnit('left', { name: '奎隆伊斯蜜', ...changes })] });
  expect(hasActiveCalvenneYsmeerManifestation(battle, 'left')).toBe(isThere);
});

test('only the early companion withstands reverse cursed technique', () => {
  const characterCardProfile = newFighter('left', { officialGrade: '特级过咒怨灵-完全显现' });
  // A fighter is recognised by the official grade and a unit by its card id. The third target has
  // the name that counts as a companion in the test above, but the name alone gives no immunity.
  const targets = [
    newResource('left', { characterCardProfile }),
    newUnit('left', { cardId: 'ysmeer_volume0_full_manifestation' }),
    newUnit('left', { name: '奎隆伊斯蜜' }),
    newResource('left'),
  ];
  expect(targets.map(isRctOutputInstantKillImmuneTarget)).toEqual([true, true, false, false]);
});

test('a fighter and a unit lend the strength of their pool', () => {
  // The same rank is read from two places: the card profile of a fighter and the unit stats of a
  // unit.
  const baseStats = { cursedEnergy: 'S' };
  const holders = [
    newResource('left', { characterCardProfile: newFighter('left', { baseStats }) }),
    newUnit('left', { unitStats: { baseStats } }),
  ];
  expect(holders.map(getDuelCePoolMultiplierForResource)).toEqual([1.85, 1.85]);
});

// The share is taken of the part above 1: half of 1.35 gives 1.675, which a cap of 1.5 cuts to
// 1.5. A cap of 0 does not push a strong pool below 1, but a weak pool of 0.55 is passed on as it
// is.
test.each([
  [2.35, 0, 3, 1],
  [2.35, 0.5, 1.5, 1.5],
  [2.35, 0.5, 3, 1.675],
  [1.85, 1, 0, 1],
  [0.55, 1, 2, 0.55],
])('the bird borrows of %d the share %d, up to %d', (multiplier, scale, cap, borrowed) => {
  expect(getScaledStarRageMultiplier(multiplier, scale, cap)).toBe(borrowed);
});

test('the shipped general stands as its document says, and a missing one with 1 HP', () => {
  // Hit points, damage and stats are taken out of the identity, so the values expected below can
  // come only from the unit's document or from the fallback.
  const { hp, maxHp, damage, damageType, unitStats, ...identity } = newUnit('left');
  expect(buildRuntimeUnitFromHandInjection('blimmerath_unattuned_unit', identity)).toMatchObject({
    hp: 500,
    damage: 250,
    unitStats: {
      block: 80,
      damageReductionRatio: 0.25,
      blimmerathTurnEndHpRegen: 170,
      raw: { martialScore: 8.8 },
      attackProfile: { hitRateModifier: 0.08, curseDamageMultiplier: 3 },
    },
  });
  expect(buildRuntimeUnitFromHandInjection('nobody', identity)).toMatchObject({
    hp: 1,
    damage: 0,
    damageType: 'melee',
  });
  // An inherited property name must not pass for a unit.
  expect(getDuelHandInjectionV2Unit('__proto__')).toBeUndefined();
});

test.each([
  ['blimmerath', 760, 22, 42],
  ['tovrask', 520, 16, 34],
])(
  'the boss’s card for %s is a guard’s summon, and a fresh copy each time',
  (name, maxHp, maintenanceCeCost, priority) => {
    const id = `karvelt_subdued_${name}_summon`;
    // Emptying the tags of one copy tests the depth of the copying: if the list were shared with
    // the stored template, the next lookup would come back without tags.
    getDuelHandInjectionV2Template(id)?.tags?.splice(0);
    expect(getDuelHandInjectionV2Template(id)).toMatchObject({
      id,
      tags: expect.arrayContaining(['ten_shadows', name]),
      summonSpec: { unitCardId: `karvelt_subdued_${name}_unit`, maintenanceCeCost },
      unitStats: { maxHp },
      guardRules: { protectOwner: true, priority },
    });
  },
);

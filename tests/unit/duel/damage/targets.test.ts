/*
 * Checks who receives a blow: the character, a unit the card names, a guard who steps in, or the
 * general who stands in for the defender. Each strike resolves a target from the battlefield as it
 * is at that moment and deals no damage itself, so tests that need a sequence change units or the
 * round by hand between strikes. Guards compete by priority, and some are shut out for a turn. The
 * last tests cover how threatening a unit is and which unit an attacking summon prefers on that
 * account.
 */
import { expect, test } from 'vitest';
import { getDuelSummonUnitThreatScore, isDuelGuardUnit } from '../../../../game/duel/damage/guards.ts';
import {
  getPreferredDuelSummonAttackUnitTarget,
  resolveDuelDamageTarget,
} from '../../../../game/duel/damage/targets.ts';
import type { BattlefieldUnit, PlayedCard } from '../../../../game/duel/types.ts';
import { newUnit } from '../battle.ts';
import { type Arena, arena, callGeneral } from './arena.ts';

/**
 * Guards stand on the right, the defender's side, unless the changes say otherwise.
 */
const guard = (id: string, priority: number, changes: Partial<BattlefieldUnit> = {}) =>
  newUnit('right', { id, guardRules: { protectOwner: true, priority }, ...changes });
const strike = ({ battle, defender }: Arena, card: Partial<PlayedCard> = {}, damage = 10) =>
  resolveDuelDamageTarget({ id: 'blow', ...card }, defender, battle, { damage });

test.each<[string, Partial<PlayedCard>, number, string, string]>([
  ['an ordinary blow', {}, 10, 'wall', 'guard_priority'],
  ['a blow without damage', {}, 0, 'right', 'opponent_character'],
  ['a card that passes guards', { bypassGuard: true }, 10, 'right', 'opponent_character'],
  ['effects that pass guards', { effects: { bypassGuard: true } }, 10, 'right', 'opponent_character'],
  [
    'a plan that allows none',
    { targetPlan: { allowUnitInterception: false } },
    10,
    'right',
    'opponent_character',
  ],
  ['a named unit', { targetPlan: { primaryTargetId: 'bystander' } }, 10, 'bystander', 'explicit'],
  ['the named character', { targetPlan: { explicitTargetId: 'right' } }, 10, 'right', 'explicit'],
  ['a name that nobody has', { targetPlan: { primaryTargetId: 'gone' } }, 10, 'wall', 'guard_priority'],
  ['a world slash', { accuracyProfile: 'world_slash' }, 10, 'right', 'world_slash_character'],
])('%s finds its target', (_, card, damage, id, selectionMode) => {
  // The bystander is no guard, so it is hit only when a card names it, while the wall steps in by
  // itself. Naming an existing target overrules the wall, but a name that matches nobody is
  // ignored and the wall intercepts as usual.
  const field = arena({ battlefieldUnits: [newUnit('right', { id: 'bystander' }), guard('wall', 1)] });
  expect(strike(field, card, damage)).toMatchObject({
    id,
    selectionMode,
    explicit: selectionMode === 'explicit',
    intercepted: id === 'wall',
  });
});

test('the general takes everything but a world slash, whomever the plan names', () => {
  const field = arena({ battlefieldUnits: [guard('wall', 99)] });
  callGeneral(field);
  // Neither the named wall with its priority of 99 nor a damage of zero, which would spare an
  // ordinary guard the blow, keeps the general out.
  expect(strike(field, { targetPlan: { primaryTargetId: 'wall' } }, 0)).toMatchObject({
    id: 'general',
    side: 'neutral',
    isBlimmerathProxy: true,
  });
  expect(strike(field, { type: 'karvelt_world_slash' }).type).toBe('character');
});

test('guards step in by priority, then by HP, then by their coming', () => {
  const guards = [
    guard('low', 1, { hp: 900 }),
    guard('weak', 5, { hp: 10 }),
    guard('first', 5),
    guard('second', 5),
  ];
  // The foreign guard has the highest priority but belongs to the attacker's side, so it must
  // never appear in the order.
  const field = arena({ battlefieldUnits: [guard('foreign', 99, { side: 'left' }), ...guards] });
  const order = guards.map(() => {
    const target = strike(field);
    // Resolving a target does not remove it. Marking the unit as defeated lets the next strike
    // find the next guard in line.
    if (target.type === 'unit') target.unit.defeated = true;
    return target.id;
  });
  // 'low' comes last in spite of its 900 HP, because HP is compared only between equal priorities.
  // 'first' and 'second' tie in both and keep their order on the field.
  expect(order).toEqual(['first', 'second', 'weak', 'low']);
});

test('a dismissed guard neither guards nor is found, though it has all its HP', () => {
  const field = arena({ battlefieldUnits: [guard('wall', 1, { active: false })] });
  expect(strike(field).type).toBe('character');
  // Naming the dismissed unit does not bring it back either, and the blow falls through to the
  // character.
  expect(strike(field, { targetPlan: { primaryTargetId: 'wall' } }).type).toBe('character');
});

test('stocked curses intercept once a turn between them', () => {
  const curse = { tags: ['咒灵'] };
  const field = arena({ battlefieldUnits: [guard('a', 9, curse), guard('b', 8, curse), guard('hound', 1)] });
  expect(strike(field)).toMatchObject({ id: 'a', curseSpiritGuardState: { turn: 1, count: 1, unitId: 'a' } });
  // 'b' has a higher priority than the hound, but it is a curse too, and 'a' has used the one
  // interception they share this turn.
  expect(strike(field)).toMatchObject({ id: 'hound', curseSpiritGuardState: null });
  expect(strike(field).id).toBe('hound');
  // The round counts from 0 and the turn from 1, so this starts the second turn and frees the
  // curses again.
  field.battle.round = 1;
  expect(strike(field).id).toBe('a');
});

test('the hand-sword is no guard in the turn in which it is held down', () => {
  // The suppressed round is compared with the turn as counted from 1, so the value 1 blocks the
  // sword while the battle's round is still 0.
  const sword = guard('sword', 1, { unitStats: { dravmireHandSword: true }, dravmireSuppressedRound: 1 });
  const field = arena({ battlefieldUnits: [sword] });
  expect(strike(field).id).toBe('right');
  field.battle.round = 1;
  expect(strike(field).id).toBe('sword');
});

// A tag or either rule is enough to make a guard. Being berserk, by control or by tag, cancels it,
// and neverCountsAsGuard overrules protectOwner.
test.each<[Partial<BattlefieldUnit>, boolean]>([
  [{}, false],
  [{ tags: ['Guard'] }, true],
  [{ targetingRules: { interceptsOpponentAttacks: true } }, true],
  [{ tags: ['Guard'], control: 'neutral_berserk' }, false],
  [{ tags: ['守护', '狂暴单位'] }, false],
  [{ guardRules: { protectOwner: true, neverCountsAsGuard: true } }, false],
])('a unit with %j is a guard: %s', (changes, isGuard) => {
  expect(isDuelGuardUnit(newUnit('left', changes))).toBe(isGuard);
});

test('a threat is made of strength, guard and name', () => {
  const unitStats = { actionsPerRound: 2, block: 50 };
  const unit = guard('beast', 10, { name: '特级嵌合兽', damage: 100, hp: 1000, unitStats });
  // The sum, 1296, is written as its separate terms, so a changed weight can be traced to one of
  // them.
  expect(getDuelSummonUnitThreatScore(unit)).toBe(135 + 55 + 32 + 14 + 160 + 520 + 260 + 120);
});

test('a summon goes for the greatest threat, and for the weaker of two alike', () => {
  // The two giants differ only in HP and still count as equal threats. The weaker one is listed
  // second, so its choice cannot come from the order on the field.
  const giants = [2000, 1000].map((hp) => newUnit('right', { id: `giant${hp}`, hp }));
  const { battle } = arena({ battlefieldUnits: [newUnit('right'), ...giants] });
  const prefer = (rules = {}) =>
    getPreferredDuelSummonAttackUnitTarget(battle, 'right', newUnit('left'), rules);
  expect(prefer()).toMatchObject({ id: 'giant1000', selectionMode: 'summon_unit_duel', explicit: true });
  expect(prefer({ summonUnitTargetMode: 'Character_Only' })).toBeUndefined();
  expect(prefer({ ignoreEnemyUnits: true })).toBeUndefined();
  // A guard is preferred even at priority 0 and against giants, and the selection mode changes to
  // say so.
  battle.battlefieldUnits?.push(guard('wall', 0));
  expect(prefer()).toMatchObject({ id: 'wall', selectionMode: 'summon_unit_vs_guard' });
});

import { expect, test } from 'vitest';
import {
  isCursedTechniqueAction,
  isCursedToolAction,
  isMeleeAction,
} from '../../../game/duel/constitutions/actions.ts';
import { applySpecialAction, consumePositiveEnergyShell } from '../../../game/duel/constitutions/cards.ts';
import {
  applyActionPatch,
  applyRoundPassive,
  getActionAvailability,
  getConditionalEvasionBonus,
  getCostOverride,
  getSelectionBonus,
  initializeResource,
  resolveClosedDomainSpecialEvasion,
} from '../../../game/duel/constitutions/hooks.ts';
import type { DuelAction, DuelResource } from '../../../game/duel/types.ts';
import { newBattle, newResource } from './battle.ts';

const bodyOf = (trait: string, changes: Partial<DuelResource> = {}): DuelResource =>
  newResource('left', { characterCardProfile: { innateTraits: [trait] }, ...changes });
const tyrant = (changes: Partial<DuelResource> = {}): DuelResource =>
  bodyOf('天与咒缚（肉体强化型）', changes);

const awakening = { specialConstitutionEffect: 'physical_tyrant_awakening' };
const appeal = { effects: { specialConstitutionEffect: 'super_vessel_morvane_appeal' } };
const shell = { effect: { special: { specialConstitutionEffect: 'curse_positive_energy_shell' } } };

test.each<[DuelAction, 'tool' | 'melee' | 'technique' | 'other']>([
  [{ label: '咒具重拳' }, 'tool'],
  [{ tags: ['cursed-tool'], cardType: 'technique' }, 'tool'],
  [{ label: '连踢' }, 'melee'],
  [{ type: 'melee_strike' }, 'melee'],
  [{ label: '拳', cardType: 'Domain' }, 'technique'],
  [{ tags: ['special_constitution_physical_tyrant'], cardType: 'domain' }, 'other'],
  [{ matchTags: ['shrine'] }, 'technique'],
  [{ matchTags: ['public_baseline', 'special_constitution_super_vessel', 'wendrabo'] }, 'other'],
  [{ label: '观察' }, 'other'],
])('%o is of the kind %s', (action, kind) => {
  const kinds = {
    tool: isCursedToolAction(action),
    technique: isCursedTechniqueAction(action),
    melee: isMeleeAction(action),
  };
  expect(Object.entries(kinds).find(([, isIt]) => isIt)?.[0] ?? 'other').toBe(kind);
});

test('a body without cursed energy enters the duel with its marks', () => {
  const resource = initializeResource(newResource('left'), {
    traits: ['天与咒缚（肉体强化型）', '两面四臂'],
  });
  expect(resource).toMatchObject({ isZeroCe: true, hasCe: false, ce: 0, maxCe: 0, ceRegen: 0 });
  expect(resource.statusEffects.map(({ label }) => label)).toEqual([
    '零咒力之躯',
    '诸武皆通',
    '暴君直觉',
    '两面四臂',
  ]);
  expect(getSelectionBonus(resource)).toBe(1);
});

test('its blows and tools are free and stronger, once', () => {
  const tool = { label: '咒具', effects: { damageScale: 2 } };
  const patched = applyActionPatch(applyActionPatch(tool, tyrant()), tyrant());
  expect(patched.effects).toEqual({ damageScale: 2.7 });
  expect(applyActionPatch({ label: '拳' }, tyrant())).toMatchObject({ hitRateModifier: 0.1 });
  expect(
    [tool, { label: '拳' }, { label: '观察' }].map((action) => getCostOverride(action, tyrant())),
  ).toEqual([0, 0, null]);
  expect(getCostOverride({ label: '拳' }, newResource('left'))).toBeNull();
  expect(getCostOverride(shell, newResource('left', { maxCe: 150 }))).toBe(30);
});

test.each<[string, DuelAction, DuelResource, string]>([
  ['a technique', { cardType: 'technique' }, tyrant(), '零咒力之躯无法使用咒力或生得术式'],
  ['an awakening', awakening, newResource('left'), '需要天与咒缚（肉体强化型）'],
  ['an awakening', awakening, tyrant({ hp: 51 }), '体势降至50%或以下时才能觉醒'],
  ['an awakening', awakening, tyrant({ hp: 50 }), ''],
  ['an appeal', appeal, newResource('left'), '需要超级受肉体'],
  ['an appeal', appeal, bodyOf('超级受肉体、完全体天与'), '零咒力硬锁阻止受肉术式接管'],
  ['an appeal', appeal, bodyOf('超级受肉体'), ''],
  ['a shell', shell, newResource('left'), '需要咒灵之躯'],
])('%s (%o) may be refused: %s', (_what, action, actor, reason) => {
  expect(getActionAvailability(action, actor, newBattle())).toEqual({ available: reason === '', reason });
});

test('an awakening comes once in a battle and dodges blows from then on', () => {
  const battle = newBattle();
  const actor = tyrant({ hp: 20 });
  expect(applySpecialAction(awakening, actor, battle)).toMatchObject({ status: '二次觉醒' });
  expect(getActionAvailability(awakening, actor, battle).reason).toBe('本场已经觉醒');
  expect(getActionAvailability(awakening, tyrant({ hp: 20, side: 'right' }), battle).available).toBe(true);
  expect(getConditionalEvasionBonus({ label: '拳' }, actor)).toEqual({ bonus: 0.15, reasons: ['二次觉醒'] });
  expect(getConditionalEvasionBonus({ label: '术式' }, actor).reasons).toEqual(['零咒力之躯']);
});

test('the borrowed technique raises a shared score once and breaks the body five turns later', () => {
  const battle = newBattle({ round: 2 });
  const raw = { cursedEnergyScore: 5 };
  const characterCardProfile = { traits: ['超级受肉体', '咒灵之躯'], raw };
  const actor = { ...newResource('left', { characterCardProfile, hp: 50 }), profile: { raw } };
  expect(applySpecialAction(appeal, actor, battle)).toMatchObject({
    triggerRound: 8,
    recalculateResource: true,
  });
  expect(raw.cursedEnergyScore).toBe(8);
  expect(characterCardProfile).toMatchObject({ hasDomainAccess: true, specialHandTags: ['shrine'] });
  expect(getActionAvailability(appeal, actor, battle).reason).toBe('本场已经呼唤过摩沃恩');
  expect(actor.statusEffects.at(-1)?.label).toBe('肉体崩坏（8回合起）');

  battle.round = 5;
  expect(applyRoundPassive(actor, battle)).toEqual({ applied: true, amount: 4, formulaAmount: 4 });
  expect(actor.statusEffects.at(-1)?.label).toBe('肉体崩坏（剩余2回合）');
  battle.round = 7;
  applyRoundPassive(actor, battle);
  expect(actor.statusEffects.at(-1)?.label).toBe('肉体崩坏');
});

test('healing does not pull down whoever stands above the maximum', () => {
  const raw = { cursedEnergyScore: 10 };
  const actor = newResource('left', { characterCardProfile: { traits: ['咒灵之躯'], raw }, hp: 120 });
  expect(applyRoundPassive(actor)).toMatchObject({ applied: false, amount: 0 });
  expect(actor.hp).toBe(120);
});

test('a shell has two layers, and each stops one purification', () => {
  const actor = bodyOf('咒灵之躯');
  for (const stacks of [1, 2, 2]) expect(applySpecialAction(shell, actor)).toMatchObject({ stacks });
  expect(getActionAvailability(shell, actor).reason).toBe('正能量外壳已达2层');
  expect(consumePositiveEnergyShell({ resource: actor })).toEqual({ consumed: true, remaining: 1 });
  expect(consumePositiveEnergyShell(actor)).toEqual({ consumed: true, remaining: 0 });
  expect(actor.statusEffects).toEqual([]);
  expect(consumePositiveEnergyShell(actor)).toEqual({ consumed: false, remaining: 0 });
});

test('peers roll alike whether a closed domain finds the body; no other domain is asked', () => {
  const closed = { id: 'd', barrierType: '封闭领域' };
  const rolls = () => {
    const battle = newBattle();
    return Array.from({ length: 400 }, () => resolveClosedDomainSpecialEvasion(closed, tyrant(), battle));
  };
  const first = rolls();
  expect(rolls()).toEqual(first);
  const evaded = first.filter((result) => result.evaded).length;
  expect(evaded).toBeGreaterThan(20);
  expect(evaded).toBeLessThan(80);
  const battle = newBattle();
  expect(resolveClosedDomainSpecialEvasion({ barrierType: '开放领域' }, tyrant(), battle).checked).toBe(
    false,
  );
  expect(resolveClosedDomainSpecialEvasion(closed, newResource('left'), battle).checked).toBe(false);
  expect(battle.randomLog).toEqual([]);
});

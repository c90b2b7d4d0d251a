/*
 * Checks how traits of a fighter's body change a duel: which cards are free, refused or stronger,
 * and what happens each round. Cards are first sorted into kinds by their words, and the hooks
 * combine that kind with the constitutions read from the profile. Special actions write their
 * results onto the resource, the profile and the battle, and later hooks read them there. Several
 * tests therefore run as a sequence in which each call needs the one before.
 */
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
import { specialConstitution } from '../../../game/duel/facades/constitution.ts';
import type { DuelAction, DuelResource } from '../../../game/duel/types.ts';
import { newBattle, newFighter, newResource } from './battle.ts';

/**
 * The changes are spread last, so a test can override the hit points, the side or even the profile
 * built from the trait.
 */
const bodyOf = (trait: string, changes: Partial<DuelResource> = {}): DuelResource =>
  newResource('left', { characterCardProfile: newFighter('left', { innateTraits: [trait] }), ...changes });
const tyrant = (changes: Partial<DuelResource> = {}): DuelResource =>
  bodyOf('天与咒缚（肉体强化型）', changes);

/**
 * The three cards carry the mark of their effect in three different places: on the card, in
 * effects, and in effect.special. All of them must be found.
 */
const awakening = { id: 'card', specialConstitutionEffect: 'physical_tyrant_awakening' };
const appeal = { id: 'card', effects: { specialConstitutionEffect: 'super_vessel_morvane_appeal' } };
const shell = {
  id: 'card',
  effect: { special: { specialConstitutionEffect: 'curse_positive_energy_shell' } },
};

test.each<[DuelAction, 'tool' | 'melee' | 'technique' | 'other']>([
  [{ id: 'card', label: '咒具重拳' }, 'tool'],
  [{ id: 'card', tags: ['cursed-tool'], cardType: 'technique' }, 'tool'],
  [{ id: 'card', label: '连踢' }, 'melee'],
  [{ id: 'card', type: 'melee_strike' }, 'melee'],
  [{ id: 'card', label: '拳', cardType: 'Domain' }, 'technique'],
  [{ id: 'card', tags: ['special_constitution_physical_tyrant'], cardType: 'domain' }, 'other'],
  [{ id: 'card', matchTags: ['shrine'] }, 'technique'],
  [{ id: 'card', matchTags: ['public_baseline', 'special_constitution_super_vessel', 'wendrabo'] }, 'other'],
  [{ id: 'card', label: '观察' }, 'other'],
])('%o is of the kind %s', (action, kind) => {
  const kinds = {
    tool: isCursedToolAction(action),
    technique: isCursedTechniqueAction(action),
    melee: isMeleeAction(action),
  };
  // The kinds are asked in the order tool, technique, melee, and the first that agrees is taken. A
  // card that is both a tool and a blow counts as a tool here, and one that fits nothing is
  // 'other'.
  expect(Object.entries(kinds).find(([, isIt]) => isIt)?.[0] ?? 'other').toBe(kind);
});

test('a body without cursed energy enters the duel with its marks', () => {
  const resource = initializeResource(
    newResource('left'),
    newFighter('left', { traits: ['天与咒缚（肉体强化型）', '两面四臂'] }),
  );
  // The trait empties the energy, its maximum and its regeneration together. If one were left, the
  // body would still count on energy it cannot have.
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
  const tool = { id: 'card', label: '咒具', effects: { damageScale: 2 } };
  // Each patch gets a newly made body, so the sign that the card was already patched has to travel
  // with the card. The scale of 2 is multiplied by 1.35 once, giving 2.7; a second time would give
  // 3.645.
  const patched = applyActionPatch(applyActionPatch(tool, tyrant()), tyrant());
  expect(patched.effects).toEqual({ damageScale: 2.7 });
  expect(applyActionPatch({ id: 'card', label: '拳' }, tyrant())).toMatchObject({ hitRateModifier: 0.1 });
  // Zero means free and null means that the ordinary price applies. Treating the two alike would
  // make the watching card free as well.
  expect(
    [tool, { id: 'card', label: '拳' }, { id: 'card', label: '观察' }].map((action) =>
      getCostOverride(action, tyrant()),
    ),
  ).toEqual([0, 0, null]);
  expect(getCostOverride({ id: 'card', label: '拳' }, newResource('left'))).toBeNull();
  expect(getCostOverride(shell, newResource('left', { maxCe: 150 }))).toBe(30);
});

test.each<[string, DuelAction, DuelResource, string]>([
  ['a technique', { id: 'card', cardType: 'technique' }, tyrant(), '零咒力之躯无法使用咒力或生得术式'],
  ['an awakening', awakening, newResource('left'), '需要天与咒缚（肉体强化型）'],
  ['an awakening', awakening, tyrant({ hp: 51 }), '体势降至50%或以下时才能觉醒'],
  ['an awakening', awakening, tyrant({ hp: 50 }), ''],
  ['an appeal', appeal, newResource('left'), '需要超级受肉体'],
  ['an appeal', appeal, bodyOf('超级受肉体、完全体天与'), '零咒力硬锁阻止受肉术式接管'],
  ['an appeal', appeal, bodyOf('超级受肉体'), ''],
  ['a shell', shell, newResource('left'), '需要咒灵之躯'],
])('%s (%o) may be refused: %s', (_what, action, actor, reason) => {
  // An empty reason and being available go together in every row. The limit for the awakening is
  // inclusive: 51 hit points are refused and 50 are enough. One trait text may name two
  // constitutions, and then the missing energy blocks the appeal.
  expect(getActionAvailability(action, actor, newBattle())).toEqual({ available: reason === '', reason });
});

test('an awakening comes once in a battle and dodges blows from then on', () => {
  const battle = newBattle();
  const actor = tyrant({ hp: 20 });
  expect(applySpecialAction(awakening, actor, battle)).toMatchObject({ status: '二次觉醒' });
  expect(getActionAvailability(awakening, actor, battle).reason).toBe('本场已经觉醒');
  // Battles remember the awakening for each side, so the right fighter can still awaken after the
  // left one has.
  expect(getActionAvailability(awakening, tyrant({ hp: 20, side: 'right' }), battle).available).toBe(true);
  expect(getConditionalEvasionBonus({ id: 'card', label: '拳' }, actor)).toEqual({
    bonus: 0.15,
    reasons: ['二次觉醒'],
  });
  // The awakening helps only against blows. Against a technique the body without energy is the
  // sole reason left.
  expect(getConditionalEvasionBonus({ id: 'card', label: '术式' }, actor).reasons).toEqual(['零咒力之躯']);
});

test('the borrowed technique raises the score and breaks the body five turns later', () => {
  const battle = newBattle({ round: 2 });
  // The raw scores are copied because the appeal writes into them.
  const raw = { ...newFighter('left').raw, cursedEnergyScore: 5 };
  const characterCardProfile = newFighter('left', { traits: ['超级受肉体', '咒灵之躯'], raw });
  const actor = newResource('left', { characterCardProfile, hp: 50 });
  // Rounds are stored from zero, so round 2 is the third turn, and five turns later is the eighth.
  // The flag tells the caller that the resource no longer fits the raised score.
  expect(applySpecialAction(appeal, actor, battle)).toMatchObject({
    triggerRound: 8,
    recalculateResource: true,
  });
  expect(characterCardProfile.raw.cursedEnergyScore).toBe(8);
  expect(characterCardProfile).toMatchObject({ hasDomainAccess: true, specialHandTags: ['shrine'] });
  expect(getActionAvailability(appeal, actor, battle).reason).toBe('本场已经呼唤过摩沃恩');
  expect(actor.statusEffects.at(-1)?.label).toBe('肉体崩坏（8回合起）');

  battle.round = 5;
  // The round's healing follows the raised score: 8 gives 4 here, and 6 gives 3 in the last test.
  expect(applyRoundPassive(actor, battle)).toEqual({ applied: true, amount: 4, formulaAmount: 4 });
  // Round 5 is the sixth turn, which leaves two until the eighth. At round 7 the turn is reached
  // and the label loses its countdown.
  expect(actor.statusEffects.at(-1)?.label).toBe('肉体崩坏（剩余2回合）');
  battle.round = 7;
  applyRoundPassive(actor, battle);
  expect(actor.statusEffects.at(-1)?.label).toBe('肉体崩坏');
});

test('healing does not pull down whoever stands above the maximum', () => {
  const raw = { ...newFighter('left').raw, cursedEnergyScore: 10 };
  const actor = newResource('left', {
    characterCardProfile: newFighter('left', { traits: ['咒灵之躯'], raw }),
    hp: 120,
  });
  // The amount is held at 0. Limiting the hit points to the maximum after healing would have cost
  // this fighter what he has above it.
  expect(applyRoundPassive(actor, newBattle())).toMatchObject({ applied: false, amount: 0 });
  expect(actor.hp).toBe(120);
});

test('a shell has two layers, and each stops one purification', () => {
  const actor = bodyOf('咒灵之躯');
  // The third use still succeeds but stays at two layers; the refusal comes from the availability
  // check, which a caller has to ask first.
  for (const stacks of [1, 2, 2])
    expect(applySpecialAction(shell, actor, newBattle())).toMatchObject({ stacks });
  expect(getActionAvailability(shell, actor, newBattle()).reason).toBe('正能量外壳已达2层');
  // The facade also accepts the body wrapped in an object, while the function below it takes the
  // resource directly.
  expect(specialConstitution.consumePositiveEnergyShell({ resource: actor })).toEqual({
    consumed: true,
    remaining: 1,
  });
  expect(consumePositiveEnergyShell(actor)).toEqual({ consumed: true, remaining: 0 });
  // The status goes with the last layer, and a further attempt reports nothing consumed instead of
  // counting below zero.
  expect(actor.statusEffects).toEqual([]);
  expect(consumePositiveEnergyShell(actor)).toEqual({ consumed: false, remaining: 0 });
});

test('peers roll alike whether a closed domain finds the body; no other domain is asked', () => {
  const closed = { id: 'd', barrierType: '封闭领域' };
  const rolls = () => {
    const battle = newBattle();
    // All 400 rolls share one battle, so each has to differ from the one before through what the
    // battle counts, while a new battle repeats the whole row.
    return Array.from({ length: 400 }, () => resolveClosedDomainSpecialEvasion(closed, tyrant(), battle));
  };
  const first = rolls();
  expect(rolls()).toEqual(first);
  const evaded = first.filter((result) => result.evaded).length;
  // A chance of 0.12 makes about 48 hits in 400 rolls. The bounds are wide enough for the spread
  // but would notice a chance that is doubled or halved twice.
  expect(evaded).toBeGreaterThan(20);
  expect(evaded).toBeLessThan(80);
  const battle = newBattle();
  expect(resolveClosedDomainSpecialEvasion({ barrierType: '开放领域' }, tyrant(), battle).checked).toBe(
    false,
  );
  expect(resolveClosedDomainSpecialEvasion(closed, newResource('left'), battle).checked).toBe(false);
  // A domain or a body that is not concerned must not use up a draw, or the later draws of two
  // peers could drift apart.
  expect(battle.randomLog).toEqual([]);
});

test('a card that is renamed and a body whose traits grow are read anew', () => {
  const card: DuelAction = { id: 'card', label: '观察', tags: [] };
  expect(isMeleeAction(card)).toBe(false);
  // The card has already been judged once, and the same object now says something else. A result
  // kept for the object alone would be stale.
  card.tags?.push('体术');
  expect(isMeleeAction(card)).toBe(true);

  const actor = newResource('left');
  expect(getSelectionBonus(actor)).toBe(0);
  actor.characterCardProfile.traits.push('两面四臂');
  expect(getSelectionBonus(actor)).toBe(1);
  // The list keeps its length of one, so the change can be noticed only by comparing the traits
  // themselves.
  actor.characterCardProfile.traits[0] = '六眼';
  expect(getSelectionBonus(actor)).toBe(0);
});

test('the roll against a closed domain needs no battle, and a bare profile may stand for the body', () => {
  const roll = specialConstitution.resolveClosedDomainSpecialEvasion(
    { domainType: 'closed' },
    { traits: ['完全体天与'] },
  );
  expect(roll).toMatchObject({ checked: true, chance: 0.12 });
});

test('a caller’s bare record is judged by all that it says, and written on', () => {
  const raw = { cursedEnergyScore: 6 };
  // The list of constitutions is empty although the trait names one. The traits have to be read as
  // well, or the shell would be refused.
  const spirit = { hp: 50, maxHp: 100, raw, traits: ['咒灵之躯'], specialConstitutions: [] };
  expect(specialConstitution.getActionAvailability(shell, spirit).available).toBe(true);
  expect(specialConstitution.consumePositiveEnergyShell(spirit).consumed).toBe(false);
  expect(specialConstitution.applySpecialAction(shell, spirit)).toMatchObject({ stacks: 1 });
  expect(specialConstitution.consumePositiveEnergyShell(spirit).consumed).toBe(true);
  expect(specialConstitution.applyRoundPassive(spirit)).toMatchObject({ amount: 3 });
  // The caller's own object is returned, not a copy, and it now carries the hit points healed from
  // 50 to 53 and the constitution that was found.
  expect(specialConstitution.initializeResource(spirit)).toBe(spirit);
  expect(spirit).toMatchObject({ hp: 53, specialConstitutions: ['curse_spirit_body'] });
});

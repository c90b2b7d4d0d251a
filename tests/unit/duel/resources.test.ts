/*
 * Checks what a fighter's resources are derived from, how they are held within their limits, and
 * what each round does to them. Most tests build a small battle at round 5, change its left side,
 * run one upkeep or domain step and read the result from the resource object and the logs. The
 * steps change these objects in place, so a second call in a test goes on from the state the first
 * one left. The shared state holds the rules and the running battle; hooks load the shipped data
 * before each test and clear the battle after it. Expected numbers belong to the shipped rules
 * unless a test replaces them.
 */
import { readFileSync } from 'node:fs';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DEFAULT_DUEL_RESOURCE_RULES } from '../../../game/duel/built-in/resource-rules.ts';
import { setCounter } from '../../../game/duel/counters/state.ts';
import { duelResource } from '../../../game/duel/facades/resource.ts';
import {
  gradeCategoryRankOfFighter,
  parseVisibleGradeCategoryRank,
} from '../../../game/duel/resources/grade-ranks.ts';
import {
  formatSignedDuelDelta,
  inferDuelLogCategory,
  recordDuelResourceChange,
} from '../../../game/duel/resources/log.ts';
import { clampDuelResource } from '../../../game/duel/resources/resource.ts';
import {
  getDuelTrialViolenceScale,
  triggerDuelDomainMeltdown,
  updateDuelDomainLoad,
} from '../../../game/duel/round/domain-load.ts';
import { applyDuelRoundResourceRegen } from '../../../game/duel/round/upkeep.ts';
import { getDuelStatusEffectValue, upsertDuelStatusEffect } from '../../../game/duel/statuses.ts';
import type {
  DomainProfileState,
  DuelBattle,
  DuelDomainSubPhase,
  DuelResource,
  DuelStatusEffect,
} from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { newBattle, newFighter, newProxy, newResource, newUnit } from './battle.ts';
import { loadShippedDuel } from './shipped.ts';

const { deriveDuelResourcesFromProfile } = duelResource;

// Loaded anew for each test, because one of them replaces the rules in the shared state.
beforeEach(loadShippedDuel);
// The last test sets a running battle; left in place, it would be picked up by calls that name
// none.
afterEach(() => {
  state.duelBattle = null;
});

/** A battle with its left side changed, and that side. */
function fighting(changes: Partial<DuelResource>, battle: Partial<DuelBattle> = {}) {
  // Round 5 is only the default, since the given changes are spread after it. Statuses with a
  // trigger or expiry round are written against this number.
  const fight = newBattle({ round: 5, ...battle });
  const actor = newResource('left', changes);
  // The same object goes into the battle and back to the test, so what a step does to the battle's
  // left side can be read from the actor.
  fight.resourceState.p1 = actor;
  return { battle: fight, actor };
}

const fighter = {
  id: 'a',
  name: '岚',
  visibleGrade: 'grade1',
  domainProfile: '领域展开',
  combatPowerUnit: { value: 900 },
  techniquePower: 'S',
  raw: {
    bodyScore: 6.2,
    martialScore: 5,
    cursedEnergyScore: 6.2,
    controlScore: 5,
    efficiencyScore: 4,
    talentScore: 5,
  },
  axes: { vesk: 5.6 },
};

test('a fighter’s stats become its resources', () => {
  // The flow per round follows from the ratio and the maximum: 392 × 0.074 is 29.008, told as 29.
  // The fighter starts full, with hp equal to maxHp.
  expect(deriveDuelResourcesFromProfile(fighter, null, 'left')).toMatchObject({
    hp: 339,
    maxHp: 339,
    ce: 392,
    regenRatio: 0.074,
    ceRegen: 29,
    stability: 0.752,
    domain: { active: false, threshold: 146 },
  });
  const tyrant = {
    flags: { zeroCE: true, topDomain: false },
    visibleGrade: '特级',
    combatPowerUnit: { value: 5000 },
    innateTraits: ['天与咒缚'],
    raw: { bodyScore: 10.2, martialScore: 10.2, talentScore: 5 },
  };
  // The flag alone takes away both the cursed energy and its flow, however high the grade and the
  // combat power are.
  expect(deriveDuelResourcesFromProfile(tyrant)).toMatchObject({
    maxHp: 460,
    maxCe: 0,
    ceRegen: 0,
    stability: 0.47,
  });
});

// The lack of cursed energy is found in a flag of the raw stats or in free text, in Chinese or
// English. The last row shows that merely mentioning cursed energy is not enough.
test.each([
  [{ notes: '零咒力' }, true],
  [{ techniqueText: '天与咒缚（肉体强化型）' }, true],
  [{ raw: { hasCe: false } }, true],
  [{ notes: 'Zero-CE' }, true],
  [{ notes: '咒力很多' }, false],
])('%o fights without cursed energy: %s', (profile, isZeroCe) => {
  // The spread is shallow: the row with its own raw replaces all the scores of the sample fighter
  // and does not add to them.
  expect(deriveDuelResourcesFromProfile({ ...fighter, ...profile })).toMatchObject({
    isZeroCe,
  });
});

test('without any rules the fallbacks make a plain fighter; half of them may be replaced', () => {
  state.duelResourceRules = {};
  expect(deriveDuelResourcesFromProfile(fighter)).toMatchObject({
    maxHp: 118,
    maxCe: 82,
    ceRegen: 3.3,
    stability: 0.38,
    domain: { threshold: 58 },
  });
  // Only two members of the hp rule are given, and the rest falls back. Even with a negative base
  // and a minimum of 0, the maximum stays at 1, so no fighter starts without a body.
  state.duelResourceRules = { hp: { base: -50, min: 0 } };
  expect(deriveDuelResourcesFromProfile(fighter).maxHp).toBe(1);
});

test('the built-in rules are the shipped ones', () => {
  const file = JSON.parse(readFileSync('site/public/data/battle/runtime/resource-rules.json', 'utf8'));
  // The match goes one way: the shipped file may hold more than the built-in rules, but each
  // built-in value must be in it unchanged.
  expect(file).toMatchObject(DEFAULT_DUEL_RESOURCE_RULES);
});

// Several names contain a shorter one: 准一级 holds 一级, and 特级咒灵 holds 特级. The longer name must win,
// or 3.5 would be read as 4 and 5.5 as 6. Text without a grade gives undefined and not 0.
test.each([
  ['准一级', 3.5],
  ['特别一级', 4.5],
  ['特级咒灵', 5.5],
  ['特级', 6],
  ['一级', 4],
  ['Semi-Grade 1', 3.5],
  ['specialGradeHigh', 6.5],
  ['pordrevikTop', undefined],
  ['无', undefined],
  ['???', undefined],
])('the grade %s ranks %s', (grade, rank) => {
  expect(parseVisibleGradeCategoryRank(grade, false)).toBe(rank);
});

test('a power tier ranks only where tiers stand', () => {
  // The same word gave undefined in the table above; the second argument is what admits power
  // tiers.
  expect(parseVisibleGradeCategoryRank('pordrevikTop', true)).toBe(4);
  // An unknown official grade lets the power tier speak, and a tier field is read as a grade. A
  // grade that is mentioned only in the notes does not count and leaves the rank at 0.
  const profiles = [
    { officialGrade: '未知', powerTier: 'pordrevikTop' },
    { tier: '特级' },
    { notes: '特级' },
  ];
  expect(profiles.map((profile) => gradeCategoryRankOfFighter(newFighter('left', profile)))).toEqual([
    4, 6, 0,
  ]);
});

// Body above the maximum needs an allowance. With 350 of 339 and an allowance of 20, the 350 stays
// and the allowance shrinks to the 11 in use. NaN becomes 0 and infinity the maximum. The risk is
// load divided by threshold with a cap: 300 / 146 is about 2.05 and is held to 1.5, and a
// threshold of 0 gives 0 instead of a division by zero.
test.each<[Partial<DuelResource>, Partial<DuelResource>]>([
  [{ hp: 350, maxHp: 339 }, { hp: 339 }],
  [
    { hp: 350, maxHp: 339, temporaryHpOverCap: 20 },
    { hp: 350, temporaryHpOverCap: 11 },
  ],
  [{ hp: -5 }, { hp: 0 }],
  [
    { hp: Number.NaN, ce: Number.POSITIVE_INFINITY },
    { hp: 0, ce: 100 },
  ],
  [
    { isZeroCe: true, ce: 50, temporaryCeOverCap: 10 },
    { ce: 0, maxCe: 0, ceRegen: 0, regenRatio: 0 },
  ],
  [
    { domain: { active: true, load: 12, threshold: 0, meltdownRisk: 1, turnsActive: 1 } },
    { domain: { active: true, load: 0, threshold: 0, meltdownRisk: 0, turnsActive: 1 } },
  ],
  [
    { domain: { active: true, load: 300, threshold: 146, meltdownRisk: 0, turnsActive: 1 } },
    { domain: { active: true, load: 300, threshold: 146, meltdownRisk: 1.5, turnsActive: 1 } },
  ],
])('%o is held to %o', (changes, expected) => {
  const resource = newResource('left', changes);
  clampDuelResource(resource);
  expect(resource).toMatchObject(expected);
  // The match above does not notice extra members, so presence is tested apart: an allowance that
  // is not needed is removed, not left at 0.
  expect('temporaryHpOverCap' in resource).toBe('temporaryHpOverCap' in expected);
  expect('temporaryCeOverCap' in resource).toBe(false);
});

// Interference and boost are summed before they scale the flow: 30 × (1 - 0.18 + 0.15) is 29.1.
// Interference of 0.9 still leaves a quarter, 7.5. A status with trigger round 6 does nothing in
// round 5, and a block stops the flow and changes the title of the entry.
test.each<[string, Partial<DuelStatusEffect>[], number, string]>([
  ['nothing', [], 30, '咒力回流'],
  [
    'interference and boost',
    [
      { id: 'ceRegenInterference', value: 0.18 },
      { id: 'ceRegenBoost', regenScaleBonus: 0.15 },
    ],
    29.1,
    '咒力回流',
  ],
  ['heavy interference', [{ id: 'ceRegenInterference', value: 0.9 }], 7.5, '咒力回流'],
  ['interference to come', [{ id: 'ceRegenInterference', value: 0.9, triggerRound: 6 }], 30, '咒力回流'],
  ['a block', [{ id: 'ceRegenBlocked' }], 0, '咒力回流断裂'],
])('under %s cursed energy flows back', (_what, statuses, regained, title) => {
  // Each row is copied, so the upkeep ages the copies and not the table. Three rounds keep a
  // status from running out during the test.
  const statusEffects = statuses.map((status) => ({ id: '', rounds: 3, ...status }));
  const { actor, battle } = fighting({ ce: 0, ceRegen: 30, statusEffects });
  expect(applyDuelRoundResourceRegen(actor, battle)).toBe(regained);
  expect(actor.ce).toBe(regained);
  expect(battle.resourceLog[0]).toMatchObject({ title, side: 'left', round: 5 });
});

test('the log tells the flow in full', () => {
  const { actor, battle } = fighting({
    hp: 50,
    ce: 0,
    statusEffects: [{ id: 'jackpotStateCandidate', rounds: 3, value: 1 }],
  });
  // The plain flow of 10 times 2.35 gives the 23.5 that the second entry tells.
  applyDuelRoundResourceRegen(actor, battle);
  expect(battle.residualLog.map(({ detail }) => detail)).toEqual([
    '我方岚 的 jackpot 状态候选扩大回流，体势恢复 4.5，咒力回流倍率 2.35。',
    '我方岚 回流 23.5 咒力；当前 23.5 / 100。',
  ]);
});

test('who stands above the maximum regains nothing and loses nothing', () => {
  // 120 of 100 is covered by the allowance of 20. The upkeep must neither add to it nor cut it
  // back to the maximum.
  const { actor, battle } = fighting({ ce: 120, temporaryCeOverCap: 20 });
  expect(applyDuelRoundResourceRegen(actor, battle)).toBe(0);
  expect(actor.ce).toBe(120);
});

test('the defeated get no upkeep, unless a shikigami fights for them', () => {
  const statusEffects = [{ id: 'a', rounds: 2 }];
  const { actor, battle } = fighting({ hp: 0, ce: 0, statusEffects });
  // A defeated side is skipped as a whole: besides the missing flow, its statuses do not age, as
  // the check further down shows.
  expect(applyDuelRoundResourceRegen(actor, battle)).toBe(0);
  // The proxy names its unit by id, and that unit must be alive. With a unit at 0 HP nothing
  // changes; only a living one brings back the flow and takes a round off the status.
  battle.blimmerathProxy = { left: newProxy('left', 'u') };
  battle.battlefieldUnits = [newUnit('left', { id: 'u', hp: 0 })];
  expect(applyDuelRoundResourceRegen(actor, battle)).toBe(0);
  expect(actor.statusEffects).toEqual([{ id: 'a', rounds: 2 }]);
  battle.battlefieldUnits = [newUnit('left', { id: 'u' })];
  expect(applyDuelRoundResourceRegen(actor, battle)).toBe(10);
  expect(actor.statusEffects).toEqual([{ id: 'a', rounds: 1 }]);
});

// A strength of 1 has no effect. At 2 the flow doubles from 10 to 20, and the body regains 5.
test.each([
  [1, false],
  [2, true],
])('a companion of strength %i heals its side: %s', (calvenneYsmeerCeRegenMultiplier, heals) => {
  const { actor, battle } = fighting({ hp: 50, ce: 0 });
  const unitStats = { calvenneYsmeerCeRegenMultiplier };
  battle.battlefieldUnits = [newUnit('left', { name: '奎隆伊斯蜜', unitStats })];
  applyDuelRoundResourceRegen(actor, battle);
  expect([actor.hp, actor.ce]).toEqual(heals ? [55, 20] : [50, 10]);
});

// Without fractures the amber costs 3.5 HP a round; with 5 it costs 13.5 and the collapse sets in.
// The last row shows the limit: the cost stops at 1 HP and does not defeat its bearer.
test.each([
  [0, 100, 96.5, false],
  [5, 100, 86.5, true],
  [9, 3, 1, true],
])('amber with fracture %i on %i HP leaves %f', (fracture, hp, left, collapses) => {
  const { actor, battle } = fighting({ hp, statusEffects: [{ id: 'mythicalBeastAmber', rounds: 9 }] });
  // The amber is spread over three places: the trait on the fighter, the fracture in a counter of
  // the battle, and the status on the resource.
  battle.left = newFighter('left', { traits: ['mythical_beast_amber'] });
  setCounter(battle, 'left', 'mythical_beast_amber', 'fracture', fracture);
  applyDuelRoundResourceRegen(actor, battle);
  expect(actor.hp).toBe(left);
  expect(getDuelStatusEffectValue(actor, 'mythicalBeastAmberCollapse') > 0).toBe(collapses);
});

// Prevented damage is the difference between the amount before defense and the body lost: 19.4 -
// 15.3 is 4.1, and 25.7 - 23 is 2.7.
test.each([
  ['', 1, '结算前 19.4 点，防御后体势 -15.3；当前 84.7 / 100。', 4.1],
  [' as his weakness makes it', 1.5, '结算前 25.7 点，防御后体势 -23；当前 77 / 100。', 2.7],
])('what a domain left behind arrives in its round%s', (_, incomingHpScale, told, totalPrevented) => {
  const pending = {
    id: 'domainScriptPendingDamage',
    value: 20,
    rounds: 3,
    triggerRound: 6,
    sourceDomainName: '赞德洛',
  };
  // Two rounds are just enough: the first upkeep leaves one, and in the second the weakness still
  // counts before it runs out.
  const weakness = { id: 'weakness', rounds: 2, incomingHpScale };
  // A body without cursed energy feels it too.
  const { actor, battle } = fighting({ isZeroCe: true, statusEffects: [pending, weakness] });
  applyDuelRoundResourceRegen(actor, battle);
  // Round 5 is too early for the damage. It only ages, from 3 rounds to 2, and the body stays
  // whole.
  expect([actor.hp, actor.statusEffects[0]?.rounds]).toEqual([100, 2]);
  battle.round = 6;
  applyDuelRoundResourceRegen(actor, battle);
  // The damage is used up once it has struck, although it had 2 rounds left. The weakness is gone
  // because its time is over.
  expect(actor.statusEffects).toEqual([]);
  expect(battle.resourceLog[0]).toMatchObject({
    detail: `我方岚 受到「赞德洛」的后续领域效果，${told}`,
    delta: { sourceSide: 'right', totalPrevented },
  });
});

// The battle starts at round 5. An expiry round overrides the count: 7 - 5 leaves 2, then 1, and
// in round 7 the status is gone. One applied for turn 6 does not age in round 5, so its single
// round is not lost before it begins.
test.each<[string, Partial<DuelStatusEffect>, (number | undefined)[]]>([
  ['two rounds', { rounds: 2 }, [1, undefined]],
  ['until turn 7', { rounds: 1, expiresRound: 7 }, [2, 1, undefined]],
  ['one round, put on for the coming turn', { rounds: 1, appliedTurn: 6 }, [1, undefined]],
])('a status that lasts %s', (_what, status, rounds) => {
  const { actor, battle } = fighting({ statusEffects: [{ id: 'a', ...status }] });
  for (const left of rounds) {
    applyDuelRoundResourceRegen(actor, battle);
    expect(actor.statusEffects[0]?.rounds).toBe(left);
    battle.round += 1;
  }
});

test('a status put on again keeps the greater strength and the longer time', () => {
  const { actor } = fighting({ statusEffects: [{ id: 'a', value: 2, rounds: 1 }] });
  // Strength and time are compared separately: 2 beats 1, while 3 rounds beat 1. Put on after
  // round 0, the status is marked with turn 1, the coming one.
  upsertDuelStatusEffect(actor, { id: 'a', value: 1, rounds: 3, label: '新' }, { round: 0 });
  expect(actor.statusEffects).toEqual([{ id: 'a', value: 2, rounds: 3, label: '新', appliedTurn: 1 }]);
  // Now the strength is replaced and the longer time stays. The label is kept too, because the new
  // status brings none.
  upsertDuelStatusEffect(actor, { id: 'a', value: 5, rounds: 2 }, { round: 0 });
  expect(actor.statusEffects).toEqual([{ id: 'a', value: 5, rounds: 3, label: '新', appliedTurn: 1 }]);
});

test('a domain weighs more each round, and more when it is contested and the energy runs low', () => {
  const { actor, battle } = fighting({ stability: 0.75 });
  // Opening costs 26 more than the plain round that follows: 27.25 against 1.25.
  expect(updateDuelDomainLoad(actor, battle.resourceState.p2, { battle, domainEvent: true })).toBe(27.25);
  // The entry carries the coming round, 5 + 1, and the second step must not tell of an opening
  // again.
  expect(battle.resourceLog.map(({ title, round }) => [title, round])).toEqual([['领域展开', 6]]);
  expect(updateDuelDomainLoad(actor, battle.resourceState.p2, { battle })).toBe(1.25);
  // The returned growth is exact, but the stored load is rounded to one decimal after each step:
  // 27.25 becomes 27.3, and with 1.25 more 28.55 becomes 28.6. The risk is 28.6 of a threshold of
  // 100.
  expect(actor.domain).toMatchObject({ load: 28.6, turnsActive: 2, meltdownRisk: 0.286 });

  actor.ce = 23;
  // The domain is copied, so further load on the actor does not reach the opponent. Its being
  // active is what makes the actor's domain contested.
  const opponent = newResource('right', { domain: { ...actor.domain } });
  expect(updateDuelDomainLoad(actor, opponent, { battle })).toBe(26 - 6.75);
  battle.domainProfileStates.left = {
    profile: { resourceRules: { domainLoadGrowth: 10 } },
    barrierModifiers: { domainLoadScale: 2 },
    weakened: true,
  } as DomainProfileState;
  // The changed growth and the weakened barrier add 7 before the scale applies, so the doubling
  // covers the whole sum: 26.25 × 2 is 52.5.
  expect(updateDuelDomainLoad(actor, opponent, { battle })).toBe((26 + 7 - 6.75) * 2);
  // A threshold of 0 means that there is no domain to load, so even these conditions add nothing.
  expect(
    updateDuelDomainLoad(newResource('left', { domain: { ...actor.domain, threshold: 0 } }), opponent, {
      battle,
    }),
  ).toBe(0);
});

// A collapse takes 28 % of the maximum, 112 of 400 in the second row. Of 25 that would be 7, but
// the third row loses 8, the least it can cost. The first row ends at 0 and not below. The load is
// raised to the threshold if it was under it, 140 to 146, and otherwise stays.
test.each([
  [5, 100, 150, 0, 150],
  [200, 400, 140, 88, 146],
  [20, 25, 150, 12, 150],
])('a collapse with %i of %i CE and load %i', (ce, maxCe, load, left, remaining) => {
  const domain = { active: true, load, threshold: 146, meltdownRisk: 1, turnsActive: 3 };
  const { actor, battle } = fighting({ ce, maxCe, domain });
  expect(triggerDuelDomainMeltdown(actor, battle)).toBe(true);
  expect(actor).toMatchObject({ ce: left, stability: 0.42, domain: { active: false, load: remaining } });
  expect(actor.statusEffects.map(({ label, rounds }) => [label, rounds])).toEqual([
    ['术式失衡', 2],
    ['术式烧断', 2],
    ['咒力回流断裂', 1],
  ]);
  // The first call closed the domain, so a second one finds nothing to melt down and says so.
  expect(triggerDuelDomainMeltdown(actor, battle)).toBe(false);
});

// The trial holds its owner back less: the left side keeps 0.72 of a melee in its own trial and
// 0.58 in the other's. A counter is not restricted.
test.each([
  ['left', true],
  ['right', false],
] as const)('a trial of the %s side ends with the left domain: %s', (owner, ends) => {
  const domain = { active: true, load: 150, threshold: 146, meltdownRisk: 1, turnsActive: 3 };
  const trial = { type: 'trial', owner, violenceRestricted: true } as DuelDomainSubPhase;
  const { actor, battle } = fighting({ domain }, { domainSubPhase: trial, actionRound: 6 });
  expect(getDuelTrialViolenceScale(battle, 'melee', 'left')).toBe(owner === 'left' ? 0.72 : 0.58);
  expect(getDuelTrialViolenceScale(battle, 'counter', 'left')).toBe(1);
  // It is the left domain that falls. A trial of the right side stands on its own domain, so it
  // goes on, with its restriction and its action round.
  triggerDuelDomainMeltdown(actor, battle);
  expect(battle.domainSubPhase?.trialEndReason).toBe(ends ? 'domainMeltdown' : undefined);
  expect(battle.actionRound === 0).toBe(ends);
  expect(getDuelTrialViolenceScale(battle, 'melee', 'left') === 1).toBe(ends);
});

// A phase whose outcome is already settled is still marked and still gives up its action round, so
// nothing of it outlasts the domain.
test.each([
  { type: 'jackpot', jackpotResolved: true },
  { type: 'trial', verdictResolved: true },
])('a meltdown also marks %o, which is over already', (over) => {
  const domain = { active: true, load: 150, threshold: 146, meltdownRisk: 1, turnsActive: 3 };
  const domainSubPhase = { ...over, owner: 'left' } as DuelDomainSubPhase;
  const { actor, battle } = fighting({ domain }, { domainSubPhase, actionRound: 6 });
  triggerDuelDomainMeltdown(actor, battle);
  expect(battle).toMatchObject({
    domainSubPhase: { endedByMeltdown: true, trialEndReason: 'domainMeltdown' },
    actionRound: 0,
  });
});

// Many entries fit more than one category, so the order of the checks decides. A given type beats
// the words, a collapse beats the domain it speaks of, the clash counts as a response despite its
// name, and a verdict beats the trial target. What fits nowhere goes to the system.
test.each([
  [{ type: 'resource', detail: '领域崩解' }, 'resource'],
  [{ type: 'summon', title: '奎隆伊斯蜜守护回势' }, 'resource'],
  [{ detail: '领域过载崩解' }, 'meltdown'],
  [{ delta: { actionId: 'domain_clash' } }, 'response'],
  [{ title: '审判目标', detail: '裁定结果' }, 'verdict'],
  [{ title: '审判目标' }, 'trialTarget'],
  [{ title: 'Domain open' }, 'domain'],
  [{ delta: { domainActive: true } }, 'domain'],
  [{ title: 'AI 回放' }, 'aiNarrative'],
  [{ title: '互相试探' }, 'system'],
])('%o is told under %s', (change, category) => {
  expect(inferDuelLogCategory(change)).toBe(category);
});

test('an entry stands first in both logs as one record', () => {
  const battle = newBattle({ round: 3 });
  // Round 0 is a valid round and must not be replaced by the battle's 3; only the entry without a
  // round gets that.
  recordDuelResourceChange(battle, { title: 'first', round: 0 });
  recordDuelResourceChange(battle, {});
  expect(battle.resourceLog.map(({ title, round }) => [title, round])).toEqual([
    ['资源变化', 3],
    ['first', 0],
  ]);
  // Identity and not equality: both logs hold the same object, so a change made through one is
  // seen in the other.
  expect(battle.residualLog[0]).toBe(battle.resourceLog[0]);
  expect(() => duelResource.recordDuelResourceChange(null, {})).not.toThrow();
});

// Rounding comes before the sign: -0.04 becomes zero and is written +0, so no "-0" can appear.
test.each([
  [0.04, '+0'],
  [-0.04, '+0'],
  [0.05, '+0.1'],
  [12.34, '+12.3'],
  [-28, '-28'],
])('%f is written %s', (value, text) => {
  expect(formatSignedDuelDelta(value)).toBe(text);
});

test('of no profile at all comes a plain fighter without a side', () => {
  expect(deriveDuelResourcesFromProfile(null)).toMatchObject({ side: '', name: '', maxHp: 118, maxCe: 118 });
});

test('a caller who names no battle means the running one', () => {
  const { actor, battle } = fighting({ ce: 0 });
  // No battle is running yet, so the call has nothing to work on and returns 0. The actor's own
  // battle is not found through the actor.
  expect(duelResource.applyDuelRoundResourceRegen(actor)).toBe(0);
  state.duelBattle = battle;
  expect(duelResource.applyDuelRoundResourceRegen(actor)).toBe(10);
});

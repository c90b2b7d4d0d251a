/*
 * Checks the fights of a night from the making of the enemy to the verdict: ranks and pools of
 * enemies, what a member brings in, how much a boss can lose, and which rule ends a fight.
 * standBefore() sets an encounter up and its start() opens the fight, after which battleNow()
 * hands out the running battle. Tests then set the round or the HP by hand and ask a single rule,
 * so most cases need no played rounds. Changes to the run, the ports or the config are made before
 * start(), because the fight is built from them.
 */
import { describe, expect, test } from 'vitest';
import { copyJson } from '../../../../game/base/json.ts';
import { maybeResolveDuelBattle } from '../../../../game/duel/battle/end-check.ts';
import { HAND_SCENES } from '../../../../game/duel/hand/scenes/scenes.ts';
import { findStatus } from '../../../../game/duel/statuses.ts';
import { updateCumulativeEnemyDamage } from '../../../../game/expedition/battle/carryover.ts';
import { applyVelinBossDamageBudget } from '../../../../game/expedition/battle/damage-budget.ts';
import { createEnemyCard } from '../../../../game/expedition/battle/enemy-card.ts';
import {
  enforceVelinObjectiveEndContract,
  evaluateBattleState,
} from '../../../../game/expedition/battle/objectives.ts';
import {
  applyBossPreparationToBattle,
  applyBossPreparationToCharacterCard,
} from '../../../../game/expedition/battle/preparation.ts';
import { getEnemyEncounterResourceMultipliers } from '../../../../game/expedition/battle/resources.ts';
import { getEncounter } from '../../../../game/expedition/battle/scene.ts';
import { night, nightConfig } from '../../../../game/expedition/night.ts';
import { connectNight } from '../../../../game/expedition/ports.ts';
import { saveRun } from '../../../../game/expedition/records/card-record.ts';
import { fallbackCharacterCard } from '../../../../game/expedition/run/members.ts';
import { addScore } from '../../../../game/expedition/run/score.ts';
import { getBossPreparationBuffById } from '../../../../game/expedition/run/strength.ts';
import type { VelinEncounter } from '../../../../game/expedition/types.ts';
import { playRound } from '../../../../scripts/nights/duel.ts';
import { newBattle } from '../../duel/battle.ts';
import { battleNow, given, standBefore, storedRun } from '../encounter/fight.ts';

describe('an enemy', () => {
  test.each([
    ['emergency', 1, 'D B S SSS EX'],
    ['klothwin', 1, 'A S SS SSS EX-'],
    ['transfigured_swarm', 1, 'A S SS SSS EX-'],
    ['manager_hunter', 1, 'A A A A A'],
    ['tail_granny_gorvash', 1, 'B A S SS SSS'],
    ['tail_granny_gorvash', 2, 'S SS SSS EX- EX'],
    ['nobody_knows', 1, 'E C A SS EX-'],
  ])('%s in phase %i rises with the danger', (id, phase, ranks) => {
    standBefore('regular');
    // The five dangers are asked in rising order, so the joined ranks read as one row. The phase
    // counts as well: tail_granny_gorvash starts from B in phase 1 and from S in phase 2.
    const bodies = [1, 2, 3, 4, 5].map((crisis) => createEnemyCard(id, { crisis }, phase).baseStats?.body);
    expect(bodies.join(' ')).toBe(ranks);
  });

  // The rolls sit close to the limit on both sides. At danger 1 a roll of 0.34 still gives a
  // technique and 0.35 does not; at danger 5 the limit lies above 0.9 and no higher than 0.92.
  test.each([
    [1, 0.34, true],
    [1, 0.35, false],
    [5, 0.9, true],
    [5, 0.92, false],
  ])('of the streets at danger %i, with a roll of %f, has a technique: %s', (crisis, roll, has) => {
    standBefore('regular');
    // A constant roll makes the outcome depend on the danger alone, however many numbers are drawn
    // while the card is made.
    connectNight({ random: () => roll });
    const { displayName, cardTags, specialHandTags } = createEnemyCard('regular', { crisis });
    expect(displayName.startsWith('术式咒灵 · ')).toBe(has);
    expect(cardTags?.[0]).toBe(has ? 'velin_technique_enemy' : 'velin_basic_only');
    expect(specialHandTags).toHaveLength(has ? 1 : 0);
  });

  test.each([
    ['regular', 2, [281, 198, 1.16]],
    ['emergency', 3, [420, 270, 1.3]],
    ['pholbri_rotation', 3, [761, 311, 1.56]],
    ['klothwin', 4, [769, 379, 1.752]],
  ])('%s has the pools of danger %i', async (id, danger, pools) => {
    await standBefore(id, { danger }).start();
    const enemy = battleNow().resourceState.p2;
    // The order is HP, cursed energy, then the scale of outgoing damage, as in the table. A
    // missing status would give undefined in the third place and fail the row.
    expect([enemy.hp, enemy.ce, findStatus(enemy, 'velinStagePressure')?.outgoingScale]).toEqual(pools);
    if (id === 'pholbri_rotation') expect(enemy.ceRegen).toBe(24.9);
  });

  // The named, technique and emergency multipliers are multiplied together: 2 × 3 × 4 = 24, and
  // the encounter's own hpMultiplier of 2 makes that 48 for HP. The first row shows the lower
  // bound, since an hpMultiplier of 0.5 still leaves hpScale at 1.
  test.each([
    ['regular', { hpMultiplier: 0.5 }, [], { totalScale: 1, hpScale: 1, ceScale: 1 }],
    [
      'emergency',
      { named: true, hpMultiplier: 2 },
      ['velin_technique_enemy'],
      { totalScale: 24, hpScale: 48 },
    ],
  ])('%s with %j and %j would grow by %j with the crisis', (id, encounter, cardTags, scales) => {
    // Three different factors, none of them 1, so that one left out or counted twice would change
    // the product.
    const rules = { namedEnemyMultiplier: 2, techniqueEnemyMultiplier: 3, emergencyEnemyMultiplier: 4 };
    expect(getEnemyEncounterResourceMultipliers(id, encounter, { cardTags }, rules)).toMatchObject(scales);
  });

  test('without a technique is dealt basic cards only', async () => {
    const { start } = standBefore('regular', { danger: 5 });
    // At danger 5 a roll of 0.92 already gives no technique, so 0.99 makes sure of an enemy
    // without one.
    connectNight({ random: () => 0.99 });
    await start();
    const battle = battleNow();
    // Enough HP to last all six rounds; a fight that ended early would leave later hands
    // unexamined.
    Object.assign(battle.resourceState.p1, { hp: 50_000, maxHp: 50_000 });
    for (let round = 0; round < 6; round += 1) {
      await playRound(battle, () => {});
      expect(battle.handState.right.cards.filter(HAND_SCENES.basicOnly.withholds)).toEqual([]);
      // Without this an empty hand would pass the check above, as there would be nothing in it to
      // withhold.
      expect(battle.handState.right.cards).not.toEqual([]);
    }
  });

  // Losses add up and healing is not taken off. The changes -30, -30, +20 and -10 leave the enemy
  // 50 HP below his start, yet the damage counted is 30 + 30 + 10 = 70.
  test('who heals keeps the damage that he has taken', async () => {
    await standBefore('regular').start();
    const battle = battleNow();
    for (const change of [-30, -30, 20, -10]) {
      battle.resourceState.p2.hp += change;
      // Called after every single change, because the count compares the HP with what it last saw;
      // one call at the end would see only the net loss of 50.
      updateCumulativeEnemyDamage(battle);
    }
    // One more call with the HP unchanged adds nothing, so asking for the total is harmless.
    expect(updateCumulativeEnemyDamage(battle)).toEqual({ cumulativeEnemyDamage: 70, damageRatio: 70 / 221 });
  });
});

describe('a member', () => {
  // The wounds are kept as a share: 40 of 100 HP is 40 percent, and 40 percent of the raised
  // maximum of 226 is 90.4, which enters as 90.
  test('enters with his wounds, lifted to the floor of the stage and by the score', async () => {
    const { identity, start } = standBefore('regular', { danger: 3, answers: { member: 'fenstrow' } });
    const run = storedRun();
    Object.assign(given(run.party.find(({ id }) => id === 'fenstrow')), { currentHp: 40, maxHp: 100 });
    addScore(run, 'event', 100_000);
    // The wounds and the score have to be stored before start(), which builds the fighter from the
    // saved run.
    saveRun(identity, run);
    await start();
    const fighter = battleNow().resourceState.p1;
    expect([fighter.hp, fighter.maxHp]).toEqual([90, 226]);
    expect(findStatus(fighter, 'velinActivityNormalization')?.label).toBe('主线同步（阶段3·伤害+12%）');
  });

  // Preparation lifts a rank by three steps: A passes S and SS to reach SSS, and SS passes SSS and
  // EX- to reach EX. S+ lands on EX-, as S would. An unknown rank still comes out as SS, while a
  // stat that the card does not have is not added, so martial leaves a card with body alone as it
  // was.
  test.each([
    ['body', { body: 'A' }, { body: 'SSS' }],
    ['body', { body: 'S+' }, { body: 'EX-' }],
    ['martial', { martial: 'SS' }, { martial: 'EX' }],
    ['martial', { martial: '不明' }, { martial: 'SS' }],
    ['martial', { body: 'A' }, { body: 'A' }],
  ])('prepared with %s has %o as %o', (id, baseStats, stepped) => {
    standBefore('regular');
    const card = { ...fallbackCharacterCard('阿遥', 'player'), baseStats };
    expect(applyBossPreparationToCharacterCard(card, getBossPreparationBuffById(id)).baseStats).toEqual(
      stepped,
    );
    // The stepped stats come back on the returned card; the card handed in still holds its own
    // stats object.
    expect(card.baseStats).toBe(baseStats);
  });

  // Raising the maximum raises the current HP in step: 150 × 1.4 = 210 and 60 × 1.4 = 84. For
  // cursed energy 100 becomes 135, and 7.3 × 1.35 = 9.855 is rounded to 9.86. A fighter with
  // isZeroCe keeps both numbers, and his label says so.
  test.each([
    ['body', {}, { hp: 84, maxHp: 210 }, '肉身硬化（体质+3阶、体势上限+40%）'],
    ['ceControl', {}, { ceRegen: 9.86, maxCe: 135 }, '咒操极限（咒力操纵+3阶、咒力上限+35%、咒力回复+35%）'],
    [
      'ceControl',
      { isZeroCe: true },
      { ceRegen: 7.3, maxCe: 100 },
      '咒操极限（咒力操纵+3阶、无咒力：上限与回复不生效）',
    ],
  ])('takes %s into the battle, and no second buff', async (id, nature, pools, label) => {
    await standBefore('regular').start();
    const battle = battleNow();
    const fighter = Object.assign(
      battle.resourceState.p1,
      { hp: 60, maxHp: 150, maxCe: 100, ceRegen: 7.3 },
      nature,
    );
    // The second pass tries to add body on top. Had it worked, the first row would stand at 294
    // maximum HP instead of 210, and the other rows would carry another label.
    for (const each of [id, 'body'])
      applyBossPreparationToBattle(battle, given(getBossPreparationBuffById(each)));
    expect(fighter).toMatchObject(pools);
    expect(findStatus(fighter, 'velinBossPreparation')?.label).toBe(`Boss战前强化·${label}`);
  });
});

// With 1000 maximum HP a blow takes at most 180 and a round at most 280, so 300 and then 150 in
// round 0 deal 180 and 100. The cut-off 120 and 50 gather as pressure, and 250 of it buys an
// opening. An opening lifts the limit of one blow to 260 and is spent by a blow that needs it: 300
// in round 3 does, 150 in round 2 does not. Openings stop at 2 and pressure at 250, however large
// the blow.
test('a boss loses only so much to a blow and a turn, and the rest buys openings', async () => {
  await standBefore('manager_hunter').start();
  const battle = battleNow();
  const { p1, p2 } = battle.resourceState;
  p2.maxHp = 1000;
  const blows = [
    // round, asked, dealt, openings, pressure
    [0, 300, 180, 0, 120],
    [0, 150, 100, 0, 170],
    [1, 200, 180, 0, 190],
    [1, 160, 100, 1, 0],
    [2, 150, 150, 1, 0],
    [3, 300, 260, 0, 40],
    [4, 2000, 180, 2, 250],
  ] as const;
  for (const [round, asked, damage, openings, pressure] of blows) {
    battle.round = round;
    expect(applyVelinBossDamageBudget(asked, p2, battle)).toMatchObject({ damage, openings, pressure });
    // The status that shows openings and pressure hangs on the player's fighter, not on the boss
    // whose losses are limited.
    expect(findStatus(p1, 'velinBossOpening')?.label).toBe(
      `Boss压制（破绽${openings}层·积累${pressure}/250）`,
    );
  }
  expect(applyVelinBossDamageBudget(300, p1, battle)).toEqual(AS_IT_IS);
  // The target object says nothing here, so the side has to come from targetSide; the left side is
  // the player's and has no budget.
  expect(applyVelinBossDamageBudget(300, {}, battle, { targetSide: 'left' })).toEqual(AS_IT_IS);
  // With no maximum HP on the target, the enemy's initial HP is the base. A new round starts with
  // a fresh allowance, and one of the two openings left is used: 26 percent of 500 is 130.
  Object.assign(battle, { round: 5 }).activityContext.initialEnemyHp = 500;
  expect(applyVelinBossDamageBudget(300, {}, battle, { targetSide: 'right' })).toMatchObject({ damage: 130 });
  battle.activityContext.bossMechanicId = '';
  expect(applyVelinBossDamageBudget(300, p2, battle)).toEqual(AS_IT_IS);
});

/**
 * Standing below its first use is fine, since it is read inside test bodies alone, and those run
 * after the whole module has been evaluated.
 */
const AS_IT_IS = { applied: false, damage: 300, overflow: 0, preventInstantKill: false };

// While an objective is pending, HP of 0 must not end the fight, so the enemy is put back to 1; HP
// of 5 needs no such hold. An objective that has ended lets the 0 stand. support_corridor may end
// by HP, unless its context carries the selvique_final_canon mechanic. An unknown encounter or a
// resolved battle is not touched.
test.each([
  ['manager_hunter', {}, 0, { applied: true, reason: 'objective_pending_hp_held', heldAtOneHp: true }],
  ['manager_hunter', {}, 5, { applied: true, reason: 'objective_pending', heldAtOneHp: false }],
  [
    'manager_hunter',
    { specialEndCondition: { ended: true } },
    0,
    { applied: true, reason: 'objective_resolved', heldAtOneHp: false },
  ],
  ['support_corridor', {}, 0, { applied: false, reason: 'hp_end_allowed' }],
  [
    'support_corridor',
    {
      activityContext: {
        type: 'velin',
        encounterId: 'support_corridor',
        bossMechanic: { id: 'selvique_final_canon' },
      },
    },
    5,
    { applied: true, reason: 'objective_pending', heldAtOneHp: false },
  ],
  ['unheard_of', {}, 0, { applied: false, reason: 'encounter_missing' }],
  ['manager_hunter', { resolved: true }, 0, { applied: false, reason: 'not_active_velin' }],
])('the end contract of %s, %j, at %i HP answers %j', async (encounterId, standing, hp, answer) => {
  await standBefore(encounterId).start();
  // Object.assign replaces activityContext as a whole, which is why the row that changes it names
  // the type and the encounter again.
  const battle = Object.assign(battleNow(), standing);
  battle.resourceState.p2.hp = hp;
  expect(enforceVelinObjectiveEndContract(battle)).toEqual(answer);
  expect(battle.resourceState.p2.hp).toBe(answer.reason === 'objective_pending_hp_held' ? 1 : hp);
});

test('a duel of another subject is left alone by all that the night publishes about battles', () => {
  const duel = newBattle();
  const { p2 } = duel.resourceState;
  // Copied before the calls, since they get the live battle and could change it in place; both
  // sides of the last comparison pass through the same copying.
  const before = copyJson(duel);
  evaluateBattleState(duel);
  expect(enforceVelinObjectiveEndContract(duel)).toEqual({ applied: false, reason: 'not_active_velin' });
  expect(applyVelinBossDamageBudget(300, p2, duel)).toEqual(AS_IT_IS);
  expect(copyJson(duel)).toEqual(before);
});

describe('the rule of an encounter', () => {
  // Opens the trial encounter with the data of support_corridor and the given rule laid over it.
  // The config is replaced by a new object rather than edited, so the shared one keeps its
  // encounters, and this happens before start() reads it.
  async function fightUnder(rule: Partial<VelinEncounter>, options = {}) {
    const { start } = standBefore('trial');
    const config = nightConfig();
    night.config = {
      ...config,
      encounters: { ...config.encounters, trial: { ...getEncounter('support_corridor'), ...rule } },
    };
    await start(options);
    return battleNow();
  }

  // Survival needs three rounds and more than minHpRatio: 0.21 passes and exactly 0.2 fails. Until
  // then an enemy at 0 does not end the fight. survival_or_damage is met by five rounds or by an
  // enemy at half HP, but not by a player at 0. damage_race wants that half before round 10 is
  // over.
  test.each([
    [{ rule: 'survival', minHpRatio: 0.2 }, 3, 0.21, 1, 'velin_survival_complete'],
    [{ rule: 'survival', minHpRatio: 0.2 }, 3, 0.2, 1, 'velin_survival_failed'],
    [{ rule: 'survival' }, 2, 1, 0, 'ongoing'],
    [{ rule: 'normal' }, 2, 1, 0, 'hp_depleted'],
    [{ rule: 'survival_or_damage' }, 4, 1, 0.55, 'ongoing'],
    [{ rule: 'survival_or_damage' }, 5, 1, 0.55, 'velin_survival_or_damage_complete'],
    [{ rule: 'survival_or_damage' }, 1, 1, 0.5, 'velin_survival_or_damage_complete'],
    [{ rule: 'survival_or_damage' }, 5, 0, 0.55, 'hp_depleted'],
    [{ rule: 'damage_race' }, 9, 1, 0.5, 'velin_damage_goal_complete'],
    [{ rule: 'damage_race' }, 10, 1, 0.55, 'velin_damage_goal_failed'],
  ])('%o after %i rounds, at %f against %f: %s', async (rule, round, own, enemy, endReason) => {
    const battle = await fightUnder(rule);
    const { p1, p2 } = battle.resourceState;
    Object.assign(p1, { hp: 100 * own, maxHp: 100 });
    p2.hp *= enemy;
    battle.round = round;
    maybeResolveDuelBattle(battle);
    expect(battle.endReason).toBe(endReason);
    // A fight that goes on must not leave the enemy at 0, so the survival row also proves that he
    // is held above it.
    if (!battle.resolved) expect(p2.hp).toBeGreaterThan(0);
  });

  // With an offset of 5 the round count would be enough for this rule, as the table above shows,
  // but rounds from before a handoff earn nothing.
  test('gives nothing for lasting to whoever took over', async () => {
    const battle = await fightUnder(
      { rule: 'survival_or_damage' },
      { fateHandoffUsed: true, roundOffset: 5 },
    );
    expect(maybeResolveDuelBattle(battle)).toBe(false);
  });

  // Halving the HP brings in the second enemy with a pool of his own, 260, and the stored run
  // moves to phase 2. From there three more rounds complete the fight.
  test('brings a second enemy at half the HP, who must be outlasted', async () => {
    const battle = await fightUnder({ rule: 'phase_survival', secondName: '后来者', secondRank: 'E' });
    battle.resourceState.p2.hp /= 2;
    // The player has to live through three real rounds, which this HP allows for.
    Object.assign(battle.resourceState.p1, { hp: 5000, maxHp: 5000 });
    maybeResolveDuelBattle(battle);
    expect(battle.resourceState.p2).toMatchObject({ name: '后来者', hp: 260 });
    expect(storedRun().activeEncounter?.phase).toBe(2);
    for (let round = 0; round < 3; round += 1) await playRound(battle);
    expect(battle.endReason).toBe('velin_survival_complete');
  });
});

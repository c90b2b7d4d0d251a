/*
 * Plays the boss fight `pholbri_rotation` turn by turn and checks what the scene state, the run
 * and the dialogs hold afterwards. Most tests open a fight, feed it a list of ways to answer, one
 * per turn, and read the result; a battle that ends passes its state on to the next, so nine held
 * turns run through three battles. The first tests call the mechanic or the scene directly and
 * play no full round. The night is set up anew before each test, and tests that replace one of its
 * ports do so partway, after the turns that need the ordinary one.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { seededRandom } from '../../../../game/base/random.ts';
import { listCounters } from '../../../../game/duel/counters/state.ts';
import { getDuelBattlefieldUnitsForSide } from '../../../../game/duel/field/units.ts';
import { applyEnemyCarryover, captureEnemyCarryover } from '../../../../game/expedition/battle/carryover.ts';
import type { VelinBattle } from '../../../../game/expedition/battle/types.ts';
import { PHOLBRI_MEMBERS } from '../../../../game/expedition/bosses/pholbri/index.ts';
import { getPholbriBossMechanic, listAllies } from '../../../../game/expedition/bosses/pholbri/mechanic.ts';
import { pholbriScene } from '../../../../game/expedition/bosses/pholbri/scene.ts';
import { connectNight, nightPorts } from '../../../../game/expedition/ports.ts';
import { hasHistoryMilestone } from '../../../../game/expedition/run/history.ts';
import { pickInOrder, playerOf, type Way } from '../../../../scripts/nights/answers.ts';
import { type BossFight, type FightSetting, openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { playRound } from '../../../../scripts/nights/duel.ts';
import { damageJson } from '../../damage.ts';
import { given } from '../encounter/fight.ts';
import { openNight } from '../night-fixture.ts';

/**
 * One battle held to its end takes three best answers, so two of these lists lead to the start of
 * the third battle.
 */
const HELD: Way[] = ['best', 'best', 'best'];

/**
 * The setting is spread last, so a test can still replace the strong character.
 */
const sea = (setting?: FightSetting) =>
  openBossFight('pholbri_rotation', { character: 'strong', ...setting });
const stateOf = (battle: VelinBattle) => given(pholbriScene.getState(battle));
const titlesOf = (fight: BossFight) => fight.dialogs().map(({ title }) => title);

/** Through as many battles as it takes, with wounds undone so that only the answers decide. Answers the last battle. */
async function answer(fight: BossFight, ...ways: Way[]): Promise<VelinBattle> {
  // Read once before the loop so that an empty list of ways still returns the current battle.
  let battle = fight.battle();
  for (const way of ways) {
    // Fetched again for each turn, because the previous answer may have ended one battle and begun
    // another. The battle returned is therefore the one that took the last answer, even if it is
    // over and a successor is already running.
    battle = fight.battle();
    Object.assign(battle.resourceState.p1, { hp: 2000, maxHp: 2000 });
    await playRound(battle, playerOf(way));
  }
  return battle;
}

// `void` drops the return value: Vitest would run a function returned from this hook as a cleanup.
beforeEach(() => void openNight());

// A block counts only with its three stages. One without an `ally` entry gets the default of 3 HP
// out of 3, while the function reached through `PHOLBRI_MEMBERS` hands the block back without that
// default.
test('a block of two stages is no mechanic', () => {
  const block = { id: 'pholbri_domain_lifeline', schema: 'vesk.velin.pholbri-boss.v1' };
  expect(getPholbriBossMechanic({ ...block, stages: [{}, {}] })).toBeNull();
  const whole = { ...block, stages: [{}, {}, {}], briefing: {} };
  expect(getPholbriBossMechanic(whole)?.ally).toEqual({ hp: 3, maxHp: 3 });
  expect(PHOLBRI_MEMBERS.getPholbriBossMechanic(whole)).toEqual(whole);
});

// The label rounds what the scale holds exactly: 0.88 is shown as -12%, 1.475 as +48%, and a scale
// of 1 still reads as -0%.
test.each([
  [0, 2, 'cover_ally', '接住“式神群转向芬斯卓” · 本回合承伤-12%', 0.88],
  [0, 3, 'break_swarm', '未能接住“式神群转向芬斯卓” · 本回合承伤+48%', 1.475],
  [2, 4, 'guard_lifeline', '接住“式神群转向达弗雷伊斯” · 本回合承伤-0%', 1],
])(
  'in battle %i at pressure %i, %s says %s',
  async (rotationIndex, pressure, tactic, label, incomingHpScale) => {
    const battle = (await sea()).battle();
    // The rotation index has to be set before `prepare`, and the pressure after it, on the state
    // that `prepare` returns. `resolve` then reads both.
    battle.activityContext.rotationIndex = rotationIndex;
    given(pholbriScene.prepare(battle)).domainPressure = pressure;
    pickInOrder(battle, [`card_pholbri_tactic_${tactic}`]);
    pholbriScene.resolve(battle, battle.selectedHandActions.left);
    expect(battle.resourceState.p1.statusEffects).toContainEqual(
      expect.objectContaining({ label, incomingHpScale }),
    );
  },
);

// Six best answers reach the third battle. There the curse waits instead of striking, but in both
// cases the card that would dismiss the domain is in its domain hand and is not the one it plays.
test.each([
  ['the first', [], '体术打击'],
  ['the last', [...HELD, ...HELD], '本回合待机'],
])('without energy the curse keeps its domain, in %s battle', async (_battle, before, played) => {
  const fight = await sea({ seed: 2 });
  await answer(fight, ...before);
  // Fetched after the earlier answers, because those may have moved the fight on to another
  // battle.
  const battle = fight.battle();
  battle.resourceState.p2.ce = 2;
  await answer(fight, 'best');
  expect(battle.domainHandState.right.cards.map(({ label }) => label)).toContain('主动解除领域');
  expect(battle.cpuActions.map(({ label }) => label)).toEqual([played]);
});

describe('by kept seeds', () => {
  // Nine answers make three battles of three turns. The first two end as completed stages, and
  // only the third ends with the closing sequence.
  test('nine best answers hold three battles and the exit, and are scored once', async () => {
    const fight = await sea({ seed: 1, milestones: [] });
    const battles = await fight.play('best');
    expect(
      battles.map(({ activityContext, endReason }) => `${activityContext.actorId} ${endReason}`),
    ).toEqual([
      'fenstrow velin_pholbri_stage_complete',
      'player velin_pholbri_stage_complete',
      'player velin_pholbri_canon_sequence_reached',
    ]);
    const run = fight.run();
    expect(hasHistoryMilestone(run, 'pholbri_exit_stable')).toBe(true);
    // The ledger has one entry for the node of the first battle, although three battles were
    // fought.
    expect(run.ledger.filter(({ nodeId }) => nodeId === battles[0]?.activityContext.nodeId)).toHaveLength(1);
    expect(titlesOf(fight)).toEqual(
      expect.arrayContaining(['支援者补上防线', '达弗雷伊斯介入', '活路之外，有人闯了进来']),
    );
  });

  test('no answer loses the first battle and the night', async () => {
    const fight = await sea({ seed: 45 });
    // The last battle is the one that tells of the defeat. Its text must begin with the title of
    // the first stage, which shows that the fight did not get any further.
    const last = (await fight.play('none')).at(-1);
    expect(last?.endDetail).toMatch(/^奥什维 · 三人受困没能守住：.*海域压力已经合拢到极限$/);
    expect(titlesOf(fight)).toContain('行动失败');
  });
});

describe('the judgement', () => {
  // Six held turns are not enough by themselves: with three unanswered turns in the last battle
  // the lifeline stops at 3 of 4, and the night is lost.
  test('fails a lifeline that was never answered for', async () => {
    const last = await answer(await sea(), ...HELD, ...HELD, 'none', 'none', 'none');
    expect(last.endDetail).toContain('没能守住：活路只有3/4');
  });

  // Five best answers out of nine still fill the lifeline to 4, but the four missed turns cost the
  // stable exit. Two of the four allies keep only half of their HP.
  test('lets one answer pass, without the stable exit, and the wounded keep less', async () => {
    const fight = await sea({ milestones: [] });
    await answer(fight, 'best', 'none', 'best', 'none', 'best', 'best', 'none', 'best', 'none');
    const run = fight.run();
    expect(hasHistoryMilestone(run, 'pholbri_exit_stable')).toBe(false);
    expect(run.flags.pholbriOutcome).toMatchObject({
      lifelineProgress: 4,
      allies: [1, 0.5, 1, 0.5].map((retainedHpRatio) => ({ retainedHpRatio })),
    });
  });

  // Eight best answers and one miss still earn the stable exit, and the boss being at 0 HP before
  // the last turn must not cut that turn off. His units are cleared as well, so that nothing else
  // is left on the field.
  test('waits for the answer of a last turn in which the boss is beaten to 0', async () => {
    const fight = await sea({ milestones: [] });
    await answer(fight, ...HELD, ...HELD, 'best', 'none');
    const battle = fight.battle();
    const { p2: boss } = battle.resourceState;
    boss.hp = 0;
    battle.battlefieldUnits = [];
    await answer(fight, 'best');
    expect(battle.endDetail).toMatch(/^达弗雷伊斯的支援让众人找到活路/);
    expect(hasHistoryMilestone(fight.run(), 'pholbri_exit_stable')).toBe(true);
  });
});

describe('a fight of several battles', () => {
  // `answer` returns the finished first battle, so its final values can be compared with those the
  // second battle starts from. HP is rounded because only whole points have to agree.
  test('meets the same curse again: its wounds, its water, its hand, and its fish for the turn that it has left', async () => {
    const fight = await sea({ seed: 3 });
    const first = await answer(fight, ...HELD);
    const second = fight.battle();
    const seen = (battle: VelinBattle) => ({
      hp: Math.round(battle.resourceState.p2.hp),
      load: battle.resourceState.p2.domain.load,
      water: listCounters(battle, 'right').map(({ value }) => value),
      hand: battle.handState.right.cards.map(({ label }) => label),
      fish: getDuelBattlefieldUnitsForSide(battle, 'right').map(({ hp }) => hp),
    });
    expect(seen(second)).toEqual(seen(first));
    // Round counting starts over in the new battle, so a fish with one turn left expires after
    // round 1. Matching against a list of one also proves that there is exactly one fish.
    expect(getDuelBattlefieldUnitsForSide(second, 'right')).toMatchObject([
      { name: '大鱼', expiresAfterRound: 1 },
    ]);
    // The tactics for the new stage take the first three places in the player's hand.
    expect(second.handState.left.cards.slice(0, 3).map(({ label }) => label)).toEqual([
      '护住负伤者',
      '拉回队形',
      '牵住弗尔布',
    ]);
  });

  // Three held turns and one miss make four turns in total, which is the second turn of the second
  // battle. The miss shows as pressure 1 and an ally at 2 HP, and both must survive the reload.
  // Five more answers complete the nine.
  test('goes on at the next turn after a reload', async () => {
    const fight = await sea();
    await answer(fight, ...HELD, 'none');
    await fight.reload();
    expect(pholbriScene.look(fight.battle())).toMatchObject({
      turn: 2,
      state: {
        stageId: 'support_line',
        domainPressure: 1,
        totalRounds: 4,
        allyConditions: { fenstrow: { hp: 2 } },
      },
    });
    const last = await answer(fight, 'best', 'best', ...HELD);
    expect(last.endReason).toBe('velin_pholbri_canon_sequence_reached');
  });

  test('goes on with the next battle when it could not begin, and the page was closed', async () => {
    const fight = await sea();
    await answer(fight, 'best', 'best');
    // With a `startBattle` that does nothing, the third answer ends the first battle but no second
    // one opens. The run is left without an active encounter, and the reload has to find the way
    // on from there.
    connectNight({ duel: { ...nightPorts.duel, startBattle() {} } });
    await answer(fight, 'best');
    expect(fight.run().activeEncounter).toBeNull();
    await fight.reload();
    expect(fight.battle().activityContext).toMatchObject({
      actorId: 'player',
      rotationIndex: 1,
      pholbriInteraction: { totalRounds: 3 },
    });
    // The handoff must be used up once the next battle stands, or it would still be waiting in the
    // run.
    expect(fight.run().pendingFateHandoff).toBeNull();
  });

  test('is judged again, with no fourth turn, when its end could not be saved', async () => {
    const fight = await sea({ milestones: [] });
    await answer(fight, ...HELD, ...HELD, 'best', 'best');
    const { store } = nightPorts;
    // Taken out before the port is replaced, so that the new `write` calls the original and not
    // itself.
    const { read, write } = store;
    const battle = fight.battle();
    // Saving works until the battle is resolved and then reports false, so the eight earlier turns
    // are stored and only the end is lost.
    connectNight({ store: { read, write: (key, value) => !battle.resolved && write(key, value) } });
    await expect(answer(fight, 'best')).rejects.toThrow('进度未能保存');
    connectNight({ store });
    await fight.reload();
    // This unanswered turn must not count. The total stays at 9 and not 10, and the stable exit is
    // still granted.
    const last = await answer(fight, 'none');
    expect(last.endReason).toBe('velin_pholbri_canon_sequence_reached');
    expect(stateOf(last).totalRounds).toBe(9);
    expect(hasHistoryMilestone(fight.run(), 'pholbri_exit_stable')).toBe(true);
  });

  // One answer before the fall and eight after it make up the nine. The successor stays in
  // rotation 0, so the fall does not skip the rest of that stage.
  test('is finished by the player when 芬斯卓 falls', async () => {
    const fight = await sea();
    const first = await answer(fight, 'best');
    first.resourceState.p1.hp = 0;
    await playRound(first, () => {});
    expect(fight.battle().activityContext).toMatchObject({ actorId: 'player', rotationIndex: 0 });
    const last = await answer(fight, 'best', 'best', ...HELD, ...HELD);
    expect(last.endReason).toBe('velin_pholbri_canon_sequence_reached');
  });

  test('begins anew or goes on soundly, however its stored state is damaged', async () => {
    const fight = await sea({ seed: 3 });
    const carryover = captureEnemyCarryover(await answer(fight, ...HELD));
    const battle = fight.battle();
    // It belongs to no run any more, so that the trials save nothing.
    battle.activityContext.runId = '';
    // A fixed seed repeats the same 300 damages on each run, and `how` names the damage when one
    // of them fails.
    const random = seededRandom('damage');
    for (let trial = 0; trial < 300; trial += 1) {
      const { json, how } = damageJson(JSON.stringify(carryover.bossMechanicState), random);
      // Cleared so that units brought in by one trial do not pile up in the next.
      battle.battlefieldUnits = [];
      applyEnemyCarryover(battle, { ...carryover, bossMechanicState: JSON.parse(json) });
      pholbriScene.complete(battle, []);
      const state = stateOf(battle);
      const amounts = [
        state.domainPressure,
        battle.resourceState.p2.domain.load,
        ...listAllies(state).map(({ hp }) => hp),
      ];
      // `Number.isFinite` converts nothing, so a missing value, a null or a number stored as text
      // fails just as NaN does.
      expect(amounts.every(Number.isFinite), how).toBe(true);
    }
  });
});

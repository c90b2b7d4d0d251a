/*
 * Plays the Abrevoth fight through its scene: prepare() announces an intent and lends tactic
 * cards, resolve() judges the picks and opens a damage window, complete() moves the meters, and
 * after six turns the fight is judged. Early tests call these steps directly on one battle, while
 * later ones let playRound() run them in order. The state of the meters travels with the battle,
 * through handoffs by way of the enemy carryover, and the outcome is written into the run. Tests
 * fetch the battle again after a handoff or a reload, since a different one is then running.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { seededRandom } from '../../../../game/base/random.ts';
import { applyEnemyCarryover, captureEnemyCarryover } from '../../../../game/expedition/battle/carryover.ts';
import type { VelinBattle } from '../../../../game/expedition/battle/types.ts';
import { abrevothScene } from '../../../../game/expedition/bosses/abrevoth/scene.ts';
import { nightConfig } from '../../../../game/expedition/night.ts';
import { hasHistoryMilestone } from '../../../../game/expedition/run/history.ts';
import { currentNode } from '../../../../game/expedition/run/nodes.ts';
import { partyMemberById } from '../../../../game/expedition/run/party.ts';
import type { VelinRun } from '../../../../game/expedition/types.ts';
import { pickInOrder, playerOf, type Way } from '../../../../scripts/nights/answers.ts';
import { type FightSetting, openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { playRound } from '../../../../scripts/nights/duel.ts';
import { damageJson } from '../../damage.ts';
import { given } from '../encounter/fight.ts';
import { openNight } from '../night-fixture.ts';

/**
 * This milestone is what lets six good answers rewrite history; without it the same answers end in
 * the knock-out.
 */
const BEHIND_OPEN_CURTAIN = { milestones: ['curtain_opened'] };

const station = (setting?: FightSetting) => openBossFight('abrevoth_station', setting);
const stateOf = (battle: VelinBattle) => given(abrevothScene.getState(battle));

/** With his wounds undone before each turn, so that only the answers decide. */
async function answer(battle: VelinBattle, ...ways: Way[]): Promise<void> {
  // One way stands for one turn, and the turns are awaited in order because each builds on the
  // meters left by the last.
  for (const way of ways) {
    battle.resourceState.p1.hp = battle.resourceState.p1.maxHp;
    await playRound(battle, playerOf(way));
  }
}

/** Each right answer is worth a quarter more. */
function takeNotes({ expedition }: VelinRun): void {
  // Found by its label, but stored under its id with a single stack, in the form in which the run
  // keeps its boons.
  const { id, label, effect, tradeoff } = given(
    nightConfig().expeditionDesign.boonPool.find((boon) => boon.label === '破绽记录'),
  );
  expedition.boons[id] = { id, label, effect, tradeoff, stacks: 1 };
}

const best = (turns: number): Way[] => Array(turns).fill('best');

// The braces are replaced by void so that nothing is returned: vitest would take a returned
// function for a clean-up step.
beforeEach(() => void openNight());

describe('a turn', () => {
  test('shows its intent and lends its three cards once, however often it is prepared', async () => {
    const battle = (await station()).battle();
    // The opened fight has its first turn prepared already, so this is a repeat; it must not lend
    // a second set of cards.
    abrevothScene.prepare(battle);
    const lent = battle.actionChoices.filter(({ cardType }) => cardType === 'activity_tactic');
    expect(lent.map(({ label }) => label)).toEqual(['贴墙切线', '抢进内圈', '借柱卸力']);
    // The lent cards stand at the front of the hand, before the ordinary ones.
    expect(battle.handState.left.cards.slice(0, 3)).toEqual(lent);
    expect(battle.resourceState.p2.statusEffects.map(({ label }) => label)).toEqual(
      expect.arrayContaining(['维林站构内 · 走廊｜血势 1/5', '阿布雷的动向：掌前的血液被压成一点']),
    );
  });

  // For this intent cut_firing_line is the right answer, brace_column a safe one and
  // rush_inside_burst a wrong one. Right gives 1 progress and no pressure, safe 1 pressure, wrong
  // 2 pressure. With two tactics played the right one alone counts: progress is 1 and no pressure
  // comes from the other.
  test.each([
    [['cut_firing_line'], 'best', '看清“掌前的血液被压成一点”｜本回合承伤降低24%', 0.76, 0, 1],
    [
      ['brace_column'],
      'safe',
      '稳住“掌前的血液被压成一点”｜本回合承伤降低8%，但没有抢到推进机会',
      0.92,
      1,
      0,
    ],
    [['rush_inside_burst'], 'miss', '误读“掌前的血液被压成一点”｜本回合承伤提高32%', 1.32, 2, 0],
    [
      ['brace_column', 'cut_firing_line'],
      'best',
      '看清“掌前的血液被压成一点”｜本回合承伤降低24%',
      0.76,
      0,
      1,
    ],
  ])('answered with %j is %s, and counted once', async (tactics, tier, label, scale, pressure, progress) => {
    const battle = (await station()).battle();
    pickInOrder(
      battle,
      tactics.map((id) => `card_abrevoth_tactic_${id}`),
    );
    const picks = battle.selectedHandActions.left;
    // resolve() has to come first: it sets the scale for damage taken in this round, and
    // complete() closes the round and moves the meters.
    abrevothScene.resolve(battle, picks);
    expect(battle.resourceState.p1.statusEffects).toContainEqual(
      expect.objectContaining({ label, incomingHpScale: scale, rounds: 1 }),
    );
    abrevothScene.complete(battle, picks);
    // The second call is recognised as a repeat of the same round, so the totals below still show
    // one round.
    expect(abrevothScene.complete(battle, picks)).toMatchObject({ duplicate: true });
    expect(stateOf(battle)).toMatchObject({
      bloodPressure: pressure,
      approachProgress: progress,
      totalRounds: 1,
    });
    // The last part of the response mark names the tactic that would have been right, not the one
    // played, and so it is the same in every row.
    expect(battle.operations.slice(-2)).toEqual([
      `abrevoth-response:station_corridor:1:${tier}:cut_firing_line`,
      `abrevoth-scene:station_corridor:1:tier:${tier}:pressure:${pressure}:approach:${progress}:water:0:counter:0`,
    ]);
  });

  // The boon enlarges the reduction, not the scale: 24 percent × 1.25 = 30 percent, which turns
  // 0.76 into 0.7. The safe answer keeps its 8 percent and stays at 0.92.
  test('keeps off more after 破绽记录, for right answers alone', async () => {
    const fight = await station({ prepare: takeNotes });
    const keptOff = (tactic: string) => {
      pickInOrder(fight.battle(), [`card_abrevoth_tactic_${tactic}`]);
      const { left } = fight.battle().selectedHandActions;
      // Judges the newest pick by itself, so that the card picked by the call before cannot count
      // in this one.
      return abrevothScene.resolve(fight.battle(), left.slice(-1))?.responseWindow.incomingHpScale;
    };
    expect(['brace_column', 'cut_firing_line'].map(keptOff)).toEqual([0.92, 0.7]);
  });

  // No tactic card is played. An ordinary card with block falls into the defense category, which
  // fits this intent, and that is enough for the best tier.
  test('is answered best by an ordinary card of a fitting kind, and its window closes with the round', async () => {
    const battle = (await station()).battle();
    const guard = given(battle.actionChoices.find((card) => (card.effect?.block ?? 0) > 0));
    await playRound(battle, () => pickInOrder(battle, [guard.id]));
    expect(stateOf(battle).history).toMatchObject([
      { responseTier: 'best', ordinaryMatches: [{ actionId: guard.id, categories: ['defense'] }] },
    ]);
    // The guard belongs to the round it was earned in; left in place it would lower the damage of
    // the next turn too.
    expect(battle.resourceState.p1.statusEffects.map(({ id }) => id)).not.toContain('abrevothReadGuard');
  });

  test('has the boss play the card that he announced, whatever blood he has built', async () => {
    const battle = (await station()).battle();
    const played: (string | undefined)[] = [];
    for (const way of best(6)) {
      await answer(battle, way);
      // Read right after the round, while cpuActions still holds what the boss has just played.
      played.push(battle.cpuActions[0]?.label);
    }
    expect(played).toEqual(['洛弥瑟珀', '伊芙缇', '维鲁丝缠臂', '茉希恩', '卡伦朵', '维鲁丝缠臂']);
  });

  test('leaves him his own plan where he does not hold that card', async () => {
    const battle = (await station()).battle();
    // With an empty hand the announced card cannot be found, and align() hands back the very same
    // plan instead of a changed one.
    battle.handState.right.cards = [];
    const planned = battle.selectedHandActions.right;
    expect(abrevothScene.align(battle, planned)).toBe(planned);
  });
});

describe('by kept seeds', () => {
  // The knock-out is what the story asks for here, so it counts as a win for the left side
  // although the player ends on 1 HP. The seed is fixed because the whole fight is played by its
  // cards.
  test('six best answers end in the knock-out, and the night goes on to the finger', async () => {
    const fight = await station({ seed: 1 });
    const [battle] = await fight.play('best');
    expect(battle).toMatchObject({ winnerSide: 'left', endReason: 'velin_abrevoth_canon_defeat_reached' });
    expect(battle?.resourceState.p1.hp).toBe(1);
    expect(fight.run().flags.abrevothOutcome).toMatchObject({
      result: 'tahlix_defeated_memory_interruption',
      successfulResponses: 6,
    });
    expect(fight.run().message).toMatch(/^阿布雷击倒了布伦沃；.*节点已推进，下一节点：/);
    expect(fight.run().routeQueue).toContainEqual(
      expect.objectContaining({ action: 'morvane_burrask_challenge' }),
    );
  });

  // The same answers with the milestone set lead elsewhere: a new milestone is recorded, the
  // current node changes, and no morvane_ entry is left in the route queue.
  test('behind the opened curtain they keep 布伦沃 awake, and take the finger off the road', async () => {
    const fight = await station({ seed: 1, ...BEHIND_OPEN_CURTAIN });
    const [battle] = await fight.play('best');
    const run = fight.run();
    expect(battle?.endReason).toBe('velin_abrevoth_history_rewritten');
    expect(hasHistoryMilestone(run, 'tahlix_remained_conscious')).toBe(true);
    expect(currentNode(run)?.action).toBe('tahlix_remains_awake');
    expect(JSON.stringify(run.routeQueue)).not.toContain('morvane_');
  });

  test('no answer fills the pressure in four turns, and the night is lost', async () => {
    const fight = await station({ seed: 1 });
    // play() returns the battles it went through, and the lost one is the last. Its detail must be
    // what the closing dialog tells the player.
    const last = (await fight.play('none')).at(-1);
    expect(last?.endDetail).toBe('血势压制已经合拢，阿布雷把布伦沃逼离了能够继续推进战场的位置。');
    const told = fight.dialogs().find(({ title }) => title === '行动失败');
    expect(told?.paragraphs).toContain(last?.endDetail);
  });
});

describe('the judgement', () => {
  // Five right answers and a safe one still reach the end. With two right answers every unmet
  // condition is listed, which is why the second detail has three parts joined by semicolons.
  test.each<[Way[], string]>([
    [['best', 'best', 'best', 'best', 'best', 'safe'], '阿布雷终于击倒了布伦沃。'],
    [
      ['best', 'best', 'safe', 'safe', 'safe', 'safe'],
      '战场没能推进到规定节点：没有把战场推进到积水区域；近身阶段没有抓住有效反击；三段有效回应不足',
    ],
  ])('of %j says %s', async (ways, detail) => {
    const battle = (await station(BEHIND_OPEN_CURTAIN)).battle();
    await answer(battle, ...ways);
    expect(battle.endDetail).toContain(detail);
  });

  test('waits for the answer of a turn in which the boss is beaten to 0', async () => {
    const battle = (await station(BEHIND_OPEN_CURTAIN)).battle();
    for (const way of best(6)) {
      // With 1 HP left before each turn a single hit beats the boss to 0. The fight must still
      // take all six answers, which the number of response marks proves.
      battle.resourceState.p2.hp = 1;
      await answer(battle, way);
    }
    expect(battle.endReason).toBe('velin_abrevoth_history_rewritten');
    expect(battle.operations.filter((mark) => mark.startsWith('abrevoth-response:'))).toHaveLength(6);
  });
});

describe('a fight of several battles', () => {
  test('goes on after a handoff with its meters, its turn and the blow announced for it, and never changes history', async () => {
    const fight = await station({ character: 'strong', ...BEHIND_OPEN_CURTAIN });
    const first = fight.battle();
    await answer(first, ...best(3));
    // Makes the first fighter fall in the next round, which is played without any picks and leads
    // to the handoff.
    first.resourceState.p1.hp = 0;
    await playRound(first, () => {});

    const second = fight.battle();
    // Three turns were answered and the round of the fall is not counted as one, so the successor
    // begins with turn 4. His boss plays the card that stands fourth in the announced order.
    expect(abrevothScene.look(second)).toMatchObject({
      turn: 4,
      state: { approachProgress: 2, waterPlanProgress: 1 },
    });
    await answer(second, 'best');
    expect(second.cpuActions.map(({ label }) => label)).toEqual(['茉希恩']);
    await answer(second, ...best(2));
    // Six right answers behind the open curtain would rewrite history for a single fighter. After
    // the handoff the outcome is marked as an intervention, and the known defeat stands.
    expect(second.endReason).toBe('velin_abrevoth_canon_defeat_reached');
    expect(fight.run().flags.abrevothOutcome).toMatchObject({
      playerIntervention: true,
      historyRewritten: false,
    });
    expect(partyMemberById(fight.run(), 'tahlix')?.currentHp).toBeGreaterThan(0);
  });

  // Damages the stored state in 300 ways and checks that the meters still come out as finite
  // numbers. The random source is seeded, so a failing trial can be repeated, and the message
  // names the damage that was done.
  test('begins anew or goes on with sound meters, however its stored state is damaged', async () => {
    const first = (await station()).battle();
    await answer(first, ...best(3));
    const carryover = captureEnemyCarryover(first);
    const random = seededRandom('damage');
    const battle = (await station()).battle();
    for (let trial = 0; trial < 300; trial += 1) {
      const { json, how } = damageJson(JSON.stringify(carryover.bossMechanicState), random);
      applyEnemyCarryover(battle, { ...carryover, bossMechanicState: JSON.parse(json) });
      abrevothScene.complete(battle, []);
      const { bloodPressure, totalRounds, approachProgress } = stateOf(battle);
      expect([bloodPressure, totalRounds, approachProgress].every(Number.isFinite), how).toBe(true);
      // One battle serves all trials; an end reached by one of them must not carry over into the
      // next.
      delete battle.specialEndCondition;
    }
  });

  // Any pressure reaches a maximum of 0, even none at all, so taking the stored number at its word
  // would lose the fight in the first turn.
  test('is not lost to a stored maximum of 0', async () => {
    const battle = (await station()).battle();
    stateOf(battle).maxBloodPressure = 0;
    applyEnemyCarryover(battle, captureEnemyCarryover(battle));
    await answer(battle, 'best');
    expect(battle.resolved).toBe(false);
  });

  test('is judged before whoever takes over after its last turn is asked for cards', async () => {
    const fight = await station({ character: 'strong' });
    const first = fight.battle();
    await answer(first, ...best(5));
    // He falls in the sixth and last turn, so there is a handoff but no turn left to play.
    first.resourceState.p1.hp = 1;
    await playRound(first, () => {});
    const titles = fight.dialogs().map(({ title }) => title);
    // Looks from the takeover dialog onwards, because the order matters: the verdict has to follow
    // the takeover, without another turn between them.
    expect(titles.slice(titles.indexOf('命运接管'))).toContain('杀意断在记忆之前');
    expect(fight.run().activeEncounter).toBeNull();
  });

  test('is finished after a reload in its middle, and scored once', async () => {
    const fight = await station();
    await answer(fight.battle(), ...best(3));
    await fight.reload();
    const battle = fight.battle();
    // After the reload the battle gets a full set of six answers, and the node must still have one
    // entry in the ledger, whatever was played before.
    await answer(battle, ...best(6));
    expect(battle.winnerSide).toBe('left');
    expect(fight.run().ledger.filter(({ nodeId }) => nodeId === battle.activityContext.nodeId)).toHaveLength(
      1,
    );
  });
});

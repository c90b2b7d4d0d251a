/*
 * Plays the pursuit fight `ysquell_gorvash`, which runs for five counted turns, and checks how the
 * answers decide its ending. A test opens the fight, answers turn by turn or lets it play to the
 * end, and then reads three places: the scene state in the battle, the party member and flags in
 * the run, and the dialogs. Milestones given at the start decide which route follows. If the first
 * fighter falls, a second battle continues the count, so the turns still owed depend on the state
 * that was carried over.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import type { VelinBattle } from '../../../../game/expedition/battle/types.ts';
import { getYsquellGorvashBossOutcome } from '../../../../game/expedition/bosses/pursuit/ends.ts';
import { pursuitScene } from '../../../../game/expedition/bosses/pursuit/scene.ts';
import { hasHistoryMilestone } from '../../../../game/expedition/run/history.ts';
import { currentNode } from '../../../../game/expedition/run/nodes.ts';
import { partyMemberById } from '../../../../game/expedition/run/party.ts';
import { pickInOrder, playerOf, type Way } from '../../../../scripts/nights/answers.ts';
import { type BossFight, type FightSetting, openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { playRound } from '../../../../scripts/nights/duel.ts';
import { given } from '../encounter/fight.ts';
import { openNight } from '../night-fixture.ts';

const hunt = (setting?: FightSetting) => openBossFight('ysquell_gorvash', setting);
const sceneOf = (battle: VelinBattle) => given(pursuitScene.look(battle));
const titlesOf = (fight: BossFight) => fight.dialogs().map(({ title }) => title);

/**
 * Read from the party in the run and not from the battle, so it shows what the ending wrote back.
 * The share is current HP over maximum HP.
 */
function ysquellOf(fight: BossFight) {
  const { currentHp, maxHp, canonicalInjury } = given(partyMemberById(fight.run(), 'ysquell'));
  return { share: given(currentHp) / given(maxHp), canonicalInjury };
}

/** With the wounds undone before each turn, so that only the answers decide. */
async function answer(battle: VelinBattle, ...ways: Way[]): Promise<void> {
  for (const way of ways) {
    battle.resourceState.p1.hp = battle.resourceState.p1.maxHp;
    await playRound(battle, playerOf(way));
  }
}

beforeEach(() => void openNight());

describe('a turn', () => {
  // One row for each tier of answer to the same cue. A best answer gains a line and no pressure, a
  // safe one adds 1 pressure, and a miss adds 2. The damage scale follows the label: 32% less is
  // 0.68 and 35% more is 1.35.
  test.each([
    ['break_direct_line', '读准“脚边的路面先裂开”｜本回合承伤降低32%', 0.68, 'best:pressure:0:line:1'],
    [
      'guard_vitals',
      '护过“脚边的路面先裂开”｜本回合承伤降低12%，但没有拉开距离',
      0.88,
      'safe:pressure:1:line:0',
    ],
    ['move_before_disappear', '误判“脚边的路面先裂开”｜本回合承伤提高35%', 1.35, 'miss:pressure:2:line:0'],
  ])('answered with %s says %s', async (tactic, label, incomingHpScale, mark) => {
    const battle = (await hunt()).battle();
    pickInOrder(battle, [`card_gorvash_tactic_${tactic}`]);
    // The turn is completed directly with the picked card, so no enemy action can blur the result.
    pursuitScene.complete(battle, battle.selectedHandActions.left);
    expect(battle.resourceState.p1.statusEffects).toContainEqual(
      expect.objectContaining({ label, incomingHpScale }),
    );
    // The last operation records the turn with its tier and running counts, here for the first
    // turn of the scene.
    expect(battle.operations.at(-1)).toBe(
      `ysquell-gorvash-scene:blind_pursuit:1:tier:${mark}:route:0:landing:0`,
    );
  });

  test('has him play what he announced, nameless and without CE whatever gives him some', async () => {
    const battle = (await hunt()).battle();
    const played: string[] = [];
    for (let turn = 1; turn <= 5; turn += 1) {
      // CE is handed to him before each turn, and after each turn it must be gone again, maximum
      // included. A single reset at the start of the battle would fail here.
      Object.assign(battle.resourceState.p2, { ce: 50, maxCe: 50, isZeroCe: false });
      await answer(battle, 'best');
      played.push(battle.cpuActions.map(({ id }) => id).join());
      expect(battle.resourceState.p2).toMatchObject({ ce: 0, maxCe: 0, isZeroCe: true });
    }
    // One entry per turn, with the ids of a turn joined by commas: the fifth turn plays the two
    // blows of turns three and four together.
    expect(played).toEqual([
      'zero_ce_entry',
      'zero_ce_rampage_follow_up',
      'cursed_tool_combo',
      'wendrabo_heavy_blow',
      'cursed_tool_combo,wendrabo_heavy_blow',
    ]);
    // Turning both logs into text searches every nested field for the name at once.
    expect(JSON.stringify([battle.log, battle.resourceState.residualLog])).not.toContain('戈瓦什');
  });

  test('in which he is beaten to 0 does not bring the stop forward', async () => {
    const battle = (await hunt()).battle();
    for (let turn = 1; turn <= 5; turn += 1) {
      // Checked before each turn: being beaten down from 1 HP in the previous one must not have
      // ended the battle early. The stop comes only after the fifth.
      expect(battle.resolved).toBe(false);
      battle.resourceState.p2.hp = 1;
      await answer(battle, 'best');
    }
    expect(sceneOf(battle).state).toMatchObject({ successfulResponses: 5, performance: 'precise_survival' });
  });
});

describe('by kept seeds', () => {
  test('five best answers leave 达弗雷 12 %, on his way to the ambush', async () => {
    const fight = await hunt({ seed: 1 });
    const [battle] = await fight.play('best');
    expect(battle?.endReason).toBe('velin_ysquell_gorvash_surname_stop');
    // Two digits allow a deviation of less than 0.005.
    expect(ysquellOf(fight).share).toBeCloseTo(0.12, 2);
    expect(titlesOf(fight).slice(-2)).toEqual(['他停下了。不是因为受伤', '你读懂了三次追身']);
    expect(currentNode(fight.run())?.action).toBe('dravmire_ambush');
  });

  // The same seed and the same answers as in the test before; only the milestone differs, and it
  // turns the route from the ambush to the extraction. The injury he carries caps his HP at a
  // quarter until then.
  test('after the stable exit they bring him home', async () => {
    const fight = await hunt({ seed: 1, milestones: ['pholbri_exit_stable'] });
    await fight.play('best');
    const run = fight.run();
    expect(hasHistoryMilestone(run, 'ysquell_extracted')).toBe(true);
    expect(run).toMatchObject({ route: 'ysquell_extracted', routeQueue: [] });
    expect(currentNode(run)?.action).toBe('ysquell_extraction');
    expect(ysquellOf(fight).canonicalInjury).toMatchObject({
      hpRatioCap: 0.25,
      persistsUntil: 'medical_extraction',
    });
  });

  // The first battle ends with his HP, but only the second, lost by the weak successor, fails the
  // pursuit itself.
  test('without an answer he falls, and a weak heir after him', async () => {
    const fight = await hunt({ seed: 13, character: 'weak' });
    const battles = await fight.play('none');
    expect(battles.map(({ endReason }) => endReason)).toEqual([
      'hp_depleted',
      'velin_gorvash_pursuit_failed',
    ]);
    expect(titlesOf(fight)).toContain('行动失败');
  });
});

test('a missed landing is scraped through, and changes no history', async () => {
  const fight = await hunt({ milestones: ['pholbri_exit_stable'] });
  const battle = fight.battle();
  // The second turn is missed outright, and the last is only answered safely. The reason given
  // names the last landing, and his share of HP is 0.06 where five best answers leave 0.12.
  await answer(battle, 'best', 'none', 'best', 'best', 'safe');
  expect(getYsquellGorvashBossOutcome(sceneOf(battle))).toEqual({
    precise: false,
    reason: '最后一次落点判断没有完成',
  });
  expect(ysquellOf(fight).share).toBeCloseTo(0.06, 2);
  expect(fight.run().flags.ysquellGorvashOutcome).toMatchObject({
    historyRewritten: false,
    performance: 'scraped_through',
  });
});

test('whoever takes over makes up the turn that was not counted, and is not wounded by the story', async () => {
  const fight = await hunt({ character: 'strong' });
  const first = fight.battle();
  await answer(first, 'best', 'best');
  // A status with rounds to spare, placed on the boss to show that it crosses into the next
  // battle.
  first.resourceState.p2.statusEffects.push({ id: 'kept', rounds: 9 });
  // With 1 HP, lowered evasion and no units on the field, the next unplanned round fells him.
  first.resourceState.p1.hp = 1;
  first.resourceState.p1.statusEffects.push({ id: 'doomed', rounds: 1, evasionBonus: -9 });
  first.battlefieldUnits = [];
  await playRound(first, () => {});

  const second = fight.battle();
  expect(second.activityContext.actorId).toBe('player');
  expect(second.resourceState.p2).toMatchObject({
    maxCe: 0,
    statusEffects: expect.arrayContaining([expect.objectContaining({ id: 'kept' })]),
  });
  // The turn in which he fell is not counted, so the number still owed is worked out from the
  // carried state: with 2 counted, 5 - 2 leaves three answers.
  const counted = sceneOf(second).state.totalRounds;
  await answer(second, ...Array<Way>(5 - counted).fill('best'));
  expect(second.endDetail).toMatch(/^你替达弗雷接下/);
  // The scripted injury belongs to the one who was replaced. The player must not receive it, while
  // the party member still ends at 0.05 of his HP.
  expect(second.resourceState.p1.statusEffects.map(({ id }) => id)).not.toContain('gorvashCanonicalInjury');
  expect(ysquellOf(fight).share).toBeCloseTo(0.05, 2);
  expect(fight.run().flags.ysquellGorvashOutcome).toMatchObject({
    result: 'player_intercepted_then_surname_stop',
  });
});

test('is finished after a reload in its middle, and scored once', async () => {
  const fight = await hunt();
  // Noted before the fight ends, because the run moves on to another node afterwards.
  const { nodeId } = fight.battle().activityContext;
  await answer(fight.battle(), 'best', 'best');
  await fight.reload();
  await fight.play('best');
  expect(fight.run().ledger.filter((entry) => entry.nodeId === nodeId)).toHaveLength(1);
});

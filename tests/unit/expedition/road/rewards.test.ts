/*
 * Checks what a battle leaves behind on the road: the wounds carried back to the party, the
 * recovery that follows, and the boon offered after a win. A real battle is started through the
 * fight helpers, but it is not played out. The tests write its outcome into the battle state and
 * then call the steps that follow in their normal order, wounds before recovery and the recorded
 * win before the choice.
 */
import { describe, expect, test } from 'vitest';
import { getEncounter } from '../../../../game/expedition/battle/scene.ts';
import { nightConfig } from '../../../../game/expedition/night.ts';
import { getLoginIdentity } from '../../../../game/expedition/records/identity.ts';
import { chooseOpenBoons, recordWonBattle } from '../../../../game/expedition/road/boons.ts';
import {
  applyBattleResourcePersistence,
  applyPostBattleRecovery,
} from '../../../../game/expedition/road/rewards.ts';
import { applyBoonChoice } from '../../../../game/expedition/run/boons.ts';
import { currentNode } from '../../../../game/expedition/run/nodes.ts';
import { battleNow, given, standBefore, storedRun } from '../encounter/fight.ts';

async function fight(answers = {}) {
  const { start, asked } = standBefore('regular', { answers });
  await start();
  // Emptied in place, because the helper goes on writing to this same array. Questions put before
  // the battle would otherwise count as offers.
  asked.length = 0;
  const run = storedRun();
  return { asked, run, battle: battleNow(), player: given(run.party[0]) };
}

describe('wounds', () => {
  test("come back as a share of the member's own maxima", async () => {
    const { run, battle, player } = await fight();
    Object.assign(player, { maxHp: 150, maxCe: 90 });
    // The battle has other maxima than the member, so the share counts: 40 of 200 is a fifth, and
    // of 150 that is 30. In the same way 100 of 300 is a third, and of 90 again 30.
    Object.assign(battle.resourceState.p1, { hp: 40, maxHp: 200, ce: 100, maxCe: 300 });
    applyBattleResourcePersistence(run, battle);
    expect(player).toMatchObject({ currentHp: 30, currentCe: 30, maxHp: 150, battles: 1 });
    applyPostBattleRecovery(run);
    expect(player).toMatchObject({ currentHp: 39, currentCe: 39 });
  });

  test('leave one who fell lying, and nothing of a guest with the party', async () => {
    const { run, battle, player } = await fight();
    // A value below zero is stored as 0, and the recovery does not raise it, so the member stays
    // down.
    battle.resourceState.p1.hp = -20;
    applyBattleResourcePersistence(run, battle);
    applyPostBattleRecovery(run);
    expect(player.currentHp).toBe(0);
    battle.activityContext.actorId = 'burrask';
    expect(applyBattleResourcePersistence(run, battle)).toBeNull();
  });
});

describe('a boon', () => {
  async function win(encounterId: string, { rotationIndex = 0, answers = {} } = {}) {
    const { asked, run, battle } = await fight(answers);
    battle.winnerSide = 'left';
    Object.assign(battle.activityContext, { encounterId, rotationIndex });
    recordWonBattle({ run, node: given(currentNode(run)), encounter: getEncounter(encounterId), battle });
    // The choice is handed back as a function, so that a test can change the boons of the run
    // after the win and before the offer.
    return { asked, run, choose: () => chooseOpenBoons(given(getLoginIdentity()), run) };
  }

  // In a rotation the battle counts as well as the encounter: number 1 brings no offer, number 2
  // does.
  test.each([
    ['emergency', 0, false],
    ['support_corridor', 0, true],
    ['pholbri_rotation', 1, false],
    ['pholbri_rotation', 2, true],
    ['morvane_burrask_challenge', 0, false],
  ])('after %s, battle %i, is offered: %s', async (id, rotationIndex, isOffered) => {
    const { asked, choose } = await win(id, { rotationIndex });
    await choose();
    expect(asked.length > 0).toBe(isOffered);
  });

  test('is the first of three without an answer, and comes once a node', async () => {
    const { asked, run, choose } = await win('klothwin', { answers: { boon: null } });
    // The second call is for the same node and must not ask again, hence a single dialog below.
    await choose();
    await choose();
    expect(asked.map(({ title, choices }) => [title, choices?.length])).toEqual([['试炼 · 战后抉择', 3]]);
    const first = given(asked[0]?.choices?.[0]);
    expect(Object.keys(run.expedition.boons)).toEqual([first.id]);
    expect(storedRun().message).toContain(`获得持久赐福「${first.label}」。`);
  });

  test('is the chosen one, as its second stack; the full ones are not offered', async () => {
    const { asked, run, choose } = await win('klothwin', { answers: { boon: 'death_oath' } });
    const pool = nightConfig().expeditionDesign.boonPool;
    // Each boon gets one stack and the first four a second. Only `death_oath` and `rear_line` have
    // room after that, so two are offered instead of three.
    for (const boon of [...pool, ...pool.slice(0, 4)]) applyBoonChoice(run.expedition, boon);
    await choose();
    expect(asked[0]?.choices?.map(({ id }) => id).sort()).toEqual(['death_oath', 'rear_line']);
    expect(storedRun().message).toContain('获得持久赐福「死地束缚」第2层。');
  });
});

/*
 * Follows encounters from their opening dialogs through the battle to its result, and checks what
 * the stored run holds at each step. `standBefore` puts a night in front of one encounter, its
 * `start` asks the dialogs and opens the duel, and `fightTo` plays that duel to a chosen result.
 * Where the duel, the dialogs or the storage must refuse, a test swaps that port through
 * `connectNight`. `titles()` empties the list of asked dialogs, so it reports only what came since
 * the last call, and a bare call throws away what came before.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { number, record, text } from '../../../../game/base/shape.ts';
import { enlistBosses } from '../../../../game/expedition/battle/find-boss.ts';
import { setSpecialBattleEnd } from '../../../../game/expedition/battle/scene.ts';
import type { Boss } from '../../../../game/expedition/bosses/boss.ts';
import { continueEncounter, handleBattleEnded } from '../../../../game/expedition/encounter/battle-end.ts';
import { resumeActiveEncounter } from '../../../../game/expedition/encounter/resume.ts';
import { connectNight, nightPorts } from '../../../../game/expedition/ports.ts';
import { getCardRecord } from '../../../../game/expedition/records/card-record.ts';
import { currentNode } from '../../../../game/expedition/run/nodes.ts';
import { leaveParty } from '../../../../game/expedition/run/party.ts';
import { continueCurrentRun } from '../../../../game/expedition/scenes/start.ts';
import { closePage, playBattle, playRound, runningBattle } from '../../../../scripts/nights/duel.ts';
import { battleNow, given, standBefore, storedRun } from './fight.ts';

/** The real rounds, with an end that is sure. */
async function fightTo(result: 'win' | 'fall') {
  const battle = battleNow();
  const { p1, p2 } = battle.resourceState;
  // The names are given by result: on 'fall' the enemy is the winner and the player's side is
  // brought down to 1 health.
  const [winner, loser] = result === 'win' ? [p1, p2] : [p2, p1];
  Object.assign(winner, { hp: 4000, maxHp: 5000 });
  loser.hp = 1;
  await playBattle(battle);
  return battle;
}

describe('the start', () => {
  test('asks for member, briefing and buff in this order, and teaches once a run', async () => {
    const { start, titles } = standBefore('manager_hunter', { answers: { buff: 'martial' } });
    expect(await start()).toBe(true);
    expect(titles()).toEqual(['首次Boss战 · 互动区', expect.any(String), 'Boss战前强化']);
    expect(battleNow().cpuDifficulty).toBe('hard');
    expect(battleNow().left.baseStats.martial).toBe('S');
    // The buff raises the fighter in this battle to S, while the stored card keeps its C, so it
    // does not last beyond the fight.
    expect(storedRun().party[0]?.card.baseStats?.martial).toBe('C');
    expect(storedRun().message).toContain('战前强化为「武炼极意」');
    await start();
    // Three dialogs the first time, two now, because the teaching one is not repeated within a
    // run.
    expect(titles()).toHaveLength(2);
  });

  test('offers only those whom the encounter allows', async () => {
    const { start, asked } = standBefore('transfigured_swarm');
    await start();
    // The party also holds tahlix, gethry and ysquell; they must not be offered here.
    expect(asked[0]?.choices?.map(({ id }) => id)).toEqual(['player', 'fenstrow']);
  });

  test('sends a guest without asking who fights', async () => {
    const { start, asked } = standBefore('morvane_burrask_challenge');
    await start();
    expect(asked.map(({ kind }) => kind)).not.toContain('member');
    expect(battleNow().left.characterId).toBe('burrask_velin');
    expect(storedRun().activeEncounter?.guestActor?.id).toBe('burrask');
  });

  // A null answer declines the dialog, unlike a kind left out, which gets its first answer. In the
  // last row `startBattle` returns without opening a duel.
  test.each([
    ['nobody is chosen', 'regular', { member: null }, {}],
    ['no buff is chosen', 'klothwin', { buff: null }, {}],
    ['the duel is not loaded', 'regular', {}, { ensureRuntime: async () => false }],
    ['the duel refuses', 'regular', {}, { startBattle() {} }],
  ])('records nothing when %s', async (_why, id, answers, duel) => {
    const { start } = standBefore(id, { answers });
    // Copied before the override and put back when the test ends, so the refusing duel does not
    // reach later tests.
    const before = { ...nightPorts.duel };
    onTestFinished(() => connectNight({ duel: before }));
    connectNight({ duel });
    expect(await start()).toBe(false);
    expect(storedRun().activeEncounter).toBeNull();
  });
});

describe('the end', () => {
  test('of a won battle scores once and moves on', async () => {
    const { start, titles } = standBefore('regular');
    await start();
    // Kept before the fight, because the run has moved on to another node once the battle is won.
    const { nodeId } = battleNow().activityContext;
    const battle = await fightTo('win');
    // The battle has already been handled when it ended. Handling it a second time must add
    // neither points nor a ledger entry.
    await handleBattleEnded(battle);
    const run = storedRun();
    expect(titles()).toContain('战斗节点完成');
    expect(run.ledger).toMatchObject([{ nodeId, type: 'battle', points: run.score }]);
    expect(run.activeEncounter).toBeNull();
    expect(run.party[0]?.battles).toBe(1);
    expect(given(currentNode(run)).label).toBe('喘息');
  });

  test.each([
    ['win', 'regular'],
    ['win', 'tail_granny_gorvash'],
    ['win', 'abrevoth_station'],
    ['win', 'klothwin'],
    ['fall', 'regular'],
  ] as const)(
    'is kept before the player hears of it: a %s in %s outlives a reload at every dialog',
    async (result, id) => {
      const { identity, start } = standBefore(id, { answers: { member: 'player' } });
      // With the player himself fighting, a fall fails the night at once instead of handing the
      // battle to someone else.
      await start({ forcedActor: 'player' });
      const { ask } = nightPorts;
      const seen: unknown[] = [];
      connectNight({
        ask(dialog) {
          const { activeRun, failedRuns } = given(getCardRecord(identity));
          // Looks at the saved record at the moment each dialog opens. A win must already show a
          // ledger entry and no active encounter; a fall must leave no active run and one failed
          // one.
          seen.push(activeRun ? activeRun.ledger.length > 0 && !activeRun.activeEncounter : failedRuns === 1);
          return ask(dialog);
        },
      });
      await fightTo(result);
      // Without a single dialog the next check would pass on an empty list.
      expect(seen.length).toBeGreaterThan(0);
      expect(seen).not.toContain(false);
    },
  );

  test('counts once, though two tabs fight it', async () => {
    const { identity, start, statuses } = standBefore('regular');
    await start();
    const battle = await fightTo('win');
    const won = storedRun();
    // The other tab's battle knows nothing of that.
    battle.__velinResultHandled = false;
    await handleBattleEnded(battle);
    expect(getCardRecord(identity)?.activeRun).toEqual(won);
    expect(statuses.at(-1)).toContain('另一个标签页');
  });

  test('asks again for a boon that a reload has left open', async () => {
    const { start, titles } = standBefore('tail_granny_gorvash');
    await start({ forcedActor: 'player' });
    const { ask } = nightPorts;
    // The boon dialog gets a promise that never settles, which is how a page looks when it is
    // closed with the question still open.
    connectNight({ ask: (dialog) => (dialog.kind === 'boon' ? new Promise(() => {}) : ask(dialog)) });
    // Not awaited, because it would wait for that dialog for good. The next line waits for the
    // saved victory instead.
    void fightTo('win');
    await vi.waitFor(() => expect(storedRun().expedition.keyVictories).toHaveLength(1));
    closePage();
    connectNight({ ask });
    titles();
    await continueCurrentRun();
    // The second call finds the boon settled: one title and one history entry in all.
    await continueCurrentRun();
    expect(titles()).toEqual(['试炼 · 战后抉择']);
    expect(storedRun().expedition.boonHistory).toHaveLength(1);
  });

  test('of a lost one fails the night, though an ally was freely chosen', async () => {
    // Here the ally was picked in the dialog and not sent by the encounter, so his fall is not
    // handed on to the player.
    const { identity, start, titles } = standBefore('regular', { answers: { member: 'fenstrow' } });
    await start();
    await fightTo('fall');
    expect(titles()).toContain('行动失败');
    expect(getCardRecord(identity)).toMatchObject({ activeRun: null, runs: [{ outcome: 'failed' }] });
  });

  test.each(['klothwin', 'pholbri_rotation', 'selvique_pursuit'])(
    'of the ally in %s hands the same enemy to the player, once',
    async (id) => {
      const { identity, start, titles } = standBefore(id);
      await start({ forcedActor: id === 'pholbri_rotation' ? 'fenstrow' : '' });
      titles();
      const lost = await fightTo('fall');
      expect(titles()).toEqual(['命运接管']);
      const {
        activityContext,
        resourceState: { p2 },
      } = battleNow();
      // The round count goes on from the lost battle through `roundOffset`, so the second battle
      // does not begin again at zero.
      expect(activityContext).toMatchObject({
        actorId: 'player',
        roundOffset: lost.round,
        bossBuff: { id: 'damage' },
      });
      // The enemy keeps his share of health, not his points, since his maximum may differ in the
      // new battle. `fightTo` gave him a maximum of 5000, so 4000 left would become 4800 of 6000.
      expect(p2.hp).toBe(Math.round((p2.maxHp * lost.resourceState.p2.hp) / 5000));
      expect(storedRun().pendingFateHandoff).toBeNull();
      // The handoff is used up, so this fall ends the run as failed.
      await fightTo('fall');
      expect(getCardRecord(identity)?.runs[0]?.outcome).toBe('failed');
    },
  );

  test('keeps a handoff that cannot start', async () => {
    await standBefore('klothwin').start();
    // The second battle never opens, so the handoff has to stay pending in the run for a later
    // try.
    connectNight({ duel: { startBattle() {} } });
    await fightTo('fall');
    expect(storedRun().pendingFateHandoff?.options).toMatchObject({
      forcedActor: 'player',
      fateHandoffFrom: 'tahlix',
    });
    expect(storedRun().message).toContain('请点击当前节点继续接战');
  });

  test('that storage refuses is told, and leaves the battle to be fought again', async () => {
    const { start, statuses } = standBefore('regular');
    await start();
    const { read } = nightPorts.store;
    // Reading still works and each write is refused, so the stored run must look as it did before
    // the win: no score, and the encounter still active.
    connectNight({ store: { read, write: () => false } });
    await fightTo('win');
    expect(statuses.at(-1)).toContain('进度未能保存');
    expect(storedRun()).toMatchObject({ score: 0, activeEncounter: { encounterId: 'regular' } });
  });
});

describe('coming back', () => {
  test('finds the running duel, or starts it again as it was recorded', async () => {
    const { identity, start, titles } = standBefore('klothwin', {
      answers: { confirm: 'restart', buff: 'body' },
    });
    await start();
    // The fall leads to the handoff, so what is resumed below is the second battle with its
    // carried enemy health.
    await fightTo('fall');
    const before = battleNow();
    const { hp } = before.resourceState.p2;
    titles();
    expect(await resumeActiveEncounter(identity, storedRun())).toBe(true);
    // With the duel still running, the same object must remain; a fresh battle would lose the
    // rounds played in it.
    expect(battleNow()).toBe(before);

    closePage();
    const { startBattle } = nightPorts.duel;
    connectNight({ duel: { startBattle() {} } });
    // A restart that fails must leave the record in place, since the next attempt resumes from it.
    expect(await resumeActiveEncounter(identity, storedRun())).toBe(false);
    connectNight({ duel: { startBattle } });
    titles();
    expect(await resumeActiveEncounter(identity, storedRun())).toBe(true);
    expect(titles()).toEqual(['恢复中断的战斗']);
    expect(battleNow().activityContext).toEqual(before.activityContext);
    expect(battleNow().resourceState.p2.hp).toBe(hp);
  });

  test('keeps the record of whoever stays, and drops one whose fighter has left', async () => {
    const { identity, start } = standBefore('klothwin');
    await start();
    closePage();
    const run = storedRun();
    // The dialog gets its first answer here and not 'restart', so nothing is resumed, but the
    // record is kept.
    expect(await resumeActiveEncounter(identity, run)).toBe(false);
    expect(storedRun().activeEncounter).not.toBeNull();
    leaveParty(run, 'tahlix');
    expect(await resumeActiveEncounter(identity, run)).toBe(false);
    expect(storedRun()).toMatchObject({
      activeEncounter: null,
      message: expect.stringContaining('无法恢复'),
    });
  });
});

test('a boss is asked in its order, stands until it yields, and is carried into its next battle', async () => {
  const heard: string[] = [];
  // Shared by the hooks below and not stored on a battle, so it reaches the second battle through
  // `carry` once `start` has reset it.
  let turns = 0;
  const hear = (word: string) => () => void heard.push(word);
  const boss: Boss<{ id: string; turns: number }> = {
    mechanicIds: ['tower_inverse_puzzle'],
    start() {
      heard.push('start');
      turns = 0;
    },
    prepareTurn: hear('prepareTurn'),
    opponentCards: hear('opponentCards'),
    beforeHands: hear('beforeHands'),
    afterLeftHand: hear('afterLeftHand'),
    afterHands() {
      turns += 1;
      return false;
    },
    afterRound: hear('afterRound'),
    evaluate(battle) {
      // The first battle has rotation index 0 and ends after two turns. The second has index 1 and
      // needs three, two of them carried, so a single round is enough.
      if (turns === 2 + battle.activityContext.rotationIndex)
        setSpecialBattleEnd(battle, 'left', 'yielded', '他让开了。');
    },
    carry: {
      shape: record({ id: text, turns: number }),
      capture: () => ({ id: 'tower_inverse_puzzle', turns }),
      // This has to run after `start`, which sets the count to 0. The other way round the second
      // battle would stand at one turn after its round and not yield.
      restore(_battle, carried) {
        turns = carried.turns;
      },
    },
    settle: {
      instead(end) {
        const { rotationIndex, bossBuff } = end.battle.activityContext;
        // In the second battle undefined leaves the result to the ordinary settlement, which uses
        // `victory`. In the first, the battle that follows takes the place of a settlement.
        if (rotationIndex > 0) return undefined;
        const next = { rotationIndex: 1, bossBuff, enemyCarryover: end.enemyCarryover };
        return continueEncounter(end, next, async () => {}).then(() => {});
      },
      victory: () => ({ message: (next) => `之后是${next}` }),
    },
  };
  const { start } = standBefore('klothwin');
  // Enlisted before `start`, so the encounter finds this boss; the returned function removes it
  // when the test ends.
  onTestFinished(enlistBosses([boss]));
  await start();
  const first = battleNow();
  Object.assign(first.resourceState.p1, { hp: 5000, maxHp: 5000 });
  // An enemy without health would normally be beaten. The battle must stay open after the round,
  // because this boss ends only by yielding.
  first.resourceState.p2.hp = 0;
  await playRound(first);
  // A set keeps the order of first appearance, so repeated calls do not matter, only which hook
  // came first.
  expect([...new Set(heard)]).toEqual([
    'start',
    'prepareTurn',
    'opponentCards',
    'beforeHands',
    'afterLeftHand',
    'afterRound',
  ]);
  expect(first.resolved).toBe(false);
  await playRound(first);
  expect(first.endReason).toBe('yielded');

  await playRound(battleNow());
  expect(runningBattle()).toBeNull();
  expect(storedRun().message).toMatch(/^之后是/);
  // Two battles were fought, but the encounter is scored once.
  expect(storedRun().ledger.map(({ type }) => type)).toEqual(['namedEmergency']);
});

// A change that the night refuses is not told: the player hears what he lacked, and the story goes on as it is written.
import { beforeEach, expect, test } from 'vitest';
import { recordHistoryMilestone } from '../../../../game/expedition/run/history.ts';
import type { VelinRun } from '../../../../game/expedition/types.ts';
import { openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { openNight } from '../night-fixture.ts';

beforeEach(() => void openNight());

const EXITS = ['pholbri_exit_stable', 'burrask_passage_secured'];

/**
 * `Object.entries` makes its list before the loop starts, so deleting keys on the way skips none.
 */
function loseKeys(run: VelinRun, lost: string): void {
  const { causalKeys } = run.expedition;
  for (const [id, { kind }] of Object.entries(causalKeys)) if (kind === lost) delete causalKeys[id];
}

// Each row gives the fight, the milestones that bring its change within reach, the flag that
// stores its outcome, and a phrase from the story as written.
test.each([
  ['abrevoth_station', ['curtain_opened'], 'abrevothOutcome', '布伦沃以1体势进入后续节点'],
  ['ysquell_gorvash', EXITS, 'ysquellGorvashOutcome', '23:05 的菲利安偷袭'],
  ['fenstrow_selvique_last_stand', EXITS, 'fenstrowSelviqueOutcome', '下一节点进入“最后的托付”'],
  ['selvique_pursuit', ['tahlix_remained_conscious'], 'selviqueFinaleOutcome', '23:36的后续仍会发生'],
])('%s, answered without a fault by somebody who lacks the knowledge', async (id, milestones, flag, told) => {
  // The keys are removed while the run is being prepared, so the knowledge is already lacking when
  // the fight opens.
  const fight = await openBossFight(id, { seed: 3, milestones, prepare: (run) => loseKeys(run, 'rescue') });
  const before = fight.run().historyRewrite.rewrites;
  await fight.play('best');
  const run = fight.run();
  expect(run.historyRewrite.rewrites).toEqual(before);
  // Matching against a list of one entry also proves that the refusal was recorded once, not once
  // per battle.
  expect(run.historyRewrite.blockedAttempts).toMatchObject([{ missingKinds: ['rescue'] }]);
  expect(run.flags).toMatchObject({ [flag]: { historyRewritten: false } });
  const story = JSON.stringify(fight.dialogs());
  expect(story).toContain(told);
  expect(story).toContain('少的是「救护迂回」尽头的救援因果');
  // Neither wording for changed history may appear in any dialog.
  expect(story).not.toMatch(/历史改变|历史偏移/);
});

test.each([
  ['fenstrow_selvique_last_stand', 'rescue', '少的是「救护迂回」尽头的救援因果'],
  ['fenstrow_selvique_last_stand', 'intelligence', '少的是「裂隙侦察」尽头的情报因果'],
  ['ysquell_gorvash', 'intelligence', '少的是「裂隙侦察」尽头的情报因果'],
])('%s without %s, which the exits on the way there asked for too', async (id, lost, told) => {
  // The stable exit and the secured passage are written straight into the run after the keys are
  // gone, so the fight finds both exits taken by somebody who lacks the knowledge.
  const prepare = (run: VelinRun) => {
    loseKeys(run, lost);
    recordHistoryMilestone(run, 'pholbri_exit_stable');
    run.flags.burraskFlashoverOutcome = { reactionId: 'secure_the_passage' };
  };
  const fight = await openBossFight(id, { seed: 3, milestones: ['curtain_opened'], prepare });
  await fight.play('best');
  expect(fight.run().historyRewrite.rewrites).toEqual({});
  const story = JSON.stringify(fight.dialogs());
  expect(story).toContain(told);
  expect(story).not.toMatch(/历史改变|历史偏移/);
});

test('a battle without a night behind it asks only what the scene asks', async () => {
  const fight = await openBossFight('abrevoth_station', {
    seed: 3,
    milestones: ['curtain_opened'],
    prepare: (run) => loseKeys(run, 'rescue'),
  });
  // Without a run id the battle no longer reaches the run's missing keys. The same seed and
  // milestone that are refused in the table above now end with history rewritten.
  fight.battle().activityContext.runId = '';
  const [battle] = await fight.play('best');
  expect(battle?.endReason).toBe('velin_abrevoth_history_rewritten');
});

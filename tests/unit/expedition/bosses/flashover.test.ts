/*
 * Plays one event node, the flashover, from a prepared run to the saved result and compares the
 * two. `meetFire` builds a run standing before the node, writes the wounds into it, saves it,
 * scripts the player's answers and resolves. The run from before stays the yardstick for points,
 * while the one read back from the records shows wounds, score, flags and the next node. The last
 * test asks the reader of the mechanic directly and needs no run.
 */
import { beforeEach, expect, test } from 'vitest';
import { getEncounter } from '../../../../game/expedition/battle/scene.ts';
import { findReadyMember } from '../../../../game/expedition/bosses/contract/outcome.ts';
import { normalizeBurraskFlashoverBossMechanic } from '../../../../game/expedition/bosses/flashover/mechanic.ts';
import { connectNight } from '../../../../game/expedition/ports.ts';
import { getActiveRun, saveRun } from '../../../../game/expedition/records/card-record.ts';
import { getLoginIdentity } from '../../../../game/expedition/records/identity.ts';
import { hasHistoryMilestone } from '../../../../game/expedition/run/history.ts';
import { currentNode } from '../../../../game/expedition/run/nodes.ts';
import { createRun } from '../../../../game/expedition/run/run.ts';
import { scoreFor } from '../../../../game/expedition/run/score.ts';
import { resolveNode } from '../../../../game/expedition/scenes/resolve-node.ts';
import { standBefore } from '../../../../scripts/nights/boss-fight.ts';
import { characterOf } from '../../../../scripts/nights/characters.ts';
import { given } from '../encounter/fight.ts';
import { openNight } from '../night-fixture.ts';

/** `wounds` are HP and maximum by member. The growth is left alone, so that only the fire changes them. */
async function meetFire(
  reaction: string | null,
  { wounds = {}, milestones }: { wounds?: Record<string, [number, number]>; milestones?: string[] } = {},
) {
  const identity = given(getLoginIdentity());
  const before = createRun(identity, characterOf({ character: 'middling' }));
  const node = standBefore(before, 'burrask_flashover', milestones);
  for (const [id, [currentHp, maxHp]] of Object.entries(wounds))
    Object.assign(given(findReadyMember(before, id)), { currentHp, maxHp });
  before.eventGrowthHistory.push({
    nodeId: node.id,
    nodeLabel: '',
    choice: 'martial',
    label: '',
    memberId: '',
    at: '',
  });
  // `resolveNode` is handed only the node's id, so the wounds and the growth entry must be in the
  // saved run by now.
  saveRun(identity, before);
  // Only the question about the reaction gets the case's answer, where null means that none was
  // given. Whatever else is asked gets 'ok'.
  connectNight({ ask: async ({ kind }) => (kind === 'reaction' ? reaction : 'ok') });
  await resolveNode(node.id);
  const run = given(getActiveRun(identity));
  return { before, run, member: (id: string) => given(findReadyMember(run, id)) };
}

// Vitest runs a function that a hook returns as its teardown, so `void` keeps the result of
// `openNight` away from it.
beforeEach(() => void openNight());

// 88 is 22 percent of 400. From 100 he comes down to it, 50 is already lower and stays, and 0 is
// raised to it.
test.each([
  [100, 88],
  [50, 50],
  [0, 88],
])('芬斯卓 at %i of 400 goes on with %i, and the other two leave', async (hp, left) => {
  const { run, member } = await meetFire('read_the_afterheat', {
    wounds: { fenstrow: [hp, 400], wenlith: [120, 120], hemmistor: [5, 5] },
  });
  expect(member('fenstrow')).toMatchObject({ currentHp: left, present: true });
  expect(member('wenlith')).toMatchObject({
    currentHp: 10,
    present: false,
    canonicalInjury: { id: 'burrask_flashover_severe_burn' },
  });
  expect(member('hemmistor')).toMatchObject({ currentHp: 1, present: false });
  expect(currentNode(run)?.encounterId).toBe('morvane_burrask_challenge');
});

// The reactions cost 36, 12 and 0 HP, and 20 less 36 stops at 1. With a base of 100 points they
// would bring 120, 100 and 85.
test.each([
  ['reach_the_wounded', 300, 264, 1.2],
  ['reach_the_wounded', 20, 1, 1.2],
  ['read_the_afterheat', 300, 288, 1],
  ['secure_the_passage', 300, 300, 0.85],
])('%s at %i of 300 leaves %i, for points times %f', async (reactionId, hp, left, scale) => {
  const { before, run, member } = await meetFire(reactionId, { wounds: { player: [hp, 300] } });
  const score = Math.round(scoreFor(before, 'event') * scale);
  expect([member('player').currentHp, run.score]).toEqual([left, score]);
  expect(run.flags.burraskFlashoverOutcome).toMatchObject({
    status: 'canon_outcome_applied',
    reactionId,
    score,
  });
});

// The milestone needs both the reaction and the exit made stable earlier; either one alone leaves
// it unset.
test.each([
  ['secure_the_passage', ['pholbri_exit_stable'], true],
  ['secure_the_passage', [], false],
  ['reach_the_wounded', ['pholbri_exit_stable'], false],
])('%s after %j secures the passage: %s', async (reaction, milestones, isSecured) => {
  const { run } = await meetFire(reaction, { milestones });
  expect(hasHistoryMilestone(run, 'burrask_passage_secured')).toBe(isSecured);
});

test('without a reaction nothing happens, and the fire waits', async () => {
  const { run } = await meetFire(null);
  expect([currentNode(run)?.encounterId, run.score]).toEqual(['burrask_flashover', 0]);
});

test('no wound is written outside its bounds', () => {
  // The shares are held between 0.01 and 0.3, and one that is missing is read as 0.05.
  const actorStates = [{ hpRatioCap: 0.5 }, { hpRatioCap: 0.001 }, {}];
  const written = { ...getEncounter('burrask_flashover').bossMechanic, fixedOutcome: { actorStates } };
  const read = given(normalizeBurraskFlashoverBossMechanic(written));
  expect(read.actorStates.map(({ hpRatioCap }) => hpRatioCap)).toEqual([0.3, 0.01, 0.05]);
});

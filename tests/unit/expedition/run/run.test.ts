/*
 * Checks the rules of a run without playing it: seeded chance, lanes and keys, boons, resources
 * per stage, scoring, rewritten history and the small helpers for names, time and ranks. Most
 * tests open a fresh night and change its run in memory, then call the rule directly. Config and
 * ports are shared, so functions that look things up there need an opened night first. Several
 * tests depend on the order of their steps, because stages, keys and stacks build up in the same
 * run.
 */
import { expect, test } from 'vitest';
import { copyJson } from '../../../../game/base/json.ts';
import { formatTime } from '../../../../game/expedition/night.ts';
import { applyBoonChoice, getBoonAggregate, getBoonOffers } from '../../../../game/expedition/run/boons.ts';
import { refreshEndingState } from '../../../../game/expedition/run/causality.ts';
import { finishExpeditionStage } from '../../../../game/expedition/run/expedition.ts';
import { recordHistoryMilestone } from '../../../../game/expedition/run/history.ts';
import { generateStageRoutePlan, useRouteShift } from '../../../../game/expedition/run/lanes.ts';
import { findOfficialCard } from '../../../../game/expedition/run/members.ts';
import { addNode, completeCurrentNode } from '../../../../game/expedition/run/nodes.ts';
import { migrateRunToV2 } from '../../../../game/expedition/run/run.ts';
import { addScore, scoreFor } from '../../../../game/expedition/run/score.ts';
import { chanceOf, fingerprintOf } from '../../../../game/expedition/run/seeds.ts';
import { synchronizeRunStage } from '../../../../game/expedition/run/stage-sync.ts';
import {
  getStageDangerSnapshot,
  normalizeActivityResources,
} from '../../../../game/expedition/run/stages.ts';
import { stepVelinRank } from '../../../../game/expedition/run/strength.ts';
import type { VelinRun } from '../../../../game/expedition/types.ts';
import { openNight } from '../night-fixture.ts';

/**
 * Keys are stored by their place instead of an id made from the kind, so a test can hold the same
 * kind several times.
 */
function holdKeys({ expedition }: VelinRun, ...kinds: string[]): void {
  for (const [place, kind] of kinds.entries())
    expedition.causalKeys[place] = {
      id: `${place}`,
      kind,
      stageId: '',
      label: '',
      nodeId: '',
      acquiredAt: '',
    };
}

test('the chance that replays is the same on every device', () => {
  const random = chanceOf('abc');
  // The exact numbers are fixed because lanes are rebuilt from a seed. Another formula would give
  // a different route for the same run.
  expect([random(), random(), random()]).toEqual([
    0.5166419988963753, 0.6596221292857081, 0.0018796597141772509,
  ]);
  expect(fingerprintOf('abc')).toBe('7aigaz');
});

test('every lane holds a fight, and the two risky ones end in their key', () => {
  const { config } = openNight();
  for (let seed = 0; seed < 100; seed += 1) {
    const asked = { runId: `run-${seed}`, routeId: 'tahlix_tower', config };
    const plan = generateStageRoutePlan(asked);
    // Asking twice with the same run and route must give the same plan, so the result may not
    // depend on the connected random source or on an earlier call.
    expect(generateStageRoutePlan(asked)).toEqual(plan);
    const lanes = plan?.lanes.map(({ nodes }) => nodes) ?? [];
    // The lanes have two, three, and three or four nodes, in this order. The short one ends
    // without a key.
    expect(lanes.map((nodes) => nodes.length).join()).toMatch(/^2,3,[34]$/);
    expect(lanes.every((nodes) => nodes.some(({ encounterId }) => encounterId))).toBe(true);
    expect(lanes.map((nodes) => nodes.at(-1)?.causalKey?.id)).toEqual([
      undefined,
      'tower:rescue',
      'tower:intelligence',
    ]);
  }
});

test('the lane is changed once a night, at the same progress; a key needs a success', () => {
  const { config, run } = openNight();
  const state = run.expedition;
  state.currentPlan = generateStageRoutePlan({ runId: run.runId, stageId: 'perimeter', config });
  completeCurrentNode(run);
  const walk = (success: boolean) => {
    const causalKey = { id: 'perimeter:rescue', kind: 'rescue', stageId: 'perimeter', label: '救援因果' };
    // The node claims place 0 of its lane. Completing it moves the progress on, and the change of
    // lane below builds on that.
    addNode(run, 'emergency', '', '', { expeditionGenerated: true, expeditionRouteIndex: 0, causalKey });
    completeCurrentNode(run, { success });
    return Object.keys(state.causalKeys);
  };
  expect(walk(false)).toEqual([]);
  // Naming the lane already taken is refused without spending the change, since the next call
  // still succeeds. That one starts at index 1, because place 0 is done.
  expect(useRouteShift(state, 'ordered_advance')).toEqual({ ok: false, reason: '必须改换到另一条路线' });
  expect(useRouteShift(state, 'relief_detour')).toMatchObject({
    remainingNodes: [{ routeIndex: 1 }, { routeIndex: 2 }],
  });
  expect(useRouteShift(state, 'fracture_recon')).toEqual({ ok: false, reason: '本次行动已无可用改道机会' });
  // The same node again, this time with success, brings the key. The earlier failure does not
  // block it.
  expect(walk(true)).toEqual(['perimeter:rescue']);
  expect(run.message).toContain('救援因果已被带入后续行动');
});

test('boons stack to their limit and are then no longer offered', () => {
  const { config, run } = openNight();
  const state = run.expedition;
  const take = (id: string) =>
    config.expeditionDesign.boonPool
      .filter((boon) => boon.id === id)
      .map((boon) => applyBoonChoice(state, boon)?.stacks);
  // The third `death_oath` goes beyond its limit of two and returns nothing, where a granted boon
  // returns its new number of stacks.
  expect(['death_oath', 'death_oath', 'death_oath', 'relay_guard'].flatMap(take)).toEqual([
    1,
    2,
    undefined,
    1,
  ]);
  // Stacks multiply: 1.69 is 1.3 times 1.3, where adding 0.3 twice would give 1.6.
  expect(getBoonAggregate(state)).toMatchObject({
    outgoingScale: expect.closeTo(1.69, 6),
    maxHpScale: expect.closeTo(0.947968, 6),
    incomingHpScale: expect.closeTo(1.308856, 6),
  });
  for (const id of ['ce_circuit', 'rear_line', 'weakness_notebook']) [id, id].forEach(take);
  const offers = getBoonOffers({
    runId: 'r',
    stageId: 's',
    encounterId: 'e',
    victoryOrdinal: 1,
    config,
    state,
  });
  // Four boons are full by now. `relay_guard` has one stack and may still be offered, so two
  // remain and the offer is shorter than usual.
  expect(offers.map(({ id }) => id).sort()).toEqual(['cursed_tool_cache', 'relay_guard']);
});

// Each row gives role, original maxima, fitted maxima and the scale for outgoing damage. The weak
// ally is raised from 120 to 150 and hits harder, the strong player is lowered from 400 to 230 and
// hits less hard, and one who already fits is left alone with a scale of 1.
test.each([
  ['ally', 120, 90, 150, 105, 1.12],
  ['player', 400, 300, 230, 175, 0.838],
  ['player', 100, 80, 100, 80, 1],
])('the first stage fits the %s of %i and %i', (role, maxHp, maxCe, hp, ce, scale) => {
  const danger = getStageDangerSnapshot(openNight().config, 'perimeter');
  expect(normalizeActivityResources({ role, maxHp, maxCe, danger })).toMatchObject({
    maxHp: hp,
    maxCe: ce,
    outgoingNormalizationScale: expect.closeTo(scale, 3),
  });
});

test('only a higher stage is owed a rest, and a late action lies in the aftermath', () => {
  const { run } = openNight();
  expect(migrateRunToV2(run)).toMatchObject({ stageId: 'perimeter', endingId: 'canon_closed_gate' });
  // Migrating a copy of the finished run changes nothing, so it can be done at each load.
  expect(migrateRunToV2(copyJson(run))).toEqual(run);
  synchronizeRunStage(run, null, 'inside_curtain');
  expect(run.flags.pendingStageRest).toMatchObject({ toStageId: 'curtain_inside', stageOrder: 2 });
  // Cleared by hand, so that a rest owed for the next step could only come from that step.
  delete run.flags.pendingStageRest;
  // This action belongs to the first stage again. Going back owes no rest and adds no second entry
  // to the stage history.
  synchronizeRunStage(run, null, 'outside_guard');
  expect(run.flags.pendingStageRest).toBeUndefined();
  expect(run.expedition.stageHistory.map(({ stageId }) => stageId)).toEqual(['perimeter', 'curtain_inside']);
  expect(synchronizeRunStage(run, addNode(run, 'emergency', '', 'selvique_pursuit')).danger).toBe(5);
});

test('points follow danger and performance, and never lower the score', () => {
  const { run } = openNight();
  run.crisis = 3;
  expect(scoreFor(run, 'battle', { hpRatio: 0.5, efficiency: 0.5 })).toBe(6962);
  // A ratio that is not a number must not spoil the score, which has to stay a plain figure.
  expect(scoreFor(run, 'event', { hpRatio: Number.NaN })).toBe(3780);
  // The entries are evaluated from left to right, so the score is read after both additions. Minus
  // 5 counts as 0 and 10.5 is rounded to 11, yet both leave a line in the ledger.
  expect([addScore(run, 'event', -5), addScore(run, 'event', 10.5), run.score, run.ledger.length]).toEqual([
    0, 11, 11, 2,
  ]);
});

test('a rewrite needs its keys and stages, counts once, and the highest ending wins', () => {
  const { config, run } = openNight();
  holdKeys(run, 'rescue', 'intelligence');
  for (const stageId of ['perimeter', 'curtain_inside', 'tower'])
    finishExpeditionStage(run.expedition, stageId);
  // One attempt more than the list holds: 33 are made and 32 are kept.
  for (let attempt = 0; attempt < 33; attempt += 1)
    expect(recordHistoryMilestone(run, 'fenstrow_survived')).toBeNull();
  expect(run.historyRewrite.blockedAttempts).toHaveLength(32);
  // No kind is missing here, so the entry tells the reader that two keys were held when it was
  // blocked.
  expect(run.historyRewrite.blockedAttempts[0]).toMatchObject({ missingKinds: [], causalKeyCount: 2 });

  // The second call returns the same result without logging it again. With the milestone after it
  // the log has two entries, not three.
  expect(recordHistoryMilestone(run, 'ysquell_extracted')).toEqual(
    recordHistoryMilestone(run, 'ysquell_extracted'),
  );
  recordHistoryMilestone(run, 'tahlix_remained_conscious');
  expect(run.historyRewrite.log).toHaveLength(2);
  expect(run.endingId).toBe('king_never_woke');
  // An old run may have the milestones alone. The candidates are worked out from them, with the
  // highest ending first.
  const ofAnOldRun = refreshEndingState(config, { milestones: run.historyRewrite.milestones });
  expect(ofAnOldRun.state.endingCandidates).toEqual(['king_never_woke', 'shadow_returns']);

  const oneSided = openNight().run;
  holdKeys(oneSided, 'rescue', 'rescue', 'rescue');
  // The stages are borrowed from the first run, so the keys are the only difference. Three of one
  // kind do not make up for the missing other.
  oneSided.expedition.stageHistory = run.expedition.stageHistory;
  expect(recordHistoryMilestone(oneSided, 'ysquell_extracted')).toBeNull();
});

test('a name finds the card of this night, and an exclusion beats a preferred id', () => {
  openNight();
  expect(findOfficialCard(['布伦沃塔利克'])?.characterId).toMatch(/^tahlix_brenvoch/);
  expect(findOfficialCard(['摩沃恩'])?.characterId).toBe('morvane_velin');
  // The name is unknown, so only the preferred id could give a card, and the exclusion rules that
  // one out.
  expect(findOfficialCard(['没有这个人'], ['摩沃恩'], 'morvane_velin')).toBeNull();
});

test('the clock wraps at midnight, and ranks stay on their ladder', () => {
  // 1214.5 minutes are rounded to 20:15. From 1500 a whole day of 1440 is taken, which leaves
  // 01:00, and a negative time is held at midnight.
  expect([1214.5, 1500, -3].map(formatTime)).toEqual(['20：15', '01：00', '00：00']);
  // Blanks and small letters are accepted, a step past the top stops at `EX`, and an unknown rank
  // still gives a valid one.
  expect([stepVelinRank(' a+', 3), stepVelinRank('EX-', 3), stepVelinRank('?', 1.9)]).toEqual([
    'SSS',
    'EX',
    'A',
  ]);
});

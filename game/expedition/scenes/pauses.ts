// What happens between the battles: the rest before a new stage, a rest by the way, an accident.
import { atLeastZero, clamp } from '../../base/numbers.ts';
import { randomPick } from '../../base/random.ts';
import { chooseMember } from '../encounter/member-choice.ts';
import { ask, night, nightConfig, nowIso, render, tell } from '../night.ts';
import { nightPorts } from '../ports.ts';
import { saveRun } from '../records/card-record.ts';
import { advanceRoute } from '../road/advance.ts';
import { advanceTime, enqueueNextRouteNode } from '../road/queue.ts';
import {
  applyPostBattleRecovery,
  grantSharedDamageBoost,
  restoreMember,
  standingParty,
} from '../road/rewards.ts';
import { getBoonAggregate } from '../run/boons.ts';
import { initializeMemberResources } from '../run/members.ts';
import { completeCurrentNode } from '../run/nodes.ts';
import { presentParty } from '../run/party.ts';
import { ensureSharedDamageBoostState } from '../run/shared-rewards.ts';
import type { ReadyMember, StageRestChoice, VelinLoginIdentity, VelinRun, VelinRunNode } from '../types.ts';
import { completeScene, type Scene, saveAndShow } from './scene.ts';

/**
 * The keys serve as dialog ids and as the `choice` kept in the run, so renaming one would strand
 * saved rests. Each `apply` changes the run and answers how many members it reached.
 */
const STAGE_RESTS = {
  sharpen: {
    label: '磨砺锋芒',
    description: '全队永久伤害提高12%。',
    button: '磨砺锋芒 · 伤害+12%',
    result: '全队共享伤害提高12%。',
    apply(run: VelinRun) {
      grantSharedDamageBoost(run, 0.12);
      return standingParty(run).length;
    },
  },
  recover: {
    label: '整备状态',
    description: '所有仍能行动的成员恢复35%体势与35%CE，不会复活倒下角色。',
    button: '整备状态 · 恢复35%',
    result: '存活成员恢复35%体势与CE。',
    apply: (run: VelinRun) => applyPostBattleRecovery(run, { hpRatio: 0.35, ceRatio: 0.35 }).affectedMembers,
  },
};

export const restBetweenStages: Scene = async (identity, run, node) => {
  const offers = Object.entries(STAGE_RESTS);
  const answer = await ask({
    kind: 'stageRest',
    title: `${node.stageRestLabel || '下一层'} · 层间休整`,
    paragraphs: ['只能选择一项，全队共享结果。'],
    choices: offers.map(([id, { label, description }]) => ({ id, label, description })),
    actions: offers.map(([id, { button }]) => ({ id, label: button, primary: id === 'sharpen' })),
    closable: false,
  });
  // Anything but `sharpen` counts as `recover`, so a rest always ends in one of the two. The
  // choice is read back from the record because an earlier rest for this stage may override the
  // answer.
  const { choice, label } = applyStageRestChoice(run, node, answer === 'sharpen' ? 'sharpen' : 'recover');
  advanceTime(run, 'rest');
  // It is given just the run and finds the node itself, so it has to come before `goOnAfterRest`
  // makes another node current.
  completeCurrentNode(run);
  goOnAfterRest(run, node);
  run.message = `层间休整选择「${label}」：${STAGE_RESTS[choice].result}`;
  saveAndShow(identity, run);
};

export const restMember: Scene = async (identity, run, node) => {
  const member = await chooseMember(presentParty(run), { title: '选择休整成员' });
  // Nobody chosen means no rest: no time passes and the node stays open.
  if (!member) return;
  const percent = Math.round(applyRest(run, member) * 100);
  // The member has been restored by now, so the save inside includes it. The message follows the
  // save and changes nothing more.
  moveOn(identity, run, node, 'rest');
  await tell('休整完成', [`${member.name}恢复相当于上限 ${percent}% 的体势与 CE，恢复不会溢出。`], '继续');
  render();
};

export const meetAccident: Scene = async (identity, run, node) => {
  const { member, resource, ratio } = applyAccident(run);
  moveOn(identity, run, node, 'accident');
  // `toFixed` brings its own minus, so just the plus is added: 0.05 reads +5.0% and -0.05 reads
  // -5.0%.
  const change = `${ratio >= 0 ? '+' : ''}${(ratio * 100).toFixed(1)}%`;
  const pool = resource === 'hp' ? '体势' : 'CE';
  await tell('意外', [`${member.name}的${pool}发生 ${change} 改变。意外幅度取决于当前阶段危险度。`], '继续');
  render();
};

/** A stage has one rest: where it is already chosen, that choice is answered and nothing changes. */
function applyStageRestChoice(
  run: VelinRun,
  node: VelinRunNode,
  choice: StageRestChoice['choice'],
): StageRestChoice {
  const { flags, expedition } = run;
  // The node's own stage comes first, then the pending rest, then the current stage. This key
  // decides whether a rest counts as already taken.
  const stageId =
    node.stageRestFor || flags.pendingStageRest?.toStageId || expedition.currentStageId || 'unknown';
  const earlier = flags.stageRestChoices?.[stageId];
  if (earlier) return earlier;
  const { label, apply } = STAGE_RESTS[choice];
  // Applied before the boost is read, so the record of a `sharpen` rest includes its own 12%.
  const affectedMembers = apply(run);
  const damageBoostRatio = ensureSharedDamageBoostState(run).ratio;
  const record = { stageId, choice, label, affectedMembers, damageBoostRatio, at: nowIso() };
  flags.stageRestChoices = { ...flags.stageRestChoices, [stageId]: record };
  // The debt left by the stage change is settled here; the record above keeps `leaveStage` from
  // raising it again for this stage.
  delete flags.pendingStageRest;
  return record;
}

function goOnAfterRest(run: VelinRun, { resumeNodeId }: VelinRunNode): void {
  // The interrupted node is resumed only while it is still queued. If it is missing or has moved
  // on, the route supplies the next one.
  const waiting = run.nodes.find(({ id, status }) => id === resumeNodeId && status === 'queued');
  if (waiting) {
    waiting.status = 'current';
    night.pendingFocusNodeId = waiting.id;
  } else enqueueNextRouteNode(run);
}

/** Also one who is down. Answers the share that was restored. */
function applyRest(run: VelinRun, member: ReadyMember): number {
  const { restRecoveryBonus } = getBoonAggregate(run.expedition);
  // The boon's bonus is added to the document's ratio, not multiplied: 0.3 with a bonus of 0.1
  // restores 0.4. The sum stops at 1, a full refill.
  const ratio = Math.min(1, nightConfig().rewards.rest.recoverRatio + restRecoveryBonus);
  restoreMember(member, ratio);
  return ratio;
}

/** Up to a tenth either way, and more in a more dangerous stage. */
function applyAccident(run: VelinRun): { member: ReadyMember; resource: 'hp' | 'ce'; ratio: number } {
  const { random } = nightPorts;
  const struck = randomPick(random, presentParty(run));
  // Thrown before anything has changed, so an empty party leaves the run as it was.
  if (!struck) throw new Error('Nobody is left for an accident to happen to.');
  const member = initializeMemberResources(struck);
  const resource = random() < 0.5 ? 'hp' : 'ce';
  const swing = 1 + atLeastZero(run.crisis - 1) * nightConfig().crisisScaling.accidentSwingPerLevel;
  // At crisis 3 with 0.5 per level the swing is 1 + 2 × 0.5 = 2. A draw of 0.75 gives 0.05,
  // doubled to 0.1.
  const ratio = (random() * 0.2 - 0.1) * swing;
  // The share is of the maximum, not of what is held: 190 of 200 with a ratio of 0.1 would be 210
  // and stops at 200. The ratio answered stays 0.1, so the message names the swing and not the
  // points gained. A loss can go down to 0.
  const swung = (held: number, most: number) => Math.round(clamp(held + most * ratio, 0, most));
  if (resource === 'hp') member.currentHp = swung(member.currentHp, member.maxHp);
  else member.currentCe = swung(member.currentCe, member.maxCe);
  return { member, resource, ratio };
}

/**
 * The common end of a rest and an accident. Saving comes last, so the stored run holds the time
 * spent, the finished node and the next step together.
 */
function moveOn(
  identity: VelinLoginIdentity,
  run: VelinRun,
  node: VelinRunNode,
  type: 'rest' | 'accident',
): void {
  advanceTime(run, type);
  completeScene(run, node, type);
  advanceRoute(run, node);
  saveRun(identity, run);
}

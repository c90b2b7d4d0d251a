// The steps by which a scene writes itself into the run: after each round, and when its battle has ended.
import type { JsonRecord } from '../../../base/json.ts';
import { clamp } from '../../../base/numbers.ts';
import { captureEnemyCarryover } from '../../battle/carryover.ts';
import { findRunOfBattle } from '../../battle/objectives.ts';
import type { VelinActiveEncounter, VelinBattle } from '../../battle/types.ts';
import type { BattleEnd } from '../../encounter/types.ts';
import { nightConfig, nowIso } from '../../night.ts';
import { trySaveRun } from '../../records/card-record.ts';
import { advanceRoute } from '../../road/advance.ts';
import type { RewriteAnswer } from '../../run/expedition.ts';
import { findRewriteRefusal, recordHistoryMilestone } from '../../run/history.ts';
import { initializeMemberResources } from '../../run/members.ts';
import { completeCurrentNode, currentNode } from '../../run/nodes.ts';
import { partyMemberById } from '../../run/party.ts';
import { addScore, scoreFor } from '../../run/score.ts';
import type { DialogText, ReadyMember, ScoreType, VelinRun } from '../../types.ts';

/** What a scene leaves under the run's `flags`. */
export function outcomeRecord<Fields extends JsonRecord>(schema: string, fields: Fields) {
  return { schema, status: 'P0 FINAL CANDIDATE', ...fields, recordedAt: nowIso() };
}

/** What a change asks of the night besides the fight itself, asked before the fight is over. No night asks nothing. */
export function isRewriteOpen(battle: VelinBattle, id: string): boolean {
  const run = findRunOfBattle(battle)?.run;
  return !run || findRewriteRefusal(run, id) === null;
}

/** Answers whether the night now holds it. Its gate may refuse it, and only what is held may be told as a change. */
export function earnMilestone(
  { run, node, battle }: BattleEnd,
  id: string,
  evidence: JsonRecord = {},
): boolean {
  const { encounterId } = battle.activityContext;
  return recordHistoryMilestone(run, id, { encounterId, evidence }, node) !== null;
}

/**
 * Nothing, unless the gate has refused a player who did all that the scene asks. Then `scene` tells how his answer came
 * to nothing, and he learns what he lacked and where it was to be had.
 */
export function tellRefusal(run: VelinRun, id: string, scene: string): DialogText[] {
  const refusal = findRewriteRefusal(run, id);
  if (!refusal) return [];
  return [scene, labelled('差在哪里：', `这一战该做的都做到了，${describeLack(refusal)}。`)];
}

function describeLack({ missingKinds, minimumKeys, summary: { total } }: RewriteAnswer): string {
  const lanes = nightConfig().expeditionDesign.routeArchetypes.filter(({ causalKeyKind }) => causalKeyKind);
  const missed = lanes.filter(({ causalKeyKind }) => missingKinds.includes(causalKeyKind));
  if (missed.length > 0)
    return `少的是${missed.map(({ label, causalKeyLabel }) => `「${label}」尽头的${causalKeyLabel}`).join('和')}`;
  if (total >= minimumKeys) return '只是来得太早，前面的阶段还没有走完';
  const names = lanes.map(({ label }) => `「${label}」`).join('或');
  return `只是改写这里要${minimumKeys}份因果，你带来了${total}份。每走完一次${names}，就多一份`;
}

/** Answers the points. */
export function scoreScene(
  { run, node }: BattleEnd,
  type: ScoreType,
  performance: { hpRatio: number; efficiency: number },
): number {
  const points = scoreFor(run, type, performance);
  addScore(run, type, points, node);
  return points;
}

/** Completes the node, and answers the label of the next. */
export function leaveNode({ run, node }: Pick<BattleEnd, 'run' | 'node'>): string {
  completeCurrentNode(run);
  advanceRoute(run, node);
  return currentNode(run)?.label || '等待结算';
}

export function findReadyMember(run: VelinRun, id: string): ReadyMember | null {
  const member = partyMemberById(run, id);
  return member && initializeMemberResources(member);
}

/** A wound of the story leaves at most this share, and never kills: who was down has just that much. */
export function capHp(member: ReadyMember, ratio: number): void {
  const cap = Math.max(1, Math.round(member.maxHp * ratio));
  member.currentHp = clamp(member.currentHp || cap, 1, cap);
}

/** A paragraph that begins in bold. */
export function labelled(label: string, text: string): DialogText {
  return [{ strong: label }, text];
}

/** After a round, so that a closed page finds the fight as it stands. Answers whether it was saved. */
export function saveFight(
  battle: VelinBattle,
  terms: Pick<VelinActiveEncounter, 'roundOffset'> & Partial<VelinActiveEncounter>,
): boolean {
  const { nodeId, actorId, cumulativeEnemyDamage } = battle.activityContext;
  const stored = findRunOfBattle(battle);
  if (!stored || stored.run.activeEncounter?.nodeId !== nodeId) return false;

  const { hp, maxHp, ce, maxCe } = battle.resourceState.p1;
  const fighter = findReadyMember(stored.run, actorId);
  if (fighter) {
    fighter.currentHp = Math.round(fighter.maxHp * clamp(hp / Math.max(1, maxHp), 0, 1));
    fighter.currentCe = Math.round(fighter.maxCe * clamp(ce / Math.max(1, maxCe), 0, 1));
  }
  const enemyCarryover = captureEnemyCarryover(battle);
  Object.assign(
    stored.run.activeEncounter,
    { enemyCarryover, cumulativeEnemyDamage, updatedAt: nowIso() },
    terms,
  );
  return trySaveRun(stored.identity, stored.run);
}

// The end of a battle becomes the next state of its run: wounds are written back, and then its boss takes over, or
// the night goes on, changes hands, or is lost.
import { hasDeclaredEnd } from '../../duel/battle/end-conditions.ts';
import { captureEnemyCarryover } from '../battle/carryover.ts';
import { bossOf } from '../battle/find-boss.ts';
import { createForcedActorFateHandoff, type FateHandoff } from '../battle/handoff.ts';
import { findRunOfBattle, type StoredRun } from '../battle/objectives.ts';
import { getEncounter } from '../battle/scene.ts';
import type { EncounterTerms, VelinBattle } from '../battle/types.ts';
import { nightConfig, render, showStatus, tell } from '../night.ts';
import { nightPorts } from '../ports.ts';
import { saveRun } from '../records/card-record.ts';
import { applyBattleResourcePersistence, applyPostBattleRecovery } from '../road/rewards.ts';
import { settleRun } from '../road/settlement.ts';
import type { VelinRunNode } from '../types.ts';
import { startDueBattle } from './start.ts';
import type { BattleEnd } from './types.ts';
import { settleVictory } from './victory.ts';

export async function handleBattleEnded(battle: VelinBattle): Promise<void> {
  const claim = claimVelinBattleResult(battle);
  if (!claim) return;
  const { run } = claim;
  const fighter = applyBattleResourcePersistence(run, battle);
  const handoff = createForcedActorFateHandoff(run, battle, fighter);
  const end: BattleEnd = {
    ...claim,
    battle,
    encounter: getEncounter(battle.activityContext.encounterId),
    isWon: battle.winnerSide === 'left',
    fighter,
    enemyCarryover: captureEnemyCarryover(battle),
  };
  run.activeEncounter = null;
  const { recoverHpRatio, recoverCeRatio } = nightConfig().rewards.postBattle;
  applyPostBattleRecovery(run, { hpRatio: recoverHpRatio, ceRatio: recoverCeRatio });

  const scripted = bossOf(battle)?.settle;
  if (end.isWon) scripted?.record?.(end);
  battle.focusModeDismissed = true;
  nightPorts.duel.leaveBattle();

  const scene = scripted?.instead?.(end);
  if (scene !== undefined) await scene;
  else if (end.isWon) await settleVictory(end);
  else if (handoff) await handOver(end, handoff);
  else await failRun(end);
}

/**
 * The next battle of the same fight. It is saved as due before the player is told, so that a page closed in between
 * finds it at the node. Answers whether it has begun.
 */
export async function continueEncounter(
  { identity, run, node, battle }: BattleEnd,
  options: Partial<EncounterTerms>,
  announce: () => Promise<void>,
): Promise<boolean> {
  const { encounterId } = battle.activityContext;
  const due = { nodeId: node.id, encounterId, options };
  run.pendingFateHandoff = due;
  saveRun(identity, run);
  await announce();
  return startDueBattle(identity, run, node, due);
}

/** A battle is written into its run once, and not at all when another tab has fought it to its end before. */
function claimVelinBattleResult(battle: VelinBattle): (StoredRun & { node: VelinRunNode }) | undefined {
  const stored = battle.__velinResultHandled ? undefined : findRunOfBattle(battle);
  const node = stored?.run.nodes.find(({ id }) => id === battle.activityContext.nodeId);
  if (!stored || !node) return undefined;
  if (node.status !== 'current') {
    showStatus('这场战斗已在另一个标签页结算，这里的结果不再计入。', true);
    return undefined;
  }
  battle.__velinResultHandled = true;
  return { ...stored, node };
}

async function handOver(end: BattleEnd, { actorName, message, options }: FateHandoff): Promise<void> {
  const { identity, run } = end;
  run.message = message;
  const paragraphs = [
    `“${message}”`,
    `${actorName}将保留敌方剩余体势、咒力与特殊战斗回合进度，继续完成这场战斗。`,
  ];
  if (await continueEncounter(end, options, () => tell('命运接管', paragraphs, '接过他的命运'))) return;
  run.message = `${message} 战斗运行时暂未就绪，请点击当前节点继续接战。`;
  saveRun(identity, run);
  render();
}

/** Whoever still stands learns from the scene why he has lost. */
async function failRun({ identity, run, node, fighter, battle }: BattleEnd): Promise<void> {
  const text = `${fighter?.name || '当前角色'}未能完成节点「${node.label || '战斗'}」。途中节点失败，本次维林事变立即结算。`;
  const paragraphs = hasDeclaredEnd(battle) && battle.endDetail ? [text, battle.endDetail] : [text];
  await settleRun(identity, run, 'failed', () => tell('行动失败', paragraphs, '进入结算'));
}

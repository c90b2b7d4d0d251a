// An ordinary victory: reward, clock, score and the next node are saved. Then a key one brings a boon, and it is told.
import { groupThousands } from '../../base/format.ts';
import { clamp } from '../../base/numbers.ts';
import { bossOf } from '../battle/find-boss.ts';
import { toPercent } from '../battle/scene.ts';
import { formatTime, nightConfig, render, tell } from '../night.ts';
import { saveRun } from '../records/card-record.ts';
import { advanceRoute } from '../road/advance.ts';
import { chooseOpenBoons, recordWonBattle } from '../road/boons.ts';
import { advanceTime } from '../road/queue.ts';
import { applyBattleReward } from '../road/rewards.ts';
import { completeCurrentNode, currentNode, tellCausalKey } from '../run/nodes.ts';
import { addScore, scoreFor } from '../run/score.ts';
import { synchronizeRunStage } from '../run/stage-sync.ts';
import type { DialogText, ScoreType, StageDangerSnapshot } from '../types.ts';
import type { BattleEnd } from './types.ts';

/**
 * Turns a won battle into progress, then tells the player of it. The boss may supply a
 * `VictoryTelling`, whose bonus, message, scene and paragraphs are used at different points
 * further down. Reward, time and score are settled while the node is still current; only then is
 * it completed and the route advanced, so that `currentNode` can name the next one. The save comes
 * before the first await, so a page closed during the boons or the story does not lose the result.
 * A guest has no `fighter`, and therefore brings no battle reward.
 */
export async function settleVictory(end: BattleEnd): Promise<void> {
  const { identity, run, node, battle, fighter } = end;
  recordWonBattle(end);
  const telling = bossOf(battle)?.settle?.victory?.(end) ?? {};

  const rewardType = node.type === 'battle' ? 'battle' : 'emergency';
  const rewarded = fighter ? applyBattleReward(run, fighter, rewardType).affectedMembers : 0;
  advanceTime(run, rewardType);
  scoreVictory(end, telling.efficiencyBonus ?? 0);
  synchronizeRunStage(run, node);
  completeCurrentNode(run);
  advanceRoute(run, node);

  const stage = synchronizeRunStage(run);
  const next = currentNode(run)?.label || '等待结算';
  const clue = node.causalKey && tellCausalKey(node.causalKey);
  const account =
    telling.message?.(next) ??
    `${nameFighter(end)}完成「${node.label || '战斗'}」。阶段危险度保持 ${stage.danger}。下一节点：${next}。`;
  run.message = `${clue ?? ''}${account}`;
  saveRun(identity, run);
  await chooseOpenBoons(identity, run);
  await telling.scene?.();
  const paragraphs: DialogText[] = [
    ...(telling.paragraphs ?? []),
    ...(clue ? [[{ strong: '带回线索：' }, clue]] : []),
    ...tellAccount(end, rewarded, stage),
  ];
  await tell(telling.title ?? '战斗节点完成', paragraphs, '返回事件树', { closable: true });
  render();
}

/**
 * Efficiency falls with the rounds used: winning in round 4 with a limit of 10 gives 1 - 3 / 10 =
 * 0.7, and a bonus of 0.5 is cut off at 1. Without any limit the battle's own round serves, so
 * round 5 gives 1 - 4 / 5 = 0.2. A guest's win counts with an HP ratio of 0.
 */
function scoreVictory(end: BattleEnd, efficiencyBonus: number): void {
  const { run, node, battle, encounter, fighter } = end;
  const hpRatio = fighter ? fighter.currentHp / Math.max(1, fighter.maxHp) : 0;
  const limit = encounter.roundLimit || encounter.surviveRounds || encounter.roundsPerActor || battle.round;
  const efficiency = clamp(1 - (battle.round - 1) / Math.max(1, limit) + efficiencyBonus, 0, 1);
  const type = scoreTypeOf(end);
  addScore(run, type, scoreFor(run, type, { hpRatio, efficiency }), node);
}

/**
 * A `deathBattle` is scored as its own type, although `settleVictory` rewards it and advances the
 * clock as an emergency.
 */
function scoreTypeOf({ node, encounter }: BattleEnd): ScoreType {
  if (node.type === 'battle' || node.type === 'deathBattle') return node.type;
  return encounter.named ? 'namedEmergency' : 'emergency';
}

/**
 * The recovery text must follow the same split as `rewardType` in `settleVictory`: flat amounts
 * for a `battle` node, percentages for the others.
 */
function tellAccount(end: BattleEnd, rewarded: number, { label, danger }: StageDangerSnapshot): DialogText[] {
  const { run, node } = end;
  const { regularBattle, emergencyBattle } = nightConfig().rewards;
  const recovery =
    node.type === 'battle'
      ? `体势回复 ${regularBattle.recoverHpFlat}、CE 回复 ${regularBattle.recoverCeFlat}`
      : `体势回复 ${toPercent(emergencyBattle.recoverHpRatio)}%、CE 回复 ${toPercent(emergencyBattle.recoverCeRatio)}%`;
  return [
    [
      { strong: '队伍结算：' },
      `${nameFighter(end)}保留当前体势与 CE；`,
      { strong: `${rewarded}名` },
      `角色获得：${recovery}。`,
    ],
    [
      { strong: '节点规则：' },
      '普通战斗不再无限叠加永久伤害；构筑差异来自关键胜利后的持久赐福、当前路线与机制回应。',
    ],
    [{ strong: '阶段危险：' }, `${label} · 危险 ${danger}，不会因本场胜利继续上涨。`],
    [{ strong: '进度：' }, `${formatTime(run.timeMinutes)}；积分 ${groupThousands(run.score)}。`],
  ];
}

/**
 * For a guest the name comes from the left side of the duel, where `startDuel` puts the party's
 * fighter.
 */
function nameFighter({ fighter, battle }: BattleEnd): string {
  return fighter?.name ?? battle.left.name;
}

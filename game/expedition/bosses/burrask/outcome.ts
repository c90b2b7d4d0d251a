// What the challenge leaves in the run. It is lost as the story has it, and scored by how far the attack got.
import { pickFields } from '../../../base/json.ts';
import { clamp } from '../../../base/numbers.ts';
import type { BattleEnd } from '../../encounter/types.ts';
import { render, tell } from '../../night.ts';
import { saveRun } from '../../records/card-record.ts';
import { labelled, leaveNode, outcomeRecord, scoreScene } from '../contract/outcome.ts';
import type { BurraskState } from './mechanic.ts';

/**
 * The run is changed and saved before the dialog is awaited, so leaving while the text is open
 * does not lose the result. The screen is drawn again once the dialog is done.
 */
export async function settleChallenge(end: BattleEnd, state: BurraskState): Promise<void> {
  const points = applyMorvaneBurraskOutcomeToRun(end, state);
  saveRun(end.identity, end.run);
  // The wording depends on whether the meteor was ever played; in neither case does it claim a
  // hit.
  const meteor = state.maximumMeteorReleased ? '已释放但未命中' : '未主动打出';
  const approach = `${Math.round(state.approachProgress)} / ${Math.round(state.maxApproachProgress)}`;
  const paragraphs = [
    '半条街烧成了玻璃，摩沃恩站在上面，衣角都没有卷。最后一点火光里，他低头说了一句：“烧得不错。”布拉斯没有出声。眼泪刚流下来，就干了。',
    labelled('战斗结果：', '摩沃恩获胜；布拉斯败北；对摩沃恩实际命中0次，体势未下降。'),
    labelled('攻势记录：', `极之番「陨」${meteor}；逼近 ${approach}。`),
    labelled('结算：', `积分 +${points}；无治疗、全队伤害增益或角色接管。`),
  ];
  await tell('火焰熄灭以前', paragraphs, '回到原本的战线', { kind: 'story' });
  render();
}

/** Answers the points. */
function applyMorvaneBurraskOutcomeToRun(end: BattleEnd, state: BurraskState): number {
  // Each meter becomes a share of its maximum, held between 0 and 1, so that no part can outweigh
  // the others.
  const approach = clamp(state.approachProgress / state.maxApproachProgress, 0, 1);
  const rating = clamp(state.morvaneInterest / state.maxMorvaneInterest, 0, 1);
  // The mean of three equal parts. Approach 3 of 4, interest 2 of 5 and a released meteor give
  // (0.75 + 0.4 + 1) / 3, about 0.72; without the meteor it is about 0.38.
  const efficiency = (approach + rating + Number(state.maximumMeteorReleased)) / 3;
  // hpRatio is fixed at 0, so the HP left in the battle does not enter the score.
  const score = scoreScene(end, 'namedEmergency', { hpRatio: 0, efficiency });
  const next = leaveNode(end);
  // The objective counts as completed although the winner is 摩沃恩: the defeat is the planned
  // result, and the copied meters keep how far the attack got.
  end.run.flags.morvaneBurraskOutcome = outcomeRecord('vesk.velin.morvane-burrask-outcome.v1', {
    winner: 'morvane',
    objectiveCompleted: true,
    burraskDefeated: true,
    burraskSurvives: false,
    morvaneHit: false,
    morvaneDefeated: false,
    ...pickFields(state, [
      'maximumMeteorReleased',
      'maximumMeteorHit',
      'approachProgress',
      'maxApproachProgress',
      'flameMomentum',
      'morvaneInterest',
    ]),
    score,
    genericRewardSuppressed: true,
    fateHandoffSuppressed: true,
  });
  // Needs the answer of leaveNode, so it is written after the node has been left.
  end.run.message = `摩沃恩击败布拉斯；玩法目标按完成度结算，但没有把败北改写成胜利。下一节点：${next}。`;
  return score;
}

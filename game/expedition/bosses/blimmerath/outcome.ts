// What the exorcism leaves in the run. No node follows it: the night is settled as cleared.
import { pickFields } from '../../../base/json.ts';
import { clamp } from '../../../base/numbers.ts';
import type { BattleEnd } from '../../encounter/types.ts';
import { tell } from '../../night.ts';
import { saveRun } from '../../records/card-record.ts';
import { chooseOpenBoons, recordWonBattle } from '../../road/boons.ts';
import { settleRun } from '../../road/settlement.ts';
import { completeCurrentNode } from '../../run/nodes.ts';
import type { DialogText, VelinRun } from '../../types.ts';
import { capHp, findReadyMember, labelled, outcomeRecord, scoreScene } from '../contract/outcome.ts';
import { BLIMMERATH_ENCOUNTER_ID, type BlimmerathState } from './mechanic.ts';
import { listAdapted, namePhenomena } from './phenomena.ts';

/**
 * Settles the won exorcism from the battle's record to the end of the run. The state is first
 * reduced to a score and an outcome flag, with 达弗雷 left near death, and the run is saved with
 * these in it. Only then come the choice of boons, the story and the final settlement, one awaited
 * after another. The score is worked out once and handed on, so the story names the same points
 * that the record holds.
 */
const CRITICAL_HP_RATIO = 0.03;

export async function settleExorcism(end: BattleEnd, state: BlimmerathState): Promise<void> {
  const { identity, run } = end;
  recordWonBattle(end);
  const points = applyMorvaneBlimmerathOutcomeToRun(end, state);
  saveRun(identity, run);
  await chooseOpenBoons(identity, run);
  await tell('调伏仪式解除', tellExorcism(state, points), '回到灾后的维林', { kind: 'story' });
  await settleRun(identity, run, 'clear');
}

/** Answers the points. */
function applyMorvaneBlimmerathOutcomeToRun(end: BattleEnd, state: BlimmerathState): number {
  // Everything here changes the run in memory only; settleExorcism has to save it afterwards.
  const { run } = end;
  // The share of the analysis that was completed, held to 0 and 1: a progress of 3 of 4 gives
  // 0.75, and 5 of 4 still gives 1.
  const analysis = clamp(state.analysisProgress / state.maxAnalysisProgress, 0, 1);
  // Analysis, domain and fire finisher weigh a third each, the last two counted as 0 or 1. An
  // analysis of 0.75 with the domain but no finisher gives 1.75 / 3, about 0.58.
  const efficiency = (analysis + Number(state.domainDeployed) + Number(state.fireFinisherReleased)) / 3;
  // The HP ratio is given as a fixed 1, so the HP left at the end does not enter the score through
  // this argument.
  const score = scoreScene(end, 'deathBattle', { hpRatio: 1, efficiency });
  const progress = pickFields(state, [
    'wheelTurns',
    'analysisProgress',
    'maxAnalysisProgress',
    'domainDeployed',
    'fireFinisherReleased',
  ]);
  completeCurrentNode(run);
  woundYsquell(run);
  // The adapted phenomena are copied, so the record does not share an object with the battle's
  // state.
  run.flags.morvaneBlimmerathOutcome = outcomeRecord('vesk.velin.morvane-blimmerath-outcome.v1', {
    winner: 'morvane',
    blimmerathDefeated: true,
    morvaneDefeated: false,
    ysquellState: 'critical_but_alive',
    dravmireInRitual: true,
    domainCostRecorded: true,
    civilianCasualties: true,
    adaptedPhenomena: { ...state.adaptedPhenomena },
    ...progress,
    score,
    genericRewardSuppressed: true,
    fateHandoffSuppressed: true,
  });
  run.message = '法阵停止转动，调伏仪式解除。达弗雷仍在生死线上；汀瑞坎留下的破坏与伤亡没有随胜利消失。';
  return score;
}

function woundYsquell(run: VelinRun): void {
  const ysquell = findReadyMember(run, 'ysquell');
  // The member may not be found in the run; the wound is then skipped and the rest of the outcome
  // still stands.
  if (!ysquell) return;
  // The cap and the injury's hpRatioCap come from the same constant and must agree. At 0.03, a
  // maximum of 200 HP leaves 6.
  capHp(ysquell, CRITICAL_HP_RATIO);
  ysquell.canonicalInjury = {
    id: 'blimmerath_ritual_critical',
    injury: 'critical_but_alive',
    hpRatioCap: CRITICAL_HP_RATIO,
    sourceEncounterId: BLIMMERATH_ENCOUNTER_ID,
    gameplayAbstraction: true,
  };
}

/**
 * The turns are rounded for the text alone; the outcome flag keeps the number as it was. With
 * nothing adapted the joined names are empty, and 无 is shown in their place.
 */
function tellExorcism({ wheelTurns, adaptedPhenomena }: BlimmerathState, points: number): DialogText[] {
  return [
    '火焰吞没了布丽默拉。法阵又转过一格，来不及再转下一格，仪式就散了。烟落下去，被凯维斯坦切开的街区还是那个样子；赢了，也没有一块砖回到原处。',
    [
      { strong: '战斗记录：' },
      '法阵转动 ',
      { strong: String(Math.round(wheelTurns)) },
      ' 次；已经适应：',
      { strong: namePhenomena(listAdapted(adaptedPhenomena)) || '无' },
      '。',
    ],
    labelled('结果：', '达弗雷仍处于濒死重伤；菲利安德拉米曾被卷入仪式；区域破坏与平民伤亡保留。'),
    labelled('结算：', `表现积分 +${points}；无体势或咒力恢复，无额外战利品。`),
  ];
}

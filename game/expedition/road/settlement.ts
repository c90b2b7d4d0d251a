// Every night ends here: it gets its ending, joins the card's record, and its score is sent to the board.
import { groupThousands } from '../../base/format.ts';
import { nightConfig, nowIso, render, tell } from '../night.ts';
import { nightPorts } from '../ports.ts';
import { getCardRecord, requireLatest, updateCardRecord } from '../records/card-record.ts';
import { isCardLoaded } from '../records/identity.ts';
import { MOST_KEPT_RUNS, updateLoginCardVelinSummary } from '../records/profile.ts';
import {
  afterUpload,
  flushScoreRecovery,
  queueScore,
  updateStoredRunRankingSync,
} from '../records/ranking-sync.ts';
import { fileAway } from '../records/settled-run.ts';
import { nightStep } from '../records/store.ts';
import { resolveVelinEnding } from '../run/causality.ts';
import { finishExpeditionStage } from '../run/expedition.ts';
import { currentNode } from '../run/nodes.ts';
import { migrateRunToV2 } from '../run/run.ts';
import { addScore } from '../run/score.ts';
import type {
  DialogText,
  EndingResolution,
  RunOutcome,
  VelinCardRecord,
  VelinLoginIdentity,
  VelinRankingSync,
  VelinRun,
} from '../types.ts';

type Ending = Pick<EndingResolution, 'id' | 'title' | 'result' | 'canon'>;

const FAILED: Ending = {
  id: 'action_failed',
  title: '行动中止',
  result: '未能抵达当夜的终局。',
  canon: false,
};

/** The exorcism is saved before it is told, so a page closed over the telling leaves a run with nothing to play. */
export function awaitsSettlement(run: VelinRun): boolean {
  return run.flags.morvaneBlimmerathOutcome !== undefined && !currentNode(run);
}

/** `telling` is what the player hears before the account. By then the night is over, whatever becomes of the page. */
export async function settleRun(
  identity: VelinLoginIdentity,
  run: VelinRun,
  outcome: RunOutcome,
  telling?: () => Promise<void>,
): Promise<void> {
  requireLatest(identity, run);
  const ending = closeRun(run, outcome);
  // The record comes before the outbox. Where storage refuses it the night goes on, and then the board must not
  // already hold a result under its id.
  const record = updateCardRecord(identity, (stored) => fileRun(stored, run));
  await telling?.();
  // Who has won no points yet has nothing to send.
  const sync = run.ledger.length > 0 ? await sendScore(identity, run) : undefined;
  if (sync) {
    run.rankingSync = sync;
    await nightStep(() => updateStoredRunRankingSync(identity, run.runId, sync));
  }
  if (!isCardLoaded(identity)) return;
  updateLoginCardVelinSummary(identity, getCardRecord(identity, false) ?? record);

  nightPorts.page.refreshLeaderboards({ force: true });
  const title = outcome === 'clear' ? `维林事变结算 · ${ending.title}` : '行动中止结算';
  await tell(title, [...tellOutcome(run, ending), tellUpload(sync)], '返回活动首页', { kind: 'ending' });
  render();
}

function closeRun(run: VelinRun, outcome: RunOutcome): Ending {
  const config = nightConfig();
  migrateRunToV2(run);
  finishExpeditionStage(run.expedition, run.expedition.currentStageId);
  const ending = outcome === 'clear' ? resolveVelinEnding(config, run.historyRewrite) : FAILED;
  run.endingId = ending.id;
  run.endingTitle = ending.title;
  run.endingResult = ending.result;
  run.historyRewrite.endingId = ending.id;
  if (outcome === 'clear') addScore(run, 'clearBonus', config.score.clearBonus, null);
  run.outcome = outcome;
  run.finishedAt = nowIso();
  return ending;
}

function fileRun(record: VelinCardRecord, run: VelinRun): void {
  record.bestScore = Math.max(record.bestScore, run.score);
  record.cumulativeScore += run.score;
  record[run.outcome === 'clear' ? 'completedRuns' : 'failedRuns'] += 1;
  const others = record.runs.filter(({ runId }) => runId !== run.runId);
  record.runs = [fileAway(run), ...others].slice(0, MOST_KEPT_RUNS);
  record.activeRun = null;
}

async function sendScore(identity: VelinLoginIdentity, run: VelinRun): Promise<VelinRankingSync> {
  const { key, sync } = queueScore(identity, run);
  if (!key) return sync;
  const { results } = await flushScoreRecovery({ force: true, onlyKey: key });
  return afterUpload(sync, results[0], sync.durableOutbox);
}

function tellOutcome(run: VelinRun, ending: Ending): DialogText[] {
  const score = { strong: groupThousands(run.score) };
  if (run.outcome !== 'clear') return ['本次行动未能抵达路线终点。', ['保留积分：', score]];
  return [
    [{ strong: ending.title }],
    ending.result || '当夜的因果已经收束。',
    ending.canon
      ? '你沿着既定命令抵达了最稳定的结果；改变历史需要完整的跨阶段因果链，而非一次高伤害胜利。'
      : '前序行动留下的因果线索已在狭窄窗口中成立，历史由此偏转。',
    ['本次积分：', score],
  ];
}

function tellUpload(sync: VelinRankingSync | undefined): string {
  if (!sync) return '本次行动还没有得分，没有成绩需要上传。';
  const { status, durableOutbox, lastError = '' } = sync;
  switch (status) {
    case 'synced':
      return '成绩已上传维林事变排行榜，并同步到当前登录卡身份的云端活动档案。';
    case 'conflict':
      return durableOutbox
        ? `成绩已保存在本机活动档案，并保留在待恢复队列中；服务器返回：${lastError}`
        : `成绩已写入本机活动档案，但待上传箱未能持久化；服务器返回：${lastError}`;
    case 'memory-only':
      return `成绩已写入本机活动档案，但浏览器未能持久化待上传箱；当前页面会继续保留记录，刷新或关闭页面后无法保证自动补传。原因：${lastError}`;
    case 'pending':
      return `成绩已保存在本机活动档案，并进入自动补传队列（待上传 ${nightPorts.outbox.list().length} 条）；网络恢复后会自动重试。`;
    case 'local-only':
      return `成绩已保存在本机活动档案；待上传箱写入失败，请勿清除浏览器数据。原因：${lastError}`;
  }
}

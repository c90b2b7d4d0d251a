// An administrator issues the cards of one competition, one after the other.
import { clamp } from '../../../game/base/numbers.ts';
import { formatChineseOrdinal } from '../../../game/login-card/ordinal.ts';
import {
  normalizePointsCompetitionCardType,
  type PointsCardType,
} from '../../../game/login-card/points-terms.ts';
import { els } from '../../page/elements.ts';
import { writeStatus } from '../../page/status-line.ts';
import { hasAuthenticatedAdminSession } from '../card/admin-session.ts';
import { sha256Short } from '../card/card-origin.ts';
import { createPointsCompetitionCardDownload } from '../issuing/issue.ts';
import { makeRequestId, noteOrigin } from '../issuing/orders.ts';
import { redrawSession } from '../session/news.ts';
import { setManagerStatus } from '../status-lines.ts';

const LARGEST_BATCH = 128;
/** A browser drops downloads that follow each other too closely. */
const PAUSE_MS = 80;
const TYPE_LABELS: Readonly<Record<PointsCardType, string>> = {
  normal: '普通',
  wildcard: '外卡',
  admin: '管理员',
};

/** A failure stops the batch; the cards before it stay issued. */
export async function generateCompetitionCards(): Promise<void> {
  const { ok } = await hasAuthenticatedAdminSession();
  redrawSession();
  if (!ok) {
    tellOfBatch('请先在监控器使用管理员账号登录，再生成特权比赛卡。', true);
    window.alert('管理员会话未登录。请先打开监控器完成账号密码登录。');
    return;
  }
  const batch = askForBatch();
  if (!batch) return;
  const { name, type, count } = batch;
  const origin = await noteOrigin();
  const seed = await sha256Short([name, origin.createdAt, origin.creationIp].join('|'));
  for (let position = 1; position <= count; position++) {
    await createPointsCompetitionCardDownload({
      ...origin,
      kind: 'admin',
      competitionId: 'points-v1',
      competitionName: name,
      pointsCardType: type,
      cardId: `${seed}-${type}-${position}`,
      requestId: makeRequestId(),
      filename: `${name}${TYPE_LABELS[type]}${formatChineseOrdinal(position)}号比赛卡.png`,
    });
    await new Promise((resume) => setTimeout(resume, PAUSE_MS));
  }
  tellOfBatch(`已生成 ${count} 张“${name}”${TYPE_LABELS[type]}积分赛比赛卡，且已先登记服务器。`);
}

/** Also beside the button, which stands in another panel than the manager's line. */
export function tellOfBatch(message: string, isError = false): void {
  setManagerStatus(message, isError);
  writeStatus(els.aiAdminStatus, message, isError);
}

/** Whoever cancels needs no answer; whoever has typed something that is none does. */
function askForBatch(): { name: string; type: PointsCardType; count: number } | null {
  const name = window.prompt('请输入比赛名：', '')?.trim();
  if (name === '') tellOfBatch('没有填写比赛名，未生成比赛卡。', true);
  if (!name) return null;
  const type = normalizePointsCompetitionCardType(
    window.prompt('请选择比赛卡类型：普通 / 外卡 / 管理员', '普通'),
  );
  const answer = window.prompt('请输入生成张数：', '8');
  const count = Number.parseInt(answer ?? '', 10);
  if (answer !== null && !count) tellOfBatch(`张数要填 1 到 ${LARGEST_BATCH} 的数字，未生成比赛卡。`, true);
  return count ? { name, type, count: clamp(count, 1, LARGEST_BATCH) } : null;
}

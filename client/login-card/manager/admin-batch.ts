// An administrator issues the cards of one competition, one after the other.
import { clamp } from '../../../game/base/numbers.ts';
import { formatChineseOrdinal } from '../../../game/login-card/ordinal.ts';
import {
  normalizePointsCompetitionCardType,
  type PointsCardType,
} from '../../../game/login-card/points-terms.ts';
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
    setManagerStatus('请先在监控器使用管理员账号登录，再生成特权比赛卡。', true);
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
  setManagerStatus(`已生成 ${count} 张“${name}”${TYPE_LABELS[type]}积分赛比赛卡，且已先登记服务器。`);
}

function askForBatch(): { name: string; type: PointsCardType; count: number } | null {
  const name = window.prompt('请输入比赛名：', '')?.trim();
  if (!name) return null;
  const type = normalizePointsCompetitionCardType(
    window.prompt('请选择比赛卡类型：普通 / 外卡 / 管理员', '普通'),
  );
  const count = Number.parseInt(window.prompt('请输入生成张数：', '8') ?? '', 10);
  return count ? { name, type, count: clamp(count, 1, LARGEST_BATCH) } : null;
}

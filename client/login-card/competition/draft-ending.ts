// How a life drawn for a competition card ends: it is stored as the card's next character, or abandoned. Either
// way the wheel starts again.
import { messageOf } from '../../../game/base/errors.ts';
import type { Permission } from '../../../game/life-wheel/ports.ts';
import { acceptCompetitionGradeIfPending } from '../../../game/life-wheel/run/automatic.ts';
import {
  buildStrengthSnapshot,
  type StrengthSnapshot,
} from '../../../game/life-wheel/strength/strength-snapshot.ts';
import { buildCombatPowerExportCharacter } from '../../../game/records/duel-character.ts';
import { state } from '../../../game/state/state.ts';
import { loginCard } from '../port.ts';
import { openCardManager } from '../way-to-manager.ts';
import {
  beginNextLife,
  getCharacterLimit,
  getStoredCharacterCount,
  isCompetitionRosterOpen,
  validateCompetitionDraftForStore,
} from './draft-guard.ts';
import { ensurePointsCompetitionDrawCycleStarted } from './draw-cycle.ts';
import { forgetPaidDraw } from './draw-note.ts';
import { submitLowScoreRecordForCurrentWheel } from './low-score.ts';

/** Says itself why it refuses. After a success the wheel shows the grade, then calls for the post flow. */
export async function storeCurrentWheelResultToCompetitionCard(telling: Telling = {}): Promise<Permission> {
  const refuse = (message: string): Permission => {
    tell(message, telling);
    return { ok: false, message };
  };
  if (loginCard().isCompetitionCard?.() !== true) return refuse('请先使用比赛卡登录。');
  if (!isCompetitionRosterOpen()) return refuse(describeFullCard());
  const life = state.flags;
  if (life.competitionStoredDraftRunKey) return { ok: true };
  const draft = validateCompetitionDraftForStore();
  if (!draft.ok) {
    beginNextLife();
    return refuse(draft.message);
  }
  const cycle = await ensurePointsCompetitionDrawCycleStarted({ reason: 'store-grade' });
  if (!cycle.ok) return refuse(cycle.message || '抽数已达上限，不能继续存入比赛卡。');
  if (!acceptCompetitionGradeIfPending().ok) return refuse('当前评级尚未确认，无法存入比赛卡。');
  const strength = buildStrengthSnapshot();
  if (!strength) return refuse('当前转盘结果还不足以生成角色，请先抽取到确认评级。');

  const countBefore = getStoredCharacterCount();
  const writing = writeCharacter(strength, draft.key);
  // At once, and whatever the server says: so a reload during a slow answer ends no life.
  const isOnCard = getStoredCharacterCount() > countBefore;
  if (isOnCard) {
    forgetPaidDraw();
    life.competitionStoredDraftRunKey = draft.key;
  }
  const refusal = await writing.catch((error: unknown) => messageOf(error, '存入比赛卡失败。'));
  if (!refusal) return { ok: true };
  if (!isOnCard) return refuse(refusal);
  // Played on, the life would be stored again.
  if (state.flags === life) beginNextLife();
  return refuse(`${refusal}转盘流程已重启。`);
}

/** There was room when the life began; another device has stored a character since. */
function describeFullCard(): string {
  const isFull = `这张比赛卡已经存满 ${getCharacterLimit()} 个角色。`;
  return loginCard().isPointsCompetitionCard?.() === true
    ? `${isFull}这一生还留在转盘上：先到登录卡管理里删去一个角色，再回来确认判定。`
    : isFull;
}

export function finalizeCompetitionStorePostFlow(telling: Telling = {}): void {
  const count = getStoredCharacterCount();
  if (isCompetitionRosterOpen()) {
    beginNextLife();
    tell(`第 ${count} 名角色已存入比赛卡，已重启转盘流程。`, telling);
    return;
  }
  const rights = loginCard().canAdminEditCompetitionCard?.() ? '管理员仍可维护当前登录卡' : '角色仅能改名';
  tell(`${count}名角色抽取完成，已达到抽取上限。${rights}，请下载比赛卡。`, telling);
  beginNextLife();
  openCardManager();
  document.getElementById('loginCardManager')?.scrollIntoView({ behavior: 'smooth', block: 'center' });
}

/** The draw is not given back. False when the life is on the card already. */
export function abandonCurrentCompetitionDraw(telling: Telling = {}): boolean {
  if (state.flags.competitionStoredDraftRunKey) {
    tell('这名角色正在存入比赛卡，已经不能取消。', telling);
    return false;
  }
  if (!acceptCompetitionGradeIfPending().ok) tell('当前还没有可放弃的评级结果。', telling);
  // The record is complete when it leaves; a slow server must not restart a life that has begun since.
  void submitLowScoreRecordForCurrentWheel();
  beginNextLife();
  tell('已放弃此次抽取，转盘流程已重启。', telling);
  return true;
}

/** Answers what went wrong; nothing when both the card and the server have the character. */
async function writeCharacter(strength: StrengthSnapshot, key: string): Promise<string> {
  const built = buildCombatPowerExportCharacter(strength);
  void submitLowScoreRecordForCurrentWheel(built);
  const place = getStoredCharacterCount() + 1;
  const displayName = built.displayName || `比赛角色${place}`;
  const character = {
    ...built,
    displayName,
    name: displayName,
    competitionDraftIndex: place,
    competitionDraftRunKey: key,
  };
  const written = await loginCard().addCharacterExportPayload?.({ character });
  return written?.ok ? '' : written?.message || '写入比赛卡失败。';
}

/** Whoever calls from outside may want to tell the player himself. */
export interface Telling {
  alert?: boolean;
}

function tell(message: string, { alert = true }: Telling): void {
  if (alert) window.alert(message);
}

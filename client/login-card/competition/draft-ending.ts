// How a life drawn for a competition card ends: it is stored as the card's next character, or abandoned. Either
// way the wheel starts again.
import { messageOf } from '../../../game/base/errors.ts';
import type { Permission } from '../../../game/life-wheel/ports.ts';
import { acceptCompetitionGradeIfPending } from '../../../game/life-wheel/run/automatic.ts';
import { saveLifeWheelRunDraft } from '../../../game/life-wheel/run/drafts.ts';
import { restart } from '../../../game/life-wheel/run/run.ts';
import {
  buildStrengthSnapshot,
  type StrengthSnapshot,
} from '../../../game/life-wheel/strength/strength-snapshot.ts';
import { COMPETITION_CARD_MAX_CHARACTERS } from '../../../game/login-card/limits.ts';
import { buildCombatPowerExportCharacter } from '../../../game/records/duel-character.ts';
import { state } from '../../../game/state/state.ts';
import { loginCard } from '../port.ts';
import { openCardManager } from '../way-to-manager.ts';
import {
  getStoredCharacterCount,
  holdLifeBeingStored,
  isCompetitionRosterOpen,
  startCompetitionDraftRunForCurrentSlot,
  validateCompetitionDraftForStore,
} from './draft-guard.ts';
import { ensurePointsCompetitionDrawCycleStarted } from './draw-cycle.ts';
import { submitLowScoreRecordForCurrentWheel } from './low-score.ts';

/** Says itself why it refuses. After a success the wheel shows the grade, then calls for the post flow. */
export async function storeCurrentWheelResultToCompetitionCard(): Promise<Permission> {
  const card = loginCard();
  if (card.isCompetitionCard?.() !== true) return refuse('请先使用比赛卡登录。');
  if (!isCompetitionRosterOpen())
    return refuse(
      `这张比赛卡已经存满 ${card.getCharacterLimit?.() ?? COMPETITION_CARD_MAX_CHARACTERS} 个角色。`,
    );
  const { competitionStoredDraftRunKey, competitionDraftRunKey } = state.flags;
  if (competitionStoredDraftRunKey && competitionStoredDraftRunKey === competitionDraftRunKey)
    return { ok: true };
  const draft = validateCompetitionDraftForStore();
  if (!draft.ok) {
    restartDraft();
    return refuse(draft.message);
  }
  const cycle = await ensurePointsCompetitionDrawCycleStarted({ reason: 'store-grade' });
  if (!cycle.ok) return refuse(cycle.message || '抽数已达上限，不能继续存入比赛卡。');
  if (!acceptCompetitionGradeIfPending().ok) return refuse('当前评级尚未确认，无法存入比赛卡。');
  const strength = buildStrengthSnapshot();
  if (!strength) return refuse('当前转盘结果还不足以生成角色，请先抽取到确认评级。');

  const countBefore = getStoredCharacterCount();
  holdLifeBeingStored(draft.key);
  const stored = await writeCharacter(strength, draft.key).catch((error: unknown) =>
    refuse(messageOf(error, '存入比赛卡失败。')),
  );
  if (stored.ok) return stored;
  holdLifeBeingStored('');
  // The card has kept the character for the server. Played on, this life would be charged again for the next slot.
  const isStillOnWheel = state.flags.competitionDraftRunKey === draft.key;
  if (isStillOnWheel && getStoredCharacterCount() > countBefore) restartDraft();
  return stored;
}

export function finalizeCompetitionStorePostFlow(): void {
  const count = getStoredCharacterCount();
  if (isCompetitionRosterOpen()) {
    restartDraft();
    window.alert(`第 ${count} 名角色已存入比赛卡，已重启转盘流程。`);
    return;
  }
  const rights = loginCard().canAdminEditCompetitionCard?.() ? '管理员仍可维护当前登录卡' : '角色仅能改名';
  window.alert(`${count}名角色抽取完成，已达到抽取上限。${rights}，请下载比赛卡。`);
  restartDraft();
  openCardManager();
  document.getElementById('loginCardManager')?.scrollIntoView({ behavior: 'smooth', block: 'center' });
}

/** The draw is not given back. */
export function abandonCurrentCompetitionDraw(): void {
  if (!acceptCompetitionGradeIfPending().ok) window.alert('当前还没有可放弃的评级结果。');
  // The record is complete when it leaves; a slow server must not restart a life that has begun since.
  void submitLowScoreRecordForCurrentWheel();
  restartDraft();
  window.alert('已放弃此次抽取，转盘流程已重启。');
}

async function writeCharacter(strength: StrengthSnapshot, key: string): Promise<Permission> {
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
  if (!written?.ok) return refuse(written?.message || '写入比赛卡失败。');
  state.flags.competitionStoredDraftRunKey = key;
  saveLifeWheelRunDraft();
  return { ok: true };
}

/** For the next slot; without one, an ordinary life. */
function restartDraft(): void {
  holdLifeBeingStored('');
  if (!startCompetitionDraftRunForCurrentSlot({ force: true }).ok) restart({ clearDraft: true });
}

function refuse(message: string): Permission {
  window.alert(message);
  return { ok: false, message };
}

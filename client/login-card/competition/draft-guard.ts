// A competition card's characters are drawn on the wheel, one life a slot. This guard sees to it that every such life
// is begun for its card, so that it can be stored there, and that the regular life comes back when the card has gone.
import { lifeWheelPorts } from '../../../game/life-wheel/ports.ts';
import { restoreLifeWheelRunDraft } from '../../../game/life-wheel/run/drafts.ts';
import { restart } from '../../../game/life-wheel/run/run.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { state } from '../../../game/state/state.ts';
import { tellOfStorage } from '../../page/storage-notice.ts';
import { loginCard } from '../port.ts';
import { forgetPaidDraw } from './draw-note.ts';

/** Whether a competition card is logged in that still lacks characters. */
export function isCompetitionRosterOpen(): boolean {
  const card = loginCard();
  return card.isCompetitionCard?.() === true && card.isCompetitionRosterComplete?.() !== true;
}

export const getStoredCharacterCount = (): number => loginCard().getCompetitionCharacterCount?.() || 0;

export const getCharacterLimit = (): number => Math.max(1, loginCard().getCharacterLimit?.() || 5);

/** Which character is being drawn, from 1; 0 while no draft runs. */
export function getCompetitionDraftSlotNumber(): number {
  return isCompetitionRosterOpen() ? getStoredCharacterCount() + 1 : 0;
}

/** Names the card and the slot for which a life is drawn; empty while no draft runs. */
export function getCompetitionDraftRunKey(): string {
  const slot = getCompetitionDraftSlotNumber();
  if (slot === 0) return '';
  const info = loginCard().getCompetitionInfo?.();
  const group = info?.cardType === 'pointsCompetition' ? `${info.group}|` : '';
  // Stored characters carry this key, with its empty fourth place.
  return `${beginningOfKey()}${group}|${slot}`;
}

/** What stays of the key while the card is the same. */
function beginningOfKey(): string {
  const info = loginCard().getCompetitionInfo?.();
  if (!info) return '';
  const card = info.cardType === 'pointsCompetition' ? [info.cardId] : [info.name, info.serial];
  return ['competition-draft', ...card, ''].join('|');
}

/**
 * Whether the life of now was begun for the card of now. Its slot may have changed since, when another device has
 * stored a character or one was deleted: the life is stored into whichever is free then.
 */
export function isLifeOfCard(): boolean {
  const beginning = beginningOfKey();
  return beginning !== '' && (state.flags.competitionDraftRunKey ?? '').startsWith(beginning);
}

/** Whether the life of now may be stored. Without a draft every life will do. */
export function isCompetitionDraftRunFresh(): boolean {
  return !isCompetitionRosterOpen() || (isLifeOfCard() && !state.restoredLifeWheelDraft);
}

export type DraftRestart =
  | { ok: false; reason: 'not-competition-draft' }
  | { ok: true; unchanged: true; key: string }
  | { ok: true; restarted: true; key: string };

/** Begins a life for the current slot; one that is fresh goes on unless `force` asks for another. */
export function startCompetitionDraftRunForCurrentSlot({ force = false } = {}): DraftRestart {
  const key = getCompetitionDraftRunKey();
  if (!key) return { ok: false, reason: 'not-competition-draft' };
  if (!force && isCompetitionDraftRunFresh()) return { ok: true, unchanged: true, key };
  if (!force && forgetPaidDraw()) tellOfStorage('season-life-ended');
  // The saved life is the regular one, and waits for its card.
  restart({ competitionRunKey: key, competitionDraftSlot: getCompetitionDraftSlotNumber() });
  return { ok: true, restarted: true, key };
}

/** The card has changed: the wheel shows a life of its own, or without an open roster the regular one. */
export function followCard(): void {
  if (isCompetitionRosterOpen()) startCompetitionDraftRunForCurrentSlot();
  else if (state.flags.competitionDraftRunKey && !(isLifeOfCard() && hasBegun())) takeUpRegularLife();
}

const hasBegun = (): boolean =>
  state.flags.pointsCompetitionDrawCycleDebited === true || Object.keys(state.answers).length > 0;

/** The life on the wheel has been stored or given up. */
export function beginNextLife(): void {
  forgetPaidDraw();
  if (startCompetitionDraftRunForCurrentSlot({ force: true }).ok) return;
  if (state.flags.competitionDraftRunKey) takeUpRegularLife();
  else restart({ clearDraft: true });
}

function takeUpRegularLife(): void {
  if (restoreLifeWheelRunDraft()) lifeWheelPorts.page.renderAll();
  else restart();
}

export type StoreValidation = { ok: true; key: string; slot: number } | { ok: false; message: string };

/** Whether the life of now may be stored into the card, and if not, why. */
export function validateCompetitionDraftForStore(): StoreValidation {
  if (loginCard().isCompetitionCard?.() !== true) return { ok: false, message: '请先使用比赛卡登录。' };
  if (!isCompetitionRosterOpen())
    return { ok: false, message: `这张比赛卡已经存入 ${getCharacterLimit()} 名角色。` };
  if (!isCompetitionDraftRunFresh())
    return {
      ok: false,
      message: '检测到当前转盘结果来自旧浏览器缓存，已重置本轮比赛抽取。请重新抽取当前角色后再存入比赛卡。',
    };
  return { ok: true, key: getCompetitionDraftRunKey(), slot: getCompetitionDraftSlotNumber() };
}

export const CompetitionDraftGuard = {
  getCurrentKey: getCompetitionDraftRunKey,
  getCurrentSlot: getCompetitionDraftSlotNumber,
  isFresh: isCompetitionDraftRunFresh,
  restartForCurrentSlot: startCompetitionDraftRunForCurrentSlot,
  validateForStore: validateCompetitionDraftForStore,
};
publish('VeskCompetitionDraftGuard', CompetitionDraftGuard);

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskCompetitionDraftGuard: typeof CompetitionDraftGuard;
  }
}

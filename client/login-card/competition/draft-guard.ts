// A competition card's characters are drawn on the wheel, one life a slot. This guard binds each life to its
// card and slot, so that no other life, least of all an old saved one, can be stored into the card.
import { restart } from '../../../game/life-wheel/run/run.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { state } from '../../../game/state/state.ts';
import { loginCard } from '../port.ts';

/** Whether a competition card is logged in that still lacks characters. */
export function isCompetitionRosterOpen(): boolean {
  const card = loginCard();
  return card.isCompetitionCard?.() === true && card.isCompetitionRosterComplete?.() !== true;
}

export const getStoredCharacterCount = (): number => loginCard().getCompetitionCharacterCount?.() || 0;

const getCharacterLimit = (): number => Math.max(1, loginCard().getCharacterLimit?.() || 5);

/** Which character is being drawn, from 1; 0 while no draft runs. */
export function getCompetitionDraftSlotNumber(): number {
  if (!isCompetitionRosterOpen()) return 0;
  return Math.min(Math.max(getStoredCharacterCount() + 1, 1), getCharacterLimit());
}

/** Names the card and the slot for which a life is drawn; empty while no draft runs. */
export function getCompetitionDraftRunKey(): string {
  const slot = getCompetitionDraftSlotNumber();
  if (slot === 0) return '';
  const info = loginCard().getCompetitionInfo?.();
  const card =
    info?.cardType === 'pointsCompetition' ? [info.cardId, info.group] : [info?.name, info?.serial];
  // Saved lives carry this key, with its empty fourth place.
  return ['competition-draft', ...card, '', slot].join('|');
}

/** Whether the life of now was begun for the card and slot of now. Without a draft every life will do. */
export function isCompetitionDraftRunFresh(): boolean {
  const key = getCompetitionDraftRunKey();
  if (!key) return true;
  const { competitionDraftRunKey, competitionDraftSlot = 0 } = state.flags;
  return (
    competitionDraftRunKey === key &&
    competitionDraftSlot === getCompetitionDraftSlotNumber() &&
    !state.restoredLifeWheelDraft
  );
}

let heldKey = '';

/** Storing a life opens the next slot at once, but the life stays until its grade has been shown. Empty lets go. */
export function holdLifeBeingStored(key: string): void {
  heldKey = key;
}

export type DraftRestart =
  | { ok: false; reason: 'not-competition-draft' }
  | { ok: true; unchanged: true; key: string }
  | { ok: true; restarted: true; key: string };

/** Begins a life for the current slot; one that is fresh goes on unless `force` asks for another. */
export function startCompetitionDraftRunForCurrentSlot({ force = false } = {}): DraftRestart {
  const key = getCompetitionDraftRunKey();
  if (!key) return { ok: false, reason: 'not-competition-draft' };
  const isHeld = heldKey !== '' && heldKey === state.flags.competitionDraftRunKey;
  if (!force && (isHeld || isCompetitionDraftRunFresh())) return { ok: true, unchanged: true, key };
  restart({
    clearDraft: true,
    competitionRunKey: key,
    competitionDraftSlot: getCompetitionDraftSlotNumber(),
  });
  return { ok: true, restarted: true, key };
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

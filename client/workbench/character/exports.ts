// The two ways out of the page: a saved character into the login card, the form into a file.
import { buildWorkbenchExport, nameWorkbenchExport } from '../../../game/authoring/pool-card/draft-file.ts';
import { readCharacterAsFields } from '../../../game/authoring/pool-card/editing.ts';
import { exportCustomDuelCharacterCard, type StoreReport } from '../../../game/authoring/pool-card/export.ts';
import type { DuelCharacterCard } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { loginCard } from '../../login-card/port.ts';
import { leadGuestToGate } from '../../login-card/way-to-manager.ts';
import { offerDownload } from '../../platform/download.ts';
import { updateCustomDuelAccessStatus } from './edge.ts';
import { readCustomDuelForm } from './fields.ts';

export async function storeInLoginCard(characterId: string): Promise<void> {
  const { reminder } = await store(characterId);
  if (reminder) window.alert(reminder);
  else leadGuestToGate();
}

/** The pool is gone with the page. Who has a place on the login card is saved when the card has the edit too. */
export const isOnLoginCard = (characterId: string): boolean =>
  loginCard()
    .getCharacterCards?.()
    .some((card) => card.characterId === characterId) === true;

/** `note` is said after the answer. An edit names the login card's version from which it began. */
export async function store(characterId: string, note = '', begunFrom?: string): Promise<StoreReport> {
  const { hasLogin, addCharacterExportPayload } = loginCard();
  const card = hasLogin &&
    addCharacterExportPayload && {
      hasLogin,
      addCharacterExportPayload: (character: unknown) => addCharacterExportPayload(character, begunFrom),
    };
  const report = await exportCustomDuelCharacterCard(characterId, state.customDuelCards, new Date(), card);
  updateCustomDuelAccessStatus(report.message + note, !report.ok || note !== '');
  return report;
}

/** Saving takes the cards off the form: right after it, they are those of the character that was saved. */
export function exportCurrentCustomDuelDraft(saved?: DuelCharacterCard): void {
  const form = readCustomDuelForm();
  if (!form) return;
  const now = new Date();
  const customHandCards = saved ? readCharacterAsFields(saved).customHandCards : form.customHandCards;
  const file = buildWorkbenchExport({ ...form, customHandCards }, now);
  offerDownload(nameWorkbenchExport(form.name, now), JSON.stringify(file, null, 2));
  const { ok, errors } = file.validation;
  const verdict = ok ? '校验通过。' : `仍有 ${errors.length} 个校验问题。`;
  updateCustomDuelAccessStatus(`已导出 ${file.cards.length} 张卡牌和角色结构；${verdict}`, !ok);
}

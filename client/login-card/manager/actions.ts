// What the manager does to the card itself: it gives it another face, and takes characters off it.
import { distinct } from '../../../game/base/lists.ts';
import { findCharacterEntry } from '../../../game/login-card/characters.ts';
import { isPointsEligibleLoginCard } from '../../../game/login-card/competition.ts';
import { mergeAuthoritativeCompetitionData } from '../../../game/login-card/merge.ts';
import { assertWholePng } from '../../../game/login-card/png-chunks.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';
import { els } from '../../page/elements.ts';
import { persistCurrentLoginCard } from '../card/persist.ts';
import { GAVE_WAY, syncLoginCardCharacterAuthorities } from '../card/store-character.ts';
import { requestPointsCompetitionServer } from '../server/competition-requests.ts';
import { deleteCharactersLocally } from '../server/deletions.ts';
import { fitFace } from '../session/fit-face.ts';
import { dispatchCharactersRemoved, tellOfNews } from '../session/news.ts';
import { saveQuietly } from '../session/save.ts';
import { isLoaded, loadedCard, session } from '../session/session.ts';
import { setManagerStatus } from '../status-lines.ts';

export async function handleManagerFaceFile(file: File | undefined): Promise<void> {
  const payload = loadedCard();
  if (!file || !payload) return;
  const chosen = new Uint8Array(await file.arrayBuffer());
  // With a cut picture as its face, the card could never be saved again.
  assertWholePng(chosen);
  const face = await fitFace(chosen);
  if (!isLoaded(payload)) return;
  session.pngBytes = face;
  await persistCurrentLoginCard({ message: false });
  const fitted = face === chosen ? '' : '原图太大，已缩小保存。';
  setManagerStatus(`卡面图片已更换，并已自动覆写当前登录卡。${fitted}`);
}

/** Sent again, a character that another device has edited too asks which of the two shall stay. */
export async function settleStoredConflict(characterId: string): Promise<void> {
  const payload = loadedCard();
  const entry = payload && findCharacterEntry(payload, characterId);
  if (!entry) return;
  const outcome = await syncLoginCardCharacterAuthorities(entry, payload);
  if (!isLoaded(payload)) return;
  await saveQuietly();
  if (outcome.ok) setManagerStatus(`已更新角色并自动覆写登录卡：${entry.displayName}。`);
  else setManagerStatus(outcome.message, outcome.reason !== GAVE_WAY);
}

export function toggleAllCharacters(): void {
  const boxes = findBoxes();
  const ticks = boxes.some(({ checked }) => !checked);
  for (const box of boxes) box.checked = ticks;
}

/** A card in the points competition stays as it is unless that server has agreed. */
export async function deleteSelectedCharacters(): Promise<void> {
  const payload = loadedCard();
  if (!payload) return;
  if (payload.competition?.cardType === 'competition') throw new Error('比赛卡抽取期间不可删除角色。');
  const characterIds = getSelectedManagerCharacterIds(payload);
  if (characterIds.length === 0) throw new Error('请先勾选要删除的角色。');
  if (isPointsEligibleLoginCard(payload)) {
    const result = await requestPointsCompetitionServer('deleteCharacters', { characterIds }, payload);
    if (!result.ok) throw new Error(result.message || '积分赛服务器删除失败，未修改本地登录卡。');
    if (!isLoaded(payload)) return;
    const before = [...payload.characters];
    mergeAuthoritativeCompetitionData(payload, result.data, Date.now());
    tellOfNews(payload, before);
  }
  // Also after a merge, which keeps what the server has not been told of.
  deleteCharactersLocally(payload, characterIds);
  dispatchCharactersRemoved(characterIds);
  await persistCurrentLoginCard({ message: false });
  setManagerStatus(`已从登录卡删除 ${characterIds.length} 个角色，并自动覆写原 PNG。`);
}

function getSelectedManagerCharacterIds(payload: LoginCardPayload): string[] {
  const ticked = findBoxes().flatMap(({ checked, value }) => (checked ? [value] : []));
  return distinct(ticked).filter((id) => findCharacterEntry(payload, id));
}

const findBoxes = (): HTMLInputElement[] => [
  ...(els.loginCardCharacterList?.querySelectorAll('input') ?? []),
];

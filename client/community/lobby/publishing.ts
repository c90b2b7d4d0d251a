// The form by which a player puts one of his own characters into the lobby.
import { messageOf } from '../../../game/base/errors.ts';
import type { DuelCharacterCard } from '../../../game/duel/types.ts';
import { whileBusy } from '../../page/busy-button.ts';
import { els } from '../../page/elements.ts';
import { show } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';
import { refreshLobby } from './lists.ts';
import { drawOptions, localCharacters } from './own-characters.ts';
import { readItem } from './records.ts';
import { requireCard, write } from './requests.ts';

export const chosenCharacterId = (): string => els.ocPublishCharacterSelect?.value ?? '';

export function syncPublishCharacters(): DuelCharacterCard[] {
  const characters = localCharacters();
  show(els.ocPublishCharacterSelect, drawOptions(characters, chosenCharacterId(), '暂无可发布角色'));
  syncPublishButton();
  return characters;
}

export function syncPublishButton(): void {
  const button = els.ocPublishBtn;
  if (button) button.disabled = button.ariaBusy === 'true' || !chosenCharacterId();
}

export async function publishSelectedCharacter(): Promise<void> {
  try {
    requireCard();
    const character = localCharacters().find(({ characterId }) => characterId === chosenCharacterId());
    if (!character) throw new Error('请选择一个已经保存的本地角色。');
    await whileBusy(els.ocPublishBtn, () => send(character));
  } catch (error) {
    writeStatus(els.ocPublishStatus, messageOf(error), true);
  }
  syncPublishButton();
}

async function send(character: DuelCharacterCard): Promise<void> {
  writeStatus(els.ocPublishStatus, '服务器正在校验角色与实战战力...');
  const reply = await write('POST', '/api/oc-characters/publish', {
    character,
    challengeMessage: els.ocPublishMessageInput?.value ?? '',
    story: els.ocPublishStoryInput?.value ?? '',
  });
  const { characterName, revision } = readItem(reply.item);
  const name = characterName || character.displayName;
  writeStatus(els.ocPublishStatus, `已发布 ${name}，revision ${revision || 1}。`);
  await refreshLobby();
}

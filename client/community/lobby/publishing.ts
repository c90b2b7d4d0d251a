// The form by which a player puts one of his own characters into the lobby.
import { messageOf } from '../../../game/base/errors.ts';
import { isRecord } from '../../../game/base/json.ts';
import type { DuelCharacterCard } from '../../../game/duel/types.ts';
import { firstText } from '../../../game/login-card/fields.ts';
import { whileBusy } from '../../page/busy-button.ts';
import { els } from '../../page/elements.ts';
import { show } from '../../page/markup.ts';
import { refreshStatus, takeBack, writeStatus } from '../../page/status-line.ts';
import { setEnabled } from '../../page/writes.ts';
import { createTurns } from '../controls.ts';
import { mergeForm, showDraft } from '../draft-forms.ts';
import { deliver, type Texts } from '../drafts.ts';
import { CommunityError, isSignedIn } from '../request.ts';
import { refreshLobby } from './lists.ts';
import { drawOptions, localCharacters } from './own-characters.ts';
import { readItem } from './records.ts';
import { path, readAsViewer, requireCard, write } from './requests.ts';

/**
 * Keeps the select of own characters, the text form and the publish button in step, and sends the
 * chosen character to the server. The select's value is the only record of the choice;
 * `syncPublishCharacters` redraws it first and then lets button and form follow. The public texts
 * are read from an address that also names the draft, and are read again and merged before
 * sending. A success is remembered in `published`, so that its note can be taken back, and ends
 * with a refresh of the lobby.
 */
export const chosenCharacterId = (): string => els.ocPublishCharacterSelect?.value ?? '';

export function syncPublishCharacters(): DuelCharacterCard[] {
  const characters = localCharacters();
  // The old choice is read before the options are replaced, so it survives as long as the
  // character is still offered.
  show(els.ocPublishCharacterSelect, drawOptions(characters, chosenCharacterId(), '暂无可发布角色'));
  syncPublishButton();
  void showPublicTexts();
  return characters;
}

/** The form has the texts that are public of the chosen character, with what the player has changed in them. */
export async function showPublicTexts(): Promise<void> {
  const form = els.ocPublishTexts;
  const chosen = chosenCharacterId();
  const place = placeOf(chosen);
  // Taken before any return, so that even a call that reads nothing makes the answer for an
  // earlier choice too late.
  const isLast = takeTurn();
  for (const field of [els.ocPublishMessageInput, els.ocPublishStoryInput]) setEnabled(field, chosen !== '');
  if (form?.dataset.draft !== place) showDraft(form, place);
  // An element that is not displayed has no client rects, so a hidden form costs no request.
  if (!chosen || !isSignedIn() || form?.getClientRects().length === 0) return;
  // A failure is told when it matters: publishing reads them again.
  const texts = await readPublicTexts(place).catch(() => undefined);
  if (texts && isLast()) showDraft(form, place, texts);
}

const takeTurn = createTurns();

/**
 * The part `own/` keeps this place from matching `NEEDS_ITS_PLACE`, so `moveLostWords` leaves
 * drafts of characters that are not public where they are.
 */
const placeOf = (characterId: string): string => path`/api/oc-characters/own/${characterId}`;

/** None of a character that is not public, nor from a server that cannot be asked: it keeps what a request lacks. */
async function readPublicTexts(place: string): Promise<Texts> {
  try {
    const { item } = await readAsViewer(place);
    if (!isRecord(item)) return {};
    const { challengeMessage, story } = item;
    return { challengeMessage: firstText(challengeMessage), story: firstText(story) };
  } catch (error) {
    if (error instanceof CommunityError && error.status === 404) return {};
    throw error;
  }
}

export function syncPublishButton(): void {
  const button = els.ocPublishBtn;
  // A sync can come while a character is being sent, for instance when the pool changes; it must
  // not enable the button before the answer.
  if (button) button.disabled = button.ariaBusy === 'true' || !chosenCharacterId();
}

export async function publishSelectedCharacter(): Promise<void> {
  try {
    requireCard();
    // The select holds only the id. The character is looked up anew, since the pool may have
    // changed since the options were drawn.
    const character = localCharacters().find(({ characterId }) => characterId === chosenCharacterId());
    const form = els.ocPublishTexts;
    if (!character || !form) throw new Error('请选择一个已经保存的本地角色。');
    await whileBusy(els.ocPublishBtn, () => send(character, form));
  } catch (error) {
    writeStatus(els.ocPublishStatus, messageOf(error), true);
  }
  // Syncs during the sending left the button disabled, so its state is worked out once more, after
  // success and failure alike.
  syncPublishButton();
}

/** Of the character that was published last. */
let published = { ocId: '', told: '' };

export const tellBeforePublishing = (): void =>
  refreshStatus(els.ocPublishStatus, '发布前将由服务器重新评估战力。');

/** The character has been taken out of the lobby. */
export function forgetPublished(ocId: string): void {
  // Taking out any other character leaves the note standing.
  if (ocId === published.ocId) takeBack(els.ocPublishStatus, published.told, tellBeforePublishing);
}

async function send(character: DuelCharacterCard, form: HTMLElement): Promise<void> {
  writeStatus(els.ocPublishStatus, '服务器正在校验角色与实战战力...');
  const place = placeOf(character.characterId);
  const texts = await mergeForm(form, () => readPublicTexts(place));
  if (!texts) throw new Error('没有发布。你写的文字还在这里；别处改过的那一份，可以在“查看”里读到。');
  const publish = () => write('POST', '/api/oc-characters/publish', { character, ...texts });
  const reply = await deliver(place, texts, publish);
  // The player may have chosen another character meanwhile; the form then holds that one's draft
  // and must not be overwritten.
  if (form.dataset.draft === place) showDraft(form, place, texts);
  const { ocId, characterName, revision } = readItem(reply.item);
  const name = characterName || character.displayName;
  // A reply without a revision reads as 0 and is told as 1.
  published = { ocId, told: `已发布 ${name}，revision ${revision || 1}。` };
  writeStatus(els.ocPublishStatus, published.told);
  // Awaited inside `whileBusy`, so publishing counts as finished only when the lists have been
  // read again.
  await refreshLobby();
}

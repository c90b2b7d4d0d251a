// Opening a published character, and the first view of it, from which all others are reached.
import { messageOf } from '../../../game/base/errors.ts';
import { html } from '../../page/markup.ts';
import { listNote } from '../controls.ts';
import { isSignedIn } from '../request.ts';
import { renderChallengeView } from './challenge.ts';
import {
  closeDialog,
  drawCommand,
  drawProfile,
  onCommand,
  openDialog,
  showTitle,
  showView,
} from './dialog.ts';
import { refreshLobby } from './lists.ts';
import { forgetPublished } from './publishing.ts';
import { type OcLobbyItem, readItem } from './records.ts';
import { path, readAsViewer, write } from './requests.ts';
import { renderStoryView } from './story.ts';

/**
 * Opens the dialog on a waiting note, reads the character, and replaces the note with a landing
 * view that leads to the challenge, the story and, for those who may edit, the deletion. The
 * note's element also tells whether the answer is still wanted: once another view has replaced it,
 * a late result or error is dropped.
 */
export async function showDetail(ocId: string, trigger: HTMLElement): Promise<void> {
  if (!ocId) return;
  const waiting = showView(listNote('正在读取角色快照...'));
  openDialog(trigger);
  try {
    const item = readItem((await readAsViewer(path`/api/oc-characters/${ocId}`)).item);
    if (!waiting.isConnected) return; // another character has been opened meanwhile
    showTitle(item.characterName || '角色详情');
    renderDetailLanding(item);
  } catch (error) {
    if (waiting.isConnected) showView(listNote(messageOf(error), true));
  }
}

function renderDetailLanding(item: OcLobbyItem): void {
  const view = showView(html`${drawProfile(item)}
    <div class="oc-commands">
      ${drawCommand('challenge', '进入挑战', 'oc-next')}
      ${drawCommand('story', '阅读故事')}
      ${item.canEdit && drawCommand('delete', '删除 OC', 'link')}
    </div>`);
  // Draws the landing again from the item already read, without another request.
  const goBack = (): void => renderDetailLanding(item);
  onCommand(view, 'challenge', () => renderChallengeView(item, goBack));
  onCommand(view, 'story', () => renderStoryView(item, goBack));
  onCommand(view, 'delete', async () => {
    const question = `确定删除「${item.characterName || '该 OC'}」吗？删除后将不再出现在对战厅。`;
    if (!isSignedIn() || !window.confirm(question)) return;
    await write('DELETE', path`/api/oc-characters/${item.ocId}`);
    // Reached only when the server has deleted it. A failed request throws before this, and the
    // dialog stays open with the message.
    forgetPublished(item.ocId);
    // The player may have gone on to another view meanwhile, which must not be closed under him.
    if (view.isConnected) closeDialog();
    await refreshLobby();
  });
}

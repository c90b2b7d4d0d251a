// A published character's story: read by all, rewritten by its owner.
import { LIMITS } from '../../../game/community/limits.ts';
import { html } from '../../page/markup.ts';
import { mergeForm, showDraft } from '../draft-forms.ts';
import { deliver } from '../drafts.ts';
import { isSignedIn } from '../request.ts';
import { drawCommand, onCommand, showView, tell } from './dialog.ts';
import { renderInteractions } from './interactions.ts';
import { showPublicTexts } from './publishing.ts';
import { type OcLobbyItem, readItem } from './records.ts';
import { path, readAsViewer, write } from './requests.ts';

/**
 * Shows a character's story with its likes and comments, and lets whoever may edit it switch to an
 * editor. The two views replace each other: the editor is given a `leave` callback that draws the
 * story again from the same `item`, with news to tell after a save. Saving therefore writes the
 * new text into `item` before leaving.
 */
export function renderStoryView(item: OcLobbyItem, goBack: () => void, news = ''): void {
  const view = showView(html`
    <div class="oc-commands">${drawCommand('back', '返回')}${item.canEdit && drawCommand('edit', '编辑故事')}</div>
    <p class="oc-story written" tabindex="0">${item.story || '该角色暂未发布故事。'}</p>`);
  onCommand(view, 'back', goBack);
  onCommand(view, 'edit', () => renderStoryEditor(item, (saved) => renderStoryView(item, goBack, saved)));
  renderInteractions(view, item, 'story');
  tell(view, news);
}

function renderStoryEditor(item: OcLobbyItem, leave: (news?: string) => void): void {
  const view = showView(html`
    <div class="oc-commands">${drawCommand('cancel', '取消')}${drawCommand('save', '保存故事', 'oc-next')}</div>
    <div class="form one">
      <label class="field">角色故事<textarea name="story" rows="16" data-longest="${LIMITS.characterStory.max}"></textarea></label>
      <button type="button" class="link" data-discard hidden>放弃修改</button>
    </div>`);
  // Names the draft and is the address the story is read from; only the write adds `/story`.
  const place = path`/api/oc-characters/${item.ocId}`;
  if (showDraft(view, place, { story: item.story })) tell(view, '这是你上次没有保存的修改。');
  // Wrapped, because the handler is given the button, which `leave` would take for news.
  onCommand(view, 'cancel', () => leave());
  onCommand(view, 'save', async () => {
    if (!isSignedIn()) return;
    // The story is read again just before saving, so the merge works against what is public now
    // and not against the text the editor opened with.
    const texts = await mergeForm(view, async () => ({
      story: readItem((await readAsViewer(place)).item).story,
    }));
    if (!texts)
      return tell(view, '没有保存。你写的文字还在这里；重新打开这个角色，可以读到别处改过的故事。', true);
    const reply = await deliver(place, texts, () => write('PUT', `${place}/story`, texts));
    // The publish form may be showing this same character, whose public story has just changed.
    void showPublicTexts();
    const saved = readItem(reply.item);
    item.story = saved.story;
    // A revision of 0 means the reply had none, so the known one stays.
    item.revision = saved.revision || item.revision;
    // If another view has taken this one's place during the save, leaving would draw the story
    // over it.
    if (view.isConnected) leave('故事已保存并生成新 revision。');
  });
}

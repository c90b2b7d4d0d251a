// The dialog in which a generated story is published and a published one is changed.
import { messageOf } from '../../../game/base/errors.ts';
import { LIMITS } from '../../../game/community/limits.ts';
import {
  draftOf,
  isWorthPublishing,
  type LifeStory,
  STORY_KIND,
  type StoryText,
} from '../../../game/community/stories.ts';
import { loadedCard } from '../../login-card/session/session.ts';
import { whileBusy } from '../../page/busy-button.ts';
import { els } from '../../page/elements.ts';
import { onClick } from '../../page/handlers.ts';
import { ask } from '../../page/question.ts';
import { writeStatus } from '../../page/status-line.ts';
import { listen } from '../../platform/page-events.ts';
import { limitField } from '../controls.ts';
import { keepDraftsIn, mergeForm, showDraft } from '../draft-forms.ts';
import { deliver, draftedFrom, dropDraft } from '../drafts.ts';
import { loadStories, selectStory, tellPlaza } from './reader.ts';
import { pathOf, publishStory, readStory, STORY_API_PATH, saveStory } from './requests.ts';
import { plaza } from './state.ts';

const { min: STORY_MIN_LENGTH, max: STORY_MAX_LENGTH } = LIMITS.storyBody;

const WORDS = {
  publish: {
    badge: '发布确认',
    heading: '发布到故事广场',
    confirm: '确认发布',
    promise: '确认后将公开显示。',
    working: '正在发布到故事广场……',
    done: '已发布',
    action: '发布',
  },
  edit: {
    badge: '作者编辑',
    heading: '编辑已发布故事',
    confirm: '保存修改',
    promise: '保存后将更新广场中的内容。',
    working: '正在保存故事修改……',
    done: '已更新',
    action: '保存',
  },
};

const NOT_SAVED = '没有保存。你写的文字还在这里；别处改过的那一份，关闭窗口后可以读到。';

/** The last story that was told to each login card. A reload takes them along. */
const generatedDraft = new Map<string | undefined, StoryText>();

/**
 * The offer is worked out at once, because a begun draft may already be there, and again whenever
 * the card changes or a story is generated.
 */
export function bindPublishing(): void {
  keepDraftsIn(els.lifeStoryPublishDialog);
  offerStory();
  listen('vesk-login-card-changed', offerStory);
  listen('vesk-life-story-generated', (generated) => {
    // Kept under the owner of the card that is loaded now; with no card the key is undefined,
    // which a Map takes like any other. A newer story replaces that owner's earlier one.
    generatedDraft.set(loadedCard()?.ownerId, draftOf(generated));
    offerStory();
  });
  for (const offer of offers()) onClick(offer, openPublishDialog);
  for (const closer of [els.lifeStoryPublishCloseBtn, els.lifeStoryPublishCancelBtn])
    onClick(closer, closeDialog);

  limitField(els.lifeStoryPublishTitleInput, LIMITS.storyTitle);
  limitField(els.lifeStoryPublishExcerptInput, LIMITS.storyExcerpt);
  limitField(els.lifeStoryPublishBodyInput, LIMITS.storyBody);
  els.lifeStoryPublishBodyInput?.addEventListener('input', () =>
    tellLength(typedStory().body, `至少需要 ${STORY_MIN_LENGTH} 个字符。`),
  );
  els.lifeStoryPublishForm?.addEventListener('submit', (event) => {
    event.preventDefault();
    const form = els.lifeStoryPublishForm;
    if (form) void whileBusy(els.lifeStoryPublishConfirmBtn, () => submitStory(form));
  });
}

/**
 * A story that has not arrived yet is undefined and gets the same refusal as one that the card may
 * not edit.
 */
export function openStoryEditor(story: LifeStory | undefined): void {
  if (story?.canEdit) showStoryEditor(story, story);
  else tellPlaza('当前登录卡没有编辑这篇故事的权限。', true);
}

const offers = () => [els.lifeStoryPublishBtn, els.lifeStoryEditDraftBtn];

function offerStory(): void {
  const draft = offeredStory();
  for (const offer of offers()) offer?.toggleAttribute('hidden', !draft || !isWorthPublishing(draft));
}

/**
 * The generated story of this card goes first; the begun draft is offered only when there is none.
 */
const offeredStory = (): StoryText | undefined => generatedDraft.get(loadedCard()?.ownerId) ?? begunStory();

/** The one that the player has begun to change. */
function begunStory(): StoryText | undefined {
  // The body decides whether a draft exists: an emptied body '' still counts as begun, a missing
  // one does not. The draft yields no kind here, so the usual one is put in.
  const { title = '', excerpt = '', body } = draftedFrom(STORY_API_PATH) ?? {};
  return body === undefined ? undefined : { title, excerpt, body, kind: STORY_KIND };
}

async function openPublishDialog(): Promise<void> {
  const draft = offeredStory();
  if (!draft || draft.body.length < STORY_MIN_LENGTH)
    return tellPlaza(`请先生成一篇至少 ${STORY_MIN_LENGTH} 字符的人生短篇小说。`, true);
  const begun = begunStory();
  // No question when there is nothing to choose between. That covers the case without a generated
  // story: offeredStory has then returned the begun draft itself, and the two bodies are equal.
  if (!begun || begun.body === draft.body) return showStoryEditor(draft, undefined);
  const answer = await ask({
    title: '还有一篇没发布',
    text: `你改过的《${begun.title}》还没有发布，后来又写出了《${draft.title}》。`,
    answers: { new: '放弃旧稿，发布新的', begun: '接着改旧稿' },
  });
  // The old draft must go before the editor opens, since showDraft would put it into the form in
  // place of the new story. Closing the question without an answer opens nothing and keeps both.
  if (answer === 'new') dropDraft(STORY_API_PATH);
  if (answer) showStoryEditor(answer === 'new' ? draft : begun, undefined);
}

function showStoryEditor(story: StoryText | LifeStory, edited: LifeStory | undefined): void {
  // Set before anything else here: currentWords and typedStory both read it to tell an edit from a
  // new story.
  plaza.editingStory = edited;
  const words = currentWords();
  writeStatus(els.lifeStoryPublishBadge, words.badge);
  writeStatus(els.lifeStoryPublishTitle, words.heading);
  writeStatus(els.lifeStoryPublishConfirmBtn, words.confirm);
  const isBegun = showDraft(els.lifeStoryPublishForm, placeOf(edited), textsIn(story));
  // The length is read from the field, not from the story passed in, because showDraft may have
  // filled in an unfinished draft instead.
  tellLength(typedStory().body, isBegun ? '这是你上次没有改完的文字。' : words.promise);
  els.lifeStoryPublishDialog?.showModal();
  els.lifeStoryPublishTitleInput?.focus();
}

async function submitStory(form: HTMLElement): Promise<void> {
  const typed = typedStory();
  // This counts UTF-16 units of the trimmed text, so an emoji outside the basic plane counts as
  // two and outer spaces count for nothing.
  const { length } = typed.body;
  if (length < STORY_MIN_LENGTH)
    return tell(`正文当前 ${length} 个字符，至少需要 ${STORY_MIN_LENGTH} 个字符。`, true);
  // Held for the whole sending, as are the words: editingStory is cleared before the last message,
  // and currentWords would then speak of publishing after an edit.
  const edited = plaza.editingStory;
  const words = currentWords();
  tell(words.working);
  try {
    // An edit fetches the story afresh and merges it with what the form holds, so that a change
    // made elsewhere in the meantime is not simply overwritten. Without a merged result nothing is
    // sent and the dialog stays open. A new story has nothing to merge with.
    const texts = edited
      ? await mergeForm(form, async () => textsIn(await readStory(edited.storyId)))
      : textsIn(typed);
    if (!texts) return tell(NOT_SAVED, true);
    // The merged texts win over the typed ones; the kind, which textsIn leaves out, comes from
    // typed.
    const whole = { ...typed, ...texts };
    const send = () => (edited ? saveStory(edited.storyId, whole) : publishStory(whole));
    const story = await deliver(placeOf(edited), texts, send);
    offerStory();
    closeDialog();
    plaza.editingStory = undefined;
    await showInPlaza(story);
    tellPlaza(`《${story.title || typed.title}》${words.done}。`);
  } catch (error) {
    // The dialog is closed only after a successful sending, so when that fails the text still
    // stands in the form.
    tell(`${words.action}失败：${messageOf(error)}`, true);
  }
}

/**
 * Pressing the tab may already start a load, which loadStories then joins. The story is selected
 * by hand afterwards, because a load opens one only when none is selected.
 */
async function showInPlaza({ storyId }: LifeStory): Promise<void> {
  plaza.selectedStoryId = storyId; // or the first load of the feed would open another
  els.tabs.find((tab) => tab.dataset.tab === 'storyPlaza')?.click();
  await loadStories();
  await selectStory(storyId);
}

/**
 * One string serves as the draft's key and as the request's path: a new story has
 * '/api/life-stories', a published one that path with its id behind it. The two kinds of draft
 * therefore never mix.
 */
const placeOf = (edited: LifeStory | undefined): string => (edited ? pathOf(edited.storyId) : STORY_API_PATH);

const textsIn = ({ title, excerpt = '', body }: StoryText | LifeStory) => ({ title, excerpt, body });

const currentWords = () => (plaza.editingStory ? WORDS.edit : WORDS.publish);

/**
 * An edited story keeps its own kind unless that is empty; a new one gets the usual kind.
 */
const typedStory = (): StoryText => ({
  title: els.lifeStoryPublishTitleInput?.value.trim() ?? '',
  excerpt: els.lifeStoryPublishExcerptInput?.value.trim() ?? '',
  body: els.lifeStoryPublishBodyInput?.value.trim() ?? '',
  kind: plaza.editingStory?.kind || STORY_KIND,
});

/** A draft that is too long is filled in whole: its author shortens it, not the page. */
function tellLength({ length }: string, remark: string): void {
  // Exactly the maximum is still allowed. Too long replaces the remark; too short keeps it and
  // only marks the line as an error.
  const isTooLong = length > STORY_MAX_LENGTH;
  const ending = isTooLong ? `最多 ${STORY_MAX_LENGTH} 个字符，请删减后再发布。` : remark;
  tell(`正文 ${length} 个字符；${ending}`, isTooLong || length < STORY_MIN_LENGTH);
}

function tell(message: string, isError = false): void {
  writeStatus(els.lifeStoryPublishStatus, message, isError);
}

function closeDialog(): void {
  els.lifeStoryPublishDialog?.close();
}

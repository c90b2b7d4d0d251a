// @vitest-environment happy-dom
// What is typed and not sent, among cards, devices and full storages.
import { beforeEach, expect, test, vi } from 'vitest';
import { keepDraftsIn, mergeForm, showDraft } from '../../../client/community/draft-forms.ts';
import { deliver, draftAt, type Texts } from '../../../client/community/drafts.ts';
import { moveLostWords } from '../../../client/community/lost-words.ts';
import { dispatchAuthChanged } from '../../../client/login-card/session/news.ts';
import { beginCardSession, beginGuestSession } from '../../../client/login-card/session/session.ts';
import { persistentStore, sessionStore } from '../../../client/platform/storage.ts';
import { sanitizeLoginCardPayload } from '../../../game/login-card/payload.ts';

/**
 * Grows by one character before every test. Drafts are also kept in the page's memory, which
 * clearing the storages does not empty.
 */
let place = '/api/life-stories/0';
const panel = document.createElement('section');
const form = document.createElement('form');
// Called once for all tests: the panel and the form stay the same elements, and what is replaced
// before each test is their content.
keepDraftsIn(panel);

beforeEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
  sessionStorage.clear();
  document.body.innerHTML = '<aside id="storageNotice" hidden><p role="alert"></p></aside>';
  panel.replaceChildren(form);
  form.innerHTML = '<input name="title"><textarea name="body"></textarea><button data-discard></button>';
  beginGuestSession();
  // The session changes first and the news of it follows, as in logIn. The form reads the session
  // when it hears the news, so the other order would show the previous owner's words.
  dispatchAuthChanged();
  place += '0'; // nobody else has typed there
  showDraft(form, place);
});

function type(name: 'title' | 'body', words: string): void {
  const field = form.querySelector<HTMLInputElement>(`[name="${name}"]`);
  if (field) field.value = words;
  // Setting a value from code fires no event, so the input event is sent by hand. It has to
  // bubble, because the listening is done from the panel.
  field?.dispatchEvent(new Event('input', { bubbles: true }));
}
const shown = (): string => form.querySelector('textarea')?.value ?? '';

function logIn(ownerId: string): void {
  // The card is made by the game's own cleaning function from an owner id alone; the other fields
  // take their defaults.
  beginCardSession(sanitizeLoginCardPayload({ ownerId }, 0), null);
  dispatchAuthChanged();
}

test("a guest's words go over to his card, and a card's words wait for that card", () => {
  type('body', '还没写完');
  // The guest's words now belong to card one, which is why neither the next card nor the guest at
  // the end sees them.
  logIn('one');
  expect(shown()).toBe('还没写完');
  logIn('other');
  expect(shown()).toBe('');
  type('body', '别人的');
  logIn('one');
  expect(shown()).toBe('还没写完');
  beginGuestSession();
  dispatchAuthChanged();
  expect(shown()).toBe('');
});

test('a full storage is told, and the page still has the words', () => {
  // A guest's drafts go to the session storage. The spy reports the failed write without filling a
  // real storage.
  vi.spyOn(sessionStore, 'writeJson').mockReturnValue(false);
  type('body', '还没写完');
  expect(document.querySelector('[role="alert"]')?.textContent).toContain('还没发送的文字未能保存');
  // Showing another place and coming back makes the form fetch its words anew. Nothing was
  // written, so they can only come from the page's memory.
  showDraft(form, '/api/elsewhere');
  showDraft(form, place);
  expect(shown()).toBe('还没写完');
});

test('only changed words replace what is published, and never unasked what another device wrote later', async () => {
  // The second argument of mergeForm stands for reading what is published at this moment. The
  // result is what should be sent, or undefined when the player declines.
  const merge = (now: Texts) => mergeForm(form, async () => now);
  const [before, later] = [
    { title: '加班', body: '夜' },
    { title: '加班之后', body: '夜，后来天亮' },
  ];
  const confirm = vi.fn(() => false);
  vi.stubGlobal('confirm', confirm);
  showDraft(form, place, before);
  expect(await merge({})).toEqual(before); // deleted since, and published once more
  type('title', '白班');
  // The title was changed here and the body elsewhere, so both changes fit together and no
  // question is needed.
  expect(await merge({ ...before, body: later.body })).toEqual({ title: '白班', body: later.body });
  expect(confirm).not.toHaveBeenCalled();
  // Now both sides have changed the title. Declining sends nothing; agreeing keeps the title typed
  // here and still takes the other side's body.
  expect(await merge(later)).toBeUndefined();
  confirm.mockReturnValue(true);
  expect(await merge(later)).toEqual({ title: '白班', body: later.body });

  confirm.mockClear();
  type('title', '白班，然后回家');
  // The published title differs from the one first loaded, but equals what this form gave out in
  // the last merge. It is recognised as the player's own and raises no question.
  await merge({ title: '白班', body: later.body }); // it had arrived, and the answer was lost
  expect(confirm).not.toHaveBeenCalled();

  // The callback does the sending, and typing inside it stands for words written while the request
  // is under way. Only what was sent may leave the draft, so the later body remains.
  await deliver(place, { title: '白班，然后回家', body: later.body }, async () => {
    type('body', '发送时还在写');
    return true;
  });
  expect(draftAt(place)).toEqual({ body: '发送时还在写' });
  form.querySelector('button')?.click();
  expect(draftAt(place)).toEqual({});
});

test('words that have arrived are no draft any more, whoever sits here by then', async () => {
  logIn('one');
  type('body', '在路上');
  // The card changes before the answer arrives. The draft must be cleared for the card that sent
  // it, not for the one that is active by then.
  await deliver(place, { body: '在路上' }, async () => {
    logIn('other');
    return true;
  });
  logIn('one');
  expect(shown()).toBe('');
  type('body', '没有送到');
  // An answer of undefined means that the words did not arrive, so the draft is kept.
  await deliver(place, { body: '没有送到' }, async () => undefined);
  expect(draftAt(place)).toEqual({ body: '没有送到' });
});

test('of two tabs, each keeps what only it has, and forgets what the other has sent', async () => {
  logIn('one');
  type('body', '只在这里写的');
  // The key is searched by its ending, so the test does not depend on how the owner is written
  // into it.
  const [key = ''] = Object.keys(localStorage).filter((name) => name.endsWith(place));
  // Plays the other tab. Browsers send the storage event to the other tabs and not to the one that
  // made the change, so it is dispatched by hand. The old value tells which words were sent.
  const sendElsewhere = (body: string): void => {
    const oldValue = JSON.stringify({ texts: { body }, before: {} });
    localStorage.removeItem(key);
    window.dispatchEvent(new StorageEvent('storage', { key, oldValue, newValue: null }));
  };
  // The removed words are not the ones typed here, so this tab writes its own draft back. With
  // equal words, below, both the field and the stored draft are emptied.
  sendElsewhere('别的话');
  expect(localStorage.getItem(key)).toContain('只在这里写的');
  sendElsewhere('只在这里写的');
  expect([shown(), localStorage.getItem(key)]).toEqual(['', null]);

  // Each also when the sender has typed on meanwhile.
  type('body', '第一句。');
  // The spy lets the real removal happen. The draft is removed although a longer one follows,
  // because the removal is what tells other tabs which words have been sent.
  const told = vi.spyOn(persistentStore, 'remove');
  await deliver(place, { body: '第一句。' }, async () => {
    type('body', '第一句。第二句。');
    return true;
  });
  expect([told.mock.calls, localStorage.getItem(key)]).toEqual([[[key]], expect.stringContaining('第二句')]);
});

test('who empties a field loses his own words, not those that another tab has written there since', () => {
  logIn('one');
  // Again another tab, this time writing new words under the same key instead of removing them.
  const store = (body: string): void => {
    const [key = ''] = Object.keys(localStorage).filter((name) => name.endsWith(place));
    const newValue = JSON.stringify({ texts: { body }, before: {} });
    localStorage.setItem(key, newValue);
    window.dispatchEvent(new StorageEvent('storage', { key, newValue }));
  };
  vi.stubGlobal('confirm', () => true);
  // Both ways of emptying are tried, clearing the field and pressing the discard button. In either
  // case the stored words from elsewhere have not been shown in this form and must survive.
  for (const empty of [() => type('body', ''), () => form.querySelector('button')?.click()]) {
    type('body', '这里的');
    store('别处的');
    empty();
    expect(draftAt(place)).toEqual({ body: '别处的' });
  }
  // Now the form shows the other tab's words, so clearing the field refers to them and does remove
  // them.
  showDraft(form, place);
  type('body', '');
  expect(draftAt(place)).toEqual({});
});

test('whoever answers what has been deleted is told each time where his words are', async () => {
  document.body.innerHTML =
    '<aside id="storageNotice" hidden><p role="alert"></p><button type="button"></button></aside>';
  const notice = document.querySelector('aside');
  logIn('answering');
  // The status 404 says that the story being answered no longer exists.
  vi.stubGlobal('fetch', async () => Response.json({ ok: false }, { status: 404 }));
  // The second round shows that a notice closed with its button opens again for the next lost
  // answer.
  for (const answer of ['先答的', '后答的']) {
    type('body', answer);
    await moveLostWords('/api/life-stories');
    expect([notice?.hidden, notice?.textContent]).toEqual([false, expect.stringContaining('已被删除')]);
    notice?.querySelector('button')?.click();
  }
  // Both answers end up in the draft for a new forum post, the later one added after an empty line
  // rather than replacing the first.
  expect(draftAt('/api/debate-forum/posts')).toEqual({ body: '先答的\n\n后答的' });
});

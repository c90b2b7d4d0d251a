// @vitest-environment happy-dom
// What is typed and not sent, among cards, devices and full storages.
import { beforeEach, expect, test, vi } from 'vitest';
import {
  draftAt,
  keepDraftsIn,
  mergeForm,
  noteSent,
  showDraft,
  type Texts,
} from '../../../client/community/drafts.ts';
import { dispatchAuthChanged } from '../../../client/login-card/session/news.ts';
import { beginCardSession, beginGuestSession } from '../../../client/login-card/session/session.ts';
import { sessionStore } from '../../../client/platform/storage.ts';
import { sanitizeLoginCardPayload } from '../../../game/login-card/payload.ts';

let place = '/api/life-stories/0';
const panel = document.createElement('section');
const form = document.createElement('form');
keepDraftsIn(panel);

beforeEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
  sessionStorage.clear();
  document.body.innerHTML = '<aside id="storageNotice" hidden><p role="alert"></p></aside>';
  panel.replaceChildren(form);
  form.innerHTML = '<input name="title"><textarea name="body"></textarea><button data-discard></button>';
  beginGuestSession();
  dispatchAuthChanged();
  place += '0'; // nobody else has typed there
  showDraft(form, place);
});

function type(name: 'title' | 'body', words: string): void {
  const field = form.querySelector<HTMLInputElement>(`[name="${name}"]`);
  if (field) field.value = words;
  field?.dispatchEvent(new Event('input', { bubbles: true }));
}
const shown = (): string => form.querySelector('textarea')?.value ?? '';

function logIn(ownerId: string): void {
  beginCardSession(sanitizeLoginCardPayload({ ownerId }, 0), null);
  dispatchAuthChanged();
}

test("a guest's words go over to his card, and a card's words wait for that card", () => {
  type('body', '还没写完');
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
  vi.spyOn(sessionStore, 'writeJson').mockReturnValue(false);
  type('body', '还没写完');
  expect(document.querySelector('[role="alert"]')?.textContent).toContain('还没发送的文字未能保存');
  showDraft(form, '/api/elsewhere');
  showDraft(form, place);
  expect(shown()).toBe('还没写完');
});

test('only changed words replace what is published, and never unasked what another device wrote later', async () => {
  const merge = (now: Texts) => mergeForm(form, async () => now);
  const [before, later] = [
    { title: '加班', body: '夜' },
    { title: '加班之后', body: '夜，后来天亮' },
  ];
  const confirm = vi.fn(() => false);
  vi.stubGlobal('confirm', confirm);
  showDraft(form, place, before);
  type('title', '白班');
  expect(await merge({ ...before, body: later.body })).toEqual({ title: '白班', body: later.body });
  expect(confirm).not.toHaveBeenCalled();
  expect(await merge(later)).toBeUndefined();
  confirm.mockReturnValue(true);
  expect(await merge(later)).toEqual({ title: '白班', body: later.body });

  type('body', '发送时还在写');
  noteSent(place, { title: '白班', body: later.body });
  expect(draftAt(place)).toEqual({ body: '发送时还在写' });
  form.querySelector('button')?.click();
  expect(draftAt(place)).toEqual({});
});

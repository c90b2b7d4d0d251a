// Words on the form that are saved nowhere, and whose they are after a reload or with another login card.
// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { dispatchAuthChanged } from '../../../client/login-card/session/news.ts';
import { beginCardSession, loadedCard } from '../../../client/login-card/session/session.ts';
import { bindCharacterForm } from '../../../client/workbench/character/controls.ts';
import { readFields, writeFields } from '../../../client/workbench/character/fields.ts';
import {
  editBegunFrom,
  keepUnsavedForm,
  noteFormSettled,
  replaceForm,
} from '../../../client/workbench/character/unsaved.ts';
import { sanitizeLoginCardPayload } from '../../../game/login-card/payload.ts';
import { commitEdit, versionOf } from '../../../game/login-card/versions.ts';
import { state } from '../../../game/state/state.ts';
import { build, GUARD, handCard } from '../authoring/pool-card/workbench.ts';
import { showWholePage } from '../page/whole-page.ts';

// The page must stand before the form is bound to it. This happens once for all tests here, which
// therefore share one form and one `state`; each test loads its own card and writes its own fields
// first.
showWholePage();
bindCharacterForm();
keepUnsavedForm();

/**
 * Starts a session with the given owner and characters, then announces it, so that whatever
 * listens for a change of login sees the new card. Without characters the card is empty.
 */
function loadCard(ownerId: string, ...characters: object[]): void {
  beginCardSession(sanitizeLoginCardPayload({ ownerId, characters }, 0), null);
  dispatchAuthChanged();
}

/**
 * Only the name is replaced; the other fields keep what the form held. The edit id lives in
 * `state`, not in the fields, and has to be set along with them.
 */
function write(name: string, editId: string): void {
  writeFields({ ...readFields(), name });
  state.customDuelEditId = editId;
}

const AS_EDITED = { characterId: 'lan', updatedAt: '2026-05-01T08:00:00.000Z', card: { name: '岚' } };
/**
 * Same id and same `updatedAt`, only the name differs, so the time alone cannot tell these two
 * apart.
 */
const CHANGED_SINCE = { ...AS_EDITED, card: { name: '海边的岚' } };

// The last column is the edit id expected after the reload. It survives only where the same
// owner's card still holds `lan`; otherwise it is empty, while the typed name is kept in all four
// rows.
it.each([
  ['still stored as it was', 'a', [AS_EDITED], 'lan'],
  ['changed by another device', 'a', [CHANGED_SINCE], 'lan'],
  ['deleted by another device', 'a', [], ''],
  ['on another login card', 'b', [AS_EDITED], ''],
])('after a reload, an edit of a character that is %s', (_what, ownerId, stored, editId) => {
  loadCard('a', AS_EDITED);
  write('岚', 'lan');
  // Settling falls between the two writes: 岚 is the state the edit starts from, and 雨天的岚 is what
  // counts as unsaved.
  noteFormSettled();
  const begunFrom = editBegunFrom();
  write('雨天的岚', 'lan');
  // `pagehide` has to fire while the words are still on the form, because the next step empties
  // it. The second `keepUnsavedForm()` then plays the start of the new page, with the card already
  // loaded.
  window.dispatchEvent(new Event('pagehide'));

  write('', ''); // a new page
  loadCard(ownerId, ...stored);
  keepUnsavedForm();
  expect([readFields().name, state.customDuelEditId]).toEqual(['雨天的岚', editId]);
  // In the second row the card now holds 海边的岚, yet the edit must still name the version it began
  // from, not the one just loaded.
  if (editId) expect(editBegunFrom(), 'saving will ask about a version that has come since').toBe(begunFrom);
});

it('an edit goes on from what this page has saved meanwhile, also once the card was read again', () => {
  loadCard('a', AS_EDITED);
  write('岚', 'lan');
  noteFormSettled();
  const [card, saved] = [
    loadedCard(),
    sanitizeLoginCardPayload({ characters: [CHANGED_SINCE] }, 0).characters[0],
  ];
  // Committing on this page moves the edit's starting point along. Loading the same character
  // again then yields an equal version, unlike a change that came from elsewhere.
  if (card && saved) commitEdit(card, saved);
  loadCard('a', CHANGED_SINCE);
  expect(editBegunFrom()).toBe(versionOf(loadedCard(), 'lan'));
});

it('another login card ends the edit of a character of the former one, and leaves the words', () => {
  loadCard('a');
  // `lan` is marked as belonging to owner `a`, `nobodys` carries no owner. Hence the first loses
  // its edit id when card `b` arrives, and the second keeps its id through the change to `c`.
  state.customDuelCards = [{ ...build({}, 'lan'), __loginCardOwnerId: 'a' }, build({}, 'nobodys')];
  const editAfterChange = (editId: string, next: string) => {
    write('雨天的岚', editId);
    loadCard(next);
    return [readFields().name, state.customDuelEditId];
  };
  expect(editAfterChange('lan', 'b')).toEqual(['雨天的岚', '']);
  expect(editAfterChange('nobodys', 'c')).toEqual(['雨天的岚', 'nobodys']);
});

// `editId` decides first: with `lan` the question quotes the stored name 岚, even though the form
// says 海边的岚. Without it, `savedAs` counts only while the name still matches, so 庚 is taken for a
// new character.
it.each([
  ['a new character', '岚', '', '', '「岚」和 1 张手札还没有进角色池'],
  ['a character of the pool, also under a new name', '海边的岚', 'lan', '', '对「岚」的修改还没有保存'],
  ['a character that was just saved', '岚', '', 'lan', '对「岚」的修改还没有保存'],
  ['the next one, on the form of the last', '庚', '', 'lan', '「庚」和 1 张手札还没有进角色池'],
])('the question about unsaved words says what they are: %s', async (_what, name, editId, savedAs, told) => {
  loadCard('a', AS_EDITED);
  state.customDuelCards = [build({ name: '岚' }, 'lan')];
  write('', editId);
  noteFormSettled(savedAs);
  writeFields({ ...readFields(), name, customHandCards: [handCard(GUARD)] });
  // The dialog is looked up before the promise is awaited, since `replaceForm` waits for an answer
  // and would otherwise never settle. If no dialog opens, `ask` gives undefined and the
  // expectation fails.
  const ask = async () => {
    const replaced = replaceForm(() => {});
    const question = document.querySelector('dialog.question');
    question?.querySelector<HTMLElement>('[data-answer="stay"]')?.click();
    await replaced;
    return question?.textContent;
  };
  expect(await ask()).toContain(told);
  window.dispatchEvent(new Event('pagehide'));
  writeFields({ ...readFields(), name: '', customHandCards: [] }); // a new page
  // The edit id is cleared as well, so the same wording can only come from what was kept at
  // `pagehide`.
  state.customDuelEditId = '';
  keepUnsavedForm();
  expect(await ask(), 'after a reload').toContain(told);
});

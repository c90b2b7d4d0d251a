// @vitest-environment happy-dom
import { readFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import {
  listManagedLoginCards,
  readManagedLoginCard,
} from '../../../../client/login-card/files/phone-library.ts';
import {
  editLoginCardCharacterPanel,
  saveLoginCardCharacterEditor,
} from '../../../../client/login-card/manager/editor.ts';
import { saveQuietly } from '../../../../client/login-card/session/save.ts';
import { beginCardSession } from '../../../../client/login-card/session/session.ts';
import { setValue } from '../../../../client/page/writes.ts';
import { sanitizeLoginCardPayload } from '../../../../game/login-card/payload.ts';
import { extractLoginPayloadFromPng } from '../../../../game/login-card/png.ts';
import { standInPhone } from '../phone-stand-in.ts';

// The editor's fields are looked up in the document by id, so the panel's markup has to be there
// before a test opens it. The path is relative to the working directory, so the tests have to run
// from the folder that holds `site`.
document.body.innerHTML = readFileSync('site/panels/card-manager.html', 'utf8');

test("a saved edit is in the card's file, not only in the tab", async () => {
  // Installed before the session begins, so that saves from here on land in the phone's in-memory
  // library.
  standInPhone();
  const characters = [{ characterId: 'c1', name: '站务员' }];
  beginCardSession(sanitizeLoginCardPayload({ ownerId: 'o1', nickname: '末班车', characters }, 0), null);
  // The card is in the library before the edit. The list expected at the end has one element, and
  // `toMatchObject` compares array lengths, so the edit has to replace this file and not add a
  // second.
  await saveQuietly();

  editLoginCardCharacterPanel('c1');
  setValue(document.querySelector<HTMLInputElement>('#loginCardEditDisplayName'), '站长');
  await saveLoginCardCharacterEditor();

  const files = await Promise.all(
    (await listManagedLoginCards()).map(({ contentUri }) => readManagedLoginCard(contentUri)),
  );
  expect(files.map(({ bytes }) => extractLoginPayloadFromPng(bytes, 0))).toMatchObject([
    { characters: [{ displayName: '站长' }] },
  ]);
});

test('what was taken off stays off when a save that no server took is repeated', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  // 世界斩 is in both lists while the panel's trait field is the one emptied, so the save has to
  // clear `selectedMechanisms` along with `innateTraits`.
  const picked = { innateTraits: ['折纸', '世界斩'], selectedMechanisms: ['世界斩'] };
  const characters = [{ characterId: 'c1', name: '站务员', techniqueName: '折纸', ...picked }];
  const serverAccount = { cardId: 'o1', accessToken: 't1' };
  const payload = sanitizeLoginCardPayload({ ownerId: 'o1', serverAccount, characters }, 0);
  beginCardSession(payload, null);

  editLoginCardCharacterPanel('c1');
  setValue(document.querySelector<HTMLTextAreaElement>('#loginCardEditTraits'), '');
  setValue(document.querySelector<HTMLTextAreaElement>('#loginCardEditTechniqueText'), '无');
  // The second save runs without reopening the panel. It would show a removed trait or technique
  // coming back from data that the first, unsent save left behind.
  for (const _save of ['first', 'second']) {
    await saveLoginCardCharacterEditor();
    expect(payload.characters[0]?.card).toMatchObject({
      techniqueName: '无',
      innateTraits: [],
      selectedMechanisms: [],
    });
  }
});

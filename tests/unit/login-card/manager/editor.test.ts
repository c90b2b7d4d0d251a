// @vitest-environment happy-dom
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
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

test("a saved edit is in the card's file, not only in the tab", async () => {
  document.body.innerHTML = readFileSync('site/panels/card-manager.html', 'utf8');
  standInPhone();
  const characters = [{ characterId: 'c1', name: '站务员' }];
  beginCardSession(sanitizeLoginCardPayload({ ownerId: 'o1', nickname: '末班车', characters }, 0), null);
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

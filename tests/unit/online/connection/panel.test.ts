// @vitest-environment happy-dom
import { readFileSync } from 'node:fs';
import { beforeAll, expect, test, vi } from 'vitest';
import { activateBattlePage } from '../../../../client/duel/battle-page/battle-page.ts';
import {
  getCharacterCards,
  loadOnlineFallbackCharacterCards,
  requireSelectedCharacterId,
  syncCharacterSelects,
} from '../../../../client/online/connection/characters.ts';
import { pushDebugEvent } from '../../../../client/online/connection/debug-log.ts';
import { bindOnlineHelp } from '../../../../client/online/connection/help.ts';
import {
  clearOnlineCharacterImportCache,
  importOnlineCharactersOnce,
} from '../../../../client/online/connection/team-imports.ts';
import { els } from '../../../../client/page/elements.ts';
import { listen } from '../../../../client/platform/page-events.ts';
import { DEBUG_LOG_STORAGE_KEY } from '../../../../client/platform/storage-keys.ts';
import { state } from '../../../../game/state/state.ts';

const card = (characterId: string, name = characterId) => ({ characterId, name, displayName: name });
/**
 * A missing select reads as an empty list, so a failed lookup shows up as a wrong list and not as
 * a crash.
 */
const optionsOf = (select?: HTMLSelectElement) => [...(select?.options ?? [])].map(({ text }) => text);

// The help panel is read from the site's own markup, so the help test clicks the buttons that
// players get. The path is relative, so the tests must run from the project's root.
beforeAll(() => {
  document.body.innerHTML = `
    <select id="onlineCreateCharacterSelect"></select><select id="onlineJoinCharacterSelect"></select>
    <button id="onlineCreateRoomBtn"></button><button id="onlineHelpBtn"></button><pre id="onlineDebugLog"></pre>
    ${readFileSync('site/panels/online-help.html', 'utf8')}`;
});

// Of the three stored entries, null and the one whose time is an object are dropped; only the
// whole one is kept.
test('the log goes on after a reload, without what was damaged, and holds sixty entries', () => {
  const earlier = { time: '9:00', level: 'ok', operation: 'joinRoom', message: '之前' };
  sessionStorage.setItem(DEBUG_LOG_STORAGE_KEY, JSON.stringify([null, { ...earlier, time: {} }, earlier]));
  const lines = () => els.onlineDebugLog?.textContent?.split('\n');
  // The apiKey in the detail must not reach the log, while n does. The message holds markup to
  // show that it stays plain text.
  const push = () =>
    pushDebugEvent({ level: 'warn', operation: 'ui', message: '<b>', detail: { apiKey: 1, n: 2 } });
  push();
  expect(lines()).toEqual([expect.stringMatching(/\] warn ui <b> \{"n":2\}$/), '[9:00] ok joinRoom 之前 ']);
  // One entry from before the reload, one push and 59 more make 61. The oldest falls out, which is
  // the earlier one.
  for (let more = 0; more < 59; more += 1) push();
  expect(lines()).toHaveLength(60);
  expect(lines()?.join()).not.toContain('之前');
});

test('the selects wait for the roster, and a load that has failed is tried again', async () => {
  // The third card has a name but no id, so it must not become an option. The second has only id
  // instead of characterId and is still accepted.
  const cards = [{ ...card('a', '<甲>'), officialGrade: '特级' }, { id: 'b', name: '乙' }, { name: '无名' }];
  // Each fetch takes the next answer: first a failure, then the cards.
  const answers = [new Response('', { status: 503 }), Response.json({ cards })];
  vi.stubGlobal('fetch', async () => answers.shift());
  await loadOnlineFallbackCharacterCards();
  expect(optionsOf(els.onlineJoinCharacterSelect)).toEqual(['暂无可用角色']);

  // Not awaited yet, so the next lines can see the selects while the load is under way.
  const loading = loadOnlineFallbackCharacterCards();
  syncCharacterSelects();
  expect(optionsOf(els.onlineJoinCharacterSelect)).toEqual(['角色数据加载中...']);
  expect(els.onlineCreateRoomBtn?.disabled).toBe(true);
  await loading;
  expect(optionsOf(els.onlineJoinCharacterSelect)).toEqual(['<甲> · 特级 · 官方', '乙 · 官方']);
  expect(els.onlineCreateRoomBtn?.disabled).toBe(false);
  // The two selects start on different characters, the first for creating and the second for
  // joining.
  expect([els.onlineCreateCharacterSelect?.value, els.onlineJoinCharacterSelect?.value]).toEqual(['a', 'b']);
});

// Builds on the roster loaded by the test before. The player's card b replaces the official b, and
// the login card's c comes before both remaining ones.
test("the player's own characters come first and leave his choice alone; a competitor gets only his own", () => {
  state.customDuelCards = [
    { ...card('b', '我的乙'), customDuel: true },
    { ...card('c'), __loginCardCharacter: true },
  ];
  const chosen = () => requireSelectedCharacterId(els.onlineCreateCharacterSelect, '创建房间', 0);
  expect(getCharacterCards().map(({ name }) => name)).toEqual(['c', '我的乙', '<甲>']);
  // a was selected earlier and is still on offer, so the longer list does not move the choice.
  expect(chosen()).toBe('a');

  const roster = [card('c')];
  const yes = () => true;
  vi.stubGlobal('VeskLoginCard', {
    isCompetitionCard: yes,
    usesLegacyCompetitionRoster: yes,
    // Hands out the same array each time, so taking the card out below empties the competitor's
    // roster too.
    getCharacterCards: () => roster,
  });
  // a is not on the competitor's roster, so the choice moves to c although a was selected.
  expect(chosen()).toBe('c');
  expect(optionsOf(els.onlineCreateCharacterSelect)[1]).toBe('我的乙 · 自定义（非比赛卡角色）');
  roster.pop();
  // With no character allowed, asking for one throws instead of falling back to a card outside the
  // roster.
  expect(chosen).toThrow('创建房间角色数据仍在加载');
});

// The pool is emptied before each import, so the 0 of the second one comes from the memory of this
// room's import and not from finding the card in the pool. The undefined team member is passed
// over.
test("a room's teams go into the pool once", () => {
  const bringIn = () => {
    state.customDuelCards = [];
    return importOnlineCharactersOnce([card('team'), undefined], { roomId: 'ABC234' }).imported;
  };
  expect([bringIn(), bringIn()]).toEqual([1, 0]);
  // The id is given in lower case and still finds the entry stored for ABC234.
  clearOnlineCharacterImportCache('abc234');
  expect(bringIn()).toBe(1);
});

test('the help comes by itself once, unless the tutorial takes over, and whenever it is asked for', () => {
  const isOpen = () => els.onlineHelpDialog?.hidden === false;
  // Preventing the request's default is how the tutorial takes over. The call returns the function
  // that removes the listener again.
  const endTutorial = listen('vesk-tutorial-request', (_request, event) => event.preventDefault());
  bindOnlineHelp();
  activateBattlePage('online');
  // An opening that the tutorial took over does not count as the help's one showing, so it still
  // comes up on the next visit.
  expect(isOpen()).toBe(false);
  endTutorial();
  activateBattlePage('online');
  expect(isOpen()).toBe(true);
  els.onlineHelpConfirmBtn?.click();
  activateBattlePage('online');
  expect(isOpen()).toBe(false);
  // The button opens the help even though its one showing by itself has been used.
  els.onlineHelpBtn?.click();
  expect(isOpen()).toBe(true);
});

// @vitest-environment happy-dom
import { readFileSync } from 'node:fs';
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { activateBattlePage } from '../../../client/duel/battle-page/battle-page.ts';
import { clearCurrentDuelBattle } from '../../../client/duel/runtime/start.ts';
import { roomNeighbours } from '../../../client/online/battle/index.ts';
import { clearRemembered, remember } from '../../../client/online/connection/remembered.ts';
import { clearBackendSettings, saveBackendSettings } from '../../../client/online/connection/settings.ts';
import { listLocalRooms } from '../../../client/online/local-rooms.ts';
import { connectOnlinePage, onlinePage } from '../../../client/online/page-port.ts';
import { bindBackendControls } from '../../../client/online/room-view/backend-controls.ts';
import { bindRoomControls } from '../../../client/online/room-view/controls.ts';
import { render, renderPolledRoom } from '../../../client/online/room-view/render.ts';
import { listSpectatorSeats } from '../../../client/online/room-view/seat-board.ts';
import { dismissRefusal, showRefusal, showStatus } from '../../../client/online/room-view/status.ts';
import { uiState } from '../../../client/online/state.ts';
import { pickOption } from '../../../client/page/writes.ts';
import { readDuelCharacterCard } from '../../../game/duel/fighters/character-card.ts';
import { normalizeActions } from '../../../game/online/locked-action.ts';
import { seatCharacterOf } from '../../../game/online/room/characters.ts';
import { resetRoomToPreparingForNewGame } from '../../../game/online/room/phases.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { state } from '../../../game/state/state.ts';
import { fighterIds, loadShippedDuel } from '../duel/shipped.ts';
import { openPage } from '../duel-page/runtime/page.ts';
import { fullRoom, GUEST, lockedRoom, OWNER } from './rooms.ts';

const textOf = (id: string) => document.getElementById(id)?.textContent;
/**
 * Looks at direct child buttons and at their own disabled and hidden attributes; a hidden parent
 * is not noticed.
 */
const enabledOf = (selector: string) =>
  [...document.querySelectorAll(`${selector} > button:not([disabled], [hidden])`)].map(
    ({ textContent }) => textContent,
  );

/**
 * The player id has to be remembered before the drawing, because render finds the viewer's own
 * seat through it. With an id that sits nowhere the same room is drawn as one not joined.
 */
function sitIn(room: OnlineRoom, { playerId }: { playerId: string }): void {
  remember(room.roomId, playerId, '');
  render(room);
}

// Runs once: the tests share this document and the module state behind it. The port keeps its
// other entries and gets the real render and showStatus, so code that goes through the port writes
// into this markup.
beforeAll(() => {
  loadShippedDuel();
  document.body.innerHTML = readFileSync('site/panels/online.html', 'utf8');
  connectOnlinePage({ ...onlinePage(), render, showStatus });
});
// Forgets the remembered seats but not the room last drawn, which is why several tests draw null
// to start or finish without a room.
beforeEach(clearRemembered);

test.each([
  [OWNER, ['回到准备阶段', '踢出右方玩家', '离开房间'], 'onlineCreateCharacterSelect'],
  [GUEST, ['离开房间'], 'onlineJoinCharacterSelect'],
])('each seat gets its own buttons and its own character select: %o', (player, buttons, select) => {
  sitIn(fullRoom(), player);
  expect(enabledOf('.online-keeping')).toEqual(buttons);
  expect([...document.querySelectorAll('#onlineSeatChoices select')].map(({ id }) => id)).toEqual([select]);
  // Once there is no room, the select has to be found again among the ways into one; while seated
  // it was in #onlineSeatChoices.
  render(null);
  expect(document.querySelector(`.online-ways #${select}`)).not.toBeNull();
});

test('the select beside the seat begins with the seated character, and is then the player’s', () => {
  const room = fullRoom();
  // Two different ids are needed: the first shows that the seat sets the select, the second that a
  // later drawing of the same room, still holding the first, does not undo the player's pick.
  const [, , seated = '', other = ''] = fighterIds();
  room.players.right.characterId = seated;
  render(null);
  sitIn(room, GUEST);
  const select = document.querySelector<HTMLSelectElement>('#onlineSeatChoices select');
  expect(select?.value).toBe(seated);
  pickOption(select ?? undefined, other);
  render(room);
  expect(select?.value).toBe(other);
});

test('a character that only the room still knows after a reload stays the player’s, also for a rematch', () => {
  const room = fullRoom();
  const own = readDuelCharacterCard({ characterId: 'custom_1', displayName: '雨巷伞匠', customDuel: true });
  // Puts the character into the seat alone, as after a reload: the option for custom_1 can then
  // come just from what the room carries. It has to outlast the reset for a rematch, and go once
  // no room is drawn.
  Object.assign(room.players.right, seatCharacterOf(own));
  render(null);
  sitIn(room, GUEST);
  const select = document.querySelector<HTMLSelectElement>('#onlineSeatChoices select');
  expect(select?.value).toBe('custom_1');
  render(resetRoomToPreparingForNewGame(room));
  expect(select?.value).toBe('custom_1');
  render(null);
  expect(select?.textContent).not.toContain('雨巷伞匠');
});

test.each([
  ['turn_selecting', '对方已离线', ''],
  ['reviewing', '可以再来一把', ''],
  ['reviewing', '只进行一局，请重新匹配', 'points'],
] as const)(
  'whoever has locked his turn, and whose opponent has gone, reads in the phase %s: %s',
  (phase, hint, competitionType) => {
    // The left side has locked and the right is disconnected in all three rows, so phase and
    // competition type alone choose the hint. In reviewing, the offer of another game is expected
    // although the opponent is offline, and with points the notice that there is just one game.
    const room = { ...lockedRoom(), phase, competitionType };
    room.turnState.locks.left = true;
    room.players.right.connected = false;
    sitIn(room, OWNER);
    expect(textOf('onlineNextStepHint')).toContain(hint);
    render(null);
  },
);

// The two wordings of the status line tell which path a poll took. The first poll of revision 5
// draws the room and names the mode; the second finds the same revision and writes the shorter
// line. Revision 4 must not bring its phase onto the page, and revision 6 with the phase ended
// empties uiState.
test('a poll is drawn once, an older one never, and an ended room is let go of', () => {
  const room = { ...fullRoom(), revision: 5 };
  sitIn(room, OWNER);
  renderPolledRoom(room, 'left');
  expect(textOf('onlineSyncStatus')).toBe(`准备阶段 · 1V1 · ${room.roomId}`);
  renderPolledRoom(room, 'left');
  expect(textOf('onlineSyncStatus')).toBe(`准备阶段 · ${room.roomId}`);
  renderPolledRoom({ ...room, revision: 4, phase: 'reviewing' }, 'left');
  expect(textOf('onlinePhaseLabel')).toBe('准备阶段');
  renderPolledRoom({ ...room, revision: 6, phase: 'ended' }, 'left');
  expect(textOf('onlineSyncStatus')).toBe('房间已关闭，已自动退出并清理对战状态。');
  expect(uiState).toMatchObject({ roomId: '', currentRoom: null });
});

test('a cleared battle comes back while it runs; a decided one stays away, though the room goes on changing', () => {
  openPage(roomNeighbours);
  vi.stubGlobal('VeskLoginCard', { isRuntimeReady: () => true });
  // Registered before the first expectation, so the clock and the globals are restored even when
  // the test fails.
  onTestFinished(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });
  activateBattlePage('online');
  const room = { ...lockedRoom(), revision: 5 };
  sitIn(room, OWNER);
  // Polls the changed room, clears the battle, polls the same revision again and tells whether the
  // battle was rebuilt. Object.assign changes the shared room, so a phase given here also holds
  // for the later steps.
  const isBackAfter = (change: Partial<OnlineRoom>): boolean => {
    renderPolledRoom(Object.assign(room, change), 'left');
    clearCurrentDuelBattle();
    renderPolledRoom(room, 'left');
    return state.duelBattle !== null;
  };
  expect(isBackAfter({})).toBe(true);
  clearCurrentDuelBattle();
  // Polls a copy, so the room itself stays at revision 5. The battle was cleared while it still
  // ran, and the first news of its end has to bring it back once, to be looked at.
  renderPolledRoom({ ...room, revision: 6, phase: 'reviewing' }, 'left');
  expect(state.duelBattle, 'cleared before its end was known').not.toBeNull();
  expect(isBackAfter({ revision: 7, phase: 'reviewing' })).toBe(false);
  // The room is still in reviewing from the step before. A higher revision is drawn anew, yet must
  // not rebuild a battle that was cleared after its end was known.
  renderPolledRoom({ ...room, revision: 8 }, 'left');
  expect(state.duelBattle).toBeNull();
});

test('the reason of a refusal stands through drawings and polls, until the player tries again or the room moves on', () => {
  const reason = '房间已满，可以点“观战”进来看。';
  showRefusal(new Error('room full'));
  render(null);
  expect(textOf('onlineSyncStatus')).toBe(reason);
  const room = { ...fullRoom(), revision: 5 };
  // Entering a room is what replaces the first refusal; drawing no room had left it standing.
  sitIn(room, OWNER);
  expect(textOf('onlineSyncStatus')).toContain('准备阶段');

  showRefusal(new Error('不行'));
  // Revision 5 is already drawn and 6 is new, so the refusal is tested against both a repeated
  // poll and a fresh drawing.
  for (const revision of [5, 6]) renderPolledRoom({ ...room, revision }, 'left');
  expect(textOf('onlineSyncStatus')).toBe('不行');
  dismissRefusal();
  // Revision 6 was polled before, so even a repeated poll has to write the status line again once
  // the refusal is dismissed.
  renderPolledRoom({ ...room, revision: 6 }, 'left');
  expect(textOf('onlineSyncStatus')).toContain('准备阶段');
});

test('a half-typed address outlives the news of a room, until it is saved or the setting is cleared', () => {
  bindBackendControls();
  render(null);
  const field = document.querySelector<HTMLInputElement>('#onlineEndpointInput');
  const setting = field?.value;
  // Either button ends the draft: the field goes back to the setting it showed at first, whereas
  // the drawing of a room before the click leaves the typed text alone.
  for (const button of ['onlineSaveBackendBtn', 'onlineClearBackendBtn']) {
    if (field) field.value = 'rooms.exam';
    sitIn(fullRoom(), OWNER);
    expect(field?.value).toBe('rooms.exam');
    document.getElementById(button)?.click();
    expect(field?.value).toBe(setting);
  }
});

test('a double tap makes one room, and is not refused the fighter that it has locked', async () => {
  saveBackendSettings({ backendMode: 'local_mock_backend' });
  onTestFinished(() => void clearBackendSettings());
  bindRoomControls();
  // Both clicks happen in one go, without an await between them, so the second arrives before the
  // work started by the first can have finished.
  const tapTwice = (id: string) => {
    for (let tap = 0; tap < 2; tap += 1) document.getElementById(id)?.click();
  };
  // Counted relative to what is there, since the list may already hold rooms.
  const before = listLocalRooms().length;
  tapTwice('onlineCreateRoomBtn');
  await vi.waitFor(() => expect(uiState.currentRoom?.phase).toBe('preparing'));
  expect(listLocalRooms()).toHaveLength(before + 1);
  tapTwice('onlineLockCharacterBtn');
  await vi.waitFor(() => expect(textOf('onlinePlayerGrid')).toContain('已锁定'));
  // A second lock that was sent and refused would have put its reason here in place of the phase.
  expect(textOf('onlineSyncStatus')).toContain('准备阶段');
});

test('what a stranger writes is shown as text', () => {
  const markup = '<img src=x>';
  const room = lockedRoom({ mode: 'competition' });
  room.players.left.preBattleDeclaration = markup;
  room.reviewState.postBattleComments.right = { side: 'right', playerId: 'p', text: markup, at: 1 };
  // The viewer sits on the right, so the declaration comes from his opponent. The exact text shows
  // that the markup survives as characters, and the search for an img that it was not parsed.
  sitIn(room, room.players.right);
  expect(textOf('onlineLeftPlayerLabel')).toContain(`（比赛选手）｜宣言：${markup}`);
  expect(textOf('onlineCompetitionTurnArchive')).toBe(`右方感言：${markup}`);
  expect(document.querySelector('#onlineAlphaPanel img')).toBeNull();
});

test('whoever has lost his seat without a kick goes quietly', () => {
  // Replaced before the drawing, so that a call would be counted.
  const alert = vi.fn();
  vi.stubGlobal('alert', alert);
  sitIn(fullRoom(), { playerId: 'p_gone' });
  expect(textOf('onlineSyncStatus')).toBe('未加入房间。');
  expect(alert).not.toHaveBeenCalled();
});

test('the seat board shows no card of a turn that one side has still to lock', () => {
  const room = fullRoom({ mode: '2v2' });
  room.turnState.actions.left = normalizeActions([{ actionId: 'cut' }]);
  room.turnState.locks.left = true;
  // The left side has locked a card, but the right has not: no seat may list it yet. With the
  // second lock the first seat shows it, under the note for a team that plays as one.
  expect(listSpectatorSeats(room).flatMap(({ actions }) => actions)).toEqual([]);
  room.turnState.locks.right = true;
  expect(listSpectatorSeats(room)[0]).toMatchObject({ note: '队伍合并出牌', actions: [{ actionId: 'cut' }] });
});

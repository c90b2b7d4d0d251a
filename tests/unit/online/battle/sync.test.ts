// @vitest-environment happy-dom
import '../../../../client/gauntlet/index.ts';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { setDuelBattleMode } from '../../../../client/duel/battle-page/battle-page.ts';
import type { OnlinePort } from '../../../../client/duel/runtime/online-port.ts';
import { runDuelAutoBattle } from '../../../../client/duel/runtime/press.ts';
import { discardOnServer } from '../../../../client/duel/view/controls/online.ts';
import { renderDuelBattleResult } from '../../../../client/duel/view/panels/result.ts';
import { startOnlineKarveltGauntletBattle } from '../../../../client/gauntlet/start.ts';
import {
  clearOnlineDuelBattle,
  getSelectedOnlineActionSnapshots,
  roomNeighbours,
  syncOnlineRoomState,
} from '../../../../client/online/battle/index.ts';
import { enrichError } from '../../../../client/online/errors.ts';
import { uiState } from '../../../../client/online/state.ts';
import { show } from '../../../../client/page/markup.ts';
import { copyJson } from '../../../../game/base/json.ts';
import { maybeResolveDuelBattle } from '../../../../game/duel/battle/end-check.ts';
import { chooseDuelTactic, selectDuelCard } from '../../../../game/duel/battle/moves.ts';
import { readDuelCharacterCard } from '../../../../game/duel/fighters/character-card.ts';
import type { DuelSide } from '../../../../game/duel/types.ts';
import { seatCharacterOf } from '../../../../game/online/room/characters.ts';
import { forfeit } from '../../../../game/online/rules/competition.ts';
import { reportTurnState } from '../../../../game/online/rules/reports.ts';
import type { OnlineSide } from '../../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../../game/online/types.ts';
import { publish } from '../../../../game/registry/namespaces.ts';
import { state } from '../../../../game/state/state.ts';
import { fighter, fighterIds } from '../../duel/shipped.ts';
import { openPage, start, wait } from '../../duel-page/runtime/page.ts';
import { lockedRoom, NOW, OWNER } from '../rooms.ts';
import { copyFor, sendReport } from './table.ts';

beforeEach(() => {
  openPage(roomNeighbours);
  // A finished gauntlet goes to its leaderboard.
  vi.stubGlobal('fetch', async () => Response.json({ ok: true }));
});
afterEach(() => vi.useRealTimers());

/**
 * The id is the same whatever the name, so a guest's card and the player's own card meet in the
 * pool under one id.
 */
const ownCard = (displayName: string) =>
  readDuelCharacterCard({ characterId: 'custom_1', displayName, customDuel: true });

/**
 * Starts an online battle in which the left seat has a player-made character, sent as a snapshot,
 * and the right seat a shipped one, named by id only. The side given is the seat from which this
 * page plays.
 */
function enter(room: OnlineRoom, playerSide: DuelSide) {
  setDuelBattleMode('online', { playerSide });
  const players = {
    left: seatCharacterOf(ownCard('来客')),
    right: { characterId: fighterIds()[0] ?? '', characterSnapshot: null },
  };
  return start({ mode: 'online', snapshot: { roomId: room.roomId, battleSeed: 'seed', players } });
}

function connect(currentRoom: OnlineRoom, port: Partial<OnlinePort>): void {
  // Calls that a test does not expect are rejected, so they cannot pass unnoticed as a success.
  // The port is spread last and replaces just the calls a test is about.
  const unasked = () => Promise.reject(new Error('nobody should ask this'));
  publish('VeskOnline', {
    getUiState: () => ({ ...uiState, playerId: OWNER.playerId, currentRoom }),
    // A copy, as an answer from the network would be: the page cannot change the test's room
    // through it.
    getRoomState: async () => copyJson(currentRoom),
    lockSelectedTurnFromBattle: unasked,
    discardHandCards: unasked,
    reportTurnState: unasked,
    reportCompetitionBattleResult: unasked,
    stopPolling() {},
    ...port,
  });
  // The port is published globally, so it has to go when the test ends, or the next test would
  // find it.
  onTestFinished(() => void Reflect.deleteProperty(globalThis, 'VeskOnline'));
}

test('another player’s character is lent to the pool until his room’s battle is cleared', () => {
  const room = lockedRoom();
  const battle = enter(room, 'right');
  expect([battle.left.name, battle.right.id]).toEqual(['来客', fighterIds()[0]]);
  expect(state.customDuelCards).toMatchObject([{ displayName: '来客', __onlineRoomId: room.roomId }]);
  // The id of another room clears nothing, so a late call for a room already left cannot end the
  // present battle.
  expect(clearOnlineDuelBattle('OTHER1')).toBe(false);
  expect(clearOnlineDuelBattle(room.roomId)).toBe(true);
  expect(state).toMatchObject({ duelBattle: null, customDuelCards: [], duelModeState: { mode: 'none' } });

  // The player's own card has the same id as the guest's. Clearing, here without a room id, must
  // take away what was lent and leave this one.
  state.customDuelCards = [ownCard('我的')];
  enter(room, 'left');
  clearOnlineDuelBattle();
  expect(state.customDuelCards).toEqual([ownCard('我的')]);
});

test('the right seat locks its own picks under its own tactic, and none while it must discard', () => {
  const room = lockedRoom();
  connect(room, {});
  const battle = enter(room, 'right');
  chooseDuelTactic(battle, 'delay');
  const card = battle.actionChoices.find(({ available }) => available);
  selectDuelCard(battle, { actionId: card?.id ?? '' });
  // The list must hold exactly one pick, and the tactic must stand both on the pick and on its
  // action.
  expect(getSelectedOnlineActionSnapshots()).toMatchObject([
    {
      actionId: card?.id,
      selectedRound: 1,
      tacticId: 'delay',
      action: { tacticId: 'delay', skinCategory: expect.any(String) },
    },
  ]);
  // Two cards too many block the lock although a card is still selected: the picks come back
  // empty, and the message names the number 2.
  battle.handState.right.pendingDiscardCount = 2;
  expect(getSelectedOnlineActionSnapshots()).toEqual([]);
  expect(battle.actionUiMessage).toBe('请先弃置 2 张溢出手牌，再锁定本回合行动。');
  expect(discardOnServer(battle, 'any')).toBe(false);
});

test('the page is locked while its room says so, and by no other room', () => {
  const room = lockedRoom();
  const battle = enter(room, 'right');
  // The lock is a mark on the room as this page knows it; the room without that mark unlocks the
  // page again.
  const locked = { ...room, localPendingLock: true };
  // The same lock under another room id must leave this battle alone.
  syncOnlineRoomState({ ...locked, roomId: 'OTHER1' }, 'right');
  expect(state.duelModeState.localLocked).toBe(false);
  syncOnlineRoomState(locked, 'right');
  expect([state.duelModeState.localLocked, battle.actionUiMessage]).toEqual([
    true,
    '行动已锁定，等待对方锁定或服务器结算。',
  ]);
  syncOnlineRoomState(room, 'right');
  // The text of a sending in progress must not stay behind: the next sync of an open room replaces
  // it, even though the room is the same.
  battle.actionUiMessage = '正在发送联机行动...';
  syncOnlineRoomState(room, 'right');
  expect([state.duelModeState.localLocked, battle.actionUiMessage]).toEqual([
    false,
    '服务器已同步，请选择或锁定本回合手札。',
  ]);
});

test('a competition’s winner is asked once, and a failed report is made again when the room changes', async () => {
  const room: OnlineRoom = { ...lockedRoom(), competitionRoom: true, phase: 'reviewing' };
  room.reviewState.winnerSide = 'left';
  const prompt = vi.fn(() => '承让');
  vi.stubGlobal('prompt', prompt);
  // The first report fails and later ones succeed, so a repeat can be told from the first attempt.
  const report = vi.fn().mockRejectedValueOnce(new Error('断线')).mockResolvedValue(room);
  connect(room, { reportCompetitionBattleResult: report });
  const battle = enter(room, 'left');
  // The first two syncs bring the same summary, the last two a changed one. Four syncs must lead
  // to two reports: the failed one and its repeat.
  for (const aiBattleSummary of ['', '', '一', '二']) {
    syncOnlineRoomState({ ...room, reviewState: { ...room.reviewState, aiBattleSummary } }, 'left');
    // Lets the report settle before the next sync, which has to know whether it failed.
    await wait(1);
  }
  expect(battle.aiNarrativeError).toBe('比赛结果同步失败：断线');
  // The repeat carries an empty comment, because the winner is not prompted a second time.
  expect(report.mock.calls.map(([, sent]) => sent.postBattleComment)).toEqual(['承让', '']);
  expect(prompt).toHaveBeenCalledOnce();
});

test.each(['request', 'answer'])(
  'a boss room hears of two quick turns in their order also when one %s is lost, and of an end that comes at the press',
  async (lost) => {
    const room = lockedRoom({ mode: 'karvelt' });
    // Only the first report meets the broken line.
    let isLineDown = true;
    // The page starts from a copy of the room and learns of later changes through answers, while
    // the reports are applied to the original.
    connect(copyJson(room), {
      getRoomState: async () => copyJson(room),
      async reportTurnState(_roomId, report) {
        // A report takes 1000 ms and the presses are 220 ms apart, so the second turn is played
        // while the first is still on its way.
        await new Promise((resolve) => setTimeout(resolve, 1000));
        const isLost = isLineDown;
        isLineDown = false;
        // A lost request fails before the room has heard of the turn, so repeating it is enough.
        if (isLost && lost === 'request') throw enrichError('断线', { requestId: 'r' });
        try {
          reportTurnState(room, OWNER, copyJson(report), NOW);
        } catch (refusal) {
          throw enrichError(refusal, { requestId: 'r', status: 409 });
        }
        // A lost answer fails after the room has taken the turn. The page cannot tell the two
        // apart and repeats, and the room refuses the repeat as outdated.
        if (isLost) throw enrichError('断线', { requestId: 'r' });
        return copyJson(room);
      },
    });
    const snapshot = { roomId: room.roomId, battleSeed: 'seed' };
    startOnlineKarveltGauntletBattle(fighterIds().slice(0, 5).map(fighter), {
      snapshot,
      playerSide: 'karvelt1',
    });
    for (let press = 0; press < 2; press += 1) {
      runDuelAutoBattle();
      await wait(220);
    }
    // Plants an end for the next press to find, so the last report has to carry both a turn and a
    // winner.
    Object.assign(state.duelBattle ?? {}, { specialEndCondition: { ended: true, winnerSide: 'right' } });
    runDuelAutoBattle();
    // At a second for each report, this leaves time for the lost one, its repeat and those queued
    // behind.
    await wait(6000);
    expect(state.duelBattle?.onlineTurnStateReportError).toMatch(lost === 'request' ? '断线' : '已过期');
    expect(room).toMatchObject({ round: 3, phase: 'reviewing', reviewState: { winnerSide: 'right' } });
  },
);

test.each([
  ['karvelt2', true],
  ['spectator', false],
] as const)('after the owner’s win, is %s asked to submit the run? %s', (seat, isAsked) => {
  const room = lockedRoom({ mode: 'karvelt' });
  // Joining replaces the page's current battle, so the owner's battle is kept in a variable while
  // another seat joins later.
  const join = (playerSide: OnlineSide) => {
    startOnlineKarveltGauntletBattle(fighterIds().slice(0, 5).map(fighter), {
      snapshot: { roomId: room.roomId, battleSeed: 'seed' },
      spectator: playerSide === 'spectator',
      playerSide,
    });
    if (!state.duelBattle) throw new Error('no battle was started');
    return state.duelBattle;
  };
  const dialog = () => document.getElementById('karveltLeaderboardSubmitDialog');
  const owner = join('karvelt1');
  // The first pass ends the boss's first life, the second pass the battle.
  for (let life = 1; life <= 2; life += 1) {
    owner.resourceState.p2.hp = 0;
    maybeResolveDuelBattle(owner);
  }
  sendReport(owner, room, 1);
  // The owner's own win may have opened the dialog; without removing it, the check below could
  // find his instead of the one for the seat under test.
  dialog()?.remove();

  const battle = join(seat);
  syncOnlineRoomState(copyFor(room, seat), seat);
  // Member and spectator both see the left side win, but only the member took part in the run and
  // is asked.
  expect([battle.winnerSide, dialog() !== null]).toEqual(['left', isAsked]);
});

test('a battle that was given up says so, and not that somebody fell', () => {
  const room: OnlineRoom = { ...lockedRoom(), competitionRoom: true, competitionType: 'points' };
  const battle = enter(room, 'right');
  // Ends the match by rule, with no fighter at 0 hp, so the text has to come from the room's
  // verdict.
  forfeit(room, 'left', NOW);
  syncOnlineRoomState(room, 'right');
  const sign = document.createElement('div');
  show(sign, renderDuelBattleResult(battle));
  // The pattern is tied to the end of the last paragraph, so no sentence about a fall may follow
  // the reason.
  expect(sign.querySelector('p:last-child')?.textContent).toMatch(/回合：左方主动退出，判定对方获胜。$/);
});

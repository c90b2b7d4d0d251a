// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  clearBattleMode,
  getBattlePageState,
  setDuelBattleMode,
} from '../../../../client/duel/battle-page/battle-page.ts';
import {
  applyDuelSideDebugOverride,
  clearDuelDebugOverrides,
} from '../../../../client/duel/runtime/debug-overrides.ts';
import { generateDuelBattleNarrative } from '../../../../client/duel/runtime/narrative.ts';
import { getOnlineAuthoritativeResolverSide } from '../../../../client/duel/runtime/online-room.ts';
import { followLoginCardCharacters } from '../../../../client/duel/runtime/pool.ts';
import { clearCurrentDuelBattle, startDuelBattle } from '../../../../client/duel/runtime/start.ts';
import { connectDuelView } from '../../../../client/duel/runtime/view-port.ts';
import { announce, listen } from '../../../../client/platform/page-events.ts';
import { getDuelResourceSideLabel } from '../../../../game/duel/resources/log.ts';
import { lookUp } from '../../../../game/registry/namespaces.ts';
import { state } from '../../../../game/state/state.ts';
import { openPage, render, start } from './page.ts';

// Only two of the debug fields exist, one for each side. The override code therefore also meets
// fields that are not on the page.
document.body.innerHTML = '<input id="duelDebugLeftScore"><input id="duelDebugRightUnit">';
const input = (id: string) => document.getElementById(id) as HTMLInputElement;
const room = { roomId: 'R7', battleSeed: 'shared' };

beforeEach(() => {
  // An online mode makes a plain start refuse, as the room test below shows, so no mode may pass
  // from one test to the next.
  clearBattleMode();
  openPage();
});
afterEach(() => vi.useRealTimers());

test('a solo start deals a hand, opens the solo page and tells it of the battle', () => {
  // The compute mode is trimmed and put in lower case, so ' Cloud ' becomes 'cloud'. The
  // difficulty 'highest' ends up with the label of the normal one.
  const battle = start({ cpuDifficulty: 'highest', cpuComputeMode: ' Cloud ' });
  expect(battle).toMatchObject({ mode: 'solo', cpuDifficultyLabel: '普通：稳定', cpuComputeMode: 'cloud' });
  expect(battle.actionChoices).not.toEqual([]);
  const mode = { mode: 'solo', activePage: 'solo', activeBattleId: battle.battleId, playerSide: null };
  expect(state.duelModeState).toMatchObject(mode);
  expect(getBattlePageState()).toMatchObject(mode);
  // The fake clock has not moved between the two starts, so a seed made from the time alone would
  // be the same twice.
  expect(start().seed).not.toBe(battle.seed);
});

test('with an empty pool nothing happens', () => {
  connectDuelView({ getPickedFighters: () => null });
  startDuelBattle();
  // A token still at 0 shows that the start gave up before it took one. A press in flight would
  // not be interrupted by it.
  expect(state).toMatchObject({ duelBattle: null, duelSpinToken: 0 });
  expect(render).not.toHaveBeenCalled();
});

test('in a room the right seat sees itself as 我方, and only the lobby may start a solo duel', () => {
  const alert = vi.fn();
  vi.stubGlobal('alert', alert);
  // The seat is set before the start, which takes onlinePlayerSide from it. The battle's seed
  // comes from the room's snapshot and is not drawn anew, and the wish for a hard opponent gives
  // way to normal.
  setDuelBattleMode('online', { activeRoomId: 'R7', playerSide: 'right' });
  const online = start({ mode: 'online', snapshot: room, cpuDifficulty: 'hard' });
  expect(online).toMatchObject({ seed: 'shared', onlinePlayerSide: 'right', cpuDifficulty: 'normal' });
  // The labels follow the seat: from the right one, left is 对方 and right is 我方. The neutral side
  // keeps its name.
  expect((['left', 'right', 'neutral'] as const).map(getDuelResourceSideLabel)).toEqual([
    '对方',
    '我方',
    '战场',
  ]);

  // The start is refused with an alert, and the helper returns the battle still in the state,
  // which is the online one. Page and seat stay as they were.
  expect(start()).toBe(online);
  expect(alert).toHaveBeenCalledExactlyOnceWith('当前为联机对战，请在联机战斗界面操作。');
  expect(getBattlePageState()).toMatchObject({ activePage: 'online', playerSide: 'right' });

  // With allowOnline the solo start goes through and leaves the room as well: the room id is
  // emptied and the labels turn back, so left is 我方 again.
  expect(start({ allowOnline: true }).mode).toBe('solo');
  expect(state.duelModeState).toMatchObject({ mode: 'solo', activeRoomId: '' });
  expect(getDuelResourceSideLabel('left')).toBe('我方');
});

test("a clear that names an activity leaves another's battle alone", () => {
  const { battleId } = start({ activityContext: { type: 'oc-challenge' } });
  render.mockClear();
  // The battle belongs to 'oc-challenge'. A clear for 'velin' returns false and leaves it, the
  // matching one returns true, and the third finds nothing left to clear.
  expect(clearCurrentDuelBattle({ activityType: 'velin' })).toBe(false);
  expect(clearCurrentDuelBattle({ activityType: 'oc-challenge', render: false })).toBe(true);
  expect(clearCurrentDuelBattle()).toBe(false);
  expect(render).not.toHaveBeenCalled();
  // Clearing the battle does not wipe the mode state, which still names the last battle's id.
  expect(state.duelModeState.activeBattleId).toBe(battleId);
});

test('an unknown mode is none, and only a patch that names a page moves the page', () => {
  setDuelBattleMode('solo', { activePage: 'karvelt' });
  // 'oc-challenge' is an activity type and not a battle mode, so it falls back to 'none'. The
  // patch names no page, so the page set one line earlier stays.
  expect(setDuelBattleMode('oc-challenge').mode).toBe('none');
  expect(getBattlePageState()).toMatchObject({ mode: 'none', activePage: 'karvelt' });
});

test('typed-in strength counts in debug mode only, each side its own', () => {
  const { left } = start();
  // Both values lie outside the range that counts: a score of 13 comes out as 12, a unit of 0 as
  // 1.
  input('duelDebugLeftScore').value = '13';
  input('duelDebugRightUnit').value = '0';
  // With debug mode off the very same object comes back, not an equal copy.
  expect(applyDuelSideDebugOverride(left, 'left')).toBe(left);
  state.debugMode = true;
  expect(applyDuelSideDebugOverride(left, 'left')).toMatchObject({
    combatScore: 12,
    manualCombatSource: '我方调试覆盖',
  });
  // The right side has no score field on this page, so the fighter's own combatScore stays and
  // only the unit is replaced.
  expect(applyDuelSideDebugOverride(left, 'right')).toMatchObject({
    combatScore: left.combatScore,
    combatPowerUnit: { value: 1 },
  });
  clearDuelDebugOverrides();
  // Debug mode is still on here. The same object comes back because the typed values are gone, and
  // the running battle went with them.
  expect(applyDuelSideDebugOverride(left, 'right')).toBe(left);
  expect(state.duelBattle).toBeNull();
});

test("a login card's characters come once and go with it; the namespace hands out copies", () => {
  const battle = start();
  const changed = vi.fn();
  listen('vesk-duel-character-pool-changed', (news) => changed(news));
  followLoginCardCharacters();
  const news = { ownerId: 'me', characters: [{ id: 'mine', name: '阿岚' }] };
  announce('vesk-login-card-characters-imported', news);
  // The same news twice adds nothing the second time: the pool goes from 80 to 81 once and is
  // announced once.
  announce('vesk-login-card-characters-imported', news);
  expect(changed).toHaveBeenCalledExactlyOnceWith({ customCount: 1, totalCount: 81 });

  const runtime = lookUp('VeskDuelRuntime');
  const [first] = runtime?.getDuelCharacterCards() ?? [];
  expect(first).toEqual(state.customDuelCards[0]);
  // Equal content but another array, so the copy goes deeper than the card's top level. A caller
  // who changes its tags does not change the pool.
  expect(first?.specialHandTags).not.toBe(state.customDuelCards[0]?.specialHandTags);
  expect(runtime?.deriveDuelResourcesFromProfile(runtime.evaluateDuelCharacterCard(first)).name).toBe('阿岚');

  // The owner has to match as well as the id. 'other' names an existing card and still removes
  // nothing.
  announce('vesk-login-card-characters-removed', { ownerId: 'other', characterIds: ['mine'] });
  expect(state.customDuelCards).toHaveLength(1);
  announce('vesk-login-card-characters-removed', { ownerId: 'me', characterIds: ['mine'] });
  expect(changed).toHaveBeenLastCalledWith({ customCount: 0, totalCount: 80 });
  expect(runtime?.getDuelBattle()).toBe(battle);
});

test('a story is asked for once at a time, of a finished duel only, and kept as one line', async () => {
  // The raw text is 1500 characters long. Its two line breaks shrink to one space, which leaves
  // 1499, and the result is cut to 1200.
  const ask = vi.fn(async () => ({ markdown: '一\n\n二'.padEnd(1500, '三') }));
  openPage({ requestDuelAiAssistWithFallback: ask, getAiProviderMode: () => 'byok' });
  const battle = start();
  // The duel is not resolved yet, so this call must not ask. Of the two calls started together
  // after that, only one does.
  await generateDuelBattleNarrative();
  battle.resolved = true;
  await Promise.all([generateDuelBattleNarrative(), generateDuelBattleNarrative()]);
  expect(ask).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ mode: 'battleNarrative' }), {
    requireRemote: true,
  });
  expect(battle.aiNarrative).toBe('一 二'.padEnd(1200, '三'));

  // A blank answer counts as a failure. The error is set and loading ends, but the story kept from
  // before stays, with its 1200 characters.
  ask.mockResolvedValue({ markdown: ' ' });
  await generateDuelBattleNarrative();
  expect(battle.aiNarrativeError).toContain('AI 没有返回战斗短文。');
  expect(battle.aiNarrativeLoading).toBe(false);
  expect(battle.aiNarrative).toHaveLength(1200);
});

// The side is read from the last resolved turn or from the battle state, and is trimmed. A value
// that names no resolver, such as 'spectator', gives left, as does no data.
test.each([
  [{ reviewState: { lastResolvedTurn: { authoritativeResolverSide: 'server' } } }, 'server'],
  [{ battleState: { authoritativeResolverSide: ' right ' } }, 'right'],
  [{ battleState: { authoritativeResolverSide: 'spectator' } }, 'left'],
  [undefined, 'left'],
])('the last turn of %j was settled by %s', (given, side) => {
  expect(getOnlineAuthoritativeResolverSide(given)).toBe(side);
});

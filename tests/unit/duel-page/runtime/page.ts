// A duel page with the shipped documents, a view that only counts, and timers in the test's hand.
import '../../../../client/duel/battle-page/battle-page.ts';
import '../../../../client/duel/runtime/namespace.ts';
import { vi } from 'vitest';
import { connectDuelNeighbours, type DuelNeighbours } from '../../../../client/duel/runtime/neighbours.ts';
import { type StartOptions, startDuelBattle } from '../../../../client/duel/runtime/start.ts';
import { connectDuelView } from '../../../../client/duel/runtime/view-port.ts';
import { describeError } from '../../../../game/base/errors.ts';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { duelSlice } from '../../../../game/state/duel.ts';
import { state } from '../../../../game/state/state.ts';
import { fighter, fighterIds, loadShippedDuel } from '../../duel/shipped.ts';

/**
 * One mock serves the whole file that imports it, so openPage has to empty it. A test that counts
 * drawings from a later moment calls mockClear itself.
 */
export const render = vi.fn();

export function openPage(neighbours: Partial<DuelNeighbours> = {}): void {
  // The clock stands still at a fixed moment until a test moves it. Timers still waiting are then
  // dropped, so none can fire into the new page.
  vi.useFakeTimers({ now: new Date('2026-05-01T12:00:00Z') });
  vi.clearAllTimers();
  loadShippedDuel();
  // The slice is written into the same state object, because the tests and the client code hold on
  // to that object.
  Object.assign(state, duelSlice(), { debugMode: false });
  render.mockReset();
  // The same fighter on both sides: neither falls in the first rounds.
  const picked = () => fighter(fighterIds()[0] ?? '');
  connectDuelView({ render, getPickedFighters: () => ({ left: picked(), right: picked() }) });
  // Every neighbour gets a quiet default. The spread comes last, so whatever a test passes in
  // replaces the default of that name.
  connectDuelNeighbours({
    admitRoomFighters: () => undefined,
    reportOnlineTurn() {},
    syncOnlineRoomState() {},
    saveAiProviderSettings() {},
    getAiProviderMode: () => 'off',
    requestDuelAiAssistWithFallback: () => Promise.reject(new Error('AI 服务尚未开放。')),
    buildDuelAiFailureMessage: (error, { taskLabel }) => `${taskLabel}失败：${describeError(error)}`,
    ...neighbours,
  });
}

/**
 * Hands back whatever battle the state holds afterwards. If a start is refused while an older
 * battle stands, the caller gets that older one.
 */
export function start(options: StartOptions = {}): DuelBattle {
  startDuelBattle(options);
  if (!state.duelBattle) throw new Error('no battle was started');
  return state.duelBattle;
}

/**
 * The async form lets promises settle between timers, so wait(0) is enough to let an answer work
 * its way through.
 */
export const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

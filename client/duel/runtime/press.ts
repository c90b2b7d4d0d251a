// One press, one round. The rules play a round without ever waiting; here stand the waits around it, for the cards to
// fly, while the opponent makes his plan, and the checks that the round is still wanted after each.
import { describeError } from '../../../game/base/errors.ts';
import { updateDuelActionAvailability } from '../../../game/duel/battle/availability.ts';
import { beginDuelRound, openDuelRound, playDuelRound } from '../../../game/duel/round/solo-round.ts';
import type { DuelBattle } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { breathe, pause } from '../../platform/pause.ts';
import { isOnlineDuelModeActive } from '../battle-page/battle-page.ts';
import { pickDuelCpuHandActionsCloudFirst } from './cloud-planner.ts';
import { neighbours } from './neighbours.ts';
import { takeSpinToken } from './start.ts';
import { view } from './view-port.ts';

/** One press: its battle, and the two marks by which it knows itself again. */
interface Run {
  battle: DuelBattle;
  startedAt: number;
  token: number;
}

const PLAY_ANIMATION_MS = 220;
/** The cards take off before the opponent's plan keeps the page busy. */
const TAKE_OFF_MS = 20;

export function runDuelAutoBattle(): void {
  const battle = state.duelBattle;
  if (!battle || battle.autoRunning || battle.resolved) return;
  if (!openDuelRound(battle)) {
    if (isOnlineGauntlet(battle)) neighbours().reportOnlineTurn(battle);
    view.render();
    return;
  }
  view.rememberScroll(battle);
  const run: Run = { battle, startedAt: Date.now(), token: takeSpinToken() };
  battle.autoRunning = true;
  battle.autoRunningStartedAt = run.startedAt;

  // Armed before anything is drawn: a view that fails must not leave the controls locked.
  const watchdog = setTimeout(() => giveUp(run), activeBattleGenerationTimeoutMs(battle));
  const landing = pause(PLAY_ANIMATION_MS);
  const settle = () => playRound(run, landing).finally(() => clearTimeout(watchdog));
  setTimeout(() => playRun(run, settle), TAKE_OFF_MS);
  view.markPlayed(battle);
  view.render();
}

function activeBattleGenerationTimeoutMs(battle = state.duelBattle): number {
  if (isOnlineGauntlet(battle)) return 9000;
  return isOnlineDuelModeActive() ? 7000 : 6000;
}

async function playRun(run: Run, settle: () => ReturnType<typeof playRound>): Promise<void> {
  const { battle } = run;
  const { round } = battle;
  try {
    const outcome = await settle();
    await breathe(); // a slow phone needs a while to settle a round, and as long again to draw it
    release(run, outcome === 'unwanted' ? '回合生成已被新操作打断，请重新执行本回合。' : undefined);
    // An end or a fallen challenger is news too, wherever it came about: the other pages would wait for ever.
    const isNews = outcome === 'played' || outcome === 'cutShort' || battle.resolved || battle.round > round;
    if (isNews && isOnlineGauntlet(battle)) neighbours().reportOnlineTurn(battle);
  } catch (error) {
    // What the round has done so far stays.
    release(run);
    battle.actionUiMessage = `回合结算失败：${describeError(error)}`;
  }
  view.rememberScroll(battle); // the player may have scrolled since his press, or left the battle
  view.render();
}

async function playRound(run: Run, landing: Promise<void>) {
  const { battle } = run;
  if (!isWanted(run)) return 'unwanted';
  const round = beginDuelRound(battle);
  // The peers of a room do not wait for a planner's server.
  const asksPlanner = round.outcome === 'begun' && !round.right && !isOnlineGauntlet(battle);
  const planned = asksPlanner
    ? await pickDuelCpuHandActionsCloudFirst(battle, { isWanted: () => isWanted(run) })
    : undefined;
  await landing;
  if (round.outcome !== 'begun') return round.outcome;
  return isWanted(run) ? playDuelRound(battle, round, planned) : 'unwanted';
}

function giveUp(run: Run): void {
  if (state.duelBattle !== run.battle || !holdsControls(run)) return;
  release(run, '回合生成超时，已恢复操作；请重新执行本回合。');
  updateDuelActionAvailability(run.battle);
  view.render();
}

/** A change of fighters drops the battle without taking a token, so both are asked. */
function isWanted(run: Run): boolean {
  return state.duelSpinToken === run.token && state.duelBattle === run.battle && holdsControls(run);
}

/** Until it ends or the watchdog gives it up. After that they may be a later press's. */
function holdsControls({ battle, startedAt }: Run): boolean {
  return battle.autoRunning && battle.autoRunningStartedAt === startedAt;
}

function release(run: Run, message?: string): void {
  if (!holdsControls(run)) return;
  run.battle.autoRunning = false;
  if (message) run.battle.actionUiMessage = message;
}

function isOnlineGauntlet(battle: DuelBattle | null): boolean {
  return battle?.karveltGauntlet?.online === true;
}

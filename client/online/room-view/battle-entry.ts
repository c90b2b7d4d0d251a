// From the room into its battle: the running one is kept or a new one started, and what is not ready is tried again.
import { messageOf } from '../../../game/base/errors.ts';
import { DUEL_SIDES, type DuelBattle } from '../../../game/duel/types.ts';
import { ROSTER_SIZE } from '../../../game/gauntlet/challenge.ts';
import { fighterOfSeat } from '../../../game/online/battle/fighters.ts';
import { sanitizeCharacterSnapshot } from '../../../game/online/room/characters.ts';
import { isKarveltRoom, isTurnPhase } from '../../../game/online/room/kinds.ts';
import { getOnlineKarveltHumanPlayerCount, seatsOf } from '../../../game/online/room/seats.ts';
import { composeOnlineTeamCharacter } from '../../../game/online/rules/team.ts';
import type { OnlineSide } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { state } from '../../../game/state/state.ts';
import { setDuelBattleMode } from '../../duel/battle-page/battle-page.ts';
import { areDuelsHeld, startDuelBattle } from '../../duel/runtime/start.ts';
import { startOnlineKarveltGauntletBattle } from '../../gauntlet/start.ts';
import { loginCard } from '../../login-card/port.ts';
import { els } from '../../page/elements.ts';
import { pickOption } from '../../page/writes.ts';
import { lend } from '../battle/characters.ts';
import { clearOnlineDuelBattle, syncOnlineRoomState, syncOnlineSpectatorActions } from '../battle/index.ts';
import {
  getCharacterById,
  loadOnlineFallbackCharacterCards,
  syncCharacterSelects,
} from '../connection/characters.ts';
import { pushDebugEvent } from '../connection/debug-log.ts';
import { importOnlineCharactersOnce } from '../connection/team-imports.ts';
import { ensureOnlineKarveltMorvaneRuntimeCard } from '../rooms/choosing.ts';
import { isCurrentOnlineRoomActive, shownRoom } from '../state.ts';
import { cardOfSeat } from './labels.ts';
import { showStatus } from './status.ts';
import type { Viewer } from './viewer.ts';

/**
 * Leads a viewer into the battle by way of enterBattleView, which passes the room to enterDuel or
 * enterGauntlet once the runtime is ready. Those two answer undefined when the battle stands, or
 * words for what is lacking. Such words, like an exception, go to scheduleBattleViewRetry, whose
 * timer calls enterBattleView again with the latest room. The attempts share `retry`, which a
 * successful entry resets.
 */
const RETRY_STEP_MS = 650;
/**
 * The wait grows by one step per attempt: 650, 1300 and so on to 4550 at the seventh; the eighth
 * would be 5200 and is cut to 5000.
 */
const LONGEST_RETRY_MS = 5000;

/**
 * A timer of 0 means that none is pending. The key names the present obstacle, and the count sets
 * the wait.
 */
const retry = { timer: 0, key: '', count: 0 };

/** Whether the view was entered, and its battle now follows the room. */
export function maybeEnterBattleView(room: OnlineRoom, side: Viewer): boolean {
  const isReady = hasBattle(room) && seatsOf(room).every(({ characterId }) => characterId);
  // False also covers an attempt that was put off, so a retry may already be pending when the
  // caller gets it.
  return side !== '' && isReady && enterBattleView(room, side);
}

export function enterBattleView(room: OnlineRoom, side: OnlineSide): boolean {
  // This also ends a chain of retries: when the timer fires for a room that has been left, nothing
  // is scheduled again.
  if (!isCurrentOnlineRoomActive(room.roomId)) return false;
  const isRaid = isKarveltRoom(room);
  try {
    // The runtime is asked first, so neither entry function touches the selects or the page before
    // it is ready.
    const lacking = isDuelRuntimeReadyForOnline()
      ? (isRaid ? enterGauntlet : enterDuel)(room, side)
      : '战斗资源仍在加载';
    if (lacking) {
      scheduleBattleViewRetry(room, side, lacking);
      return false;
    }
    // Comes after the entry, because it needs the battle that was just kept or started. A throw
    // here leads to a retry as well.
    syncOnlineRoomState(room, side);
    if (side === 'spectator') syncOnlineSpectatorActions(room);
    cancelBattleViewRetry();
    return true;
  } catch (error) {
    const reason = isRaid ? '卡维特战斗资源加载失败' : '联机战斗资源加载失败';
    pushDebugEvent({
      level: 'error',
      operation: isRaid ? 'enterKarveltBattleView' : 'enterOnlineBattleView',
      message: messageOf(error) || reason,
      detail: { roomId: room.roomId, side, mode: room.mode },
    });
    // The fixed reason is passed, not the error's own message, so that differing messages share
    // one key and the waits keep growing.
    scheduleBattleViewRetry(room, side, reason);
    return false;
  }
}

/**
 * A login card without this method gives undefined, which the strict comparison counts as not
 * ready.
 */
export const isDuelRuntimeReadyForOnline = (): boolean =>
  loginCard().isRuntimeReady?.() === true && !areDuelsHeld();

export function cancelBattleViewRetry(): void {
  clearTimeout(retry.timer);
  Object.assign(retry, { timer: 0, key: '', count: 0 });
}

/**
 * A room under review still has its battle, so a player who reloads after the last turn can enter
 * it.
 */
const hasBattle = (room: OnlineRoom): boolean => isTurnPhase(room) || room.phase === 'reviewing';

/** Answers what is still lacking, if anything. */
function enterDuel(room: OnlineRoom, side: OnlineSide): string | undefined {
  if (room.mode === '2v2' && !admitTeams(room)) return '2V2 队伍角色资源仍在加载';
  // Outside 2v2 both stay undefined, and the ids below come from the seats' own characters.
  const [left, right] = room.mode === '2v2' ? DUEL_SIDES.map((seat) => fighterOfSeat(room, seat)) : [];
  const leftId = left?.id ?? room.players.left.characterId;
  const rightId = right?.id ?? room.players.right.characterId;
  pickOption(els.duelLeftSelect, leftId);
  pickOption(els.duelRightSelect, rightId);
  takeBattlePage(room, side);

  const running = battleOf(room, side);
  // Both ids must match in their places: with A against B running, a room that now has A against C
  // gets a new battle.
  if (running?.left.id === leftId && running.right.id === rightId) return undefined;
  startDuelBattle({
    mode: 'online',
    allowOnline: true,
    ...(left && right && { left, right }),
    spectator: side === 'spectator',
    snapshot: { roomId: room.roomId, battleSeed: seedOf(room), players: room.players },
  });
  return undefined;
}

function enterGauntlet(room: OnlineRoom, side: OnlineSide): string | undefined {
  // A seat without a card adds nothing to the list, so its length counts the cards that have come.
  // As that number is part of the reason, each further card makes a new retry key and the waits
  // begin again at the shortest.
  const cards = room.karveltPlayers.flatMap((seat) => cardOfSeat(seat) ?? []);
  if (cards.length < ROSTER_SIZE) return `卡维特角色快照仍在加载：${cards.length}/${ROSTER_SIZE}`;
  if (!ensureOnlineKarveltMorvaneRuntimeCard()) return '卡维特摩沃恩资源仍在加载';
  takeBattlePage(room, side);

  const running = battleOf(room, side);
  // The left fighter is not compared, so a change of challenger does not restart the battle.
  if (running?.karveltGauntlet && /摩沃恩|morvane/i.test(running.right.name)) return undefined;
  const { roomId, karveltBattleMode } = room;
  // Reached with this room's battle still on the page when its seed, the viewer's role or the
  // opponent does not fit. Another room's battle is not cleared here.
  if (state.duelBattle?.onlineRoomId === roomId) {
    clearOnlineDuelBattle(roomId);
    takeBattlePage(room, side); // The clearing has given it up.
  }
  startOnlineKarveltGauntletBattle(cards.map(sanitizeCharacterSnapshot), {
    roomId,
    spectator: side === 'spectator',
    playerSide: side,
    challengeMode: karveltBattleMode,
    teamName: `联机卡维特 ${roomId}`,
    humanPlayerCount: getOnlineKarveltHumanPlayerCount(room),
    snapshot: { roomId, battleSeed: seedOf(room), karveltBattleMode },
  });
  return undefined;
}

/** Lends the two team characters to the pool. False while a member is unknown. */
function admitTeams(room: OnlineRoom): boolean {
  const teams = DUEL_SIDES.flatMap((side) => composeOnlineTeamCharacter(room, side, getCharacterById) ?? []);
  const { roomId } = room;
  const lent = teams.map((team) => lend(team, roomId));
  importOnlineCharactersOnce(lent, { source: 'online-2v2', roomId, ownerId: `room_${roomId}` });
  // If only one of the two teams could be composed, it is lent all the same, but the answer is
  // false and the entry is tried again.
  return teams.length === DUEL_SIDES.length;
}

const seedOf = (room: OnlineRoom): string => room.battleState?.battleSeed ?? '';

/** The page's battle, if it is this room's present one and is seen as this viewer sees it. */
function battleOf(room: OnlineRoom, side: OnlineSide): DuelBattle | undefined {
  const battle = state.duelBattle;
  // With no battle on the page the ids differ, so this covers that case too. A change between
  // playing and watching also calls for a new battle.
  if (battle?.onlineRoomId !== room.roomId || battle.onlineSpectator !== (side === 'spectator'))
    return undefined;
  // A room that has no seed yet accepts the running battle; once it has one, the two must be
  // equal.
  return ['', battle.onlineBattleSeed].includes(seedOf(room)) ? battle : undefined;
}

function takeBattlePage({ roomId }: OnlineRoom, side: OnlineSide): void {
  setDuelBattleMode('online', {
    activeRoomId: roomId,
    playerSide: side,
    activePage: 'online',
    // A seat's lock is the room's to tell.
    ...(side === 'spectator' && { localLocked: true }),
  });
}

function scheduleBattleViewRetry(room: OnlineRoom, side: OnlineSide, reason: string): void {
  const key = `${room.roomId}:${side}:${room.phase}:${reason}`;
  // A new phase or reason drops the pending timer and the count, so a fresh obstacle does not
  // inherit a long wait.
  if (key !== retry.key) cancelBattleViewRetry();
  retry.key = key;
  retry.count += 1;
  showStatus(`${reason}，正在自动重试。`);
  void loadOnlineFallbackCharacterCards().then(() => syncCharacterSelects());
  // While a timer is pending the right side is not evaluated: further calls raise the count but
  // start no second timer.
  retry.timer ||= window.setTimeout(
    () => {
      // Cleared before the entry, or the next scheduling would take the spent timer for a pending
      // one and the retries would stop.
      retry.timer = 0;
      // The room may have moved on during the wait, so its phase is judged anew; without a battle
      // the chain ends.
      const latest = shownRoom(room.roomId) ?? room;
      if (hasBattle(latest)) enterBattleView(latest, side);
    },
    Math.min(LONGEST_RETRY_MS, RETRY_STEP_MS * retry.count),
  );
}

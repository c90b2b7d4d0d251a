// The two ways into a gauntlet: alone from its page, and from a room of five seats.
import { buildKarveltMorvaneProfile } from '../../game/gauntlet/boss.ts';
import {
  clampHumanPlayerCount,
  findSeatIndex,
  KARVELT_SLOTS,
  normalizeKarveltChallengeMode,
  ROSTER_SIZE,
} from '../../game/gauntlet/challenge.ts';
import { state } from '../../game/state/state.ts';
import type { RoomSnapshot } from '../duel/runtime/online-room.ts';
import { notifyDuelCharacterPoolChanged } from '../duel/runtime/pool.ts';
import { startDuelBattle } from '../duel/runtime/start.ts';
import {
  evaluateDuelCharacterById,
  normalizeKarveltRosterBattleProfile,
  type RosterEntry,
} from './challengers.ts';
import { getKarveltRosterSelectionIds, getSelectedKarveltChallengeMode } from './choices.ts';
import { collapseKarveltLeaderboard } from './leaderboard/panel.ts';
import { findFlawOfRoster, renderKarveltSetupStatus } from './set-up.ts';

/**
 * The snapshot is a fallback: its room id and battle mode count only where roomId and
 * challengeMode are missing or empty.
 */
export interface OnlineGauntletOptions {
  roomId?: string;
  snapshot?: RoomSnapshot & { karveltBattleMode?: string };
  challengeMode?: string;
  /** The viewer's seat, or "spectator". */
  playerSide?: string;
  spectator?: boolean;
  teamName?: string;
  humanPlayerCount?: number;
}

export function startKarveltGauntletBattle(): void {
  // Any returned string is a flaw. The redraw marks the repeated places once the alert has been
  // closed.
  if (findFlawOfRoster()) {
    window.alert('卡维特大陆需要选择 5 名不同角色。');
    renderKarveltSetupStatus();
    return;
  }
  // An id that cannot be evaluated drops out instead of leaving a gap. Five valid choices can
  // therefore give a roster of four, which the length test below catches.
  const roster = getKarveltRosterSelectionIds().flatMap((id) => evaluateDuelCharacterById(id) ?? []);
  const [left] = roster;
  if (!left || roster.length < ROSTER_SIZE) {
    window.alert('挑战者角色数据不足，请刷新角色池后重试。');
    return;
  }
  const karveltGauntlet = { roster, challengeMode: getSelectedKarveltChallengeMode() };
  startDuelBattle({
    mode: 'solo',
    left,
    right: buildKarveltMorvaneProfile(1),
    cpuDifficulty: 'hard',
    karveltGauntlet,
  });
  // Reached only after a start, so a refused attempt leaves the leaderboard as it was.
  collapseKarveltLeaderboard();
}

/** Throws while a seat is empty. In a raid each player begins with his own challenger on the field. */
export function startOnlineKarveltGauntletBattle(
  entries: readonly (RosterEntry | null | undefined)[],
  { snapshot, playerSide = '', ...options }: OnlineGauntletOptions = {},
): void {
  // An empty string also falls through to the snapshot, which ?? would not allow.
  const onlineRoomId = options.roomId || snapshot?.roomId || '';
  // Runs before the roster is checked, so the pool is cleaned even when the start then throws.
  purgeLegacyOnlineKarveltImportedCharacters(onlineRoomId);
  // An empty seat is skipped and those after it move up, so an index matches its seat only in a
  // full room. The length check below has to pass before the battle uses currentIndex.
  const roster = entries
    .flatMap((entry) => (entry ? normalizeKarveltRosterBattleProfile(entry) : []))
    .slice(0, ROSTER_SIZE);
  const challengeMode = normalizeKarveltChallengeMode(options.challengeMode || snapshot?.karveltBattleMode);
  // A viewer whose side has no seat index starts on the first challenger, as does everyone outside
  // a raid.
  const currentIndex = challengeMode === 'raid' ? (findSeatIndex(playerSide) ?? 0) : 0;
  const left = roster[currentIndex];
  if (!left || roster.length < ROSTER_SIZE) throw new Error('卡维特大陆联机房间需要 5 名挑战者。');

  // The snapshot key is left out altogether when there is none. A playerSide that is neither a
  // slot nor "spectator" is passed on as an empty string.
  startDuelBattle({
    mode: 'online',
    allowOnline: true,
    left,
    right: buildKarveltMorvaneProfile(1),
    cpuDifficulty: 'hard',
    spectator: options.spectator ?? false,
    ...(snapshot && { snapshot }),
    karveltGauntlet: {
      roster,
      challengeMode,
      currentIndex,
      online: true,
      onlineRoomId,
      onlineTeamName: options.teamName ?? '',
      onlinePlayerSide: [...KARVELT_SLOTS, 'spectator' as const].find((seat) => seat === playerSide) ?? '',
      humanPlayerCount: clampHumanPlayerCount(options.humanPlayerCount),
    },
  });
  collapseKarveltLeaderboard();
}

/** Rooms once put their challengers into the pool. Only those of other rooms stay. */
function purgeLegacyOnlineKarveltImportedCharacters(roomId: string): void {
  // Cards from other sources always stay. For room 7, an online card owned by room_8 stays, while
  // one owned by room_7 or by nobody goes. Without a room id every online card goes.
  const kept = state.customDuelCards.filter(
    ({ source, __loginCardOwnerId: owner }) =>
      (source !== 'online-karvelt' && source !== 'online-karvelt-boss') ||
      Boolean(roomId && owner && owner !== `room_${roomId}`),
  );
  // Filtering can only remove, so an equal length means that nothing changed and no listener needs
  // to be told.
  if (kept.length === state.customDuelCards.length) return;
  state.customDuelCards = kept;
  notifyDuelCharacterPoolChanged();
}

// What a finished gauntlet tells the leaderboard.
import { clamp, roundTo } from '../base/numbers.ts';
import type { DuelCharacterProfile, KarveltChallengeMode, KarveltDamageShare } from '../duel/types.ts';
import { KARVELT_LEADERBOARD_CURRENT_SEASON_ID } from './boards.ts';
import { type GauntletBattle, ROSTER_SIZE } from './challenge.ts';
import { getLostHp } from './field.ts';
import {
  getKarveltOfficialRosterKeySet,
  getKarveltRosterProfileId,
  isKarveltRosterProfileOfficial,
} from './roster.ts';

export interface KarveltSender {
  nickname: string;
  ownerId: string;
  message: string;
}

/**
 * The ids and the two lists of flags follow the order of the roster, so one index names the same
 * challenger in all three.
 */
export interface KarveltRosterClassification {
  rosterSource: 'preset' | 'custom';
  customRosterCount: number;
  presetRosterCount: number;
  rosterIds: string[];
  rosterOfficialFlags: boolean[];
  rosterCustomFlags: boolean[];
}

/**
 * `percent` may be missing in the record but not here; the payload then sends 0.
 */
export type KarveltSubmittedShare = Required<
  Pick<KarveltDamageShare, 'index' | 'name' | 'totalRawDamage' | 'percent' | 'defeated'>
>;

export interface KarveltLeaderboardSubmission extends KarveltSender, KarveltRosterClassification {
  roster: string[];
  rosterClassification: 'all-official-v1';
  seasonId: string;
  totalCombatPower: number;
  totalDamageTaken: number;
  totalRounds: number;
  deaths: number;
  mode: 'online' | 'solo';
  challengeMode: KarveltChallengeMode;
  teamName: string;
  onlineRoomId: string;
  damageShares: KarveltSubmittedShare[];
  maxRawDamage: number;
  maxRawDamageAction: string;
  maxRawDamageRound: number;
  maxRawDamageOwnerName: string;
  maxRawDamageOwnerIndex: number;
  totalRawDamageDealt: number;
  battleId: string;
  submittedAt: string;
  /** These three only of a run that was not won. */
  result?: 'failure';
  bossLife?: number;
  bossHpLeft?: number;
}

/**
 * Reads the battle without changing it. The roster's names and the shares go out as new arrays, so
 * editing the payload leaves the record alone.
 */
export function buildKarveltLeaderboardPayload(
  battle: GauntletBattle,
  { nickname, ownerId, message }: KarveltSender,
): KarveltLeaderboardSubmission {
  const gauntlet = battle.karveltGauntlet;
  // The room's id also serves as a name: a team that has none is sent as 联机卡维特 with the id behind
  // it.
  const { onlineRoomId } = gauntlet;
  const { p1, p2 } = battle.resourceState;
  // The HP that p1 has lost is added to the stored total, which must not yet contain it, or it
  // would count twice. It is rounded once at the end: 1200.4 and 300.3 give 1501. `endingRound`
  // goes before the running round, and at least one round is sent. Whatever is not a win for the
  // left side, a battle without a winner included, is sent as a failure, with the boss's HP
  // rounded and never below 0.
  return {
    nickname,
    ownerId,
    message,
    roster: [...gauntlet.rosterNames],
    ...classifyKarveltRosterSource(gauntlet.roster),
    rosterClassification: 'all-official-v1',
    seasonId: KARVELT_LEADERBOARD_CURRENT_SEASON_ID,
    totalCombatPower: gauntlet.rosterTotalCombatPower,
    totalDamageTaken: Math.round(gauntlet.totalDamageTaken + getLostHp(p1)),
    totalRounds: Math.max(1, battle.endingRound || battle.round),
    deaths: clamp(gauntlet.deaths, 0, ROSTER_SIZE),
    mode: gauntlet.online ? 'online' : 'solo',
    challengeMode: gauntlet.challengeMode,
    teamName: gauntlet.onlineTeamName || (onlineRoomId && `联机卡维特 ${onlineRoomId}`),
    onlineRoomId,
    damageShares: gauntlet.damageBySlot.map(({ index, name, totalRawDamage, percent = 0, defeated }) => ({
      index,
      name,
      totalRawDamage,
      percent: roundTo(percent, 2),
      defeated,
    })),
    maxRawDamage: gauntlet.maxRawDamage,
    maxRawDamageAction: gauntlet.maxRawDamageAction,
    maxRawDamageRound: gauntlet.maxRawDamageRound,
    maxRawDamageOwnerName: gauntlet.maxRawDamageOwnerName ?? '',
    maxRawDamageOwnerIndex: gauntlet.maxRawDamageOwnerIndex ?? 0,
    totalRawDamageDealt: gauntlet.totalRawDamageDealt,
    battleId: battle.battleId,
    submittedAt: new Date(battle.now()).toISOString(),
    ...(battle.winnerSide !== 'left' && {
      result: 'failure',
      bossLife: gauntlet.bossLife,
      bossHpLeft: Math.max(0, Math.round(p2.hp)),
    }),
  };
}

function classifyKarveltRosterSource(roster: readonly DuelCharacterProfile[]): KarveltRosterClassification {
  // Built once for the whole roster; left out of the call below, the set would be built again for
  // each profile.
  const officialKeys = getKarveltOfficialRosterKeySet();
  // The arrow function is needed: handed to `map` directly, the test would receive the index in
  // place of the keys.
  const flags = roster.map((profile) => isKarveltRosterProfileOfficial(profile, officialKeys));
  const presetRosterCount = flags.filter(Boolean).length;
  // 'preset' takes a full roster of official challengers. A shorter one is 'custom' even if all of
  // its members are official and `customRosterCount` is 0.
  return {
    rosterSource: presetRosterCount === ROSTER_SIZE ? 'preset' : 'custom',
    customRosterCount: flags.length - presetRosterCount,
    presetRosterCount,
    rosterIds: roster.map(getKarveltRosterProfileId),
    rosterOfficialFlags: flags,
    rosterCustomFlags: flags.map((isOfficial) => !isOfficial),
  };
}

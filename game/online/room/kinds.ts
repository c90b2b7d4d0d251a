// What kind of room it is, and how foreign words are read as these kinds.

import type { JsonRecord } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { trimmedText } from '../../login-card/fields.ts';
import { SEASON_2_COMPETITION_ID, SEASON_2_COMPETITION_NAME } from '../../login-card/points-terms.ts';
import { PHASES, type RoomPhase } from '../constants.ts';
import type {
  CompetitionType,
  OnlineCompetitionIdentity,
  OnlineRoom,
  RoomMode,
  TeamMode,
  WinnerSide,
} from '../types.ts';

/**
 * Reads foreign words as the fixed kinds of a room, and answers what kind a given room is. The
 * readers do not fail on an unknown word but fall back: to 1v1, to the preparing phase, to a
 * formal competition, or to an empty winner. TEAM_MODES serves both ways, giving a mode its team
 * mode and letting normalizeRoomMode know the mode by it. The questions about a room answer false
 * when there is no room.
 */
export const TEAM_MODES: Readonly<Record<RoomMode, TeamMode>> = {
  '1v1': '1v1',
  '2v2': '2v2_tag',
  karvelt: 'karvelt_gauntlet',
};

/** A mode is also known by the name of its team mode. */
export function normalizeRoomMode(value: unknown): RoomMode {
  // The match is exact: "2v2_tag" gives 2v2, while "competition" or any other word gives 1v1.
  return (['karvelt', '2v2'] as const).find((mode) => value === mode || value === TEAM_MODES[mode]) ?? '1v1';
}

export const normalizePhase = (value: unknown): RoomPhase =>
  memberOf(PHASES, trimmedText(value)) ?? 'preparing';

export function normalizeCompetitionType(value: unknown): CompetitionType {
  // Formal is the fallback, so only these three words make a points competition: "Ranked" does, an
  // empty value does not.
  return ['points', 'ranked', '积分赛'].includes(trimmedText(value).toLowerCase()) ? 'points' : 'formal';
}

export function readCompetitionRoom(sent: Readonly<JsonRecord>): boolean {
  // Any truthy mark will do for the two flags, but the mode has to be exactly "competition".
  return Boolean(sent.competitionRoom || sent.tournamentRoom) || sent.mode === 'competition';
}

export const readWinnerSide = (value: unknown): WinnerSide =>
  memberOf(['left', 'right', 'draw'], value) ?? '';

/** The page asks these also when it is in no room. */
type AnyRoom = OnlineRoom | null | undefined;

export const isKarveltRoom = (room: AnyRoom): boolean => room?.mode === 'karvelt';
export const isPointsCompetitionRoom = (room: AnyRoom): boolean => room?.competitionType === 'points';
export const isFormalCompetitionRoom = (room: AnyRoom): boolean => room?.competitionType === 'formal';

export const isTurnPhase = (room: AnyRoom): boolean =>
  room?.phase === 'turn_selecting' || room?.phase === 'turn_resolving';

/**
 * The card type must fit in every case. Beyond that one sign is enough: the competition id, the
 * season id or the name.
 */
export function isFrostrendSeason2Identity(identity: OnlineCompetitionIdentity): boolean {
  return (
    identity.cardType === 'pointsCompetition' &&
    ([identity.competitionId, identity.seasonId].includes(SEASON_2_COMPETITION_ID) ||
      identity.competitionName === SEASON_2_COMPETITION_NAME)
  );
}

// The room's word holds against the battle's own: its record of the last turn, and its winner.

import { keepFinalSnapshot, maybeResolveDuelBattle, setDuelRound } from '../../duel/battle/end-check.ts';
import { updateDuelResourceReplayKey } from '../../duel/chance.ts';
import type { DuelBattle } from '../../duel/types.ts';
import type { OnlineRoom } from '../types.ts';
import { takeBackResourceState } from './snapshot.ts';

export const OWNER_HAS_DECIDED = '房主侧已确认胜负，联机对战结束。';

/** A record of the same turn is taken back again, an older one never. */
export function applyOnlineAuthoritativeResourceState(battle: DuelBattle, room: OnlineRoom): boolean {
  const { resourceState: record, authoritativeTurn: turn = 0, turnSeed = '' } = room.battleState ?? {};
  if (!record || turn < (battle.onlineAuthoritativeTurnApplied ?? 0)) return false;
  if (isOwnersEcho(battle, room, turn) || !takeBackResourceState(battle, record)) return false;

  battle.onlineAuthoritativeTurnSeed ||= turnSeed;
  // In a boss room only the owner's play decides: the rounds that a member has played ahead of him are undone.
  const isBossRoom = battle.karveltGauntlet?.online === true;
  setDuelRound(battle, isBossRoom ? turn : Math.max(battle.round, turn));
  battle.onlineAuthoritativeTurnApplied = turn;
  noteTurnApplied(battle, room, turn);
  updateDuelResourceReplayKey(battle);
  if (isBossRoom && !isOver(room)) return true;

  // A log that tells of the end already shall not tell it twice.
  const told = battle.resourceLog.some(({ delta }) => delta.battleEnded);
  maybeResolveDuelBattle(battle);
  if (told) takeBackResourceState(battle, record);
  return true;
}

export function applyOnlineOwnerFinalState(battle: DuelBattle, room: OnlineRoom): boolean {
  const { competitionResult: result, winnerSide, summary } = room.reviewState;
  const winner = result?.winnerSide || winnerSide;
  if (!isOver(room) || !winner) return false;
  applyOnlineAuthoritativeResourceState(battle, room);

  const ownReason = battle.resolved ? battle.endReason : '';
  battle.battleEnded = true;
  battle.resolved = true;
  battle.winnerSide = winner;
  battle.endReason = result?.endReason || result?.resultType || ownReason || 'owner_authoritative_result';
  battle.endingRound =
    result?.endingRound || room.battleState?.authoritativeTurn || battle.round || room.round;
  setDuelRound(battle, Math.max(battle.round, battle.endingRound));
  battle.resolutionReason = summary || result?.summary || battle.resolutionReason || OWNER_HAS_DECIDED;
  battle.actionUiMessage = battle.resolutionReason;
  if (!battle.finalSnapshot) keepFinalSnapshot(battle);
  updateDuelResourceReplayKey(battle);
  return true;
}

export const isOver = ({ phase }: OnlineRoom): boolean => phase === 'reviewing' || phase === 'ended';

export const turnKeyOf = ({ roomId }: OnlineRoom, turn: number): string => `${roomId}:${turn}`;

export function isTurnApplied(battle: DuelBattle, room: OnlineRoom, turn: number): boolean {
  return battle.onlineAppliedTurns?.includes(turnKeyOf(room, turn)) ?? false;
}

export function noteTurnApplied(battle: DuelBattle, room: OnlineRoom, turn: number): void {
  if (isTurnApplied(battle, room, turn)) return;
  battle.onlineAppliedTurns = [...(battle.onlineAppliedTurns ?? []), turnKeyOf(room, turn)];
}

/** Nobody but the server may settle this room's turns. */
export function isSettledByServer({
  battleState,
  reviewState: { lastResolvedTurn: turn },
}: OnlineRoom): boolean {
  const deciders = [
    battleState?.authoritativeResolverSide,
    battleState?.authoritativeReporterSide,
    turn?.authoritativeResolverSide,
    turn?.result.authoritativeResolverSide,
  ];
  return deciders.includes('server') || turn?.result.clientLocalResolutionRequired === false;
}

/** A boss room's owner hears his own report back. It would undo what he has picked, or played, since. */
function isOwnersEcho(battle: DuelBattle, { viewerSide, ownerSide }: OnlineRoom, turn: number): boolean {
  if (!battle.karveltGauntlet?.online || viewerSide !== ownerSide) return false;
  return turn < battle.round || (turn === battle.round && Boolean(battle.onlineLastAuthoritativeReportKey));
}

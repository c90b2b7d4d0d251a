// The start of a formal competition, and the report of its result.
import { normalizeRoomId } from '../../../game/online/fields.ts';
import { buildCompetitionResultPayload } from '../../../game/online/room/read-battle.ts';
import { reportCompetitionResult, startCompetition } from '../../../game/online/rules/competition.ts';
import type { CompetitionResultPayload, OnlineRoom } from '../../../game/online/types.ts';
import { getCompetitionIdentity } from '../connection/competition-identity.ts';
import { onlinePage } from '../page-port.ts';
import type { OperationOptions } from '../requests.ts';
import { uiState } from '../state.ts';
import { type LocalRule, perform } from './backends.ts';

/**
 * Starts a competition and reports its result, both through perform, so one call serves a room on
 * the server and a room in local storage. startCompetitionFromSpectatorOwner wraps the start for
 * the page: it shows the wait, draws the answer and enters the battle view if a turn is already
 * open. reportCompetitionBattleResult fills the gaps of a partial result from the room on the
 * screen.
 */
export function startCompetitionRoom(roomId: string, options: OperationOptions = {}): Promise<OnlineRoom> {
  const payload = { competitionStarted: true };
  return perform(roomId, { name: 'startCompetitionRoom', payload, local: startCompetition }, options);
}

/** What the start buttons of the watching owner do. */
export async function startCompetitionFromSpectatorOwner(): Promise<OnlineRoom> {
  const page = onlinePage();
  page.showCompetitionStarting(true);
  try {
    const room = await startCompetitionRoom(uiState.roomId, {
      playerId: uiState.playerId,
      side: 'spectator',
    });
    page.render(room);
    if (room.phase === 'turn_selecting') page.enterBattleView(room, 'spectator');
    return room;
  } catch (error) {
    // The waiting display is taken back before the error is shown. The error is also thrown on, so
    // the caller still has to handle the rejection.
    page.showCompetitionStarting(false);
    page.showError(error);
    throw error;
  }
}

export function reportCompetitionBattleResult(
  roomId: string,
  result: Partial<CompetitionResultPayload> = {},
  options: OperationOptions = {},
): Promise<OnlineRoom> {
  const shown = uiState.currentRoom;
  const season = shown?.rankedSeasonId || getCompetitionIdentity().seasonId || 'season';
  // The given result is spread first and its empty fields are then filled in. Season 's1' and a
  // normalized code 'AB12' give the match id 's1:AB12', so repeated reports from one room and
  // season share an id.
  const payload = buildCompetitionResultPayload({
    ...result,
    competitionType: result.competitionType || shown?.competitionType,
    matchId: result.matchId || `${season}:${normalizeRoomId(roomId)}`,
    reporterSide: result.reporterSide || uiState.side,
  });
  const local: LocalRule = (room, caller, now) => reportCompetitionResult(room, caller, payload, now);
  const side = options.side || payload.reporterSide;
  return perform(
    roomId,
    { name: 'reportCompetitionBattleResult', payload: { ...payload }, local },
    { ...options, side },
  );
}

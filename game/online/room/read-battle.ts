// The door for what a room says of its battle: the turn under way, the state after the last one, the review.
import { isRecord, type JsonRecord, listOf, recordFor, recordOf, recordsOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { toNumber } from '../../base/numbers.ts';
import { number, oneOf, record, text } from '../../base/shape.ts';
import { readFields } from '../../duel/authored.ts';
import { DUEL_SIDES, type InitiativeState } from '../../duel/types.ts';
import { KARVELT_SLOTS, normalizeKarveltChallengeMode } from '../../gauntlet/challenge.ts';
import { firstText, wholeNumber } from '../../login-card/fields.ts';
import { cutText } from '../fields.ts';
import { normalizeActions } from '../locked-action.ts';
import { normalizeSide } from '../sides.ts';
import type {
  CompetitionResultPayload,
  KarveltActions,
  LockedCompetitionResult,
  OnlineBattleState,
  OnlineResolvedTurn,
  OnlineReviewState,
  OnlineTurnResult,
  OnlineTurnState,
  Plans,
  PostBattleComment,
  RoomMode,
  SettlementMarks,
  SpectatorFrame,
} from '../types.ts';
import { readSeatCharacter, readSeatCharacters } from './characters.ts';
import { normalizeCompetitionType, readWinnerSide, TEAM_MODES } from './kinds.ts';
import { turnIdOf } from './phases.ts';

/**
 * An object known to be a record, though its fields are still unknown. The readers here build new
 * objects from it field by field. A few nested values, such as resourceState, lastAiDebug and a
 * well-formed initiative, are handed on as the same object, so changing them later also changes
 * the input.
 */
type Sent = Readonly<JsonRecord>;
/**
 * Seats that can vote, comment or report. It holds neither 'server' nor 'spectator'; readers that
 * accept those add them to a copy.
 */
const SEAT_SIDES = [...DUEL_SIDES, ...KARVELT_SLOTS];

/**
 * The round must already be normalized, because a turn sent without an id gets one derived from
 * it. Both locks are filled even when none were sent. The room reader merges them into the seats
 * afterwards, so a lock recorded only here still counts. A result that is no record becomes null,
 * meaning that the turn has none yet.
 */
export function readTurnState(sent: Sent, round: number): OnlineTurnState {
  return {
    turnId: firstText(sent.turnId, turnIdOf(round)),
    phase: firstText(sent.phase, 'selecting'),
    actions: readPlans(sent.actions),
    locks: recordFor(DUEL_SIDES, (side) => Boolean(recordOf(sent.locks)[side])),
    result: isRecord(sent.result) ? readTurnResult(sent.result) : null,
    aiStatus: firstText(sent.aiStatus),
    karveltActions: readKarveltActions(sent.karveltActions),
    bossActions: normalizeActions(sent.bossActions),
  };
}

/**
 * The mode is the room's, not the one in the sent state, so schema and teamMode cannot disagree
 * with the room. Optional parts are spread in rather than assigned. When resourceState is a
 * string, for example, isRecord gives false, and spreading false adds no key at all.
 */
export function readBattleState(sent: Sent, mode: RoomMode): OnlineBattleState {
  return {
    schema: mode === 'karvelt' ? 'vesk-online-karvelt-state-v1' : 'vesk-online-battle-state-v1',
    battleId: firstText(sent.battleId),
    battleSeed: firstText(sent.battleSeed),
    round: wholeNumber(sent.round, 1),
    mode,
    teamMode: TEAM_MODES[mode],
    ...readFields(sent, ['players'], (both) => readBoth(both, readSeatCharacters)),
    ...readFields(sent, ['teams'], (both) => readBoth(both, readTeam)),
    ...readFields(sent, ['karveltBattleMode'], normalizeKarveltChallengeMode),
    ...readFields(sent, ['karveltRoster'], readRoster),
    ...readFields(sent, ['karveltActions'], readKarveltActions),
    ...readFields(sent, ['bossActions', 'morvaneActions'], normalizeActions),
    ...(isRecord(sent.resourceState) && { resourceState: sent.resourceState }),
    ...readFields(sent, ['authoritativeTurn'], wholeNumber),
    ...readFields(sent, ['authoritativeReporterSide'], (side) => memberOf([...SEAT_SIDES, 'server'], side)),
    ...readFields(sent, ['turnSeed'], firstText),
    ...readSettlementMarks(sent),
  };
}

/**
 * Builds a full review even from an empty record: texts, vote maps and comments get their empty
 * forms, the other parts null. Votes and comments are picked by known seat, so entries under other
 * keys are dropped. lastAiDebug is only checked for being a record, so its readers cannot rely on
 * its inner form.
 */
export function readReviewState(sent: Sent): OnlineReviewState {
  const { lastAiDebug, lastResolvedTurn, competitionResult } = sent;
  return {
    winnerSide: readWinnerSide(sent.winnerSide),
    summary: firstText(sent.summary),
    rematchVotes: readFields(recordOf(sent.rematchVotes), SEAT_SIDES, Boolean),
    resetVotes: readFields(recordOf(sent.resetVotes), SEAT_SIDES, Boolean),
    lastAiDebug: isRecord(lastAiDebug) ? lastAiDebug : null,
    lastResolvedTurn: isRecord(lastResolvedTurn) ? readResolvedTurn(lastResolvedTurn) : null,
    aiBattleSummary: firstText(sent.aiBattleSummary),
    competitionResult: readLockedResult(recordOf(competitionResult)),
    postBattleComments: readFields(
      recordOf(sent.postBattleComments),
      [...SEAT_SIDES, 'spectator'],
      readComment,
    ),
  };
}

/**
 * Takes unknown because the turn state and the battle state both pass their raw field. Keys that
 * are no karvelt slot are dropped.
 */
export function readKarveltActions(sent: unknown): KarveltActions {
  return readFields(recordOf(sent), KARVELT_SLOTS, normalizeActions);
}

/**
 * Cuts a reported result to bounded texts and fills gaps from neighbouring fields: summary and
 * aiSummary stand in for each other. endingRound uses ||, so 0 counts as missing: endingRound 0
 * with round 7 gives 7, while endingRound -3 is kept by || and then raised to 0. The archive keeps
 * its newest end, so of 25 turns the first 5 go. readLockedResult builds on this, so a new field
 * here also appears in locked results.
 */
export function buildCompetitionResultPayload(input: unknown): CompetitionResultPayload {
  const sent = recordOf(input);
  return {
    winnerSide: readWinnerSide(sent.winnerSide),
    matchId: cutText(160, sent.matchId),
    competitionType: normalizeCompetitionType(sent.competitionType),
    endingRound: Math.max(0, toNumber(sent.endingRound || sent.round)),
    summary: cutText(2000, sent.summary, sent.aiSummary),
    aiSummary: cutText(2000, sent.aiSummary, sent.summary),
    postBattleComment: cutText(160, sent.postBattleComment),
    reporterSide: normalizeSide(sent.reporterSide),
    reportSource: cutText(80, sent.reportSource, 'client_battle_result'),
    resultType: cutText(40, sent.resultType),
    leftName: cutText(80, sent.leftName),
    rightName: cutText(80, sent.rightName),
    endReason: cutText(120, sent.endReason),
    turnArchive: listOf(sent.turnArchive).slice(-20),
  };
}

/**
 * Calls the reader once for each duel side, also when the side or the whole record is missing. The
 * reader must therefore accept undefined and supply the default itself.
 */
function readBoth<Value>(sent: unknown, read: (value: unknown) => Value) {
  return recordFor(DUEL_SIDES, (side) => read(recordOf(sent)[side]));
}

function readPlans(sent: unknown): Plans {
  return readBoth(sent, normalizeActions);
}

/**
 * Only 'ally' is recognised; a missing or unknown slot becomes 'main', so no member is lost over
 * its slot. The const assertion keeps the literal type.
 */
function readTeam(sent: unknown) {
  return recordsOf(sent).map((member) => ({
    slot: memberOf(['ally'], member.slot) ?? ('main' as const),
    ...readSeatCharacter(member),
  }));
}

/**
 * Unlike readTeam, there is no default slot: a member whose slot is unknown yields an empty list,
 * which flatMap removes. The others keep the order in which they were sent, and two members naming
 * the same slot both stay.
 */
function readRoster(sent: unknown): OnlineBattleState['karveltRoster'] {
  return recordsOf(sent).flatMap((member) => {
    const slot = memberOf(KARVELT_SLOTS, member.slot);
    const player = { playerId: firstText(member.playerId), displayName: firstText(member.displayName) };
    return slot ? [{ slot, ...player, ...readSeatCharacter(member) }] : [];
  });
}

/**
 * Marks that the battle state and a resolved turn have in common, read in one place so that both
 * accept the same values.
 */
function readSettlementMarks(sent: Sent): SettlementMarks {
  return {
    ...readFields(sent, ['authoritativeResolverSide'], readResolver),
    ...(isRecord(sent.spectatorFrame) && { spectatorFrame: readFrame(sent.spectatorFrame) }),
    ...readFields(sent, ['stateHash', 'resolutionId'], firstText),
  };
}

/**
 * frameId and published are filled in when missing; actions and initiative stay optional.
 */
function readFrame(sent: Sent): SpectatorFrame {
  return {
    frameId: firstText(sent.frameId),
    published: Boolean(sent.published),
    ...readFields(sent, ['actions'], readPlans),
    ...(initiativeShape(sent.initiative) && { initiative: sent.initiative }),
  };
}

/**
 * The result here is an object in every case, built from an empty record if need be, whereas the
 * result in the turn state may be null.
 */
function readResolvedTurn(sent: Sent): OnlineResolvedTurn {
  return {
    turn: wholeNumber(sent.turn),
    source: firstText(sent.source),
    actions: readPlans(sent.actions),
    result: readTurnResult(recordOf(sent.result)),
    ...readFields(sent, ['clientLocalResolutionRequired'], Boolean),
    ...readSettlementMarks(sent),
  };
}

/**
 * Only summary is sure to be present, so readers must expect the other fields to be missing.
 * winnerHint is limited to the two duel sides.
 */
function readTurnResult(sent: Sent): OnlineTurnResult {
  return {
    summary: firstText(sent.summary),
    ...readFields(sent, ['source', 'leftEffect', 'rightEffect'], firstText),
    ...readFields(sent, ['actions'], readPlans),
    ...(initiativeShape(sent.initiative) && { initiative: sent.initiative }),
    ...readFields(sent, ['winnerHint'], (side) => memberOf(DUEL_SIDES, side)),
    ...readFields(sent, ['authoritativeResolverSide'], readResolver),
    ...readFields(sent, ['clientLocalResolutionRequired'], Boolean),
  };
}

/**
 * Narrower than authoritativeReporterSide in the battle state: a karvelt slot is accepted there
 * but not here.
 */
function readResolver(side: unknown) {
  return memberOf([...DUEL_SIDES, 'server'], side);
}

/**
 * The locked flag decides alone. An empty record has none, which is why readReviewState may pass
 * recordOf of a missing result and still get null. The payload goes through the same limits as a
 * fresh report, and locked is then written as true whatever truthy value was sent.
 */
function readLockedResult(sent: Sent): LockedCompetitionResult | null {
  if (!sent.locked) return null;
  return {
    ...buildCompetitionResultPayload(sent),
    locked: true,
    reportedAt: wholeNumber(sent.reportedAt),
    reporterPlayerId: firstText(sent.reporterPlayerId),
  };
}

/**
 * Undefined stands for no comment, as opposed to a comment with empty text.
 */
function readComment(sent: unknown): PostBattleComment | undefined {
  if (!isRecord(sent)) return undefined;
  const { side, playerId, at } = sent;
  return {
    side: normalizeSide(side),
    playerId: firstText(playerId),
    text: firstText(sent.text),
    at: wholeNumber(at),
  };
}

/**
 * Serves as a type guard, not as a reader: it repairs nothing. An initiative that does not pass is
 * left out as a whole, so whoever finds one can rely on its fields without further checks.
 */
const initiativeShape = record<InitiativeState>({
  round: number,
  firstSide: oneOf(...DUEL_SIDES),
  secondSide: oneOf(...DUEL_SIDES),
  leftInvestment: number,
  rightInvestment: number,
  leftTieScore: number,
  rightTieScore: number,
  reason: text,
  firstCeCostScale: number,
  secondIncomingDamageScale: number,
});

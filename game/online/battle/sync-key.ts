// One text of all in a room that matters to its battle. A poll that brings the same text brings nothing new.
import { type JsonRecord, recordOf, recordsOf } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { DUEL_SIDES } from '../../duel/types.ts';
import type { OnlineSide } from '../sides.ts';
import type { OnlineRoom } from '../types.ts';
import { signPrivateHand } from './hands.ts';

/**
 * Joins the room's status, locks, chosen cards, last result, private hand and a shortened resource
 * record into one string. Where both exist, the battle state goes before the last resolved turn. A
 * value not listed here can change without changing the key, so anything new that must cause a
 * refresh has to be added.
 */
export function buildOnlineRoomRuntimeSyncKey(room: OnlineRoom, seat: OnlineSide): string {
  const { turnState, battleState, reviewState, privateState } = room;
  const resolved = reviewState.lastResolvedTurn;
  const record = battleState?.resourceState ?? {};
  const [newest] = recordsOf(record.duelLog);
  // Missing values become empty text when joined, so they keep their place between the bars and
  // the later ones do not shift.
  return [
    ...[room.roomId, room.mode, room.teamMode, room.phase, room.round, room.viewerSide || seat],
    ...[battleState?.battleSeed, turnState.turnId, turnState.phase],
    ...[`L${+turnState.locks.left}`, `R${+turnState.locks.right}`, room.localPendingLock ? 'LP1' : 'LP0'],
    ...DUEL_SIDES.map((side) => turnState.actions[side].map(({ actionId }) => actionId).join(',')),
    ...[resolved?.turn, resolved?.source, resolved?.result.summary],
    (battleState?.spectatorFrame ?? resolved?.spectatorFrame)?.frameId,
    battleState?.stateHash || resolved?.stateHash,
    battleState?.resolutionId || resolved?.resolutionId,
    ...[battleState?.authoritativeTurn, battleState?.authoritativeReporterSide],
    privateState && signPrivateHand(privateState),
    signResources(record),
    JSON.stringify([newest?.title, newest?.detail, recordOf(record.lastRoundMemo).round]),
    ...[reviewState.winnerSide, reviewState.aiBattleSummary],
    ...room.karveltPlayers.flatMap(({ playerId, characterId, characterLocked }, index) => [
      ...[`D${index + 1}`, playerId, characterId, +characterLocked],
    ]),
  ].join('|');
}

/**
 * Counted in characters of the JSON text. What lies beyond has no effect on the signature, which
 * is why order matters: fighters first, then the names of SIGNED from the top.
 */
const SIGNATURE_LIMIT = 1800;
const SIGNED = [
  'distanceState',
  'domainProfileStates',
  'domainSubPhase',
  'domainTrialContext',
  'counterState',
  'special',
  'customAtomicState',
  'blimmerathProxy',
  'specialConstitutionState',
  'specialConstitutionRandomCounter',
  'resolvedHandActionIds',
];

/** Of the record as it came: it is read only when it is taken back. */
function signResources(record: Readonly<JsonRecord>): string {
  // Inside an array JSON writes undefined as null, so an absent member still holds its position
  // and cannot be confused with its neighbour.
  const parts = [signFighter(record.p1), signFighter(record.p2), ...SIGNED.map((name) => record[name])];
  return JSON.stringify(parts).slice(0, SIGNATURE_LIMIT);
}

function signFighter(sent: unknown): unknown[] {
  const { hp, ce, domain, statusEffects } = recordOf(sent);
  const { load, active } = recordOf(domain);
  // Gauges are rounded, so hp going from 99.6 to 100.2 signs as 100 both times. Of a status only
  // id, value and rounds count, and the order of the list counts too.
  return [
    ...[hp, ce, load].map((gauge) => Math.round(toNumber(gauge))),
    active,
    ...recordsOf(statusEffects).map(({ id, value, rounds }) => [id, value, rounds]),
  ];
}

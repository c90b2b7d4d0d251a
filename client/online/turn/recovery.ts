// A lock was refused as stale, or never answered. The room as it is now tells what has become of it.
import { recordOf } from '../../../game/base/json.ts';
import type { DuelSide } from '../../../game/duel/types.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { isTurnLockedOnServer } from '../connection/locks.ts';
import { debugDetailOf, onlineMessageOf } from '../errors.ts';

/**
 * The two outcomes after which nothing is sent again: the room holds the lock, or the turn is
 * past.
 */
type Settled = 'accepted' | 'advanced';

/**
 * The fallback where no code is given. Case does not matter: "Stale turn", "stale battle command"
 * and "回合已过期" all match.
 */
const STALE_TURN = /stale\s+(turn|battle\s+command)|回合.*(过期|变化)/i;
const REVISION_CONFLICT = /battle\s+revision\s+conflict|战斗.*版本.*冲突/i;

export function isStaleTurnLockError(error: unknown): boolean {
  // An error without a status is taken as 409, so its code or text decides alone. With a status of
  // 500 even a matching text does not count as stale.
  const { status = 409 } = debugDetailOf(error);
  const isOtherTurn = codeOf(error) === 'STALE_TURN' || STALE_TURN.test(onlineMessageOf(error));
  return status === 409 && (isOtherTurn || isBattleRevisionConflictError(error));
}

function isBattleRevisionConflictError(error: unknown): boolean {
  return codeOf(error) === 'BATTLE_REVISION_CONFLICT' || REVISION_CONFLICT.test(onlineMessageOf(error));
}

/**
 * The code reported by the server goes before one on the error object itself.
 */
const codeOf = (error: unknown): unknown => debugDetailOf(error).serverCode || recordOf(error).code;

export function classifyStaleTurnLockRecovery(
  error: unknown,
  submitted: OnlineRoom,
  fresh: OnlineRoom,
  side: DuelSide,
): Settled | 'retry' | 'fail' {
  if (!isStaleTurnLockError(error)) return 'fail';
  // A second try makes sense only if something has changed: the turn id, or the battle revision
  // within the same turn. A stale refusal with neither would meet the same answer again and ends
  // as 'fail'.
  const mayHoldNow = !isSameTurn(submitted, fresh) || isBattleRevisionConflictError(error);
  return settledAs(submitted, fresh, side) ?? (mayHoldNow ? 'retry' : 'fail');
}

export function classifyTimedOutTurnLockRecovery(
  submitted: OnlineRoom,
  fresh: OnlineRoom,
  side: DuelSide,
): Settled | 'retry_same_request' | 'retry_new_request' {
  // Submitted in round 3 as turn t1: a fresh room in round 3, still selecting and without the
  // lock, gives the same request for t1 and a new one for t2. In round 4 it is 'advanced' and
  // nothing is sent.
  return (
    settledAs(submitted, fresh, side) ??
    (isSameTurn(submitted, fresh) ? 'retry_same_request' : 'retry_new_request')
  );
}

function settledAs(submitted: OnlineRoom, fresh: OnlineRoom, side: DuelSide): Settled | undefined {
  // Asked first, so a lock that the room holds counts as accepted even if the phase has already
  // moved on.
  if (isTurnLockedOnServer(fresh, side)) return 'accepted';
  return fresh.round !== submitted.round || fresh.phase !== 'turn_selecting' ? 'advanced' : undefined;
}

/**
 * Compares the turn ids alone; a change of round is settledAs's concern.
 */
function isSameTurn(one: OnlineRoom, other: OnlineRoom): boolean {
  return one.turnState.turnId === other.turnState.turnId;
}

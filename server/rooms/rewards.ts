// What a battle's result earns: points and AI credits. A write that the disk refuses stays owed, also over a restart,
// and is tried again with the next request.
import { list, number, oneOf, optional, record, text } from '../../game/base/shape.ts';
import { DUEL_SIDES } from '../../game/duel/types.ts';
import { otherSide } from '../../game/online/sides.ts';
import { rewardBattle } from '../ai/ledger.ts';
import { openReserve } from '../disk.ts';
import { bookDay, bookStanding, type PointsMatch } from './booking.ts';
import type { BattleResult } from './hall.ts';

interface Debt extends PointsMatch {
  owed: 'points' | 'credits';
  battleId: string;
  /** By how much the score has changed, once that is written. */
  change?: number;
}

const reserve = openReserve(
  'owed',
  list(
    record<Debt>({
      owed: oneOf('points', 'credits'),
      battleId: text,
      cardId: text,
      opponentId: text,
      power: number,
      opponentPower: number,
      outcome: oneOf('win', 'loss', 'draw'),
      at: number,
      change: optional(number),
    }),
  ),
);
let debts: Debt[] | undefined;

/** Answers how the scores have changed, by card id. */
export function payRewards(result: BattleResult): ReadonlyMap<string, number> {
  const earned = debtsOf(result);
  const owed = earned.filter((debt) => !pay(debt));
  for (const { battleId, cardId } of owed)
    process.stderr.write(`对局 ${battleId} 的结果尚未记入 ${cardId.slice(0, 6)}…，稍后重试。\n`);
  if (owed.length > 0) keep([...(debts ?? []), ...owed]);
  return new Map(earned.flatMap(({ cardId, change }) => (change === undefined ? [] : [[cardId, change]])));
}

export function payDebts(): void {
  debts ??= reserve.read() ?? [];
  if (debts.length === 0) return;
  const before = JSON.stringify(debts);
  const left = debts.filter((debt) => !pay(debt));
  if (JSON.stringify(left) !== before) keep(left);
}

function keep(left: Debt[]): void {
  debts = left;
  reserve.write(left);
}

/** Whether all of it is written. */
function pay(debt: Debt): boolean {
  try {
    if (debt.owed === 'credits') rewardBattle(debt.cardId, 'online', debt.battleId, Date.now());
    else {
      debt.change ??= bookStanding(debt);
      bookDay(debt, debt.change);
    }
    return true;
  } catch {
    return false; // the disk is full, or away
  }
}

/** Credits are for a battle between two different cards that was fought to its end. */
function debtsOf({ sides, winnerSide, isForfeit, isForPoints, battleId, at }: BattleResult): Debt[] {
  const { left, right } = sides;
  const earnsCredits = !isForfeit && left.cardId && right.cardId && left.cardId !== right.cardId;
  return DUEL_SIDES.filter((side) => sides[side].cardId).flatMap((side) => {
    const [own, other] = [sides[side], sides[otherSide(side)]];
    const isDecided = winnerSide === 'left' || winnerSide === 'right';
    const debt = {
      cardId: own.cardId,
      opponentId: other.cardId,
      power: own.power,
      opponentPower: other.power,
      outcome: isDecided ? (winnerSide === side ? 'win' : 'loss') : 'draw',
      at,
      battleId,
    } as const;
    return [
      ...(isForPoints ? [{ ...debt, owed: 'points' } as const] : []),
      ...(earnsCredits ? [{ ...debt, owed: 'credits' } as const] : []),
    ];
  });
}

// What a battle's result earns: points and AI credits. A write that the disk refuses stays owed, and is tried again
// with the next request.
import { rewardBattle } from '../ai/ledger.ts';
import { bookingsOf, type Write } from './booking.ts';
import type { BattleResult } from './hall.ts';

/** Each is one card's writes, to be made in their order. */
let debts: Write[][] = [];

export function payRewards(result: BattleResult): void {
  debts.push(...(result.isForPoints ? bookingsOf(result, result.at) : []), ...creditGrantsOf(result));
  payDebts();
}

export function payDebts(): void {
  debts = debts.map(makeWrites).filter((owed) => owed.length > 0);
}

/** Answers those from the first that failed on. */
function makeWrites(writes: Write[]): Write[] {
  for (const [place, write] of writes.entries())
    try {
      write();
    } catch (error) {
      process.stderr.write(`对局结果尚未入账，稍后重试：${String(error)}\n`);
      return writes.slice(place);
    }
  return [];
}

/** For a battle between two different cards that was fought to its end. */
function creditGrantsOf({ sides: { left, right }, isForfeit, battleId }: BattleResult): Write[][] {
  if (isForfeit || !left.cardId || !right.cardId || left.cardId === right.cardId) return [];
  return [left, right].map(({ cardId }) => [() => rewardBattle(cardId, 'online', battleId, Date.now())]);
}

// Every card's AI credits. Each change is read, decided and on the disk in one step. Answers are paid when they come;
// until then their price is held back, so that two requests at once cannot spend the same credit.
import { appendLimited } from '../../game/base/lists.ts';
import { list, number, oneOf, record, text } from '../../game/base/shape.ts';
import { dayInChina } from '../../game/base/time.ts';
import { openTable } from '../disk.ts';

const DAILY_BALANCE = 10;
const GRANTS_A_DAY = 2;
const REWARDS = { online: 10, solo: 5, velin: 12 } as const;
/** Months of rewards at six a day. */
const REMEMBERED_BATTLES = 1000;

export type RewardKind = keyof typeof REWARDS;
export type Reward =
  { ok: true; granted: number; credits: number } | { ok: false; reason: 'already-rewarded' | 'daily-limit' };

interface Purse {
  credits: number;
  /** The day in China for which the balance was topped up and the grants count. */
  day: string;
  grants: RewardKind[];
  rewardedBattles: string[];
}

const purses = openTable(
  'ai-credits',
  record<Purse>({
    credits: number,
    day: text,
    grants: list(oneOf('online', 'solo', 'velin')),
    rewardedBattles: list(text),
  }),
);

export const creditsOf = (cardId: string, now: number): number => purseOf(cardId, now).credits;

/** By card, what the requests under way will cost. A server that stops in the middle of them has taken nothing. */
const held = new Map<string, number>();

/** Keeps the price of an answer ready. False when the card has too few beside what it has asked already. */
export function holdCredits(cardId: string, price: number, now: number): boolean {
  const others = held.get(cardId) ?? 0;
  if (creditsOf(cardId, now) < others + price) return false;
  held.set(cardId, others + price);
  return true;
}

/** The answer has come, or none will. */
export function releaseCredits(cardId: string, price: number, isAnswered: boolean, now: number): void {
  const others = (held.get(cardId) ?? 0) - price;
  if (others > 0) held.set(cardId, others);
  else held.delete(cardId);
  if (!isAnswered) return;
  const purse = purseOf(cardId, now);
  purses.set(cardId, { ...purse, credits: purse.credits - price });
}

export function rewardBattle(cardId: string, kind: RewardKind, battleId: string, now: number): Reward {
  const purse = purseOf(cardId, now);
  if (purse.rewardedBattles.includes(battleId)) return { ok: false, reason: 'already-rewarded' };
  if (purse.grants.filter((granted) => granted === kind).length >= GRANTS_A_DAY)
    return { ok: false, reason: 'daily-limit' };
  const credits = purse.credits + REWARDS[kind];
  purses.set(cardId, {
    ...purse,
    credits,
    grants: [...purse.grants, kind],
    rewardedBattles: appendLimited(purse.rewardedBattles, battleId, REMEMBERED_BATTLES),
  });
  return { ok: true, granted: REWARDS[kind], credits };
}

/** As it stands today. A new day is written down with its first change. */
function purseOf(cardId: string, now: number): Readonly<Purse> {
  const [day, kept] = [dayInChina(now), purses.get(cardId)];
  if (kept?.day === day) return kept;
  const credits = Math.max(kept?.credits ?? 0, DAILY_BALANCE);
  return { credits, day, grants: [], rewardedBattles: kept?.rewardedBattles ?? [] };
}

// One row of the leaderboard, as the server keeps it and the page draws it. The server cannot replay a run: it
// bounds every field and believes the rest.
import { type JsonRecord, listOf, recordsOf } from '../base/json.ts';
import { clamp, roundTo, toNumber } from '../base/numbers.ts';
import { normalizeText } from '../base/text.ts';
import { ROSTER_SIZE } from './challenge.ts';
import { LONGEST_NAME } from './roster.ts';

export const LONGEST_MESSAGE = 48;
export const NAMELESS_CARD = '未命名登录卡';
export const KARVELT_FORMULA_VERSION = 5;

export type KarveltBoardEntry = ReturnType<typeof readKarveltBoardEntry>;

/** Reads a submission too. What is missing is 0 or empty. */
export function readKarveltBoardEntry(written: Readonly<JsonRecord>) {
  return {
    nickname: readName(written.nickname) || NAMELESS_CARD,
    message: readName(written.message, LONGEST_MESSAGE),
    mode: written.mode === 'online' ? ('online' as const) : ('solo' as const),
    roster: listOf(written.roster)
      .slice(0, ROSTER_SIZE)
      .map((name) => readName(name)),
    customRosterCount: readCount(written.customRosterCount, ROSTER_SIZE),
    score: readCount(written.score),
    totalCombatPower: readCount(written.totalCombatPower),
    totalDamageTaken: readCount(written.totalDamageTaken),
    totalRounds: readCount(written.totalRounds),
    deaths: readCount(written.deaths, ROSTER_SIZE),
    damageShares: recordsOf(written.damageShares)
      .slice(0, ROSTER_SIZE)
      .map(({ index, name, percent }) => ({
        index: readCount(index, ROSTER_SIZE - 1),
        name: readName(name),
        percent: roundTo(clamp(toNumber(percent), 0, LARGEST), 2),
      })),

    maxRawDamage: readCount(written.maxRawDamage),
    maxRawDamageOwnerName: readName(written.maxRawDamageOwnerName),
    maxRawDamageAction: readName(written.maxRawDamageAction),
    maxRawDamageRound: readCount(written.maxRawDamageRound),
    totalRawDamageDealt: readCount(written.totalRawDamageDealt),

    failures: readCount(written.failures),
    bestBossLife: readCount(written.bestBossLife, 2) || 1,
    bestBossHpLeft: readCount(written.bestBossHpLeft),
    bestRawDamage: readCount(written.bestRawDamage),
    updatedAt: readName(written.updatedAt || written.submittedAt),
  };
}

/**
 * The weaker the team, the higher the score; damage, rounds and deaths take a fifth at most. Each challenger who
 * bends the rules of the fight makes the team count a quarter stronger.
 */
export function scoreKarveltWin(entry: KarveltBoardEntry, overpowered: number): number {
  const power = entry.totalCombatPower * (1 + overpowered / 4);
  const losses = entry.totalDamageTaken / 50_000 + entry.totalRounds / 1000 + entry.deaths / 100;
  return Math.round(((100_000 * 5000) / (5000 + power)) * (1 - Math.min(0.2, losses)));
}

const LARGEST = 999_999_999;

function readCount(value: unknown, most = LARGEST): number {
  return clamp(Math.round(toNumber(value)), 0, most);
}

/** Trimmed again behind the cut: a stored row must read the same a second time. */
function readName(value: unknown, longest = LONGEST_NAME): string {
  return typeof value === 'string' ? normalizeText(value).slice(0, longest).trimEnd() : '';
}

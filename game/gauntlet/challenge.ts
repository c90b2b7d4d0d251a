// The numbers of the gauntlet: how the five come on, what each of them can take, and how tough the boss is.
import { clamp, roundTo, toNumber } from '../base/numbers.ts';
import { toSafeText } from '../base/text.ts';
import type { DuelBattle, KarveltChallengeMode } from '../duel/types.ts';

const WHEEL_WORDS: readonly string[] = ['wheel', 'gauntlet', 'rotate', '车轮战'];
const CHALLENGER_HP = 360;
const ROSTER_SIZE = 5;
const HP_FOR_EACH_FURTHER_PLAYER = 0.18;

export function normalizeKarveltChallengeMode(value: unknown): KarveltChallengeMode {
  return WHEEL_WORDS.includes(toSafeText(value).trim().toLowerCase()) ? 'wheel' : 'raid';
}

export function getKarveltChallengeModeLabel(value: unknown): string {
  return normalizeKarveltChallengeMode(value) === 'wheel' ? '车轮战' : '五人一起上';
}

/** Also true of a battle that is no gauntlet at all: ask for the gauntlet first. */
export function isKarveltRaidBattle({ karveltGauntlet }: DuelBattle): boolean {
  return karveltGauntlet?.challengeMode !== 'wheel';
}

/** On the HP of both of the boss's lives. */
export function getKarveltOnlineHpMultiplier(team: { online?: boolean; humanPlayerCount?: unknown }): number {
  if (!team.online) return 1;
  const players = clamp(Math.floor(toNumber(team.humanPlayerCount, 1)), 1, ROSTER_SIZE);
  return roundTo(1 + HP_FOR_EACH_FURTHER_PLAYER * (players - 1), 2);
}

/** An evaluated profile says nothing of HP; one that a room sent may. */
export interface ChallengerHp {
  maxHp?: unknown;
  hp?: unknown;
  computedHp?: unknown;
  resourceState?: { maxHp?: unknown };
}

export function getKarveltRosterBaseHp(profile: ChallengerHp & { name?: string }): number {
  const { maxHp, hp, computedHp, resourceState } = profile;
  const written = maxHp || hp || computedHp || resourceState?.maxHp;
  return Math.max(1, Math.round(toNumber(written) || CHALLENGER_HP));
}

/** Online, the player has a seat of his own. Otherwise he plays whoever is on the field. */
export function getKarveltLocalPlayerIndex({ karveltGauntlet }: DuelBattle): number {
  if (!karveltGauntlet) return 0;
  const seat = /^karvelt([1-5])$/.exec(karveltGauntlet.onlinePlayerSide);
  return seat ? Number(seat[1]) - 1 : karveltGauntlet.currentIndex;
}

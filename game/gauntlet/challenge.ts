// The numbers of the gauntlet: how the five come on, what each of them can take, and how tough the boss is.
import { clamp, roundTo, toNumber } from '../base/numbers.ts';
import { toSafeText } from '../base/text.ts';
import type { DuelBattle, KarveltChallengeMode, KarveltGauntlet } from '../duel/types.ts';

export const KARVELT_SLOTS = ['karvelt1', 'karvelt2', 'karvelt3', 'karvelt4', 'karvelt5'] as const;
export const ROSTER_SIZE = KARVELT_SLOTS.length;

const WHEEL_WORDS: readonly string[] = ['wheel', 'gauntlet', 'rotate', '车轮战'];
const CHALLENGER_HP = 360;
const HP_FOR_EACH_FURTHER_PLAYER = 0.18;

export function normalizeKarveltChallengeMode(value: unknown): KarveltChallengeMode {
  return WHEEL_WORDS.includes(toSafeText(value).trim().toLowerCase()) ? 'wheel' : 'raid';
}

export function getKarveltChallengeModeLabel(value: unknown): string {
  return normalizeKarveltChallengeMode(value) === 'wheel' ? '车轮战' : '五人一起上';
}

/** A battle of which it is known that it is a gauntlet. */
export type GauntletBattle = DuelBattle & { karveltGauntlet: KarveltGauntlet };

export function isGauntletBattle(battle: DuelBattle | null): battle is GauntletBattle {
  return battle?.karveltGauntlet !== undefined;
}

export function isKarveltRaidBattle({ karveltGauntlet }: GauntletBattle): boolean {
  return karveltGauntlet.challengeMode === 'raid';
}

export function clampHumanPlayerCount(count: unknown): number {
  return clamp(Math.floor(toNumber(count, 1)), 1, ROSTER_SIZE);
}

/** On the HP of both of the boss's lives. */
export function getKarveltOnlineHpMultiplier(team: { online?: boolean; humanPlayerCount?: unknown }): number {
  if (!team.online) return 1;
  const players = clampHumanPlayerCount(team.humanPlayerCount);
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
  return findSeatIndex(karveltGauntlet.onlinePlayerSide) ?? karveltGauntlet.currentIndex;
}

/** Nothing for a spectator. */
export function findSeatIndex(side: string): number | undefined {
  const index = KARVELT_SLOTS.map(String).indexOf(side);
  return index < 0 ? undefined : index;
}

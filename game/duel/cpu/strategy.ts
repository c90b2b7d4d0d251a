// What the CPU is after in this turn, and what that makes it value in a card.
import { sum } from '../../base/numbers.ts';
import type { CpuStrategy } from '../types.ts';

/** All that a strategy knows of a fighter. The game server is told no more than this. */
export interface Standing {
  hp: number;
  maxHp: number;
  ce: number;
  maxCe: number;
  domainActive: boolean;
  domainAccess: boolean;
}

export interface StrategyWeights {
  damage: number;
  block: number;
  /** Of the cursed energy that a card spends, and of what is left after it. */
  ceUse: number;
  conserve: number;
  domain: number;
  support: number;
  risk: number;
}

// biome-ignore format: a table
export const STRATEGY_WEIGHTS: Readonly<Record<CpuStrategy, Readonly<StrategyWeights>>> = {
  KILL:    { damage: 1.85, block: 0.08, ceUse: 0.22, conserve: -0.18, domain: 0.4,  support: 0.05, risk: 0.05 },
  DOMAIN:  { damage: 0.78, block: 0.5,  ceUse: 0.22, conserve: -0.08, domain: 6.5,  support: 0.82, risk: -0.08 },
  TEMPO:   { damage: 1.05, block: 0.35, ceUse: 0.22, conserve: -0.05, domain: 0.45, support: 0.3,  risk: -0.08 },
  DEFENSE: { damage: 0.5,  block: 1.25, ceUse: 0.16, conserve: 0.08,  domain: 0.25, support: 0.45, risk: -0.35 },
  VALUE:   { damage: 0.72, block: 0.42, ceUse: -0.1, conserve: 0.62,  domain: 0.15, support: 0.38, risk: -0.28 },
  BALANCE: { damage: 0.9,  block: 0.62, ceUse: 0.14, conserve: 0.16,  domain: 0.32, support: 0.28, risk: -0.12 },
};

/** Over the whole hand, whether a card can be played or not. */
export function chooseDuelCpuStrategy(
  own: Standing,
  other: Standing,
  cards: readonly { expectedDamage: number; isExpansion: boolean }[],
): CpuStrategy {
  const mayClash = !own.domainActive && own.domainAccess && other.domainAccess;
  if (mayClash && cards.some((card) => card.isExpansion)) return 'DOMAIN';
  if (other.hp > 0 && sum(cards.map((card) => card.expectedDamage)) >= 1.02 * other.hp) return 'KILL';
  if (hpShareOf(own) <= 0.36) return 'DEFENSE';
  if (ceShareOf(own) <= 0.24) return 'VALUE';
  return own.hp - other.hp > 80 && ceShareOf(own) >= 0.45 ? 'TEMPO' : 'BALANCE';
}

/** How many cards the strategy likes to play, of the `count` that it could. */
export function getDuelCpuTargetSelectionCount(
  strategy: CpuStrategy,
  own: Standing,
  count: number,
  canBlock: boolean,
): number {
  const ceShare = ceShareOf(own);
  const wishes: Record<CpuStrategy, number> = {
    KILL: 3,
    DOMAIN: 3,
    TEMPO: 3,
    DEFENSE: canBlock ? 3 : 2,
    VALUE: ceShare < 0.12 ? 1 : 2,
    BALANCE: ceShare < 0.16 ? 2 : 3,
  };
  return Math.min(count, wishes[strategy]);
}

export function hpShareOf({ hp, maxHp }: Standing): number {
  return maxHp > 0 ? hp / maxHp : 1;
}

/** A fighter without cursed energy is never short of it. */
export function ceShareOf({ ce, maxCe }: Standing): number {
  return maxCe > 0 ? ce / maxCe : 1;
}

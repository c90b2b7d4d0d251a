// The CPU's own guess at a card between two fighters. It is rougher than the roll that a played card gets, and it
// distrusts a blow that is likely to miss.
import { clamp, roundTo, sum } from '../../../base/numbers.ts';
import { collectDuelActionSearchText, oncePerWording, wordTest } from '../../actions/words.ts';
import { type AccuracyProfileConfig, getDuelAccuracyProfileConfig } from '../../damage/accuracy.ts';
import { getDuelMartialScoreForEvasion, normalizeRate } from '../../damage/hit-rates.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import { findStatus } from '../../statuses.ts';
import type { DuelAction, DuelResource, HandCard } from '../../types.ts';
import { getBattleDirectCardSettlement } from '../rights/settlement-preview.ts';
import {
  getCpuBlockPriority,
  getCpuDamagePriority,
  getCpuHealingPriority,
  isDuelCpuAttackAction,
} from './priorities.ts';

export interface CardEstimate {
  /** If it hits. */
  damage: number;
  hitRate: number;
  expectedDamage: number;
  block: number;
  healing: number;
}

/** Below this hit rate a blow counts for less than its average. */
export const RELIABLE_HIT_RATE = 0.7;

/** By the lead in martial arts, from five ranks behind to four ahead. */
const BASE_HIT_RATES = [0.25, 0.32, 0.4, 0.49, 0.58, 0.66, 0.73, 0.8, 0.86, 0.9] as const;
const RANKS_BEHIND = 5;

/** The first that a card's words fit. */
const PROFILE_WORDS: readonly (readonly [profile: string, words: RegExp])[] = [
  ['technique_area', /范围|area|aoe|必中|领域|sure[_\s-]?hit/],
  ['technique_projectile', /远程|远距|投射|射出|projectile|beam|光束|斩击|slash|cleave|dismantle/],
  ['weapon', /武器|咒具|刀|剑|weapon|sword/],
];

/** Settles the card once for all its numbers. */
export function estimateCard(card: HandCard, actor: DuelResource, opponent: DuelResource): CardEstimate {
  const settled = getBattleDirectCardSettlement(card, actor, opponent);
  const damage = getCpuDamagePriority(card, settled);
  const hitRate = getDuelCpuHitRate(card, actor, opponent);
  const landing = hitRate + (1 - hitRate) * getDuelCpuMissDamageScale(card, opponent);
  const reliability = clamp((hitRate / RELIABLE_HIT_RATE) ** 1.35, 0.2, 1);
  return {
    damage,
    hitRate,
    expectedDamage: roundTo(damage * landing * reliability, 4),
    block: getCpuBlockPriority(card, settled),
    healing: getCpuHealingPriority(card, settled),
  };
}

export function getDuelCpuHitRateFromMartialDiff(diff: number): number {
  const row = clamp(Math.round(diff) + RANKS_BEHIND, 0, BASE_HIT_RATES.length - 1);
  return BASE_HIT_RATES[row] ?? BASE_HIT_RATES[RANKS_BEHIND];
}

function getDuelCpuHitRate(card: HandCard, actor: DuelResource, opponent: DuelResource): number {
  if (!isDuelCpuAttackAction(card)) return 1;
  const action = getDuelActionEntry(card);
  const { baseHitRate, effects } = action;
  const isSure = action.evasionAllowed === false;
  if (baseHitRate !== undefined && (isSure || action.accuracyProfile === 'none'))
    return clamp(normalizeRate(baseHitRate, 1), 0.05, 1);

  const config = getDuelCpuAccuracyConfig(inferDuelCpuAccuracyProfile(card));
  if (!config || isSure || effects?.activateDomain || action.domainSpecific) return 1;
  const lead = getDuelMartialScoreForEvasion(actor) - getDuelMartialScoreForEvasion(opponent);
  const base = normalizeRate(baseHitRate, getDuelCpuHitRateFromMartialDiff(lead));
  const modifier = normalizeRate(action.hitRateModifier ?? effects?.hitRateModifier, 0);
  const evasion = sum(opponent.statusEffects.map(({ evasionBonus = 0 }) => Math.max(0, evasionBonus)));
  return roundTo(clamp(base + config.hitBonus + modifier - evasion, config.min, config.max), 4);
}

/** The share of the damage that lands although the card misses. */
function getDuelCpuMissDamageScale(card: HandCard, opponent: DuelResource): number {
  const action = getDuelActionEntry(card);
  const profile = inferDuelCpuAccuracyProfile(card);
  if (profile === 'technique_area' && isClearedByAmber(action, opponent)) return 0;
  const scale = action.onMiss?.damageScale ?? getDuelCpuAccuracyConfig(profile)?.damageScaleOnMiss;
  return clamp(scale ?? 0, 0, 1);
}

/** A declared profile is believed, also one that has no row: the CPU takes such a card for a sure hit. */
function inferDuelCpuAccuracyProfile(card: HandCard): string {
  const action = getDuelActionEntry(card);
  return action.accuracyProfile || profileByWords(action) || (isDuelCpuAttackAction(card) ? 'melee' : 'none');
}

/** The rows of the real roll, but for that of binding techniques. */
function getDuelCpuAccuracyConfig(profile: string): Readonly<AccuracyProfileConfig> | undefined {
  return profile === 'technique_bind' ? undefined : getDuelAccuracyProfileConfig(profile);
}

/** The amber's body is not even grazed by an area technique that it dodges. */
function isClearedByAmber(action: DuelAction, defender: DuelResource): boolean {
  const amber = findStatus(defender, 'mythicalBeastAmber');
  if (!amber?.mythicalBeastAmberAoeFullDodge && (amber?.evasionBonus ?? 0) <= 0) return false;
  const { effects = {} } = action;
  const isOfDomain = action.domainSpecific || effects.activateDomain || effects.releaseDomain;
  const kills = action.instantKillOnHit || effects.instantKillOnHit || action.executionSword;
  return !isOfDomain && !kills && action.evasionAllowed !== false && !speaksOfNoEscape(action);
}

const profileByWords = oncePerWording(
  (action) => PROFILE_WORDS.find(([, words]) => words.test(collectDuelActionSearchText(action)))?.[0] ?? '',
);
const speaksOfNoEscape = wordTest(
  collectDuelActionSearchText,
  /领域|必中|sure[_\s-]?hit|unavoidable|不可闪避|无法闪避|世界斩|world[_\s-]?slash|处刑人之剑|execution/,
);

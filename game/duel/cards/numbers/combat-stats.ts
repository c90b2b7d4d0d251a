// A fighter as card arithmetic sees him: ten ranks, their multipliers, and what he can do at all.

import { roundStored } from '../../../base/numbers.ts';
import type { DuelRank } from '../../../character/ranks.ts';
import { panelOf } from '../../battle-cards/ranks.ts';
import type { DuelFighter, FighterPanel, HandCard } from '../../types.ts';
import { type CombatCues, readCombatCues } from './combat-cues.ts';
import {
  getDuelRankMultiplier,
  getDuelRankScore,
  normalizeDuelRank,
  rankFromVisibleGrade,
  scoreToDuelRank,
} from './ranks.ts';

/**
 * Turns a fighter's panel into the ranks, abilities and multipliers that scale card numbers.
 * `getDuelCharacterCombatStats` searches the panel's texts for cues, settles domain access, and
 * then takes either the fixed tables for a fighter without cursed energy or what the panel itself
 * says. The chosen ranks yield a maximum output score, and that score yields the tenth rank.
 * Domain access has to be known before the ranks are read, since it decides the fallback for
 * `domainSkill`. `holderOf` builds a sparse panel from a card's profile, for pricing a card when
 * no fighter is given.
 */
interface WrittenRanks {
  cePool: DuelRank;
  ceOutput: DuelRank;
  ceControl: DuelRank;
  ceEfficiency: DuelRank;
  techniquePower: DuelRank;
  physicalPower: DuelRank;
  speed: DuelRank;
  /** With cursed tools. */
  weaponMastery: DuelRank;
  domainSkill: DuelRank;
}

export type CombatRankName = keyof WrittenRanks | 'ceMaxOutput';

interface Abilities {
  isZeroCe: boolean;
  hasCe: boolean;
  hasInnateTechnique: boolean;
  /** Can open a true domain. */
  hasDomainAccess: boolean;
  usesCursedTools: boolean;
}

export interface DuelCombatStats extends WrittenRanks, Abilities {
  characterId: string;
  displayName: string;
  ceMaxOutput: DuelRank;
  /** From 0 to 12. */
  ceMaxOutputScore: number;
  multipliers: Record<CombatRankName, number>;
  source: 'combat-stat-profile-candidate';
}

export function getDuelCharacterCombatStats(fighter?: DuelFighter): DuelCombatStats {
  const source = panelOf(fighter);
  const cues = readCombatCues(source);
  const hasDomainAccess = canOpenDomain(source, cues);
  // Without cursed energy only the body counts, whatever else the profile claims.
  const ranks = cues.isZeroCe ? zeroCeRanks : readRanks(source, hasDomainAccess);
  const abilities = cues.isZeroCe ? zeroCeAbilities : readAbilities(source, cues, hasDomainAccess);
  // Scored from the ranks chosen above, so the E ranks of the fixed table pull it down as well,
  // except where the panel brings exact raw scores.
  const output = scoreMaximumOutput(source, ranks, cues.outputBonus);
  // A written rank goes before the computed one. `ceMaxOutputScore` stays the computed score in
  // either case, so the two can differ.
  const ceMaxOutput = normalizeDuelRank(source.ranks?.ceMaxOutput, scoreToDuelRank(output));
  const maximumOutput = {
    ceMaxOutput,
    ceMaxOutputScore: roundStored(output, 2),
    multipliers: {
      cePool: getDuelRankMultiplier(ranks.cePool),
      ceOutput: getDuelRankMultiplier(ranks.ceOutput),
      ceMaxOutput: getDuelRankMultiplier(ceMaxOutput),
      ceControl: getDuelRankMultiplier(ranks.ceControl),
      ceEfficiency: getDuelRankMultiplier(ranks.ceEfficiency),
      techniquePower: getDuelRankMultiplier(ranks.techniquePower),
      physicalPower: getDuelRankMultiplier(ranks.physicalPower),
      speed: getDuelRankMultiplier(ranks.speed),
      weaponMastery: getDuelRankMultiplier(ranks.weaponMastery),
      domainSkill: getDuelRankMultiplier(ranks.domainSkill),
    },
    source: 'combat-stat-profile-candidate',
  } as const;
  // The CPU asks for this with every card: fields written after a spread would take most of the time.
  return {
    characterId: source.characterId || source.id || '',
    displayName: source.displayName || source.name || '',
    ...ranks,
    ...abilities,
    ...maximumOutput,
  };
}

/** For whom a card was dealt, as far as the card knows: it has his words, not his ranks. */
export function holderOf({ characterCardProfile: holder }: HandCard): FighterPanel | undefined {
  // `baseStats` is given as an empty object below because `readRanks` reads its fields without a
  // check. Traits and domain profile are among the texts searched for cues, so the holder's zero
  // cursed energy can still be recognised from them.
  if (!holder) return undefined;
  const { characterId, displayName, domainProfile, isZeroCe, hasCe } = holder;
  return {
    baseStats: {},
    characterId,
    displayName,
    domainProfile,
    isZeroCe,
    hasCe,
    traits: [...holder.traits],
  };
}

/**
 * One table shared between fighters. The result spreads it into a new object, so changing a
 * fighter's stats leaves the table as it is.
 */
const zeroCeRanks: Readonly<WrittenRanks> = {
  cePool: 'E',
  ceOutput: 'E',
  ceControl: 'E',
  ceEfficiency: 'E',
  techniquePower: 'E',
  physicalPower: 'SS',
  speed: 'S',
  weaponMastery: 'SS',
  domainSkill: 'E',
};

const zeroCeAbilities: Readonly<Abilities> = {
  isZeroCe: true,
  hasCe: false,
  hasInnateTechnique: false,
  hasDomainAccess: false,
  usesCursedTools: true,
};

/** What a profile does not rank, its visible grade does. */
function readRanks(source: FighterPanel, hasDomainAccess: boolean): WrittenRanks {
  const { baseStats: base, ranks = {} } = source;
  const usual = rankFromVisibleGrade(source.visibleGrade || source.officialGrade || '');
  // Without access to a domain a high grade is not inherited as domain skill: a usual rank of S
  // becomes C here. A `domainSkill` written in the profile still goes first.
  const usualDomainSkill = hasDomainAccess ? usual : 'C';
  const rank = (written: string | undefined, fallback: DuelRank = usual): DuelRank =>
    normalizeDuelRank(written, fallback);
  // `||` lets an empty entry pass on to the base value, where `??` would stop at it.
  // `cursedEnergy` stands in for both pool and output. Weapon mastery falls back to C and not to
  // the grade.
  return {
    cePool: rank(ranks.cePool || base.cursedEnergy),
    ceOutput: rank(ranks.ceOutput || base.cursedEnergy),
    ceControl: rank(ranks.ceControl || base.control),
    ceEfficiency: rank(ranks.ceEfficiency || base.efficiency),
    techniquePower: rank(ranks.techniquePower || source.techniquePower),
    physicalPower: rank(ranks.physicalPower || base.body),
    speed: rank(ranks.speed || base.martial),
    weaponMastery: rank(ranks.weaponMastery, 'C'),
    domainSkill: rank(ranks.domainSkill, usualDomainSkill),
  };
}

function readAbilities(source: FighterPanel, cues: CombatCues, hasDomainAccess: boolean): Abilities {
  // An explicit `hasInnateTechnique` outranks the texts, even when it is false. `usesCursedTools:
  // false` does not, since a cue in the texts is enough there.
  return {
    isZeroCe: source.isZeroCe === true || source.hasCe === false,
    hasCe: source.hasCe ?? true,
    hasInnateTechnique: source.hasInnateTechnique ?? !cues.lacksTechnique,
    hasDomainAccess,
    usesCursedTools: source.usesCursedTools === true || cues.usesCursedTools,
  };
}

function canOpenDomain(source: FighterPanel, cues: CombatCues): boolean {
  // Refusals are checked first and outweigh an explicit `hasDomainAccess: true`. A false in that
  // field does not refuse by itself, because the text cue can still grant access.
  if (cues.isAntiDomainOnly || source.flags?.includes('noDomain')) return false;
  return source.hasDomainAccess === true || cues.hasDomain;
}

/** Exact scores count before ranks; a strong axis of cursed technique lifts a small pool. */
function scoreMaximumOutput(source: FighterPanel, ranks: WrittenRanks, bonus: number): number {
  const { raw = {} } = source;
  // `??` keeps an exact score of 0 and turns to the rank only when the score is absent.
  const pool = raw.cursedEnergyScore ?? getDuelRankScore(ranks.cePool);
  const control = raw.controlScore ?? getDuelRankScore(ranks.ceControl);
  const efficiency = raw.efficiencyScore ?? getDuelRankScore(ranks.ceEfficiency);
  const technique = getDuelRankScore(ranks.techniquePower);
  // Without the axis the pool takes its place and the lift is 0. An axis below the pool does not
  // lower the score either.
  const lift = 0.14 * Math.max(0, (source.axes?.vesk ?? pool) - pool);
  // The four weights add up to 1, so four equal scores give that same score before lift and bonus.
  // With pool 6, control 4, efficiency 4, technique 6, axis 8 and bonus 0.65 the sum is 5.3 + 0.28
  // + 0.65 = 6.23. Larger sums stop at 12.
  return Math.min(12, 0.45 * pool + 0.25 * control + 0.1 * efficiency + 0.2 * technique + lift + bonus);
}

// A fighter as card arithmetic sees him: ten ranks, their multipliers, and what he can do at all.
import { type JsonRecord, recordOf } from '../../../base/json.ts';
import { roundStored, toNumber } from '../../../base/numbers.ts';
import type { DuelRank } from '../../../character/ranks.ts';
import { authoredText } from '../../authored.ts';
import { type FighterRecord, panelOf } from '../../battle-data/ranks.ts';
import { textsOf } from '../reading.ts';
import { type CombatCues, readCombatCues } from './combat-cues.ts';
import {
  getDuelRankMultiplier,
  getDuelRankScore,
  normalizeDuelRank,
  rankFromVisibleGrade,
  scoreToDuelRank,
} from './ranks.ts';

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
  multipliers: Record<keyof WrittenRanks | 'ceMaxOutput', number>;
  source: 'combat-stat-profile-candidate';
}

/** Of a duel's resource record, of a record with a profile, or of the profile itself. */
export function getDuelCharacterCombatStats(fighter?: FighterRecord | null): DuelCombatStats {
  const source = panelOf(fighter);
  const cues = readCombatCues(source);
  const hasDomainAccess = canOpenDomain(source, cues);
  // Without cursed energy only the body counts, whatever else the profile claims.
  const ranks = cues.isZeroCe ? zeroCeRanks : readRanks(source, hasDomainAccess);
  const abilities = cues.isZeroCe ? zeroCeAbilities : readAbilities(source, cues, hasDomainAccess);
  const output = scoreMaximumOutput(source, ranks, cues.outputBonus);
  const ceMaxOutput = normalizeDuelRank(source.ceMaxOutput || source.maxCeOutput, scoreToDuelRank(output));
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
    characterId: authoredText(source.characterId || source.id || ''),
    displayName: authoredText(source.displayName || source.name || ''),
    ...ranks,
    ...abilities,
    ...maximumOutput,
  };
}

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
function readRanks(source: Readonly<JsonRecord>, hasDomainAccess: boolean): WrittenRanks {
  const base = recordOf(source.baseStats);
  const usual = rankFromVisibleGrade(
    authoredText(source.visibleGrade || source.officialGrade || source.grade || ''),
  );
  const usualDomainSkill = hasDomainAccess ? usual : 'C';
  const rank = (written: unknown, fallback: DuelRank = usual): DuelRank =>
    normalizeDuelRank(written, fallback);
  return {
    cePool: rank(source.cePool || source.maxCeRank || source.cursedEnergy || base.cursedEnergy),
    ceOutput: rank(source.ceOutput || source.cursedEnergyOutput || source.output || base.cursedEnergy),
    ceControl: rank(source.ceControl || source.control || base.control),
    ceEfficiency: rank(source.ceEfficiency || source.efficiency || base.efficiency),
    techniquePower: rank(source.techniquePower || source.technique),
    physicalPower: rank(source.physicalPower || source.body || source.physical || base.body),
    speed: rank(source.speed || source.mobility || base.martial),
    weaponMastery: rank(source.weaponMastery || source.cursedToolMastery, 'C'),
    domainSkill: rank(source.domainSkill || source.domainRank, usualDomainSkill),
  };
}

function readAbilities(source: Readonly<JsonRecord>, cues: CombatCues, hasDomainAccess: boolean): Abilities {
  return {
    isZeroCe: source.isZeroCe === true || source.hasCe === false,
    hasCe: Boolean(source.hasCe ?? true),
    hasInnateTechnique: Boolean(source.hasInnateTechnique ?? !cues.lacksTechnique),
    hasDomainAccess,
    usesCursedTools: source.usesCursedTools === true || cues.usesCursedTools,
  };
}

function canOpenDomain(source: Readonly<JsonRecord>, cues: CombatCues): boolean {
  if (cues.isAntiDomainOnly || textsOf(source.flags).includes('noDomain')) return false;
  return source.hasDomainAccess === true || cues.hasDomain;
}

/** Exact scores count before ranks; a strong axis of cursed technique lifts a small pool. */
function scoreMaximumOutput(source: Readonly<JsonRecord>, ranks: WrittenRanks, bonus: number): number {
  const raw = recordOf(source.raw);
  const pool = toNumber(raw.cursedEnergyScore, getDuelRankScore(ranks.cePool));
  const control = toNumber(raw.controlScore, getDuelRankScore(ranks.ceControl));
  const efficiency = toNumber(raw.efficiencyScore, getDuelRankScore(ranks.ceEfficiency));
  const technique = getDuelRankScore(ranks.techniquePower);
  const lift = 0.14 * Math.max(0, toNumber(recordOf(source.axes).vesk, pool) - pool);
  return Math.min(12, 0.45 * pool + 0.25 * control + 0.1 * efficiency + 0.2 * technique + lift + bonus);
}

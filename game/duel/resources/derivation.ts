// What a fighter brings into a duel, derived from its profile by the coefficients of the resource rules.

import { isRecord, type JsonRecord, recordOf } from '../../base/json.ts';
import { clamp, roundStored } from '../../base/numbers.ts';
import { includesAny } from '../../base/text.ts';
import { authoredText } from '../authored.ts';
import { initializeResource } from '../constitutions/hooks.ts';
import { hasDuelTrueDomainAccess } from '../domain-access.ts';
import { duelRankValue } from '../rank-values.ts';
import { getDuelResourceRules } from '../rule-documents.ts';
import type { DuelCharacterCard, DuelCharacterProfile, DuelResource, DuelSide } from '../types.ts';
import { gradeCategoryRankOfFighter } from './grade-ranks.ts';
import { type Coefficients, readCoefficients } from './rules.ts';

interface Scores {
  body: number;
  martial: number;
  cursedEnergy: number;
  control: number;
  efficiency: number;
  talent: number;
  technique: number;
  vesk: number;
  /** Place among sorcerers, and the combat-power unit. */
  grade: number;
  combatUnit: number;
}

/**
 * Reads the scores once and hands them to five formulas, each with its own section of the rules.
 * HP and CE start full, and the finished record goes through initializeResource, whose answer is
 * what the caller gets.
 */
export function deriveDuelResourcesFromProfile(
  profile: DuelCharacterProfile,
  card: DuelCharacterCard | null,
  side: DuelSide,
): DuelResource {
  const rules = getDuelResourceRules();
  const flags = new Set(profile.flags);
  const scores = readScores(profile, card);
  // The flag is one of several ways to count as without cursed energy; marks and texts on the
  // profile or card do as well. hasCe is stored as the opposite of this value, so the two fields
  // start in agreement.
  const isZeroCe = flags.has('zeroCE') || hasExplicitZeroCeHeavenlyTyrantTrait(profile, card);
  // Decides only the HP bonus. A trait that merely contains 天与 counts here, yet does not by itself
  // take the cursed energy away.
  const isPhysical =
    flags.has('domainSureHitInvalid') ||
    flags.has('physicalScaling') ||
    includesAny(profile.innateTraits.join(' '), ['天与', '戈瓦什', '温莉丝']);

  const maxHp = deriveMaxHp(scores, readCoefficients(rules, 'hp'), isZeroCe, isPhysical);
  // Zero is chosen outside the formula, because readCoefficients turns a written minimum of 0 into
  // its fallback of 1. The regeneration below is bypassed likewise, as its minimum falls back to
  // 0.01.
  const maxCe = isZeroCe ? 0 : deriveMaxCe(scores, readCoefficients(rules, 'ce'));
  const regenRatio = isZeroCe ? 0 : deriveRegenRatio(scores, readCoefficients(rules, 'regen'), flags);
  // The tag lists are copied, so adding a tag to the resource leaves the profile's list alone,
  // while characterCardProfile is the profile itself. ceRegen uses the unrounded ratio: 82 CE at
  // 0.04 gives 3.28, stored as 3.3. A domain threshold of 0 stands for having no domain, and
  // updateDuelDomainLoad then adds nothing.
  const resource: DuelResource = {
    side,
    profileId: profile.id,
    name: profile.name,
    characterCardProfile: profile,
    specialHandTags: [...profile.specialHandTags],
    特殊手札: [...profile.特殊手札],
    explicitSpecialHandTags: [...profile.explicitSpecialHandTags],
    hp: maxHp,
    maxHp,
    ce: maxCe,
    maxCe,
    ceRegen: Math.max(0, roundStored(maxCe * regenRatio, 1)),
    regenRatio: roundStored(regenRatio, 4),
    isZeroCe,
    hasCe: !isZeroCe,
    stability: deriveStability(scores, readCoefficients(rules, 'stability'), flags),
    domain: {
      active: false,
      load: 0,
      threshold: hasDuelTrueDomainAccess(profile)
        ? deriveThreshold(scores, readCoefficients(rules, 'domain'), flags)
        : 0,
      meltdownRisk: 0,
      turnsActive: 0,
    },
    statusEffects: [],
  };
  return initializeResource(resource, profile);
}

function deriveMaxHp(
  { body, martial, grade, combatUnit }: Scores,
  hp: Coefficients<'hp'>,
  isZeroCe: boolean,
  isPhysical: boolean,
): number {
  // The square root flattens large combat units: 100 counts as 10 and 400 as only 20 before
  // scaling. A negative unit is raised to 0 first, since its root would be NaN and spoil the whole
  // sum.
  const value =
    hp.base +
    body * hp.bodyScale +
    martial * hp.martialScale +
    grade * hp.visibleGradeScale +
    Math.sqrt(Math.max(combatUnit, 0)) * hp.combatUnitScale +
    (isZeroCe ? hp.zeroCeBodyBonus : 0) +
    (isPhysical ? hp.physicalTagBonus : 0);
  return Math.round(clamp(value, hp.min, hp.max));
}

function deriveMaxCe({ cursedEnergy, technique, grade, vesk }: Scores, ce: Coefficients<'ce'>): number {
  // With an empty rule section every scale is 0 and the base of 82 is the result, whatever the
  // scores.
  const value =
    ce.base +
    cursedEnergy * ce.cursedEnergyScale +
    technique * ce.techniqueScale +
    grade * ce.visibleGradeScale +
    vesk * ce.veskAxisScale;
  return Math.round(clamp(value, ce.min, ce.max));
}

function deriveRegenRatio(
  { control, efficiency, talent }: Scores,
  regen: Coefficients<'regen'>,
  flags: ReadonlySet<string>,
): number {
  const value =
    regen.baseRatio +
    control * regen.controlScale +
    efficiency * regen.efficiencyScale +
    talent * regen.talentScale +
    (flags.has('efficiencyLock') ? regen.efficiencyLockBonus : 0);
  // Left unrounded on purpose of precision: the caller multiplies maxCe by it first and rounds
  // only the stored copy to four places.
  return clamp(value, regen.minRatio, regen.maxRatio);
}

function deriveStability(
  { control, efficiency, talent }: Scores,
  stability: Coefficients<'stability'>,
  flags: ReadonlySet<string>,
): number {
  // Flags named together in one hasAny count once: a fighter with both topDomain and
  // openDomainExecution gets a single bonus here, whereas deriveThreshold adds one for each.
  const value =
    stability.base +
    control * stability.controlScale +
    efficiency * stability.efficiencyScale +
    talent * stability.talentScale +
    (hasAny(flags, 'topDomain', 'openDomainExecution') ? stability.topDomainBonus : 0) +
    (flags.has('efficiencyLock') ? stability.efficiencyLockBonus : 0) -
    (hasAny(flags, 'haxLimitedCombat', 'supportHax') ? stability.haxVolatilityPenalty : 0);
  return roundStored(clamp(value, stability.min, stability.max), 4);
}

function deriveThreshold(
  { control, efficiency, talent, grade }: Scores,
  domain: Coefficients<'domain'>,
  flags: ReadonlySet<string>,
): number {
  const value =
    domain.baseThreshold +
    control * domain.controlScale +
    efficiency * domain.efficiencyScale +
    talent * domain.talentScale +
    grade * domain.visibleGradeScale +
    (flags.has('topDomain') ? domain.topDomainBonus : 0) +
    (flags.has('openDomainExecution') ? domain.openDomainBonus : 0) +
    (hasAny(flags, 'customDomain', 'domainCapableAssumption') ? domain.customDomainBonus : 0) +
    (flags.has('domainSustainEngine') ? domain.domainSustainBonus : 0);
  // Unlike the other formulas this one has no minimum or maximum. A result of 0 or less has the
  // same effect as lacking a domain.
  return Math.round(value);
}

const hasAny = (flags: ReadonlySet<string>, ...names: string[]): boolean =>
  names.some((name) => flags.has(name));

/** Missing scores of the body and of the talent are read from the axes. */
function readScores(profile: DuelCharacterProfile, card: DuelCharacterCard | null): Scores {
  const { raw, axes } = profile;
  // A score of 0 counts as missing wherever || is used. The martial score then falls back to the
  // body axis, not to the body score: bodyScore 7, martialScore 0 and a body axis of 5 give body 7
  // and martial 5. A card that is present replaces the profile for the technique, so an empty
  // techniquePower on it leads to B.
  return {
    body: raw.bodyScore || axes.body,
    martial: raw.martialScore || axes.body,
    cursedEnergy: Math.max(0, raw.cursedEnergyScore),
    control: raw.controlScore,
    efficiency: raw.efficiencyScore,
    talent: raw.talentScore || axes.insight,
    technique: duelRankValue((card ?? profile).techniquePower || 'B'),
    vesk: axes.vesk,
    grade: gradeCategoryRankOfFighter(profile),
    combatUnit: profile.combatPowerUnit.value,
  };
}

const TRAIT_FIELDS = [
  'id',
  'characterId',
  'displayName',
  'name',
  'notes',
  'techniqueName',
  'techniqueText',
  'flags',
  'traits',
  'innateTraits',
  'archetypes',
  'tags',
  'matchTags',
  'specialHandTags',
  'explicitSpecialHandTags',
  '特殊手札',
  'techniqueFamilies',
  'selectedMechanisms',
] as const;

/**
 * Tested against the joined texts in any letter case; zeroCE, zero_ce and zero-ce all match.
 * Without the g flag the pattern keeps no position between calls, so one shared instance is
 * enough.
 */
const ZERO_CE_WORDS =
  /zero[_\s-]?ce|physical_heavenly_restriction|零咒力|咒力消失|天与咒缚[（(]?肉体强化型|ruvo型|天與暴君型|完全体天与|完全體天與/i;

/** Whether a mark or any of the fighter's texts says that it has no cursed energy. */
function hasExplicitZeroCeHeavenlyTyrantTrait(
  profile: DuelCharacterProfile,
  card: DuelCharacterCard | null,
): boolean {
  const sources = [profile, card, profile.characterCardProfile].map(recordOf);
  // Marks are checked first, on each source and inside its flags when those are a record; one is
  // enough, and the texts are then not read.
  if (sources.some((source) => isMarkedZeroCe(source) || isMarkedZeroCe(recordOf(source.flags)))) return true;
  const evidence = sources.flatMap((source) => TRAIT_FIELDS.flatMap((field) => listEvidence(source[field])));
  return ZERO_CE_WORDS.test(evidence.join(' '));
}

/**
 * Strict comparisons keep a missing hasCe, which is undefined, from counting as false.
 */
const isMarkedZeroCe = ({ isZeroCe, hasCe }: JsonRecord): boolean => isZeroCe === true || hasCe === false;

const EVIDENCE_DEPTH = 8;

/** The texts of a list, the names of what is true in a record, or the value's own text. */
export function listEvidence(value: unknown, depth = EVIDENCE_DEPTH): string[] {
  // The limit ends the descent into lists that are very deep or contain themselves. Each list uses
  // up one level, so with the default of 8 a text inside seven nested lists is still read and one
  // inside eight is not.
  if (depth === 0) return [];
  if (Array.isArray(value)) return value.flatMap((entry) => listEvidence(entry, depth - 1));
  // The keys are the evidence, not the values: { zeroCE: true, topDomain: false } gives only
  // zeroCE.
  if (isRecord(value)) return Object.keys(value).filter((key) => value[key]);
  const text = authoredText(value || '');
  return text === '' ? [] : [text];
}

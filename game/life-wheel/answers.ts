// The small questions that many rules ask of a life: what was answered, which rank, who and where somebody is,
// what they can do. They read the run's answers and flags and change nothing.
import { clamp, toNumber } from '../base/numbers.ts';
import { oncePerText } from '../base/remember.ts';
import { includesAny } from '../base/text.ts';
import { SPECIAL_GRADES } from '../base/visible-grades.ts';
import { readLeadingRank } from '../character/ranks.ts';
import { state } from '../state/state.ts';
import { onceWhileStill } from './run-memo.ts';
import type { PeriodKey } from './types.ts';

/** The text answered under the node id, or the empty text. */
export function getAnswerText(nodeId: string): string {
  return state.answers[nodeId]?.text ?? '';
}

// Ranks and numbers

/** The rank at the very start of the text, else the empty text. */
export function parseRank(text: string): string {
  return readLeadingRank(text);
}

/** The raw value of a rank, E- 0 up to EX 12; -1 for none. */
export function rankValue(rank: string): number {
  return state.strength?.rankScale?.[rank] ?? state.mechanisms?.rankScale?.[rank] ?? -1;
}

/** The talent rank's value, -1 while it is not drawn. */
export function getTalentRankValue(): number {
  return rankValue(state.flags.talentRank || parseRank(getAnswerText('talent')));
}

export function hasTalentRankAtLeast(rank: string): boolean {
  return getTalentRankValue() >= rankValue(rank);
}

export function isHighTalent(): boolean {
  return state.flags.highTalent === true;
}

export function isHighRankText(text: string): boolean {
  const rank = parseRank(text);
  if (rank) return rankValue(rank) >= rankValue('A');
  return includesAny(text, ['特级', '一级', 'S', 'EX']);
}

/** The number that an answer names: none for 不会 and 无, else its first digits, else 1. */
export function getNumberFromText(text: string): number {
  if (text === '' || text.trim() === '无' || includesAny(text, ['不会', '没见过'])) return 0;
  const digits = /\d+/.exec(text);
  return digits ? Number(digits[0]) : 1;
}

/** How many things the answer under the node id grants, effort included. */
export function getCountFrom(nodeId: string): number {
  const answer = state.answers[nodeId];
  return answer ? getAdjustedCountFrom(nodeId, getNumberFromText(answer.text)) : 0;
}

/** A drawn count as effort changes it. */
export function getAdjustedCountFrom(nodeId: string, baseCount: number): number {
  const count = toNumber(baseCount);
  const effort = state.flags.effortEffects;
  if (nodeId === 'advancedTechniqueCount') {
    if (count <= 0 && !effort?.forceDomainExpansion) return 0;
    const adjusted = Math.round(count + (effort?.advancedTechniqueDelta ?? 0));
    return clamp(Math.max(effort?.minAdvancedTechniqueCount ?? 0, adjusted), 0, 10);
  }
  if (nodeId === 'toolCount') return clamp(Math.round(count + (effort?.toolCountDelta ?? 0)), 0, 10);
  return count;
}

// Who and where

export function getEffectiveIdentity(): string {
  return state.flags.identityOverride || state.flags.identity || '';
}

const HUMAN_LIKE_IDENTITIES: readonly string[] = ['玄契师', '诅咒师', '普通人', '玄契高层'];

export function isHumanLike(): boolean {
  return HUMAN_LIKE_IDENTITIES.includes(getEffectiveIdentity());
}

export function isInJapan(): boolean {
  return getAnswerText('location').includes('日本') || state.flags.location === '日本';
}

export function getStartTimeText(): string {
  return state.flags.startTime || getAnswerText('startTime');
}

/** The period of the story in which the life begins. */
export function getStartPeriod(): PeriodKey {
  return findPeriodNamedIn(getStartTimeText()) ?? 'mainStart';
}

/** The first period whose name stands in a start-time answer. */
export const findPeriodNamedIn = oncePerText(
  (startTime): PeriodKey | undefined => {
    const mapping = Object.entries(state.flow?.timeline?.startMapping ?? {});
    return mapping.find(([fragment]) => startTime.includes(fragment))?.[1];
  },
  () => state.flow,
);

/** Who arrives in the distant past must first find a way to the present. */
export function hasReachedModern(): boolean {
  if (!includesAny(getStartTimeText(), ['千年前', '400年前'])) return true;
  return state.flags.modernArrivalResolved === true;
}

/** Whether the life runs through this period. */
export function isPeriodInSimulatedTimeline(period: string): boolean {
  const periods = Object.keys(state.flow?.timeline?.periods ?? {});
  const start = periods.indexOf(getStartPeriod());
  const asked = periods.indexOf(period);
  return start < 0 || asked < 0 || asked >= start;
}

// Visible grades

const WEAK_GRADES: readonly unknown[] = ['support', 'grade4', 'grade3', 'grade2'];
const STRONG_GRADES: readonly unknown[] = ['grade1', 'semiSpecialGrade1', ...SPECIAL_GRADES];

export function isWeakGrade(): boolean {
  return WEAK_GRADES.includes(state.flags.sorcererGrade);
}

export function isStrongGrade(): boolean {
  return STRONG_GRADES.includes(state.flags.sorcererGrade);
}

export function isSpecialGrade(): boolean {
  return SPECIAL_GRADES.includes(state.flags.sorcererGrade);
}

// Heavenly restrictions

export function isCursedEnergyBoostHeavenlyRestrictionText(text: string): boolean {
  return includesAny(text, ['咒力强化', '咒力总量提升']);
}

export function isZeroCursedEnergyHeavenlyRestrictionText(text: string): boolean {
  if (isCursedEnergyBoostHeavenlyRestrictionText(text)) return false;
  return includesAny(text, ['零咒力', '天与咒缚（肉体强化型）', 'ruvo型', '咒力消失']);
}

/** Without cursed energy there is no technique, no domain and no advanced technique. */
export const isZeroCursedEnergyHeavenlyRestriction = onceWhileStill((): boolean => {
  const { zeroCursedEnergyHeavenlyRestriction, heavenlyRestrictionType, specialTalent } = state.flags;
  return (
    zeroCursedEnergyHeavenlyRestriction === true ||
    isZeroCursedEnergyHeavenlyRestrictionText(heavenlyRestrictionType ?? '') ||
    isZeroCursedEnergyHeavenlyRestrictionText(specialTalent ?? '')
  );
});

export function isCursedEnergyBoostHeavenlyRestriction(): boolean {
  return isCursedEnergyBoostHeavenlyRestrictionText(state.flags.heavenlyRestrictionType ?? '');
}

// Techniques

export function hasTechniqueNow(): boolean {
  if (isZeroCursedEnergyHeavenlyRestriction()) return false;
  const { hasTechnique, innateTechniqueLocked, awakenedTechnique, familyInheritedTechnique } = state.flags;
  return (
    getAnswerText('hasTechnique') === '是' ||
    hasTechnique === '是' ||
    innateTechniqueLocked === true ||
    awakenedTechnique === true ||
    familyInheritedTechnique === true
  );
}

export function isDomainExpansionTechniqueText(text: string): boolean {
  return includesAny(text, ['领域展开', '奎德斯比']);
}

/** Names the reverse technique itself, not its output form. */
function isReverseCursedTechniqueText(text: string): boolean {
  const trimmed = text.trim();
  return !trimmed.includes('反转术式外放') && /反转术式(?:[（(：:，,、；;\s]|$)/.test(trimmed);
}

/** Whether an advanced technique was drawn; any domain expansion counts for 领域展开. */
export function hasAdvancedTechnique(keyword: string): boolean {
  if (isZeroCursedEnergyHeavenlyRestriction()) return false;
  return keyword === '领域展开'
    ? knownTechniques().some(isDomainExpansionTechniqueText)
    : hasAdvancedTechniqueInContext(keyword);
}

export function hasDomainExpansionTechnique(): boolean {
  return hasDomainExpansionTechniqueInContext();
}

// The selected texts are the picks of a running draw, which count before they are stored.

export function hasDomainExpansionTechniqueInContext(selectedTexts: readonly string[] = []): boolean {
  if (isZeroCursedEnergyHeavenlyRestriction()) return false;
  return knownTechniques(selectedTexts).some(isDomainExpansionTechniqueText);
}

function hasAdvancedTechniqueInContext(keyword: string, selectedTexts: readonly string[] = []): boolean {
  return knownTechniques(selectedTexts).some((technique) => technique.includes(keyword));
}

export function hasExactAdvancedTechniqueInContext(
  text: string,
  selectedTexts: readonly string[] = [],
): boolean {
  return knownTechniques(selectedTexts).some((technique) => technique.trim() === text);
}

export function hasReverseCursedTechniqueInContext(selectedTexts: readonly string[] = []): boolean {
  return knownTechniques(selectedTexts).some(isReverseCursedTechniqueText);
}

function knownTechniques(selectedTexts: readonly string[] = []): readonly string[] {
  return [...(state.flags.advancedTechniques ?? []), ...selectedTexts];
}

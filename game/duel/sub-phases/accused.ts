// Before a trial can run, the court finds out what kind of being the accused is.
import { isRecord, pickFields } from '../../base/json.ts';
import type {
  DuelCharacterProfile,
  TrialEligibility,
  TrialOverrides,
  TrialRights,
  TrialSubject,
  TrialSubjectType,
  TrialTargetProfile,
} from '../types.ts';
import { normalizeDuelTrialSubjectType, SUBJECT_RULES } from './subject-types.ts';
import { getDuelTrialEligibilityLabel, getDuelTrialPhaseLabel, readEligibility } from './trial-labels.ts';

export type Accused = Readonly<Partial<DuelCharacterProfile> & Pick<TrialOverrides, 'verdictLabels'>>;

/** What the accused says of itself holds over what the domain says, and both over the court's own finding. */
export function buildDuelTrialTargetProfile(accused: Accused, domain: TrialOverrides): TrialTargetProfile {
  // An empty claim counts as none, because `||` passes over it. The accused is asked first, then
  // the domain, and the words of the profile are searched only when both are silent. A claim that
  // normalizes to 'unknown' is still a claim, so it stops that search here.
  const claimed = accused.trialSubjectType || domain.trialSubjectType;
  const type = claimed ? normalizeDuelTrialSubjectType(claimed) : inferDuelTrialSubjectType(accused);
  const rules = SUBJECT_RULES[type];
  // Only the first override that is filled in gets read. If it has no usable answer for this type,
  // the normalizer gives '' and the rule of the subject type decides; the domain's override is not
  // tried after the accused's.
  const eligibility =
    normalizeDuelTrialEligibilityOverride(accused.trialEligibility || domain.trialEligibility, type) ||
    rules.eligibility;
  // Here `??` is needed, since false is a real answer: an accused with `canDefend: false` keeps it
  // even where the domain says true. With `||` the denial would be lost.
  const right = (name: keyof TrialRights): boolean => accused[name] ?? domain[name] ?? rules.rights[name];
  // Labels are merged key by key with the accused last, so one relabelled verdict leaves the
  // others as they were. Notes do not replace one another: those that are filled in are joined.
  return {
    trialSubjectType: type,
    trialEligibility: eligibility,
    targetLabel: rules.label,
    eligibilityLabel: getDuelTrialEligibilityLabel(eligibility),
    phaseLabel: getDuelTrialPhaseLabel(eligibility),
    hasLegalAgency: right('hasLegalAgency'),
    hasSelfAwareness: right('hasSelfAwareness'),
    canDefend: right('canDefend'),
    canRemainSilent: right('canRemainSilent'),
    verdictVocabulary: accused.verdictVocabulary || domain.verdictVocabulary || rules.vocabulary,
    verdictLabels: { ...rules.verdicts, ...domain.verdictLabels, ...accused.verdictLabels },
    notes: [rules.notes, domain.notes, accused.notes].filter(Boolean).join(' / '),
    status: 'CANDIDATE',
  };
}

/**
 * The first pattern that matches decides, so the order of the tests is part of the rule. An
 * unnamed being described with 不老/咒物沉淀 is 'incarnated'; tested later, its 咒物 would have made it a
 * 'cursed_object'.
 */
export function inferDuelTrialSubjectType(accused: Accused): TrialSubjectType {
  const claimed = normalizeDuelTrialSubjectType(accused.trialSubjectType);
  if (claimed !== 'unknown') return claimed;

  const { id, name, displayName } = accused;
  const text = joinWords(accused);
  if (INCARNATED.test(text)) return 'incarnated';
  if (CURSE_USER.test(text)) return 'curse_user';
  // Words such as 语言 or self count only once the text has shown a curse. A 特级咒灵 whose technique
  // mentions 语言 becomes 'intelligent_curse', and without such a word 'instinct_curse'.
  if (CURSE.test(text)) return INTELLIGENT.test(text) ? 'intelligent_curse' : 'instinct_curse';
  // Whoever has a name of its own and tells of shikigami, tools or objects only uses them.
  if (SHIKIGAMI.test(name || text)) return 'shikigami';
  if (!name && CURSED_TOOL.test(text)) return 'cursed_tool';
  if (!name && CURSED_OBJECT.test(text)) return 'cursed_object';
  // With a name and 咒具 in the notes, both object tests are skipped and the answer is 'human'. With
  // an id alone, the same notes give 'cursed_tool'.
  return id || name || displayName ? 'human' : 'unknown';
}

export function normalizeDuelTrialEligibilityOverride(
  override: unknown,
  type: TrialSubjectType,
): TrialEligibility | '' {
  // An override is either one answer for every type or a record by type with a `default`. An empty
  // entry falls to that default, and what cannot be read becomes '', which callers can pass over
  // with `||`.
  return readEligibility(isRecord(override) ? override[type] || override.default : override) ?? '';
}

export function isDuelTrialSubjectEligible({
  trialEligibility,
}: Pick<TrialSubject, 'trialEligibility'>): boolean {
  // An eligibility that cannot be read counts as 'none', so it does not let a trial begin.
  return (readEligibility(trialEligibility) ?? 'none') !== 'none';
}

/** The findings that trial and context both repeat. */
export function pickTrialSubject(subject: TrialSubject): TrialSubject {
  return pickFields(subject, [
    'trialSubjectType',
    'trialEligibility',
    'verdictVocabulary',
    'targetLabel',
    'eligibilityLabel',
    'phaseLabel',
    'hasLegalAgency',
    'hasSelfAwareness',
    'canDefend',
    'canRemainSilent',
  ]);
}

/**
 * None of these patterns has the g flag, so `test` keeps no position and the same text gives the
 * same answer on each call.
 */
const INCARNATED = /超级受肉体|受肉术师|incarnated|incarnation|不老\/咒物沉淀|贝拉卡洛/i;
const CURSE_USER = /诅咒师|咒诅师|curse[ _]user/i;
const CURSE = /咒灵之躯|特级咒灵|灾害咒灵|cursed spirit|curseBody|positiveEnergyWeakness/i;
const INTELLIGENT = /塞维克|布拉斯|昂德瑞|弗尔布|瑟斯洛|伊斯蜜|智慧|语言|自我|self/i;
const SHIKIGAMI = /式神|shikigami|布丽默拉|奎布瑞|萨洛芬|德姆布|蕾珀丝|柯兰黛|斐穆罗/i;
const CURSED_TOOL = /咒具|cursed tool|奥菲兰|欧佛林|文德博|德里斯|冯德雷/i;
const CURSED_OBJECT = /咒物|cursed object|摩沃恩手指|敦瓦蒂/i;

function joinWords(accused: Accused): string {
  const { id, name, displayName, visibleGrade, tier, powerTier, officialGrade } = accused;
  // The defaults are for the two spreads below, which would throw on undefined. The other fields
  // need none, because `join` turns a missing one into nothing, not into the word "undefined".
  const { domainProfile, techniqueText, notes, flags = [], innateTraits = [] } = accused;
  const standing = [visibleGrade, tier, powerTier, officialGrade];
  return [
    id,
    name,
    displayName,
    ...standing,
    domainProfile,
    techniqueText,
    notes,
    ...flags,
    ...innateTraits,
  ].join(' ');
}

// The character of a life as a duel takes it: carried by the combat-power code, read into the form for own
// characters, stored on competition cards.

import type { VisibleGradeKey } from '../base/visible-grades.ts';
import { gradeLabel } from '../base/visible-grades.ts';
import { CONSTITUTION_APPLIED_NOTE } from '../character/constitutions.ts';
import { mergeDuelLocalList, normalizeCustomDuelText } from '../character/custom-texts.ts';
import {
  buildDuelSpecialTagEvidenceText,
  getBrezzicSpecialHandTagsByEvidence,
  normalizeDuelSpecialHandTagsForImport,
  sanitizeDuelSpecialHandTagsForTechnique,
} from '../character/hand-tags/hand-tag-evidence.ts';
import {
  getTechniqueSpecialHandTagsByText,
  getTechniqueSpecialHandTagsFromProfile,
} from '../character/hand-tags/technique-hand-tags.ts';
import { type DuelRank, normalizeDuelRankForImport } from '../character/ranks.ts';
import { DUEL_STAGE_OPTIONS } from '../duel/vocabulary.ts';
import {
  getCurrentTechniqueProfile,
  getCurrentTechniqueText,
} from '../life-wheel/abilities/technique-profiles.ts';
import {
  getEffectiveIdentity,
  getStartPeriod,
  hasTechniqueNow,
  isZeroCursedEnergyHeavenlyRestriction,
} from '../life-wheel/answers.ts';
import { PERIOD_LABELS } from '../life-wheel/constants.ts';
import type { InstantCombatProfile } from '../life-wheel/strength/combat-profile.ts';
import type { StrengthSnapshot } from '../life-wheel/strength/strength-snapshot.ts';
import { state } from '../state/state.ts';

/**
 * Flattens a strength snapshot, its instant combat profile and the flags in `state` into the plain
 * character that a duel can import. The main builder calls one helper for each derived field.
 * Numbers and ranks come from the snapshot and profile it is given, but the name, technique text,
 * tools and several traits are read from the live `state`, so the snapshot must belong to the life
 * that is current. Zero cursed energy under a heavenly restriction overrides the technique's name,
 * power and tags alike.
 */
export interface CombatPowerExportCharacter {
  displayName: string;
  visibleGrade: VisibleGradeKey;
  stage: string;
  baseStats: Record<'cursedEnergy' | 'control' | 'efficiency' | 'body' | 'martial' | 'talent', string>;
  /** The stats already carry the constitution: a duel must not add it again. */
  specialConstitutionStatsApplied: boolean;
  techniquePower: DuelRank;
  techniqueName: string;
  /** The same list under three keys: importers look for each of them. */
  specialHandTags: string[];
  特殊手札: string[];
  techniqueFamilies: string[];
  domainProfile: string;
  innateTraits: string[];
  loadout: string[];
  externalResource: string;
  notes: string;
  debugManualCombatScore: number;
  debugManualCombatUnit: number;
  encodedCombatProfile: Pick<
    InstantCombatProfile,
    | 'instantPowerScore'
    | 'instantPowerScore100'
    | 'combatPowerUnit'
    | 'disruptionUnit'
    | 'axisScores'
    | 'axisScores100'
    | 'pool'
    | 'confidence'
    | 'sourceVersions'
  >;
}

/**
 * A caller may pass a profile other than the snapshot's own. Grade, stage, domain, resource and
 * scores then follow that profile, while the base stats and the technique synergy still follow
 * `strength`.
 */
export function buildCombatPowerExportCharacter(
  strength: StrengthSnapshot,
  profile: InstantCombatProfile = strength.instantCombatProfile,
): CombatPowerExportCharacter {
  const { rawRanks } = strength;
  // One list serves three keys. The later two get copies, so a change to one list does not reach
  // the others.
  const tags = buildCombatPowerExportSpecialHandTags(strength);
  return {
    displayName: buildCombatPowerExportName(),
    visibleGrade: profile.visibleGrade,
    stage: mapCombatPeriodToDuelStage(profile.stage.period),
    baseStats: {
      cursedEnergy: normalizeDuelRankForImport(rawRanks.cursedEnergyScore),
      control: normalizeDuelRankForImport(rawRanks.controlScore),
      efficiency: normalizeDuelRankForImport(rawRanks.efficiencyScore),
      body: normalizeDuelRankForImport(rawRanks.bodyScore),
      martial: normalizeDuelRankForImport(rawRanks.martialScore),
      talent: normalizeDuelRankForImport(rawRanks.talentScore),
    },
    specialConstitutionStatsApplied: state.flags.specialConstitutionStatsApplied === true,
    techniquePower: inferCombatPowerExportTechniquePower(strength, profile),
    techniqueName: buildCombatPowerExportTechniqueName(strength),
    specialHandTags: tags,
    特殊手札: [...tags],
    techniqueFamilies: [...tags],
    domainProfile: buildCombatPowerExportDomainProfile(profile),
    innateTraits: buildCombatPowerExportTraits(profile),
    loadout: mergeDuelLocalList(state.flags.tools, profile.loadout.matchedTools),
    externalResource: buildCombatPowerExportExternalResource(profile),
    notes: buildCombatPowerExportNotes(profile),
    debugManualCombatScore: profile.instantPowerScore,
    debugManualCombatUnit: profile.combatPowerUnit.value,
    encodedCombatProfile: {
      instantPowerScore: profile.instantPowerScore,
      instantPowerScore100: profile.instantPowerScore100,
      combatPowerUnit: profile.combatPowerUnit,
      disruptionUnit: profile.disruptionUnit,
      axisScores: profile.axisScores,
      axisScores100: profile.axisScores100,
      pool: profile.pool,
      confidence: profile.confidence,
      sourceVersions: profile.sourceVersions,
    },
  };
}

/**
 * Counted in UTF-16 units, as `slice` does. The prefix `战力导入：` takes five of them, which leaves 25
 * for identity, grade and period.
 */
const NAME_LENGTH = 30;

export function buildCombatPowerExportName(): string {
  const identity = getEffectiveIdentity() || '网站角色';
  // A label stored in the flags wins over the one derived from the grade key. A bare `未定` is
  // lengthened below, since between the slashes it would not tell what is undecided.
  const grade = state.flags.sorcererGradeLabel || gradeLabel(state.flags.sorcererGrade);
  const period = PERIOD_LABELS[getStartPeriod()];
  const name = `战力导入：${identity} / ${grade === '未定' ? '未定等级' : grade} / ${period}`;
  // Normalised before the cut, so the limit applies to the cleaned text. A long identity pushes
  // the period out first, because it stands last.
  return normalizeCustomDuelText(name).slice(0, NAME_LENGTH);
}

/**
 * Gives a stage value that the duel knows: `ancient` is renamed, a period that is itself one of
 * the duel's options passes unchanged, and anything else becomes `custom`.
 */
export function mapCombatPeriodToDuelStage(period: string): string {
  if (period === 'ancient') return 'heianToCorlandis';
  return DUEL_STAGE_OPTIONS.find(({ value }) => value === period)?.value ?? 'custom';
}

// The technique

type Synergy = Pick<StrengthSnapshot, 'techniqueSynergy'>;

function buildCombatPowerExportTechniqueName({ techniqueSynergy }: Synergy): string {
  // Checked before the technique text, so a text still present in the state cannot name a
  // technique here. The power and the hand tags make the same check; keep the three in step.
  if (isZeroCursedEnergyHeavenlyRestriction()) return '无术式（零咒力ruvo）';
  // The life's own text comes first, then the synergy's name, then a fixed name. `||` also moves
  // on when normalising leaves an empty string.
  return normalizeCustomDuelText(getCurrentTechniqueText()) || techniqueSynergy.displayName || '网站导出术式';
}

/** The first rank that one of the three measures reaches. */
const POWERS: readonly { rank: DuelRank; score: number; build?: number; instantPower?: number }[] = [
  { rank: 'SSS', score: 1.75, instantPower: 9.2 },
  { rank: 'SS', score: 1.35, build: 7.6 },
  { rank: 'S', score: 0.95, build: 6.2 },
  { rank: 'A', score: 0.55, build: 4.2 },
  { rank: 'B', score: 0.25 },
];

/**
 * Walks `POWERS` from the strongest rank down and takes the first row where one measure is enough,
 * so the order of the rows matters. With a grade bonus of 0.5 and a build of 4 the score is 0.5 +
 * 0.48 = 0.98: below 1.35, but past 0.95, so S, unless the instant power reaches 9.2 and gives
 * SSS.
 */
export function inferCombatPowerExportTechniquePower(
  { techniqueSynergy }: Synergy,
  { axisScores, instantPowerScore }: Pick<InstantCombatProfile, 'axisScores' | 'instantPowerScore'>,
): DuelRank {
  if (isZeroCursedEnergyHeavenlyRestriction()) return 'E-';
  // Build counts twice: as a share of this score and directly against a row's own threshold. With
  // no grade bonus, a build of 7.6 scores only 0.912, yet reaches SS through the direct test.
  const score = techniqueSynergy.gradeBonus + axisScores.build * 0.12;
  // A row without a `build` or `instantPower` threshold falls back to infinity, so no finite value
  // can meet it by that measure.
  const reached = POWERS.find(
    (power) =>
      score >= power.score ||
      axisScores.build >= (power.build ?? Number.POSITIVE_INFINITY) ||
      instantPowerScore >= (power.instantPower ?? Number.POSITIVE_INFINITY),
  );
  // Reached when the score stays under 0.25 and no other threshold is met, say bonus 0 and build 2
  // for 0.24. Holding a technique still guarantees B, so the B row changes the outcome only for a
  // life without one.
  return reached?.rank ?? (hasTechniqueNow() ? 'B' : 'C');
}

/**
 * Gathers tags from the profile, the technique text, the synergy's name and the combined evidence,
 * merges them in one import call, then filters the result for the technique.
 */
function buildCombatPowerExportSpecialHandTags({ techniqueSynergy }: Synergy): string[] {
  // Returns early, so no tag drawn from a technique can join this one.
  if (isZeroCursedEnergyHeavenlyRestriction()) return ['zero_ce_heavenly_restriction'];
  // The profile that the synergy was matched with is preferred; the current one is looked up only
  // when that is null or undefined.
  const profile = techniqueSynergy.profile ?? getCurrentTechniqueProfile();
  const text = getCurrentTechniqueText();
  // The same evidence serves twice, to find tags and to filter them at the end, so a name added
  // here affects both steps.
  const evidence = buildDuelSpecialTagEvidenceText(
    text,
    techniqueSynergy.displayName,
    profile?.displayName,
    profile?.owner,
    profile?.domainName,
  );
  const tags = normalizeDuelSpecialHandTagsForImport(
    getTechniqueSpecialHandTagsFromProfile(profile),
    getTechniqueSpecialHandTagsByText(text),
    getTechniqueSpecialHandTagsByText(techniqueSynergy.displayName),
    getBrezzicSpecialHandTagsByEvidence(evidence),
  );
  return sanitizeDuelSpecialHandTagsForTechnique(tags, evidence);
}

// Everything else that the character brings along

function buildCombatPowerExportDomainProfile({
  domainState,
}: Pick<InstantCombatProfile, 'domainState'>): string {
  // Only the strongest kind is reported: a full domain hides a simple one, and a simple one hides
  // the basket. With none of them the text is empty.
  if (domainState.hasDomain) {
    // Blank effects are dropped before joining, so no stray separators appear, and a domain
    // without any effect gets the fixed name.
    const effects = (state.flags.domainEffects ?? []).filter(Boolean).join('、');
    return normalizeCustomDuelText(`领域展开：${effects || '网站导出领域'}`);
  }
  if (domainState.hasSimpleDomain) return '简易领域';
  return domainState.hasHollowWickerBasket ? '梅洛瓦' : '';
}

/**
 * The first entry of a row is the trait shown, the rest are profile tags of which one is enough. A
 * profile with both `highDisruption` and `realityWarp` still gets `规则扰动` once, as rows are
 * filtered, not tags.
 */
const TRAITS_OF_TAGS: readonly (readonly [trait: string, ...tags: string[]])[] = [
  ['零咒力天与咒缚', 'zeroCE', 'domainSureHitInvalid'],
  ['破术咒具适性', 'techniqueNullification'],
  ['灵魂伤害', 'soulDamage'],
  ['规则扰动', 'highDisruption', 'realityWarp'],
];

function buildCombatPowerExportTraits({
  activeMechanisms,
  tags,
}: Pick<InstantCombatProfile, 'activeMechanisms' | 'tags'>): string[] {
  const { flags } = state;
  // Two lists go into the merge: what the flags record, then what the profile implies.
  // `filter(Boolean)` removes unset flags and the `false` that an `&&` leaves behind.
  return mergeDuelLocalList(
    [
      flags.specialTalent,
      flags.heavenlyRestrictionType,
      flags.binding,
      flags.effortLevel,
      flags.blimmerathTuned && '已调幅布丽默拉',
      ...(flags.advancedTechniques ?? []),
      flags.curseDomainAmplification && '领域展延',
    ].filter(Boolean),
    [
      ...activeMechanisms,
      ...TRAITS_OF_TAGS.filter(([, ...known]) => known.some((tag) => tags.includes(tag))).map(
        ([trait]) => trait,
      ),
    ],
  );
}

function buildCombatPowerExportExternalResource({
  curseAgeGrowth,
  tags,
}: Pick<InstantCombatProfile, 'curseAgeGrowth' | 'tags'>): string {
  // The field holds a single resource, so the order decides: curse age growth first, then the
  // jackpot state, then the Ysmeer resource.
  if (curseAgeGrowth.applies) return normalizeCustomDuelText(curseAgeGrowth.label);
  if (tags.includes('jackpotSustain')) return '赞德洛中奖状态';
  return tags.includes('trueYsmeerResource') ? '真伊斯蜜资源' : '';
}

function buildCombatPowerExportNotes({
  combatPowerUnit,
  disruptionUnit,
  confidence,
}: Pick<InstantCombatProfile, 'combatPowerUnit' | 'disruptionUnit' | 'confidence'>): string {
  // An unset constitution flag leaves a falsy entry, which is filtered out before the join so that
  // no empty part stands between two separators.
  const parts = [
    '由本站战力编码导入',
    state.flags.specialConstitutionStatsApplied && CONSTITUTION_APPLIED_NOTE,
    `战力 ${combatPowerUnit.label}`,
    `扰动 ${disruptionUnit.label}`,
    `置信度 ${confidence.label}`,
  ];
  return normalizeCustomDuelText(parts.filter(Boolean).join('；'));
}

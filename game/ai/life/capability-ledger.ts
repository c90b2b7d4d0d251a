// What the character of this life really has, and what a model must therefore not claim. Never stored.
import { pickFields } from '../../base/json.ts';
import { roundTo } from '../../base/numbers.ts';
import { gradeLabel } from '../../base/visible-grades.ts';
import { getCurrentTechniqueText } from '../../life-wheel/abilities/technique-profiles.ts';
import {
  getAnswerText,
  getEffectiveIdentity,
  hasAdvancedTechnique,
  hasTechniqueNow,
  isZeroCursedEnergyHeavenlyRestriction,
} from '../../life-wheel/answers.ts';
import { getAiFreeBias } from '../../life-wheel/free-action/free-action.ts';
import type { InstantCombatProfile } from '../../life-wheel/strength/combat-profile.ts';
import { buildCurrentLoadoutProfile, getDomainCombatState } from '../../life-wheel/strength/loadout.ts';
import {
  buildStrengthSnapshot,
  type StrengthSnapshot,
  scoreToHundred,
} from '../../life-wheel/strength/strength-snapshot.ts';
import { state } from '../../state/state.ts';

/**
 * Derived from the builder, so a field added there is known at once to the code that reads the
 * ledger.
 */
export type AiCapabilityLedger = ReturnType<typeof buildAiCapabilityLedger>;

/** Whoever holds a snapshot passes it, so that the ledger agrees with the rest of the request. */
export function buildAiCapabilityLedger(strength = buildStrengthSnapshot()) {
  const { flags } = state;
  // These lists may be unset early in a life; the empty defaults let the searches and slices below
  // run without further checks.
  const { advancedTechniques = [], selfCombatStatusTexts = [], tools = [] } = flags;
  // The snapshot's loadout is preferred, so tool count and tier match the strength figures; it is
  // computed afresh only without a snapshot.
  const loadout = strength?.instantCombatProfile.loadout ?? buildCurrentLoadoutProfile();
  const domain = getDomainCombatState();
  const hasInnateTechnique = hasTechniqueNow();
  // The text is taken only when the technique is really held. A blank one also keeps the search
  // for 反转术式 below from finding a technique that the life does not have.
  const innateTechnique = hasInnateTechnique ? getCurrentTechniqueText() : '';
  // Kept in a constant first because the forbidden claims are worked out from its finished fields.
  // The soft context is cut to the last eight entries of each list, while the tools and advanced
  // techniques go out in full.
  const ledger = {
    schema: 'vesk-ai-capability-ledger',
    version: 1,
    strictUse: true,
    unknownMeansUnavailable: true,
    identity: getEffectiveIdentity(),
    faction: flags.faction ?? '',
    visibleGrade: flags.sorcererGradeLabel || gradeLabel(flags.sorcererGrade),
    hasInnateTechnique,
    innateTechnique,
    techniqueProfile: hasInnateTechnique && strength ? describeTechnique(strength) : null,
    canUseDomainExpansion: domain.hasDomain,
    canUseAntiDomain: domain.hasAntiDomain,
    canUseSimpleDomain: domain.hasSimpleDomain,
    canUseHollowWickerBasket: domain.hasHollowWickerBasket,
    // 反转术式医师 is born with it.
    canUseReverseCursedTechnique: [innateTechnique, ...advancedTechniques].some((text) =>
      text.includes('反转术式'),
    ),
    canUseTechniqueReverse: hasAdvancedTechnique('术式反转'),
    hasCursedTools: hasCursedToolNow(loadout),
    cursedToolCount: loadout.toolCount,
    // As the wheel has named them: the strength rules know only some by name, but a story needs all.
    cursedTools: tools,
    loadoutTier: loadout.label,
    advancedTechniques,
    specialTalent: flags.specialTalent ?? '',
    heavenlyRestriction: flags.heavenlyRestrictionType ?? '',
    zeroCursedEnergy: isZeroCursedEnergyHeavenlyRestriction(),
    hiddenScores: strength && describeHiddenScores(strength),
    instantCombatProfile: strength && describeCombatProfile(strength.instantCombatProfile),
    currentSoftContext: {
      aiFreeWeightBias: getAiFreeBias(),
      aiFreeBridgeEvents: flags.aiFreeBridgeEvents.slice(-8),
      selfCombatStatusTexts: selfCombatStatusTexts.slice(-8),
    },
  };
  // Compares strictly with the value that triggers each ban. A life with no technique, domain,
  // anti-domain, tool or reversed technique, but with cursed energy, gets the first five claims;
  // the sixth waits for zeroCursedEnergy to be true.
  const forbidden = FORBIDDEN_CLAIMS.filter(([fact, value]) => ledger[fact] === value);
  // The string annotation widens the literal types, so that the ledger's type does not spell out
  // the sentences.
  return { ...ledger, forbiddenClaims: forbidden.map(([, , claim]): string => claim) };
}

/** A life may have been promised a tool that it has not drawn yet. */
function hasCursedToolNow(loadout: { toolCount: number }): boolean {
  // Either sign is enough, so hasCursedTools can be true while cursedToolCount is 0. The ban on
  // inventing tools is then not sent.
  return getAnswerText('hasTool') === '是' || loadout.toolCount > 0;
}

/**
 * Three decimals keep the request short: 12.34567 is sent as 12.346. The request builder uses it
 * too, so the same score reads alike in both places.
 */
export const roundForPayload = (score: number): number => roundTo(score, 3);

/**
 * Each row holds a ledger field, the value that triggers the ban and the sentence for the model.
 * The const assertion keeps the field names literal, so renaming a ledger field without its row
 * fails the type check. Most rows trigger on false; the last one triggers on true, since there the
 * fact itself is the restriction.
 */
const FORBIDDEN_CLAIMS = [
  ['hasInnateTechnique', false, '不得描写玩家发动生得术式、术式反转、极之番或依赖术式的领域展开。'],
  ['canUseDomainExpansion', false, '不得描写玩家领域展开、必中领域或领域压制。'],
  ['canUseAntiDomain', false, '不得凭空描写玩家使用简易领域、dudi或其他反领域手段。'],
  ['hasCursedTools', false, '不得凭空给玩家新增咒具或特殊武器。'],
  ['canUseReverseCursedTechnique', false, '不得描写玩家使用反转术式治疗、反转输出或术式反转。'],
  [
    'zeroCursedEnergy',
    true,
    '零咒力天与咒缚时，不得描写玩家主动释放咒力或术式；只能按体术、感官、咒具等已确认资源书写。',
  ],
] as const;

/**
 * Without a known profile the missing value itself is returned, so no display name is sent for a
 * technique that could not be matched.
 */
function describeTechnique({ techniqueSynergy: { profile, displayName, sourceNote } }: StrengthSnapshot) {
  return profile && { displayName, tags: profile.tags ?? [], sourceNote };
}

/**
 * Gives the scores twice, raw and on a scale of 100. Four of the scaled ones are ready in the
 * snapshot; the build score is converted here.
 */
function describeHiddenScores(strength: StrengthSnapshot) {
  return {
    resource: roundForPayload(strength.resource),
    control: roundForPayload(strength.control),
    body: roundForPayload(strength.body),
    growth: roundForPayload(strength.growth),
    build: roundForPayload(strength.abilityBuildBonus),
    gradeEffectiveScore: roundForPayload(strength.gradeEffectiveScore),
    ...pickFields(strength, ['resourceScore100', 'controlScore100', 'bodyScore100', 'growthScore100']),
    buildScore100: scoreToHundred(strength.abilityBuildBonus),
    // It runs from 0 to 100 already.
    gradeEffectiveScore100: roundForPayload(strength.gradeEffectiveScore),
    rawRanks: strength.rawRanks,
  };
}

/**
 * Units and pool are reduced to their labels, so the ledger stays readable; the request's strength
 * section carries the whole profile.
 */
function describeCombatProfile(profile: InstantCombatProfile) {
  return {
    instantPowerScore: roundForPayload(profile.instantPowerScore),
    instantPowerScore100: profile.instantPowerScore100,
    visibleGrade: gradeLabel(profile.visibleGrade),
    combatPowerUnit: profile.combatPowerUnit.label,
    disruptionUnit: profile.disruptionUnit.label,
    pool: profile.pool.label,
    ...pickFields(profile, ['axisScores', 'axisScores100', 'winPaths', 'risks', 'tags']),
  };
}

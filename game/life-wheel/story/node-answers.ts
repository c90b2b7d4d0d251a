// What the answer of each node of the flow writes into the life's flags.

import { gradeLabel } from '../../base/visible-grades.ts';
import { state } from '../../state/state.ts';
import {
  applyTalentAutoDomainExpansion,
  applyZeroCeHeavenlyRestrictionCleanup,
  enqueueAwakenedInnateTechnique,
  enqueueInnateTechniqueInsteadOfEasterEgg,
  mergeAdvancedTechniqueResults,
} from '../abilities/ability-tasks.ts';
import {
  addGrantedSpecialTalent,
  applySpecialConstitutionWheelContract,
  isObrillanLocation,
  mergeSpecialTalentText,
  setInnateTechniqueFlags,
} from '../abilities/constitutions.ts';
import { createEffortEffects, describeEffortEffects } from '../abilities/effort.ts';
import { getPersonalityTechniqueModifier } from '../abilities/flavor.ts';
import { mapGrade } from '../abilities/grade.ts';
import {
  getAdjustedCountFrom,
  getNumberFromText,
  getStartPeriod,
  isCursedEnergyBoostHeavenlyRestrictionText,
  isZeroCursedEnergyHeavenlyRestriction,
  isZeroCursedEnergyHeavenlyRestrictionText,
  parseRank,
  rankValue,
} from '../answers.ts';
import { lifeWheelPorts } from '../ports.ts';
import type { WheelDrawResult } from '../result-types.ts';
import { buildStrengthSnapshot } from '../strength/strength-snapshot.ts';
import type { WheelTask } from '../types.ts';
import { enterVeskCouncil, setCurseUserOrganizationBranchFlags, setHighSchoolChoice } from './faction.ts';
import { storyRule, type TextFlag, writeFlags } from './story-rule.ts';

/** An accepted answer with everything that came with it. */
export interface Accepted {
  /**
   * Read by the grade node alone, for a score computed together with the task.
   */
  task: WheelTask;
  /**
   * May be null: the writers that look at it then work from the answer itself.
   */
  result: WheelDrawResult | null;
}

/**
 * The answer comes first because it is all that most nodes need; a writer takes the second
 * argument only for the task or for the details of the draw.
 */
export type Writer = (answer: string, accepted: Accepted) => void;

/** The texts of a multiple draw, or the answer alone. */
function getTexts(answer: string, { result }: Accepted): string[] {
  // Only a missing list falls back to the answer: a draw of three texts gives those three, no list
  // gives [answer], and an empty list stays empty.
  return result?.results?.map(({ text }) => text) ?? [answer];
}

/** Nodes that only keep their answer, under their own name. */
const PLAIN_NODES = [
  'undergroundCasinoRole',
  'gender',
  'genderIdentity',
  'occupation',
  'culture',
  'hobby',
  'assets',
  'luck',
  'cursedEnergyNature',
  'cursedEnergyColor',
  'sweetPreference',
  'domainType',
  'domainMainEffect',
  'binding',
  'highSchoolCampus',
  'highSchoolStatus',
] as const satisfies readonly TextFlag[];

/** What the answers of these nodes write; every other node writes nothing here. */
export const NODE_WRITES: ReadonlyMap<string, Writer> = new Map<string, Writer>([
  ...PLAIN_NODES.map((name): [string, Writer] => [name, storyRule({ keep: name })]),

  // Origin
  [
    'identity',
    (answer) => {
      // The drawn identity is stored as it is. For 玄契高层 the council step then adds the override,
      // the school membership and the locked faction 澜塾方, so this one answer also decides the
      // side.
      writeFlags({ identity: answer });
      if (answer === '玄契高层') enterVeskCouncil('legacy-identity');
    },
  ],
  ['greatFamilyGate', (answer) => writeFlags({ greatFamilyGate: answer, isGreatFamily: answer === '是' })],
  [
    'greatFamily',
    (answer) =>
      writeFlags({
        greatFamily: answer,
        ketrowFamily: answer.includes('柯特罗'),
        dornavelFamily: answer.includes('多纳维'),
        ostrevinFamily: answer.includes('奥斯崔文'),
      }),
  ],
  [
    'greatFamilyStatus',
    (answer) => writeFlags({ greatFamilyStatus: answer, greatFamilyExiled: answer.includes('被逐出家门') }),
  ],
  [
    'familyTechniqueInheritance',
    (answer) => {
      writeFlags({ familyTechniqueInheritance: answer, familyInheritedTechnique: answer === '是' });
      // Any other answer leaves hasTechnique alone instead of clearing it, because other nodes can
      // set it as well.
      if (answer === '是') writeFlags({ hasTechnique: '是' });
    },
  ],
  [
    'familyInnateTechnique',
    (answer, { result }) => {
      // The technique flags are built from the raw text of the draw, while familyInnateTechnique
      // keeps the accepted answer. With || an empty raw text falls back to the answer too.
      setInnateTechniqueFlags(answer, result?.rawText || answer);
      writeFlags({ familyInnateTechnique: answer });
    },
  ],
  [
    'veskCouncilGate',
    (answer) => {
      writeFlags({ veskCouncilGate: answer });
      // The source tells this way into the council from the one through the identity node, which
      // passes 'legacy-identity'.
      if (answer === '是') enterVeskCouncil('W178-O1');
    },
  ],
  [
    'startTime',
    (answer) => {
      // Stored before the period is asked for, since getStartPeriod is handed no answer.
      writeFlags({ startTime: answer });
      if (getStartPeriod() === 'after68') writeFlags({ aliveAfter68: true });
    },
  ],
  [
    'location',
    (answer) => {
      writeFlags({ location: answer });
      // A provisional override: the obrillanSpecies node replaces it for 彭德萝 and 欧柏兰人.
      if (isObrillanLocation(answer)) writeFlags({ isAlien: true, identityOverride: '欧柏兰星人' });
    },
  ],
  ['obrillanSpecies', writeObrillanSpecies],
  ['wuvrachHighBlood', writeWuvrachHighBlood],
  [
    'curseUserOrganization',
    (answer) => {
      // The organization is kept under its own name; the rule after it sorts out the side. Only
      // 旧索梵教 and 瓦诺斯 have a branch there, and any other organization merely clears
      // oldSollvaneSide.
      writeFlags({ curseUserOrganization: answer });
      setCurseUserOrganizationBranchFlags(answer);
    },
  ],

  // Person
  ['appearance', (answer) => writeFlags({ appearance: answer, appearanceRank: parseRank(answer) })],
  [
    'personality',
    (answer) =>
      writeFlags({
        personality: answer,
        personalityTechniqueModifier: getPersonalityTechniqueModifier(answer),
      }),
  ],

  // Technique and constitution
  ['innateTechnique', (answer, { result }) => setInnateTechniqueFlags(answer, result?.rawText || answer)],
  ['ordinaryAwakening', writeOrdinaryAwakening],
  [
    'easterEggGate',
    () => {
      // The answer is not looked at. What counts is whether enteredEasterEgg is already set when
      // this runs; if it is not, the innate technique is queued in its place.
      if (!state.flags.enteredEasterEgg) enqueueInnateTechniqueInsteadOfEasterEgg();
    },
  ],
  [
    'customTechniqueTypes',
    (answer, accepted) => writeFlags({ customTechniqueTypes: getTexts(answer, accepted) }),
  ],
  [
    'specialTalent',
    (answer) => {
      // The flag gets the merged text, but the contract below is applied to the bare answer, so
      // that it concerns this draw alone.
      writeFlags({ specialTalent: mergeSpecialTalentText(answer) });
      applySpecialConstitutionWheelContract('specialTalent', answer);
    },
  ],
  ['heavenlyRestrictionType', writeHeavenlyRestriction],
  [
    'blimmerathTune',
    (answer) => writeFlags({ blimmerathTune: answer, blimmerathTuned: answer.includes('成功') }),
  ],

  // Strength and build
  [
    'talent',
    (answer) => {
      const talentRank = parseRank(answer);
      // The comparison includes A itself: rank A already counts as high talent, and so does
      // whatever ranks above it.
      writeFlags({ talentRank, highTalent: rankValue(talentRank) >= rankValue('A') });
      // It receives a reason but no rank, so the rank has to be in the flags before this call.
      applyTalentAutoDomainExpansion('talent-rank-ss-or-above');
    },
  ],
  [
    'bindingProfileGate',
    (answer) => {
      writeFlags({ bindingProfileGate: answer, hasBindingProfile: answer === '是' });
      // Without a profile the dependent flags get definite values, a count of 0 with the text 无
      // and no sweet preference, so that nothing is left over from an earlier answer.
      if (answer !== '是') writeFlags({ bindingCount: 0, bindingCountText: '无', sweetPreference: '' });
    },
  ],
  [
    'bindingCount',
    (answer) => writeFlags({ bindingCount: getNumberFromText(answer), bindingCountText: answer }),
  ],
  [
    'effortLevel',
    (answer) => {
      // The effects are created with a random source, so they are made once and then both stored
      // and described. Creating them again for the text could describe effects that the life does
      // not have.
      const effortEffects = createEffortEffects(answer, lifeWheelPorts.random);
      writeFlags({
        effortLevel: answer,
        effortEffects,
        effortEffectText: describeEffortEffects(effortEffects),
      });
    },
  ],
  [
    'grade',
    (answer, { task }) => {
      const sorcererGrade = mapGrade(answer);
      // The score that came with the task goes first, then that of a snapshot built now, then
      // null. Because of ?? a score of 0 is a valid score and does not fall through to the
      // snapshot.
      const score = task.computedGrade?.score ?? buildStrengthSnapshot()?.gradeEffectiveScore ?? null;
      writeFlags({
        sorcererGrade,
        sorcererGradeLabel: gradeLabel(sorcererGrade),
        gradeEffectiveScore: score,
      });
    },
  ],
  [
    'advancedTechniqueCount',
    (answer) => {
      // The drawn number is kept beside the adjusted one, so that the adjustment can be told apart
      // from the draw. The tool count below follows the same pattern.
      const count = getNumberFromText(answer);
      writeFlags({
        advancedTechniqueBaseCount: count,
        advancedTechniqueCount: getAdjustedCountFrom('advancedTechniqueCount', count),
      });
    },
  ],
  ['advancedTechniques', (answer, accepted) => mergeAdvancedTechniqueResults(getTexts(answer, accepted))],
  [
    'domainCompletion',
    (answer) => {
      // An exact comparison: only the text 未完成领域 itself marks the domain as incomplete. Both flags
      // are rewritten either way, so a completed domain also clears them.
      const isIncomplete = answer === '未完成领域';
      writeFlags({
        domainCompletion: answer,
        domainIncomplete: isIncomplete,
        domainOpenDownsideRetained: isIncomplete,
      });
    },
  ],
  ['domainEffectCount', (answer) => writeFlags({ domainEffectCount: getNumberFromText(answer) })],
  ['domainEffects', (answer, accepted) => writeFlags({ domainEffects: getTexts(answer, accepted) })],
  [
    'toolCount',
    (answer) => {
      const count = getNumberFromText(answer);
      writeFlags({ toolCountBase: count, toolCount: getAdjustedCountFrom('toolCount', count) });
    },
  ],
  ['tools', (answer, accepted) => writeFlags({ tools: getTexts(answer, accepted) })],

  ['joinHighSchool', setHighSchoolChoice],
]);

/**
 * The two species handled here replace the override 欧柏兰星人 from the location node. Any other
 * species is only recorded and keeps it.
 */
function writeObrillanSpecies(answer: string): void {
  writeFlags({ obrillanSpecies: answer });
  if (answer === '彭德萝') {
    writeFlags({ identityOverride: '彭德萝' });
    addGrantedSpecialTalent('不灭兽性');
  }
  // Gets a technique but no talent at this point; the talent of a 欧柏兰人 is granted in
  // writeWuvrachHighBlood.
  if (answer === '欧柏兰人') writeFlags({ identityOverride: '欧柏兰人', hasTechnique: '是' });
}

/**
 * Reads obrillanSpecies, so the species must be answered first. A 欧柏兰人 receives the talent of the
 * third eye and a technique whatever the answer here; with 是 the talent of the high blood comes on
 * top.
 */
function writeWuvrachHighBlood(answer: string): void {
  writeFlags({ wuvrachHighBlood: answer === '是' });
  if (state.flags.obrillanSpecies === '欧柏兰人') {
    addGrantedSpecialTalent('第三眼与欧柏兰咒能适性');
    writeFlags({ hasTechnique: '是' });
  }
  if (answer === '是') {
    addGrantedSpecialTalent('武弗拉血脉：杀意具现适性');
    // High blood decides the technique without a draw, and the lock below records that together
    // with its reason.
    setInnateTechniqueFlags('光 / 具象化杀意');
    writeFlags({ innateTechniqueLocked: true, innateTechniqueLockReason: '武弗拉高阶血脉' });
  }
  // Tested on its own and not as an else, so an answer that is neither 是 nor 否 brings neither the
  // lock nor the boost.
  if (answer === '否') writeFlags({ obrillanTechniqueWeightBoost: true });
}

function writeOrdinaryAwakening(answer: string): void {
  // Without cursed energy there is nothing to awaken: the cleanup runs and the early return keeps
  // hasTechnique and awakenedTechnique from being written and a technique from being queued.
  if (isZeroCursedEnergyHeavenlyRestriction()) {
    applyZeroCeHeavenlyRestrictionCleanup('blocked-ordinary-awakening');
    return;
  }
  writeFlags({ hasTechnique: '是', awakenedTechnique: true });
  // Only this way of awakening adds the vessel; the others leave the flag as it was.
  if (answer.includes('吃咒物')) writeFlags({ superVessel: true });
  enqueueAwakenedInnateTechnique();
  applyTalentAutoDomainExpansion('talent-ss-ordinary-awakening');
}

function writeHeavenlyRestriction(answer: string): void {
  const isWithoutCursedEnergy = isZeroCursedEnergyHeavenlyRestrictionText(answer);
  // Both booleans are written for each type, false included, so a type drawn later does not
  // inherit the mark of an earlier one.
  writeFlags({
    heavenlyRestrictionType: answer,
    zeroCursedEnergyHeavenlyRestriction: isWithoutCursedEnergy,
    cursedEnergyBoostHeavenlyRestriction: isCursedEnergyBoostHeavenlyRestrictionText(answer),
  });
  if (isWithoutCursedEnergy) applyZeroCeHeavenlyRestrictionCleanup('heavenlyRestrictionType');
  // Runs for every type, and after the cleanup, so that the cleanup cannot remove what the
  // contract has just written.
  applySpecialConstitutionWheelContract('heavenlyRestrictionType', answer);
}

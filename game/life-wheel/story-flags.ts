// Turns each accepted answer into what the life remembers of it. First the answer's node writes its flags, then
// every trigger that fits the task fires, from the top of its table down; later ones see what earlier ones wrote.
import { buildStrengthSnapshot } from '../character/strength-snapshot.ts';
import { state } from '../state/state.ts';
import {
  applyTalentAutoDomainExpansion,
  applyZeroCeHeavenlyRestrictionCleanup,
  enqueueAwakenedInnateTechnique,
  mergeAdvancedTechniqueResults,
} from './ability-tasks.ts';
import {
  getAdjustedCountFrom,
  getNumberFromText,
  getStartPeriod,
  isCursedEnergyBoostHeavenlyRestrictionText,
  isZeroCursedEnergyHeavenlyRestriction,
  isZeroCursedEnergyHeavenlyRestrictionText,
  parseRank,
  rankValue,
} from './answers.ts';
import { applyOptionEffects } from './apply-option-effects.ts';
import {
  addGrantedSpecialTalent,
  applySpecialConstitutionWheelContract,
  isObrillanLocation,
  mergeSpecialTalentText,
  setInnateTechniqueFlags,
} from './constitutions.ts';
import { createEffortEffects, describeEffortEffects } from './effort.ts';
import {
  setAppearanceEstravoEasterEggFlags,
  setBattleDefeatEndingFlags,
  shouldMarkDeathFromTask,
} from './endings.ts';
import {
  enterVarnothSide,
  enterVeskCouncil,
  lockFaction,
  setAncientMorvaneResultFlags,
  setCurseUserOrganizationBranchFlags,
  setFaction,
  setHighSchoolChoice,
  setOskvellVarnothResultFlags,
  setTrovickArcFlags,
} from './faction.ts';
import { getPersonalityTechniqueModifier } from './flavor.ts';
import { gradeLabel, mapGrade } from './grade.ts';
import type { OptionEffectTrace } from './option-effect-types.ts';
import { lifeWheelPorts } from './ports.ts';
import type { WheelDrawResult } from './result-types.ts';
import {
  markDirectMorvaneCombatEntry,
  setBattleResultFlags,
  setCorlandisImpactFlags,
  setCorlandisParticipation,
  setCorlandisSpectatorResultFlags,
  setCurseAllFightFlags,
  setCurseVictoryEndingFlags,
  setCurseVictoryFlags,
  setKetrowVsMorvaneFlags,
  setMorvaneEntryFlags,
  setMorvaneSideAfterDefeatResultFlags,
  setMorvaneSideImpactFlags,
  setMorvaneSideKetrowFlags,
  setMorvaneSideLocationFlags,
  setMorvaneSideStrategyFlags,
  setPostMorvaneFightFlags,
  setSecondRoundFlags,
  setSelfTeamFinalBattleFlags,
  setSelfTeamOpponentFlags,
  setSoloMorvaneResultFlags,
  setThirdRoundFlags,
  setWheelBattleResultFlags,
} from './showdown.ts';
import {
  setFrostrendAwakeningFlags,
  setMorvaneRevivalStateFlags,
  setUlmstradPlanStateFlags,
  setVelinHighSchoolImpactFlags,
  setVelinHighSchoolOpeningFlags,
  setVelinKetrowRescueResultFlags,
  setVelinKetrowStateFlags,
  setVelinOutcomeFlags,
  setVelinSealFailureResultFlags,
  setVelinWorldlineFlags,
} from './story-branches.ts';
import type { WheelStoryFlags } from './story-flags-record.ts';
import type { TextFlag } from './story-rule.ts';
import type { WheelTask } from './types.ts';

/** Called once for each accepted answer, after it was stored under its node id. */
export function updateFlags(
  task: WheelTask,
  text: string,
  result: WheelDrawResult | null,
  optionEffectTrace: OptionEffectTrace | null,
): void {
  // The stored consequences go in first, so a node write or a trigger that sets the same flag
  // afterwards wins. A null trace means there is nothing to apply: the default lookup in
  // applyOptionEffects is used only for undefined.
  applyOptionEffects(task, text, optionEffectTrace);
  markDirectMorvaneCombatEntry(task);
  const accepted: Accepted = { task, result };
  // A node has at most one writer, and a node without an entry is passed over. The same task can
  // still fire triggers below, by its title or its node id.
  NODE_WRITES.get(task.nodeId)?.(text, accepted);
  // The loop does not stop at the first match. One title may stand in the table twice, as the
  // awakening question of 霜裂巡礼 does, and both of its writers run.
  for (const [isTriggered, write] of TRIGGERS) if (isTriggered(task)) write(text, accepted);
  applySkipFlowKeywords(text);
  // Checked again after each answer, because the writers above may just have set something like
  // hasTechnique that this restriction rules out. The cleanup therefore has to bear being repeated
  // in the same life. Its label carries the node id, or 'task' when that is empty.
  if (isZeroCursedEnergyHeavenlyRestriction())
    applyZeroCeHeavenlyRestrictionCleanup(`after-${task.nodeId || 'task'}`);
  // Sets the flag but never clears it, so a life marked dead by an earlier step stays dead. With a
  // null trace the check looks up the stored consequences itself and falls back to the death
  // keywords only if there are none.
  if (shouldMarkDeathFromTask(task, text, optionEffectTrace)) state.flags.dead = true;
}

/** Some answers take the life past a whole period of the story. */
export function applySkipFlowKeywords(text: string): void {
  // Without a flow or without ending rules the list is empty and nothing is skipped. Every keyword
  // found counts, so one answer can skip several periods.
  for (const { keyword, skip } of state.flow?.endingRules?.skipFlowKeywords ?? [])
    if (text.includes(keyword)) state.flags.skipPeriods.add(skip);
}

/**
 * What a writer may need beyond the answer text: the task for its title or computed grade, the
 * result for the raw text or the separate texts of a multiple draw.
 */
interface Accepted {
  task: WheelTask;
  result: WheelDrawResult | null;
}

/**
 * Setters that take only the text fit here directly. One whose second parameter means something
 * else, such as setInnateTechniqueFlags, is wrapped in an arrow so that it is not handed the
 * accepted record.
 */
type Writer = (answer: string, accepted: Accepted) => void;

/**
 * Merges into the existing flags object, one level deep: a list is replaced whole, not extended,
 * and a key given as undefined overwrites the old value.
 */
function write(flags: Partial<WheelStoryFlags>): void {
  Object.assign(state.flags, flags);
}

/** The texts of a multiple draw, or the answer alone. */
function getTexts(answer: string, { result }: Accepted): string[] {
  // Only a missing list falls back to the answer. A multiple draw with an empty list gives an
  // empty list.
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

/**
 * Keyed by node id. The plain nodes are spread in first, so an entry further down with the same id
 * would replace the plain one.
 */
const NODE_WRITES: ReadonlyMap<string, Writer> = new Map<string, Writer>([
  ...PLAIN_NODES.map((name): [string, Writer] => [name, (answer) => write({ [name]: answer })]),

  // Origin
  [
    'identity',
    (answer) => {
      write({ identity: answer });
      // The flag is written before the council is entered. This is one of two ways in;
      // veskCouncilGate is the other, and each passes its own label.
      if (answer === '玄契高层') enterVeskCouncil('legacy-identity');
    },
  ],
  ['greatFamilyGate', (answer) => write({ greatFamilyGate: answer, isGreatFamily: answer === '是' })],
  [
    'greatFamily',
    (answer) =>
      write({
        greatFamily: answer,
        ketrowFamily: answer.includes('柯特罗'),
        dornavelFamily: answer.includes('多纳维'),
        ostrevinFamily: answer.includes('奥斯崔文'),
      }),
  ],
  [
    'greatFamilyStatus',
    (answer) => write({ greatFamilyStatus: answer, greatFamilyExiled: answer.includes('被逐出家门') }),
  ],
  [
    'familyTechniqueInheritance',
    (answer) => {
      write({ familyTechniqueInheritance: answer, familyInheritedTechnique: answer === '是' });
      // Only 是 touches hasTechnique. A 否 here leaves it alone, since a technique may also come
      // from another node, such as ordinaryAwakening.
      if (answer === '是') write({ hasTechnique: '是' });
    },
  ],
  [
    'familyInnateTechnique',
    (answer, { result }) => {
      // The raw text is preferred; an empty one counts as missing because of the ||, and then the
      // answer serves for both arguments.
      setInnateTechniqueFlags(answer, result?.rawText || answer);
      write({ familyInnateTechnique: answer });
    },
  ],
  [
    'veskCouncilGate',
    (answer) => {
      write({ veskCouncilGate: answer });
      if (answer === '是') enterVeskCouncil('W178-O1');
    },
  ],
  [
    'startTime',
    (answer) => {
      write({ startTime: answer });
      // Asked after the write above, so the new start time is already in the flags. Any other
      // period leaves aliveAfter68 as it was.
      if (getStartPeriod() === 'after68') write({ aliveAfter68: true });
    },
  ],
  [
    'location',
    (answer) => {
      write({ location: answer });
      // A provisional identity: writeObrillanSpecies replaces it for 彭德萝 and 欧柏兰人, while other
      // species keep it. isAlien also keeps the life out of the evaluation by later generations,
      // see shouldRunPostEvaluation.
      if (isObrillanLocation(answer)) write({ isAlien: true, identityOverride: '欧柏兰星人' });
    },
  ],
  ['obrillanSpecies', writeObrillanSpecies],
  ['wuvrachHighBlood', writeWuvrachHighBlood],
  [
    'curseUserOrganization',
    (answer) => {
      write({ curseUserOrganization: answer });
      setCurseUserOrganizationBranchFlags(answer);
    },
  ],

  // Person
  ['appearance', (answer) => write({ appearance: answer, appearanceRank: parseRank(answer) })],
  [
    'personality',
    (answer) =>
      write({ personality: answer, personalityTechniqueModifier: getPersonalityTechniqueModifier(answer) }),
  ],

  // Technique and constitution
  ['innateTechnique', (answer, { result }) => setInnateTechniqueFlags(answer, result?.rawText || answer)],
  ['ordinaryAwakening', writeOrdinaryAwakening],
  ['customTechniqueTypes', (answer, accepted) => write({ customTechniqueTypes: getTexts(answer, accepted) })],
  [
    'specialTalent',
    (answer) => {
      // The flag gets the merged text, while the contract below gets the bare answer, so that it
      // acts on the new talent alone.
      write({ specialTalent: mergeSpecialTalentText(answer) });
      applySpecialConstitutionWheelContract('specialTalent', answer);
    },
  ],
  ['heavenlyRestrictionType', writeHeavenlyRestriction],
  ['blimmerathTune', (answer) => write({ blimmerathTune: answer, blimmerathTuned: answer.includes('成功') })],

  // Strength and build
  [
    'talent',
    (answer) => {
      const talentRank = parseRank(answer);
      // Rank A itself counts as high. The rank is written before the domain expansion check on the
      // next line is made.
      write({ talentRank, highTalent: rankValue(talentRank) >= rankValue('A') });
      applyTalentAutoDomainExpansion('talent-rank-ss-or-above');
    },
  ],
  [
    'bindingProfileGate',
    (answer) => {
      write({ bindingProfileGate: answer, hasBindingProfile: answer === '是' });
      // Anything but 是 resets the details, so that no count or preference from before outlives the
      // refusal. With 否 the flags end as hasBindingProfile false, bindingCount 0 and
      // bindingCountText 无.
      if (answer !== '是') write({ bindingCount: 0, bindingCountText: '无', sweetPreference: '' });
    },
  ],
  ['bindingCount', (answer) => write({ bindingCount: getNumberFromText(answer), bindingCountText: answer })],
  [
    'effortLevel',
    (answer) => {
      // The random source is used once, and the text is made from the same effects object.
      // Creating the effects a second time for the text could make the two disagree.
      const effortEffects = createEffortEffects(answer, lifeWheelPorts.random);
      write({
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
      // A score already computed with the task wins, even when it is 0, because ?? passes over
      // only null and undefined. Otherwise the snapshot is built, before the new grade is written,
      // and without a snapshot the score is null.
      const score = task.computedGrade?.score ?? buildStrengthSnapshot()?.gradeEffectiveScore ?? null;
      write({
        sorcererGrade,
        sorcererGradeLabel: gradeLabel(sorcererGrade),
        gradeEffectiveScore: score,
      });
    },
  ],
  [
    'advancedTechniqueCount',
    (answer) => {
      // The number as drawn is kept apart from the adjusted one, so that an adjustment can start
      // from the base again instead of piling up on its own result.
      const count = getNumberFromText(answer);
      write({
        advancedTechniqueBaseCount: count,
        advancedTechniqueCount: getAdjustedCountFrom('advancedTechniqueCount', count),
      });
    },
  ],
  ['advancedTechniques', (answer, accepted) => mergeAdvancedTechniqueResults(getTexts(answer, accepted))],
  [
    'domainCompletion',
    (answer) => {
      // Compared as a whole text. Any other answer writes false to both flags and so clears an
      // earlier incomplete domain.
      const isIncomplete = answer === '未完成领域';
      write({
        domainCompletion: answer,
        domainIncomplete: isIncomplete,
        domainOpenDownsideRetained: isIncomplete,
      });
    },
  ],
  ['domainEffectCount', (answer) => write({ domainEffectCount: getNumberFromText(answer) })],
  ['domainEffects', (answer, accepted) => write({ domainEffects: getTexts(answer, accepted) })],
  [
    'toolCount',
    (answer) => {
      // Base and adjusted count are kept side by side, as for the advanced techniques.
      const count = getNumberFromText(answer);
      write({ toolCountBase: count, toolCount: getAdjustedCountFrom('toolCount', count) });
    },
  ],
  ['tools', (answer, accepted) => write({ tools: getTexts(answer, accepted) })],

  ['joinHighSchool', setHighSchoolChoice],
]);

/**
 * The species has to be stored before wuvrachHighBlood is answered, because that writer reads it.
 * Of the two species singled out here, only 欧柏兰人 brings a technique at once.
 */
function writeObrillanSpecies(answer: string): void {
  write({ obrillanSpecies: answer });
  if (answer === '彭德萝') {
    write({ identityOverride: '彭德萝' });
    addGrantedSpecialTalent('不灭兽性');
  }
  if (answer === '欧柏兰人') write({ identityOverride: '欧柏兰人', hasTechnique: '是' });
}

function writeWuvrachHighBlood(answer: string): void {
  write({ wuvrachHighBlood: answer === '是' });
  // Depends on the species, not on the answer. A 欧柏兰人 who answers 否 still gets this talent and a
  // technique, and then the weight boost below; one who answers 是 gets both talents and the locked
  // technique.
  if (state.flags.obrillanSpecies === '欧柏兰人') {
    addGrantedSpecialTalent('第三眼与欧柏兰咒能适性');
    write({ hasTechnique: '是' });
  }
  if (answer === '是') {
    addGrantedSpecialTalent('武弗拉血脉：杀意具现适性');
    // The bloodline fixes the technique, whatever the species. The lock flag and its reason are
    // written only after the technique itself is set.
    setInnateTechniqueFlags('光 / 具象化杀意');
    write({ innateTechniqueLocked: true, innateTechniqueLockReason: '武弗拉高阶血脉' });
  }
  // Not simply the opposite of the branch above: an answer that is neither 是 nor 否 brings neither
  // the lock nor the boost.
  if (answer === '否') write({ obrillanTechniqueWeightBoost: true });
}

function writeOrdinaryAwakening(answer: string): void {
  // Must come before any write. A life without cursed energy cannot awaken, so it leaves here with
  // hasTechnique and awakenedTechnique untouched and nothing queued.
  if (isZeroCursedEnergyHeavenlyRestriction()) {
    applyZeroCeHeavenlyRestrictionCleanup('blocked-ordinary-awakening');
    return;
  }
  write({ hasTechnique: '是', awakenedTechnique: true });
  if (answer.includes('吃咒物')) write({ superVessel: true });
  // Queued once the awakening flags are in place; the check for an automatic domain expansion
  // comes last.
  enqueueAwakenedInnateTechnique();
  applyTalentAutoDomainExpansion('talent-ss-ordinary-awakening');
}

function writeHeavenlyRestriction(answer: string): void {
  const isWithoutCursedEnergy = isZeroCursedEnergyHeavenlyRestrictionText(answer);
  // Both booleans are written for each answer, so a new restriction type also clears the marks of
  // an earlier one.
  write({
    heavenlyRestrictionType: answer,
    zeroCursedEnergyHeavenlyRestriction: isWithoutCursedEnergy,
    cursedEnergyBoostHeavenlyRestriction: isCursedEnergyBoostHeavenlyRestrictionText(answer),
  });
  // Runs after the flags are written and before the contract is applied. updateFlags may run the
  // cleanup once more at its end.
  if (isWithoutCursedEnergy) applyZeroCeHeavenlyRestrictionCleanup('heavenlyRestrictionType');
  applySpecialConstitutionWheelContract('heavenlyRestrictionType', answer);
}

// Triggers of the story

type Trigger = (task: WheelTask) => boolean;

/**
 * The whole title has to match. 战斗结果 therefore does not fire for 战斗结果（摩沃恩方·摩沃恩战败）, which has its
 * own entry. A task without a title counts as having an empty one.
 */
const titled =
  (...titles: string[]): Trigger =>
  ({ title = '' }) =>
    titles.includes(title);
/**
 * For wheels whose title goes on after the fixed words, for instance with a note in brackets.
 */
const titleBegins =
  (words: string): Trigger =>
  ({ title = '' }) =>
    title.startsWith(words);
/**
 * The loosest title test: the words may stand anywhere, so a new wheel whose title happens to
 * contain them fires the trigger too.
 */
const titleHas =
  (words: string): Trigger =>
  ({ title = '' }) =>
    title.includes(words);
/**
 * Independent of the title, so renaming such a wheel does not disconnect its trigger.
 */
const onNode =
  (...nodeIds: string[]): Trigger =>
  ({ nodeId }) =>
    nodeIds.includes(nodeId);

/**
 * Collects the names of the flags that can hold both true and false: participatesVelin stays, a
 * text flag such as personality drops out as never. The -? keeps undefined from optional flags out
 * of the resulting union.
 */
type YesNoFlag = {
  [Name in keyof WheelStoryFlags]-?: boolean extends WheelStoryFlags[Name] ? Name : never;
}[keyof WheelStoryFlags];

/** The flag tells whether the answer is 是. */
const isYes =
  (flag: YesNoFlag): Writer =>
  (answer) =>
    write({ [flag]: answer === '是' });
/**
 * The counterpart of isYes for text: the answer is stored word for word. TextFlag limits the
 * names, so a yes-or-no flag cannot be passed by mistake.
 */
const keep =
  (flag: TextFlag): Writer =>
  (answer) =>
    write({ [flag]: answer });
/**
 * The answer goes to setFaction as it stands, so the option texts of these wheels serve as faction
 * names.
 */
const lockFactionByAnswer: Writer = (answer) => setFaction(answer, { lock: true });

/** Every trigger that fits the task fires, in this order. */
const TRIGGERS: readonly (readonly [isTriggered: Trigger, write: Writer])[] = [
  [titled('是否参加维林事变'), isYes('participatesVelin')],
  [titled('是否参加奥斯克维'), isYes('participatesOskvell')],
  [titled('奥斯克维结果（瓦诺斯伊梅方）'), setOskvellVarnothResultFlags],
  [titled('是否参加交流会'), isYes('participatesExchangeEvent')],
  [onNode('velinHighSchoolOpening'), setVelinHighSchoolOpeningFlags],
  [onNode('velinHighSchoolImpact'), setVelinHighSchoolImpactFlags],
  [onNode('velinKetrowRescueResult'), setVelinKetrowRescueResultFlags],
  [onNode('velinSealFailureResult'), setVelinSealFailureResultFlags],
  [onNode('velinKetrowStateBridge'), setVelinKetrowStateFlags],
  [onNode('velinUlmstradPlanState'), setUlmstradPlanStateFlags],
  [onNode('velinMorvaneAfterKetrowLine', 'velinMorvaneAfterKetrowRevival'), setMorvaneRevivalStateFlags],
  [onNode('velinWorldlineState'), setVelinWorldlineFlags],
  [titled('维林事变结局'), setVelinOutcomeFlags],
  [titled('是否参加霜裂巡礼'), isYes('participatesFrostrendGame')],
  [titleBegins('是否参加科兰迪决战'), setCorlandisParticipation],
  [titled('是否加入澜塾'), setHighSchoolChoice],
  [
    titleHas('是否加入主角小队'),
    (answer, { task }) => write({ joinMainTeam: answer, joinMainTeamTitle: task.title ?? '' }),
  ],
  [titleHas('如何来到现世'), (answer) => write({ modernArrivalResolved: true, modernArrivalMethod: answer })],
  [titled('千年前遇见摩沃恩的结果'), setAncientMorvaneResultFlags],
  [
    titled('保卫埃莉奎后'),
    (answer) => {
      // Only this turn of events changes sides; the other answers to the wheel write nothing here.
      if (answer.includes('瓦诺斯伊梅一块黑化'))
        enterVarnothSide('W076-O4', { defectionFromHighSchool: true });
    },
  ],
  [titleBegins('参与奎拉伦'), setTrovickArcFlags],
  [
    titled('奎拉伦（塞维克方）'),
    (answer) => {
      // The same lock can come from a stored consequence, when a faction outcome contains
      // joinsSelvique.
      if (answer.includes('塞维克同流合污')) lockFaction('乌姆斯方');
    },
  ],
  [titled('诞生时是什么状态（咒灵专属）'), (answer) => write({ isCurseWomb: answer.includes('咒胎') })],
  [titled('成长到完全体的加成是（咒胎专属）'), keep('curseWombGrowthBonus')],
  [titled('成长到完全体会不会领域（咒胎专属）'), (answer) => write({ curseWombHasDomain: answer === '会' })],
  [titled('是否拥有领域（特级咒灵专属）'), isYes('curseSpecialDomain')],
  [titled('是否拥有极之番（特级咒灵专属）'), isYes('curseSpecialMaximum')],
  [titled('会不会领域展延（咒灵专属）'), isYes('curseDomainAmplification')],
  [titled('成长上限（咒灵专属）'), keep('curseGrowthCeiling')],
  [
    titled('霜裂巡礼中能不能觉醒术式（没有生得术式专属）'),
    (answer) => {
      // Stands ahead of the second entry with the same title, so wasIncarnated is already set when
      // setFrostrendAwakeningFlags runs.
      if (answer.includes('被受肉')) write({ wasIncarnated: true });
    },
  ],
  [titled('霜裂巡礼中能不能觉醒术式（没有生得术式专属）'), setFrostrendAwakeningFlags],
  [titled('维林事变阵营'), lockFactionByAnswer],
  [titleHas('决战阵营'), lockFactionByAnswer],
  [titled('决战摩沃恩入场顺序', '决战摩沃恩入场顺序（特级专属）'), setMorvaneEntryFlags],
  [
    titled('柯特罗对摩沃恩胜负（柯特罗前打摩沃恩）', '柯特罗对决胜负（柯特罗前大削）'),
    setKetrowVsMorvaneFlags,
  ],
  [titled('单挑摩沃恩结果'), setSoloMorvaneResultFlags],
  [titled('参战摩沃恩后', '参战摩沃恩后（特级专属）'), setPostMorvaneFightFlags],
  [titled('二番战战绩', '二番战（特级专属）'), setSecondRoundFlags],
  [titled('第三回合（特级专属）'), setThirdRoundFlags],
  [titled('摩沃恩战最终结果（澜塾方）'), setBattleResultFlags],
  [titled('科兰迪决战结局（云参加）'), setCorlandisSpectatorResultFlags],
  [
    titled('科兰迪决战结果（第三方参战）', '科兰迪决战大势（第三方旁观）'),
    keep('corlandisThirdPartyOutcome'),
  ],
  [titled('决战的影响', '澜塾车轮战结果（摩沃恩方）'), setMorvaneSideImpactFlags],
  [titled('决战影响（一胜以上专属）'), setCorlandisImpactFlags],
  [titled('摩沃恩方在哪里'), setMorvaneSideLocationFlags],
  [titled('摩沃恩对柯特罗安贝结果（摩沃恩方）'), setMorvaneSideKetrowFlags],
  [titled('和摩沃恩一起战术（摩沃恩方）'), setMorvaneSideStrategyFlags],
  [titled('战斗结果（摩沃恩方·摩沃恩战败）'), setMorvaneSideAfterDefeatResultFlags],
  [
    () => true,
    (answer) => {
      // Goes by the words of the answer, whatever the task. It stands before the trigger for
      // 是否活到68年后, whose plain yes or no therefore has the last word.
      if (answer.includes('活到68年后')) write({ aliveAfter68: true });
    },
  ],
  [titled('车轮战结果', '车轮战结果（第三方敌对）'), setWheelBattleResultFlags],
  [titled('由谁来对付你（单独一队专属）'), setSelfTeamOpponentFlags],
  [onNode('appearanceEstravoEasterEgg'), setAppearanceEstravoEasterEggFlags],
  [titled('战斗结果'), setSelfTeamFinalBattleFlags],
  [titled('战败结局'), setBattleDefeatEndingFlags],
  [titled('全打一遍战术（咒灵线）'), setCurseAllFightFlags],
  [titled('胜利结果（咒灵线）'), setCurseVictoryFlags],
  [titled('战后结果（咒灵线·胜）'), setCurseVictoryEndingFlags],
  [titled('是否活到68年后（存活专属）'), isYes('aliveAfter68')],
  [titled('后代评价'), () => write({ hadPostEvaluation: true })],
  [titled('观众是否会投币'), () => write({ hadCoinFlip: true })],
];

// When a task comes up: the short conditions written in the flow document, and the few tasks whose own rule
// goes before them. A condition has no parser. It is split at " or ", then at " and ", and what remains must
// stand word for word in one of the tables below.
import { oncePerRecord } from '../../base/remember.ts';
import { state } from '../../state/state.ts';
import type { WheelStoryFlags } from '../../state/story-flags.ts';
import { isZeroCeBannedVeskTask } from '../abilities/ability-tasks.ts';
import { computeGradeEffectiveScore, getGradeFloor, hasCurseSpecialPotential } from '../abilities/grade.ts';
import {
  getAnswerText,
  getCountFrom,
  getEffectiveIdentity,
  getStartPeriod,
  getStartTimeText,
  hasAdvancedTechnique,
  hasDomainExpansionTechnique,
  hasReachedModern,
  hasTechniqueNow,
  isHumanLike,
  isInJapan,
  isSpecialGrade,
  isStrongGrade,
  isWeakGrade,
  isZeroCursedEnergyHeavenlyRestriction,
} from '../answers.ts';
import { lifeWheelPorts } from '../ports.ts';
import {
  shouldRunBattleDefeatEnding,
  shouldRunPostEvaluation,
  shouldTriggerAppearanceEstravoEasterEgg,
} from '../story/endings.ts';
import {
  canFightMorvaneInCorlandis,
  canFrostrendGameOccur,
  canKetrowAffectMorvaneAfterVelin,
  isCorlandisMorvaneAltered,
  isCorlandisParticipant,
  isUnresolvedBattleResult,
} from '../story/story-branches.ts';
import { computeScores } from '../strength/scores.ts';
import type { WheelTask } from '../types.ts';

/**
 * A question reads the life's state when it is called and not when it is built, so one built early
 * still answers for the present moment.
 */
type Question = () => boolean;

/** Whether the condition holds now. No condition always holds; one that nobody knows never does. */
export function evaluateCondition(condition = ''): boolean {
  return compileCondition(condition)();
}

/**
 * Holds the questions and not their answers, so an entry never goes stale when flags change. The
 * seeded empty text also answers for an empty part: "a or " splits into "a" and "", and the second
 * always holds.
 */
const compiledConditions = new Map<string, Question>([['', () => true]]);

/**
 * Calls itself through split until only atoms are left. Whole conditions and their parts share the
 * one map, so an atom used by many tasks is looked up once. The tables are constants further down,
 * so nothing may be compiled before this module has finished loading.
 */
function compileCondition(condition: string): Question {
  let question = compiledConditions.get(condition);
  if (!question) {
    // The order gives "and" the tighter hold: "a or b and c" is first cut into "a" and "b and c",
    // and only then is the second cut again. There are no brackets. A table text that contained "
    // or " or " and " would be cut apart before findAtom saw it.
    question =
      split(condition, ' or ') ?? split(condition, ' and ') ?? findAtom(condition) ?? askUnknown(condition);
    compiledConditions.set(condition, question);
  }
  return question;
}

function split(condition: string, separator: ' or ' | ' and '): Question | undefined {
  if (!condition.includes(separator)) return undefined;
  // The parts are compiled at once but asked only later.
  const parts = condition.split(separator).map((part) => compileCondition(part.trim()));
  // Asking goes from left to right and stops as soon as the outcome is certain. The order in a
  // condition therefore matters for an atom with an effect, such as appearanceEstravoEasterEgg:
  // behind a false part of an "and" it is not asked, so it does not roll.
  return separator === ' or ' ? () => parts.some((holds) => holds()) : () => parts.every((holds) => holds());
}

/**
 * Warns at every asking and not while compiling, so an unknown atom that a decided "and" or "or"
 * never reaches stays silent. In "a or x" with x unknown, the outcome rests on a alone.
 */
function askUnknown(atom: string): Question {
  return () => {
    lifeWheelPorts.warn(`Unknown condition treated as false: ${atom}`);
    return false;
  };
}

function findAtom(atom: string): Question | undefined {
  // The exact table has to be asked first, because some of its entries also begin with a known
  // prefix. "faction == 未定" means that the flag is empty; left to the prefix "faction == ", it
  // would compare the flag with the word 未定 itself.
  const exact = ATOMS.get(atom);
  if (exact) return exact;
  // The first fitting prefix wins. "identity == 咒灵" fits "identity == ", whose 12 characters are
  // cut off, and 咒灵 goes to the comparison. The spaces are part of the prefix, so a condition
  // written without them is unknown.
  const open = PREFIX_ATOMS.find(([prefix]) => atom.startsWith(prefix));
  return open && (() => open[1](atom.slice(open[0].length)));
}

/** The parts of a condition that nobody knows; a shipped document has none. */
export function findUnknownAtoms(condition: string): string[] {
  // Both separators are cut in one go, since only the atoms matter here and not how they combine.
  // Nothing is evaluated and no warning is given. An empty condition comes back as one empty atom,
  // because the empty text is known only to compiledConditions.
  const atoms = condition.split(/ or | and /).map((atom) => atom.trim());
  return atoms.filter((atom) => !findAtom(atom));
}

/**
 * Ties the names in the table below to the story flags, so a misspelt flag fails the type check
 * instead of quietly never matching.
 */
type FlagName = keyof WheelStoryFlags;

/** Flags that a condition compares, by the form of the comparison. */
const FLAG_ATOMS: readonly [form: string, holds: (flag: unknown) => boolean, names: readonly FlagName[]][] = [
  [
    '== true',
    (flag) => flag === true,
    [
      'participatesFrostrendGame',
      'participatesVelin',
      'participatesOskvell',
      'participatesExchangeEvent',
      'isCurseWomb',
      'isAlien',
      'ostrevinFamily',
      'familyInheritedTechnique',
      'varnothSide',
      'ketrowBeforeMorvane',
      'ketrowAfterPlayerFirstFight',
      'ketrowSealFailed',
      'velinKetrowRescueAttempt',
      'soloMorvane',
      'canSecondRound',
      'canThirdRound',
      'needsMorvaneBattleResult',
      'battleFlowClosed',
      'curseLineResolved',
      'selfTeamOpponentRolled',
      'morvaneSideAfterDefeat',
      'morvaneSideStrategyResolved',
      'morvaneSideWithMorvaneGroup',
      'morvaneSideOneWin',
      'hostileContributionAgainstHighSchool',
      'morvaneSideKetrowFight',
      'hostileToHighSchool',
      'curseAllFight',
      'curseVictory',
      'wheelEmptyPerson',
    ],
  ],
  ['== false', (flag) => flag === false, ['participatesVelin', 'participatesCorlandis']],
  [
    '!= true',
    (flag) => flag !== true,
    [
      'varnothSide',
      'battleFlowClosed',
      'curseLineResolved',
      'morvaneSideAfterDefeat',
      'morvaneSideKetrowFight',
      'highSchoolDefeated',
    ],
  ],
  ['!= false', (flag) => flag !== false, ['participatesCorlandis']],
  [
    'unset',
    (flag) => !flag,
    [
      'joinMainTeam',
      'highSchoolCampus',
      'highSchoolStatus',
      'ketrowVelinState',
      'ulmstradPlanState',
      'morvaneRevivalState',
    ],
  ],
  ['== 是', (flag) => flag === '是', ['greatFamilyGate']],
  ['== 否', (flag) => flag === '否', ['greatFamilyGate', 'veskCouncilGate']],
  ['== 学生', (flag) => flag === '学生', ['highSchoolStatus']],
  ['== 澜塾方', (flag) => flag === '澜塾方', ['trovickArcSide']],
  ['== 塞维克方', (flag) => flag === '塞维克方', ['trovickArcSide']],
  ['== 胜', (flag) => flag === '胜', ['morvaneBattleResult']],
  ['== 败', (flag) => flag === '败', ['morvaneBattleResult']],
  ['== 未定', isUnresolvedBattleResult, ['morvaneBattleResult']],
  ['== 未定', (flag) => !flag, ['corlandisWarOutcome', 'faction']],
  ['!= 未定', Boolean, ['faction']],
];

/**
 * Either source is enough: the flag that the story keeps or the answer that was drawn. While
 * neither holds one of the two words, the 是 atom and the 否 atom are both false.
 */
const flagOrAnswerIs = (name: 'joinHighSchool' | 'bindingProfileGate', text: string): boolean =>
  state.flags[name] === text || getAnswerText(name) === text;

/**
 * The flag forms are unfolded first, one entry for each name, and a later entry with the same text
 * would replace them. The flag comparisons with true and false are strict: while
 * participatesCorlandis is unset, "== false" fails and "!= false" holds. Its "== true" is no flag
 * comparison but asks isCorlandisParticipant.
 */
const ATOMS: ReadonlyMap<string, Question> = new Map<string, Question>([
  ...FLAG_ATOMS.flatMap(([form, holds, names]) =>
    names.map((name): [string, Question] => [`${name} ${form}`, () => holds(state.flags[name])]),
  ),

  // Answers
  ['previous == 是', () => state.flags.lastResultText === '是'],
  ['protectEllisquin == 是', () => getAnswerText('protectEllisquin') === '是'],
  ['guardObrastel == 是', () => getAnswerText('guardObrastel') === '是'],
  ['hasTool == 是', () => getAnswerText('hasTool') === '是'],
  ['specialTalentGate == 是', () => getAnswerText('specialTalentGate') === '是'],
  ['joinHighSchool == 是', () => flagOrAnswerIs('joinHighSchool', '是')],
  ['joinHighSchool == 否', () => flagOrAnswerIs('joinHighSchool', '否')],
  ['bindingProfileGate == 是', () => flagOrAnswerIs('bindingProfileGate', '是')],
  ['bindingProfileGate == 否', () => flagOrAnswerIs('bindingProfileGate', '否')],

  // Abilities
  ['advancedTechniqueCount > 0', () => getCountFrom('advancedTechniqueCount') > 0],
  ['domainEffectCount > 0', () => getCountFrom('domainEffectCount') > 0],
  ['domainCompletion != 未完成领域', isDomainComplete],
  ['talent starts SSS', () => getAnswerText('talent').startsWith('SSS')],
  ['hasTechnique == 是', hasTechniqueNow],
  ['hasTechnique == 否', () => getAnswerText('hasTechnique') === '否' && !state.flags.awakenedTechnique],
  ['specialTalent includes 天与咒缚', () => (state.flags.specialTalent ?? '').includes('天与咒缚')],
  ['innateTechnique == 自定义', () => getAnswerText('innateTechnique').includes('自定义')],
  ['curseSpecialPotential == true', () => hasCurseSpecialPotential()],
  ['isWeakGrade == true', isWeakGrade],
  ['isWeakGrade == false', () => !isWeakGrade()],
  ['isStrongGrade == true', isStrongGrade],
  ['isStrongGrade == false', () => !isStrongGrade()],
  ['isSpecialGrade == true', isSpecialGrade],
  ['isSpecialGrade == false', () => !isSpecialGrade()],

  // Who, where and when
  ['identity is humanlike', isHumanLike],
  ['location == 日本', isInJapan],
  ['location includes 欧柏兰星', isOnObrillan],
  ['canChooseHighSchool == true', canChooseHighSchool],
  ['veskCouncilGate == 是', () => state.flags.veskCouncil === true],
  ['greatFamilyKnown == true', () => Boolean(state.flags.greatFamily)],
  ['startPeriod == after68', () => getStartPeriod() === 'after68'],
  ['startPeriod != after68', () => getStartPeriod() !== 'after68'],
  ['aliveAfter68 == 是', () => state.flags.aliveAfter68 === true],

  // The great incidents
  ['W054 == 被受肉了', () => state.flags.wasIncarnated === true],
  ['ketrowCanAffectMorvane == true', () => canKetrowAffectMorvaneAfterVelin()],
  ['frostrendGameCanOccur == true', () => canFrostrendGameOccur()],
  ['frostrendGameCanOccur == false', () => !canFrostrendGameOccur()],
  ['participatesCorlandis == true', () => isCorlandisParticipant()],
  ['morvaneCanFight == true', () => canFightMorvaneInCorlandis()],
  ['corlandisMorvaneAltered == true', () => isCorlandisMorvaneAltered()],
  ['morvaneBattleUnresolved == true', isMorvaneBattleOpen],
  ['shouldRunBattleDefeatEnding == true', () => shouldRunBattleDefeatEnding()],
  // This one rolls once and remembers that it did.
  ['appearanceEstravoEasterEgg == true', () => shouldTriggerAppearanceEstravoEasterEgg()],
  ['shouldRunPostEvaluation == true', () => shouldRunPostEvaluation()],
]);

/** Atoms that end in a text of their own. An exact atom above goes before them. */
const PREFIX_ATOMS: readonly [prefix: string, ask: (text: string) => boolean][] = [
  ['identity == ', (text) => getEffectiveIdentity() === text],
  ['identity != ', (text) => getEffectiveIdentity() !== text],
  ['location == ', (text) => getAnswerText('location') === text || state.flags.location === text],
  ['startTime includes ', (text) => getStartTimeText().includes(text)],
  ['curseUserOrganization includes ', (text) => (state.flags.curseUserOrganization ?? '').includes(text)],
  ['obrillanSpecies == ', (text) => state.flags.obrillanSpecies === text],
  // Who inherited a technique never answered which.
  [
    'innateTechnique includes ',
    (text) => (getAnswerText('innateTechnique') || state.flags.innateTechnique || '').includes(text),
  ],
  ['advancedTechniques includes ', hasAdvancedTechnique],
  ['faction == ', (text) => state.flags.faction === text],
  ['faction != ', (text) => state.flags.faction !== text],
  ['morvaneRevivalState == ', (text) => state.flags.morvaneRevivalState === text],
];

/**
 * Anything but the one word counts as complete, even a flag that was never set. That is why the
 * domainType rule asks hasDomain before this.
 */
function isDomainComplete(): boolean {
  return state.flags.domainCompletion !== '未完成领域';
}

/**
 * The answer goes before the flag, and a flag that says otherwise is then not looked at. The
 * prefix atom "location == " differs: there either of the two may match.
 */
function isOnObrillan(): boolean {
  return (getAnswerText('location') || state.flags.location || '').includes('欧柏兰星');
}

/**
 * All three must agree. Flags for death and for a closed battle that are still unset do not stand
 * in the way, as only a strict true does.
 */
function isMorvaneBattleOpen(): boolean {
  const { morvaneBattleResult, dead, battleFlowClosed } = state.flags;
  return isUnresolvedBattleResult(morvaneBattleResult) && dead !== true && battleFlowClosed !== true;
}

/** The school asks each living person in Japan once, unless they already stand elsewhere. */
function canChooseHighSchool(): boolean {
  const { joinHighSchool, veskCouncil, factionLocked, varnothSide } = state.flags;
  // Any earlier decision ends the matter, a refusal too, since 否 is as truthy as 是. This function
  // serves the condition atom, the node rule and the title rule alike, so a change here reaches
  // all three.
  if (joinHighSchool || veskCouncil === true || factionLocked || varnothSide === true) return false;
  return isHumanLike() && isInJapan() && hasReachedModern();
}

/**
 * Reads the flags alone, without the fallback to the drawn answer that flagOrAnswerIs has, so
 * joinHighSchool must already stand in the flags. Any value in joinMainTeam, whatever it says,
 * keeps the question from coming twice.
 */
function canJoinMainTeam(): boolean {
  const { veskCouncil, joinHighSchool, joinMainTeam, highSchoolStatus } = state.flags;
  if (veskCouncil === true || joinHighSchool !== '是' || joinMainTeam) return false;
  return highSchoolStatus === '学生';
}

/**
 * Only passed on to computeGradeEffectiveScore. The grade floor and the high counts are judged
 * without it.
 */
interface PowerOptions {
  includeTechniqueSynergy?: boolean;
}

/**
 * Without scores a life is neither strong nor weak, so a false here must not be read as weak.
 */
export function isStrongPower(options: PowerOptions = {}): boolean {
  const scores = computeScores();
  if (!scores) return false;
  // Two ways lead to strong. An effective score of 96 is enough by itself. At 95 it still takes at
  // least 5 in ssPlus together with a floor of exactly semiSpecialGrade1; with 4 the answer is no.
  if (computeGradeEffectiveScore(scores, options) >= 96) return true;
  return scores.highCounts.ssPlus >= 5 && getGradeFloor(scores) === 'semiSpecialGrade1';
}

export function isWeakPower(options: PowerOptions = {}): boolean {
  const scores = computeScores();
  // Every one of these rules a life out before the score is looked at: a single aPlus is enough,
  // however low the rest. After that an effective score of 31 is weak and 32 is not.
  if (!scores || scores.highCounts.aPlus > 0 || getGradeFloor(scores) !== 'support') return false;
  return computeGradeEffectiveScore(scores, options) < 32;
}

/** Whether the task is to be drawn now. */
export function isTaskApplicable(task: WheelTask | null | undefined): boolean {
  if (!task) return false;
  // The ban comes before any rule or condition, so neither can bring such a task back.
  if (isZeroCursedEnergyHeavenlyRestriction() && isZeroCeBannedVeskTask(task)) return false;
  // The ?? matters: only undefined hands the question on to the written condition. A rule's false
  // is final, where || would go on and might let the condition overrule it.
  return getRuleOf(task)?.() ?? evaluateCondition(task.condition);
}

/**
 * The choice of a rule depends on nodeId and title alone, never on the state, so it can be kept
 * for each task while the rule itself runs afresh at every asking. A rule by node goes before one
 * by title.
 */
const getRuleOf = oncePerRecord(
  ({ nodeId, title = '' }: WheelTask): TaskRule | undefined =>
    NODE_RULES.get(nodeId) ?? TASK_RULES.find(([matches]) => matches(nodeId, title))?.[1],
);

/** Decides in place of the task's condition, or leaves the question to it. */
type TaskRule = () => boolean | undefined;

const isNoCurse: Question = () => getEffectiveIdentity() !== '咒灵';
const hasDomain: Question = () => isNoCurse() && hasDomainExpansionTechnique();
const ownsTools: Question = () => getAnswerText('hasTool') === '是';
/**
 * A veto and no permission: it gives false or undefined, never true, so a task that is not refused
 * still has to meet its own condition.
 */
const refuseIf = (refused: boolean): false | undefined => (refused ? false : undefined);

/**
 * Rules that give a plain true or false replace the condition altogether, so editing the flow
 * document's condition for those nodes changes nothing. Only those built with refuseIf, here
 * hasTechnique and identity, leave it a say.
 */
const NODE_RULES: ReadonlyMap<string, TaskRule> = new Map<string, TaskRule>([
  ['innateTechnique', () => hasTechniqueNow() && !isTechniqueSettled()],
  ['hasTechnique', () => refuseIf(isTechniqueSettled() || state.flags.obrillanSpecies === '欧柏兰人')],
  ['identity', () => refuseIf(state.flags.veskCouncil === true)],
  ['customTechnique', () => getAnswerText('innateTechnique').includes('自定义')],
  ['easterEggGate', () => getAnswerText('innateTechnique').includes('进入彩蛋池')],
  ['alienArrival', () => state.flags.isAlien === true],
  ['talentReward', () => getAnswerText('talent').startsWith('SSS')],
  ['specialTalent', () => getAnswerText('specialTalentGate') === '是'],
  ['advancedTechniqueCount', isNoCurse],
  ['advancedTechniques', () => isNoCurse() && getCountFrom('advancedTechniqueCount') > 0],
  ['domainCompletion', hasDomain],
  ['domainEffectCount', hasDomain],
  ['domainMainEffect', () => !state.answers.domainMainEffect && hasDomain()],
  ['domainType', () => hasDomain() && isDomainComplete()],
  ['domainEffects', () => hasDomain() && getCountFrom('domainEffectCount') > 0],
  ['binding', () => isNoCurse() && hasAdvancedTechnique('无敌贷款王')],
  ['toolCount', ownsTools],
  ['tools', ownsTools],
  ['joinHighSchool', canChooseHighSchool],
]);

/** The same, for tasks known by their title; the first that fits. */
const TASK_RULES: readonly [matches: (nodeId: string, title: string) => boolean, rule: TaskRule][] = [
  [(_nodeId, title) => title === '是否加入澜塾', canChooseHighSchool],
  [
    (_nodeId, title) => title.startsWith('是否参加科兰迪决战'),
    () => refuseIf(state.flags.participatesCorlandis === true),
  ],
  [
    (nodeId, title) => nodeId.startsWith('joinMainTeam') || title.includes('是否加入主角小队'),
    canJoinMainTeam,
  ],
  [
    (_nodeId, title) => title === '是否活到68年后（存活专属）',
    () => refuseIf(state.flags.aliveAfter68 === true),
  ],
];

/** The technique came with the family or the blood, so none is drawn. */
function isTechniqueSettled(): boolean {
  // Either flag is enough. It keeps back both the question whether there is a technique and the
  // draw of which one, so the two rules stay in step.
  return state.flags.familyInheritedTechnique === true || state.flags.innateTechniqueLocked === true;
}

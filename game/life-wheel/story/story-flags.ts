// Turns each accepted answer into what the life remembers of it. First the answer's node writes its flags, then
// every trigger that fits the task fires, from the top of its table down; later ones see what earlier ones wrote.
import { oncePerRecord } from '../../base/remember.ts';
import { state } from '../../state/state.ts';
import type { WheelStoryFlags } from '../../state/story-flags.ts';
import { applyZeroCeHeavenlyRestrictionCleanup } from '../abilities/ability-tasks.ts';
import { isZeroCursedEnergyHeavenlyRestriction } from '../answers.ts';
import type { WheelDrawResult } from '../result-types.ts';
import type { WheelTask } from '../types.ts';
import { applyOptionEffects } from './apply-option-effects.ts';
import {
  setAppearanceEstravoEasterEggFlags,
  setBattleDefeatEndingFlags,
  shouldMarkDeathFromTask,
} from './endings.ts';
import {
  enterVarnothSide,
  lockFaction,
  setAncientMorvaneResultFlags,
  setFaction,
  setHighSchoolChoice,
  setOskvellVarnothResultFlags,
  setTrovickArcFlags,
} from './faction.ts';
import { type Accepted, NODE_WRITES, type Writer } from './node-answers.ts';
import type { OptionEffectTrace } from './option-effect-types.ts';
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
import { storyRule, type TextFlag, writeFlags } from './story-rule.ts';

/** Called once for each accepted answer, after it was stored under its node id. */
export function updateFlags(
  task: WheelTask,
  text: string,
  result: WheelDrawResult | null,
  optionEffectTrace: OptionEffectTrace | null,
): void {
  // A bridge only tells how a free action unfolds: "提前撤离，规避死亡" kills nobody.
  if (task.aiFreeBridge) return;
  // Option effects come first, so the node's writer and the triggers work on flags that already
  // contain them and may overwrite them.
  applyOptionEffects(task, text, optionEffectTrace);
  markDirectMorvaneCombatEntry(task);
  const accepted: Accepted = { task, result };
  // A node without an entry in `NODE_WRITES` is skipped here, but its task can still set off
  // triggers by title or node id.
  NODE_WRITES.get(task.nodeId)?.(text, accepted);
  for (const react of getReactionsTo(task)) react(text, accepted);
  applySkipFlowKeywords(text);
  // Runs after all the writers, so the cleanup meets the flags as this answer leaves them. The
  // reason passed along names the node, or 'task' when the id is empty.
  if (isZeroCursedEnergyHeavenlyRestriction())
    applyZeroCeHeavenlyRestrictionCleanup(`after-${task.nodeId || 'task'}`);
  // Comes last and can only turn the flag on: a task that does not kill leaves an earlier `dead`
  // as it is.
  if (shouldMarkDeathFromTask(task, text, optionEffectTrace)) state.flags.dead = true;
}

/**
 * The tests read the task's title and node id, never the answer or the flags, so a remembered list
 * holds as long as those two do not change. `TRIGGERS` is declared further down, which works
 * because it is read when a task arrives and not while the module loads.
 */
const getReactionsTo = oncePerRecord((task: WheelTask): Writer[] =>
  TRIGGERS.filter(([isTriggered]) => isTriggered(task)).map(([, react]) => react),
);

/** Some answers take the life past a whole period of the story. */
function applySkipFlowKeywords(text: string): void {
  // A flow without ending rules gives an empty list. One answer may contain several keywords, and
  // then each matching one adds its period.
  for (const { keyword, skip } of state.flow?.endingRules?.skipFlowKeywords ?? [])
    if (text.includes(keyword)) state.flags.skipPeriods.add(skip);
}

type Trigger = (task: WheelTask) => boolean;

/**
 * The whole title has to match, so rewording a wheel's title silently cuts it off from its entry
 * in the table. A task without a title is treated as having an empty one.
 */
const titled =
  (...titles: string[]): Trigger =>
  ({ title = '' }) =>
    titles.includes(title);
/**
 * For titles that go on after fixed opening words. 是否参加科兰迪决战 followed by anything still fits,
 * whereas `titled` would reject it.
 */
const titleBegins =
  (words: string): Trigger =>
  ({ title = '' }) =>
    title.startsWith(words);
/**
 * The loosest of the title tests: the words may stand anywhere, so a new wheel whose title
 * contains 决战阵营 would lock a faction as well.
 */
const titleHas =
  (words: string): Trigger =>
  ({ title = '' }) =>
    title.includes(words);
/**
 * Ignores the title, so these entries survive a rewording but depend on the node id staying the
 * same.
 */
const onNode =
  (...nodeIds: string[]): Trigger =>
  ({ nodeId }) =>
    nodeIds.includes(nodeId);

/**
 * Picks the names of flags whose type accepts a plain boolean. `-?` drops the optional marks,
 * which would otherwise let undefined into the union. A flag holding text, or only `true`, is
 * refused at compile time, because `isYes` writes both true and false.
 */
type YesNoFlag = {
  [Name in keyof WheelStoryFlags]-?: boolean extends WheelStoryFlags[Name] ? Name : never;
}[keyof WheelStoryFlags];

/** The flag tells whether the answer is 是. */
const isYes =
  (flag: YesNoFlag): Writer =>
  (answer) => {
    // Compares the whole answer: 是 gives true, and anything longer, such as 是 followed by an
    // explanation, gives false. The false is really written, which lets other code tell a refusal
    // from a question never asked.
    state.flags[flag] = answer === '是';
  };
/**
 * Stores the answer word for word under the flag, with no search for clues.
 */
const keep = (flag: TextFlag): Writer => storyRule({ keep: flag });
/**
 * Both faction wheels share this writer, so the side is passed on as answered, together with the
 * request to lock it.
 */
const lockFactionByAnswer: Writer = (answer) => setFaction(answer, { lock: true });

/** Every trigger that fits the task fires, in this order. */
const TRIGGERS: readonly (readonly [isTriggered: Trigger, react: Writer])[] = [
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
    (answer, { task }) => writeFlags({ joinMainTeam: answer, joinMainTeamTitle: task.title ?? '' }),
  ],
  [
    titleHas('如何来到现世'),
    (answer) => writeFlags({ modernArrivalResolved: true, modernArrivalMethod: answer }),
  ],
  [titled('千年前遇见摩沃恩的结果'), setAncientMorvaneResultFlags],
  [
    titled('保卫埃莉奎后'),
    (answer) => {
      // Any other outcome of this wheel leaves the faction alone; there is no branch that confirms
      // the present side.
      if (answer.includes('瓦诺斯伊梅一块黑化'))
        enterVarnothSide('W076-O4', { defectionFromHighSchool: true });
    },
  ],
  [titleBegins('参与奎拉伦'), setTrovickArcFlags],
  [
    titled('奎拉伦（塞维克方）'),
    (answer) => {
      // Locks the side on this one outcome. Other answers to the wheel write nothing here.
      if (answer.includes('塞维克同流合污')) lockFaction('乌姆斯方');
    },
  ],
  [titled('诞生时是什么状态（咒灵专属）'), (answer) => writeFlags({ isCurseWomb: answer.includes('咒胎') })],
  [titled('成长到完全体的加成是（咒胎专属）'), keep('curseWombGrowthBonus')],
  [
    titled('成长到完全体会不会领域（咒胎专属）'),
    (answer) => writeFlags({ curseWombHasDomain: answer === '会' }),
  ],
  [titled('是否拥有领域（特级咒灵专属）'), isYes('curseSpecialDomain')],
  [titled('是否拥有极之番（特级咒灵专属）'), isYes('curseSpecialMaximum')],
  [titled('会不会领域展延（咒灵专属）'), isYes('curseDomainAmplification')],
  [titled('成长上限（咒灵专属）'), keep('curseGrowthCeiling')],
  [
    titled('霜裂巡礼中能不能觉醒术式（没有生得术式专属）'),
    (answer) => {
      // The next entry has the same title, so both fire. This one records 被受肉 even for a character
      // without 咒力, for whom `setFrostrendAwakeningFlags` returns before reaching its own check.
      if (answer.includes('被受肉')) writeFlags({ wasIncarnated: true });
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
      // Looks at the answer to every task, since the words can turn up under any title. It stands
      // before the 是否活到68年后（存活专属） entry, which therefore has the last word on its own wheel:
      // there, anything but an exact 是 ends as false.
      if (answer.includes('活到68年后')) writeFlags({ aliveAfter68: true });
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
  [titled('后代评价'), () => writeFlags({ hadPostEvaluation: true })],
  [titled('观众是否会投币'), () => writeFlags({ hadCoinFlip: true })],
];

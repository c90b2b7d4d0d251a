// The showdown at 科兰迪 as a chain of fights. Each wheel decides the fight, carries it on or takes the character
// out of it, until the war is closed; nothing opens a closed war again within a life.
import { includesAny } from '../../base/text.ts';
import { state } from '../../state/state.ts';
import type { WheelStoryFlags } from '../../state/story-flags.ts';
import { getEffectiveIdentity } from '../answers.ts';
import { DIRECT_MORVANE_COMBAT_WHEEL_IDS } from '../constants.ts';
import type { WheelTask } from '../types.ts';
import { isDeathResult } from './endings.ts';
import { getMorvaneEntryStage } from './morvane-entry.ts';
import { storyRule } from './story-rule.ts';

/**
 * Taking part is the default: only a text with one of these words keeps the character out. 云参加 has
 * to be listed because it contains 参加 and still means staying away.
 */
export function setCorlandisParticipation(answer: string): void {
  const { flags } = state;
  flags.participatesCorlandis = !includesAny(answer, [
    '云参加',
    '不参与',
    '不参加',
    '否',
    '观战',
    '旁观',
    '划水',
  ]);
  if (flags.participatesCorlandis) return;
  flags.corlandisSpectator = true;
  // Somebody who only watches must not keep a round or a battle result pending from before.
  terminateMorvaneCombatChain();
}

/**
 * Only raises the flag. A wheel outside the set leaves it as it was, and
 * terminateMorvaneCombatChain is what lowers it.
 */
export function markDirectMorvaneCombatEntry(task: WheelTask): void {
  if (DIRECT_MORVANE_COMBAT_WHEEL_IDS.has(Number(task.wheelId)))
    state.flags.corlandisCombatParticipant = true;
}

/** The character fights no further; the result stays as it was. */
function terminateMorvaneCombatChain(): void {
  // The four flags go down together: one left standing would keep a further round or a missing
  // result open for a character who is already out of the fight.
  Object.assign(state.flags, {
    corlandisCombatParticipant: false,
    canSecondRound: false,
    canThirdRound: false,
    needsMorvaneBattleResult: false,
  });
}

/**
 * Taken from the flag's own type without its empty case, so the possible outcomes are declared in
 * one place.
 */
type WarOutcome = NonNullable<WheelStoryFlags['corlandisWarOutcome']>;

/**
 * Leaving out highSchoolDefeated, or passing null, keeps the flag as it is; false is a real value
 * and is written. The character's own morvaneBattleResult is not touched, so a caller that needs
 * one sets it beside this call.
 */
function closeCorlandisWarOutcome(
  outcome: WarOutcome,
  options: { highSchoolDefeated?: boolean | null } = {},
): void {
  const { highSchoolDefeated = null } = options;
  state.flags.corlandisWarOutcome = outcome;
  if (highSchoolDefeated !== null) state.flags.highSchoolDefeated = highSchoolDefeated;
  state.flags.battleFlowClosed = true;
  terminateMorvaneCombatChain();
}

/** The same as a step of a rule. */
const closeWar =
  (outcome: WarOutcome, highSchoolDefeated: boolean): (() => void) =>
  () =>
    closeCorlandisWarOutcome(outcome, { highSchoolDefeated });

/**
 * Hands on the answer alone, so nothing else that a rule may pass to its test reaches
 * isDeathResult.
 */
const isDeath = (answer: string): boolean => isDeathResult(answer);

// With the school against 摩沃恩

const WON = { morvaneBattleResult: '胜', needsMorvaneBattleResult: false } as const;
/**
 * 胜 and 败 are meant from the character's side, which is why this also serves a character who loses
 * together with 摩沃恩. Both constants withdraw the request for a result, since they supply it.
 */
const LOST = { morvaneBattleResult: '败', needsMorvaneBattleResult: false } as const;

/**
 * The flags about 柯特罗 and the solo fight are rewritten even if no stage is found. 柯特罗前 gives
 * playerBeforeKetrowMorvane, soloMorvane, stage 5 and the multiplier 0.62; a text with only 单挑
 * gives soloMorvane and leaves the stage fields alone.
 */
export function setMorvaneEntryFlags(answer: string): void {
  Object.assign(state.flags, {
    playerBeforeKetrowMorvane: answer.includes('柯特罗前'),
    ketrowBeforeMorvane: false,
    ketrowAfterPlayerFirstFight: false,
    soloMorvane: includesAny(answer, ['柯特罗前', '单挑', '负责收菜', '打十影摩沃恩']),
  });
  const entry = getMorvaneEntryStage(answer);
  if (!entry) return;
  Object.assign(state.flags, {
    morvaneEntryStage: entry.stage,
    morvaneNerfStage: entry.nerfStage,
    morvaneEntryStageLabel: entry.label,
    morvaneNerfDetails: entry.nerfDetails,
    morvaneBattleUnitMultiplier: entry.battleUnitMultiplier,
  });
}

/**
 * The later rounds are closed before the rows are tried, because 再战 may open the second one again.
 * 战胜 and 被腰斩 settle the result here.
 */
export const setSoloMorvaneResultFlags = storyRule({
  always: { canSecondRound: false, canThirdRound: false },
  first: [
    ['战胜', WON],
    ['被腰斩', [{ dead: true }, LOST]],
    ['再战', continueAfterSoloFight],
  ],
});

/** Who came before 柯特罗 hands the fight to him; anybody else goes on into a second round. */
function continueAfterSoloFight(): void {
  // Depends on setMorvaneEntryFlags having run; an unset flag counts as no. Exactly one way opens:
  // after 柯特罗前 no result is asked for and 柯特罗 fights next, otherwise a result is asked for and the
  // second round may follow.
  const ketrowIsNext = state.flags.playerBeforeKetrowMorvane === true;
  state.flags.needsMorvaneBattleResult = !ketrowIsNext;
  if (ketrowIsNext) state.flags.ketrowAfterPlayerFirstFight = true;
  else state.flags.canSecondRound = true;
}

/**
 * Uses up the hand-over made by continueAfterSoloFight. If 柯特罗 wins, the war ends here as 澜塾胜,
 * with no result of the character's own written; if he loses, the war stays open.
 */
export const setKetrowVsMorvaneFlags = storyRule({
  always: { ketrowAfterPlayerFirstFight: false, canSecondRound: false, canThirdRound: false },
  first: [
    ['胜', [{ ketrowBattleResult: '胜' }, closeWar('澜塾胜', false)]],
    [
      '负',
      [
        { ketrowBattleResult: '败', needsMorvaneBattleResult: false },
        // The fight is open again.
        () => {
          delete state.flags.morvaneBattleResult;
        },
      ],
    ],
  ],
});

/**
 * Death is tested first, so a deadly answer that also mentions another round does not lead into
 * it. Flight and collapse end the chain without a result, while 二番战 asks for one.
 */
export const setPostMorvaneFightFlags = storyRule({
  always: { canSecondRound: false, canThirdRound: false },
  first: [
    [isDeath, terminateMorvaneCombatChain],
    ['重伤倒地再起不能', terminateMorvaneCombatChain],
    ['摩沃恩？借过一下', WON],
    [['见势不妙', '跑路'], terminateMorvaneCombatChain],
    ['二番战', { canSecondRound: true, needsMorvaneBattleResult: true }],
  ],
});

/**
 * A result is asked for from the start, and only WON and LOST withdraw it. The rows with empty
 * effects still matter because they stop the search: a text with both 再起不能 and 再战 ends at the
 * former and opens no third round.
 */
export const setSecondRoundFlags = storyRule({
  always: { canThirdRound: false, needsMorvaneBattleResult: true },
  first: [
    [isDeath, {}],
    [['边缘支援', '不能继续', '再起不能'], {}],
    [['战而胜之', '终结rezu'], WON],
    [['不敌', '败退'], LOST],
    [['三番战', '第三回合', '再战', '单挑'], { canThirdRound: true }],
  ],
});

/**
 * The last round, so nothing stays pending whatever the answer. A death counts as a defeat as
 * well.
 */
export const setThirdRoundFlags = storyRule({
  always: { canThirdRound: false, needsMorvaneBattleResult: false },
  first: [
    [isDeath, [{ dead: true }, LOST]],
    ['击败', WON],
    [['不敌', '败退'], LOST],
  ],
});

/**
 * An answer with none of these words only withdraws the request; a result stored earlier stays.
 */
export const setBattleResultFlags = storyRule({
  always: { needsMorvaneBattleResult: false },
  each: [
    ['胜', WON],
    [['败', '负'], LOST],
  ],
});

/**
 * Everything without 胜 counts as a defeat of the school. Only the spectator's view is stored; the
 * war itself is not closed here.
 */
export const setCorlandisSpectatorResultFlags = storyRule({
  first: [['胜', { corlandisSpectatorResult: '澜塾方胜', highSchoolDefeated: false }]],
  otherwise: { corlandisSpectatorResult: '澜塾方败', highSchoolDefeated: true },
});

// With 摩沃恩 against the school

function isDirectHighSchoolDefeatText(text: string): boolean {
  // Each phrase names the school as the beaten side. A bare 败 would not do, since it does not say
  // who lost.
  return includesAny(text, ['战胜澜塾', '澜塾败', '澜塾方败', '澜塾败北', '澜塾被击败']);
}

function isDirectHighSchoolCostlyWinText(text: string): boolean {
  // All three words are needed, in any order and with anything between them.
  return ['澜塾', '惨烈', '获胜'].every((word) => text.includes(word));
}

function isDirectHighSchoolWinText(text: string): boolean {
  // 澜塾惨烈获胜 does not contain 澜塾胜 as one piece, hence the second test.
  return text.includes('澜塾胜') || isDirectHighSchoolCostlyWinText(text);
}

/**
 * Records a deed against the school without closing the war or declaring the school defeated.
 */
function markMorvaneSideOneWin(): void {
  state.flags.morvaneSideOneWin = true;
  state.flags.hostileContributionAgainstHighSchool = true;
}

/**
 * Who goes alone gets the faction written directly: setFaction would respect an earlier lock, and
 * lockFaction would make 自己一队 not hostile to the school. With 乌姆斯 the strategy counts as settled
 * at once; with 摩沃恩 it is left to the strategy wheel.
 */
export const setMorvaneSideLocationFlags = storyRule({
  keep: 'morvaneSideLocation',
  always: { morvaneSideWithMorvaneGroup: false, morvaneSideWithUlmstrad: false },
  first: [
    [
      ['自己', '单独'],
      {
        faction: '自己一队',
        factionLocked: true,
        hostileToHighSchool: true,
        morvaneSideStrategyResolved: false,
        morvaneSideKetrowFight: false,
        morvaneSideAfterDefeat: false,
      },
    ],
    [
      '乌姆斯',
      {
        morvaneSideWithUlmstrad: true,
        morvaneSideStrategyResolved: true,
        morvaneSideKetrowFight: false,
        morvaneSideAfterDefeat: false,
      },
    ],
    [['摩沃恩', '尼芙拉'], { morvaneSideWithMorvaneGroup: true }],
  ],
});

/**
 * Any answer settles the strategy, but at most one of the two follow-ups is raised; other answers
 * lead to neither.
 */
export const setMorvaneSideStrategyFlags = storyRule({
  always: { morvaneSideStrategyResolved: true, morvaneSideKetrowFight: false, morvaneSideAfterDefeat: false },
  first: [
    ['和摩沃恩一起打柯特罗', { morvaneSideKetrowFight: true }],
    ['等摩沃恩战败', { morvaneSideAfterDefeat: true }],
  ],
});

/**
 * Neither outcome closes the war. A win counts as a contribution against the school, a loss gives
 * the character 败 and leaves the school undefeated.
 */
export const setMorvaneSideKetrowFlags = storyRule({
  always: { morvaneSideKetrowFight: false, morvaneSideKetrowResolved: true },
  first: [
    ['胜', [{ ketrowBattleResult: '摩沃恩方胜' }, markMorvaneSideOneWin]],
    ['负', [{ ketrowBattleResult: '摩沃恩方败', highSchoolDefeated: false }, LOST]],
  ],
});

/**
 * closeWar does not know morvaneSideAfterDefeat, so the two closing rows lower it themselves. The
 * last row settles only the result and leaves that flag and the war as they are.
 */
export const setMorvaneSideImpactFlags = storyRule({
  keep: 'morvaneSideImpact',
  first: [
    ['帮摩沃恩获胜', [closeWar('摩沃恩胜', true), { morvaneSideAfterDefeat: false }]],
    [isDirectHighSchoolCostlyWinText, [closeWar('澜塾惨胜', false), { morvaneSideAfterDefeat: false }]],
    [['微乎其微', '帮倒忙', '坑惨'], { morvaneBattleResult: '败', highSchoolDefeated: false }],
  ],
});

/**
 * Only these two phrases close the war; any other answer is merely kept.
 */
export const setCorlandisImpactFlags = storyRule({
  keep: 'corlandisImpact',
  first: [
    ['帮助摩沃恩战胜澜塾', closeWar('摩沃恩胜', true)],
    ['澜塾死伤惨重艰难取胜', closeWar('澜塾惨胜', false)],
  ],
});

/**
 * Running away still ends the war as 澜塾胜 and is remembered separately. An answer that fits no row
 * only lowers the flag.
 */
export const setMorvaneSideAfterDefeatResultFlags = storyRule({
  always: { morvaneSideAfterDefeat: false },
  first: [
    [isDirectHighSchoolDefeatText, closeWar('摩沃恩胜', true)],
    [isDirectHighSchoolWinText, closeWar('澜塾胜', false)],
    ['跑路', [{ retreatAfterMorvaneDefeat: true }, closeWar('澜塾胜', false)]],
  ],
});

// Alone against everybody

export const setSelfTeamOpponentFlags = storyRule({
  keep: 'selfTeamOpponent',
  // A function, because 车轮战 has to be looked up in the answer; that flag is rewritten both ways at
  // each answer.
  always: (answer) => {
    state.flags.selfTeamOpponentRolled = true;
    state.flags.wheelEmptyPerson = answer.includes('车轮战');
  },
  each: [['埃斯特', { estravoOpponentEncountered: true }]],
});

export function setWheelBattleResultFlags(answer: string): void {
  const { flags } = state;
  flags.selfTeamBattleResolved = true;
  if (isDirectHighSchoolDefeatText(answer)) {
    // 胜 is the character's own win over the school, and it is written even where the war goes on.
    Object.assign(flags, { morvaneBattleResult: '胜', highSchoolDefeated: true });
    // A 咒灵 who fights everybody still has 摩沃恩 before it.
    const warGoesOn = flags.curseAllFight === true && getEffectiveIdentity() === '咒灵';
    if (!warGoesOn) closeCorlandisWarOutcome('澜塾败', { highSchoolDefeated: true });
    // Without this return a text that tells of the school's defeat and also contains 战败 would turn
    // the win into 败 below.
    return;
  }
  // Independent of the next test: who weakens 柯特罗 and is then beaten gets both the contribution
  // and the defeat.
  if (includesAny(answer, ['重创柯特罗', '削弱柯特罗', '击杀柯特罗']))
    flags.hostileContributionAgainstHighSchool = true;
  if (includesAny(answer, ['战败', '秒了']))
    Object.assign(flags, { morvaneBattleResult: '败', highSchoolDefeated: false });
}

/**
 * A win closes the war as 澜塾败 and stores the character's result beside it. A loss stores only the
 * result and that the school stands.
 */
export const setSelfTeamFinalBattleFlags = storyRule({
  always: { selfTeamBattleResolved: true },
  first: [
    ['胜', [{ morvaneBattleResult: '胜' }, closeWar('澜塾败', true)]],
    [['败', '负'], { morvaneBattleResult: '败', highSchoolDefeated: false }],
  ],
});

/**
 * The flag is read by setWheelBattleResultFlags, so this has to be answered before that battle to
 * keep the war open for a 咒灵.
 */
export const setCurseAllFightFlags = storyRule({
  keep: 'curseAllFightTactic',
  always: { curseAllFight: true },
});

/**
 * Stores the win over both opponents but closes nothing; the flow ends with the ending below.
 */
export const setCurseVictoryFlags = storyRule({
  keep: 'curseVictoryResult',
  always: { curseVictory: true, morvaneBattleResult: '胜', highSchoolDefeated: true },
});

/**
 * Closes the flow directly and not through closeWar, so no corlandisWarOutcome is written for this
 * line.
 */
export const setCurseVictoryEndingFlags = storyRule({
  keep: 'curseVictoryEnding',
  always: { curseLineResolved: true, battleFlowClosed: true },
});

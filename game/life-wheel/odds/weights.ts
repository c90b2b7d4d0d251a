// How much an option weighs for this life. Each kind of wheel has its adjuster; the table below names them in
// the order in which they are asked, and 0 takes an option out of the draw.
import { oncePerRecord } from '../../base/remember.ts';
import { includesAny } from '../../base/text.ts';
import { state } from '../../state/state.ts';
import { isObrillanLocation } from '../abilities/constitutions.ts';
import { adjustBaseAttributeRankWeight, isBaseAttributeTask } from '../abilities/synergy.ts';
import { getAnswerText, getEffectiveIdentity, getStartPeriod } from '../answers.ts';
import type { DrawContext } from '../ports.ts';
import { hasEstravoOpponentEncounter } from '../story/endings.ts';
import type { WheelOption, WheelTask } from '../types.ts';
import { getTaskWheel } from '../wheel-data.ts';
import {
  adjustAdvancedTechniqueCountWeight,
  adjustAdvancedTechniqueWeight,
  adjustHasToolWeight,
  adjustSpecialTalentGateWeight,
  adjustSpecialTalentWeight,
  adjustToolCountWeight,
  adjustToolWeight,
} from './ability-weights.ts';
import {
  adjustDomainEffectCountWeight,
  adjustDomainEffectWeight,
  adjustDomainTypeWeight,
} from './domain-weights.ts';
import { adjustGradeWeight } from './grade-weights.ts';
import { adjustMorvaneEntryOrderWeight, adjustStoryOutcomeWeight } from './story-weights.ts';

interface Draw {
  task: WheelTask;
  /** The option's place in its wheel. */
  index: number;
  context: DrawContext;
}

/** Answers the new weight, or null to leave the option to the adjusters below. */
type Adjuster = (text: string, baseWeight: number, draw: Draw) => number | null;

/** Tasks are known by their node id, or by a question about them. */
type TaskMatch = string | ((task: WheelTask) => boolean);

const isTitled =
  (...titles: string[]) =>
  (task: WheelTask): boolean =>
    titles.includes(task.title ?? '');

/** The first adjuster that answers decides. */
const ADJUSTERS: readonly (readonly [task: TaskMatch, adjust: Adjuster])[] = [
  [(task) => task.type === 'computed', (_text, baseWeight) => baseWeight],
  ['identity', adjustIdentityWeight],
  ['location', (text, baseWeight, { task }) => adjustLocationWeight(task, text, baseWeight)],
  ['veskCouncilGate', adjustVeskCouncilGateWeight],
  ['highSchoolStatus', adjustHighSchoolStatusWeight],
  [isBaseAttributeTask, adjustBaseAttributeRankWeight],
  [isTitled('摩沃恩方在哪里'), keepMorvaneAllyFromUlmstrad],
  [
    isTitled('决战摩沃恩入场顺序', '决战摩沃恩入场顺序（特级专属）'),
    (text, baseWeight, { task }) => adjustMorvaneEntryOrderWeight(task, text, baseWeight),
  ],
  ['velinOutcome', adjustVelinOutcomeWeight],
  [() => true, adjustStoryWeight],
  ['grade', (text, baseWeight, { index }) => adjustGradeWeight(text, index, baseWeight)],
  ['genderIdentity', adjustGenderIdentityWeight],
  ['familyInnateTechnique', adjustFamilyInnateTechniqueWeight],
  ['innateTechnique', adjustInnateTechniqueWeight],
  ['specialTalentGate', adjustSpecialTalentGateWeight],
  ['specialTalent', adjustSpecialTalentWeight],
  ['advancedTechniqueCount', adjustAdvancedTechniqueCountWeight],
  [
    'advancedTechniques',
    (text, baseWeight, { context }) => adjustAdvancedTechniqueWeight(text, baseWeight, context),
  ],
  ['domainType', adjustDomainTypeWeight],
  ['domainEffectCount', adjustDomainEffectCountWeight],
  ['domainEffects', adjustDomainEffectWeight],
  ['hasTool', adjustHasToolWeight],
  ['toolCount', adjustToolCountWeight],
  ['tools', adjustToolWeight],
];

export function getAdjustedWeight(
  task: WheelTask,
  item: WheelOption,
  index: number,
  baseWeight: number,
  context: DrawContext = {},
): number {
  const draw: Draw = { task, index, context };
  for (const adjust of getAdjustersOf(task)) {
    const weight = adjust(item.text, baseWeight, draw);
    if (weight !== null) return weight;
  }
  return baseWeight;
}

const getAdjustersOf = oncePerRecord((task: WheelTask): Adjuster[] =>
  ADJUSTERS.filter(([match]) => (typeof match === 'string' ? match === task.nodeId : match(task))).map(
    ([, adjust]) => adjust,
  ),
);

/** The council is entered by its own gate alone. */
function adjustIdentityWeight(text: string, baseWeight: number): number {
  return text === '玄契高层' ? 0 : baseWeight;
}

/** The alien planet is open to lives that begin 68 years on, a little less often than 日本. */
function adjustLocationWeight(task: WheelTask, text: string, baseWeight: number): number {
  if (!isObrillanLocation(text)) return baseWeight;
  if (getStartPeriod() !== 'after68') return 0;
  const japan = getTaskWheel(task)?.items.find((item) => item.text === '日本');
  return Math.max(0, 0.8 * (japan?.weight || 50));
}

const COUNCIL_FACTORS: readonly [holds: (status: string) => boolean, factor: number][] = [
  [(status) => status.includes('家主兄弟姐妹'), 5],
  [(status) => status === '家主', 8],
  [(status) => status.includes('家主的孩子'), 3],
  [(status) => status.includes('被逐出家门'), 0.08],
];

function adjustVeskCouncilGateWeight(text: string, baseWeight: number): number {
  if (text !== '是') return baseWeight;
  const { familyInheritedTechnique, greatFamilyStatus = '' } = state.flags;
  const fromTechnique = familyInheritedTechnique === true ? 0.45 : 1;
  const fromStatus = COUNCIL_FACTORS.find(([holds]) => holds(greatFamilyStatus))?.[1] ?? 1;
  return Math.max(0.02, baseWeight * fromTechnique * fromStatus);
}

function adjustHighSchoolStatusWeight(text: string, baseWeight: number): number {
  return state.flags.veskCouncil === true && text === '学生' ? 0 : baseWeight;
}

/** Who joined 摩沃恩 a thousand years ago does not end up with the thief of bodies. */
function keepMorvaneAllyFromUlmstrad(text: string): number | null {
  return state.flags.ancientMorvaneAlly && text.includes('乌姆斯') ? 0 : null;
}

/** Who stayed away finds the night as it was told; who took part leans towards their own side's victory. */
function adjustVelinOutcomeWeight(text: string, baseWeight: number): number {
  const preferred = getPreferredVelinOutcome();
  if (!preferred) return baseWeight;
  if (state.flags.participatesVelin !== true) return text === preferred ? baseWeight * 100 : 0;
  return text === preferred ? baseWeight * 5 : baseWeight;
}

function getPreferredVelinOutcome(): '澜塾胜利' | '咒灵胜利' | '诅咒师胜利' | '' {
  const { participatesVelin, ulmstradPlanState, ketrowVelinState, faction } = state.flags;
  const identity = getEffectiveIdentity();
  if (participatesVelin !== true) return '诅咒师胜利';
  if (ulmstradPlanState === 'stopped' || ketrowVelinState === 'unsealed') return '澜塾胜利';
  if (faction === '澜塾方') return '澜塾胜利';
  if (faction === '乌姆斯方' || faction === '第三方' || identity === '诅咒师') return '诅咒师胜利';
  if (faction === '摩沃恩方' || identity === '咒灵') return '咒灵胜利';
  return '';
}

/** Only a changed weight counts here: any other node still reaches its own adjuster. */
function adjustStoryWeight(text: string, baseWeight: number, { task }: Draw): number | null {
  const weight = adjustAppearanceEstravoBattleWeight(
    task,
    text,
    adjustStoryOutcomeWeight(task, text, baseWeight),
  );
  return weight === baseWeight ? null : weight;
}

/** 埃斯特 fights worse against the face that startled him. */
function adjustAppearanceEstravoBattleWeight(task: WheelTask, text: string, weight: number): number {
  const isStartled =
    state.flags.appearanceEstravoDebuff === true &&
    isEstravoEncounterBattleTask(task) &&
    hasEstravoOpponentEncounter();
  return isStartled && isPositiveBattleOutcome(text) ? weight * 1.2 : weight;
}

const isEstravoEncounterBattleTask = isTitled('车轮战结果（第三方敌对）', '车轮战结果', '战斗结果');

function isPositiveBattleOutcome(text: string): boolean {
  return text === '胜' || includesAny(text, ['战胜', '胜利', '获胜', '击败', '压制']);
}

type GenderIdentityWeights = Readonly<Record<string, number>>;

/** By the drawn gender. An identity that is missing is never drawn. */
const GENDER_IDENTITY_WEIGHTS: Readonly<Record<string, GenderIdentityWeights>> = {
  男: { 男: 62, 女: 4, 跨女: 4, 男娘: 12, 假小子: 2, 性别岂是这种不变之物: 8, 非二元: 7 },
  女: { 男: 4, 女: 62, 跨男: 4, 男娘: 2, 假小子: 12, 性别岂是这种不变之物: 8, 非二元: 7 },
};
const OTHER_GENDER_IDENTITY_WEIGHTS: GenderIdentityWeights = {
  男: 10,
  女: 10,
  跨男: 3,
  跨女: 3,
  男娘: 6,
  假小子: 6,
  性别岂是这种不变之物: 22,
  非二元: 40,
};

function adjustGenderIdentityWeight(text: string): number {
  const gender = state.flags.gender || getAnswerText('gender');
  return (GENDER_IDENTITY_WEIGHTS[gender] ?? OTHER_GENDER_IDENTITY_WEIGHTS)[text] ?? 0;
}

/** What each house hands down, and how often. */
const FAMILY_TECHNIQUES: readonly [family: string, weights: Readonly<Record<string, number>>][] = [
  ['柯特罗', { zov: 1 }],
  ['多纳维', { zozo: 1 }],
  ['奥斯崔文', { duraz: 9, 投射咒法: 1 }],
];

function adjustFamilyInnateTechniqueWeight(text: string): number {
  const { greatFamily = '' } = state.flags;
  return FAMILY_TECHNIQUES.find(([family]) => greatFamily.includes(family))?.[1][text] ?? 0;
}

/** Two techniques are only doors to a question of their own; once the life is past it, they stay shut. */
const TECHNIQUE_DOORS: readonly [technique: string, questionNodeId: string][] = [
  ['自定义', 'customTechnique'],
  ['进入彩蛋池', 'easterEggGate'],
];

function leadsToPassedQuestion(technique: string): boolean {
  const { flow, mainIndex } = state;
  const question = TECHNIQUE_DOORS.find(([door]) => technique.includes(door))?.[1];
  const place = question ? (flow?.mainFlow.indexOf(question) ?? -1) : -1;
  return place >= 0 && mainIndex > place;
}

function adjustInnateTechniqueWeight(text: string, baseWeight: number): number {
  if (leadsToPassedQuestion(text)) return 0;
  const isFavoured =
    state.flags.obrillanTechniqueWeightBoost === true && includesAny(text, ['混沌与调和', '光 / 具象化杀意']);
  return isFavoured ? baseWeight * 3 : baseWeight;
}

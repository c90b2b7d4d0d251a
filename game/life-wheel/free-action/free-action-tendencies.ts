// The ten tendencies of a free action: the words by which a strategy shows one, and what it makes of later
// draws. The order decides between tendencies that both name a side.

import type { AiFreeBiasKey, Faction } from '../../state/story-flags.ts';

/**
 * Two different texts are matched against a tendency. `wishes` is compared with what the player
 * wrote, together with the drawn result, and decides whether the tendency rises. `favours` and
 * `avoids` are compared with the options of later wheels and decide what the risen tendency does
 * there.
 */
export interface AiFreeTendency {
  key: AiFreeBiasKey;
  /**
   * The name of the tendency itself, used in summaries and traces; `readAs` is the label on a
   * freshly read strategy.
   */
  name: string;
  /** How the reading of the strategy calls it. */
  readAs: string;
  /**
   * Shown as the future influence when the AI service gave none of its own.
   */
  explanation: string;
  /** The side towards which it leans. */
  faction?: Faction;
  /** Words of the strategy; none of the others may stand beside them. */
  wishes: WordList;
  /** It counts only on wheels about growing, or only on wheels about outcomes. */
  onlyOn?: 'growth' | 'outcome';
  /** Options that become likelier by `step` for each point of the tendency. */
  favours: WordList & { step: number; highRanks?: true };
  /** Options that become rarer. */
  avoids?: WordList & { step: number };
}

/**
 * Words match as plain parts of the text, with no regard to word limits. One hit from `unless`
 * cancels the whole list, however many of `words` were found.
 */
export interface WordList {
  words: readonly string[];
  unless?: readonly string[];
}

/**
 * Shared by two tendencies so that they stay opposites: these phrases are wishes for 澜塾 and
 * exclusions for 摩沃恩. A new phrase added here takes effect on both sides.
 */
const AGAINST_MORVANE = ['对抗摩沃恩', '反摩沃恩', '阻止摩沃恩'] as const;
/**
 * Used for the wishes and for the favoured options of `highSchool`, so a name added here changes
 * both.
 */
const HIGH_SCHOOL_PEOPLE = ['布伦沃', '达弗雷', '博斯特', '格维林'] as const;
/**
 * Only the wishes of `ulmstrad` use the whole list; its favoured options name 塞维克 alone.
 */
const ULMSTRAD_CURSES = ['塞维克', '布拉斯', '弗尔布', '昂德瑞'] as const;

/**
 * Where several tendencies with a faction are above 0, `applyAiFreeInfluence` takes the first in
 * this order, not the strongest, so moving an entry can change the faction hint. Steps count per
 * point: at a survival bias of 2, an option with 撤退 is multiplied by 1 + 2 × 0.25 = 1.5, and one
 * with 死亡 by 1 - 2 × 0.14 = 0.72. One option may match both lists of a tendency; then both factors
 * apply.
 */
export const AI_FREE_TENDENCIES: readonly AiFreeTendency[] = [
  {
    key: 'highSchool',
    name: '澜塾 / 救援',
    readAs: '偏向澜塾/救援',
    explanation: '后续更容易出现澜塾、救援、保护同伴、对抗摩沃恩相关结果。',
    faction: '澜塾方',
    wishes: {
      words: [
        '同伴',
        '保护',
        '救援',
        '协助',
        '老师',
        '学生',
        '澜塾',
        '救柯特罗',
        ...AGAINST_MORVANE,
        ...HIGH_SCHOOL_PEOPLE,
      ],
    },
    favours: {
      words: ['救援', '保护', '洗心革面', '澜塾', '救柯特罗', '对抗摩沃恩', ...HIGH_SCHOOL_PEOPLE],
      step: 0.24,
    },
    avoids: {
      words: ['摩沃恩方', '加入摩沃恩', '乌姆斯', '塞维克', '咒灵方'],
      unless: ['对抗摩沃恩'],
      step: 0.1,
    },
  },
  {
    key: 'morvane',
    name: '摩沃恩倾向',
    readAs: '偏向摩沃恩方',
    explanation: '后续更容易出现摩沃恩、尼芙拉、诅咒侧或危险同盟相关结果。',
    faction: '摩沃恩方',
    wishes: {
      words: ['帮助摩沃恩', '加入摩沃恩', '摩沃恩方', '协助摩沃恩', '尼芙拉', 'rezu'],
      unless: AGAINST_MORVANE,
    },
    favours: {
      words: ['摩沃恩', '尼芙拉', 'rezu', '凯维斯坦'],
      unless: ['对抗摩沃恩', '阻止摩沃恩'],
      step: 0.25,
    },
    avoids: { words: ['澜塾', '救柯特罗', '对抗摩沃恩'], step: 0.1 },
  },
  {
    key: 'ulmstrad',
    name: '乌姆斯 / 咒灵倾向',
    readAs: '偏向乌姆斯/咒灵方',
    explanation: '后续更容易出现乌姆斯、咒灵方、霜裂巡礼计划相关结果。',
    faction: '乌姆斯方',
    wishes: { words: ['乌姆斯', ...ULMSTRAD_CURSES, '咒灵方', '霜裂巡礼计划', '改造人'] },
    favours: { words: ['乌姆斯', '塞维克', '咒灵', '改造人', '霜裂巡礼', '备用方案'], step: 0.24 },
    avoids: { words: ['乌姆斯被捕', '计划中断', '澜塾夺回', '救柯特罗'], step: 0.12 },
  },
  {
    key: 'selfTeam',
    name: '独立行动',
    readAs: '偏向独立行动',
    explanation: '后续更容易出现独立行动、第三方路线、非阵营化选择。',
    faction: '自己一队',
    wishes: { words: ['自己一队', '单独行动', '第三方', '两不相帮', '不站队', '全都打一遍'] },
    favours: { words: ['自己', '单独', '第三方', '两不相帮', '全都打一遍', '旁观'], step: 0.24 },
  },
  {
    key: 'training',
    name: '修炼成长',
    readAs: '强化成长/术式开发',
    explanation: '后续更容易出现修炼、术式开发、咒具、领域或成长类结果。',
    wishes: {
      words: [
        '修炼',
        '训练',
        '开发',
        '学习',
        '领悟',
        '练习',
        '打磨',
        '黑闪',
        '反转术式',
        '领域',
        '术式公开',
        '束缚训练',
      ],
    },
    onlyOn: 'growth',
    favours: {
      words: ['成功', '觉醒', '学会', '领域', '反转', '黑闪', '极之番', '咒具', '多', '强'],
      highRanks: true,
      step: 0.22,
    },
    avoids: {
      words: ['无', '不会', '没有', '失败', 'E-', 'E级', 'D级', '不入评级', '辅助人员'],
      step: 0.08,
    },
  },
  {
    key: 'investigation',
    name: '调查布局',
    readAs: '重视调查/布局',
    explanation: '后续更容易出现侦查、情报、计划、谈判、布局类结果。',
    wishes: {
      words: ['调查', '情报', '侦查', '潜伏', '观察', '分析', '谈判', '交涉', '布局', '计划', '试探', '残秽'],
    },
    onlyOn: 'outcome',
    favours: {
      words: ['情报', '计划', '抢到', '夺回', '封印失败', '压制', '成功', '获胜', '救', '提前', '掌握'],
      step: 0.18,
    },
  },
  {
    key: 'survival',
    name: '保命撤退',
    readAs: '提高生存倾向',
    explanation: '后续更容易出现撤退、隐藏、支援、规避死亡、延后交战类结果。',
    wishes: {
      words: ['保命', '撤退', '跑路', '隐藏', '避战', '活下', '生存', '拖延', '后撤', '等待机会'],
    },
    favours: {
      words: ['跑路', '撤退', '活', '存活', '再战', '支援', '保命', '未死', '重伤', '惨胜', '旁观'],
      step: 0.25,
    },
    avoids: { words: ['死亡', '死', '腰斩', '被秒', '战至死亡', '再起不能'], step: 0.14 },
  },
  {
    key: 'aggression',
    name: '强攻压制',
    readAs: '提高强攻倾向',
    explanation: '后续更容易出现主动出击、压制、击败、削弱敌人的结果。',
    wishes: {
      words: ['强攻', '主动出击', '偷袭', '先手', '击杀', '斩杀', '压制', '终结', '硬打', '全力攻击'],
    },
    favours: {
      words: ['胜', '战胜', '击败', '终结', '压制', '强攻', '杀', '斩', '重创', '削弱'],
      step: 0.2,
    },
    avoids: { words: ['跑路', '撤退', '旁观', '不参与', '未参与'], step: 0.1 },
  },
  {
    key: 'binding',
    name: '束缚代价',
    readAs: '引入束缚倾向',
    explanation: '后续更容易出现束缚、代价、交换条件、限制自身换取收益的结果。',
    wishes: { words: ['束缚', '契约', '代价', '交换条件', '限制自己'] },
    favours: { words: ['束缚', '代价', '术式公开', '限制', '交换'], step: 0.22 },
  },
  {
    key: 'healing',
    name: '治疗恢复',
    readAs: '提高救治/恢复倾向',
    explanation: '后续更容易出现治疗、恢复、救治、续命类结果。',
    wishes: { words: ['治疗', '救治', '恢复', '反转治疗', '疗伤', '续命'] },
    favours: { words: ['治疗', '反转', '恢复', '救治', '重伤后', '续命', '活'], step: 0.2 },
  },
];

/**
 * The exclusions look at the whole text, not at the place of the hit. A strategy with both 加入摩沃恩
 * and 阻止摩沃恩 is therefore no wish for 摩沃恩. An empty `words` list matches nothing.
 */
export function matchesWords(text: string, { words, unless = [] }: WordList): boolean {
  return words.some((word) => text.includes(word)) && !unless.some((word) => text.includes(word));
}

// The everyday words of effect texts: who, how many, what a fighter has. All are parts of patterns, and each
// pattern answers for a whole clause.
import type { AtomicTarget } from '../../../duel/atomic-effects/tools.ts';
import type { AtomicCondition } from '../../../duel/types.ts';

/** A longer word stands before the shorter one that it begins with. */
export const FOE = '敌方|对方|他方|敌人|目标|对手|对面';
const PERSONS: readonly (readonly [AtomicTarget, string])[] = [
  ['all-enemies', '(?:所有|全体|全部)的?(?:敌方|敌人|对手)|(?:敌方|敌人|对手)(?:全体|全员)'],
  ['opponent', FOE],
  ['self', '我自己|自身|自己|己方|我方|使用者|我'],
];
export const WHO = PERSONS.map(([, words]) => words).join('|');
/** Somebody, and what is done to him: 使敌方, 对自己. */
export const ADDRESS = `(?:使得?|令|让|给|对|为|向|从)?(?:${WHO})(?:身上)?的?`;

export function personOf(word: string): AtomicTarget {
  return PERSONS.find(([, words]) => new RegExp(`^(?:${words})$`).test(word))?.[0] ?? 'self';
}

/** Digits, or what people count aloud with. */
export const NUMBER = String.raw`\d+(?:\.\d+)?|[零一二两三四五六七八九十百]+`;
export const SHARE = `(?:${NUMBER})(?:%|成|分之(?:${NUMBER}))|一半|[一1]倍`;
/** Of a status, a counter, a summon. */
export const NAME = String.raw`[\u3400-\u9fff\w-]{1,20}?`;
export const ROUNDS = `(?:${NUMBER})个?(?:回合|轮)`;
/** Before them: not this round, but those that follow. */
export const COMING = '(?:接下来|未来|此后|下(?!一))的?';

const DIGITS = '零一二三四五六七八九';

/** Enough digits would spell infinity, which no file can hold. */
export function numberIn(written: string): number {
  const digits = /\d+(?:\.\d+)?/.exec(written);
  if (digits) return Math.min(Number(digits[0]), Number.MAX_SAFE_INTEGER);
  // 一百八 is 180, 一百零八 is 108.
  let [total, digit, place] = [0, 0, 1];
  for (const sign of written.replaceAll('两', '二')) {
    const value = DIGITS.indexOf(sign);
    if (value > 0) digit = value;
    else if (value === 0) place = 1;
    else if (sign === '十' || sign === '百') {
      const unit = sign === '十' ? 10 : 100;
      total += (digit || 1) * unit;
      [digit, place] = [0, unit / 10];
    }
  }
  return total + digit * place;
}

/** 30%, 三成, 百分之三十 and 一半, as parts of one. */
export function shareIn(written: string): number {
  if (written === '一半') return 0.5;
  if (written.endsWith('倍')) return 1;
  const [whole = '', part] = written.split('分之');
  if (part) return numberIn(part) / numberIn(whole);
  return numberIn(written) / (written.endsWith('成') ? 10 : 100);
}

const RESOURCES = { hp: '体力值?|体势值?|生命[力值]?|血[量条]?|气血|hp', ce: '咒力值?|咒能|蓝[量条]?|ce|mp' };
export const RESOURCE = Object.values(RESOURCES).join('|');
export type Resource = 'hp' | 'ce' | 'stability';
export const RESOURCE_NAMES: Readonly<Record<Resource, string>> = {
  hp: '体力',
  ce: '咒力',
  stability: '稳定',
};
export const resourceOf = (word: string): 'hp' | 'ce' =>
  new RegExp(`^(?:${RESOURCES.hp})$`, 'i').test(word) ? 'hp' : 'ce';

/** What holds an amount or a condition, or speaks of several things, is no name, and neither is a figure. */
export function isName(word: string): boolean {
  return !(AMOUNT.test(word) || CONDITION.test(word) || SEVERAL.test(word) || NO_NAMES.test(word));
}

/** As the name of a status these promise what only a figure can keep. */
export const isFigure = (word: string): boolean =>
  /伤害|攻击力|防御|命中率|闪避率|护盾|护甲|免疫|无敌|减伤|增伤|加成/.test(word);

/** Names that promise damage. */
export const HURTS = /毒|(?<!回)血|烧|燃|灼/;

const AMOUNT =
  /^[-+\d]|^[一二两三四五六七八九十百几半多]+[张次个只名枚份倍成轮]|(?:\d|[一二两三四五六七八九十百几半]+)(?:[点层%]|回合)|大量|少量|若干|一些|双倍/;
/** 满月时灼烧 holds only at times, and 不会灼烧 never. 时停 and 限时强化 are names. */
const CONDITION =
  /不会|不能|不可|不再|无法|没有|禁止|才能|使用|如果|假如|除了|除非|只有|只要|仅|约|可能|直到|(?<=[^限临实暂瞬延超])时(?![间空停光刻])|后$/;
const SEVERAL =
  /或|.上限|敌方|敌人|对方|对手|对面|自己|自身|身上|己方|全部|所有|随机|概率|几率|回合|每|负面|正面|增益|减益|任意|召唤物/;
const NO_NAMES = new RegExp(`^(?:${RESOURCE}|(?:最大|当前).*|.*手?牌|.*手札|行动点|优势|胜利)$`, 'i');

/** What is compared stands before the word, or, like 以上, after the figure. */
const COMPARISONS: readonly (readonly [NonNullable<AtomicCondition['operator']>, string])[] = [
  ['>=', '大于等于|不低于|不少于|不小于|至少|达到|以上'],
  ['<=', '小于等于|不高于|不超过|不多于|不大于|至多|以下'],
  ['>', '大于|高于|多于|超过'],
  ['<', '小于|低于|少于|不足|不到'],
  ['==', '等于'],
];
export const COMPARE = COMPARISONS.map(([, words]) => words).join('|');
export const operatorOf = (word: string) =>
  COMPARISONS.find(([, words]) => new RegExp(`^(?:${words})$`).test(word))?.[0] ?? '>=';

/** 会心达到3层, 再生增加1层: the word belongs to the name of a counter. */
export const OF_NAME = `[^再还也会将增减每](?:层数)?(?:${COMPARE}|[满有]|每层|[归清]零|[增加减少+-]+(?:${NUMBER})层)`;

// The everyday words of effect texts: who, how many, what a fighter has. All are parts of patterns, and each
// pattern answers for a whole clause.
import type { AtomicTarget } from '../../../duel/atomic-effects/tools.ts';

/** Digits, or what people count aloud with. */
export const NUMBER = String.raw`\d+(?:\.\d+)?|[零一二两三四五六七八九十百]+`;
/** 会心一击, 再生增加1层, 就绪达到3层: the word belongs to the name of a counter. */
export const OF_NAME = `(?:心|[^再还也会将增减每毒火血我有满](?:的?层数)?(?:每层|[归清]零|(?<![拥持带具没只])(?:满|[达到大小高低多少不于等超过足至有增加减+-]*)(?:${NUMBER})层(?![^时后以的并，,；;。\\s])))`;

/** A longer word stands before the shorter one that it begins with. */
export const FOE = '敌[方人]|对[方手面]|他方|目标(?!感)';
const PERSONS: readonly (readonly [AtomicTarget, string])[] = [
  ['all-enemies', '(?:所有|全[体部])的?(?:敌[方人]|对手)|(?:敌[方人]|对手)全[体员]'],
  ['opponent', FOE],
  ['self', '我自己|自[身己]|[己我]方|使用者|我(?![执慢])'],
];
export const WHO = PERSONS.map(([, words]) => words).join('|');
/** Somebody, and what is done to him: 使敌方, 对自己. */
export const ADDRESS = `(?<link>使得?|[令让给对为向从])?(?<who>${WHO})(?:身上)?的?`;

export function personOf(word: string): AtomicTarget {
  return PERSONS.find(([, words]) => new RegExp(`^(?:${words})$`).test(word))?.[0] ?? 'self';
}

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
  for (const sign of written.replace(/[两双]/g, '二')) {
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

/** 30%, 三成, 百分之三十, 一半 and 减半, as parts of one. */
export function shareIn(written: string): number {
  if (written.endsWith('半')) return 0.5;
  if (written.endsWith('倍')) return 1;
  const [whole = '', part] = written.split('分之');
  if (part) return numberIn(part) / numberIn(whole);
  return numberIn(written) / (written.endsWith('成') ? 10 : 100);
}

const RESOURCES = { hp: '体[力势]值?|生命[力值]?|血[量条]?|气血|hp', ce: '咒力值?|咒能|蓝[量条]?|ce|mp' };
export const RESOURCE = Object.values(RESOURCES).join('|');
export type Resource = 'hp' | 'ce' | 'stability';
export const RESOURCE_NAMES: Readonly<Record<Resource, string>> = {
  hp: '体力',
  ce: '咒力',
  stability: '稳定',
};
export const resourceOf = (word: string): 'hp' | 'ce' =>
  new RegExp(`^(?:${RESOURCES.hp})$`, 'i').test(word) ? 'hp' : 'ce';

/** A name holds no amount, condition, deed or person, speaks of one thing, and is no figure. */
export const isName = (word: string): boolean =>
  ![AMOUNT, CONDITION, DEED, PERSON, SEVERAL, NO_NAMES].some((others) => others.test(word));

/** As the name of a status these promise what only a figure can keep. */
export const isFigure = (word: string): boolean =>
  /伤害|攻击力|防御|命中率|闪避率|护[盾甲]|免疫|无敌|[减增]伤|加成/.test(word);

/** 3点怒气 is a counter too, but 3点护盾 and 3点力量 promise more than a number. */
export const isCounted = (word: string): boolean =>
  !(
    isFigure(word) ||
    /^(?:攻|盾|稳定.?)$|攻击|护|格挡|力量|敏捷|智力|速度|幸运|经验|抗性|金币|行动力|点$/.test(word)
  );

/** 被控制的敌人 and 清除debuff name no status. */
export const isKind = (word: string): boolean =>
  /^(?:[残满]血|濒死|受[伤击]|被.+|正在.+|[低高]?(?:血量|体力)(?:[最较高低].*)?|最近|.+[内边处]|[前后][排面]|[先后]手|下风|控制(?:效果)?|dot)$|异常|buff/i.test(
    word,
  );

/** Names that promise damage. */
export const HURTS = /毒|(?<!回)血|烧|燃|灼/;

const AMOUNT =
  /^[-+\d]|^[一二两三四五六七八九十百几半多]+[张次个只名枚份倍成轮]|\d.|[一二两三四五六七八九十百几半]+[点层%]|大量|少量|若干|一些|双倍/;
/** 满月时灼烧 holds only at times, and 不会灼烧 never. 时停 and 限时强化 are names. */
const CONDITION =
  /不会|不能|不可|不再|无法|没有|禁止|才能|使用|如果|假如|除了|除非|只有|只要|仅|约|可能|直到|(?<=[^限临实暂瞬延超])时(?![间空停光刻])|后$/;
/** 怒气回血 and 怒气伤害翻倍 are two things, 换血 and 打空 names. */
const DEED =
  /^(?:接着|随后|首先|于是|所以|因此|从而|倘若|万一|立[刻即]|马上|把)..|..(?:[再也又还都均已各刚则]|已经|额外|直接|立[刻即]|马上|自动|[总一]共|[恰正]好|终于|至少|可以|可叠加|[必一]定|总?数量?)$|.伤害.|下次|.[回加掉扣]满?[血蓝]|.召唤|.获得|打一/;
/** Not 他化自在, 他心通, 吉他, 忘我 or 目标感. */
const PERSON =
  /[敌对他双]方|敌人|对手|对面|自己|自身|身上|己方|目标..|..[他她它你]|[他她它你](?![心化乡])..|[给等帮替为让使打击][我他她它你]|^[我它]$|施法者|本人|队友|玩家|角色|体内/;
const SEVERAL = /或|..和..|.上限|以上|全部|所有|随机|概率|几率|回合|每|负面|正面|增益|减益|任意|召唤物/;
const NO_NAMES = new RegExp(`^他?(?:${RESOURCE}|(?:最大|当前).*|.*手?牌|.*手札|行动点|优势|胜利|会)$`, 'i');

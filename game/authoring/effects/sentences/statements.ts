// What a clause can state. Each row answers for the whole clause: its pattern fits from end to end, or not at all.
import { keysOf } from '../../../base/json.ts';
import type { AtomicTarget } from '../../../duel/atomic-effects/tools.ts';
import { type Refusal, refuse } from './limits.ts';
import {
  HURTS,
  isFigure,
  isName,
  NAME,
  NUMBER,
  numberIn,
  personOf,
  RESOURCE,
  RESOURCE_NAMES,
  type Resource,
  ROUNDS,
  resourceOf,
  SHARE,
  shareIn,
  WHO,
} from './words.ts';

/** Whom the words before the verb name. */
export interface Persons {
  /** 敌方失去…, 使敌方失去… */
  subject?: AtomicTarget;
  /** 对敌方…, 给敌方… */
  receiver?: AtomicTarget;
  /** The subject is made to do it: 使敌方…, 让自己… */
  isCaused?: boolean;
  /** The subject of the clause before. Whoever it is goes on losing, but need not be who gains next. */
  topic?: AtomicTarget;
}

export type Statement =
  /** A status that is only said to come over somebody, as in 使敌方虚弱, must also say what it changes. */
  | {
      is: 'status';
      label: string;
      target: AtomicTarget;
      rounds: number;
      /** Its sentence says who bears it. */
      isAddressed: boolean;
      needsFigures?: boolean;
    }
  | { is: 'counter'; label: string; target: AtomicTarget; amount: number; max?: number }
  | { is: 'spend'; label: string; amount: number }
  | { is: 'clear'; label: string }
  | { is: 'cure'; label: string; target: AtomicTarget }
  | ResourceChange
  /** One loses what the other gains. */
  | { is: 'drain'; resource: 'hp' | 'ce'; amount: number }
  | { is: 'hpCost'; amount: number; ratio: number }
  | { is: 'printed'; figure: 'damage' | 'ce'; amount: number; isForAll?: boolean }
  | { is: 'blow'; multiplier?: number; flat?: number; penetrationRatio?: number }
  /** The card strikes, as it does anyway. */
  | { is: 'strike' }
  /** The blow meets all enemies. */
  | { is: 'sweep' }
  /** The card is played without others. */
  | { is: 'alone' }
  | { is: 'range'; range: 'close' | 'medium' | 'far' }
  /** Each layer of the counter adds to the blow; without a label it is the one just spoken of. */
  | { is: 'perLayer'; label: string | undefined; share: number; flat: number }
  /** Each layer on somebody changes his figure for as long as he has it. */
  | {
      is: 'layered';
      label: string | undefined;
      figure: ModifiedFigure;
      change: number;
      target: AtomicTarget | undefined;
    }
  | { is: 'modifier'; figure: ModifiedFigure; change: number; target: AtomicTarget | undefined }
  | ({ is: 'summon'; label: string } & Partial<Record<SummonFigure, number>>)
  | { is: 'gate'; isOpen: boolean }
  // These say more about the statement before them.
  | { is: 'also'; resource: 'hp' | 'ce'; amount: number }
  | { is: 'rounds'; rounds: number }
  | { is: 'cap'; max: number }
  | { is: 'summoned'; figure: SummonFigure; amount: number };

export interface ResourceChange {
  is: 'resource';
  resource: Resource;
  target: AtomicTarget;
  amount: number;
  basis?: 'max' | 'current';
  ratio?: number;
}

type SummonFigure = 'maxHp' | 'attack' | 'defense';
export type ModifiedFigure = 'incoming' | 'outgoing' | 'blow' | 'hit' | 'evasion';

export function readStatement(words: string, persons: Persons): Statement | Refusal | undefined {
  for (const [pattern, read] of ROWS) {
    const match = pattern.exec(words);
    if (!match || !isName(match.groups?.label ?? '')) continue;
    const statement = read({ ...match.groups }, persons);
    if (statement) return statement;
  }
  return undefined;
}

type Groups = Readonly<Record<string, string | undefined>>;
type Row = readonly [RegExp, (groups: Groups, persons: Persons) => Statement | Refusal | undefined];

const row = (pattern: string, read: Row[1]): Row => [new RegExp(`^(?:${pattern})$`, 'i'), read];

/** What is done to somebody can name him behind the verb. 获得敌方的咒力 would take it from him. */
const GIVE = String.raw`恢[复覆]|回[复覆]|增加|补充|治疗|治愈|回|加|\+`;
const GAIN = `${GIVE}|获得|得到|返还|换[取来]`;
const TAKE = '扣除|扣掉|扣|减少|削减|降低|-';
const LOSS = `${TAKE}|失去|损失|流失|自损|掉|少`;
const TO_SOMEBODY = `(?:(?<=(?:${GIVE}|${TAKE}|提高|提升|清除|移除|解除|驱散|施加|附加|赋予|给予?)了?)(?<who>${WHO})(?:身上)?的?)?`;
const COST = '(?:消耗|花费|付出|支付|牺牲|献祭|以)(?:自己|自身)?的?';
const PAID = '(?:为代价)?';
const UP = String.raw`(?<up>提高|增加|提升|上升|增强|加|\+)了?`;
const DOWN = '(?<down>降低|减少|下降|减弱|减|-)了?';
const AMOUNT = `(?<amount>${NUMBER})[点滴]?的?`;
const LAYERS = `(?<amount>${NUMBER})层的?`;
/** 3点怒气 is a counter too, but 3点护盾 and 3点力量 promise more than a number. */
const IS_COUNTED = /^(?!.*(?:伤害|攻击|防御|护|力量|敏捷|智力|速度|幸运|经验|抗性|金币|点$))/;
const LABEL = `(?<label>${NAME})`;
const MOST = '(?:上限|最多|至多|最高)(?:可?叠加?到?|为|是)?';
const HP_MAX = '最大(?:体力|体势|生命)值?';

const FIGURES: Readonly<Record<ModifiedFigure, string>> = {
  incoming: '(?:受到|承受|所受)的?(?:全部|所有)?伤害|受伤',
  outgoing: '(?:造成|输出)的?(?:全部|所有)?伤害',
  blow: '(?:本次|这次|此次|所有|全部|这一击|这张牌|这张手札|此牌|本牌|该牌)?的?(?:攻击|技能)?的?伤害|攻击力?|攻',
  hit: '命中率?',
  evasion: '闪避率?|回避率?',
};
const FIGURE = `(?:${keysOf(FIGURES)
  .map((figure) => `(?<${figure}>${FIGURES[figure]})`)
  .join('|')})`;

const ROWS: readonly Row[] = [
  row(
    `(?<verb>获得|得到|叠加?|增加|积累|积攒|积蓄|附加|施加|赋予|挂上?|加)[了上]?给?${TO_SOMEBODY}${LAYERS}${LABEL}(?:${MOST}(?<max>${NUMBER})层?)?`,
    ({ max, ...groups }, persons) => {
      const { verb = '', label = '', amount = '' } = groups;
      if (/叠|附加|挂/.test(verb) && HURTS.test(label) && !isAddressed(groups, persons))
        return refuse('没有写明是谁的', `使敌方获得${numberIn(amount)}层${label}。`);
      return { ...changeOf(groups, persons), ...(max !== undefined && { max: numberIn(max) }) };
    },
  ),
  row(`(?:获得|得到|积累|积攒|积蓄)(?<amount>${NUMBER})点的?${LABEL}`, (groups, persons) =>
    IS_COUNTED.test(groups.label ?? '') ? changeOf(groups, persons) : undefined,
  ),
  row(`${LABEL}(?:增加|加|\\+)(?<amount>${NUMBER})层`, changeOf),
  row(`(?:减少|失去|移除|扣除|清除)了?${TO_SOMEBODY}${LAYERS}${LABEL}`, (groups, persons) => {
    const change = changeOf(groups, persons);
    return { ...change, amount: 0 - change.amount };
  }),
  row(`需?要?${COST}${LAYERS}${LABEL}(?:才能使用)?`, ({ label = '', amount = '' }, { subject }) =>
    isForeign(subject) ? undefined : { is: 'spend', label, amount: numberIn(amount) },
  ),
  row(`(?:清空|(?:失去|消耗|移除)(?:自己的?)?(?:全部|所有)的?)${LABEL}(?:层数)?`, readClearing),
  row(`${LABEL}(?:层数)?(?:清零|归零)`, readClearing),
  row(`${MOST}(?<max>${NUMBER})层?`, ({ max = '' }) => ({ is: 'cap', max: numberIn(max) })),

  // The blow
  row(
    `(?:额外|附加|追加|增加|提高|提升|加|再|\\+)(?:造成|追加|附加|增加)?${AMOUNT}(?:额外)?伤害|造成${AMOUNT.replace('amount', 'more')}额外伤害|(?:${FIGURES.blow})(?:提高|提升|增加|加|\\+)(?<most>${NUMBER})点?`,
    ({ amount, more, most }, persons) =>
      strikesEnemy(persons) ? { is: 'blow', flat: numberIn(amount ?? more ?? most ?? '') } : undefined,
  ),
  row(
    `(?:造成|打出)(?:(?<times>双|${NUMBER})倍|(?<share>${SHARE}))的?伤害|(?:${FIGURES.blow})(?:变[为成](?<more>双|${NUMBER})倍|[x×*](?<factor>${NUMBER})倍?)`,
    ({ times, share, more, factor: written }, persons) => {
      if (!strikesEnemy(persons)) return undefined;
      const factor = times ?? more ?? written ?? '双';
      const multiplier = share ? shareIn(share) : factor === '双' ? 2 : numberIn(factor);
      return { is: 'blow', multiplier };
    },
  ),
  row(
    `(?:无视|穿透)(?:(?:${WHO})的?)?(?<share>${SHARE})的?(?:防御|格挡)|(?:穿甲|穿透)(?<part>${SHARE})`,
    ({ share, part = '' }, persons) =>
      strikesEnemy(persons) ? { is: 'blow', penetrationRatio: shareIn(share ?? part) } : undefined,
  ),
  row(`(?:无视|穿透)(?:(?:${WHO})的?)?(?:全部|所有)?的?(?:防御|格挡)`, () =>
    refuse('最多无视 90% 的防御', '无视90%的防御。'),
  ),
  row(
    `(?:攻击(?:${WHO}))?(?:造成|打出?)(?:(?<who>${WHO})的?)?${AMOUNT}伤害`,
    ({ who, amount = '' }, persons) => {
      if (isForeign(persons.subject)) return undefined;
      const receiver = who ? personOf(who) : persons.receiver;
      if (receiver === 'self') return loseHp('self', amount);
      return {
        is: 'printed',
        figure: 'damage',
        amount: numberIn(amount),
        isForAll: receiver === 'all-enemies',
      };
    },
  ),
  row(`(?:攻击|打)(?<who>${WHO})|(?:造成|发动)(?:伤害|攻击)`, ({ who }, { subject, receiver }) =>
    (who ? personOf(who) : receiver) === 'all-enemies' && !isForeign(subject) ? { is: 'sweep' } : undefined,
  ),
  row(`(?:攻击|打)(?<who>${WHO})`, ({ who = '' }, { subject, receiver }) =>
    personOf(who) === 'opponent' && !isForeign(subject) && !receiver ? { is: 'strike' } : undefined,
  ),
  row('(?:全体|群体|范围)攻击', (_, { subject }) => (isForeign(subject) ? undefined : { is: 'sweep' })),
  row(
    `造成(?:其|(?<who>${WHO})的?)?(?<basis>最大|当前|剩余)(?:体力|体势|生命)值?的?(?<share>${SHARE})的?伤害`,
    ({ who, basis, share = '' }, { subject, receiver }) =>
      isForeign(subject)
        ? undefined
        : {
            ...{ is: 'resource', resource: 'hp', amount: 0, ratio: 0 - shareIn(share) },
            target: who ? personOf(who) : (receiver ?? 'opponent'),
            basis: basis === '最大' ? 'max' : 'current',
          },
  ),
  row(
    `(?:${LABEL}每层|每有?[一1]?层(?<other>${NAME})??)[，,]?(?:[使让]其?)?(?:${FIGURES.blow})?(?:提高|提升|增加|追加|额外造成|加|\\+)(?:(?<share>${SHARE})|${AMOUNT})的?(?:伤害)?`,
    ({ label, other, share, amount }, persons) =>
      strikesEnemy(persons) && isName(other ?? '') && !ACTS.test(label ?? other ?? '')
        ? {
            is: 'perLayer',
            label: label ?? other,
            share: share ? shareIn(share) : 0,
            flat: amount ? numberIn(amount) : 0,
          }
        : undefined,
  ),
  row(
    `(?:${LABEL}每层|每有?[一1]?层(?<other>${NAME})??)[，,]?(?:[使让]其?)?(?:(?<who>${WHO})的?)?${FIGURE}(?:${UP}|${DOWN})(?<share>${SHARE})`,
    ({ label, other, ...groups }, persons) => {
      const modifier = readModifier(groups, persons);
      // 敌方每有一层印记，伤害提高5%: hardly his.
      if (modifier?.figure === 'blow' && modifier.change > 0 && isForeign(modifier.target)) return undefined;
      if (!modifier || !isName(other ?? '') || ACTS.test(label ?? other ?? '')) return undefined;
      return { ...modifier, is: 'layered', label: label ?? other };
    },
  ),
  row(`受到${AMOUNT}伤害`, ({ amount = '' }, { subject, topic }) =>
    loseHp(subject ?? topic ?? 'self', amount),
  ),

  // Resources
  row(`${COST}${AMOUNT}(?<resource>${RESOURCE})${PAID}`, ({ amount = '', resource = '' }, { subject }) => {
    if (isForeign(subject)) return undefined;
    return resourceOf(resource) === 'hp'
      ? { is: 'hpCost', amount: numberIn(amount), ratio: 0 }
      : { is: 'printed', figure: 'ce', amount: numberIn(amount) };
  }),
  row(
    `${COST}(?:${HP_MAX}的?(?<share>${SHARE})|(?<part>${SHARE})的?${HP_MAX})${PAID}`,
    ({ share, part = '' }, { subject }) =>
      isForeign(subject) ? undefined : { is: 'hpCost', amount: 0, ratio: shareIn(share ?? part) },
  ),
  row(`${COST}(?<share>${SHARE})的?(?:体力|体势|生命|血量?)${PAID}`, () =>
    refuse('没有写明按最大值还是当前值', '牺牲最大体力的50%。', 'basis'),
  ),
  row(
    `(?:吸[取收]?|夺取|偷取?|抽取|抢[走夺]?)了?(?:(?<who>${WHO})的?)?(?:${AMOUNT}(?<resource>${RESOURCE})|血${AMOUNT.replace('amount', 'blood')})`,
    ({ who, amount, blood = '', resource = '血' }, { subject, receiver = 'opponent' }) => {
      const victim = who ? personOf(who) : receiver;
      if (!isForeign(victim) || isForeign(subject)) return undefined;
      return { is: 'drain', resource: resourceOf(resource), amount: numberIn(amount ?? blood) };
    },
  ),
  row(`(?<verb>${GAIN}|${LOSS})了?${TO_SOMEBODY}${AMOUNT}(?<resource>${RESOURCE})`, readResource),
  row(`(?<resource>${RESOURCE})(?<verb>${GAIN}|${LOSS})了?${AMOUNT}`, readResource),
  row(`(?<verb>${GAIN}|${LOSS})${TO_SOMEBODY}(?<resource>${RESOURCE})${AMOUNT}`, readResource),
  row(
    `(?<verb>${GAIN}|${LOSS})了?${TO_SOMEBODY}(?<basis>最大|当前|剩余)?的?(?<resource>${RESOURCE})(?:上限)?的?(?<share>${SHARE})`,
    readResource,
  ),
  row(`(?<resource>${RESOURCE})(?<verb>${GAIN}|${LOSS})了?(?<share>${SHARE})`, readResource),
  row(
    `(?:咒力|蓝[量条]?)(?:清零|归零|清空)|(?:清空|耗尽|失去)${TO_SOMEBODY}(?:全部|所有)?的?(?:咒力|蓝[量条]?)`,
    (groups, persons) =>
      readResource({ ...groups, verb: '失去', resource: '咒力', basis: '最大', share: '100%' }, persons),
  ),
  row(
    `(?<verb>${GAIN}|${LOSS})了?${TO_SOMEBODY}(?<share>${SHARE})的?(?<basis>最大|当前|剩余)?的?(?<resource>${RESOURCE})(?:上限)?`,
    readResource,
  ),
  row(
    `(?<verb>恢复|回复|补充|回|补|加)了?${TO_SOMEBODY}(?:满|全部的?|所有的?)(?<resource>${RESOURCE})|(?<other>${RESOURCE})(?:回|补|回复|恢复|加)到?满值?`,
    ({ resource, other, ...groups }, persons) =>
      readResource({ ...groups, verb: '恢复', resource: resource ?? other, share: '100%' }, persons),
  ),
  row(`(?<verb>治疗|治愈|自愈)了?${TO_SOMEBODY}${AMOUNT}`, (groups, persons) =>
    readResource({ ...groups, resource: '体力' }, persons),
  ),
  row(`稳定[度性]?(?:恢复|${UP}|${DOWN})(?<share>${SHARE})`, readStability),
  row(`(?:恢复|${UP}|${DOWN})${TO_SOMEBODY}(?<share>${SHARE})的?稳定[度性]?`, readStability),

  row(
    `(?:拥?有|具有)?${AMOUNT}(?<resource>${RESOURCE})|(?<other>${RESOURCE})${AMOUNT.replace('amount', 'behind')}`,
    ({ amount, behind = '', resource, other = '' }) => ({
      is: 'also',
      resource: resourceOf(resource ?? other),
      amount: numberIn(amount ?? behind),
    }),
  ),

  // What lasts
  row(`(?:持续|维持|存在)?(?<rounds>${ROUNDS})(?:之?内|里)?`, ({ rounds = '' }) => ({
    is: 'rounds',
    rounds: numberIn(rounds),
  })),
  row('永久|(?:持续|直)到战斗结束|(?:本场|整场)战斗[中内]?', () => ({ is: 'rounds', rounds: 99 })),
  row(`${FIGURE}(?:${UP}|${DOWN})(?<share>${SHARE})`, readModifier),
  row(`(?:${UP}|${DOWN})${TO_SOMEBODY}(?<share>${SHARE})的?${FIGURE}`, readModifier),
  row(`(?:${UP}|${DOWN})${TO_SOMEBODY}${FIGURE}(?<share>${SHARE})`, readModifier),
  row(
    `(?:获得)?(?:(?<word>[增减易]伤)(?:提高|增加|\\+)?(?<share>${SHARE})|(?<part>${SHARE})的?(?<other>[增减易]伤))`,
    ({ word, other, share, part }, persons) => {
      const change = word ?? other;
      const figure = change === '增伤' ? { blow: change } : { incoming: change };
      return readModifier(
        { ...figure, share: share ?? part, ...(change === '减伤' && { down: change }) },
        persons,
      );
    },
  ),
  row(`${FIGURE}(?<up>翻倍|加倍)`, (groups, persons) => readModifier({ ...groups, share: '一倍' }, persons)),
  row(`${FIGURE}(?<down>减半|变[成为]一半)`, (groups, persons) =>
    readModifier({ ...groups, share: '一半' }, persons),
  ),
  row(
    `(?<verb>获得|得到|附加|施加|赋予|给予|陷入|进入|挂上?|叠加)[了上]?给?${TO_SOMEBODY}(?:(?<rounds>${ROUNDS})的?)?(?:一[个种])?${LABEL}(?:状态|效果)?(?<after>${ROUNDS})?`,
    ({ label = '', rounds, after = '', ...groups }, persons) => ({
      is: 'status',
      label,
      target: receiverOf(groups, persons),
      isAddressed: isAddressed(groups, persons),
      rounds: numberIn(rounds ?? after),
    }),
  ),
  row(`(?:解除|移除|清除|驱散)${TO_SOMEBODY}${LABEL}(?:状态)?`, ({ label = '', ...groups }, persons) => ({
    is: 'cure',
    label,
    target: receiverOf(groups, persons),
  })),

  // Units, and what a card demands
  row(
    `召唤(?:出|来)?(?:[一1]?[只个名条头匹位尊具])?${LABEL}(?:来|去)?(?:(?:协助|帮助|帮忙|参加|加入|一起|[为替])?(?:自己|我)?(?:战斗|作战|攻击|打架)|助战|参战)?`,
    ({ label = '' }, { subject }) =>
      isForeign(subject) || /[替为帮我挡]|伤害|攻击/.test(label) ? undefined : { is: 'summon', label },
  ),
  row(
    `(?:拥?有|具有)?(?:(?<figure>体力|体势|生命|血量?|攻击|防御)[力值]?[为是]?${AMOUNT}|${AMOUNT.replace('amount', 'before')}(?<other>攻击|防御)力?)`,
    ({ figure, other, amount, before = '' }) => ({
      is: 'summoned',
      figure: SUMMON_FIGURES[figure ?? other ?? ''] ?? 'maxHp',
      amount: numberIn(amount ?? before),
    }),
  ),
  row('(?:必须|只能)(?:单独|独自)(?:使用|打出)|不能[和与]其他(?:手?牌|手札)一起(?:使用|打出)', () => ({
    is: 'alone',
  })),
  row('(?:切换|变|转|进入|拉)[到为成]?(?<range>[近中远])(?:距离|程)', ({ range = '' }) => ({
    is: 'range',
    range: range === '近' ? 'close' : range === '中' ? 'medium' : 'far',
  })),
  row(
    '(?:(?<open>才?(?:能|可以?)|方可|(?=使用|打出))|不能|无法|不可以?)(?:使用|打出|发动|用)(?:这张牌|此牌|本牌)?',
    ({ open }, { subject }) => (isForeign(subject) ? undefined : { is: 'gate', isOpen: open !== undefined }),
  ),

  row(`${LABEL}(?:\\+|(?<!增)加)(?<amount>${NUMBER})`, ({ label = '', amount = '' }) =>
    isFigure(label) || /^(?:攻击?|稳定.?)$/.test(label)
      ? undefined
      : refuse('计数要写几层', `获得${amount}层${label}。`),
  ),
  row(`(?<label>[\\u3400-\\u9fff]{1,4}?)(?<rounds>${ROUNDS})?`, ({ label = '', rounds = '' }, persons) =>
    (persons.isCaused || rounds || HURTS.test(label)) && persons.subject && !ACTS.test(label)
      ? {
          ...{ is: 'status', label, target: persons.subject, rounds: numberIn(rounds) },
          ...{ isAddressed: true, needsFigures: true },
        }
      : undefined,
  ),
];

const ACTS =
  /[不无没能会]|体力|体势|生命|咒力|恢复|回复|获得|失去|减少|增加|提高|降低|造成|受到|攻击|使用|行动|停止|跳过|变[成为]|领域/;

const SUMMON_FIGURES: Readonly<Partial<Record<string, SummonFigure>>> = { 攻击: 'attack', 防御: 'defense' };

const isForeign = (person: AtomicTarget | undefined): boolean => person !== undefined && person !== 'self';

const strikesEnemy = ({ subject, receiver }: Persons): boolean => !isForeign(subject) && receiver !== 'self';

/** 敌方恢复自己 means the enemy. */
function objectOf({ who }: Groups, { subject }: Persons): AtomicTarget | undefined {
  const person = who && personOf(who);
  return person === 'self' ? (subject ?? 'self') : person || undefined;
}

const isAddressed = (groups: Groups, persons: Persons): boolean =>
  (objectOf(groups, persons) ?? persons.receiver ?? persons.subject) !== undefined;

function readClearing({ label = '' }: Groups, { subject }: Persons): Statement | undefined {
  return isForeign(subject) ? undefined : { is: 'clear', label };
}

/** Who stands directly before the verb, or in his place behind it. Nobody gives a curse to himself unasked. */
function receiverOf(groups: Groups, persons: Persons): AtomicTarget {
  const { subject, receiver } = persons;
  const { verb = '' } = groups;
  return (
    objectOf(groups, persons) ?? receiver ?? subject ?? (/施加|[赋给]予/.test(verb) ? 'opponent' : 'self')
  );
}

function changeOf({ label = '', amount = '', ...groups }: Groups, persons: Persons) {
  return { is: 'counter' as const, label, target: receiverOf(groups, persons), amount: numberIn(amount) };
}

const loseHp = (target: AtomicTarget, amount: string): ResourceChange => ({
  is: 'resource',
  resource: 'hp',
  target,
  amount: 0 - numberIn(amount),
});

const IS_LOSS = new RegExp(`^(?:${LOSS})$`);

function readResource(
  { verb = '', resource: word = '', amount, share, basis, ...groups }: Groups,
  persons: Persons,
): ResourceChange | Refusal {
  const { subject, receiver, topic } = persons;
  const isLoss = IS_LOSS.test(verb);
  const named = objectOf(groups, persons) ?? receiver ?? subject;
  if (!named && !topic && /扣|减|降低|-/.test(verb))
    return refuse('没有写明是谁的', `敌方失去${amount ?? 10}点${RESOURCE_NAMES[resourceOf(word)]}。`);
  const target = named ?? (isLoss ? topic : undefined) ?? 'self';
  const resource = resourceOf(word);
  const sign = isLoss ? -1 : 1;
  if (amount !== undefined) return { is: 'resource', resource, target, amount: sign * numberIn(amount) };
  if (isLoss && !basis) {
    const loser = isForeign(target) ? '敌方' : '自己';
    const nearest = `${loser}失去最大${RESOURCE_NAMES[resource]}的${share}。`;
    return refuse('没有写明按最大值还是当前值', nearest, 'basis');
  }
  return {
    is: 'resource',
    resource,
    target,
    amount: 0,
    basis: basis === '当前' || basis === '剩余' ? 'current' : 'max',
    ratio: sign * shareIn(share ?? ''),
  };
}

function readStability({ down, share = '', ...groups }: Groups, persons: Persons): ResourceChange {
  const target = objectOf(groups, persons) ?? persons.receiver ?? persons.subject ?? 'self';
  return { is: 'resource', resource: 'stability', target, amount: shareIn(share) * (down ? -1 : 1) };
}

function readModifier(
  { down, share = '', ...groups }: Groups,
  persons: Persons,
): Extract<Statement, { is: 'modifier' }> | undefined {
  const { subject, receiver } = persons;
  const figure = keysOf(FIGURES).find((key) => groups[key]);
  // Rates are added to, so they cannot be halved or doubled.
  if (!figure || (/hit|evasion/.test(figure) && /倍|一半/.test(share))) return undefined;
  // 对敌方造成的伤害 is what the subject deals.
  const target = objectOf(groups, persons) ?? subject ?? (figure === 'outgoing' ? undefined : receiver);
  return { is: 'modifier', figure, change: shareIn(share) * (down ? -1 : 1), target };
}

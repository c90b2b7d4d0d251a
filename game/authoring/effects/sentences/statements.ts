// What a clause can state. Each row answers for the whole clause: its pattern fits from end to end, or not at all.
import { keysOf } from '../../../base/json.ts';
import type { AtomicTarget } from '../../../duel/atomic-effects/tools.ts';
import { type Refusal, refuse } from './limits.ts';
import {
  isName,
  NAME,
  NUMBER,
  numberIn,
  personOf,
  RESOURCE,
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
  | { is: 'status'; label: string; target: AtomicTarget; rounds: number; needsFigures?: boolean }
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
  /** Each layer of the counter adds to the blow; without a label it is the one just spoken of. */
  | { is: 'perLayer'; label: string | undefined; share: number; flat: number }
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
  resource: 'hp' | 'ce';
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
const GIVE = '恢复|回复|增加|补充|治疗|治愈|回|加';
const GAIN = `${GIVE}|获得|得到|返还`;
const TAKE = '扣除|扣掉|扣|减少|降低';
const LOSS = `${TAKE}|失去|损失|流失|掉`;
const TO_SOMEBODY = `(?:(?<=(?:${GIVE}|${TAKE}|提高|提升|清除|移除|解除|驱散|施加|附加|赋予|给)了?)(?<who>${WHO})的?)?`;
const COST = '(?:消耗|花费|付出|支付|牺牲|献祭|以)(?:自己|自身)?的?';
const PAID = '(?:为代价)?';
const UP = String.raw`(?<up>提高|增加|提升|上升|增强|加|\+)了?`;
const DOWN = '(?<down>降低|减少|下降|减弱|减|-)了?';
const AMOUNT = `(?<amount>${NUMBER})点?的?`;
const LAYERS = `(?<amount>${NUMBER})层的?`;
const LABEL = `(?<label>${NAME})`;
const MOST = '(?:上限|最多|至多|最高)(?:可?叠加?到?|为|是)?';
const HP_MAX = '最大(?:体力|体势|生命)值?';

const FIGURES: Readonly<Record<ModifiedFigure, string>> = {
  incoming: '(?:受到|承受|所受)的?(?:全部|所有)?伤害',
  outgoing: '(?:造成|输出)的?(?:全部|所有)?伤害',
  blow: '(?:本次|这次|此次|这张牌|这张手札|此牌|本牌|该牌)?的?(?:攻击|技能)?的?伤害|攻击力',
  hit: '命中率?',
  evasion: '闪避率?|回避率?',
};
const FIGURE = `(?:${keysOf(FIGURES)
  .map((figure) => `(?<${figure}>${FIGURES[figure]})`)
  .join('|')})`;

const ROWS: readonly Row[] = [
  row(
    `(?<verb>获得|得到|叠加?|增加|积累|积攒|积蓄|附加|施加|赋予|挂上?|加)[了上]?给?${TO_SOMEBODY}${LAYERS}${LABEL}(?:${MOST}(?<max>${NUMBER})层?)?`,
    ({ max, ...groups }, persons) => ({
      ...changeOf(groups, persons),
      ...(max !== undefined && { max: numberIn(max) }),
    }),
  ),
  row(`${LABEL}(?:增加|加|\\+)(?<amount>${NUMBER})层`, changeOf),
  row(`(?:减少|失去|移除|扣除|清除)了?${TO_SOMEBODY}${LAYERS}${LABEL}`, (groups, persons) => {
    const change = changeOf(groups, persons);
    return { ...change, amount: 0 - change.amount };
  }),
  row(`${COST}${LAYERS}${LABEL}`, ({ label = '', amount = '' }, { subject }) =>
    isForeign(subject) ? undefined : { is: 'spend', label, amount: numberIn(amount) },
  ),
  row(
    `(?:清空|失去|消耗|移除)(?:自己的?)?(?:全部|所有)的?${LABEL}(?:层数)?`,
    ({ label = '' }, { subject }) => (isForeign(subject) ? undefined : { is: 'clear', label }),
  ),
  row(`${MOST}(?<max>${NUMBER})层?`, ({ max = '' }) => ({ is: 'cap', max: numberIn(max) })),

  // The blow
  row(
    `(?:额外|附加|追加)(?:造成)?${AMOUNT}伤害|造成${AMOUNT.replace('amount', 'more')}额外伤害|(?:${FIGURES.blow})(?:提高|增加|\\+)(?<most>${NUMBER})点?`,
    ({ amount, more, most }, persons) =>
      strikesEnemy(persons) ? { is: 'blow', flat: numberIn(amount ?? more ?? most ?? '') } : undefined,
  ),
  row(
    `(?:造成|打出)(?<times>双|${NUMBER})倍的?伤害|(?:${FIGURES.blow})(?:翻倍|加倍|变为(?<more>双|${NUMBER})倍)`,
    ({ times, more }, persons) => {
      const factor = times ?? more ?? '双';
      if (!strikesEnemy(persons)) return undefined;
      return { is: 'blow', multiplier: factor === '双' ? 2 : numberIn(factor) };
    },
  ),
  row(`(?:无视|穿透)(?:(?:${WHO})的?)?(?<share>${SHARE})的?(?:防御|格挡)`, ({ share = '' }, persons) =>
    strikesEnemy(persons) ? { is: 'blow', penetrationRatio: shareIn(share) } : undefined,
  ),
  row(`造成${AMOUNT}伤害`, ({ amount = '' }, { receiver, subject }) => {
    if (isForeign(subject)) return undefined;
    if (receiver === 'self') return loseHp('self', amount);
    return {
      is: 'printed',
      figure: 'damage',
      amount: numberIn(amount),
      isForAll: receiver === 'all-enemies',
    };
  }),
  row(
    `(?:${LABEL}每层|每有?[一1]?层(?<other>${NAME})?)[使让]?(?:${FIGURES.blow})?(?:提高|增加|追加)(?:(?<share>${SHARE})|${AMOUNT})的?(?:伤害)?`,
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
  row(
    `(?:吸取|夺取|偷取|吸收)了?(?:(?<who>${WHO})的?)?${AMOUNT}(?<resource>${RESOURCE})`,
    ({ who, amount = '', resource = '' }, { subject, receiver }) => {
      const victim = who ? personOf(who) : receiver;
      if (!isForeign(victim) || isForeign(subject)) return undefined;
      return { is: 'drain', resource: resourceOf(resource), amount: numberIn(amount) };
    },
  ),
  row(`(?<verb>${GAIN}|${LOSS})了?${TO_SOMEBODY}${AMOUNT}(?<resource>${RESOURCE})`, readResource),
  row(`(?<resource>${RESOURCE})(?<verb>${GAIN}|${LOSS})了?${AMOUNT}`, readResource),
  row(`(?<verb>${GAIN}|${LOSS})${TO_SOMEBODY}(?<resource>${RESOURCE})${AMOUNT}`, readResource),
  row(
    `(?<verb>${GAIN}|${LOSS})了?${TO_SOMEBODY}(?<basis>最大|当前|剩余)?的?(?<resource>${RESOURCE})(?:上限)?的?(?<share>${SHARE})`,
    readResource,
  ),
  row(
    `(?<verb>${GAIN}|${LOSS})了?${TO_SOMEBODY}(?<share>${SHARE})的?(?<basis>最大|当前|剩余)?的?(?<resource>${RESOURCE})(?:上限)?`,
    readResource,
  ),

  row(`${AMOUNT}(?<resource>${RESOURCE})`, ({ amount = '', resource = '' }) => ({
    is: 'also',
    resource: resourceOf(resource),
    amount: numberIn(amount),
  })),

  // What lasts
  row(`(?:持续|维持)?(?<rounds>${ROUNDS})(?:之?内)?`, ({ rounds = '' }) => ({
    is: 'rounds',
    rounds: numberIn(rounds),
  })),
  row('永久|(?:持续|直)到战斗结束|本场战斗中?|整场战斗', () => ({ is: 'rounds', rounds: 99 })),
  row(`${FIGURE}(?:${UP}|${DOWN})(?<share>${SHARE})`, readModifier),
  row(`(?:${UP}|${DOWN})${TO_SOMEBODY}(?<share>${SHARE})的?${FIGURE}`, readModifier),
  row(`(?:${UP}|${DOWN})${TO_SOMEBODY}${FIGURE}(?<share>${SHARE})`, readModifier),
  row(`${FIGURE}(?<down>减半)`, (groups, persons) => readModifier({ ...groups, share: '一半' }, persons)),
  row(
    `(?<verb>获得|得到|附加|施加|赋予|陷入|进入|挂上?)[了上]?给?${TO_SOMEBODY}(?:(?<rounds>${ROUNDS})的?)?(?:一[个种])?${LABEL}(?<after>${ROUNDS})?`,
    ({ label = '', rounds, after = '', ...groups }, persons) => ({
      is: 'status',
      label,
      target: receiverOf(groups, persons),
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
    `召唤(?:出|来)?(?:一?[只个名条头匹位尊])?${LABEL}(?:(?:协助|参加|加入)?战斗)?`,
    ({ label = '' }, { subject }) => (isForeign(subject) ? undefined : { is: 'summon', label }),
  ),
  row(`(?<figure>体力|体势|生命|攻击|防御)[力值]?[为是]?${AMOUNT}`, ({ figure = '', amount = '' }) => ({
    is: 'summoned',
    figure: figure === '攻击' ? 'attack' : figure === '防御' ? 'defense' : 'maxHp',
    amount: numberIn(amount),
  })),
  row('(?:才?(?:能|可以?)|方可)(?:使用|打出|发动)(?:这张牌|此牌|本牌)?', () => ({
    is: 'gate',
    isOpen: true,
  })),
  row('(?:不能|无法|不可以?)(?:使用|打出|发动)(?:这张牌|此牌|本牌)?', () => ({ is: 'gate', isOpen: false })),

  row(`(?<label>[\\u3400-\\u9fff]{1,4}?)(?<rounds>${ROUNDS})?`, ({ label = '', rounds = '' }, persons) =>
    (persons.isCaused || rounds) && persons.subject && !ACTS.test(label)
      ? { is: 'status', label, target: persons.subject, rounds: numberIn(rounds), needsFigures: true }
      : undefined,
  ),
];

const ACTS =
  /[不无没能会]|体力|体势|生命|咒力|恢复|回复|获得|失去|减少|增加|提高|降低|造成|受到|攻击|使用|行动|停止|跳过/;

const isForeign = (person: AtomicTarget | undefined): boolean => person !== undefined && person !== 'self';

const strikesEnemy = ({ subject, receiver }: Persons): boolean => !isForeign(subject) && receiver !== 'self';

/** 敌方恢复自己 means the enemy. */
function objectOf({ who }: Groups, { subject }: Persons): AtomicTarget | undefined {
  const person = who && personOf(who);
  return person === 'self' ? (subject ?? 'self') : person || undefined;
}

/** Who stands directly before the verb, or in his place behind it. Nobody gives a curse to himself unasked. */
function receiverOf(groups: Groups, persons: Persons): AtomicTarget {
  const { subject, receiver } = persons;
  const { verb = '' } = groups;
  return objectOf(groups, persons) ?? receiver ?? subject ?? (/施加|赋予/.test(verb) ? 'opponent' : 'self');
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
  if (!named && /扣|减少|降低/.test(verb)) return refuse('没有写明是谁的', '敌方失去10点体力。');
  const target = named ?? (isLoss ? topic : undefined) ?? 'self';
  const resource = resourceOf(word);
  const sign = isLoss ? -1 : 1;
  if (amount !== undefined) return { is: 'resource', resource, target, amount: sign * numberIn(amount) };
  if (isLoss && !basis) return refuse('没有写明按最大值还是当前值', '自己失去当前体力的50%。');
  return {
    is: 'resource',
    resource,
    target,
    amount: 0,
    basis: basis === '当前' || basis === '剩余' ? 'current' : 'max',
    ratio: sign * shareIn(share ?? ''),
  };
}

function readModifier(
  { down, share = '', ...groups }: Groups,
  persons: Persons,
): Statement | Refusal | undefined {
  const { subject, receiver } = persons;
  const figure = keysOf(FIGURES).find((key) => groups[key]);
  if (!figure) return undefined;
  // 对敌方造成的伤害 is what the subject deals.
  const target = objectOf(groups, persons) ?? subject ?? (figure === 'outgoing' ? undefined : receiver);
  return { is: 'modifier', figure, change: shareIn(share) * (down ? -1 : 1), target };
}

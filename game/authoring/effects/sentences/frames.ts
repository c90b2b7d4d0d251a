// What stands before a statement and says when it holds: a moment, a condition, a delay.
import type { AtomicTrigger } from '../../../duel/atomic-effects/tools.ts';
import type { AtomicCondition } from '../../../duel/types.ts';
import { stableIdentifier } from '../stable-id.ts';
import { type Clause, part, type Span, spanOf } from './clause.ts';
import {
  COMING,
  COMPARE,
  FOE,
  isName,
  NAME,
  NUMBER,
  numberIn,
  OF_NAME,
  operatorOf,
  personOf,
  SHARE,
  shareIn,
  WHO,
} from './words.ts';

export interface Frame {
  moment?: { trigger: AtomicTrigger; span: Span };
  when: AtomicCondition[];
  /** Rounds to wait. */
  delay?: number;
  everyRound?: boolean;
  thisRound?: boolean;
  /** A status that the opponent must bear. */
  opponentStatus?: string;
}

/** Moves what it understands from the head of the clause into the frame. Nothing for a clause that contradicts it. */
export function readFrames(clause: Clause, frame: Frame): Clause | undefined {
  let rest = clause;
  for (;;) {
    rest = drop(rest, CONNECTIVES);
    const reader = FRAMES.find(({ pattern }) => pattern.test(rest.text));
    const match = reader?.pattern.exec(rest.text);
    if (!reader || !match) return rest;
    const words = part(rest, 0, match[0].length);
    if (!reader.read(frame, match.groups ?? {}, spanOf(words))) return undefined;
    rest = part(rest, match[0].length);
  }
}

export const isEmptyFrame = ({ when, ...others }: Frame): boolean =>
  when.length === 0 && Object.keys(others).length === 0;

export const isConditional = ({ when, opponentStatus }: Frame): boolean =>
  when.length > 0 || opponentStatus !== undefined;

export const needLayers = (
  label: string,
  threshold: number,
  operator: AtomicCondition['operator'] = '>=',
): AtomicCondition => ({
  source: 'self.counter',
  namespace: 'custom',
  counterId: stableIdentifier('counter', label),
  operator,
  threshold,
});

type Groups = Readonly<Record<string, string | undefined>>;

interface FrameReader {
  pattern: RegExp;
  /** False when the frame already says otherwise. */
  read(frame: Frame, groups: Groups, span: Span): boolean;
}

function drop(clause: Clause, pattern: RegExp): Clause {
  return part(clause, pattern.exec(clause.text)?.[0].length ?? 0);
}

const IF = '(?:只有|只要|只能|需要?)?(?:当|如果|若|假如|要是|在)?';
const WHEN = '的时候|的情况下|时|的话';
const THEN = `(?:${WHEN})?(?:则|就|才(?=能|可))?`;
/** 如果 can do without 时 at the end of its clause. */
const END = `(?:(?:${WHEN}|后)(?:则|就)?|(?=才能)|(?<=^(?:只要|当|如果|若|假如|要是).*)$)`;
const THIS_CARD = '(?:这张牌|这张手札|此牌|本牌|该牌)?';
const CARD = '(?:这张牌|这张手札|此牌|本牌|该牌|这一击|这次攻击|本次攻击|攻击)?';
const AFTER = '(?:之后|以后|后|时)';

const MOMENTS: readonly (readonly [AtomicTrigger, string])[] = [
  ['on-miss', `(?:未命中|没有?(?:命中|打中|击中)|未击中|[落打]空了?|被闪避|被躲开)(?:${AFTER}|(?=则|就|$))`],
  ['on-hit', `(?:命中|击中|打中)(?:${WHO})?${AFTER}`],
  ['pre-damage', `(?:${WHO})?(?:伤害|攻击|出手)前`],
  [
    'post-damage',
    `(?:(?:对(?:${WHO}))?造成伤害|伤害|攻击|结算|(?:使用|打出|发动|释放)${THIS_CARD}|出牌)(?:之后|以后|后)|[打用]完(?:之后|以后|后)?`,
  ],
  ['turn-start', '(?:本|当前|这个?|(?:自己|我)的?)?回合(?:开始(?:的?时候?|后)?|初)'],
  ['turn-end', '(?:本|当前|这个?|(?:自己|我)的?)?回合(?:结束(?:时|后|前)?|末)'],
];

const CONNECTIVES = new RegExp(
  `^(?:代价是?|但是?|不过|则|就|那么|便|(?:再(?!造成)|还|也|会|将)(?!${OF_NAME})|可以(?!使用|打出|叠|累)|立即|立刻|马上|自动|此外|另外|换[取来](?=下|本|伤害|攻击|造成|受到)|(?:爆炸|引爆|触发)(?=$|[造对使并])|(?:效果|主动)(?=$))+`,
);

const FRAMES: readonly FrameReader[] = [
  ...MOMENTS.map(([trigger, words]) => ({
    pattern: new RegExp(`^(?:每次|每当|${IF})${CARD}(?:${words})`),
    read: (frame: Frame, _: Groups, span: Span) => setMoment(frame, trigger, span),
  })),
  // A card's effects happen when it is played anyway.
  {
    pattern: new RegExp(
      `^(?:每次(?:使用|打出|发动|释放|攻击)${THIS_CARD}时?|(?:使用|打出)(?:这张牌|此牌|本牌|该牌)|(?:使用|打出|发动|释放|出牌|攻击)(?:这张牌|此牌|本牌|${WHO})?时)`,
    ),
    read: () => true,
  },
  {
    pattern:
      /^(?:每次(?:命中|击中|打中)(?!率)|(?:若|如果)?能?(?:命中|击中|打中)了?(?:的话)?(?=则|就|$|恢复|回|获得|使|让|给|对|附加|施加|造成))/,
    read: (frame, _, span) => setMoment(frame, 'on-hit', span),
  },
  {
    pattern: new RegExp(
      `^${IF}(?<who>${WHO})?的?(?:当前|剩余)?(?<figure>体力|体势|生命|血|咒力|蓝|hp|HP)(?:值|量)?(?:比例|百分比)?(?:在|处于)?(?<compare>${COMPARE})?(?<share>${SHARE})(?<bound>以上|以下)?${THEN}`,
    ),
    read(frame, { who, figure = '', compare, share = '', bound }) {
      const word = compare ?? bound;
      if (!word || (compare && bound)) return false;
      const operator = operatorOf(word);
      const threshold = shareIn(share);
      // Nobody has less than nothing, or more than all.
      if ((operator === '<' && threshold <= 0) || (operator === '>' && threshold >= 1)) return false;
      frame.when.push({ source: ratioOf(who, figure), operator, threshold });
      return true;
    },
  },
  // 对体力低于30%的敌人，伤害提高50%
  {
    pattern: new RegExp(
      `^对(?<figure>体力|体势|生命|血|咒力)(?:值|量)?(?<compare>${COMPARE})(?<share>${SHARE})的(?<who>${WHO})(?=伤害|造成|$)`,
    ),
    read(frame, { who, figure, compare = '', share = '' }) {
      const source = ratioOf(who, figure);
      frame.when.push({ source, operator: operatorOf(compare), threshold: shareIn(share) });
      return true;
    },
  },
  {
    pattern: new RegExp(`^在?前(?<round>${NUMBER})个?回合(?:之?内|里)?`),
    read(frame, { round = '' }) {
      frame.when.push({ source: 'round', operator: '<=', threshold: numberIn(round) });
      return true;
    },
  },
  {
    pattern: new RegExp(
      `^${IF}(?:从|自)?第(?<round>${NUMBER})(?:个)?回合(?<bound>起|开始(?!时)|及以后|及之后|之后|以后|后|以内|之前|前|(?:使用|打出)时)${THEN}`,
    ),
    read(frame, { round = '', bound = '' }) {
      const operator = /^(?:之后|以后|后)$/.test(bound)
        ? '>'
        : /前/.test(bound)
          ? '<'
          : bound === '以内'
            ? '<='
            : bound.endsWith('时')
              ? '=='
              : '>=';
      frame.when.push({ source: 'round', operator, threshold: numberIn(round) });
      return true;
    },
  },
  {
    pattern: new RegExp(
      `^${IF}(?:自己|自身|我)?的?(?:(?<label>${NAME})(?:层数)?(?:(?<compare>${COMPARE}|满|有)(?<count>${NUMBER})层(?:以上)?|(?<more>${NUMBER})层或?以上)|(?:有|拥有|持有|(?<=需要?))(?:至少)?(?<least>${NUMBER})层(?:以上|或以上)?的?(?<held>${NAME}))${END}`,
    ),
    read(frame, { label, compare = '', count, more, least, held }) {
      const name = label ?? held ?? '';
      // 叠满5层 names no counter.
      if (!isThing(name) || /^(?:叠加?|攒|层数)$/.test(name)) return false;
      const operator = compare === '满' ? '>=' : operatorOf(compare);
      frame.when.push(needLayers(name, numberIn(count ?? more ?? least ?? ''), operator));
      return true;
    },
  },
  {
    pattern: new RegExp(
      `^${IF}(?:${FOE})(?:身上)?(?:有|带有|拥有|处于|(?=中毒|流血|出血|灼烧|燃烧|点燃))(?<status>${NAME})(?:状态)?了?${END}|^对(?:有|带有|处于)?(?<other>${NAME})(?:状态)?中?的(?:${FOE})(?=伤害|造成|$)`,
    ),
    read(frame, { status, other = '' }) {
      const name = status ?? other;
      // 对残血的敌人 speaks of their 体力.
      if (frame.opponentStatus || !isThing(name) || /^(?:残血|[受重]伤|濒死)$/.test(other)) return false;
      frame.opponentStatus = stableIdentifier('status', name);
      return true;
    },
  },
  {
    pattern: new RegExp(
      `^(?:在|从|自)?(?:(?<rounds>${NUMBER})个?(?:回合|轮)(?:之后|以后|后)|(?:延迟|过)(?<late>${NUMBER})个?(?:回合|轮)后?|(?<next>下{1,2})一?个?(?:回合|轮)(?:开始时?|起)?|${COMING}(?=(?:${NUMBER})个?(?:回合|轮)))`,
    ),
    read(frame, { rounds, late, next = '下' }) {
      if (frame.delay || isOfRound(frame)) return false;
      frame.delay = numberIn(rounds ?? late ?? '') || next.length;
      return true;
    },
  },
  {
    pattern: /^(?:接下来|之后)?每个?回合(?:开始|结束)?(?:时|后|都)?/,
    read: (frame) => (frame.everyRound = !(frame.everyRound || isOfRound(frame))),
  },
  {
    pattern: /^(?:在)?(?:本|这一?个?|当前?)回合(?:内|中)?/,
    read: (frame) => (frame.thisRound = !frame.thisRound),
  },
];

/** 对不中毒的敌人 speaks of those without the status. */
const isThing = (name: string): boolean => isName(name) && !/^[不没未]|[不没未]$/.test(name);

const ratioOf = (who = '', figure = ''): string => {
  const side = personOf(who) === 'self' ? 'self' : 'opponent';
  return `${side}.${/^[咒蓝]/.test(figure) ? 'ceRatio' : 'hpRatio'}`;
};

/** 命中后，下回合… is one moment, and 回合结束时，下回合… is two. */
const isOfRound = ({ moment }: Frame): boolean =>
  moment?.trigger === 'turn-start' || moment?.trigger === 'turn-end';

function setMoment(frame: Frame, trigger: AtomicTrigger, span: Span): boolean {
  if (frame.moment || frame.delay || frame.everyRound) return false;
  frame.moment = { trigger, span };
  return true;
}

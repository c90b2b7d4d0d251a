// What stands before a statement and says when it holds: a moment, a condition, a delay.
import type { AtomicTrigger } from '../../../duel/atomic-effects/tools.ts';
import type { AtomicCondition } from '../../../duel/types.ts';
import { stableIdentifier } from '../stable-id.ts';
import { type Clause, part, type Span, spanOf } from './clause.ts';
import type { Groups } from './statements/row.ts';
import {
  COMING,
  FOE,
  isKind,
  isName,
  NAME,
  NUMBER,
  numberIn,
  OF_NAME,
  personOf,
  ROUNDS,
  SHARE,
  shareIn,
  WHO,
} from './words.ts';

/**
 * One object gathers everything that several clauses say before their statement: readFrames
 * changes it in place, and sentence.ts compares frames by identity to see whether two statements
 * stand under the same head. A copy made at the wrong moment would part them.
 */
export interface Frame {
  moment?: { trigger: AtomicTrigger; span: Span };
  when: AtomicCondition[];
  /** Rounds to wait. */
  delay?: number;
  /**
   * The readers assign this and thisRound by negation and return the same value. A second 每回合
   * therefore yields false, which makes readFrames give up on the clause, so false never counts as
   * an answer.
   */
  everyRound?: boolean;
  thisRound?: boolean;
  /** A status that the opponent must bear. */
  opponentStatus?: string;
}

/** Moves what it understands from the head of the clause into the frame. Nothing for a clause that contradicts it. */
export function readFrames(clause: Clause, frame: Frame): Clause | undefined {
  // Connectives are stripped anew at every call, so they may also stand between two frames.
  const rest = part(clause, CONNECTIVES.exec(clause.text)?.[0].length ?? 0);
  // The first pattern that fits decides. If its reader says no, no later row is tried.
  for (const [pattern, read] of FRAMES) {
    const match = pattern.exec(rest.text);
    if (!match) continue;
    const { length } = match[0];
    const understood = read(match.groups ?? {}, frame, spanOf(part(rest, 0, length)));
    if (!understood) return undefined;
    // True means that the reader has written to the frame itself, or that the words change
    // nothing. Only a condition object is added here.
    if (understood !== true) frame.when.push(understood);
    // What follows the match may be another frame: 命中后下回合 first sets the on-hit moment, then a
    // delay of 1.
    return readFrames(part(rest, length), frame);
  }
  // The text may be empty by now. The frame then waits for the statement of a later clause.
  return rest;
}

/**
 * Counts keys, not values: an optional field set to undefined would already make the frame look
 * filled. Leave out what was not said.
 */
export const isEmptyFrame = ({ when, ...others }: Frame): boolean =>
  when.length === 0 && Object.keys(others).length === 0;

/**
 * A moment or a delay is no condition. readHead lets a new head follow those, but after a
 * condition it asks for two sentences, unless a new point of a list brings its own condition.
 */
export const isConditional = ({ when, opponentStatus }: Frame): boolean =>
  when.length > 0 || opponentStatus !== undefined;

type Operator = NonNullable<AtomicCondition['operator']>;

/**
 * Price checks and unclear references compare counterId, so each must be built from the same label
 * through this function. The default asks for at least one layer.
 */
export const needLayers = (label: string, threshold = 1, operator: Operator = '>='): AtomicCondition => ({
  source: 'self.counter',
  namespace: 'custom',
  counterId: stableIdentifier('counter', label),
  operator,
  threshold,
});

/** A condition, or whether the frame takes it: it may already say otherwise. */
type FrameReader = readonly [RegExp, (groups: Groups, frame: Frame, span: Span) => AtomicCondition | boolean];
/**
 * The group matters: without it, ^ would bind only the first of several alternatives, and the
 * others could match in the middle of a clause.
 */
const opening = (pattern: string, read: FrameReader[1]): FrameReader => [new RegExp(`^(?:${pattern})`), read];

/**
 * Optional as a whole, so a bare 体力低于30% is a condition too. The lookaheads keep names such as 当归
 * and 若水 in one piece.
 */
const IF = `(?:只有|只要|只能|需要?)?(?:当(?!归)|如果|若(?!水)是?|假如|要是|一旦|[等待在](?!${OF_NAME}))?`;
const WHEN = '的时候|的情况下|时|的话';
const THEN = `(?:${WHEN})?(?:则|就|才(?=能|可))?`;
/** 如果 can do without 时 at the end of its clause. */
const END = `(?:(?:${WHEN}|后)(?:则|就)?|(?=才能)|(?<=^(?:只要|当|如果|若|假如|要是).*)$)`;
const PLAY = '使用|打出|发动|释放';
const HIT = '[命击打]中';
const THIS_CARD = '(?:这张(?:牌|手札)|[此本该]牌)?';
const CARD = `(?:${THIS_CARD}|这一击|(?:[这本]次)?攻击)`;
const OWN_ROUND = '(?:本|当前|这个?|(?:自己|我)的?)?回合';

/** 每次命中敌人恢复10点体力 does not heal him. */
const MET = `(?:${WHO})(?=[都会就]*(?:恢复|回|获得(?!.*[毒烧燃灼])))`;

const MOMENTS: readonly (readonly [AtomicTrigger, string])[] = [
  ['on-miss', `(?:未命中|没有?${HIT}|未击中|[落打]空了?|被闪避|被躲开)(?:[之以]?后|时|(?=则|就|$))`],
  ['on-hit', `${HIT}(?:${WHO})?(?:[之以]?后|时)`],
  ['pre-damage', `(?:${WHO})?(?:伤害|攻击|出手)前`],
  [
    'post-damage',
    `(?:(?:对(?:${WHO}))?造成伤害|伤害|攻击|结算|(?:${PLAY})${THIS_CARD}|出牌)[之以]?后|[打用]完(?:[之以]?后)?`,
  ],
  ['turn-start', `${OWN_ROUND}(?:开始(?:的?时候?|后)?|初)`],
  ['turn-end', `${OWN_ROUND}(?:结束[时后前]?|末)`],
];

/** What is compared stands before the word, or, like 以上, after the figure. */
const COMPARISONS: readonly (readonly [Operator, string])[] = [
  ['>=', '大于等于|不[低少小]于|至少|达到|以上'],
  ['<=', '小于等于|不[高多大]于|不超过|至多|以下'],
  ['>', '[大高多]于|超过'],
  ['<', '[小低少]于|不[足到]'],
  ['==', '等于'],
];
/**
 * Table order counts: 大于等于 must be tried before 大于, or the match would stop halfway through the
 * word.
 */
const COMPARE = COMPARISONS.map(([, words]) => words).join('|');
/**
 * Compares the whole word, so 不低于 is not taken for 低于. Words outside the table, such as 满 and 有,
 * and no word at all mean at least.
 */
const operatorOf = (word: string) =>
  COMPARISONS.find(([, words]) => new RegExp(`^(?:${words})$`).test(word))?.[0] ?? '>=';

/** How a round is bounded, by the last sign of the word. */
const BOUNDS: Partial<Record<string, Operator>> = { 后: '>', 前: '<', 内: '<=', 时: '==' };

/**
 * The lookaheads spare a word that belongs to what follows: 可以 stays in 可以使用, and 触发 goes only at
 * the end or before 造, 对, 使 or 并.
 */
const CONNECTIVES = new RegExp(
  `^(?:代价是?|但是?|不过|那么|便|(?:[则就]|再(?!造成|下)|还|也|会|将)(?!${OF_NAME})|可以(?!使用|打出|叠|累)|立即|立刻|马上|自动|此外|另外|换[取来](?=下|本|伤害|攻击|造成|受到)|(?:爆炸|引爆|触发)(?=$|[造对使并])|(?:效果|主动)(?=$))+`,
);

/**
 * Order matters. 本回合结束时 must be met as a moment before the last row takes 本回合 alone, and the row
 * that refuses 每次命中敌人叠1层 must precede the one that reads 每次命中 as on-hit.
 */
const FRAMES: readonly FrameReader[] = [
  ...MOMENTS.map(([trigger, words]) =>
    opening(`(?:每次|每当|${IF})${CARD}(?:${words})`, (_, frame, span) => setMoment(frame, trigger, span)),
  ),
  // 每次命中敌人叠1层… leaves open on whom.
  opening(
    `(?:每次(?:${HIT}|攻击)|${HIT})(?:${WHO})[都会就]*(?:[叠加]|(?:伤害|命中率?|闪避率?)(?:提[高升]|增加|\\+)|受到.*[降减-])`,
    () => false,
  ),
  // A card's effects happen when it is played anyway.
  opening(
    `每次(?:${PLAY}|攻击)(?:${MET}|${THIS_CARD}时?)|(?:使用|打出)(?:这张|[此本该])牌|(?:${PLAY}|出牌|攻击)(?:这张牌|[此本]牌|${WHO})?时`,
    () => true,
  ),
  opening(
    `每次${HIT}(?!率)(?:${MET})?|(?:若|如果)?能?${HIT}了?(?:${MET})?(?:的话)?(?=则|就|$|恢复|回|获得|使|让|给|对|附加|施加|造成)`,
    (_, frame, span) => setMoment(frame, 'on-hit', span),
  ),
  opening(
    `${IF}(?<who>${WHO})?的?(?:当前|剩余)?(?<figure>体[力势]|生命|血|咒力|蓝|hp|HP)[值量]?(?:比例|百分比)?(?:在|处于)?(?<compare>${COMPARE})?(?<share>${SHARE})(?<bound>以上|以下)?${THEN}`,
    ({ compare, bound, ...groups }) => {
      const condition = ratioOf({ ...groups, compare: compare ?? bound });
      const { operator, threshold = 0 } = condition;
      // Nobody has less than nothing, or more than all.
      const isVain = operator === '<' ? threshold <= 0 : operator === '>' && threshold >= 1;
      // Exactly one bound is wanted, before the figure (低于30%) or after it (30%以下). With none the
      // direction is open, and with both they could disagree.
      return !isVain && (compare === undefined) !== (bound === undefined) && condition;
    },
  ),
  // 对体力低于30%的敌人，伤害提高50%
  opening(
    `对(?<figure>体[力势]|生命|血|咒力)[值量]?(?<compare>${COMPARE})(?<share>${SHARE})的(?<who>${WHO})(?=伤害|造成|$)`,
    ratioOf,
  ),
  opening(
    `在?前(?<first>${NUMBER})个?回合(?:之?内|里)?|${IF}[从自]?第(?<round>${NUMBER})个?回合(?<bound>起|开始(?!时)|及?[之以]?后|以内|之?前|(?:使用|打出)时)${THEN}`,
    ({ first, round = first, bound = '内' }) => ({
      source: 'round',
      operator: (!bound.startsWith('及') && BOUNDS[bound.slice(-1)]) || '>=',
      threshold: numberIn(round ?? ''),
    }),
  ),
  opening(
    `${IF}(?:自[己身]|我(?![执慢]))?的?(?:(?<label>${NAME})(?:层数)?(?:(?<compare>${COMPARE}|满|有)(?<count>${NUMBER})层(?:以上)?|(?<more>${NUMBER})层或?以上)|(?:有|拥有|持有|(?<=需要?))(?:至少)?(?<least>${NUMBER})层(?:或?以上)?的?(?<held>${NAME}))${END}`,
    ({ label, compare = '', count, more, least, held }) => {
      // The name stands before the figure or after it: 怒气超过3层 gives > 3, while 怒气3层以上 and 有3层怒气
      // both give >= 3.
      const name = label ?? held ?? '';
      return isThing(name) && needLayers(name, numberIn(count ?? more ?? least ?? ''), operatorOf(compare));
    },
  ),
  opening(
    `${IF}(?:${FOE})(?:身上)?(?:有|带有|拥有|处于|(?=中毒|[流出]血|[灼燃]烧|点燃))(?<status>${NAME})(?:状态)?了?${END}|对(?:有|带有?|处于)?(?<other>${NAME})(?:状态)?中?的(?:${FOE})(?=伤害|造成|$)`,
    ({ status, other = '' }, frame) => {
      const name = status ?? other;
      // The frame has room for one status, so a second is refused rather than overwriting the
      // first.
      if (frame.opponentStatus || !isThing(name) || isKind(name) || /^(?:重伤|闪避|无敌)$/.test(other))
        return false;
      frame.opponentStatus = stableIdentifier('status', name);
      return true;
    },
  ),
  opening(
    `[在从自]?(?:(?<rounds>${ROUNDS})[之以]?后|(?:延迟|过)(?<late>${ROUNDS})后?|(?<next>下{1,2})一?个?(?:回合|轮)(?:开始时?|起)?|${COMING}(?=${ROUNDS}))`,
    ({ rounds, late, next = '下' }, frame) => {
      if (frame.delay || isOfRound(frame)) return false;
      // Without a figure the signs are counted: 下回合 waits 1 round, 下下回合 waits 2. For 接下来-like
      // words before a number of rounds the default gives 1, and the number stays in the clause to
      // be read as a duration.
      frame.delay = numberIn(rounds ?? late ?? '') || next.length;
      return true;
    },
  ),
  opening(
    '(?:接下来|之后)?每个?回合(?:开始|结束)?[时后都]?',
    (_, frame) => (frame.everyRound = !(frame.everyRound || isOfRound(frame))),
  ),
  opening('在?(?:本|这一?个?|当前?)回合[内中]?', (_, frame) => (frame.thisRound = !frame.thisRound)),
];

/** 对不中毒的敌人 speaks of those without the status, 叠满5层 of no counter, and 怒气已达到3层 of 怒气. */
const isThing = (name: string): boolean => isName(name) && !IS_NOTHING.test(name);
/**
 * Two signs or more must precede a verb of gathering: 怒气叠满 is refused, yet 沉积 passes as a name.
 */
const IS_NOTHING =
  /^[不没未已]|[不没未]$|^(?:..+)?[集积存蓄充打堆叠攒][满够加]?$|..积累$|累计$|.累积$|[一总]共$|层数$|..(?<!自)在$/;

/**
 * readHead recognises one's own ratios by the form of this source string, so the two must change
 * together.
 */
function ratioOf({ who = '', figure = '', compare = '', share = '' }: Groups): AtomicCondition {
  const side = personOf(who) === 'self' ? 'self' : 'opponent';
  const source = `${side}.${/^[咒蓝]/.test(figure) ? 'ceRatio' : 'hpRatio'}`;
  return { source, operator: operatorOf(compare), threshold: shareIn(share) };
}

/** 命中后，下回合… is one moment, and 回合结束时，下回合… is two. */
export const isOfRound = ({ moment }: Frame): boolean =>
  moment?.trigger === 'turn-start' || moment?.trigger === 'turn-end';

function setMoment(frame: Frame, trigger: AtomicTrigger, span: Span): boolean {
  // A moment must come first: 命中后下回合 is read, 下回合命中后 is not.
  if (frame.moment || frame.delay || frame.everyRound) return false;
  frame.moment = { trigger, span };
  return true;
}

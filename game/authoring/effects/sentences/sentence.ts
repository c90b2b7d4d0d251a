// A whole sentence becomes effects, or none of it does: a condition that nobody understood would otherwise be
// dropped, and its effect would hold always.
import { isSameJson } from '../../../base/json.ts';
import { isList } from '../../../base/lists.ts';
import type { AtomicTarget } from '../../../duel/atomic-effects/tools.ts';
import type { AtomicCondition } from '../../../duel/types.ts';
import { type Compiled, callsIn, type Draft, joined } from './call.ts';
import { type Clause, part, type Span, spanOf, splitClauses } from './clause.ts';
import { type CompileOptions, compileDraft, LASTS } from './compile.ts';
import { type Frame, isConditional, isEmptyFrame, isOfRound, needLayers, readFrames } from './frames.ts';
import { isRefusal, NO_ONE, type Refusal, refuse } from './limits.ts';
import { sayOfBlow } from './spent-layers.ts';
import { isForeign } from './statements/row.ts';
import type { Persons, Statement, SummonFigure } from './statements/types.ts';
import { readStatement } from './statements.ts';
import { isGuard, isHarm } from './status.ts';
import { ADDRESS, OF_NAME, personOf, WHO } from './words.ts';

/** Nothing for a sentence that no rule covers. Only what makes no sense as it stands is taken to lack commas. */
export function readSentence(sentence: string, options: CompileOptions): Compiled {
  if (sentence.length > LONGEST_RULE) return undefined;
  if (RISES.test(sentence))
    return refuse(
      '不会越打越高：每次都一样，就去掉“每次”；要累积，请用层数',
      '获得1层剑意。每层剑意使伤害提高10%。',
    );
  const answer = readClauses(sentence, options);
  if (isList(answer)) return answer;
  const other = readClauses(sentence, options, true);
  return isList(other) ? other : (answer ?? other);
}

function readClauses(sentence: string, options: CompileOptions, isLoose = false): Compiled {
  const clauses = splitClauses(sentence, isLoose);
  const drafts = readDrafts(clauses);
  if (!drafts || isRefusal(drafts)) return drafts;
  const [{ statement, modifiers } = {}, second] = drafts;
  // 伤害减半 alone may be anybody's. 攻击所有敌人，伤害减半 is a trade.
  if (!second && statement?.is === 'modifier' && !statement.target && modifiers?.every(isHarm)) return NO_ONE;
  // 他恢复20点体力 may be anybody.
  if (clauses.some(({ text }) => /他方/.test(text) && (/获得.*层/.test(text) || drafts.some(isGift))))
    return NO_ONE;
  const paid = withPrice(drafts);
  const compile = (own: CompileOptions['own']): Compiled[] =>
    paid.map((draft, index) => compileDraft(draft, { ...options, own, id: `${options.id}-${index + 1}` }));
  // 每层霜使敌方命中率降低5%，命中后敌方获得1层霜
  const answer = joined(compile([...options.own, ...callsIn(compile(options.own))]));
  const meant = isList(answer) ? sayOfBlow(sentence, drafts) : sentence;
  return meant !== sentence && isList(readSentence(meant, options))
    ? refuse('消耗掉的层数只能加强这一击', meant)
    : answer;
}

const isGift = ({ statement, modifiers }: Draft): boolean =>
  'target' in statement &&
  isForeign(statement.target) &&
  (statement.is === 'resource'
    ? statement.amount + (statement.ratio ?? 0) > 0
    : modifiers.some((modifier) => !isHarm(modifier)));

const LONGEST_RULE = 200;

/** 每次使用伤害提高10% may speak of this blow, or of one that grows from play to play. */
const RISES =
  /每次?(?:使用|打出|发动|释放|攻击|[命击打]中)(?:一次)?(?:之?后|时)?[，,]?(?:[这此本该]张?[牌卡]|自己|自身)?的?(?:伤害|攻击力?|威力)(?:提[高升]|增加|加|\+)/;

function readDrafts(clauses: readonly Clause[]): Draft[] | Refusal | undefined {
  const drafts: Draft[] = [];
  const reading: Reading = { drafts, frame: { when: [] }, isFrameUsed: false, point: 0 };
  let heading: Frame | undefined;
  for (const [place, clause] of clauses.entries()) {
    const { text, mark = '' } = clause;
    const isPoint = IS_POINT.test(mark);
    if (isPoint && !/^[：:]$/.test(mark)) reading.point = drafts.length;
    // Whoever plays the card pays for it, whatever happens.
    if (text.startsWith('代价')) {
      if (isPoint && reading.frame.moment) return askForTwo(spanOf(clause));
      reading.topic = 'self';
    }
    const rest = readHead(clause, reading);
    if (!rest || isRefusal(rest)) return rest;
    const { isFrameUsed, rounds, frame } = reading;
    // 体力低于30%时使用，伤害提高50% can be played at any time.
    const isIdle = /^(?:使用|打出)$/.test(rest.text) && !/^[只需]/.test(text) && clause !== clauses.at(-1);
    if (rest.text === '' || isIdle) {
      heading = frame;
      continue;
    }
    const { length } = drafts;
    reading.isAhead = clauses[place + 1]?.mark === '';
    reading.isFrameUsed = true;
    const answer = addStatement(rest, reading);
    if (answer !== 'added') return answer;
    // 敌方体力低于30%时：1. … 2. … speaks of all points.
    if (!isPoint && !isFrameUsed) heading = undefined;
    if (isPoint && isFrameUsed && frame !== heading && isOfPoint(frame, mark) && drafts.length > length)
      return askForTwo(spanOf(clause));
    // 接下来3回合，每回合… speaks of one time.
    if (reading.rounds !== rounds && reading.rounds) reading.isFrameUsed = isFrameUsed;
    // 对手2回合内… speaks of him alone, and 2回合内召唤影狼 of the unit.
    const isLeader = rounds && !reading.rounds && rounds.span.start < spanOf(clause).start;
    if (isLeader && drafts.at(-1)?.statement.is !== 'summon') reading.leader = drafts.at(-1);
  }
  for (const draft of drafts) if (draft.sharedRounds) draft.rounds ??= draft.sharedRounds;
  return reading.isFrameUsed && !reading.rounds && drafts.length > 0 ? drafts : undefined;
}

const IS_POINT = /[：:；;\d①-⑨]/;
/** 下回合…；… and 1. 命中后… 2. … */
const isOfPoint = (frame: Frame, mark: string): boolean =>
  isConditional(frame) || frame.delay !== undefined || (/[\d①-⑨]/.test(mark) && frame.moment !== undefined);

/** 消耗全部剑意，恢复50点体力 gives nothing for nothing. */
function withPrice(drafts: readonly Draft[]): Draft[] {
  let price: AtomicCondition | undefined;
  return drafts.map((draft) => {
    const { frame, statement } = draft;
    const isFree =
      UNPAID.includes(statement.is) || frame.when.some(({ counterId }) => counterId === price?.counterId);
    const paid = price && !isFree ? { ...draft, frame: { ...frame, when: [...frame.when, price] } } : draft;
    if (statement.is === 'clear' && statement.isPrice) price ??= needLayers(statement.label);
    return paid;
  });
}

/** What counts the layers itself, or is true of the card in any case. */
const UNPAID: readonly Statement['is'][] = ['perLayer', 'printed', 'strike', 'gate', 'alone'];

interface Reading {
  drafts: Draft[];
  /** What the next statement stands under. */
  frame: Frame;
  isFrameUsed: boolean;
  /** Where the latest point of a list begins. */
  point: number;
  /** 持续2回合 before the status that it belongs to. */
  rounds?: Draft['rounds'];
  /** Whose rounds were said first, and hold for what follows. */
  leader?: Draft | undefined;
  /** What follows without a mark: 2回合内伤害提高30% */
  isAhead?: boolean;
  /** Who acted last: 敌方获得灼烧，失去10点体力 does not say who loses. */
  topic?: AtomicTarget | undefined;
  /** To whom something was done last: 对敌方施加灼烧 leaves open who then loses. */
  victim?: AtomicTarget | undefined;
}

/** A moment is kept until another comes; a condition ends with its statements, so a new one would be ambiguous. */
function readHead(clause: Clause, reading: Reading): Clause | Refusal | undefined {
  const next: Frame = reading.isFrameUsed ? { when: [] } : reading.frame;
  const rest = readFrames(clause, next);
  if (!rest || !reading.isFrameUsed || isEmptyFrame(next)) return rest;
  if (isConditional(reading.frame) && !(IS_POINT.test(clause.mark ?? '') && isConditional(next)))
    return askForTwo(spanOf(clause));
  // 敌方失去20点体力，体力低于50%时… does not say whose.
  const isOpen = next.when.some(({ source }) => /^self.*Ratio$/.test(source)) && !SOMEBODY.test(clause.text);
  if (isOpen && isForeign(reading.topic ?? reading.victim)) return NO_ONE;
  reading.frame = { ...(reading.frame.moment && { moment: reading.frame.moment }), ...next };
  reading.isFrameUsed = false;
  return rest;
}

/** 自损 is one's own, and so is the card that one uses. */
const SOMEBODY = new RegExp(`${WHO}|自损|使用|打出`);

const askForTwo = ({ start }: Span): Refusal => ({
  reason: '看不出前面的条件管不管后一项；不管，就分成两句',
  cut: start,
});

const PERSON = new RegExp(`^${ADDRESS}`);

/** Who stands directly before the verb receives. */
function readPersons(clause: Clause): { persons: Persons; target?: Span; rest: Clause } {
  const persons: Persons = {};
  let rest = clause;
  let target: Span | undefined;
  for (let match = PERSON.exec(rest.text); match; match = PERSON.exec(rest.text)) {
    const { link = '', who = '' } = match.groups ?? {};
    if (link === '' && persons.subject) break;
    if (/[给对为向从]/.test(link)) persons.receiver = personOf(who);
    else Object.assign(persons, { subject: personOf(who), isCaused: link !== '' });
    target = spanOf(part(rest, link.length, link.length + who.length));
    rest = part(rest, match[0].length);
  }
  return { persons, rest, ...(target && { target }) };
}

function addStatement(clause: Clause, reading: Reading): 'added' | Refusal | undefined {
  const { persons, rest, target } = readPersons(clause);
  const topic = reading.topic ?? (reading.frame.everyRound ? reading.victim : undefined);
  if (topic) persons.topic = topic;
  if (reading.frame.everyRound) persons.isEveryRound = true;
  const statement = readStatement(rest.text.replace(IDLE, ''), persons);
  if (!statement || isRefusal(statement)) return statement;
  const span = spanOf(rest);
  const isNamed = (persons.subject ?? persons.receiver) !== undefined;
  // 敌方的上限5层 says nothing about what is already told.
  if (FACTS.includes(statement.is) && isNamed) return undefined;
  const added = addFact(statement, span, reading);
  if (added || FACTS.includes(statement.is)) return added;
  const last = reading.drafts.at(-1)?.statement;
  // 敌方获得3层破甲，每层受到伤害提高5%
  if (statement.is === 'layered' && last?.is === 'counter' && (statement.label ?? last.label) === last.label)
    Object.assign(statement, {
      label: last.label,
      holder: statement.holder ?? last.target,
      target: statement.target ?? last.target,
    });
  if (isUnclear(statement, clause, reading)) return NO_ONE;
  if (persons.subject) reading.topic = persons.subject;
  if ('target' in statement)
    reading.victim = isNamed || statement.target !== 'self' ? statement.target : undefined;
  const { drafts, frame, rounds } = reading;
  // 闪避提高20%，持续2回合召唤影狼
  if (statement.is === 'summon' && rounds && drafts.at(-1)?.statement.is === 'modifier')
    return askForTwo(spanOf(clause));
  delete reading.rounds;
  if (statement.is === 'perLayer') statement.label ??= nameLastCounter(drafts);
  const owner = target ?? (statement.is === 'modifier' ? statement.target : undefined);
  // 2回合内自己闪避提高20%，降低敌人命中率20%，受到伤害降低30% leaves open how long the last one holds.
  if (!owner && statement.is === 'modifier' && drafts.at(-1)?.sharedRounds && reading.point < drafts.length)
    return askForTwo(spanOf(clause));
  drafts.push({
    statement,
    frame,
    modifiers: statement.is === 'modifier' ? [{ ...statement, span }] : [],
    span,
    start: spanOf(clause).start,
    ...(target && { target }),
    // 伤害提高20% alone is the damage of this card.
    ...(owner && shareRounds(statement, reading)),
    ...(rounds && { rounds }),
    ...takeName(statement, reading),
  });
  // Whatever else the card says happens when it is played, and then the demand is met.
  if (statement.is === 'gate') reading.frame = { when: [] };
  return 'added';
}

/** 使伤害提高80% says who only where somebody is named. */
const IDLE = new RegExp(
  `^(?:[这本此]次攻击(?=额外|附加|追加)|[都会将也就](?!${OF_NAME})|立即|立刻|额外(?=恢复|回)|使(?=伤害|攻击|命中|闪避|造成|受到|这|本))`,
);

const FACTS: readonly Statement['is'][] = ['also', 'rounds', 'cap', 'summoned'];

/** Only one's own counters can be read. */
function nameLastCounter(drafts: readonly Draft[]): string | undefined {
  const statement = drafts.at(-1)?.statement;
  if (statement?.is === 'spend' || statement?.is === 'clear') return statement.label;
  return statement?.is === 'counter' && statement.target === 'self' ? statement.label : undefined;
}

/** Somebody else has just acted, and now nobody is named. */
function isUnclear(statement: Statement, { text }: Clause, reading: Reading): boolean {
  const { topic, victim, drafts, frame } = reading;
  // 使敌方获得1层死兆，死兆达到3层时… waits for layers that lie on him.
  const theirs = drafts.flatMap(({ statement: other }) =>
    other.is === 'counter' && isForeign(other.target) ? needLayers(other.label).counterId : [],
  );
  if (frame.when.some(({ counterId }) => theirs.includes(counterId))) return true;
  const isLoss = statement.is === 'resource' && statement.amount < 0;
  const other = topic ?? (isLoss ? victim : undefined);
  if (!isForeign(other) || SOMEBODY.test(text)) return false;
  return 'target' in statement && !isForeign(statement.target);
}

/** 2回合内对手命中率降低20%，自己闪避提高20% holds for both. */
function shareRounds(
  statement: Statement,
  { leader, drafts, point, frame }: Reading,
): Pick<Draft, 'sharedRounds'> {
  if (!leader || drafts.indexOf(leader) < point) return {};
  const lasts =
    statement.is === 'modifier'
      ? statement.target && !statement.isOfCard
      : statement.is === 'status' && statement.rounds === 0;
  // 自己每回合恢复5点体力，失去5点咒力 leaves open how often he loses.
  const isRepeated =
    drafts.at(-1)?.frame !== frame && isSameJson(frame, { ...leader.frame, everyRound: true });
  return (frame === leader.frame ? lasts : isRepeated) ? { sharedRounds: leader.rounds } : {};
}

/** 使敌方流血，每回合失去5点体力: the status is the name of what happens every round. */
function takeName(statement: Statement, { drafts, frame }: Reading): Pick<Draft, 'status' | 'rounds'> {
  const before = drafts.at(-1);
  const status = before?.statement;
  if (!before || status?.is !== 'status' || statement.is !== 'resource' || !frame.everyRound) return {};
  if ((status.target ?? 'self') !== statement.target) return {};
  const rounds =
    before.rounds ?? (status.rounds > 0 ? { value: status.rounds, span: before.span } : undefined);
  if (before.modifiers.length > 0) return rounds ? { rounds } : {};
  drafts.pop();
  return { status, ...(rounds && { rounds }) };
}

/** Whether the statement says more about the effect before it. */
function addFact(statement: Statement, span: Span, reading: Reading): 'added' | Refusal | undefined {
  const draft = reading.drafts.at(-1);
  const main = draft?.statement;
  const figure = main?.is === 'summon' && figureOf(statement, reading.frame);
  if (figure && 'amount' in statement && main[figure] === undefined) {
    main[figure] = statement.amount;
    return 'added';
  }
  switch (statement.is) {
    case 'rounds': {
      const rounds = { value: statement.rounds, span };
      if (reading.rounds || draft?.rounds) return refuse('写了两个持续时间');
      if (reading.isAhead) {
        reading.rounds = rounds;
        return 'added';
      }
      delete reading.leader;
      for (const [place, earlier] of reading.drafts.entries())
        if (needsRounds(earlier, place < reading.point ? undefined : main)) earlier.rounds ??= rounds;
      if (draft && main && LASTS.includes(main.is)) draft.rounds = rounds;
      else reading.rounds = rounds;
      return 'added';
    }
    case 'also': {
      if (!draft || main?.is !== 'resource' || main.basis) return undefined;
      const amount = Math.sign(main.amount) * statement.amount;
      reading.drafts.push({ ...draft, statement: { ...main, resource: statement.resource, amount }, span });
      return 'added';
    }
    case 'cap':
      if (main?.is !== 'counter' || main.max !== undefined || (statement.label ?? main.label) !== main.label)
        return undefined;
      main.max = statement.max;
      return 'added';
    case 'modifier':
      if (
        !draft ||
        draft.frame !== reading.frame ||
        ((draft.frame.delay || draft.sharedRounds) && reading.point === reading.drafts.length)
      )
        return undefined;
      // 2回合内闪避提高20%，这张牌的伤害提高30%
      if (statement.isOfCard && (draft.sharedRounds || draft === reading.leader)) return undefined;
      // 每有1层怒气，伤害+5%，命中率+3% leaves the second open. Nothing doubles with each layer.
      if (/ayer/.test(draft.statement.is) && !statement.target && statement.change !== 1)
        return reading.point < reading.drafts.length ? askForTwo(span) : undefined;
      if (!(main?.is === 'status' || main?.is === 'modifier' || (main?.is === 'resource' && draft.status)))
        return undefined;
      if (statement.target && statement.target !== (main.target ?? 'self')) return undefined;
      if (!isHarm(statement) && isApart(statement, main.target, draft)) return undefined;
      draft.modifiers.push({ ...statement, span });
      // 获得狂暴，2回合内伤害提高20%
      if (main.is !== 'modifier' && reading.rounds) {
        draft.rounds = reading.rounds;
        delete reading.rounds;
      }
      return 'added';
    default:
      return undefined;
  }
}

/** 召唤白蛇，每回合造成15点伤害 is how hard it strikes. */
function figureOf(statement: Statement, { everyRound }: Frame): SummonFigure | undefined {
  if (statement.is === 'summoned') return statement.figure;
  if (statement.is === 'also') return statement.resource === 'hp' ? 'maxHp' : undefined;
  return statement.is === 'printed' && everyRound ? 'attack' : undefined;
}

/** 敌人命中率降低20%，伤害翻倍 does not help him, and 闪避提高20%，持续2回合，伤害翻倍 doubles one blow. */
function isApart(
  { target, figure }: Extract<Statement, { is: 'modifier' }>,
  bearer: AtomicTarget | undefined,
  { statement, rounds, span }: Draft,
): boolean {
  const isStatus = statement.is === 'status';
  if (isForeign(bearer)) return !target && !(isStatus && /outgoing|hit|evasion/.test(figure));
  return !isStatus && rounds !== undefined && rounds.span.start > span.start;
}

/** 自身闪避提高20%，敌方受到伤害提高20%，持续2回合 holds for both. Only a blow of which nobody is named can do without. */
function needsRounds({ statement, frame, modifiers, target }: Draft, last: Statement | undefined): boolean {
  if (frame.everyRound) return true;
  if (frame.delay) return false;
  if (statement.is === 'modifier' && isForeign(statement.target)) return true;
  if (last && statement.is === 'status' && statement.rounds === 0) return true;
  if (frame.thisRound || !(last?.is === 'modifier' || last?.is === 'resource')) return false;
  if (statement.is === 'modifier' && statement.target && target) return true;
  if (isForeign(last.target)) return false;
  return last.is === 'modifier' ? statement.is === 'resource' && isOfRound(frame) : modifiers.some(isGuard);
}

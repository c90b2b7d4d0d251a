// A whole sentence becomes effects, or none of it does: a condition that nobody understood would otherwise be
// dropped, and its effect would hold always.
import { isList } from '../../../base/lists.ts';
import type { AtomicTarget } from '../../../duel/atomic-effects/tools.ts';
import { type Compiled, type Draft, joined } from './call.ts';
import { type Clause, part, type Span, spanOf, splitClauses } from './clause.ts';
import { type CompileOptions, compileDraft } from './compile.ts';
import { type Frame, isConditional, isEmptyFrame, needLayers, readFrames } from './frames.ts';
import { isRefusal, NO_ONE, type Refusal, refuse } from './limits.ts';
import { isForeign } from './statements/row.ts';
import type { Persons, Statement } from './statements/types.ts';
import { readStatement } from './statements.ts';
import { isHarm } from './status.ts';
import { OF_NAME, personOf, WHO } from './words.ts';

/** Nothing for a sentence that no rule covers. Only what makes no sense as it stands is taken to lack commas. */
export function readSentence(sentence: string, options: CompileOptions): Compiled {
  if (sentence.length > LONGEST_RULE) return undefined;
  if (RISES.test(sentence))
    return refuse(
      '不会越打越高：每次都一样，就去掉“每次”；要累积，请用层数',
      '获得1层剑意。每层剑意使伤害提高10%。',
    );
  const answer = readClauses(splitClauses(sentence), options);
  if (isList(answer)) return answer;
  const other = readClauses(splitClauses(sentence, true), options);
  return isList(other) ? other : (answer ?? other);
}

function readClauses(clauses: readonly Clause[], options: CompileOptions): Compiled {
  const drafts = readDrafts(clauses);
  if (!drafts || isRefusal(drafts)) return drafts;
  const [{ statement, modifiers } = {}, ...others] = drafts;
  // 伤害减半 alone may be anybody's. 攻击所有敌人，伤害减半 is a trade.
  if (statement?.is === 'modifier' && !statement.target && modifiers?.every(isHarm) && others.length === 0)
    return NO_ONE;
  // 他恢复20点体力 may be anybody.
  if (clauses.some(({ text }) => text.includes('他方')) && drafts.some(isGift)) return NO_ONE;
  const { id } = options;
  return joined(drafts.map((draft, index) => compileDraft(draft, { ...options, id: `${id}-${index + 1}` })));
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
  /每次?(?:使用|打出|发动|释放|攻击|命中|击中|打中)(?:一次)?(?:之?后|时)?[，,]?(?=(?:[这此本该]张?[牌卡]|自己|自身)?的?(?:伤害|攻击力?|威力)(?:提[高升]|增加|加|\+))/;

function readDrafts(clauses: readonly Clause[]): Draft[] | Refusal | undefined {
  const reading: Reading = { drafts: [], frame: { when: [] }, isFrameUsed: false };
  let heading: Frame | undefined;
  for (const clause of clauses) {
    // Whoever plays the card pays for it.
    if (clause.text.startsWith('代价')) reading.topic = 'self';
    const rest = readHead(clause, reading);
    if (!rest || isRefusal(rest)) return rest;
    if (rest.text === '') {
      heading = reading.frame;
      continue;
    }
    const { isFrameUsed, rounds, frame, drafts } = reading;
    const { length } = drafts;
    reading.isFrameUsed = true;
    const answer = addStatement(rest, reading);
    if (answer !== 'added') return answer;
    // 敌方体力低于30%时：1. … 2. … speaks of all points.
    if (!clause.isPoint && !isFrameUsed) heading = undefined;
    if (clause.isPoint && isFrameUsed && frame !== heading && isConditional(frame) && drafts.length > length)
      return askForTwo(clause);
    // 接下来3回合，每回合… speaks of one time.
    if (reading.rounds !== rounds && reading.rounds) reading.isFrameUsed = isFrameUsed;
  }
  const { drafts, isFrameUsed, rounds } = reading;
  return isFrameUsed && !rounds && drafts.length > 0 ? withPrice(drafts) : undefined;
}

/** 消耗全部剑意，恢复50点体力 gives nothing for nothing. */
function withPrice(drafts: readonly Draft[]): Draft[] {
  const price = drafts.findIndex(({ statement }) => statement.is === 'clear' && statement.isPrice);
  const paid = drafts[price]?.statement;
  if (paid?.is !== 'clear') return [...drafts];
  const isPaid = needLayers(paid.label, 1);
  return drafts.map((draft, place) => {
    const { frame, statement } = draft;
    const isFree = place <= price || UNPAID.includes(statement.is);
    if (isFree || frame.when.some(({ counterId }) => counterId === isPaid.counterId)) return draft;
    return { ...draft, frame: { ...frame, when: [...frame.when, isPaid] } };
  });
}

/** What counts the layers itself, or is true of the card in any case. */
const UNPAID: readonly Statement['is'][] = ['perLayer', 'printed', 'strike', 'gate', 'alone'];

interface Reading {
  drafts: Draft[];
  /** What the next statement stands under. */
  frame: Frame;
  isFrameUsed: boolean;
  /** 持续2回合 before the status that it belongs to. */
  rounds?: Measured | undefined;
  /** Who acted last: 敌方获得灼烧，失去10点体力 does not say who loses. */
  topic?: AtomicTarget | undefined;
  /** To whom something was done last: 对敌方施加灼烧 leaves open who then loses. */
  victim?: AtomicTarget | undefined;
}

interface Measured {
  value: number;
  span: Span;
}

/** A moment is kept until another comes; a condition ends with its statements, so a new one would be ambiguous. */
function readHead(clause: Clause, reading: Reading): Clause | Refusal | undefined {
  const next: Frame = reading.isFrameUsed ? { when: [] } : reading.frame;
  const rest = readFrames(clause, next);
  if (!rest || !reading.isFrameUsed || isEmptyFrame(next)) return rest;
  if (isConditional(reading.frame) && !(clause.isPoint && isConditional(next))) return askForTwo(clause);
  reading.frame = { ...(reading.frame.moment && { moment: reading.frame.moment }), ...next };
  reading.isFrameUsed = false;
  return rest;
}

const askForTwo = (clause: Clause): Refusal => ({
  reason: '看不出前面的条件管不管后一项；不管，就分成两句',
  cut: spanOf(clause).start,
});

const PERSON = new RegExp(`^(?<link>使得?|令|让|给|对|为|向|从)?(?<who>${WHO})(?:身上)?的?`);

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
  const isNamed = persons.subject !== undefined || persons.receiver !== undefined;
  // 敌方的上限5层 says nothing about what is already told.
  if (FACTS.includes(statement.is) && isNamed) return undefined;
  const added = addFact(statement, span, reading);
  if (added || FACTS.includes(statement.is)) return added;
  const last = reading.drafts.at(-1)?.statement;
  // 敌方获得3层破甲，每层受到伤害提高5%
  if (statement.is === 'layered' && last?.is === 'counter' && !statement.label)
    Object.assign(statement, { label: last.label, target: statement.target ?? last.target });
  if (isUnclear(statement, clause, reading)) return NO_ONE;
  if (persons.subject) reading.topic = persons.subject;
  if ('target' in statement)
    reading.victim = isNamed || statement.target !== 'self' ? statement.target : undefined;
  const { drafts, frame, rounds } = reading;
  delete reading.rounds;
  if (statement.is === 'perLayer') statement.label ??= nameLastCounter(drafts);
  drafts.push({
    statement,
    frame,
    modifiers: statement.is === 'modifier' ? [{ ...statement, span }] : [],
    span,
    start: spanOf(clause).start,
    ...(target && { target }),
    ...(rounds && { rounds }),
    ...takeName(statement, reading),
  });
  // Whatever else the card says happens when it is played, and then the demand is met.
  if (statement.is === 'gate') reading.frame = { when: [] };
  return 'added';
}

/** 使伤害提高80% says who only where somebody is named. */
const IDLE = new RegExp(
  `^(?:(?:这|本|此)次攻击(?=额外|附加|追加)|都|(?:会|将)(?!${OF_NAME})|立即|立刻|额外(?=恢复|回)|使(?=伤害|攻击|命中|闪避|造成|受到|这|本))`,
);

const FACTS: readonly Statement['is'][] = ['also', 'rounds', 'cap', 'summoned'];

/** Only one's own counters can be read. */
function nameLastCounter(drafts: readonly Draft[]): string | undefined {
  const statement = drafts.at(-1)?.statement;
  if (statement?.is === 'spend' || statement?.is === 'clear') return statement.label;
  return statement?.is === 'counter' && statement.target === 'self' ? statement.label : undefined;
}

/** Somebody else has just acted, and now nobody is named. */
function isUnclear(statement: Statement, { text }: Clause, { topic, victim }: Reading): boolean {
  const isLoss = statement.is === 'resource' && statement.amount < 0;
  const other = topic ?? (isLoss ? victim : undefined);
  if (other === undefined || other === 'self' || new RegExp(`${WHO}|自损`).test(text)) return false;
  return 'target' in statement && (statement.target === undefined || statement.target === 'self');
}

/** 使敌方流血，每回合失去5点体力: the status is the name of what happens every round. */
function takeName(statement: Statement, { drafts, frame }: Reading): Pick<Draft, 'status' | 'rounds'> {
  const before = drafts.at(-1);
  const status = before?.statement;
  if (!before || status?.is !== 'status' || statement.is !== 'resource' || !frame.everyRound) return {};
  if (status.target !== statement.target) return {};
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
  switch (statement.is) {
    case 'rounds': {
      const rounds = { value: statement.rounds, span };
      if (reading.rounds || draft?.rounds) return refuse('写了两个持续时间');
      // 敌方攻击降低20%，自己攻击提高20%，持续2回合 holds for both.
      for (const earlier of reading.drafts)
        if (needsRounds(earlier.statement) || earlier.frame.everyRound) earlier.rounds ??= rounds;
      if (draft && main && LASTING.includes(main.is)) draft.rounds = rounds;
      else reading.rounds = rounds;
      return 'added';
    }
    case 'also':
      if (main?.is === 'summon' && statement.resource === 'hp' && main.maxHp === undefined) {
        main.maxHp = statement.amount;
        return 'added';
      }
      if (!draft || main?.is !== 'resource' || main.basis) return undefined;
      reading.drafts.push({
        ...draft,
        statement: {
          ...main,
          resource: statement.resource,
          amount: Math.sign(main.amount) * statement.amount,
        },
        span,
      });
      return 'added';
    case 'cap':
      if (main?.is !== 'counter' || main.max !== undefined) return undefined;
      if (statement.label && statement.label !== main.label) return undefined;
      main.max = statement.max;
      return 'added';
    case 'summoned':
      if (main?.is !== 'summon' || main[statement.figure] !== undefined) return undefined;
      main[statement.figure] = statement.amount;
      return 'added';
    case 'printed':
      // 召唤白蛇，每回合造成15点伤害 is how hard it strikes.
      if (main?.is !== 'summon' || main.attack !== undefined || !reading.frame.everyRound) return undefined;
      main.attack = statement.amount;
      return 'added';
    case 'modifier':
      if (!draft || draft.frame !== reading.frame) return undefined;
      if (!(main?.is === 'status' || main?.is === 'modifier' || (main?.is === 'resource' && draft.status)))
        return undefined;
      if (statement.target && statement.target !== (main.target ?? 'self')) return undefined;
      if (!isHarm(statement) && isApart(statement, main.target, draft)) return undefined;
      draft.modifiers.push({ ...statement, span });
      return 'added';
    default:
      return undefined;
  }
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

/** Only one's own blow can do without. */
const needsRounds = (statement: Statement): boolean =>
  statement.is === 'modifier' && statement.target !== undefined && statement.target !== 'self';

const LASTING: readonly Statement['is'][] = [
  'status',
  'modifier',
  'summon',
  'resource',
  'printed',
  'counter',
];

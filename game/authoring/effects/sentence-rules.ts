// The two kinds of sentence that the game understands by itself: a counter that moves, and a status that lasts.
// Players write these texts, so no pattern here may take longer than its sentence is long.
import type { JsonRecord } from '../../base/json.ts';
import { hashCodePoints } from '../../base/random.ts';
import type { AtomicTarget } from '../../duel/atomic-effects/tools.ts';
import type { ToolCall } from './graph.ts';
import { type AliasGroup, TARGET_SYNTAX, TRIGGER_SYNTAX } from './vocabulary.ts';

/**
 * Turns one sentence into at most one tool call by matching it against patterns built once at
 * load. The counter reading is tried before the status reading, and undefined means that neither
 * applies. Both readings end in recognized, which looks up the trigger and target words, fills in
 * defaults and puts the findings in order. A finding keeps its regular expression match, so the
 * words and their position stay available beside the value.
 */
export interface Recognition {
  kind: 'counter' | 'status';
  call: ToolCall;
  findings: Finding[];
}

/** A value, and the words of the sentence that gave it. */
export interface Finding<Value = string | number> {
  /**
   * Either trigger, target or a path such as params.amount.
   */
  field: string;
  rule: string;
  match: RegExpExecArray;
  value: Value;
}

/**
 * The order matters: the label pattern also accepts digits, so the status rules would read
 * 命中时获得3层护盾 as a status named 3层护盾.
 */
export function recognizeSentence(sentence: string): Recognition | undefined {
  return recognizeCounter(sentence) ?? recognizeStatus(sentence);
}

/** The same label gives the same id on every card: that is how two cards come to share a counter. */
export function stableIdentifier(prefix: string, label: string): string {
  // Power Up! becomes power_up_ and then power_up. Runs collapse to one underscore first, so
  // trimming one at either end is enough.
  const plain = label
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '_')
    .replace(/^_|_$/g, '');
  // A label such as 剑意 leaves nothing in plain letters, so a hash of the label stands in and the
  // id keeps a distinct ending.
  return `${prefix}_${plain.slice(0, 36) || hashCodePoints(label).toString(36)}`;
}

/**
 * The group is named, so a pattern can use this piece once in a sequence.
 */
const NUMBER = String.raw`(?<number>\d+(?:\.\d+)?)\s*`;
/**
 * Lazy: it stops at the first place where the lookahead after it holds, and gives up after 20
 * characters.
 */
const LABEL = String.raw`(?<label>[\u3400-\u9fff\w-]{1,20}?)`;
/**
 * Holds a bare alternation, so it must be placed inside a group.
 */
const CLAUSE_END = '[，,。；;]|$';

/**
 * 上限 also ends the label, so 获得3层剑意上限5层 gives 剑意 and not 剑意上限5层.
 */
const GAIN = new RegExp(String.raw`获得\s*${NUMBER}层\s*${LABEL}(?=上限|${CLAUSE_END})`);
const LOSS = new RegExp(String.raw`(?:减少|失去)\s*${NUMBER}层\s*${LABEL}(?=${CLAUSE_END})`);
const CAP = new RegExp(String.raw`上限\s*${NUMBER}层?`);

function recognizeCounter(sentence: string): Recognition | undefined {
  const gain = GAIN.exec(sentence);
  // A gain wins when the sentence has both.
  const change = gain ?? LOSS.exec(sentence);
  if (!change) return undefined;
  const label = labelIn(change);
  // Subtracting from 0 keeps a loss of 0 from becoming negative zero.
  const amount = gain ? numberIn(change) : 0 - numberIn(change);
  const cap = CAP.exec(sentence);
  // Without a written cap the change sets it, with 1 as the floor: losing 3 gives 3, gaining 0.5
  // gives 1.
  const max = cap ? numberIn(cap) : Math.max(1, Math.abs(amount));

  const params = { namespace: 'custom', counterId: stableIdentifier('counter', label), label, amount, max };
  return recognized('counter', sentence, 'self', params, [
    found('amount', gain ? 'counter-gain' : 'counter-lose', change, amount),
    found('label', 'counter-label', change, label),
    cap && found('max', 'counter-max', cap, max),
  ]);
}

const ROUNDS = `${NUMBER}(?:回合|轮)`;
const STATUS = new RegExp(
  String.raw`(?:获得|附加|施加|赋予)\s*(?:${ROUNDS}\s*)?${LABEL}(?=[并且]|${CLAUSE_END})`,
);
/**
 * Tested on the matched words, which start with the verb. It sets just the usual target; one named
 * in the sentence overrides it.
 */
const AIMED_AT_OPPONENT = /^(?:施加|赋予)/;
const DURATION = new RegExp(String.raw`持续\s*${ROUNDS}`);
/**
 * Needs at least one character between the brackets, so an empty pair is no term.
 */
const QUOTED_TERM = /[「『][^「『」』]*[^」』][」』]/;
const DEFAULT_ROUNDS = 2;

const raised = (subject: string) => new RegExp(String.raw`${subject}(?:提高|增加)\s*${NUMBER}%`);

/** `from` is the percentage that the rise is added to. */
const MODIFIERS = [
  {
    key: 'incomingHpScale',
    rule: 'incoming-damage-percent',
    pattern: raised('(?:受到|承受)的?伤害'),
    from: 100,
  },
  {
    key: 'outgoingScale',
    rule: 'outgoing-damage-percent',
    pattern: raised('(?:造成|输出)的?伤害'),
    from: 100,
  },
  { key: 'hitRateModifier', rule: 'hit-rate-percent', pattern: raised('命中率'), from: 0 },
  { key: 'evasionBonus', rule: 'evasion-percent', pattern: raised('闪避率?'), from: 0 },
] as const;

function recognizeStatus(sentence: string): Recognition | undefined {
  const action = STATUS.exec(sentence);
  if (!action) return undefined;
  // Rounds right behind the verb win over a later 持续: 获得2回合力量，持续3回合 lasts 2.
  const duration = action.groups?.number ? action : DURATION.exec(sentence);
  const written = duration ? numberIn(duration) : 0;
  // 受到伤害提高20% gives (100 + 20) / 100 = 1.2, while 命中率提高10% gives (0 + 10) / 100 = 0.1.
  const modifiers = MODIFIERS.flatMap(({ key, rule, pattern, from }) => {
    const match = pattern.exec(sentence);
    return match ? { key, rule, match, value: (from + numberIn(match)) / 100 } : [];
  });
  // A bare 获得力量 is as likely to be story as rule.
  const soundsLikeRule =
    written > 0 || modifiers.length > 0 || findTrigger(sentence) || QUOTED_TERM.test(sentence);
  if (!soundsLikeRule) return undefined;

  const label = labelIn(action);
  // A written 0 also falls back to the default.
  const rounds = written || DEFAULT_ROUNDS;
  // Scales of 1 and bonuses of 0 change nothing, so a status without modifiers is neutral.
  const params = {
    statusId: stableIdentifier('status', label),
    label,
    value: 1,
    rounds,
    outgoingScale: 1,
    incomingHpScale: 1,
    hitRateModifier: 0,
    evasionBonus: 0,
    stacking: 'refresh',
  };
  // Has to follow the defaults above, which it overwrites.
  for (const { key, value } of modifiers) params[key] = value;
  return recognized('status', sentence, AIMED_AT_OPPONENT.test(action[0]) ? 'opponent' : 'self', params, [
    found('label', 'status-label', action, label),
    duration &&
      found('rounds', duration === action ? 'status-inline-rounds' : 'status-rounds', duration, rounds),
    ...modifiers.map(({ key, rule, match, value }) => found(key, rule, match, value)),
  ]);
}

function recognized(
  kind: Recognition['kind'],
  sentence: string,
  usualTarget: AtomicTarget,
  params: JsonRecord,
  findings: (Finding | null)[],
): Recognition {
  // The finding exists only if the sentence has such a word. A default trigger or target leaves no
  // finding.
  const trigger = findTrigger(sentence);
  const target = findTarget(sentence);
  return {
    kind,
    call: {
      tool: kind === 'counter' ? 'adjust_counter' : 'add_status',
      trigger: trigger?.value ?? 'post-damage',
      target: target?.value ?? usualTarget,
      when: [],
      params,
    },
    findings: [trigger, target, ...findings].flatMap((finding) => finding ?? []),
  };
}

const findTrigger = aliasFinder('trigger', TRIGGER_SYNTAX);
const findTarget = aliasFinder('target', TARGET_SYNTAX);

/** A longer alias uses up the shorter one inside it: 未命中时 is no 命中时. */
function aliasFinder<Value extends string>(field: string, table: readonly AliasGroup<Value>[]) {
  // Alternation takes the first alternative that fits, so length decides. flatMap makes a new
  // list, so sorting leaves the table's order alone. Aliases enter the pattern unescaped and must
  // hold no pattern signs.
  const longestFirst = table
    .flatMap(({ aliases }) => aliases)
    .sort((one, other) => other.length - one.length);
  const anyAlias = new RegExp(longestFirst.join('|'), 'g');
  return (sentence: string): Finding<Value> | undefined => {
    // matchAll works on a copy of the expression, so the shared global pattern carries no position
    // from one sentence to the next.
    const matches = [...sentence.matchAll(anyAlias)];
    // With several aliases in a sentence, the table's order decides, not their order in the text.
    for (const { value, aliases } of table) {
      const match = matches.find(([word]) => aliases.includes(word));
      if (match) return { field, rule: `${field}-${value}`, match, value };
    }
    return undefined;
  };
}

function found(key: string, rule: string, match: RegExpExecArray, value: string | number): Finding {
  return { field: `params.${key}`, rule, match, value };
}

const labelIn = (match: RegExpExecArray): string => match.groups?.label ?? '';

/** Enough digits would spell infinity, which no file can hold. */
const numberIn = (match: RegExpExecArray): number =>
  Math.min(Number(match.groups?.number), Number.MAX_SAFE_INTEGER);

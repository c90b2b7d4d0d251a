// From what a sentence states to the tools of the duel.
import type { AtomicTarget } from '../../../duel/atomic-effects/tools.ts';
import { capForGain } from '../../../duel/counters/definitions.ts';
import type { ToolCall } from '../graph.ts';
import { laysLayers } from '../layers.ts';
import { stableIdentifier } from '../stable-id.ts';
import { type Compiled, callTool, type Draft, joined } from './call.ts';
import { isOfRound } from './frames.ts';
import { NOTHING, PER_LAYER, PRINTED, refuse } from './limits.ts';
import { isForeign } from './statements/row.ts';
import type { ResourceChange, Statement } from './statements/types.ts';
import { addStatus, compileModifiers, compileStatus, MODIFIED, modifyBlow } from './status.ts';
import { RESOURCE_NAMES } from './words.ts';

/** What the card prints beside its text. A sentence that repeats it is true already. */
export interface PrintedFigures {
  /**
   * A 0 here makes compileDraft refuse a statement that the card strikes.
   */
  damage: number;
  ce: number;
}

/**
 * Handed on to the helpers unchanged. The two lists of calls serve to find out who holds a
 * counter's layers when the sentence doesn't say.
 */
export interface CompileOptions {
  /** Begins the ids that belong to this sentence alone. */
  id: string;
  /**
   * When absent, a strike is accepted, but a stated damage or cost has nothing to equal and ends
   * in a refusal.
   */
  printed?: PrintedFigures | undefined;
  /** What this card does, as far as it is read. */
  own: readonly ToolCall[];
  /** What the character's other cards do. */
  others: readonly ToolCall[];
}

/** What can go on for some rounds. */
export const LASTS: readonly string[] = ['status', 'modifier', 'summon', 'resource', 'printed', 'counter'];

/**
 * Checks what the frame, rounds and modifiers allow before choosing a tool, so the cases below can
 * rely on it. A refusal explains itself to the player, undefined means not understood, and an
 * empty list means understood with nothing to add.
 */
export function compileDraft(draft: Draft, options: CompileOptions): Compiled {
  const { statement, frame, rounds, modifiers, start } = draft;
  // Both kinds can end in changeResource, which spreads a change over later rounds.
  const isRepeatable = statement.is === 'resource' || statement.is === 'printed';
  // The suggestion is rebuilt from the statement: an amount of -2 on the opponent gives 敌方失去2层 and
  // the label.
  if (statement.is === 'counter' && (rounds || frame.everyRound))
    return {
      reason: '层数只在打出这张牌时变化，之后一直留着',
      nearest: `${statement.target === 'self' ? '' : '敌方'}${statement.amount < 0 ? '失去' : '获得'}${Math.abs(statement.amount)}层${statement.label}。`,
      cut: start,
    };
  // Stands before the next check, which would answer the same sentence with a refusal about its
  // missing duration.
  if (frame.everyRound && frame.when.some(({ source }) => source === 'round')) return undefined;
  // Past this point, everyRound implies a written duration and a statement that can repeat.
  if (frame.everyRound && !(isRepeatable && rounds))
    return {
      reason: '效果只在打出这张牌时发生一次；要重复，请写明持续几回合',
      nearest: '每回合恢复5点体力，持续3回合。',
      lacks: 'rounds',
      cut: start,
    };
  // An empty list of modifiers passes too, so without rounds this is true for a sentence that has
  // none.
  const isOfBlow = !rounds && modifiers.every(({ figure }) => /blow|outgoing/.test(figure));
  if (frame.opponentStatus && !(statement.is === 'blow' || (statement.is === 'modifier' && isOfBlow)))
    return refuse('对方的状态只能作为伤害变化的条件', '敌方有灼烧时，伤害提高20%。');
  // A drain is not among the exceptions, so its two halves below are never delayed.
  if (frame.delay && !(isRepeatable || statement.is === 'status' || statement.is === 'modifier'))
    return refuse('只有体力、咒力和状态能推迟', '2回合后恢复30点体力。');
  // A counter is on the list, but one with rounds has already been refused above.
  if (rounds && !LASTS.includes(statement.is))
    return refuse('它只在打出这张牌时有用，不能持续几回合', '自己造成伤害提高20%，持续2回合。');
  // Compared by the key they change, so two different figures that share a key also count as a
  // repeat.
  if (new Set(modifiers.map(({ figure }) => MODIFIED[figure].key)).size < modifiers.length)
    return refuse('同一个数值写了两次');

  switch (statement.is) {
    case 'status':
      return compileStatus({ ...draft, statement });
    case 'modifier':
      // A statement has no span of its own here, and a modifier needs one, so it takes the
      // draft's.
      return compileModifiers({ ...draft, statement: { ...statement, span: draft.span } }, options.id);
    case 'blow':
      return modifyBlow(draft, statement);
    case 'printed':
      return comparePrinted(statement, draft, options);
    case 'resource':
      return changeResource(statement, draft, options);
    case 'drain': {
      // Draining 10 takes 10 from the opponent and gives 10 to oneself. If either half is refused,
      // joined returns that refusal and no half stands alone.
      const change = { ...statement, is: 'resource' } as const;
      return joined([
        changeResource({ ...change, target: 'opponent', amount: 0 - statement.amount }, draft, options),
        changeResource({ ...change, target: 'self' }, draft, options),
      ]);
    }
    case 'perLayer':
      return addPerLayer(statement, draft, options);
    case 'layered':
      return bindToLayers(statement, draft, options);
    case 'hpCost': {
      const { amount, ratio } = statement;
      return callTool('pay_hp_cost', { amount, ratio, nonlethal: true }, draft);
    }
    case 'counter':
      return changeCounter(statement, draft);
    case 'spend':
      // counterOf derives the id from the label, so this spends the same counter that
      // changeCounter fills.
      return callTool('consume_counter', { ...counterOf(statement.label), amount: statement.amount }, draft);
    case 'clear':
      return callTool('set_counter', { ...counterOf(statement.label), value: 0 }, draft);
    case 'cure': {
      const { label, target } = statement;
      // The id comes from the label alone, so the cure must use the same label as the status it
      // removes.
      return callTool('remove_status', { statusId: stableIdentifier('status', label) }, draft, { target });
    }
    case 'summon': {
      // These figures apply where the sentence gives none.
      const { label: name, maxHp = 120, attack = 30, defense = 10 } = statement;
      // Without written rounds the tool receives 0.
      const durationRounds = rounds?.value ?? 0;
      const summonId = stableIdentifier('summon', name);
      return callTool('summon_unit', { summonId, name, maxHp, attack, defense, durationRounds }, draft);
    }
    case 'strike':
      // The empty list matters: joined would take undefined as a part not understood and give up
      // the whole sentence.
      return options.printed?.damage === 0 ? refuse('这张牌没有伤害：请填写“伤害”') : [];
    case 'sweep':
      return sweep(draft);
    case 'alone':
      return callTool('selection_rule', { mode: 'solo', reason: '这张牌要单独打出' }, draft);
    case 'range':
      return callTool('set_combat_range', { range: statement.range }, draft);
    case 'gate':
      return demandValues(statement.isOpen, draft);
    default:
      return undefined;
  }
}

const sweep = (draft: Draft) => callTool('set_targeting', { scope: 'all-enemies', damageScale: 1 }, draft);

/**
 * Shared by gaining, spending, clearing and binding, which must agree on namespace and id to meet
 * the same counter.
 */
const counterOf = (label: string) => ({
  namespace: 'custom',
  counterId: stableIdentifier('counter', label),
  label,
});

function changeCounter(
  { label, amount, max, target }: Extract<Statement, { is: 'counter' }>,
  draft: Draft,
): Compiled {
  if (amount === 0) return refuse(NOTHING);
  const { span } = draft;
  // A written cap wins. Without one, a loss of 3 gets a cap of 3, and a gain gets its cap from
  // capForGain.
  const params = { ...counterOf(label), amount, max: max ?? (amount < 0 ? -amount : capForGain(amount)) };
  return callTool('adjust_counter', params, draft, {
    target,
    findings: [
      { field: 'params.amount', rule: amount < 0 ? 'counter-lose' : 'counter-gain', span, value: amount },
      { field: 'params.label', rule: 'counter-label', span, value: label },
      ...(max === undefined ? [] : [{ field: 'params.max', rule: 'counter-max', span, value: max }]),
    ],
  });
}

/** The counter is read before the blow, and so before the card spends it. */
function addPerLayer(
  { label, share, flat }: Extract<Statement, { is: 'perLayer' }>,
  draft: Draft,
  options: CompileOptions,
): Compiled {
  if (!label) return refuse('没有写明是哪个计数的层数', PER_LAYER);
  // The source below is self.counter, so layers known to lie only on the other side are refused.
  if (areElsewhere(findHolders(label, options), 'self')) return refuse(ONE_SIDE, FOE_LAYER);
  const { namespace, counterId } = counterOf(label);
  const source = { sourceA: 'self.counter', sourceANamespace: namespace, sourceACounterId: counterId };
  // A share of 0.05 becomes a multiply with offset 1 and multiplier 0.05; a flat 5 becomes an add
  // with multiplier 5. The share wins if both are set.
  const change =
    share > 0 ? { mode: 'multiply', offset: 1, multiplier: share } : { mode: 'add', multiplier: flat };
  return callTool('compute_action_value', { field: 'damage', ...source, ...change }, draft);
}

const ONE_SIDE = '层数只改变有它的那一方';
const FOE_LAYER = '敌方每层破甲使受到伤害提高5%。';

function bindToLayers(
  { label, figure, change, holder, target = 'self' }: Extract<Statement, { is: 'layered' }>,
  draft: Draft,
  options: CompileOptions,
): Compiled {
  if (!label) return refuse('没有写明是哪个计数的层数', '每层护体使受到伤害降低5%。');
  // A holder named in the sentence wins over what the cards' calls suggest.
  const holders = holder ? [holder] : findHolders(label, options);
  if (areElsewhere(holders, target)) return refuse(ONE_SIDE, FOE_LAYER);
  const { key, from } = MODIFIED[figure];
  // A figure that starts from 1 is a scale, kept between 0 and 5. The others are added, so they
  // may go below zero, from -1 to 1.
  const range = from === 1 ? { minimum: 0, maximum: 5 } : { minimum: -1, maximum: 1 };
  // A change of -0.05 on a scale gives offset 1 and perCounter -0.05, and the minimum of 0 keeps
  // many layers from turning the scale negative.
  const binding = { ...counterOf(label), field: key, offset: from, perCounter: change, ...range };
  return callTool('register_counter_modifier', binding, draft, { target });
}

/** 每层霜使对手命中率降低5% doesn't say who has them. This card does where it lays them, or else the others do. */
function findHolders(label: string, { own, others }: CompileOptions): AtomicTarget[] {
  const holdersBy = (calls: readonly ToolCall[]) =>
    calls.filter((call) => call.params.label === label && laysLayers(call)).map(({ target }) => target);
  const holders = holdersBy(own);
  // The other cards count only when this one lays no such layers.
  return holders.length > 0 ? holders : holdersBy(others);
}

/** Layers that no card lays yet may still come to lie on anybody. */
const areElsewhere = (holders: readonly AtomicTarget[], wanted: AtomicTarget): boolean =>
  holders.length > 0 && holders.every((holder) => isForeign(holder) !== isForeign(wanted));

/** Each round is an effect of its own, and a card holds twelve. */
const MOST_TIMES = 5;

/**
 * Gives one immediate change, one delayed change, or a series with one call for each round. Both
 * resource statements and printed figures that happen later come through here.
 */
function changeResource(
  { resource, target, amount, basis, ratio = 0 }: ResourceChange,
  draft: Draft,
  { id }: CompileOptions,
): Compiled {
  const { frame, rounds, status } = draft;
  // A change may consist of a ratio alone, so both must be 0 to count as nothing.
  if (amount === 0 && ratio === 0) return refuse(NOTHING);
  if (rounds && !frame.everyRound)
    return refuse('体力和咒力只变化一次；要重复，请写“每回合”', '每回合恢复5点体力，持续3回合。');
  // The scheduled call below carries a plain amount, with no place for a basis or ratio.
  if (basis && (frame.delay || frame.everyRound))
    return refuse('以后才发生的变化只能写点数', '2回合后恢复30点体力。');
  // A negative amount brings its own sign, so the plus is written just for the others.
  const words = `${RESOURCE_NAMES[resource]}${amount < 0 ? '' : '+'}${amount}`;
  const after = (delayRounds: number) => {
    // Without a delay no timer is needed, and the change keeps its basis and ratio.
    if (delayRounds === 0)
      return callTool('adjust_resource', { resource, amount, basis: basis ?? 'flat', ratio }, draft, {
        target,
      });
    // The delay is part of the id, so the rounds of one sentence get separate timers.
    const timer = { timerId: `${id}-${delayRounds}`, delayRounds, label: status?.label ?? words };
    const params = { ...timer, scheduledTool: 'adjust_resource', resource, amount };
    return callTool('schedule_effect', params, draft, { target });
  };
  const first = frame.delay ?? 0;
  if (!frame.everyRound || !rounds) return after(first);

  const times = rounds.value;
  if (times < 1 || times > MOST_TIMES) return refuse(`每回合重复的效果只能写 1 到 ${MOST_TIMES} 回合`);
  // Three rounds without delay give one change at once and timers of 1 and 2. With a delay of 2
  // the timers are 2, 3 and 4. A status is added once, ahead of them, for the same number of
  // rounds.
  return joined([
    ...(status ? [addStatus(draft, status, target, times)] : []),
    ...Array.from({ length: times }, (_, index) => after(first + index)),
  ]);
}

/** Damage and price stand on the card. Only what comes later is an effect. */
function comparePrinted(
  { figure, amount, isForAll }: Extract<Statement, { is: 'printed' }>,
  draft: Draft,
  options: CompileOptions,
): Compiled {
  const { when, moment, delay, everyRound } = draft.frame;
  // A figure that comes later becomes a loss: damage 10 takes 10 hp from the opponent, a cost of
  // 10 takes 10 ce from oneself.
  if (delay || everyRound || draft.rounds || isOfRound(draft.frame)) {
    const resource = figure === 'damage' ? 'hp' : 'ce';
    const target = figure === 'damage' ? 'opponent' : 'self';
    return changeResource({ is: 'resource', resource, target, amount: 0 - amount }, draft, options);
  }
  const label = figure === 'damage' ? '伤害' : 'CE（咒力）消耗';
  // Checked before the comparison, so a conditional figure is refused even when it equals the
  // printed one.
  if (when.length > 0 || moment?.trigger === 'on-miss') return refuse(`“${label}”印在牌面上，不能带条件`);
  if (options.printed?.[figure] === amount) return isForAll ? sweep(draft) : [];
  return refuse(`${PRINTED}：请把“${label}”填成 ${amount}`);
}

/**
 * Equality has no single opposite operator here, so it maps to undefined.
 */
const OPPOSITES = { '>=': '<', '>': '<=', '<=': '>', '<': '>=', '==': undefined } as const;

/** What the sentence named as a condition becomes a demand of the whole card. */
function demandValues(isOpen: boolean, draft: Draft): Compiled {
  const { when, moment } = draft.frame;
  // A closed gate turns its condition around. Turning several around would mean that one of them
  // fails, which a list of separate demands cannot express.
  if (when.length === 0 || moment || (!isOpen && when.length > 1)) return undefined;
  return joined(
    when.map(({ source, operator = '>=', threshold }) => {
      if (source === 'self.counter') return refuse('层数门槛要写成消耗', '消耗3层剑意。');
      // An open gate on >= 30 demands >= 30; a closed one demands < 30.
      const wanted = isOpen ? operator : OPPOSITES[operator];
      // The frame is emptied so that the demand doesn't depend on the very condition it was made
      // from.
      const always = { ...draft, frame: { when: [] } };
      // An undefined operator passes through, and joined then treats the whole statement as not
      // understood.
      return wanted && callTool('require_value', { source, operator: wanted, threshold }, always);
    }),
  );
}

// What the player should know about an effect that is sound, and yet may not do what he expects.
import { type JsonRecord, recordOf } from '../../base/json.ts';
import { isSameList } from '../../base/lists.ts';
import { readNumber } from '../../base/numbers.ts';
import { authoredText } from '../../duel/authored.ts';
import type { AtomicEffect } from '../../duel/types.ts';
import { laysLayers } from '../effects/layers.ts';
import { listIdleOptions } from './idle-options.ts';

/** `known` are the effects of all cards that the character has or will have. */
export function listEffectDoubts(effect: AtomicEffect, known: readonly AtomicEffect[]): string[] {
  return [
    ...listIdleOptions(effect),
    ...doubtStatus(effect, known),
    ...doubtSecondPlay(effect),
    ...doubtNamesake(effect, known),
    ...doubtCounters(effect, known),
    ...doubtEnemyCounter(effect, known),
    ...doubtRequiredStatus(effect, known),
  ];
}

/** A status in which every figure is as if it were not there. */
const isNameOnly = (effect: AtomicEffect): boolean =>
  effect.tool === 'add_status' && isSameList(figuresOf(effect), Object.values(NEUTRAL));

const figuresOf = ({ params }: AtomicEffect): number[] =>
  Object.entries(NEUTRAL).map(([key, neutral]) => readNumber(params[key] ?? neutral));

const NEUTRAL = {
  outgoingScale: 1,
  incomingHpScale: 1,
  incomingCeScale: 1,
  techniqueWeightScale: 1,
  domainLoadScale: 1,
  hitRateModifier: 0,
  evasionBonus: 0,
};

function doubtStatus(effect: AtomicEffect, known: readonly AtomicEffect[]): string[] {
  const { tool, trigger, target, params } = effect;
  // What comes every round stands beside the status, under the same name.
  const comesEveryRound = known.some(
    (other) => other.tool === 'schedule_effect' && other.params.label === params.label,
  );
  if (isNameOnly(effect)) return comesEveryRound ? [] : ['只挂上名称，不改变任何数值'];
  const isBrief =
    tool === 'add_status' &&
    readNumber(params.rounds) === 1 &&
    readNumber(params.activationDelayRounds ?? 0) === 0;
  if (!isBrief) return [];
  if (trigger !== 'pre-damage') return ['打出之后才挂上，本回合结束就消失；要影响下一回合，请写持续2回合'];
  const isLate = target === 'self' ? isGuard(params) : readNumber(params.incomingHpScale ?? 1) === 1;
  return isLate ? ['敌方若已先出手，本回合就来不及了；也可以写自己本回合受到伤害降低'] : [];
}

/** One name is one status, and whoever lays it on again writes all its figures anew. */
function doubtNamesake(effect: AtomicEffect, known: readonly AtomicEffect[]): string[] {
  const isOther = (other: AtomicEffect) =>
    other.tool === effect.tool &&
    other.params.statusId === effect.params.statusId &&
    !isSameList(figuresOf(other), figuresOf(effect));
  return effect.tool === 'add_status' && known.some(isOther)
    ? ['别处的同名状态数值不同，后打出的会盖过先打出的']
    : [];
}

/** Played cards stay in the hand, and most are played again in the next round. */
function doubtSecondPlay({ tool, params }: AtomicEffect): string[] {
  return tool === 'add_status' && readNumber(params.activationDelayRounds ?? 0) > 0
    ? ['还没生效时再次打出，会重新开始等待；每回合都打就一直不生效，可以改写成持续2回合']
    : [];
}

/** What holds for every card of its kind, and is worth knowing all the same. */
export function listEffectNotes(effect: AtomicEffect, known: readonly AtomicEffect[]): string[] {
  const { tool, target, params } = effect;
  if (tool === 'summon_unit') return ['每打出一次，就多召唤一个'];
  if (tool === 'schedule_effect') return describeSecondStart(effect, known);
  const isLate = tool === 'add_status' && target === 'self' && isGuard(params);
  const isLasting = readNumber(params.rounds) > 1 && readNumber(params.activationDelayRounds ?? 0) === 0;
  return isLate && isLasting ? ['敌方若已先出手，从下回合开始挡'] : [];
}

/** Of what comes every round, the last timer speaks for all. */
function describeSecondStart(
  { tool, target, params }: AtomicEffect,
  known: readonly AtomicEffect[],
): string[] {
  const { resource, amount, label } = params;
  const delay = readNumber(params.delayRounds ?? 1);
  const isSame = (other: AtomicEffect) =>
    other.target === target && other.params.resource === resource && other.params.amount === amount;
  const isLast = !known.some(
    (other) =>
      other.tool === tool &&
      isSame(other) &&
      other.params.label === label &&
      readNumber(other.params.delayRounds) > delay,
  );
  if (!isLast) return [];
  if (known.some((other) => other.tool === 'adjust_resource' && isSame(other)))
    return ['没结束时再次打出，当回合会多一次，之后重新计时'];
  return delay > 1 ? ['倒计时没走完时再次打出，会重新开始计时'] : [];
}

const isGuard = ({ incomingHpScale, evasionBonus }: JsonRecord): boolean =>
  readNumber(incomingHpScale ?? 1) < 1 || readNumber(evasionBonus ?? 0) > 0;

const COUNTER_SOURCES = ['counter', 'self.counter'];
const FORMULA_SOURCES = { sourceA: 'sourceA', sourceB: 'sourceB', growthSource: 'growth' };

function doubtCounters(effect: AtomicEffect, known: readonly AtomicEffect[]): string[] {
  const read = countersReadBy(effect);
  if (read.some(({ counterId }) => !counterId)) return ['没有写明读取哪个计数器，它会算作 0'];
  for (const counter of read.filter((each) => !isOfTechnique(each))) {
    // Conditions and formulas look at one's own layers, and only the tool itself at those of its target.
    const isOwn = counter !== effect.params || effect.target === 'self';
    const gains = known.filter((other) => laysLayers(other) && isSameCounter(other.params, counter));
    if (gains.some(({ target }) => (target === 'self') === isOwn)) continue;
    const whose = gains.length === 0 ? '' : isOwn ? '给自己' : '给敌方';
    return [`还没有手札${whose}增加它要用的计数`];
  }
  return [];
}

/** In the conditions, in a formula, or as what the tool itself is about. */
function countersReadBy({ tool, when, params }: AtomicEffect): JsonRecord[] {
  const inFormula = Object.entries(FORMULA_SOURCES)
    .filter(([source]) => params[source] === 'self.counter')
    .map(([, prefix]) => ({
      namespace: params[`${prefix}Namespace`],
      counterId: params[`${prefix}CounterId`],
    }));
  return [
    ...when.map(recordOf).filter(({ source }) => COUNTER_SOURCES.includes(authoredText(source))),
    ...inFormula,
    ...(tool === 'consume_counter' || tool === 'register_counter_modifier' ? [params] : []),
  ];
}

/** Conditions and formulas look at one's own counters alone. */
function doubtEnemyCounter({ tool, target, params }: AtomicEffect, known: readonly AtomicEffect[]): string[] {
  const isCount = (tool === 'adjust_counter' || tool === 'set_counter') && target !== 'self';
  const isUsed = known.some(
    (other) =>
      other.tool === 'register_counter_modifier' &&
      other.target !== 'self' &&
      isSameCounter(other.params, params),
  );
  return isCount && !isUsed ? ['敌方身上的层数只是显示，不会改变对战'] : [];
}

const isOfTechnique = ({ namespace }: JsonRecord): boolean => Boolean(namespace) && namespace !== 'custom';

export const isSameCounter = (one: JsonRecord, other: JsonRecord): boolean =>
  authoredText(one.counterId) === authoredText(other.counterId) &&
  authoredText(one.namespace) === authoredText(other.namespace);

/** Ids of this form come from names. Any other may be a status of the duel's own. */
const NAMED_STATUS = /^status_/;

function doubtRequiredStatus({ tool, params }: AtomicEffect, known: readonly AtomicEffect[]): string[] {
  const isRemoved = tool === 'remove_status';
  const wanted = authoredText(
    params.requiredTargetStatusId || ((isRemoved || tool === 'require_status') && params.statusId),
  );
  const isGiven = known.some(
    ({ tool: other, params: { statusId, scheduledTool, resource } }) =>
      (other.startsWith('add_') && statusId === wanted) ||
      (scheduledTool === 'add_status' && resource === wanted),
  );
  if (!NAMED_STATUS.test(wanted) || isGiven) return [];
  return [isRemoved ? '只能解除手札写出的状态，还没有手札写到它' : '还没有手札挂上它要求的状态'];
}

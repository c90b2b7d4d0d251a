// What a player's card costs in a ranked match. The workbench asks the same few points for every effect, whatever
// amount its author writes into it. Here an amount counts as if it were printed on the card as attack, defence or
// healing, and a factor by what it makes of a printed number.
import type { CardV3Record } from '../../game/authoring/character/types.ts';
import type { JsonRecord } from '../../game/base/json.ts';
import { clamp, sum } from '../../game/base/numbers.ts';
import { amountParam, numberParam, textParam } from '../../game/duel/atomic-effects/parameters.ts';
import { readResourceName } from '../../game/duel/atomic-effects/resource-names.ts';
import type { AtomicToolId } from '../../game/duel/atomic-effects/tools.ts';
import { combineWithComputed } from '../../game/duel/atomic-runtime/transforms.ts';
import { computeAtomicFormula } from '../../game/duel/field/atomic-conditions.ts';
import type { AtomicEffect } from '../../game/duel/types.ts';

/** Whose card it is. */
export interface Author {
  /** What a formula reads of him; nothing for what changes during a duel. */
  scoreOf(source: string): number | undefined;
  strongestAttack: number;
  /** The highest count that his cards can bring about. */
  highestCount: number;
}

/** What the workbench has asked for each effect. */
const PAID = 10;
const [USUAL_HP, USUAL_CE, USUAL_ATTACK] = [310, 350, 45];
/** What the budget gives back for a point of cost. */
const [CE_CREDIT, AP_CREDIT] = [0.55, 10];
/** What no defence lessens hurts several times as much as a printed attack. Every card may do some of it. */
const [SURE_LOSS, USUAL_SURE_LOSS] = [8, 80];
/** No duel lives to see more turns of a status. */
const MOST_TURNS = 6;

/** A doubled blow is usual, so a factor of another card counts from there. */
const USUAL_STRENGTH = 2;

/** The attack of each says what its whole card does. Conditions are taken to hold, since their author waits for that. */
export function asPrinted(cards: readonly CardV3Record[], author: Author): CardV3Record[] {
  const strengths = cards.map(({ effects }) => strengthOf(effects, author));
  return cards.map((card, place) => {
    const { power } = card;
    const others = strengths.filter((_, other) => other !== place);
    const strongestBlow =
      (Math.max(USUAL_ATTACK, author.strongestAttack) * Math.max(USUAL_STRENGTH, ...others)) / USUAL_STRENGTH;
    const attack = attackOf(card, author) + worthOfEffects(card, author, strongestBlow);
    return { ...card, power: { ...power, attack } };
  });
}

function attackOf({ power, effects }: CardV3Record, author: Author): number {
  let blow = power.attack;
  const paid = new Set<AtomicEffect>();
  for (const [tool, strengthen] of BLOWS)
    for (const effect of effects.filter((each) => each.tool === tool)) {
      const stronger = strengthen(blow, effect.params, author);
      if (stronger <= blow) continue;
      blow = stronger;
      paid.add(effect);
    }
  return Math.max(power.attack, blow - PAID * paid.size);
}

/** Factors multiply each other. */
function worthOfEffects(card: CardV3Record, author: Author, blow: number): number {
  let strongestBlow = blow;
  const extras = card.effects.map((effect) => {
    const worth = worthOf(effect, { card, author, strongestBlow });
    strongestBlow *= strengthOf([effect], author);
    return Math.max(0, worth - PAID);
  });
  const surelyLost = sum(card.effects.map(sureLossOf));
  return sum(extras) + (SURE_LOSS - 1) * Math.max(0, surelyLost - USUAL_SURE_LOSS);
}

interface Use {
  card: CardV3Record;
  author: Author;
  /** With all that his other effects make of it. */
  strongestBlow: number;
}

type Strengthen = (blow: number, params: JsonRecord, author: Author) => number;

/** What the tools make of the card's own blow, in the order of the duel: factors come last. There, 0 is no factor. */
const BLOWS: readonly (readonly [AtomicToolId, Strengthen])[] = [
  ['set_action_mode', (_blow, { damage }) => amountParam(damage)],
  [
    'compute_action_value',
    (blow, params, author) =>
      params.field === 'damage' ? Math.max(...computedFrom(blow, params, author)) : blow,
  ],
  ['modify_damage', (blow, { flat }) => blow + numberParam(flat)],
  ['modify_damage', (blow, { multiplier }) => blow * (amountParam(multiplier) || 1)],
  // Two that are negative make a positive one.
  ['modify_scale', (blow, { stage, value }) => (stage === 'cardOutput' ? blow * sizeOf(value) : blow)],
  ['set_targeting', (blow, { damageScale }) => blow * (amountParam(damageScale) || 1)],
];

const sizeOf = (factor: unknown): number => Math.abs(numberParam(factor)) || 1;

type Worth = (params: JsonRecord, isOwn: boolean, use: Use) => number;

function worthOf(effect: AtomicEffect, use: Use): number {
  const { tool, params } = effect;
  const isOwn = isForOneself(effect);
  const turns = tool === 'register_counter_modifier' ? MOST_TURNS : turnsOf(params);
  const ofFactors = factorsOf(effect, use.author).map((each) => worthOfFactors(each, isOwn, use, turns));
  return (WORTHS.get(tool)?.(params, isOwn, use) ?? 0) + Math.max(0, ...ofFactors);
}

/** A scale is the player's own, whatever its target says. */
const isForOneself = ({ tool, target }: AtomicEffect): boolean =>
  target === 'self' || tool === 'modify_scale';

/** The number, as what it is against an enemy or for oneself. A drawback is worth nothing. */
const gain = (amount: number, isOwn: boolean): number => Math.max(0, isOwn ? amount : -amount);

const isHp = ({ resource }: JsonRecord): boolean => readResourceName(textParam(resource, 'hp')) === 'hp';

function adjustedResource(params: JsonRecord, isOwn: boolean): number {
  const { resource, basis = 'flat' } = params;
  const amount = numberParam(params.amount);
  if (!isHp(params) && resource !== 'ce') return Math.abs(amount);
  const ratio = basis === 'flat' ? 0 : numberParam(params.ratio);
  return isHp(params)
    ? gain(amount + ratio * USUAL_HP, isOwn)
    : gain(amount + ratio * USUAL_CE, isOwn) * CE_CREDIT;
}

/** HP that the enemy loses without a defence against it, in one turn. */
function sureLossOf({ tool, target, params }: AtomicEffect): number {
  if (tool === 'summon_unit' || tool === 'update_summon')
    return amountParam(params.attack ?? params.attackDelta);
  const isLoss = (tool === 'adjust_resource' || tool === 'schedule_effect') && target !== 'self';
  return isLoss && isHp(params) ? adjustedResource(params, false) : 0;
}

/** Each field in which a status or a card changes a blow, with what it changes nothing at. */
const NEUTRAL = { outgoingScale: 1, incomingHpScale: 1, hitRateModifier: 0, evasionBonus: 0 } as const;

type Factors = Readonly<JsonRecord>;

/** What the factors make of the blows of both sides, in each of the turns. */
function worthOfFactors(factors: Factors, isOwn: boolean, { strongestBlow }: Use, turns = 1): number {
  const change = (name: keyof typeof NEUTRAL): number =>
    numberParam(factors[name], NEUTRAL[name]) - NEUTRAL[name];
  const [dealing, receiving] = [
    [change('outgoingScale'), change('hitRateModifier')],
    [-change('incomingHpScale'), change('evasionBonus')],
  ].map((changes) => sum(changes.map((each) => gain(each, isOwn))));
  const [dealt, taken] = isOwn ? [strongestBlow, USUAL_ATTACK] : [USUAL_ATTACK, strongestBlow];
  return clamp(turns, 1, MOST_TURNS) * ((dealing ?? 0) * dealt + (receiving ?? 0) * taken);
}

/** By how much the effects multiply the blows that follow. */
function strengthOf(effects: readonly AtomicEffect[], author: Author): number {
  return effects.reduce((strength, effect) => {
    const name = isForOneself(effect) ? 'outgoingScale' : 'incomingHpScale';
    return strength * Math.max(1, ...factorsOf(effect, author).map((each) => numberParam(each[name], 1)));
  }, 1);
}

/** A status is a turn old before its bearer next plays. */
const turnsOf = ({ rounds, expiresAfterRounds }: JsonRecord): number =>
  Math.max(amountParam(rounds, 1) - 1, amountParam(expiresAfterRounds));

const SCALES: ReadonlyMap<unknown, keyof typeof NEUTRAL> = new Map([
  ['outgoing', 'outgoingScale'],
  ['incomingHp', 'incomingHpScale'],
  ['evasion', 'evasionBonus'],
  ['hitRate', 'hitRateModifier'],
]);

/** What the duel takes where none is named. */
const readField = ({ field }: JsonRecord): string => textParam(field, 'incomingHpScale');

/** All that an effect can make of the factors. */
const factorsOf = ({ tool, params }: AtomicEffect, author: Author): Factors[] =>
  FACTORS.get(tool)?.(params, author) ?? [];

const FACTORS: ReadonlyMap<string, (params: JsonRecord, author: Author) => Factors[]> = new Map<
  AtomicToolId,
  (params: JsonRecord, author: Author) => Factors[]
>([
  [
    'modify_scale',
    ({ stage, value }) => {
      const name = SCALES.get(stage);
      return name ? [{ [name]: name === 'outgoingScale' ? sizeOf(value) : numberParam(value, 1) }] : [];
    },
  ],
  ['add_status', (params) => [params]],
  [
    'add_computed_status',
    (params, author) => rangeOf(params, author).map((value) => ({ [readField(params)]: value })),
  ],
  [
    'register_counter_modifier',
    (params, { highestCount }) =>
      [...(params.inactiveWhenZero === false ? [0] : []), 1, highestCount].map((count) => {
        const { offset, perCounter, minimum, maximum } = params;
        const value = numberParam(offset) + numberParam(perCounter) * count;
        return { [readField(params)]: clamp(value, numberParam(minimum), numberParam(maximum, 5)) };
      }),
  ],
]);

const summoned: Worth = ({ maxHp, hpDelta, attack, attackDelta, defense, defenseDelta }) =>
  0.08 * amountParam(maxHp ?? hpDelta) +
  amountParam(attack ?? attackDelta) +
  0.7 * amountParam(defense ?? defenseDelta);

const WORTHS: ReadonlyMap<string, Worth> = new Map<AtomicToolId, Worth>([
  ['adjust_resource', adjustedResource],
  ['schedule_effect', adjustedResource],
  ['adjust_action_resource', ({ amount }) => Math.abs(numberParam(amount))],
  ['summon_unit', summoned],
  ['update_summon', summoned],
  ['modify_status', ({ amount }) => amountParam(amount)],
  // A card that takes up no pick is played beside the usual three.
  [
    'selection_rule',
    ({ ignoreSelectionLimit, doesNotCountTowardSelectionLimit }, _isOwn, { card: { power } }) =>
      ignoreSelectionLimit || doesNotCountTowardSelectionLimit ? power.attack + power.defense : 0,
  ],
  [
    'modify_damage',
    ({ penetrationRatio, penetrationAdd }) =>
      USUAL_ATTACK * (amountParam(penetrationRatio) + amountParam(penetrationAdd)),
  ],
  ['add_status', ({ value }) => amountParam(value)],
  [
    'add_computed_status',
    (params, _isOwn, { author }) => (params.field === 'value' ? Math.max(...rangeOf(params, author)) : 0),
  ],
  [
    'compute_action_value',
    (params, _isOwn, use) => {
      const { cost, power } = use.card;
      const from = (printed: number) => computedFrom(printed, params, use.author);
      const saved = (price: number): number => clamp(price - Math.min(...from(price)), 0, price);
      const field = textParam(params.field);
      if (field === 'costCe') return CE_CREDIT * saved(cost.ce.value);
      if (field === 'apCost') return AP_CREDIT * saved(cost.ap);
      if (field === 'block') return Math.max(...from(power.defense)) - power.defense;
      const printed = field === 'incomingHpScale' ? 1 : 0;
      return Math.max(...from(printed).map((value) => worthOfFactors({ [field]: value }, true, use)));
    },
  ],
]);

const computedFrom = (printed: number, params: JsonRecord, author: Author): number[] =>
  rangeOf(params, author).map((computed) => combineWithComputed(params.mode, printed, computed));

/** What a source comes to: at first, and late in a duel. Any other is a count. */
const SPANS: ReadonlyMap<string, readonly number[]> = new Map([
  ['constant', [1]],
  ['none', [1]],
  ['round', [1, 10]],
  ['selection.count', [1, 5]], // the usual three, one by a constitution, and the own domain
  ['self.ce', [0, 1, USUAL_CE]],
]);

/** All that the formula can come to. A count is tried at 1, too: at 0 a negative exponent comes to nothing. */
function rangeOf(params: JsonRecord, { scoreOf, highestCount }: Author): number[] {
  const valuesOf = (place: string): readonly number[] => {
    const source = textParam(params[place], 'constant');
    const score = scoreOf(source);
    return score === undefined ? (SPANS.get(source) ?? [0, 1, highestCount]) : [score];
  };
  const valuesOfB = valuesOf('sourceB');
  const growths = valuesOf('growthSource');
  return valuesOf('sourceA').flatMap((sourceA) =>
    valuesOfB.flatMap((sourceB) =>
      growths.map((growth) =>
        computeAtomicFormula(params, (_source, place) => ({ sourceA, sourceB, growth })[place]),
      ),
    ),
  );
}

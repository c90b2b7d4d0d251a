// What a player's card costs in a ranked match. The workbench asks the same few points for every effect, whatever
// amount its author writes into it. Here an amount counts as if it were printed on the card as attack, defence or
// healing, and a factor by what it makes of a printed number.
import type { CardV3Record } from '../../game/authoring/character/types.ts';
import type { JsonRecord } from '../../game/base/json.ts';
import { clamp, sum } from '../../game/base/numbers.ts';
import { amountParam, numberParam, textParam } from '../../game/duel/atomic-effects/parameters.ts';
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
/** No duel lives to see more turns of a status. */
const MOST_TURNS = 6;

/** The attack says what the whole card does. Conditions are taken to hold, since their author waits for that. */
export function asPrinted(card: CardV3Record, author: Author): CardV3Record {
  const { power, effects } = card;
  let [blow, paid] = [power.attack, 0];
  for (const [tool, strengthen] of BLOWS)
    for (const { params } of effects.filter((effect) => effect.tool === tool)) {
      const stronger = strengthen(blow, params, author);
      if (stronger <= blow) continue;
      blow = stronger;
      paid += PAID;
    }
  const extras = effects.map((effect) => Math.max(0, worthOf(effect, { card, author }) - PAID));
  return { ...card, power: { ...power, attack: Math.max(power.attack, blow - paid) + sum(extras) } };
}

interface Use {
  card: CardV3Record;
  author: Author;
}

/** What the tools make of the card's own blow, in the order of the duel: factors come last. */
const BLOWS: ReadonlyMap<AtomicToolId, (blow: number, params: JsonRecord, author: Author) => number> =
  new Map([
    ['set_action_mode', (_blow, { damage }) => amountParam(damage)],
    [
      'compute_action_value',
      (blow, params, author) =>
        params.field === 'damage' ? Math.max(...computedFrom(blow, params, author)) : blow,
    ],
    [
      'modify_scale',
      (blow, { stage, value }) => (stage === 'cardOutput' ? blow * amountParam(value, 1) : blow),
    ],
    [
      'modify_damage',
      (blow, { flat, multiplier }) => (blow + numberParam(flat)) * amountParam(multiplier, 1),
    ],
    ['set_targeting', (blow, { damageScale }) => blow * amountParam(damageScale, 1)],
  ]);

type Worth = (params: JsonRecord, isOwn: boolean, use: Use) => number;

function worthOf({ tool, target, params }: AtomicEffect, use: Use): number {
  return WORTHS.get(tool)?.(params, target === 'self', use) ?? 0;
}

/** The number, as what it is against an enemy or for oneself. A drawback is worth nothing. */
const gain = (amount: number, isOwn: boolean): number => Math.max(0, isOwn ? amount : -amount);

const adjustedResource: Worth = ({ resource = 'hp', amount, basis = 'flat', ratio }, isOwn) => {
  const isHp = resource === 'hp';
  const share = basis === 'flat' ? 0 : numberParam(ratio) * (isHp ? USUAL_HP : USUAL_CE);
  if (isHp || resource === 'ce') return gain(numberParam(amount) + share, isOwn) * (isHp ? 1 : CE_CREDIT);
  return Math.abs(numberParam(amount));
};

/** Each field in which a status or a card changes a blow, with what it changes nothing at. */
const NEUTRAL = { outgoingScale: 1, incomingHpScale: 1, hitRateModifier: 0, evasionBonus: 0 } as const;

/** What the factors make of the blows of both sides, in each of the turns. */
function worthOfFactors(factors: JsonRecord, isOwn: boolean, { author }: Use, turns = 1): number {
  const change = (name: keyof typeof NEUTRAL): number =>
    numberParam(factors[name], NEUTRAL[name]) - NEUTRAL[name];
  const [dealing, receiving] = [
    [change('outgoingScale'), change('hitRateModifier')],
    [-change('incomingHpScale'), change('evasionBonus')],
  ].map((changes) => sum(changes.map((each) => gain(each, isOwn))));
  const own = Math.max(USUAL_ATTACK, author.strongestAttack);
  const [dealt, taken] = isOwn ? [own, USUAL_ATTACK] : [USUAL_ATTACK, own];
  return clamp(turns, 1, MOST_TURNS) * ((dealing ?? 0) * dealt + (receiving ?? 0) * taken);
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
  [
    'modify_damage',
    ({ penetrationRatio, penetrationAdd }) =>
      USUAL_ATTACK * (amountParam(penetrationRatio) + amountParam(penetrationAdd)),
  ],
  [
    'modify_scale',
    ({ stage, value }, isOwn, use) => {
      const name = SCALES.get(stage);
      return name ? worthOfFactors({ [name]: numberParam(value, 1) }, isOwn, use) : 0;
    },
  ],
  [
    'add_status',
    (params, isOwn, use) => amountParam(params.value) + worthOfFactors(params, isOwn, use, turnsOf(params)),
  ],
  [
    'add_computed_status',
    (params, isOwn, use) => {
      const [field, range] = [textParam(params.field), rangeOf(params, use.author)];
      const worths = range.map((value) => worthOfFactors({ [field]: value }, isOwn, use, turnsOf(params)));
      return Math.max(...(field === 'value' ? range : worths));
    },
  ],
  [
    'register_counter_modifier',
    ({ field, offset, perCounter, minimum, maximum }, isOwn, use) => {
      const worths = [1, use.author.highestCount].map((count) => {
        const value = numberParam(offset) + numberParam(perCounter) * count;
        const factor = clamp(value, numberParam(minimum), numberParam(maximum, 5));
        return worthOfFactors({ [textParam(field)]: factor }, isOwn, use, MOST_TURNS);
      });
      return Math.max(...worths);
    },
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

const LATE_IN_A_DUEL: Readonly<Record<string, number>> = {
  round: 10,
  'selection.count': 3,
  'self.ce': USUAL_CE,
};
/** Each of a formula's three sources early or late. */
const CORNERS = [0, 1, 2, 3, 4, 5, 6, 7];
const PLACES = { sourceA: 1, sourceB: 2, growth: 4 };

/** All that the formula can come to. */
const rangeOf = (params: JsonRecord, { scoreOf, highestCount }: Author): number[] =>
  CORNERS.map((corner) =>
    computeAtomicFormula(params, (source, place) => {
      if (source === 'constant') return 1;
      const late = LATE_IN_A_DUEL[source] ?? highestCount;
      return scoreOf(source) ?? (corner & PLACES[place] ? late : 1);
    }),
  );

// The conditions and formulas of authored effects, and the values of a battle that they can name.
import { type JsonRecord, recordOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { clamp, finiteOr, shareOf } from '../../base/numbers.ts';
import { DUEL_RANKS } from '../../character/ranks.ts';
import { amountParam, keyParam, numberParam, textParam } from '../atomic-effects/parameters.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  AtomicCondition,
  AtomicEffect,
  DuelBattle,
  DuelResource,
  PlayedCard,
  RawScore,
} from '../types.ts';
import { type CounterAddress, readAtomicCounterValue } from './atomic-counters.ts';

/** What an effect looks at. A preview has no opponent, and what runs after its card has no card. */
export interface AtomicView {
  actor: DuelResource;
  /**
   * With null, both opponent ratios read as 0. In a preview "opponent.hpRatio <= 0.5" therefore
   * passes, and "opponent.hpRatio > 0" fails.
   */
  opponent: DuelResource | null;
  battle: DuelBattle;
  /**
   * Only selection.count looks at it, and only when the side has no picked cards in the battle.
   */
  action?: PlayedCard | undefined;
}

export function passesCustomAtomicEffectConditions(
  effect: AtomicEffect,
  actor: DuelResource,
  opponent: DuelResource | null,
  battle: DuelBattle,
  action?: PlayedCard,
): boolean {
  // An effect without conditions passes before a view is built for it.
  return effect.when.length === 0 || meetsConditions(effect, { actor, opponent, battle, action });
}

export function meetsConditions({ when }: AtomicEffect, view: AtomicView): boolean {
  // All conditions must hold, and the first that fails ends the reading.
  return when.every((written) => passesCustomAtomicCondition(readCondition(recordOf(written)), view));
}

/** The comparison that `require_value` and `branch_on_value` write into their parameters. */
export function readThreshold(
  params: JsonRecord,
): Required<Pick<AtomicCondition, 'source' | 'operator' | 'threshold'>> {
  // A missing source means the round here, and an operator outside the list means ">=".
  // readCondition shares these defaults except for the source.
  return {
    source: textParam(params.source, 'round'),
    operator: memberOf(OPERATORS, params.operator) ?? '>=',
    threshold: numberParam(params.threshold),
  };
}

/** A condition that names no source passes. */
export function passesCustomAtomicCondition(condition: AtomicCondition, view: AtomicView): boolean {
  const { source, operator = '>=', threshold = 0, namespace = '', counterId = '' } = condition;
  // An empty source passes without a comparison, but an unknown one is compared as 0: with ">=" it
  // passes a threshold of 0 and fails a threshold of 1.
  return !source || COMPARISONS[operator](readSource(source, view, { namespace, counterId }), threshold);
}

export function evaluateCustomAtomicFormula(params: JsonRecord, view: AtomicView): number {
  // Each place has its own counter address, written under its own prefix: for source A the keys
  // are sourceANamespace and sourceACounterId.
  return computeAtomicFormula(params, (source, place) =>
    readSource(source, view, {
      namespace: keyParam(params[`${place}Namespace`]),
      counterId: keyParam(params[`${place}CounterId`]),
    }),
  );
}

type FormulaPlace = 'sourceA' | 'sourceB' | 'growth';

/** offset + multiplier × A^a × B^b × base^growth, held between the formula's bounds. */
export function computeAtomicFormula(
  params: JsonRecord,
  read: (source: string, place: FormulaPlace) => number,
): number {
  // Readings below 0 count as 0 before the power is taken, since a negative number to a fractional
  // exponent is NaN. An exponent of 0 gives 1 even for a reading of 0.
  const factor = (place: 'sourceA' | 'sourceB'): number =>
    Math.max(0, read(textParam(params[place], 'constant'), place)) **
    numberParam(params[`${place}Exponent`], 1);
  const growthSource = textParam(params.growthSource, 'none');
  // The growth reading is the exponent: base 2 at a reading of 3 gives 8. Without a growth source
  // nothing is read and the factor is 1.
  const growth =
    growthSource === 'none' ? 1 : amountParam(params.growthBase, 1) ** read(growthSource, 'growth');
  // With offset 5, multiplier 2, a source A of 9 with exponent 0.5, a constant B and no growth,
  // this is 5 + 2 × 3 × 1 × 1 = 11.
  const value =
    numberParam(params.offset) +
    numberParam(params.multiplier, 1) * factor('sourceA') * factor('sourceB') * growth;
  // What is not finite becomes 0 before the bounds apply, so an overflow ends at 0 or at a higher
  // minimum, and not at the maximum.
  return clamp(finiteOr(value, 0), numberParam(params.minimum), numberParam(params.maximum, 99_999));
}

/**
 * Sums of fractions are seldom exact: 0.1 + 0.2 misses 0.3 by about 5.6e-17. Of the comparisons
 * here only "==" allows for it.
 */
export const TOLERANCE = 1e-9;

type Operator = NonNullable<AtomicCondition['operator']>;
/**
 * An operator added to the type must be added here by hand. The compiler asks for it in
 * COMPARISONS, but not in this list, and without it readThreshold would fall back to ">=".
 */
const OPERATORS: readonly Operator[] = ['>', '>=', '<', '<=', '=='];

const COMPARISONS: Readonly<Record<Operator, (value: number, threshold: number) => boolean>> = {
  '>': (value, threshold) => value > threshold,
  '>=': (value, threshold) => value >= threshold,
  '<': (value, threshold) => value < threshold,
  '<=': (value, threshold) => value <= threshold,
  '==': (value, threshold) => Math.abs(value - threshold) < TOLERANCE,
};

function readCondition(written: JsonRecord): AtomicCondition {
  // The spread has to come first: the source below then replaces the default "round", so that a
  // condition without a source stays without one and passes.
  return {
    ...readThreshold(written),
    source: textParam(written.source),
    namespace: keyParam(written.namespace),
    counterId: keyParam(written.counterId),
  };
}

type Source = (view: AtomicView, counter: CounterAddress) => number;

const ownCounter: Source = ({ battle, actor }, counter) =>
  readAtomicCounterValue(battle, actor.side, counter);

/**
 * Being a Map, it finds nothing under names such as "constructor", which a plain object would
 * inherit.
 */
const SOURCES: ReadonlyMap<string, Source> = new Map<string, Source>([
  ['constant', () => 1],
  ['round', ({ battle }) => getDuelActionTurnNumber(battle)],
  ['selection.count', selectionCount],
  ['self.ce', ({ actor }) => Math.max(0, actor.ce)],
  ['self.hpRatio', ({ actor }) => shareOf(actor.hp, actor.maxHp)],
  ['self.ceRatio', ({ actor }) => shareOf(actor.ce, actor.maxCe)],
  ['opponent.hpRatio', ({ opponent }) => (opponent ? shareOf(opponent.hp, opponent.maxHp) : 0)],
  ['opponent.ceRatio', ({ opponent }) => (opponent ? shareOf(opponent.ce, opponent.maxCe) : 0)],
  ['self.cursedEnergyScore', ({ actor }) => scoreOf(actor, 'cursedEnergyScore')],
  ['self.controlScore', ({ actor }) => scoreOf(actor, 'controlScore')],
  ['self.efficiencyScore', ({ actor }) => scoreOf(actor, 'efficiencyScore')],
  ['self.martialScore', ({ actor }) => scoreOf(actor, 'martialScore')],
  ['self.controlLevel', ({ actor }) => controlLevelOf(actor)],
  ['self.counter', ownCounter],
  ['counter', ownCounter],
]);

const LOCAL_COUNTER_PREFIX = 'counter:';

/** What nobody knows is 0. */
function readSource(source: string, view: AtomicView, counter: CounterAddress): number {
  if (!source.startsWith(LOCAL_COUNTER_PREFIX)) return SOURCES.get(source)?.(view, counter) ?? 0;
  // "counter:rage" reads the local counter "rage", whatever namespace the parameters give.
  return ownCounter(view, { namespace: '', counterId: keyParam(source.slice(LOCAL_COUNTER_PREFIX.length)) });
}

function selectionCount({ battle, actor, action }: AtomicView): number {
  // Picked cards come first: two picked count as 2 even if the action says 3. With none picked the
  // action's count holds, and it is at least 1.
  return battle.selectedHandActions[actor.side].length || Math.max(1, action?.selectedCount ?? 1);
}

function scoreOf({ characterCardProfile }: DuelResource, score: RawScore): number {
  return clamp(characterCardProfile.raw[score], 0, 12);
}

/** The ranks counted through, from 0 to 10. Only a fighter without a rank is judged by the score. */
function controlLevelOf({ characterCardProfile: { raw, baseStats } }: DuelResource): number {
  const ranks: readonly string[] = DUEL_RANKS;
  // The place in DUEL_RANKS is the level, so reordering that list changes every authored threshold
  // on it. A rank that is not in the list counts as none, and a score of 7.4 then gives 7.
  const level = ranks.indexOf((baseStats.control ?? '').trim().toUpperCase());
  return level >= 0 ? level : Math.round(clamp(raw.controlScore, 0, 10));
}

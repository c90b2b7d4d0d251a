// The comedian: humor strengthens his cards and a cold room weakens them, until they begin to miss. A burden of
// taboo is tallied beside the two.
import { isComedianAction } from '../actions/family-kinds.ts';
import { scaleRuntimeActionEffectNumber } from '../actions/numbers.ts';
import { changeStock, getStock } from '../stocks/stocks.ts';
import { gateByStock, getStockCost, getStockGain, reserveStock } from '../stocks/terms.ts';
import { type ComedianState, type DuelAction, OPEN, type StockChange } from '../types.ts';
import type { TechniqueFamily } from './family.ts';
import { addHitRate, addRemark, copyForPatch } from './patching.ts';
import { about, given, when } from './situation.ts';

/** What each point of humor adds and each point of cold takes, and what is left at the worst. */
const MOODS = [
  { key: 'damage', perHumor: 0.06, perCold: 0.08, least: 0.68 },
  { key: 'block', perHumor: 0.05, perCold: 0.07, least: 0.72 },
  { key: 'stabilityDamage', perHumor: 0.04, perCold: 0.05, least: 0.78 },
] as const;

/**
 * The cold at which the hit rate starts to drop. The last rule of `merit` tests for the same 3
 * with its own literal.
 */
const FREEZING = 3;

export const comedian = {
  patch(action, { side }, _opponent, battle) {
    if (!isComedianAction(action)) return action;
    const humor = getStock(battle, side, 'humor');
    const cold = getStock(battle, side, 'cold');
    // The scaling writes to the card, so it works on a copy and the action passed in keeps its
    // numbers for the next patch.
    const card = copyForPatch(action);
    // With 2 humor and 3 cold, damage scales by 1 + 0.12 - 0.24 = 0.88. With no humor and 5 cold
    // it would be 0.6, so the floor of 0.68 holds. No upper limit is set here.
    for (const { key, perHumor, perCold, least } of MOODS)
      scaleRuntimeActionEffectNumber(card, key, Math.max(least, 1 + perHumor * humor - perCold * cold));
    if (cold >= FREEZING) {
      // The penalty is flat: cold beyond the threshold does not make it larger.
      addHitRate(card, -0.08);
      addRemark(card, '（冷场过高，成功率下降。）');
    }
    return card;
  },

  // Humor is the one stock that can bar a card; cold and taboo are not asked.
  gate: (action, { side }, battle) =>
    isComedianAction(action) ? gateByStock(battle, side, 'humor', action) : OPEN,

  merit: given(
    ({ action, actor: { side }, battle }) =>
      isComedianAction(action) && {
        humor: getStock(battle, side, 'humor'),
        cold: getStock(battle, side, 'cold'),
      },
    [
      about('comedian_setup_bit', ({ humor }) => (humor < 3 ? 4.6 : 0.8)),
      about('comedian_absurd_recovery', ({ hp, actor }) => (hp < 0.62 || actor.stability < 0.5 ? 3.8 : 0.5)),
      about('feature_comedian_083', ({ hp, cold }) => (hp < 0.58 || cold >= 2 ? 3.2 : 0.9)),
      about('feature_comedian_082', ({ humor }) => (humor >= 2 ? 2.8 : 1.1)),
      about('feature_comedian_084', ({ actor, opponent }) =>
        opponent.domain.active || actor.stability < 0.55 ? 2.6 : 1.2,
      ),
      about('comedian_audience_roar', ({ humor }) => (humor >= 4 ? 5.2 : -3.4)),
      when(
        ({ cold, action }) =>
          cold >= 3 && !['comedian_setup_bit', 'comedian_absurd_recovery'].includes(action.id),
        -2.8,
      ),
    ],
  ),

  /** The cold that a card brings weighs on the cards behind it. */
  reserve(action, { side }, shadow) {
    // When the humor cannot be reserved, the answer is false before any cold reaches the shadow.
    if (!reserveStock(shadow, side, 'humor', action)) return false;
    // Only added cold is planned for. What a card takes away through `comedianColdReduce` is
    // counted when it is played, in `spend`.
    if (coldGainOf(action) > 0) changeStock(shadow, side, 'cold', coldGainOf(action));
    return true;
  },

  spend(action, { side }, battle) {
    if (!isComedianAction(action)) return undefined;
    const warmth = Math.max(0, action.comedianColdReduce ?? 0);
    // Gain and cost go in as one net change, so the record has a single before and after: a gain
    // of 2 and a cost of 1 ask for +1.
    const humor = changeStock(
      battle,
      side,
      'humor',
      getStockGain(action, 'humor') - getStockCost(action, 'humor'),
    );
    // Cold is netted in the same way: a gain of 1 with a reduction of 2 asks for -1.
    const cold = changeStock(battle, side, 'cold', coldGainOf(action) - warmth);
    const taboo = changeStock(battle, side, 'taboo', action.comedianTabooGain ?? 0);
    // Picks one moment out of all three changes. The deltas are those that `changeStock` reports,
    // not the figures on the card.
    const at = (moment: keyof StockChange): ComedianState => ({
      humor: humor[moment],
      cold: cold[moment],
      taboo: taboo[moment],
    });
    return { comedian: { before: at('before'), after: at('after'), delta: at('delta') } };
  },
} satisfies TechniqueFamily;

/**
 * A negative gain counts as 0, so a card can lower the cold only through `comedianColdReduce`.
 * Planning and playing share this reading.
 */
const coldGainOf = (action: DuelAction): number => Math.max(0, action.comedianColdGain ?? 0);

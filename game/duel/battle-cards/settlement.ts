// What a card does when this fighter plays it against that one. The cards bring all coefficients; rank S is the
// neutral point of every stat. This runs for every preview, price and plan of the CPU, many times a card and turn.

import { clamp, roundTo } from '../../base/numbers.ts';
import type { ActionCost, BaseStat, DuelAction, DuelFighter, FighterPanel } from '../types.ts';
import { type DynamicCeCost, efficiencyCostMultiplier, resolveBattleCardCeCost } from './ce-cost.ts';
import { coefficientsOf } from './coefficients.ts';
import { type CoreWeights, coreWeightsOf } from './core-weights.ts';
import { type BattleDomainActionRuntime, resolveBattleCardDomainActionRuntime } from './domain-actions.ts';
import { getBattleCardDefensePenetration, type ResistedHit, resistWithBody } from './mitigation.ts';
import { getBattleStatDelta, panelOf } from './ranks.ts';

/**
 * The outcome as plain figures; computing it changes neither fighter. settleScaledCard fills it in
 * one pass: first the price and the CE left after it, then the strike, then the other effects
 * grown by the actor's ranks. The top level holds the amounts, mitigation tells where damage was
 * lost on the target's side, and multipliers lists the factors for display or checking.
 */
export interface BattleCardSettlement {
  cardId: string;
  /** The card's own cost record with the cursed energy that this fighter pays. */
  cost: ActionCost & { ce: number; dynamic: DynamicCeCost | null };
  damage: number;
  block: number;
  shield: number;
  healing: number;
  ceDamage: number;
  stabilityDamage: number;
  /**
   * The sum of the next two fields; it may be negative, which is relief.
   */
  domainLoad: number;
  baseDomainLoad: number;
  domainActionLoadDelta: number;
  domainActionRuntime: DomainActionLoad | null;
  domainPressure: number;
  mitigation: {
    /**
     * The attacker's own accuracy is already in it; the target's evasion and body are not.
     */
    damageBeforeTargetDefenses: number;
    /**
     * Points of accuracy lost to evasion, not the share of damage lost: from 0.9 down to 0.8 gives
     * 0.1, although a ninth of the damage is gone.
     */
    targetMartialAvoidanceRatio: number;
    targetMartialPrevented: number;
    rawBodyResistanceRatio: number;
    bodyResistanceRatio: number;
    defensePenetrationRatio: number;
    bodyResistancePrevented: number;
    /**
     * Rounded after adding, so it can differ in the last decimal from the sum of the two rounded
     * parts.
     */
    panelPrevented: number;
  };
  multipliers: {
    source: number;
    accuracy: number;
    talentDamage: number;
    accuracyBeforeTargetEvasion: number;
    /**
     * Holds the same value as source.
     */
    core: number;
    coreWeights: CoreWeights;
    highCe: number;
    resistance: number;
    defensePenetration: number;
    /**
     * Reported even when the card's price ignores efficiency, so it is not proof that ce was
     * multiplied by it.
     */
    cost: number;
    efficiencyRecovery: number;
    ceDamage: number;
    stabilityDamage: number;
    domainLoad: number;
    domainPressure: number;
  };
  ceAfterCost: number;
  /** The fighter still has plenty left and hits harder for it. */
  highCeActive: boolean;
}

/** For a record without coefficients: it has a price and no effect here. */
export interface FallbackSettlement {
  cost: BattleCardSettlement['cost'];
  damage: 0;
  block: 0;
  shield: 0;
  healing: 0;
  /**
   * Tells the two results apart. A caller of calculateBattleCardSettlement must check it before
   * reading mitigation, multipliers or ceAfterCost, which this shape lacks.
   */
  _fallback: true;
}

/** The one field that the settlement reads of a domain action. */
export type DomainActionLoad = Partial<Pick<BattleDomainActionRuntime, 'domainLoadDelta'>>;

/**
 * A resolved runtime wins over the document. Null counts as not resolved, so with a domainsDoc
 * beside it the action is still looked up; with neither, the action adds no load.
 */
export interface SettlementOptions {
  /** What the card does to its domain, when the caller has resolved it already ... */
  domainActionRuntime?: DomainActionLoad | null | undefined;
  /** ... or the domains, to resolve it here. */
  domainsDoc?: unknown;
}

export function calculateBattleCardSettlement(
  card: DuelAction,
  actor?: DuelFighter,
  opponent?: DuelFighter,
  options?: SettlementOptions,
): BattleCardSettlement | FallbackSettlement {
  // The scaling record alone decides the path; a card with an effect but no scaling gets zeros and
  // its price.
  if (card.scaling) return settleScaledCard(card, actor, opponent, options);
  const { baseCe, dynamic } = resolveBattleCardCeCost(card, actor);
  // The base price goes in as it is, without the efficiency multiplier, since that is derived from
  // the scaling record.
  const cost = { ...card.cost, ce: baseCe, dynamic };
  return { cost, damage: 0, block: 0, shield: 0, healing: 0, _fallback: true };
}

/** The same for a card that is known to bring its coefficients. */
export function settleScaledCard(
  card: DuelAction,
  actor?: DuelFighter,
  opponent?: DuelFighter,
  options?: SettlementOptions,
): BattleCardSettlement {
  const { effect } = card;
  // An effect is a precondition here, because each amount below starts from one of its fields.
  if (!effect) throw new Error(`card ${card.id} has scaling but no effect`);
  const price = resolveBattleCardCeCost(card, actor);

  const c = coefficientsOf(card.scaling);
  const panel = panelOf(actor);
  const deltas = readDeltas(panel);
  const { control, efficiency, talent } = deltas;

  const costMultiplier = efficiencyCostMultiplier(panel, card.scaling);
  // A base price of 20 with a multiplier of 0.9 costs 18, or stays 20 when the price is not
  // affected by efficiency.
  const ce = roundTo(Math.max(0, price.baseCe * (price.affectedByEfficiency ? costMultiplier : 1)), 3);
  // Stops at 0 and does not refuse a card that costs too much: 10 CE against a price of 18 leaves
  // 0, not -8. Whether the fighter can pay must be asked elsewhere.
  const ceAfterCost = Math.max(0, (actor?.ce ?? 0) - ce);
  const maxCe = actor?.maxCe ?? 0;
  // Judged on what is left after paying. With a threshold of 0.7, a fighter at 90 of 100 CE who
  // pays 25 ends at 0.65 and gets no bonus. The test of maxCe also keeps an absent actor from
  // dividing by 0.
  const highCeActive = maxCe > 0 && ceAfterCost / maxCe >= c.highCeThreshold;
  const highCe = highCeActive ? c.highCeDamageMultiplier : 1;

  // The high CE bonus enters through the raw damage, so it goes through accuracy and resistance
  // like the rest and leaves healing, block and the domain figures alone.
  const strike = settleStrike(card, (effect.damage ?? 0) * highCe, deltas, panelOf(opponent));
  const { hit, martialPrevented, penetration } = strike;

  // Each factor is its plain coefficient at rank S, where the delta is 0. Efficiency is subtracted
  // for the domain load, so a better rank makes it lighter: a delta of 1.15 at 0.1 per rank gives
  // 1 - 0.115 = 0.885. The block factor serves the shield as well.
  const growth = {
    block: 1 + talent * c.talentBlockPerRank,
    healing: 1 + talent * c.talentHealingPerRank,
    ceDamage: Math.max(0, c.ceDamageMultiplier * (1 + control * c.ceDamageControlPerRank)),
    stabilityDamage: Math.max(
      0,
      c.stabilityDamageMultiplier * (1 + control * c.stabilityDamageControlPerRank),
    ),
    domainLoad: Math.max(0, c.domainLoadMultiplier * (1 - efficiency * c.domainLoadEfficiencyPerRank)),
    domainPressure: Math.max(0, c.domainPressureMultiplier * (1 + control * c.domainPressureControlPerRank)),
  };
  // A missing value counts as 0 and a negative product is cut to 0, which is why the domain load,
  // where negative values mean something, does not go through here.
  const grown = (value: number | undefined, factor: number): number =>
    roundTo(Math.max(0, (value ?? 0) * factor), 3);

  // Must come before the domain action is resolved, which takes the grown pressure as an input.
  const domainPressure = grown(effect.domainPressure, growth.domainPressure);
  const domainActionRuntime =
    options?.domainActionRuntime ??
    (options?.domainsDoc
      ? resolveBattleCardDomainActionRuntime(card, options.domainsDoc, { domainPressure })
      : null);
  // Relief stays below 0 and reaches the battle.
  const baseDomainLoad = roundTo((effect.domainLoad ?? 0) * growth.domainLoad, 3);
  // Added to the load as it stands, after the efficiency factor has been applied to the card's own
  // part: a base of 10 at 0.885 with a delta of 3 makes 11.85.
  const domainActionLoadDelta = roundTo(domainActionRuntime?.domainLoadDelta ?? 0, 3);

  return {
    cardId: card.id,
    // Much faster here than a spread, which meets a new kind of record each time.
    cost: Object.assign({}, card.cost, { ce, dynamic: price.dynamic }),
    damage: hit.damage,
    block: grown(effect.block, growth.block),
    shield: grown(effect.shield, growth.block),
    healing: grown(effect.healing, growth.healing),
    ceDamage: grown(effect.ceDamage, growth.ceDamage),
    stabilityDamage: grown(effect.stabilityDamage, growth.stabilityDamage),
    domainLoad: roundTo(baseDomainLoad + domainActionLoadDelta, 3),
    baseDomainLoad,
    domainActionLoadDelta,
    domainActionRuntime,
    domainPressure,
    mitigation: {
      damageBeforeTargetDefenses: roundTo(strike.damageBeforeDefenses, 3),
      targetMartialAvoidanceRatio: roundTo(Math.max(0, strike.accuracyBeforeEvasion - strike.accuracy), 3),
      targetMartialPrevented: roundTo(martialPrevented, 3),
      rawBodyResistanceRatio: roundTo(hit.rawResistance, 3),
      bodyResistanceRatio: roundTo(hit.resistance, 3),
      defensePenetrationRatio: roundTo(penetration, 3),
      bodyResistancePrevented: roundTo(hit.prevented, 3),
      panelPrevented: roundTo(martialPrevented + hit.prevented, 3),
    },
    multipliers: {
      source: roundTo(strike.source, 3),
      accuracy: roundTo(strike.accuracy, 3),
      talentDamage: roundTo(strike.talentDamage, 3),
      accuracyBeforeTargetEvasion: roundTo(strike.accuracyBeforeEvasion, 3),
      core: roundTo(strike.source, 3),
      coreWeights: strike.weights,
      highCe: roundTo(highCe, 3),
      resistance: roundTo(1 - hit.resistance, 3),
      defensePenetration: roundTo(penetration, 3),
      cost: costMultiplier,
      efficiencyRecovery: roundTo(1 + efficiency * c.efficiencyRecoveryPerRank, 3),
      ceDamage: roundTo(growth.ceDamage, 3),
      stabilityDamage: roundTo(growth.stabilityDamage, 3),
      domainLoad: roundTo(growth.domainLoad, 3),
      domainPressure: roundTo(growth.domainPressure, 3),
    },
    ceAfterCost: roundTo(ceAfterCost, 3),
    highCeActive,
  };
}

type PanelDeltas = Record<BaseStat, number>;

/**
 * Reads the six stats once for the whole settlement. A stat that the panel leaves out gives 0, and
 * so drops out of each sum that uses it.
 */
function readDeltas(panel: FighterPanel): PanelDeltas {
  return {
    cursedEnergy: getBattleStatDelta(panel, 'cursedEnergy'),
    control: getBattleStatDelta(panel, 'control'),
    efficiency: getBattleStatDelta(panel, 'efficiency'),
    body: getBattleStatDelta(panel, 'body'),
    martial: getBattleStatDelta(panel, 'martial'),
    talent: getBattleStatDelta(panel, 'talent'),
  };
}

/**
 * Values are unrounded; settleScaledCard rounds them when it builds the result, so that no
 * rounding error is carried through the multiplications.
 */
interface SettledStrike {
  weights: CoreWeights;
  accuracyBeforeEvasion: number;
  accuracy: number;
  source: number;
  talentDamage: number;
  damageBeforeDefenses: number;
  martialPrevented: number;
  penetration: number;
  hit: ResistedHit;
}

/** The blow itself: aimed by its core, dodged with martial skill, taken by the body. */
function settleStrike(
  card: DuelAction,
  damage: number,
  { martial, control, body, cursedEnergy, talent }: PanelDeltas,
  target: FighterPanel,
): SettledStrike {
  const c = coefficientsOf(card.scaling);
  const weights = coreWeightsOf(card, c);

  // The card's core weights decide whose skill aims. With weights of 0.75 martial and 0.25
  // technique, martial SS (1.15) and control S (0) give 0.8625.
  const aim = martial * weights.martial + control * weights.technique;
  // Clamped once before evasion too, so accuracy above the ceiling is no reserve against a dodge:
  // a raw 1.1 under a maximum of 0.95, less an evasion of 0.1, gives 0.85 and not 0.95.
  const accuracyBeforeEvasion = clamp(
    c.controlAccuracyBase + aim * c.controlAccuracyPerRank,
    c.accuracyMin,
    c.accuracyMax,
  );
  // Negative for a target below S when the coefficient is positive, which makes it easier to hit,
  // up to the same ceiling.
  const evasion = getBattleStatDelta(target, 'martial') * c.martialEvasionPerRank;
  const accuracy = clamp(accuracyBeforeEvasion - evasion, c.accuracyMin, c.accuracyMax);

  const martialCore = martial * c.martialDamagePerRank + body * c.bodyDamagePerRank;
  const techniqueCore = control * c.techniqueDamagePerRank + cursedEnergy * c.cursedEnergyDamagePerRank;
  // With all stats at S both cores are 0 and the sum is 1. The limits bound this factor alone;
  // talent multiplies on top of it without a limit.
  const source = clamp(
    1 + weights.martial * martialCore + weights.technique * techniqueCore,
    c.sourceDamageMin,
    c.sourceDamageMax,
  );
  const talentDamage = 1 + talent * c.talentDamagePerRank;

  const full = damage * c.baseDamageMultiplier * source * talentDamage;
  // Accuracy scales the damage and nothing is rolled, so the same input gives the same result. A
  // full blow of 40 at 0.9 makes 36; evasion down to 0.8 leaves 32, and the 4 between them count
  // as prevented by martial skill.
  const damageBeforeDefenses = Math.max(0, full * accuracyBeforeEvasion);
  // The body resists this smaller amount, so damage already dodged is not counted again as
  // resisted.
  const damageAfterEvasion = Math.max(0, full * accuracy);
  const penetration = getBattleCardDefensePenetration(card, c);
  return {
    weights,
    accuracyBeforeEvasion,
    accuracy,
    source,
    talentDamage,
    damageBeforeDefenses,
    martialPrevented: Math.max(0, damageBeforeDefenses - damageAfterEvasion),
    penetration,
    hit: resistWithBody(damageAfterEvasion, getBattleStatDelta(target, 'body'), c, penetration),
  };
}

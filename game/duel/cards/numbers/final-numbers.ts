// A card's final numbers for a fighter, all in one record. Standard cards are settled with these very numbers.

import { roundStored } from '../../../base/numbers.ts';
import {
  type BattleCardSettlement,
  type SettlementOptions,
  settleScaledCard,
} from '../../battle-cards/settlement.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import type { DuelAction, DuelFighter, HandCard } from '../../types.ts';
import { type CardFacts, factsOf } from '../card-facts.ts';
import {
  type DirectBaseEffect,
  isDirectSchemaBattleCard,
  readDirectEffect,
  readStandardEffect,
  type StandardBaseEffect,
} from './base-effect.ts';
import { type DuelCardCeCostPreview, priceCard } from './ce-cost.ts';
import { type DuelCombatStats, getDuelCharacterCombatStats } from './combat-stats.ts';
import {
  buildDuelCardValueModifierBreakdown,
  type DuelCardValueModifierBreakdown,
  outputsOfDirectCard,
  outputsOfStandardCard,
} from './outputs.ts';
import { buildDuelStandardValueModifierBreakdown } from './value-modifier.ts';

/**
 * Works out in one pass what a card costs and does for a given fighter, together with the values
 * that explain it. `calculateDuelCardFinalPreview` sends a battle card with scaling coefficients
 * to the battle settlement and every other card through base effect, fighter stats and value
 * modifier. Both ways fill the same shared fields and then add their own, so callers have to tell
 * the two results apart before they read the rest.
 */
interface FinalNumbers {
  cost: DuelCardCeCostPreview;
  finalDamage: number;
  finalBlock: number;
  finalHealing: number;
  finalDomainPressure: number;
  previewOnly: true;
}

export interface StandardFinalPreview extends FinalNumbers {
  base: StandardBaseEffect;
  stats: DuelCombatStats;
  valueModifierBreakdown: DuelCardValueModifierBreakdown;
  finalEvidencePressure: number;
  finalDefensePressure: number;
  finalJackpotGauge: number;
  source: '1.390A-combat-preview';
}

/** Of a battle card. Having no `stats` is what marks it. */
export interface DirectFinalPreview extends FinalNumbers {
  base: DirectBaseEffect;
  /** What the side's domain gains in all, and what the card's domain action has in it. */
  finalDomainLoad: number;
  /**
   * Already part of `finalDomainLoad` by the note above, so adding the two would count it twice.
   */
  domainActionLoadDelta: number;
  settlement: BattleCardSettlement;
}

export type DuelCardFinalPreview = StandardFinalPreview | DirectFinalPreview;

/** Battle cards are settled against an opponent; other cards have none to reckon with. */
export interface PreviewOptions {
  opponent?: DuelFighter | undefined;
  settlementOptions?: SettlementOptions;
}

export function calculateDuelCardFinalPreview(
  card: HandCard,
  fighter?: DuelFighter,
  options?: PreviewOptions,
): DuelCardFinalPreview {
  // The test asks for `scaling` as well as the battle card form. A card with the form but no
  // coefficients therefore goes the standard way, though `priceCard` still takes its cost from the
  // battle settlement.
  const action = getDuelActionEntry(card);
  return isDirectSchemaBattleCard(action)
    ? previewDirectCard(action, fighter, options ?? {})
    : previewStandardCard(action, factsOf(card), fighter);
}

/**
 * Takes no options, so an opponent passed by the caller has no effect on these numbers.
 */
function previewStandardCard(
  action: DuelAction,
  facts: CardFacts,
  fighter: DuelFighter | undefined,
): StandardFinalPreview {
  const base = readStandardEffect(action, facts);
  // Read once and used three times: for the modifier, for the price and for the last three
  // numbers. The price gets it through a callback, which spares a second reading of the panel.
  const stats = getDuelCharacterCombatStats(fighter);
  const modifier = buildDuelStandardValueModifierBreakdown(base, stats);
  const outputs = outputsOfStandardCard(base, modifier);
  // These scale the numbers that the shared modifier does not cover. The jackpot gauge takes the
  // larger of two multipliers, not their product: a base of 10 with `domainSkill` 1.1 and
  // `ceEfficiency` 1.25 gives 12.5.
  const { techniquePower, ceControl, domainSkill, ceEfficiency } = stats.multipliers;
  return {
    base,
    stats,
    cost: priceCard(action, facts, fighter, () => stats),
    valueModifierBreakdown: buildDuelCardValueModifierBreakdown(base, modifier, outputs),
    finalDamage: outputs.damage,
    finalBlock: outputs.block,
    finalHealing: outputs.healing,
    finalDomainPressure: outputs.domainPressure,
    finalEvidencePressure: roundStored(base.baseEvidencePressure * techniquePower, 1),
    finalDefensePressure: roundStored(base.baseDefensePressure * ceControl, 1),
    finalJackpotGauge: roundStored(base.baseJackpotGauge * Math.max(domainSkill, ceEfficiency), 1),
    previewOnly: true,
    source: '1.390A-combat-preview',
  };
}

function previewDirectCard(
  action: DuelAction,
  fighter: DuelFighter | undefined,
  { opponent, settlementOptions }: PreviewOptions,
): DirectFinalPreview {
  const base = readDirectEffect(action);
  // A runtime attached to the action goes before the one in the options. Its load change also
  // steps in below when the settlement reports 0: with 0 there and 4 here, `domainActionLoadDelta`
  // is 4.
  const prepared = action.directDomainActionRuntime;
  // Of the caller's settlement options only these two fields are passed on. A new option has to be
  // added here before it can count.
  const settlement = settleScaledCard(action, fighter, opponent, {
    domainsDoc: settlementOptions?.domainsDoc,
    domainActionRuntime: prepared ?? settlementOptions?.domainActionRuntime,
  });
  // Cost, outputs and domain load all come from this one settlement, so they describe the same
  // play.
  const outputs = outputsOfDirectCard(base, settlement);
  return {
    base,
    cost: { finalCost: settlement.cost.ce },
    finalDamage: outputs.damage,
    finalBlock: outputs.block,
    finalHealing: outputs.healing,
    finalDomainPressure: outputs.domainPressure,
    finalDomainLoad: settlement.domainLoad,
    domainActionLoadDelta: settlement.domainActionLoadDelta || (prepared?.domainLoadDelta ?? 0),
    settlement,
    previewOnly: true,
  };
}

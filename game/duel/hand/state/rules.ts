// The numbers that shape a hand, read once from the hand rules. A number that is missing or 0 is the built-in one.
import { type JsonRecord, recordOf } from '../../../base/json.ts';
import { clamp, toNumber } from '../../../base/numbers.ts';
import { oncePerRecord } from '../../../base/remember.ts';
import { getDuelHandRules } from '../../rule-documents.ts';

/**
 * The choice counts stay as the document gives them, fractions included, until getChoiceCount
 * rounds. The hand sizes, the draw and the selections are already whole numbers here.
 */
export interface HandRules {
  /** How many cards a deal aims for. */
  choices: { min: number; max: number; usual: number };
  maxHandSize: number;
  drawPerTurn: number;
  /**
   * From 1 to 3, before getDuelSelectionMaxForActions adds the fighter's bonus.
   */
  maxSelections: number;
  /** 0 where the domain hand is switched off. */
  domainHandSize: number;
  domainAccessWeightBonus: number;
  specialDomainWeightBonus: number;
  ap: { base: number; max: number; carryOver: boolean };
}

export function currentHandRules(): HandRules {
  return readHandRules(getDuelHandRules());
}

/**
 * Hand size and highest choice count stand in for each other. A maxHandSize of 10 alone gives 10
 * for the hand, the highest and the usual choice. A maxChoiceCount of 6 alone gives a hand of 6
 * and a usual choice of 8, which getChoiceCount then lowers to 6. The domain hand is on unless
 * enabled is exactly false.
 */
export const readHandRules = oncePerRecord((document: Readonly<JsonRecord>): HandRules => {
  const hand = recordOf(document.hand);
  const domainHand = recordOf(document.domainHand);
  const size = toNumber(hand.maxHandSize);
  const mostChoices = toNumber(hand.maxChoiceCount);
  return {
    choices: {
      min: toNumber(hand.minChoiceCount) || 3,
      max: mostChoices || size || 8,
      usual: toNumber(hand.defaultChoiceCount) || size || 8,
    },
    maxHandSize: Math.max(1, Math.round(size || mostChoices || 8)),
    drawPerTurn: Math.max(1, Math.round(toNumber(hand.drawPerTurn) || 5)),
    maxSelections: clamp(Math.round(toNumber(hand.maxSelectionsPerTurn)), 1, 3),
    domainHandSize:
      domainHand.enabled === false ? 0 : Math.max(0, Math.round(toNumber(domainHand.maxHandSize) || 3)),
    domainAccessWeightBonus: toNumber(domainHand.domainAccessWeightBonus) || 1,
    specialDomainWeightBonus: toNumber(domainHand.specialDomainWeightBonus) || 2,
    ap: readActionPoints(recordOf(document.ap)),
  };
});

/**
 * Only an omitted request takes the usual count. A request of 0 is raised to the minimum.
 */
export function getChoiceCount({ choices }: HandRules, requested = choices.usual): number {
  return Math.round(clamp(toNumber(requested), choices.min, choices.max));
}

/**
 * A maximum of 0 sets no cap of its own: the base then serves as both. A base of 4 under a maximum
 * of 3 becomes 3, and the maximum never ends below the base.
 */
function readActionPoints(ap: Readonly<JsonRecord>): HandRules['ap'] {
  const wished = toNumber(ap.basePerTurn) || 2;
  const most = toNumber(ap.maxPerTurn);
  const base = Math.max(1, Math.min(wished, most || wished));
  return { base, max: Math.max(base, most), carryOver: Boolean(ap.carryOver) };
}

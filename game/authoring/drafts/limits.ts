// A model may write fewer and cheaper cards than a player. The repair and the check go by the same numbers.
import { MAX_SCALE_TOTAL } from '../character/budget.ts';
import { MAX_CARD_EFFECTS, MAX_COEFFICIENT, MAX_PENETRATION_RATIO } from '../character/card.ts';

export const MAX_DRAFT_CARDS = 6;
export const MAX_DRAFT_WARNINGS = 32;

export const DRAFT_CARD_LIMITS = {
  ap: 2,
  ce: 80,
  /** Attack and defense, each. */
  power: 999,
  penetration: MAX_PENETRATION_RATIO,
  /** Each coefficient, and the four together. */
  scale: MAX_COEFFICIENT,
  scaleTotal: MAX_SCALE_TOTAL,
  effects: MAX_CARD_EFFECTS,
  summary: 360,
} as const;

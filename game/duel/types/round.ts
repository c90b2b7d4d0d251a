// What a round decides beside the cards: who acts first, what chance adds, and how a duel ends.
import type { DuelAction, DuelSide } from '../types.ts';

export interface DuelRandomLogEntry {
  round?: number;
  label: string;
  value: number;
}

/** Who acts first in one turn, and what it cost. */
export interface InitiativeState {
  /** The turn, not the battle's `round`. */
  round: number;
  firstSide: DuelSide;
  secondSide: DuelSide;
  /** HP paid. */
  leftInvestment: number;
  rightInvestment: number;
  leftTieScore: number;
  rightTieScore: number;
  reason: string;
  firstCeCostScale: number;
  secondIncomingDamageScale: number;
}

export interface RoundFields {
  /** The first card of the left side while it waits and once it is played, and that of the right side. */
  pendingAction?: DuelAction | null;
  currentAction?: DuelAction | null;
  cpuAction?: DuelAction | null;
  initiativeState: InitiativeState | null;
  /** Newest first. */
  initiativeHistory: InitiativeState[];
}

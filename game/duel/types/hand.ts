// The cards that each side holds, picks and has played.

export interface HandFields {
  /** The cards that the player can see this turn, and the turn for which they were prepared. */
  actionChoices: unknown[];
  actionRound: number;
}

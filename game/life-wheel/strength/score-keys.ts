// The six attributes that a life draws, in the order that decides between equal scores.

export const SCORE_KEYS = [
  'cursedEnergyScore',
  'controlScore',
  'martialScore',
  'bodyScore',
  'efficiencyScore',
  'talentScore',
] as const;
export type ScoreKey = (typeof SCORE_KEYS)[number];

/** On the 0-12 scale of the life wheel: E- 0, A 5, S 6, SSS 8, EX 12. */
export type RawScores = Record<ScoreKey, number>;

/** The answers that the scores are read from. */
export const NODES_OF_SCORES: Readonly<Record<ScoreKey, string>> = {
  cursedEnergyScore: 'cursedEnergy',
  controlScore: 'control',
  martialScore: 'martial',
  bodyScore: 'body',
  efficiencyScore: 'efficiency',
  talentScore: 'talent',
};

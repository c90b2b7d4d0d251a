// A fighter's panel as card arithmetic reads it: six stats, each a rank, with S as the neutral point.

import { DUEL_RANKS, type DuelRank } from '../../character/ranks.ts';
import type { BaseStat, DuelFighter, FighterPanel } from '../types.ts';

export const BATTLE_PANEL_STAT_KEYS = [
  'cursedEnergy',
  'control',
  'efficiency',
  'body',
  'martial',
  'talent',
] as const satisfies readonly BaseStat[];

export const BATTLE_PANEL_RANKS = DUEL_RANKS;

/** Steps from S, growing faster above it than below. */
const BATTLE_RANK_DELTAS: Readonly<Record<DuelRank, number>> = Object.freeze({
  'E-': -5,
  E: -4.2,
  D: -3.4,
  C: -2.6,
  B: -1.8,
  A: -0.9,
  S: 0,
  SS: 1.15,
  SSS: 2.35,
  'EX-': 3.55,
  EX: 4.75,
});

/** A resource's stats stand on its profile. Of nobody nothing is known. */
export function panelOf(fighter: DuelFighter | undefined): FighterPanel {
  if (!fighter) return SILENT_PANEL;
  return 'baseStats' in fighter ? fighter : fighter.characterCardProfile;
}

const SILENT_PANEL: FighterPanel = Object.freeze({ baseStats: {} });

/** The stat as its panel writes it, trimmed and in capitals; S when the panel is silent. */
export function getBattleStatRank({ baseStats }: FighterPanel, stat: BaseStat): string {
  return (baseStats[stat] ?? 'S').trim().toUpperCase();
}

/** Whatever is no rank counts as S. */
export function getBattleStatDelta(panel: FighterPanel, stat: BaseStat): number {
  return deltas.get(panel.baseStats[stat]) ?? deltas.get(getBattleStatRank(panel, stat)) ?? 0;
}

export function isBattleRank(text: string): text is DuelRank {
  return deltas.has(text);
}

const deltas: ReadonlyMap<string | undefined, number> = new Map(Object.entries(BATTLE_RANK_DELTAS));

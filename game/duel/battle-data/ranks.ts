// A fighter's panel as card arithmetic reads it: six stats, each a rank, with S as the neutral point.
import { isRecord, type JsonRecord } from '../../base/json.ts';
import { DUEL_RANKS, type DuelRank } from '../../character/ranks.ts';

export const BATTLE_PANEL_STAT_KEYS = [
  'cursedEnergy',
  'control',
  'efficiency',
  'body',
  'martial',
  'talent',
] as const;
export type PanelStat = (typeof BATTLE_PANEL_STAT_KEYS)[number];

export const BATTLE_PANEL_RANKS = DUEL_RANKS;

/** Steps from S, growing faster above it than below. */
export const BATTLE_RANK_DELTAS: Readonly<Record<DuelRank, number>> = Object.freeze({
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

/** A duel's resource record, a character's profile, or the bare stats. */
export type FighterRecord = Readonly<object>;

/** The record on which a fighter's stats stand. */
export function panelOf(fighter: FighterRecord | null | undefined): JsonRecord {
  if (!isRecord(fighter)) return {};
  if (isRecord(fighter.characterCardProfile)) return fighter.characterCardProfile;
  return isRecord(fighter.profile) ? fighter.profile : fighter;
}

/** The stat as its panel writes it, trimmed and in capitals; S when the panel is silent. */
export function getBattleStatRank(panel: JsonRecord, stat: PanelStat): string {
  return String(writtenRank(panel, stat)).trim().toUpperCase();
}

/** Whatever is no rank counts as S. */
export function getBattleStatDelta(panel: JsonRecord, stat: PanelStat): number {
  const written = writtenRank(panel, stat);
  return deltas.get(written) ?? deltas.get(String(written).trim().toUpperCase()) ?? 0;
}

export function isBattleRank(text: string): text is DuelRank {
  return deltas.has(text);
}

const deltas: ReadonlyMap<unknown, number> = new Map(Object.entries(BATTLE_RANK_DELTAS));

function writtenRank(panel: JsonRecord, stat: PanelStat): unknown {
  const { baseStats, stats } = panel;
  return (
    (isRecord(baseStats) ? baseStats[stat] : undefined) ??
    (isRecord(stats) ? stats[stat] : undefined) ??
    panel[stat] ??
    'S'
  );
}

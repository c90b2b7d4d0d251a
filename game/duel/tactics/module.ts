// Tactics and initiative as the rest of the game finds them.
import {
  getInitiativeTieScore,
  INITIATIVE_INVESTMENTS,
  normalizeInitiativeInvestment,
  pickCpuInitiativeInvestment,
  resolveInitiativeContest,
} from './initiative.ts';
import {
  getInitiativeStateForCurrentRound,
  getTacticIdForSide,
  inferActionCategory,
  NEUTRAL_ACTION_MODIFIERS,
  NEUTRAL_DEFENSE_MODIFIERS,
  resolveActionModifiers,
  resolveDefenseModifiers,
} from './modifiers.ts';
import { DUEL_TACTICS, getTacticDefinition } from './tactics.ts';

/**
 * The shorthand entries take their keys from the imported names, so renaming one of those also
 * renames what callers look up here. The object keeps no state of its own: functions that need a
 * battle are handed it.
 */
export const duelTactics = {
  version: 'V3.6-tactic-copy-r1-20260713',
  tactics: DUEL_TACTICS,
  initiativeInvestments: INITIATIVE_INVESTMENTS,
  neutralActionModifiers: NEUTRAL_ACTION_MODIFIERS,
  neutralDefenseModifiers: NEUTRAL_DEFENSE_MODIFIERS,
  getTacticDefinition,
  getTacticIdForSide,
  inferActionCategory,
  resolveActionModifiers,
  resolveDefenseModifiers,
  normalizeInitiativeInvestment,
  pickCpuInitiativeInvestment,
  getInitiativeTieScore,
  resolveInitiativeContest,
  getInitiativeStateForCurrentRound,
};

/**
 * Merges one more key into the shared interface. It affects types only and stores nothing at run
 * time.
 */
declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskDuelTactics: typeof duelTactics;
  }
}

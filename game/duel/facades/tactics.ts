// Tactics and initiative as the rest of the game finds them.
import { readNumber, toNumber } from '../../base/numbers.ts';
import {
  getInitiativeTieScore,
  INITIATIVE_INVESTMENTS,
  normalizeInitiativeInvestment,
  pickCpuInitiativeInvestment,
  resolveInitiativeContest,
} from '../tactics/initiative.ts';
import {
  getDuelTacticActionModifiers,
  getDuelTacticDefenseModifiers,
  getInitiativeStateForCurrentRound,
  getTacticIdForSide,
  inferActionCategory,
  NEUTRAL_ACTION_MODIFIERS,
  NEUTRAL_DEFENSE_MODIFIERS,
  type TacticBattle,
} from '../tactics/modifiers.ts';
import { DUEL_TACTICS, getDuelTacticDefinition, readTacticId } from '../tactics/tactics.ts';
import type { DuelBattle, DuelResource, DuelSide } from '../types.ts';
import { type Absent, ofCard, readCard } from './door.ts';

export const duelTactics = {
  version: 'V3.6-tactic-copy-r1-20260713',
  tactics: DUEL_TACTICS,
  initiativeInvestments: INITIATIVE_INVESTMENTS,
  neutralActionModifiers: NEUTRAL_ACTION_MODIFIERS,
  neutralDefenseModifiers: NEUTRAL_DEFENSE_MODIFIERS,
  getTacticDefinition: (id: unknown) => getDuelTacticDefinition(readTacticId(id)),
  getTacticIdForSide: (battle: ForeignBattle, side: DuelSide = 'left') =>
    getTacticIdForSide(readBattle(battle), side),
  inferActionCategory: ofCard(inferActionCategory),
  resolveActionModifiers: (
    battle: ForeignBattle,
    side: DuelSide,
    action: unknown,
    _actor?: DuelResource | null,
    opponent?: DuelResource | null,
  ) => getDuelTacticActionModifiers(readCard(action), { side }, opponent ?? undefined, readBattle(battle)),
  resolveDefenseModifiers: (battle: ForeignBattle, side: DuelSide) =>
    getDuelTacticDefenseModifiers({ side }, readBattle(battle)),
  normalizeInitiativeInvestment: (value: unknown, hp: unknown): number =>
    normalizeInitiativeInvestment(readNumber(value), toNumber(hp)),
  pickCpuInitiativeInvestment: (battle: DuelBattle | Absent, side: DuelSide): number =>
    battle?.resourceState ? pickCpuInitiativeInvestment(battle, side) : 0,
  getInitiativeTieScore,
  /** Nothing happens without resources. */
  resolveInitiativeContest: (battle: DuelBattle | Absent, left: unknown, right: unknown, tieRoll?: number) =>
    battle?.resourceState
      ? resolveInitiativeContest(battle, readNumber(left), readNumber(right), tieRoll)
      : null,
  getInitiativeStateForCurrentRound: (battle: ForeignBattle) =>
    getInitiativeStateForCurrentRound(readBattle(battle)),
};

type ForeignBattle =
  | Partial<
      Record<Exclude<keyof TacticBattle, 'initiativeState'>, unknown> & Pick<TacticBattle, 'initiativeState'>
    >
  | Absent;

function readBattle(battle: ForeignBattle): TacticBattle {
  return {
    round: toNumber(battle?.round),
    selectedTactic: readTacticId(battle?.selectedTactic),
    opponentTactic: readTacticId(battle?.opponentTactic),
    initiativeState: battle?.initiativeState ?? null,
  };
}

declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskDuelTactics: typeof duelTactics;
  }
}

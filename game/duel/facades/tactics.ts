// Tactics and initiative as the rest of the game finds them.
import { recordOf } from '../../base/json.ts';
import { readNumber, toNumber } from '../../base/numbers.ts';
import { textsOf } from '../cards/reading.ts';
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
import type { DuelBattle, DuelResource, DuelSide, HandCard } from '../types.ts';
import { type Absent, readCard } from './door.ts';

/**
 * A plain object without the rings of `createDuelFacade`, so nothing here can be bound or lent.
 * Queries get a reduced battle from `readBattle`, while the CPU's pick and the contest get the
 * caller's own battle and need its resources. No wrapper falls back to the running duel.
 */
export const duelTactics = {
  version: 'V3.6-tactic-copy-r1-20260713',
  tactics: DUEL_TACTICS,
  initiativeInvestments: INITIATIVE_INVESTMENTS,
  neutralActionModifiers: NEUTRAL_ACTION_MODIFIERS,
  neutralDefenseModifiers: NEUTRAL_DEFENSE_MODIFIERS,
  getTacticDefinition: (id: unknown) => getDuelTacticDefinition(readTacticId(id)),
  // Only an omitted side means the left; null would be passed on.
  getTacticIdForSide: (battle: ForeignBattle, side: DuelSide = 'left') =>
    getTacticIdForSide(readBattle(battle), side),
  inferActionCategory: (action?: unknown) => inferActionCategory(readMarkedCard(action)),
  // The rule takes the card first and the battle last, so the arguments are reordered. `_actor` is
  // not read: the rule gets a small object with just the side instead.
  resolveActionModifiers: (
    battle: ForeignBattle,
    side: DuelSide,
    action: unknown,
    _actor?: DuelResource | null,
    opponent?: DuelResource | null,
  ) =>
    getDuelTacticActionModifiers(readMarkedCard(action), { side }, opponent ?? undefined, readBattle(battle)),
  resolveDefenseModifiers: (battle: ForeignBattle, side: DuelSide) =>
    getDuelTacticDefenseModifiers({ side }, readBattle(battle)),
  normalizeInitiativeInvestment: (value: unknown, hp: unknown): number =>
    normalizeInitiativeInvestment(readNumber(value), toNumber(hp)),
  // Without resources the CPU invests 0.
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

/** A card says what it answers, and how the page marks it, in two fields that only callers know. */
function readMarkedCard(action: unknown): HandCard {
  // `counterFor` and `uiTags` are read from the raw action and joined to the card. Tags are
  // appended without removing duplicates. A `counterFor` of 7 becomes '7'; an empty one leaves the
  // card's own value, or '' if it has none.
  const card = readCard(action);
  const { counterFor, uiTags } = recordOf(action);
  return {
    ...card,
    tags: [...(card.tags ?? []), ...textsOf(uiTags)],
    karveltCounterFor: counterFor ? String(counterFor) : (card.karveltCounterFor ?? ''),
  };
}

/**
 * Callers may put anything in the fields except `initiativeState`, which is passed on unconverted
 * and so must already have the right type.
 */
type ForeignBattle =
  | Partial<
      Record<Exclude<keyof TacticBattle, 'initiativeState'>, unknown> & Pick<TacticBattle, 'initiativeState'>
    >
  | Absent;

/**
 * Builds a new object with just these four fields, so a rule that needs another one must have it
 * added here. An absent battle is read as one whose fields are all missing. `initiativeState`
 * stays the caller's object, not a copy.
 */
function readBattle(battle: ForeignBattle): TacticBattle {
  return {
    round: toNumber(battle?.round),
    selectedTactic: readTacticId(battle?.selectedTactic),
    opponentTactic: readTacticId(battle?.opponentTactic),
    initiativeState: battle?.initiativeState ?? null,
  };
}

/**
 * Adds to the types only and does not publish the object at run time.
 */
declare module '../../registry/namespaces.ts' {
  interface Namespaces {
    VeskDuelTactics: typeof duelTactics;
  }
}

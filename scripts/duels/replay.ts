// A duel as a plain record that can be played again, here or in a browser.
import { listCardsOnOffer } from '../../game/duel/battle/availability.ts';
import {
  confirmMaximumPomberlySelection,
  toggleMaximumPomberlyUnitSelection,
} from '../../game/duel/battle/curse-release.ts';
import {
  bidForInitiative,
  type CardChoice,
  chooseDuelTactic,
  clearDuelSelection,
  discardDuelCard,
  selectDuelCard,
  undoDuelSelection,
} from '../../game/duel/battle/moves.ts';
import { createDuelBattle } from '../../game/duel/battle/start.ts';
import { pickAmongDealtCards } from '../../game/duel/cpu/pick.ts';
import { getDuelSelectedHandActions } from '../../game/duel/field/hands.ts';
import {
  beginDuelRound,
  openDuelRound,
  playDuelRound,
  runDuelRound,
} from '../../game/duel/round/solo-round.ts';
import type { DuelTacticId } from '../../game/duel/tactics/tactics.ts';
import type { CpuDifficulty, DuelBattle, DuelCharacterCard, DuelSide } from '../../game/duel/types.ts';
import { getFighter } from './fighters.ts';

export interface ReplayStart {
  /** The fighters' ids. */
  left: string;
  right: string;
  difficulty: CpuDifficulty;
  seed: string;
  startedAt: number;
  /** Those of the fighters whom a player wrote. */
  own?: DuelCharacterCard[];
}

export interface Replay extends ReplayStart {
  moves: Move[];
}

/**
 * What the left side does. All but "plan", by which a CPU discards and picks for it, are buttons of the page. Somebody
 * may hold the right side's cards too: he discards and selects, and where he has, the CPU is not asked.
 */
export type Move =
  | { kind: 'tactic'; tactic: DuelTacticId }
  | { kind: 'bid'; hp: number }
  | { kind: 'discard'; actionId: string; side?: DuelSide }
  | ({ kind: 'select'; side?: DuelSide } & CardChoice)
  | { kind: 'toggleCurse'; unitId: string }
  | { kind: 'confirmCurses' | 'undo' | 'clear' | 'press' }
  | { kind: 'plan'; difficulty: CpuDifficulty };

/** `between` is called after every move. */
export function playReplay(replay: Replay, between?: (battle: DuelBattle) => void): DuelBattle {
  const battle = startBattle(replay);
  for (const move of replay.moves) {
    makeMove(battle, move);
    between?.(battle);
  }
  return battle;
}

export function startBattle({ left, right, difficulty, seed, startedAt, own }: ReplayStart): DuelBattle {
  return createDuelBattle({
    left: getFighter(left, own),
    right: getFighter(right, own),
    cpuDifficulty: difficulty,
    cpuComputeMode: 'local',
    seed,
    now: () => startedAt,
  });
}

/** Answers the outcome of the move, or of the round that it set off. */
export function makeMove(battle: DuelBattle, move: Move): string {
  switch (move.kind) {
    case 'tactic':
      return chooseDuelTactic(battle, move.tactic).outcome;
    case 'bid':
      return bidForInitiative(battle, move.hp).outcome;
    case 'discard':
      // The right side is dealt its hand when somebody looks at it.
      if (move.side) listCardsOnOffer(battle, move.side);
      return discardDuelCard(battle, move.actionId, move.side).outcome;
    case 'select':
      return selectDuelCard(battle, move, move.side).outcome;
    case 'toggleCurse':
      return toggleMaximumPomberlyUnitSelection(battle, move.unitId).outcome;
    case 'confirmCurses':
      return confirmMaximumPomberlySelection(battle).outcome;
    case 'undo':
      return undoDuelSelection(battle).outcome;
    case 'clear':
      return clearDuelSelection(battle).outcome;
    case 'press':
      return press(battle);
    case 'plan': {
      const { p1, p2 } = battle.resourceState;
      const dealt = [...battle.domainHandCandidates, ...battle.actionChoices];
      pickAmongDealtCards(dealt, p1, p2, battle, { difficulty: move.difficulty });
      return 'done';
    }
  }
}

function press(battle: DuelBattle): string {
  const held = getDuelSelectedHandActions(battle, 'right');
  if (held.length === 0) return runDuelRound(battle);
  if (!openDuelRound(battle)) return 'decided';
  const round = beginDuelRound(battle);
  return round.outcome === 'begun' ? playDuelRound(battle, round, held) : round.outcome;
}

/** All that two playings of one replay must agree on. */
export function logsOf({ log, resourceLog, randomLog, operations, finalSnapshot }: DuelBattle): string {
  return JSON.stringify({ log, resourceLog, randomLog, operations, finalSnapshot });
}

// A duel as a plain record that can be played again, here or in a browser.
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
import { runDuelRound } from '../../game/duel/round/solo-round.ts';
import type { DuelTacticId } from '../../game/duel/tactics/tactics.ts';
import type { CpuDifficulty, DuelBattle, DuelCharacterCard } from '../../game/duel/types.ts';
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

/** What the left side does. All but "plan", by which a CPU discards and picks for it, are buttons of the page. */
export type Move =
  | { kind: 'tactic'; tactic: DuelTacticId }
  | { kind: 'bid'; hp: number }
  | { kind: 'discard'; actionId: string }
  | ({ kind: 'select' } & CardChoice)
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
      return discardDuelCard(battle, move.actionId).outcome;
    case 'select':
      return selectDuelCard(battle, move).outcome;
    case 'toggleCurse':
      return toggleMaximumPomberlyUnitSelection(battle, move.unitId).outcome;
    case 'confirmCurses':
      return confirmMaximumPomberlySelection(battle).outcome;
    case 'undo':
      return undoDuelSelection(battle).outcome;
    case 'clear':
      return clearDuelSelection(battle).outcome;
    case 'press':
      return runDuelRound(battle);
    case 'plan': {
      const { p1, p2 } = battle.resourceState;
      const dealt = [...battle.domainHandCandidates, ...battle.actionChoices];
      pickAmongDealtCards(dealt, p1, p2, battle, { difficulty: move.difficulty });
      return 'done';
    }
  }
}

/** All that two playings of one replay must agree on. */
export function logsOf({ log, resourceLog, randomLog, operations, finalSnapshot }: DuelBattle): string {
  return JSON.stringify({ log, resourceLog, randomLog, operations, finalSnapshot });
}

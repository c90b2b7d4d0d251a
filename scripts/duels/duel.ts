// One duel from its start to its verdict, watched and checked.
import { addDuelScenario } from '../../game/duel/scenario.ts';
import type { DuelBattle } from '../../game/duel/types.ts';
import { checkEnd, checkHands, checkTurn } from './checks.ts';
import type { Match } from './match.ts';
import { createPlayer } from './players.ts';
import { type Move, makeMove, type Replay, startBattle } from './replay.ts';
import { watchTruth } from './truth.ts';
import { type Notes, watchDuel } from './watcher.ts';

export interface Duel extends Notes {
  match: Match;
  replay: Replay;
  battle: DuelBattle;
}

/** Throws, naming the seed, where the engine does or where a check fails. */
export function playDuel(match: Match): Duel {
  const { notes, scenario, afterPress } = watchDuel();
  const truth = watchTruth();
  const stops = [scenario, truth.scenario].map(addDuelScenario);
  try {
    const played = playOut(match, (battle, move, outcome) => {
      if (move.kind !== 'press') return;
      afterPress(battle, outcome);
      checkTurn(battle, notes.turns.at(-1));
      checkHands(notes.turns);
      truth.afterPress(battle);
    });
    checkEnd(played.battle, notes.endings);
    return { ...notes, ...played, match };
  } catch (cause) {
    const where = `${match.left} against ${match.right}, turn ${notes.turns.at(-1)?.turn ?? 0}`;
    throw new Error(`The duel of seed ${match.number} (${where}) failed: ${cause}`, { cause });
  } finally {
    for (const stop of stops) stop();
  }
}

/** Far more than the engine's own limit of rounds allows. */
const MOST_PRESSES = 400;
/** After so many refusals in a turn a player who knows no better hand plays one card fewer each time. */
const PATIENCE = 8;

/** The bare duel. A player whose hand was refused takes his picks back and chooses again. */
export function playOut(
  match: Match,
  afterMove?: (battle: DuelBattle, move: Move, outcome: string) => void,
): Pick<Duel, 'battle' | 'replay'> {
  const { left, right, difficulty, seed, startedAt, own, tactic } = match;
  const replay: Replay = { left, right, difficulty, seed, startedAt, ...(own && { own }), moves: [] };
  const battle = startBattle(replay);
  const player = createPlayer(match);
  const make = (move: Move): string => {
    replay.moves.push(move);
    const outcome = makeMove(battle, move);
    afterMove?.(battle, move, outcome);
    return outcome;
  };

  make({ kind: 'tactic', tactic });
  let refusals = 0;
  for (let presses = 0; !battle.resolved; presses += 1) {
    if (presses === MOST_PRESSES) throw new Error('It does not end.');
    for (const move of player(battle)) make(move);
    for (let excess = refusals; excess > PATIENCE; excess -= 1) make({ kind: 'undo' });
    const isRefused = make({ kind: 'press' }) === 'refused';
    if (isRefused) make({ kind: 'clear' });
    refusals = isRefused ? refusals + 1 : 0;
  }
  return { battle, replay };
}

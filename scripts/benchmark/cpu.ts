// The CPU's turn: being dealt, planning on each level, and the whole pick.
import { dealToCpu, listCpuCandidates, pickDuelCpuHandActions } from '../../game/duel/cpu/pick.ts';
import { planDuelCpuHandSequence } from '../../game/duel/cpu/planner.ts';
import { surveySituation } from '../../game/duel/cpu/situation.ts';
import { CPU_DIFFICULTIES } from '../../game/state/settings.ts';
import { inTurn, timeLine } from './measure.ts';
import { seatRoster } from './seats.ts';

/**
 * Times the CPU's turn on the right side in three ways: planning alone on each difficulty, the
 * whole pick on hard, and dealing alone. Each seat is first played up to a full hand and its
 * candidate cards are listed, so planning starts from ready cards. The lines run in order on the
 * same battles, so the rounds raised by the whole pick carry over into the dealing line.
 */
export function measureCpu(): string[] {
  const seats = seatRoster('right').map(({ actor, opponent, battle }) => {
    const seat = [actor, opponent, battle] as const;
    // The hand is full from the second turn on.
    for (; battle.round < 2; battle.round += 1) pickDuelCpuHandActions(...seat);
    // The loop stops on a round not yet played; this steps back to the one before, so that raising
    // the round in the timed lines leads to the next one.
    battle.round -= 1;
    // Nothing chosen in the warm-up rounds may remain selected when the candidates are listed.
    battle.selectedHandActions.right = [];
    return { seat, battle, cards: listCpuCandidates(dealToCpu(...seat), ...seat) };
  });
  const line = (what: string, act: (table: (typeof seats)[number]) => unknown) =>
    timeLine(what, (turn) => act(inTurn(seats, turn)));

  return [
    ...CPU_DIFFICULTIES.map((difficulty) =>
      line(`to plan a turn, ${difficulty}`, ({ seat, cards }) =>
        planDuelCpuHandSequence(surveySituation(...seat, cards), { difficulty }),
      ),
    ),
    line('to deal, discard, plan and pick a turn, hard', ({ seat, battle }) => {
      // Each pass must be a new round; otherwise the same turn would be picked over and over.
      battle.round += 1;
      pickDuelCpuHandActions(...seat, { difficulty: 'hard' });
    }),
    line('to deal a turn', ({ seat, battle }) => {
      battle.round += 1;
      dealToCpu(...seat);
    }),
  ];
}

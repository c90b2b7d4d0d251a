// The CPU's turn: being dealt, planning on each level, and the whole pick.
import { createDuelBattle } from '../../game/duel/battle/start.ts';
import { dealToCpu, listCpuCandidates, pickDuelCpuHandActions } from '../../game/duel/cpu/pick.ts';
import { planDuelCpuHandSequence } from '../../game/duel/cpu/planner.ts';
import { surveySituation } from '../../game/duel/cpu/situation.ts';
import { evaluateDuelCharacterCard } from '../../game/duel/fighters/evaluation/evaluate.ts';
import { getDuelCharacterCards } from '../../game/duel/fighters/pool/pool.ts';
import { getDuelSideResources } from '../../game/duel/sides.ts';
import { CPU_DIFFICULTIES } from '../../game/state/settings.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { inTurn, perSecond } from './measure.ts';

export function measureCpu(): string[] {
  loadShippedDuel();
  const fighters = getDuelCharacterCards([]).map((card) => evaluateDuelCharacterCard(card));
  const seats = fighters.map((right, place) => {
    const battle = createDuelBattle({
      left: inTurn(fighters, place + 1),
      right,
      seed: 'benchmark',
      now: () => 0,
      cpuDifficulty: 'hard',
      cpuComputeMode: 'local',
    });
    const { actor, opponent } = getDuelSideResources(battle, 'right');
    const seat = [actor, opponent, battle] as const;
    // The hand is full from the second turn on.
    for (; battle.round < 2; battle.round += 1) pickDuelCpuHandActions(...seat);
    battle.round -= 1;
    battle.selectedHandActions.right = [];
    return { seat, battle, cards: listCpuCandidates(dealToCpu(...seat), ...seat) };
  });
  const line = (what: string, act: (table: (typeof seats)[number]) => unknown) =>
    `${(1000 / perSecond((turn) => act(inTurn(seats, turn)))).toFixed(2).padStart(9)} ms ${what}`;

  return [
    ...CPU_DIFFICULTIES.map((difficulty) =>
      line(`to plan a turn, ${difficulty}`, ({ seat, cards }) =>
        planDuelCpuHandSequence(surveySituation(...seat, cards), { difficulty }),
      ),
    ),
    line('to deal, discard, plan and pick a turn, hard', ({ seat, battle }) => {
      battle.round += 1;
      pickDuelCpuHandActions(...seat);
    }),
    line('to deal a turn', ({ seat, battle }) => {
      battle.round += 1;
      dealToCpu(...seat);
    }),
  ];
}

/*
 * Plays three turns of a local CPU duel, the CPU picking its hand actions before each round is
 * run, and checks when it closes its domain's sub-phase: still open after the second turn, closed
 * after the third.
 */
import { beforeEach, expect, it } from 'vitest';
import { createDuelBattle } from '../../../../game/duel/battle/start.ts';
import { pickDuelCpuHandActions } from '../../../../game/duel/cpu/pick.ts';
import { runDuelRound } from '../../../../game/duel/round/solo-round.ts';
import { fighter, loadShippedDuel } from '../shipped.ts';

beforeEach(loadShippedDuel);

it.each([
  ['asks for the verdict', 'bralvent_oskerrin_frostrend', { type: 'trial', verdictResolved: true }],
  ['claims the jackpot', 'dromvell_ystrane_jackpot', { type: 'jackpot', jackpotResolved: true }],
])('the CPU %s in the turn after it has become ripe', (_, owner, closed) => {
  const battle = createDuelBattle({
    left: fighter('grebbin_ostrevin_frostrend'),
    right: fighter(owner),
    cpuDifficulty: 'normal',
    cpuComputeMode: 'local',
    seed: 'ripe',
    // With the fixed seed, a clock that stands still keeps the outcome from depending on when the
    // test runs.
    now: () => 0,
  });
  const { p1, p2 } = battle.resourceState;
  const playTurn = () => {
    pickDuelCpuHandActions(p1, p2, battle);
    runDuelRound(battle);
  };

  playTurn();
  // Kept by reference: both checks below read this one object, so the later rounds must change it
  // in place for the last check to pass.
  const subPhase = battle.domainSubPhase;
  playTurn();
  expect(subPhase).not.toMatchObject(closed);
  playTurn();
  expect(subPhase).toMatchObject(closed);
});

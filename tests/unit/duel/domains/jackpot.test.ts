/*
 * Plays the jackpot sub-phase from opening to claim, loss or replacement. The owner's moves change
 * a gauge, a cycle round and a ready flag; a claim pays when the flag is set and costs load and
 * stability when it is not. Hands matter as well: cards put aside while the sub-phase runs have to
 * be released when it ends.
 */
import { beforeEach, expect, test } from 'vitest';
import { putOwnCardsAside } from '../../../../game/duel/field/hands.ts';
import { triggerDuelDomainMeltdown } from '../../../../game/duel/round/domain-load.ts';
import { getRunningJackpot } from '../../../../game/duel/sub-phase.ts';
import { readJackpotGauge } from '../../../../game/duel/sub-phases/jackpot.ts';
import { syncDuelTrialSubPhaseLifecycle } from '../../../../game/duel/sub-phases/lifecycle.ts';
import { loadShippedDuel, shippedBattle } from '../shipped.ts';
import { GAMBLER, HUMAN, handOf, JUDGE, marksOf, movesOf, openDomain, play, titlesOf } from './opening.ts';

beforeEach(loadShippedDuel);

/** The owner's cards are put aside, as the next deal does it. */
function atTheMachine() {
  const battle = shippedBattle(GAMBLER, HUMAN);
  openDomain(battle);
  putOwnCardsAside(battle, 'left');
  return { battle, owner: battle.resourceState.p1 };
}

test('two spins make the jackpot ready, and the claim pays', () => {
  const { battle, owner } = atTheMachine();
  // Hit points far below the maximum and energy just below it let one claim show both the gain, 50
  // to 58, and the cap, 95 to 100.
  Object.assign(owner, { hp: 50, maxHp: 100, ce: 95, maxCe: 100 });
  expect([movesOf(battle, 'left').length, movesOf(battle, 'right').length]).toEqual([5, 0]);
  expect(play(battle, 'left', 'stabilize_cycle')).toEqual({
    jackpot: { jackpotGauge: 16, jackpotRound: 1, jackpotReady: false },
  });
  expect(play(battle, 'left', 'advance_jackpot')).toMatchObject({ jackpot: { jackpotReady: true } });
  // The claim succeeds at a gauge of 56, so being ready does not depend on reaching 100.
  expect(play(battle, 'left', 'claim_jackpot')).toEqual({
    jackpot: { jackpotGauge: 56, jackpotReady: true, jackpotResolved: true, status: 'jackpotStateCandidate' },
  });
  expect(owner).toMatchObject({ hp: 58, ce: 100, domain: { active: true } });
  expect(marksOf(owner)).toEqual(['jackpotCycleCandidate', 'jackpotStateCandidate']);
  // With the jackpot resolved, nothing is kept aside any more and no moves are offered, although
  // the domain still stands.
  expect([battle.handState.left.preTrialCards, movesOf(battle, 'left')]).toEqual([undefined, []]);
});

test('the gauge stops at 120', () => {
  const { battle } = atTheMachine();
  // The cycle starts at round 1 and each of these spins adds one, hence round 4 in the log. The
  // gauge may pass the 100 that it is measured against, but not 120.
  for (let spin = 0; spin < 3; spin += 1) play(battle, 'left', 'risk_spin');
  expect(battle.resourceLog[0]?.detail).toContain('中奖期待度 +24，当前 120 / 100，循环回合 4。');
});

test('a forced claim costs, and enough of them ripen the jackpot', () => {
  const { battle, owner } = atTheMachine();
  play(battle, 'left', 'risk_spin');
  // Copied out as numbers beforehand, because the claim changes the owner in place.
  const {
    stability,
    domain: { load },
  } = owner;
  // Not ready yet, so the claim resolves nothing: it adds 8 to the load and takes 0.02 of
  // stability.
  expect(play(battle, 'left', 'claim_jackpot')).toEqual({
    jackpot: { jackpotGauge: 8, jackpotReady: false, jackpotResolved: false },
  });
  expect(owner.domain.load - load).toBeCloseTo(8);
  expect(stability - owner.stability).toBeCloseTo(0.02);

  // Six more failed claims bring the gauge from 8 to 100, which makes the jackpot ready; only the
  // claim after that wins.
  for (let claim = 0; claim < 6; claim += 1) play(battle, 'left', 'claim_jackpot');
  expect([readJackpotGauge(battle, 'left'), getRunningJackpot(battle)?.jackpotReady]).toEqual([100, true]);
  play(battle, 'left', 'claim_jackpot');
  expect(titlesOf(battle).slice(0, 2)).toEqual(['赞德洛中奖', '赞德洛未中']);
});

test('an unclaimed jackpot is lost with its domain, and the next begins at 0', () => {
  const { battle, owner } = atTheMachine();
  play(battle, 'left', 'risk_spin');
  triggerDuelDomainMeltdown(owner, battle);
  // The meltdown only brings the domain down; this sync is the call that reports that no sub-phase
  // is left.
  expect(syncDuelTrialSubPhaseLifecycle(battle)).toBeNull();
  expect(battle.handState.left.preTrialCards).toBeUndefined();

  // Both resets are needed to open again: a side opens the same domain once a round, and one that
  // is still overloaded would have no effect.
  battle.round = 3;
  owner.domain.load = 0;
  openDomain(battle);
  expect([getRunningJackpot(battle)?.jackpotRound, readJackpotGauge(battle, 'left')]).toEqual([1, 0]);
});

test('a jackpot that opens on the ruins of a trial does not swallow the hands that it took', () => {
  const battle = shippedBattle(JUDGE, GAMBLER);
  battle.handState.left.cards = [{ id: 'fist' }];
  // The trial takes the hand of the left side. No sync runs between the meltdown and the next
  // opening, so the jackpot's opening itself must give the card back and clear the trial's
  // context.
  openDomain(battle);
  triggerDuelDomainMeltdown(battle.resourceState.p1, battle);
  openDomain(battle, undefined, 'right');
  expect([handOf(battle, 'left'), battle.domainTrialContext]).toEqual([['fist'], null]);
});

// Trials and jackpots as two players meet them: every card is pressed in a dealt hand and settled by a real round.

import { describe, expect, it, onTestFinished } from 'vitest';
import { listCardsOnOffer } from '../../../../game/duel/battle/availability.ts';
import { discardDuelCard, selectDuelCard } from '../../../../game/duel/battle/moves.ts';
import { getDuelDomainProfiles } from '../../../../game/duel/domains/documents.ts';
import { getDuelSelectedHandActions } from '../../../../game/duel/field/hands.ts';
import { readDuelCharacterCard } from '../../../../game/duel/fighters/character-card.ts';
import { evaluateDuelCharacterCard } from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import { settleDuelRound } from '../../../../game/duel/round/round.ts';
import { readJackpotGauge } from '../../../../game/duel/sub-phases/jackpot.ts';
import { DUEL_SIDES, type DuelCharacterProfile, type DuelSide } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { idsOf } from '../battle.ts';
import { startDuel } from '../round/duel.ts';
import { HIT, MISS } from '../settlement/bout.ts';
import { fighter, fighterNamed, loadShippedDuel } from '../shipped.ts';
import { DEFENCE, GAMBLER, HUMAN, handOf, JUDGE, marksOf, PROSECUTION } from './opening.ts';

// Runs once, while the tests are collected, so the battles below share the loaded documents. A
// test that overwrites one of them has to load them again when it finishes.
loadShippedDuel();

const SPIRITS_DEFENCE = ['instinctive_struggle', 'curse_fluctuation', 'flee_exorcism'];
const SPINS = ['advance_jackpot', 'raise_probability', 'risk_spin', 'stabilize_cycle', 'claim_jackpot'];

/** The left side has opened its domain. Nobody falls, runs dry or melts down unless a test sees to it. */
function inDomain(left: DuelCharacterProfile, right = fighter(HUMAN)) {
  const battle = startDuel({ left, right });
  const { p1: owner, p2: other } = battle.resourceState;
  for (const side of [owner, other]) Object.assign(side, { hp: 9000, maxHp: 9000 });
  // A domain melts down when its load reaches this threshold. Tests that want a meltdown set load
  // equal to threshold and let the next round do the rest.
  owner.domain.threshold = 999;
  // Every blow misses, and the round's event is never the one that opens a domain.
  battle.rng = MISS;

  // Fills one side's selection for the coming round and returns it as the actions that
  // settleDuelRound takes. Owed discards are paid first, then the cards are selected in the order
  // given; a refused card fails the test at once.
  function press(side: DuelSide, ids: readonly string[]) {
    // The list itself is dropped. The call stands first so that whatever it does to the hand is
    // done before the hand is read below.
    listCardsOnOffer(battle, side);
    const hand = battle.handState[side];
    // Discards start at the end of the hand and walk a reversed copy, so removing a card cannot
    // upset the loop. The count is read again on each pass, which ends the discarding once none is
    // owed, and the cards about to be played are spared.
    for (const id of handOf(battle, side).toReversed())
      if (hand.pendingDiscardCount && !ids.includes(id)) discardDuelCard(battle, id, side);
    for (const actionId of ids)
      expect(selectDuelCard(battle, { actionId }, side), actionId).toEqual({ outcome: 'done', message: '' });
    return getDuelSelectedHandActions(battle, side);
  }

  function round(ofOwner: readonly string[] = [], ofOther: readonly string[] = []): void {
    // Refilled before any card is picked, since the costs of earlier rounds would otherwise add up
    // until a card is refused.
    for (const side of [owner, other]) side.ce = side.maxCe;
    settleDuelRound(battle, { cards: { left: press('left', ofOwner), right: press('right', ofOther) } });
    // The owner's cards must really be among the actions of the round. The other side's cards are
    // checked only when they are selected.
    expect(idsOf(battle.currentActions)).toEqual(expect.arrayContaining([...ofOwner]));
  }

  // What both sides must look like once a trial or jackpot is over: at least three cards in hand,
  // none of the special moves on offer and no hand still put aside.
  function expectOrdinaryHands(): void {
    for (const side of DUEL_SIDES) {
      const offered = idsOf(listCardsOnOffer(battle, side));
      expect(handOf(battle, side).length).toBeGreaterThanOrEqual(3);
      expect(offered.filter((id) => [...PROSECUTION, ...DEFENCE, ...SPINS].includes(id))).toEqual([]);
      expect(battle.handState[side].preTrialCards).toBeUndefined();
    }
    expect(battle.domainHandState.left.cards).not.toEqual([]);
  }

  // Runs before the helper returns, so each test starts with the domain open and one round already
  // settled.
  round(['domain_expand']);
  const offered = (side: DuelSide) => idsOf(listCardsOnOffer(battle, side));
  return { battle, owner, other, round, offered, expectOrdinaryHands };
}

describe('a trial', () => {
  const [EVIDENCE, CHARGE, ADVANCE] = ['present_evidence', 'press_charge', 'advance_trial'];
  const STRONGEST = [EVIDENCE, CHARGE, ADVANCE, EVIDENCE];

  // The marks are a minimum, not the full list, so an empty one asserts nothing. The row without
  // moves asks for its verdict straight away, so that trial must be ready from its opening.
  it.each([
    ['芬斯卓', [ADVANCE], 'insufficient', []],
    ['芬斯卓', [EVIDENCE, EVIDENCE], 'light', ['techniqueImbalance']],
    ['芬斯卓', [EVIDENCE, EVIDENCE, ADVANCE], 'confiscation', ['techniqueConfiscated']],
    ['芬斯卓', STRONGEST, 'execution', ['defenseShakenByVerdict']],
    ['阿布雷', [ADVANCE], 'insufficient', []],
    ['阿布雷', [EVIDENCE, ADVANCE], 'light', ['incarnatedStabilityDown']],
    ['阿布雷', [EVIDENCE, EVIDENCE, ADVANCE], 'confiscation', ['incarnatedSuppressed']],
    ['阿布雷', STRONGEST, 'execution', ['incarnatedSuppressed']],
    ['克罗萨布', [], 'insufficient', []],
    ['克罗萨布', [EVIDENCE], 'light', []],
    ['克罗萨布', [EVIDENCE, EVIDENCE], 'confiscation', ['curseTechniqueBound']],
    ['克罗萨布', STRONGEST, 'execution', ['exorcismOrderCandidate']],
  ])('of %s after %j ends in %s, and both hands return', (name, moves, verdictKey, marks) => {
    const { battle, other, round, offered, expectOrdinaryHands } = inDomain(
      fighter(JUDGE),
      fighterNamed(name),
    );
    const answers = name === '克罗萨布' ? SPIRITS_DEFENCE : DEFENCE;
    expect([offered('left'), offered('right')]).toEqual([PROSECUTION, answers]);
    // Has to be read now, because preTrialCards is gone once the trial has ended.
    const putAside = idsOf(battle.handState.left.preTrialCards ?? []);

    for (const move of moves) round([move]);
    round(['request_verdict']);
    expect(battle.domainSubPhase).toMatchObject({ verdictKey, trialEndReason: 'verdictResolved' });
    expect(marksOf(other)).toEqual(expect.arrayContaining(marks));
    expectOrdinaryHands();
    // Guards the check after it, as arrayContaining passes for an empty list.
    expect(putAside).not.toEqual([]);
    expect(offered('left')).toEqual(expect.arrayContaining(putAside));
    expect(offered('left').includes('execution_sword')).toBe(
      verdictKey === 'execution' && name !== '克罗萨布',
    );
  });

  it('hears the accused, and refuses a verdict before its time', () => {
    const { battle, round } = inDomain(fighter(JUDGE));
    expect(selectDuelCard(battle, { actionId: 'request_verdict' }).message).toBe('判决尚未成熟');
    round([EVIDENCE]);
    round([], ['defend']);
    // Both pressures are running totals: 0.8 is what the defence left of the evidence brought a
    // round earlier.
    expect(battle.domainSubPhase).toMatchObject({ evidencePressure: 0.8, defensePressure: 1.2 });
  });

  it('leaves a sword that outlasts the deals and a miss, and kills when it hits', () => {
    const { battle, round, offered } = inDomain(fighter(JUDGE));
    for (const move of [...STRONGEST, 'request_verdict']) round([move]);
    round();
    round(['execution_sword']);
    expect(battle.resolved).toBe(false);
    expect(offered('left')).toContain('execution_sword');
    battle.rng = HIT;
    round(['execution_sword']);
    expect(battle).toMatchObject({ resolved: true, winnerSide: 'left' });
  });

  it('that melts down gives the hands back, and the next one takes the hands of its own time', () => {
    const { battle, owner, round, offered, expectOrdinaryHands } = inDomain(fighter(JUDGE));
    owner.domain.load = owner.domain.threshold;
    round([EVIDENCE], ['delay_trial']);
    expect(battle.domainTrialContext).toMatchObject({ trialEndReason: 'domainMeltdown' });
    expectOrdinaryHands();

    owner.domain.load = 0;
    owner.statusEffects = [];
    round();
    round(['domain_expand']);
    expect(battle.domainSubPhase).toMatchObject({ verdictResolved: false, evidencePressure: 0 });
    // The hand put aside must bear the current round, which shows that it was taken for this trial
    // and is not the one from before the meltdown.
    expect(battle.handState.right.preTrialCardsRound).toBe(battle.round);
    expect(offered('right')).toEqual(DEFENCE);
    round([ADVANCE]);
    round(['request_verdict']);
    expectOrdinaryHands();
  });
});

describe('a damaged move', () => {
  it('moves no number of the trial out of its bounds', () => {
    const [court] = getDuelDomainProfiles().profiles;
    // The effects hold an object, a sign that cannot be parsed and a numeral in text. The role
    // goes further: its toString is no function, so turning it into a string throws.
    const effects = { evidencePressureDelta: {}, stabilityDelta: '?', trialRoundDelta: '2' };
    const domainActions = [{ id: 'press_charge', role: { toString: 1 }, cost: { ceRatio: [] }, effects }];
    // Has to come before inDomain, which opens the domain from these documents. The list now holds
    // a single domain with a single move.
    Object.assign(state, { duelDomainProfiles: { profiles: [{ ...court, domainActions }] } });
    // Runs whether the test passes or fails; the tests after this one need the shipped documents
    // back.
    onTestFinished(loadShippedDuel);
    const { battle, owner, round } = inDomain(fighter(JUDGE));
    round(['press_charge']);
    expect(battle.domainSubPhase).toMatchObject({ evidencePressure: 0, trialRound: 3 });
    // A NaN in either number makes the sum NaN, and NaN is not greater than 0, so one check covers
    // both.
    expect(owner.stability + owner.ce).toBeGreaterThan(0);
  });
});

describe('a jackpot', () => {
  it('binds only its owner, and is won after two spins', () => {
    const { battle, owner, round, offered, expectOrdinaryHands } = inDomain(fighter(GAMBLER));
    expect(offered('left').toSorted()).toEqual(SPINS.toSorted());
    expect(offered('right').filter((id) => SPINS.includes(id))).toEqual([]);
    round(['advance_jackpot']);
    round(['risk_spin']);
    expect(readJackpotGauge(battle, 'left')).toBe(76);
    round(['claim_jackpot']);
    expect(marksOf(owner)).toContain('jackpotStateCandidate');
    expect(owner.domain.active).toBe(true);
    expectOrdinaryHands();
  });

  it('goes on after a forced claim', () => {
    const { battle, owner, round, offered } = inDomain(fighter(GAMBLER));
    // Claimed without a single spin: the card is accepted but brings no jackpot, the gauge stands
    // at 8 and the same moves stay on offer.
    round(['claim_jackpot']);
    expect(readJackpotGauge(battle, 'left')).toBe(8);
    expect(marksOf(owner)).not.toContain('jackpotStateCandidate');
    expect(offered('left').toSorted()).toEqual(SPINS.toSorted());
  });

  it('is lost with its domain', () => {
    const { battle, owner, round, expectOrdinaryHands } = inDomain(fighter(GAMBLER));
    owner.domain.load = owner.domain.threshold;
    round(['advance_jackpot']);
    // The meltdown clears a jackpot's sub-phase, whereas the end of a trial can still be read from
    // domainTrialContext.
    expect(battle.domainSubPhase).toBeNull();
    expectOrdinaryHands();
  });
});

describe('a standing domain', () => {
  it('shakes its owner and sends its shikigami, though every blow misses', () => {
    const { battle, other, round, offered } = inDomain(fighter('ysquell_dalvreth_frostrend'));
    expect(offered('left')).toContain('card_expand_wisterhal');
    round(['card_expand_wisterhal']);
    expect(battle.resourceLog.map(({ detail }) => detail).join()).toContain('未完成领域使自身稳定 -');
    expect(other.hp).toBeLessThan(9000);
  });
});

describe('a rule domain from a player’s script', () => {
  it.each([
    ['rule_trial_execution', ['advance_trial', 'request_verdict'], { verdictKey: 'insufficient' }],
    ['jackpot_rule', ['advance_jackpot', 'risk_spin', 'claim_jackpot'], { jackpotResolved: true }],
  ])('%s is played to its end with the usual moves', (scriptType, moves, end) => {
    const card = readDuelCharacterCard({
      characterId: 'own',
      name: '岚',
      customDuel: true,
      domainProfile: '领域展开：岚之庭',
      domainScript: { domainName: '岚之庭', scriptType },
    });
    const { battle, round, expectOrdinaryHands } = inDomain(evaluateDuelCharacterCard(card));
    for (const move of moves) round([move]);
    // Read after the closing move, so the sub-phase must outlive its own end. A single
    // advance_trial is too thin a case, hence the insufficient verdict.
    expect(battle.domainSubPhase).toMatchObject({ domainName: '岚之庭', ...end });
    expectOrdinaryHands();
  });
});

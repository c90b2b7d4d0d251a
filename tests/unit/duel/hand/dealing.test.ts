// What a fighter is dealt, from the real pool: turn by turn, within a turn, and while something else holds his hand.

import { beforeEach, describe, expect, test, vi } from 'vitest';
import { putCardInFront } from '../../../../game/duel/field/hands.ts';
import { buildDuelHandCandidates } from '../../../../game/duel/hand/dealing/deal.ts';
import {
  autoDiscardDuelHandOverflow,
  discardDuelHandCandidate,
  getDuelCpuDiscardKeepScore,
} from '../../../../game/duel/hand/dealing/discards.ts';
import { pickDuelDomainHandCandidates } from '../../../../game/duel/hand/dealing/domain-hand.ts';
import { updatePersistentDuelHand } from '../../../../game/duel/hand/dealing/draw.ts';
import { applyDuelRoundResourceRegen } from '../../../../game/duel/round/upkeep.ts';
import { closeDuelDomain } from '../../../../game/duel/sub-phase.ts';
import type { DuelBattle, HandCard } from '../../../../game/duel/types.ts';
import { idsOf } from '../battle.ts';
import { GAMBLER, HUMAN, JUDGE, openDomain } from '../domains/opening.ts';
import { fighterIds, loadShippedDuel, shippedBattle } from '../shipped.ts';
import { dealt } from './cards-at-hand.ts';
import { blow, seatAt } from './seats.ts';

// Deals real hands and follows them over several turns. A seat looks at its hand, moves to the
// next turn or picks a card, and the tests then read the hand state that those calls changed. The
// groups cover the ordinary deal, the phases and locks that take the hand over and give it back,
// and the discarding that an overfull hand demands. battle.round counts finished rounds, so the
// turn being dealt is battle.round + 1, which is why drawnRound is 1 at the start. A pick answers
// with an empty text when it is accepted, and otherwise with the reason for refusal.
beforeEach(loadShippedDuel);

const LOCKER = 'ketrow_ambrel_corlandis';
const seat = (changes: Partial<DuelBattle> = {}) => seatAt(shippedBattle(HUMAN, JUDGE, changes));
const blows = (count: number) => Array.from({ length: count }, (_, place) => blow(`blow_${place}`));

describe('a deal', () => {
  test('draws five cards, own techniques first; they stay, and the next turn overfills the hand', () => {
    // The hand is taken out once and read again after later turns, so dealing has to change this
    // object in place. If it were replaced, the checks below would read an old hand.
    const { battle, hand, ...own } = seat();
    const first = own.look().cards;
    // The part of the id before the first underscore marks the fighter's own techniques; four of
    // the five drawn cards must have it.
    expect(hand.lastDrawn.slice(0, 4).map(({ actionId }) => actionId.split('_')[0])).toEqual(
      Array(4).fill('ratio'),
    );
    expect(hand.lastDrawn).toHaveLength(5);
    expect(idsOf(battle.handCandidates)).toEqual(first);

    const second = own.nextTurn().cards;
    // Kept cards stay in front in their old order, and the new ones are added behind.
    expect(second.slice(0, first.length)).toEqual(first);
    expect(own.card('ratio_measure')).toMatchObject({ handSource: 'retained', drawnRound: 1 });
    expect(hand.cards.at(-1)).toMatchObject({ handSource: 'draw', drawnRound: 2 });
    // The limit is eight, and dealing goes past it instead of cutting: a hand of ten leaves two to
    // discard.
    expect(hand).toMatchObject({ pendingDiscardCount: second.length - 8, overflowDiscardRequired: true });
  });

  test('a refresh within the turn draws nothing, throws no dice, and tells what is too dear by now', () => {
    const own = seat();
    const before = own.look();
    // The spies are set after the first look, so only the refresh is watched. Both dice matter,
    // since a stray roll would shift everything that is rolled later.
    const dice = [vi.spyOn(own.battle, 'rng'), vi.spyOn(own.battle, 'dealRng')];
    own.actor.ce = 1;
    // Only the ids are compared here. The card that has become too dear stays in the hand, and its
    // verdict alone changes.
    expect(own.look()).toEqual(before);
    expect(own.card('ratio_seven_three')).toMatchObject({ available: false, unavailableReason: '咒力不足' });
    for (const die of dice) expect(die).not.toHaveBeenCalled();
  });

  test('every fighter gets the same verdicts from a new pool as from one that is gated again', () => {
    for (const id of fighterIds()) {
      const { actor, opponent, battle } = seatAt(shippedBattle(id, HUMAN));
      // Capped so that dear cards can be refused too; a fighter who starts with less keeps his own
      // amount.
      actor.ce = Math.min(actor.ce, 30);
      // The first call builds the pool and the second gates it again. Price and reason are
      // compared beside the id, as a list with the right cards could still carry old verdicts.
      const list = () =>
        buildDuelHandCandidates(actor, opponent, battle).map((card) => [
          card.id,
          card.ceCost,
          card.unavailableReason,
        ]);
      expect(list(), id).toEqual(list());
    }
  });

  test("the other side's deal leaves the page's lists and the battle's rolls alone", () => {
    const { battle } = seat();
    const rolls = vi.spyOn(battle, 'rng');
    // The left side has not looked yet, so the page's lists are still empty and anything written
    // by the right side's deal would show.
    expect(seatAt(battle, 'right').look().domain[0]).toBe('domain_expand');
    expect([battle.handCandidates, battle.domainHandCandidates]).toEqual([[], []]);
    expect(rolls).not.toHaveBeenCalled();
  });

  // Each card is held in turn 1 and looked at in turn 2. An expiry of 2 still allows the second
  // turn, while 1 is already over.
  test.each<[string, HandCard, boolean]>([
    ['on its last turn', blow('kept', { expiresAfterRound: 2 }), true],
    ['after its last turn', blow('kept', { expiresAfterRound: 1 }), false],
    [
      'of another family',
      blow('kept', { specialHandTags: ['shrine'], sourceTechniqueFamily: 'shrine' }),
      false,
    ],
    [
      'for a unit that is gone',
      blow('kept', { maintenanceSpec: { mandatoryWhileUnitActive: 'hound' } }),
      false,
    ],
    ['of a trial that does not run', blow('kept', { label: '提交证据' }), false],
    ['of the domain hand', blow('kept', { domainHand: true }), false],
  ])('a kept card %s', (_, card, stays) => {
    const own = seat();
    own.hold(card);
    expect(own.nextTurn().cards.includes('kept')).toBe(stays);
    // A card that leaves by these rules is not discarded, so the pile stays empty.
    expect(own.hand.discardPile).toEqual([]);
  });

  test('a missing technique takes the place of the weakest filler that may go', () => {
    const own = seat();
    const filler = (id: string, changes: Partial<HandCard>) => blow(id, { label: '简易领域', ...changes });
    // The permanent card is the weakest with 1 but may not go. The two with weight 2 tie, and the
    // earlier one gives way.
    own.hold(
      filler('permanent', { weight: 1, noRefresh: true }),
      filler('strong', { weight: 9 }),
      filler('weak', { weight: 2 }),
      filler('as_weak', { weight: 2 }),
    );
    const technique = dealt({ id: 'technique', techniqueFeatureHand: true });
    const cards = updatePersistentDuelHand([dealt(blow('plain')), technique], [], own);
    // The technique takes over the very place of the card it replaces, the third. The plain blow,
    // offered before it, does not get in.
    expect(idsOf(cards)).toEqual(['permanent', 'strong', 'technique', 'as_weak']);
  });

  test('the full list holds every own card of the normal hand, and draws none', () => {
    const { actor, opponent, battle, hand } = seat();
    const ids = idsOf(buildDuelHandCandidates(actor, opponent, battle));
    expect(ids).toEqual(expect.arrayContaining(['ratio_collapse', 'full_guard', 'basic_physical_strike']));
    expect(ids.filter((id) => /domain/.test(id))).toEqual([]);
    // Building the full list only reads: nothing is put into the hand.
    expect(hand.cards).toEqual([]);
  });

  test('the hands that a room dealt are taken as they are', () => {
    const own = seat({
      mode: 'online',
      onlineAuthoritativePrivateHand: true,
      onlineAuthoritativePrivateHandSide: 'left',
    });
    // Ten cards are over the limit of eight and must still come back untouched, with nothing drawn
    // or cut. Of the four domain cards the seat shows the first three, while the battle's list
    // keeps all four.
    own.hand.cards = blows(10);
    own.battle.domainHandState.left.cards = blows(4);
    expect(own.look()).toEqual({ cards: idsOf(blows(10)), domain: idsOf(blows(3)) });
    expect(own.battle.domainHandCandidates).toHaveLength(4);
  });

  test('no slots, no domain hand', () => {
    const { actor, opponent, battle } = seat();
    expect(pickDuelDomainHandCandidates(actor, opponent, battle, 0)).toEqual([]);
    // Without slots the domain hand is not marked as dealt for this turn; its round stays where it
    // began.
    expect(battle.domainHandState.left.round).toBe(0);
  });
});

describe('whatever takes the hand gives way to a new deal', () => {
  test('a trial, whose end also gives back what each side held', () => {
    const battle = shippedBattle(JUDGE, HUMAN);
    // Both seats share one battle, so a turn taken by one of them moves the round for both.
    const [judge, accused] = [seatAt(battle), seatAt(battle, 'right')];
    const before = [judge.look().cards, accused.look().cards];
    openDomain(battle);
    // Only the judge advances the turn and the accused merely looks; two advances would skip a
    // round.
    for (const _ of [2, 3]) {
      expect(judge.nextTurn()).toEqual({ cards: expect.arrayContaining(['press_charge']), domain: [] });
      expect(accused.look()).toEqual({ cards: expect.arrayContaining(['defend']), domain: [] });
      // All five cards carry the current turn, so the trial replaces the hand each turn instead of
      // adding to it.
      expect(accused.hand.cards.map(({ drawnRound }) => drawnRound)).toEqual(Array(5).fill(battle.round + 1));
      expect([judge.pick('present_evidence'), accused.pick('defend')]).toEqual(['', '']);
    }

    closeDuelDomain(battle, judge.actor, 'domainMeltdown');
    battle.round += 1;
    for (const [place, side] of [judge, accused].entries()) {
      const { cards, domain } = side.look();
      // What each side held before the trial comes back first and in order, followed by five newly
      // drawn cards. No card of the trial may remain among them.
      expect(cards).toEqual([
        ...(before[place] ?? []),
        ...side.hand.lastDrawn.map(({ actionId }) => actionId),
      ]);
      expect([side.hand.lastDrawn.length, domain.length > 0]).toEqual([5, true]);
    }
  });

  test("a jackpot, which takes only its owner's, and ends with its domain", () => {
    const battle = shippedBattle(GAMBLER, HUMAN);
    const gambler = seatAt(battle);
    gambler.look();
    openDomain(battle);
    const bound = gambler.nextTurn();
    expect(bound).toEqual({
      cards: expect.arrayContaining(['advance_jackpot', 'claim_jackpot']),
      domain: [],
    });
    expect(bound.cards).not.toContain('basic_physical_strike');
    // A refresh within the turn may change the order but not the cards, hence the sorting.
    expect(gambler.look().cards.toSorted()).toEqual(bound.cards.toSorted());
    expect(gambler.pick('advance_jackpot')).toBe('');
    expect(seatAt(battle, 'right').look().cards).toContain('ratio_measure');

    closeDuelDomain(battle, gambler.actor, 'domainManuallyEnded');
    const free = gambler.nextTurn();
    // Every card of the jackpot goes when its domain closes, and a normal draw of five follows in
    // the next turn.
    expect(free.cards.filter((id) => bound.cards.includes(id))).toEqual([]);
    expect([gambler.hand.lastDrawn.length, free.domain[0]]).toEqual([5, 'domain_expand']);
    // No earlier hand may stay put aside, or a later phase could give it back.
    expect(gambler.hand.preTrialCards).toBeUndefined();
  });

  test("a domain's lock, for one turn", () => {
    const battle = shippedBattle(HUMAN, LOCKER);
    const victim = seatAt(battle);
    victim.look();
    openDomain(battle, undefined, 'right');
    // Unlike the plain turn changes above, this one also runs the upkeep for the victim, after the
    // round has moved on.
    const endRound = () => {
      battle.round += 1;
      applyDuelRoundResourceRegen(victim.actor, battle);
    };
    endRound();
    // Looked at twice, because a refresh in the locked turn must not bring the cards back.
    expect([victim.look(), victim.look()]).toEqual(Array(2).fill({ cards: [], domain: [] }));
    // Picked as a whole card, since the empty hand has none to find by id.
    expect(victim.pick(blow('ratio_measure'))).toBe('该手札不在当前可选列表');
    endRound();
    expect(victim.look().cards).toContain('ratio_measure');
    expect(victim.pick('ratio_measure')).toBe('');
  });

  test('a lock that comes due as a status takes an overfull hand, and its duty to discard with it', () => {
    const own = seat();
    own.look();
    own.nextTurn();
    // The seat reaches turn 3 with its next step. The hand overfilled in turn 2 is emptied then,
    // and since nothing counts as discarded, the pile stays empty and no debt is left.
    own.actor.statusEffects.push({ id: 'domainScriptNoCard', label: '领域封锁手札', triggerRound: 3 });
    expect(own.nextTurn().cards).toEqual([]);
    expect(own.hand).toMatchObject({ pendingDiscardCount: 0, discardPile: [] });
  });
});

describe('discarding', () => {
  test('the player discards card by card, and cannot pick what he threw away', () => {
    const { actor, battle, hand, ...own } = seat();
    own.look();
    own.nextTurn();
    const over = hand.pendingDiscardCount ?? 0;
    expect(own.pick('ratio_measure')).toBe('手牌超过上限，请先弃牌');
    // Taken from the latest draw, so ratio_measure from the first turn stays in the hand and can
    // be picked at the end.
    const thrown = hand.lastDrawn.slice(0, over).map(({ actionId }) => actionId);
    const results = thrown.map((id) => discardDuelHandCandidate(id, actor, battle));
    expect(results.at(-1)).toMatchObject({ discarded: true, pendingDiscardCount: 0 });
    expect(hand.discardPile.map(({ actionId }) => actionId)).toEqual(thrown);
    // This holds the latest discard only, while the pile above keeps all of them in the order they
    // were thrown.
    expect(hand.lastDiscarded).toMatchObject([{ discardedRound: 2, reason: 'manualOverflowDiscard' }]);
    expect(own.pick(blow(thrown[0] ?? ''))).toBe('该手札不在当前可选列表');
    expect(own.pick('ratio_measure')).toBe('');
  });

  // An empty id, an id that is not held, and a permanent card each have their own reason. After a
  // refusal the hand still has its one card and the pile is empty.
  test.each([
    ['', '手札不存在'],
    ['other', '手札不在当前手牌中'],
    ['permanent', '该手札为锁定常驻手札，不能弃置'],
  ])('"%s" is refused', (id, reason) => {
    const { actor, battle, hand } = seat();
    putCardInFront(battle, 'left', blow('permanent', { noRefresh: true }), {});
    expect(discardDuelHandCandidate(id, actor, battle)).toEqual({ discarded: false, reason });
    expect([hand.cards.length, hand.discardPile]).toEqual([1, []]);
  });

  test('by itself a hand lets the weakest go, the earlier of equals, and never a permanent card', () => {
    const { actor, battle, hand, hold } = seat();
    const lasting = blow('summon', { damage: 0, noRefresh: true });
    // Ten cards against a limit of eight, so two must go. The summon has the least damage but is
    // permanent. That leaves feeble and, among the eight equal blows, the first; the records list
    // them in hand order, not by weakness.
    hold(lasting, ...blows(8), blow('feeble', { damage: 1 }));
    const records = autoDiscardDuelHandOverflow(actor, battle, 'tidy');
    expect(records.map(({ actionId, reason }) => [actionId, reason])).toEqual([
      ['blow_0', 'tidy'],
      ['feeble', 'tidy'],
    ]);
    expect(battle.cpuOverflowDiscardLog?.left).toEqual({
      round: 1,
      discarded: records,
      pendingDiscardCount: 0,
    });
    // A hand within the limit is left alone, and the empty run does not wipe the record of the
    // last real one.
    expect(autoDiscardDuelHandOverflow(actor, battle, 'tidy')).toEqual([]);
    expect(hand.lastDiscarded).toEqual(records);
  });

  // Several traits add up to one score. A bare card lands below zero, a support card of weight 3
  // is worth exactly that, and an own technique with a resource stands far above the rest.
  test.each<[Partial<HandCard>, number]>([
    [{}, -10],
    [{ cardType: 'support', weight: 3 }, 3],
    [{ damage: 10, block: 20, risk: 'critical' }, 28],
    [{ cardType: 'domain', risk: 'high' }, 28],
    [{ resourceSpec: {}, label: '帧率', techniqueFeatureHand: true }, 194],
  ])('%o is worth %d to keep', (card, score) => {
    expect(getDuelCpuDiscardKeepScore({ id: 'card', ...card })).toBe(score);
  });
});

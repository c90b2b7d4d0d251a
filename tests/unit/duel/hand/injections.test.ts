// The cards that come outside the draw.

import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { JsonRecord } from '../../../../game/base/json.ts';
import { discardDuelHandCandidate } from '../../../../game/duel/hand/dealing/discards.ts';
import { updatePersistentDuelHand } from '../../../../game/duel/hand/dealing/draw.ts';
import { applyDuelSelectedHandActions } from '../../../../game/duel/hand/play/execution.ts';
import { scheduleYsmeerArsenalDraw } from '../../../../game/duel/techniques/arsenal.ts';
import type { DuelAction, HandCard } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { idsOf } from '../battle.ts';
import { HUMAN, JUDGE } from '../domains/opening.ts';
import { loadShippedDuel, shippedBattle, shippedCard } from '../shipped.ts';
import { dealt } from './cards-at-hand.ts';
import { blow, seatAt } from './seats.ts';

// Checks the cards that reach a hand without being drawn: fixed promises, cards of chance, the
// guaranteed pair of the crows, and copies lent by the arsenal. Most tests give a fighter his
// rules and a list of offers, then call update, which runs the dealing step with nothing to draw.
// Calling it again without moving battle.round is a refresh of the same turn, and that difference
// decides what is rolled or injected again. The arsenal tests schedule a promise instead and look
// at the whole hand in the following turns.
beforeEach(loadShippedDuel);

/** A fighter with these rules, who draws nothing: whatever he gets was injected from the offers. */
function seatWith(rules: JsonRecord, offers: DuelAction[] = [blow('a'), blow('b')]) {
  // The characters map is replaced whole, so no other fighter has an entry in it, while the
  // remaining rules are kept.
  state.duelCharacterCardRules = { ...state.duelCharacterCardRules, characters: { [HUMAN]: rules } };
  const own = seatAt(shippedBattle(HUMAN, JUDGE));
  // Wrapped once, so every update is offered the same candidates, all marked available.
  const cards = offers.map((action) => dealt(action));
  return { ...own, update: () => idsOf(updatePersistentDuelHand([], cards, own)) };
}

describe('a promised card', () => {
  test('goes to the front, is permanent unless its entry says no, and comes back when it is discarded', () => {
    // An entry without a matching offer is passed over. Each promised card goes to the very front,
    // so a followed by b ends as b, a.
    const fixedHandInjections = [{ id: 'a', retainedPermanent: false }, { id: 'missing' }, { id: 'b' }];
    const { update, hand, actor, battle } = seatWith({ fixedHandInjections });
    expect(update()).toEqual(['b', 'a']);
    expect(hand.cards[0]).toMatchObject({ handSource: 'fixed-injection', weight: 999, drawnRound: 1 });
    // Only a can be thrown away, because its entry gives up being permanent.
    expect(['a', 'b'].map((id) => discardDuelHandCandidate(id, actor, battle).discarded)).toEqual([
      true,
      false,
    ]);
    // The same turn, and a comes back at once, now in front of b. The record covers the whole
    // turn, so a stands in it twice.
    expect(update()).toEqual(['a', 'b']);
    expect(hand.lastInjected.map(({ actionId, reason }) => `${actionId} ${reason}`)).toEqual([
      'a fixed',
      'a fixed',
      'b fixed',
    ]);
  });

  test('can be picked at once', () => {
    const { update, pick } = seatWith({ fixedHandInjections: [{ id: 'a' }] });
    update();
    expect(pick('a')).toBe('');
  });

  // The share must lie strictly below the ratio: 0.5 fails and 0.49 passes. A ratio of 0 is a real
  // condition that 0.1 does not meet, not a missing one. After one finished round it is turn 2,
  // too early for minRound 3; after two it is turn 3.
  test.each([
    [{ hpBelowRatio: 0.5 }, 0.5, 0, []],
    [{ hpBelowRatio: 0.5 }, 0.49, 0, ['a']],
    [{ hpBelowRatio: 0 }, 0.1, 0, []],
    [{ minRound: 3 }, 1, 1, []],
    [{ minRound: 3 }, 1, 2, ['a']],
  ])('with %o, at %d of his HP after %d rounds: %o', (condition, share, round, cards) => {
    const { update, actor, battle } = seatWith({ fixedHandInjections: [{ id: 'a', condition }] });
    actor.hp = actor.maxHp * share;
    battle.round = round;
    expect(update()).toEqual(cards);
  });

  test("is withheld when it is another's, or a filler for a full hand", () => {
    // No rules are needed here, as the offers carry the promise themselves.
    const { update, hold } = seatWith({}, [
      blow('foreign', {
        guaranteedPerTurn: true,
        specialHandTags: ['shrine'],
        sourceTechniqueFamily: 'shrine',
      }),
      blow('filler', { guaranteedPerTurn: true, label: '简易领域' }),
      blow('plain', { guaranteedPerTurn: true }),
    ]);
    // Eight cards fill the hand. The plain promise still goes in front and makes nine, so a full
    // hand holds back only the filler; the foreign card is kept out by its family.
    const full = Array.from({ length: 8 }, (_, place) => blow(`held_${place}`));
    hold(...full);
    expect(update()).toEqual(['plain', ...idsOf(full)]);
  });

  test("an author's card is there for as long as it can be played, and hidden otherwise", () => {
    const params = { statusId: 'angry', guaranteedWhenAvailable: true, hideWhenUnavailable: true };
    const { update, actor, hand } = seatWith({}, [
      blow('rage', { effectTools: [{ tool: 'require_status', target: 'self', params }] }),
    ]);
    expect(update()).toEqual([]);
    // The offer is not rebuilt and still says available, so the update has to read the fighter's
    // statuses itself. The card is not permanent, which lets it vanish again once the status is
    // gone.
    actor.statusEffects = [{ id: 'angry', label: '怒', rounds: 2 }];
    expect(update()).toEqual(['rage']);
    expect(hand.cards[0]).toMatchObject({ weight: 1200, retainedPermanent: false });
    actor.statusEffects = [];
    expect(update()).toEqual([]);
  });
});

test('a card of chance is rolled for once a turn, with the dice of the deal, and only when it is in doubt', () => {
  const randomHandInjections = [
    { id: 'a', probability: 0.3 },
    { id: 'b', probability: 1 },
    { id: 'c', probability: 0 },
  ];
  const { update, battle, hand } = seatWith({ randomHandInjections }, [blow('a'), blow('b'), blow('c')]);
  // The roll must be below the chance: 0.3 against 0.3 fails, 0.29 passes. The second update of
  // the first turn would get 0.29, so a staying away proves that it did not roll again.
  const die = vi.spyOn(battle, 'dealRng').mockReturnValueOnce(0.3).mockReturnValue(0.29);
  expect([update(), update()]).toEqual([['b'], ['b']]);
  battle.round += 1;
  expect(update()).toEqual(['b', 'a']);
  // Only this turn's injection is listed; b is still in the hand from the turn before and is not
  // injected again.
  expect(hand.lastInjected).toEqual([{ actionId: 'a', label: 'a', chance: 0.3, reason: 'random' }]);
  // Three updates over two turns make two rolls, both for a. Chances of 1 and 0 are settled
  // without the dice.
  expect(die).toHaveBeenCalledTimes(2);
});

test('the keeper of the crows gets his best attack and his best defence, unless he holds one', () => {
  const own = seatWith({});
  // The label tells attack from defence, so the ids here are free names.
  const crow = (id: string, label: string, weight: number): HandCard =>
    dealt(blow(id, { label: `乌羽${label}`, weight }));
  const ranked = [crow('weak', '疾袭', 1), crow('strong', '骤袭', 5), crow('guard', '护身', 1)];
  own.hold();
  // Of the two attacks the one with weight 5 wins, and the defence is placed in front of it.
  expect(idsOf(updatePersistentDuelHand(ranked, [], own))).toEqual(['guard', 'strong']);
  expect(own.hand.cards[0]).toMatchObject({ weight: 220, blackBirdGuaranteedCategory: 'defense' });
  // A held attack meets the guarantee even when a better one is on offer, so only the defence is
  // added.
  own.hold(crow('weak', '疾袭', 1));
  expect(idsOf(updatePersistentDuelHand(ranked, [], own))).toEqual(['guard', 'weak']);
});

describe('the arsenal', () => {
  function promise(...cardIds: string[]) {
    const own = seatAt(shippedBattle(HUMAN, JUDGE));
    // The scheduled entry is changed after it is made, which fixes the promised card instead of
    // leaving it to the draw. This works because the call returns the very entry that the battle
    // keeps.
    for (const drawnCardId of cardIds)
      Object.assign(scheduleYsmeerArsenalDraw({ id: 'arsenal' }, own.actor, own.battle), { drawnCardId });
    return { ...own, lent: () => own.look().cards.filter((id) => id.startsWith('ysmeer_arsenal_free')) };
  }

  test("another's card comes in the next turn, outlasts every refresh of it, costs nothing, and then leaves", () => {
    const { battle, actor, opponent, lent, pick } = promise('card_cleave_adaptation');
    // The id is made of the side, the turn of delivery and the card.
    const id = 'ysmeer_arsenal_free_left_2_card_cleave_adaptation';
    expect(lent()).toEqual([]);
    battle.round += 1;
    // Without this, the draw of the second turn would come on top of the first hand and pass the
    // limit of eight, and the pick below would be refused until cards were discarded.
    battle.handState.left.cards = [];
    expect([lent(), lent(), lent()]).toEqual([[id], [id], [id]]);
    // The promise is used up on delivery, so the later looks show the card that is already held,
    // not a second one.
    expect(battle.ysmeerArsenalPending?.left).toEqual([]);

    // With nothing left to pay, both the pick and the play succeed only because the price is zero.
    actor.ce = 0;
    expect(pick(id)).toBe('');
    const { results } = applyDuelSelectedHandActions(actor, opponent, battle, { clearAfter: false });
    expect(results).toMatchObject([{ applied: true, result: { costCe: 0 } }]);
    battle.round += 1;
    expect(lent()).toEqual([]);
  });

  test('of two promises of one card, the second waits a turn', () => {
    const { battle, lent } = promise('card_straw_doll_nail', 'card_straw_doll_nail');
    // One copy is delivered each turn. The turn is part of the id, so the two copies have
    // different ids although the card is the same.
    for (const turn of [2, 3]) {
      battle.round += 1;
      expect(lent()).toEqual([`ysmeer_arsenal_free_left_${turn}_card_straw_doll_nail`]);
    }
  });

  test('for a card that is gone, every peer gets the same other one', () => {
    // Two separate battles stand for two peers. The substitute has to follow from what both share,
    // or their hands would differ. The length is checked first, because two empty lists would be
    // equal as well.
    const [one, other] = [promise('gone'), promise('gone')].map(({ battle, lent }) => {
      battle.round += 1;
      return lent();
    });
    expect(one).toHaveLength(1);
    expect(other).toEqual(one);
  });

  test('a card that lives on a stock says that it does without, at half its damage', () => {
    const star = {
      ...shippedCard('card_straw_doll_nail'),
      id: 'card_star',
      name: '星之怒·拳',
      summary: '一拳。',
    };
    // A new list is built instead of pushing into the loaded one. It has to be in place before the
    // next turn, when the promised id is looked up.
    if (state.battleCards)
      state.battleCards = { ...state.battleCards, cards: [...state.battleCards.cards, star] };
    const own = promise('card_star');
    own.battle.round += 1;
    // The copy is played for nothing but remembers the card's normal price, and its scale of 0.5
    // is the halved damage that the added sentence announces.
    expect(own.card(own.lent()[0] ?? '')).toMatchObject({
      label: '伊斯蜜武库：星之怒·拳',
      effectSummary: '一拳。（伊斯蜜武库调取：本次打出不消耗咒力；非赤血特殊资源限制视为已满足，伤害减半。）',
      ysmeerArsenalCopyDamageScale: 0.5,
      ysmeerArsenalOriginalCeCost: star.cost.ce,
    });
  });
});

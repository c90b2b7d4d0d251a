// The sizes of a hand, its action points, its picks and its lock.
import { beforeEach, describe, expect, test } from 'vitest';
import {
  getDuelActionApCost,
  getDuelApState,
  spendDuelAp,
} from '../../../../game/duel/hand/state/action-points.ts';
import {
  isDuelHandLimitExemptCard,
  isMaintenanceCardCurrentlyValid,
  isPermanentHandCard,
} from '../../../../game/duel/hand/state/card-kinds.ts';
import {
  asRetainedCard,
  initializeDuelHandState,
  isOnlineAuthoritativePrivateHandSide,
  removeCardsFromPersistentHand,
  updatePersistentHandOverflow,
} from '../../../../game/duel/hand/state/hand.ts';
import { consumeDomainScriptNoCard } from '../../../../game/duel/hand/state/lock.ts';
import { currentHandRules, getChoiceCount, readHandRules } from '../../../../game/duel/hand/state/rules.ts';
import {
  beginDuelHandExecutionTracking,
  clearDuelSelectedHandActions,
  getDuelSelectionMaxForActions,
  ignoresDuelHandSelectionLimit,
  updateDuelHandExecutionTracking,
} from '../../../../game/duel/hand/state/selection.ts';
import { applyDuelSummonAction } from '../../../../game/duel/summons/summoning.ts';
import { isDiscardedByTechnique } from '../../../../game/duel/techniques/orders.ts';
import type { DuelAction, DuelBattle } from '../../../../game/duel/types.ts';
import { idsOf, newBattle, newResource } from '../battle.ts';
import { loadShippedDuel } from '../shipped.ts';
import { cardsOf, dealt, pickOf } from './cards-at-hand.ts';

beforeEach(loadShippedDuel);

describe('the rules', () => {
  test('without its document a hand has its usual sizes, but one pick and two action points', () => {
    expect(currentHandRules()).toMatchObject({
      maxHandSize: 8,
      drawPerTurn: 5,
      maxSelections: 3,
      ap: { max: 3 },
    });
    // The spread comes first and the two keys after it replace its values. As the comparison is
    // exact, all other rules must be equal with and without the document.
    expect(readHandRules({})).toEqual({
      ...currentHandRules(),
      maxSelections: 1,
      ap: { base: 2, max: 2, carryOver: false },
    });
  });

  // Picks are capped at three, and the starting points at their own maximum, so 5 with a maximum
  // of 3 gives 3. A domain hand of size 0 falls back to three cards; only `enabled: false` brings
  // it to none, whatever size stands beside it.
  test.each([
    [{ hand: { maxSelectionsPerTurn: 6 } }, { maxSelections: 3 }],
    [{ hand: { maxChoiceCount: 6 } }, { maxHandSize: 6 }],
    [{ domainHand: { maxHandSize: 0 } }, { domainHandSize: 3 }],
    [{ domainHand: { enabled: false, maxHandSize: 2 } }, { domainHandSize: 0 }],
    [{ ap: { basePerTurn: 5, maxPerTurn: 3 } }, { ap: { base: 3, max: 3 } }],
  ])('%j is read as %j', (document, rules) => expect(readHandRules(document)).toMatchObject(rules));

  test('a deal aims for three to eight cards', () => {
    // No count means the full eight, 1 is raised to three, 4.5 is rounded to five, and 12 is cut
    // to eight.
    const counts = [undefined, 1, 4.5, 12].map((count) => getChoiceCount(currentHandRules(), count));
    expect(counts).toEqual([8, 3, 5, 8]);
  });
});

describe('action points', () => {
  test('four arms bring a point and a pick more', () => {
    const battle = newBattle();
    const { p1 } = battle.resourceState;
    p1.specialConstitutions = ['four_arms'];
    // The left side starts with 3 points instead of 2 and may hold 4 instead of 3, while the right
    // side stays as it was. The limit of picks below rises from 3 to 4 in the same way.
    expect(initializeDuelHandState(battle)).toMatchObject({
      left: { current: 3, max: 4 },
      right: { current: 2 },
    });
    expect(getDuelSelectionMaxForActions(p1, [])).toBe(4);
  });

  test('they are spent within a turn; the first look in the next one starts afresh and clears the picks', () => {
    const battle = newBattle();
    // A cost of 0 still takes one point, so 2 become 1.
    expect(spendDuelAp(battle, 'left', 0)).toEqual({ ok: true, reason: '', current: 1, max: 3, spent: 1 });
    // A refusal leaves the points as they were: 2 are asked for, 1 is there, and 1 remains.
    expect(spendDuelAp(battle, 'left', 2)).toMatchObject({ ok: false, reason: '行动点不足', current: 1 });
    battle.selectedHandActions.left = [pickOf({ id: 'a' })];
    battle.round += 1;
    // Reading the state is what begins the new turn, so this call changes the battle. The point
    // left over is not carried on, or 3 would stand here and not 2.
    expect(getDuelApState(battle, 'left')).toMatchObject({ current: 2, spent: 0, round: 2 });
    expect(battle.selectedHandActions.left).toEqual([]);
  });

  // A stated cost is rounded to whole points and is at least one: 0.4 becomes 1 and 2.5 becomes 3.
  // Without one, the id, the opening of a domain or the risk decides.
  test.each<[DuelAction, number]>([
    [{ id: 'a', apCost: 0.4, risk: 'high' }, 1],
    [{ id: 'a', apCost: 2.5 }, 3],
    [{ id: 'claim_jackpot' }, 2],
    [{ id: 'a', effects: { activateDomain: true } }, 2],
    [{ id: 'a', risk: 'critical' }, 2],
    [{ id: 'a', risk: 'medium' }, 1],
  ])('%j costs %i', (action, cost) => expect(getDuelActionApCost(action)).toBe(cost));
});

describe('picks', () => {
  const curse: DuelAction = { id: 'dragon', name: '奥洛佩', summonSpec: { unitCardId: 'unit_dragon' } };

  test('five stocked curses may be released in a turn, but only if nothing else is played', () => {
    const limitOf = (...actions: DuelAction[]) =>
      getDuelSelectionMaxForActions(
        newResource('left'),
        actions.map((action) => pickOf(action)),
      );
    // The same curse with a placement of its own on the battlefield falls back to the usual three
    // picks.
    const onTheField = { ...curse, summonSpec: { unitCardId: 'unit_dragon', placement: 'battlefield' } };
    expect([limitOf(curse, curse), limitOf(curse, { id: 'fist' }), limitOf(onTheField)]).toEqual([5, 3, 3]);
  });

  // The ritual is free by its name alone, but the ten_shadows tag takes that away. The last ritual
  // is freed by its own flags.
  test.each<[DuelAction, boolean]>([
    [{ id: 'domain_expand', specialHandCard: true }, true],
    [{ id: 'ritual', name: '布丽默拉调幅仪式' }, true],
    [{ id: 'ritual', name: '布丽默拉调幅仪式', specialHandTags: ['ten_shadows'] }, false],
    [{ id: 'ritual', specialHandCard: true, ignoreHandSelectionLimit: true }, true],
    [{ id: 'fist' }, false],
  ])('%j takes no pick: %s', (action, isFree) =>
    expect(ignoresDuelHandSelectionLimit(dealt(action))).toBe(isFree),
  );

  test('a plan shrinks as it is played, and what settled can outlast the clearing', () => {
    const battle = newBattle();
    const plan = cardsOf('a', 'b', 'c').map((card) => pickOf(card));
    // This pick belongs to turn 0 while the battle stands in turn 1, so it must not be counted
    // with the plan.
    battle.selectedHandActions.left = [...plan, pickOf({ id: 'stale' }, 0)];
    beginDuelHandExecutionTracking(battle, 'left', plan);
    // The index tells how far the plan has come, and the last argument whether that card is to be
    // remembered as resolved. After indexes 0 and 1 only 'c' is pending, and only 'b' is
    // remembered.
    updateDuelHandExecutionTracking(battle, 'left', plan, 0, false);
    updateDuelHandExecutionTracking(battle, 'left', plan, 1, true);
    expect(idsOf(battle.pendingHandActions.left ?? [])).toEqual(['c']);

    // Three of the four picks are counted, the stale one being left out. The option saves the
    // resolved ids alone; the pending plan goes regardless.
    expect(clearDuelSelectedHandActions(battle, 'left', { preserveResolved: true }).count).toBe(3);
    expect([battle.pendingHandActions, battle.resolvedHandActionIds.left]).toEqual([{}, ['b']]);
    // Without a side and without the option, the resolved ids are cleared as well.
    clearDuelSelectedHandActions(battle);
    expect(battle.resolvedHandActionIds.left).toEqual([]);
  });
});

describe('the kept hand', () => {
  // The two questions are separate. `noRefresh` answers yes to both unless the card is tagged as a
  // special one; a retained card stays but still fills a place, and `ignoreHandLimit` frees the
  // place without making the card stay.
  test.each<[Partial<DuelAction>, boolean, boolean]>([
    [{}, false, false],
    [{ noRefresh: true }, true, true],
    [{ noRefresh: true, tags: ['特殊手札'] }, false, false],
    [{ specialHandTags: ['copy'], retainedSpecialHand: true }, true, false],
    [{ retainedPermanent: true, name: '式神维持' }, true, false],
    [{ ignoreHandLimit: true }, false, true],
  ])('%j: permanent %s, outside the limit %s', (fields, isPermanent, isExempt) => {
    const card = dealt({ id: 'card', ...fields });
    expect([isPermanentHandCard(card), isDuelHandLimitExemptCard(card)]).toEqual([isPermanent, isExempt]);
  });

  test('only counted cards overflow; played cards leave without a record, and permanent ones stay', () => {
    const battle = newBattle({ round: 3 });
    const hand = battle.handState.left;
    // Twelve cards lie here, but the sword is not counted: eleven less the eight allowed leaves an
    // overflow of three.
    hand.cards = [{ id: 'sword', executionSword: true }, ...cardsOf(...'abcdefghijk')];
    expect(updatePersistentHandOverflow(hand)).toBe(3);
    expect(hand.overflowDiscardRequired).toBe(true);

    // The removed cards come back in the order of the hand, not in the order asked for. The sword
    // is asked for too, but it stays and only notes its use, in turn 4 because three rounds are
    // over.
    expect(idsOf(removeCardsFromPersistentHand(battle, 'left', ['c', 'sword', 'a']))).toEqual(['a', 'c']);
    expect(hand.cards[0]).toMatchObject({ id: 'sword', retained: true, lastUsedRound: 4 });
    // Twelve cards less the two that left make ten, and the discard pile is not told of them.
    expect([hand.cards.length, hand.discardPile]).toEqual([10, []]);
  });

  test('a kept arsenal card keeps the source that proves the loan', () => {
    const sources = ['draw', 'ysmeer-arsenal-free-special'];
    expect(sources.map((handSource) => asRetainedCard({ id: 'a', handSource }).handSource)).toEqual([
      'retained',
      'ysmeer-arsenal-free-special',
    ]);
  });

  test("a room deals only its player's own side", () => {
    const dealing = {
      onlineAuthoritativePrivateHand: true,
      onlineAuthoritativePrivateHandSide: 'right',
    } as const;
    const online = newBattle({ ...dealing, mode: 'online' });
    expect(isOnlineAuthoritativePrivateHandSide(online, 'right')).toBe(true);
    expect(isOnlineAuthoritativePrivateHandSide(online, 'left')).toBe(false);
    // The same fields outside the online mode mean nothing, so local battles deal to both sides.
    expect(isOnlineAuthoritativePrivateHandSide(newBattle(dealing), 'right')).toBe(false);
  });
});

describe('cards that hang on a summon', () => {
  // The name goes into the unit's id as well as its tags, so one summon can be found by either.
  const shikigami = (name: string): DuelAction => ({
    id: `ten_shadows_${name}`,
    tags: ['ten_shadows'],
    summonSpec: { unitCardId: `unit_${name}`, unitStats: { maxHp: 10, tags: [name] } },
  });
  const summon = (action: DuelAction, battle: DuelBattle) =>
    applyDuelSummonAction(action, battle.resourceState.p1, battle);

  test('a shikigami is spent for the side that called it; the rabbits are not', () => {
    const battle = newBattle();
    const [hounds, rabbits] = [shikigami('hounds'), shikigami('rabbit')];
    summon(hounds, battle);
    summon(rabbits, battle);
    const { p1, p2 } = battle.resourceState;
    expect(isDiscardedByTechnique(hounds, p1, battle)).toBe(true);
    // Both sides are asked about one battle, so the answer hangs on who summoned the unit and not
    // on its being on the field.
    expect(isDiscardedByTechnique(hounds, p2, battle)).toBe(false);
    expect(isDiscardedByTechnique(rabbits, p1, battle)).toBe(false);
  });

  test.each([{ mandatoryWhileUnitActive: 'unit_hounds' }, { mandatoryWhileAnyUnitTag: 'hounds' }])(
    'a card with %j holds while the unit lives',
    (maintenanceSpec) => {
      const battle = newBattle();
      const isValid = () => isMaintenanceCardCurrentlyValid({ id: 'keep', maintenanceSpec }, battle);
      // Another living unit must not be enough; the toad has neither the id nor the tag asked for.
      summon(shikigami('toad'), battle);
      expect(isValid()).toBe(false);
      summon(shikigami('hounds'), battle);
      expect(isValid()).toBe(true);
      // The units stay on the field's list with no health left, so the check must look at health
      // and not at mere presence.
      for (const unit of battle.battlefieldUnits ?? []) unit.hp = 0;
      expect(isValid()).toBe(false);
    },
  );
});

describe("a domain's lock", () => {
  const message = '由于本回合被瑟拉顿效果命中，无法行动，请直接点击锁定。';
  // `triggerRound` counts turns from one, so it fits when `battle.round` is 1. The test walks
  // through rounds 0, 1 and 2 and expects the lock only in the middle one.
  const status = { id: 'domainScriptNoCard', triggerRound: 2, sourceDomainName: '瑟拉顿' };

  test('it waits for its turn, holds all through it, and is gone in the next', () => {
    const battle = newBattle();
    const { p1 } = battle.resourceState;
    p1.statusEffects = [status];
    expect(consumeDomainScriptNoCard(p1, battle)).toBe(false);

    battle.round = 1;
    battle.selectedHandActions.left = [pickOf({ id: 'a' }, 2)];
    // The first call in the right turn uses up the status and throws away the picks already made.
    expect(consumeDomainScriptNoCard(p1, battle)).toBe(true);
    expect([p1.statusEffects, battle.selectedHandActions.left]).toEqual([[], []]);
    battle.actionUiMessage = '';
    // The status is gone by now, so the lock must be remembered elsewhere for the rest of the
    // turn. A repeated call restores the emptied message, yet the log below still holds a single
    // entry.
    expect(consumeDomainScriptNoCard(p1, battle)).toBe(true);
    expect(battle.actionUiMessage).toBe(message);
    expect(battle.resourceLog).toMatchObject([
      { title: '领域封锁手札', detail: '我方岚 被瑟拉顿效果封锁，本轮不能抽取或使用手札。' },
    ]);

    battle.round = 2;
    expect(consumeDomainScriptNoCard(p1, battle)).toBe(false);
  });

  test("the opponent's lock is not told to the player", () => {
    const battle = newBattle({ round: 1 });
    battle.resourceState.p2.statusEffects = [status];
    consumeDomainScriptNoCard(battle.resourceState.p2, battle);
    // The lock is recorded for its side either way; only the line shown to the player stays empty.
    expect([battle.handLockMessages?.right?.message, battle.actionUiMessage]).toEqual([message, '']);
  });
});

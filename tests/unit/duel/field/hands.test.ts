// How others reach into a hand, and what is remembered beside it.
import { expect, test } from 'vitest';
import {
  dropHandCaches,
  getDuelHandCandidateById,
  getDuelHandCandidateCacheStats,
  invalidateDuelHandCandidateCache,
  recallActionPool,
} from '../../../../game/duel/field/hand-caches.ts';
import {
  confiscateOwnCards,
  getUnsettledHandActions,
  lockHands,
  putCardInFront,
  putOwnCardsAside,
  replaceHand,
  returnOwnCards,
} from '../../../../game/duel/field/hands.ts';
import { idsOf, newBattle } from '../battle.ts';
import { cardsOf, pickOf } from '../hand/cards-at-hand.ts';

test('cards that are put in front are remembered, the newest eight', () => {
  const battle = newBattle();
  // Nine cards go in, each ahead of the one before, so the hand reads backwards. The memory has
  // the same order but holds eight entries, and the oldest, a, drops out.
  for (const card of cardsOf(...'abcdefghi')) putCardInFront(battle, 'left', card, { reason: 'gift' });
  const { cards, lastInjected } = battle.handState.left;
  expect(idsOf(cards).join('')).toBe('ihgfedcba');
  expect(lastInjected.map(({ actionId }) => actionId).join('')).toBe('ihgfedcb');
});

test("a trial takes the hand twice and confiscates a card; the rest of the side's own come back", () => {
  const battle = newBattle();
  battle.handState.right.cards = cardsOf('fist', 'blade');
  // The second round is the delicate one: by then the hand holds the replacement defend, and
  // putting cards aside again must not overwrite the side's own fist and blade with it.
  for (const id of ['defend', 'deny']) {
    putOwnCardsAside(battle, 'right');
    replaceHand(battle, 'right', [{ id, handSource: 'trial-replacement' }], { source: 'anti-trial' });
  }
  // The blade is lying aside at this moment, not in the hand, so confiscation has to search the
  // cards that were put aside. It goes to the discard pile and is missing when the rest return.
  confiscateOwnCards(battle, 'right', ({ id }) => id === 'blade', { reason: 'taken' });
  returnOwnCards(battle, 'right');
  // The last replacement stays in front and the returned fist follows it, marked as retained. The
  // memory of injected cards holds deny alone, so replacing a hand also replaces that record.
  expect(battle.handState.right).toMatchObject({
    cards: [{ id: 'deny' }, { id: 'fist', retained: true, handSource: 'trial-restored' }],
    lastInjected: [{ actionId: 'deny', source: 'anti-trial' }],
    discardPile: [{ actionId: 'blade', reason: 'taken' }],
  });
  // The store is emptied on return; if it stayed, a later return could bring the fist back a
  // second time.
  expect(battle.handState.right.preTrialCards).toBeUndefined();
});

test.each([
  ['left', '封锁', []],
  ['right', '', ['shown']],
] as const)(
  "a domain's lock takes the %s side's hands and picks; only a locked player is told",
  (side, told, shown) => {
    // The candidates shown belong to the player on the left: locking the right side must leave
    // them and the message alone.
    const battle = newBattle({ handCandidates: cardsOf('shown') });
    battle.handState[side].cards = [{ id: 'fist', label: '拳' }];
    battle.domainHandState[side].cards = cardsOf('domain_expand');
    battle.selectedHandActions[side] = [pickOf({ id: 'fist' })];
    battle.pendingHandActions[side] = [pickOf({ id: 'fist' })];
    lockHands(battle, side, { round: 2, message: '封锁', sourceDomainName: '瑟拉顿' });

    // The record takes its label from the card and its round from the lock. The card in the domain
    // hand is removed too, but leaves no entry in this discard pile.
    const record = { actionId: 'fist', label: '拳', discardedRound: 2, reason: 'domainNoCardLock' };
    expect(battle.handState[side]).toMatchObject({
      cards: [],
      round: 2,
      lastDiscarded: [record],
      discardPile: [record],
    });
    expect(battle.domainHandState[side]).toMatchObject({ cards: [], round: 2 });
    expect([...battle.selectedHandActions[side], ...getUnsettledHandActions(battle, side)]).toEqual([]);
    expect(battle.domainScriptNoCardLocks).toEqual({ [side]: 2 });
    expect([battle.actionUiMessage, idsOf(battle.handCandidates)]).toEqual([told, shown]);
  },
);

test("the index of the player's cards notices new lists by itself, and a swapped card when it is told", () => {
  const battle = newBattle({ handCandidates: cardsOf('a'), now: () => 86_400_000 });
  // An id that is also the name of an inherited object property must not be found, so the index
  // may not answer from a prototype.
  expect(getDuelHandCandidateById(battle, 'constructor')).toBeUndefined();
  // Assigning a new list is enough to rebuild the index, and for an id in both lists the domain
  // hand's card wins.
  battle.domainHandCandidates = [{ id: 'a', label: 'later' }];
  expect(getDuelHandCandidateById(battle, 'a')?.label).toBe('later');

  // The list stays the same object here, so the index cannot see the swap and b remains unknown
  // until it is invalidated.
  battle.handCandidates[0] = { id: 'b' };
  expect(getDuelHandCandidateById(battle, 'b')).toBeUndefined();
  invalidateDuelHandCandidateCache(battle);
  expect(getDuelHandCandidateById(battle, { id: 'b' })).toBeDefined();
  // The stamp comes from the battle's own clock: 86,400,000 milliseconds are one day after the
  // epoch.
  expect(getDuelHandCandidateCacheStats()).toEqual({ lastInvalidatedAt: '1970-01-02T00:00:00.000Z' });
});

test('a pool is kept for one side of one battle, under its key', () => {
  const battle = newBattle();
  // Each build makes a new list, so the same object coming back proves that the pool was recalled
  // and not built again.
  const build = () => cardsOf('a');
  const pool = recallActionPool(battle, 'left', 'key', build);
  expect(recallActionPool(battle, 'right', 'key', build)).not.toBe(pool);
  expect(recallActionPool(newBattle(), 'left', 'key', build)).not.toBe(pool);
  expect(recallActionPool(battle, 'left', 'key', build)).toBe(pool);
  dropHandCaches(battle, 'left');
  expect(recallActionPool(battle, 'left', 'key', build)).not.toBe(pool);
});

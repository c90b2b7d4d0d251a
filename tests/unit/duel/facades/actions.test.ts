/*
 * Calls the duel's actions through duelActions with arguments that a loosely typed caller may hand
 * over: null fighters, a price in words, entries without a card. The answer must be a stated
 * refusal, a neutral value or the caller's own object, not a throw. The fighters come from seat,
 * which places them in a battle of the test's own, while the shipped documents are loaded once for
 * all the tests.
 */
import { describe, expect, it } from 'vitest';
import { duelActions } from '../../../../game/duel/facades/actions.ts';
import { newBattle, newFighter } from '../battle.ts';
import { HUMAN, JUDGE, openDomain } from '../domains/opening.ts';
import { priced, seat } from '../gates/seat.ts';
import { loadShippedDuel, shippedBattle, shippedCard } from '../shipped.ts';

loadShippedDuel();

describe('the published actions', () => {
  it('refuse a card that lacks a player or an opponent, and still tell its price', () => {
    const { actor, opponent, battle } = seat();
    const refusal = { available: false, reason: '资源状态缺失', costCe: 12 };
    expect(duelActions.getDuelActionAvailability(priced(12), actor, null, battle)).toEqual(refusal);
    expect(duelActions.getDuelActionAvailability(priced(12), null, opponent, battle)).toEqual(refusal);
  });

  it('do not let a card pass on a price that is no number', () => {
    const { actor, opponent, battle } = seat();
    // The unreadable ceCost does not waive the price, since minCe still asks for 500.
    const card = { id: 'a', ceCost: 'dear', cost: { minCe: 500 } };
    expect(duelActions.getDuelActionAvailability(card, actor, opponent, battle).reason).toBe('咒力不足');
  });

  it('list the moves of a trial with their verdicts, and none without an opponent', () => {
    const { actor, opponent, battle, pool } = seat(shippedBattle(JUDGE, HUMAN));
    openDomain(battle);
    const moves = duelActions.buildDuelDomainSpecificActions(actor, opponent, battle);
    expect(moves.find(({ id }) => id === 'request_verdict')?.unavailableReason).toBe('判决尚未成熟');
    expect(pool()).toEqual(expect.arrayContaining(moves));
    expect(duelActions.buildDuelDomainSpecificActions(actor, null, battle)).toEqual([]);
  });

  it('save a life for one miracle, also when nothing is told of the damage', () => {
    const { actor, battle } = seat(
      newBattle({ left: newFighter('left', { specialHandTags: ['miracles'] }) }),
    );
    expect(duelActions.getDuelMiracleStockpile(null, 'left')).toBe(0);
    // A numeral in text counts as its number. Preventing one death then takes one from the stock,
    // 2 - 1 = 1, and leaves 1 hp. Leaving the amount out, as below, sets the stock to 0.
    expect(duelActions.setDuelMiracleStockpile(battle, 'left', '2')).toBe(2);
    actor.hp = 0;
    expect(duelActions.applyDuelMiracleLethalPrevention(actor, battle)).toMatchObject({ afterStock: 1 });
    expect(actor.hp).toBe(1);
    expect(duelActions.applyDuelMiracleLethalPrevention(null, battle)).toBeUndefined();
    expect(duelActions.setDuelMiracleStockpile(battle, 'left')).toBe(0);
  });

  it('prepare a battle card once, and give back what is none', () => {
    const prepared = duelActions.prepareDirectBattleCardRuntimeAction(
      shippedCard('card_divergent_fist_delay'),
    );
    const [loose, plain] = [
      { ...prepared, contexts: 'normal' },
      { id: 'fist', mechanicId: ['a', 'b'] },
    ];
    // Identity, not equality: a card already prepared, one whose contexts is a bare string and one
    // that is no battle card each come back as the same object.
    for (const card of [prepared, loose, plain])
      expect(duelActions.prepareDirectBattleCardRuntimeAction(card)).toBe(card);
    expect(duelActions.normalizeDuelMechanicIds(plain)).toEqual(['a', 'b']);
  });

  it('order a plan by its cards, wherever an entry holds its own', () => {
    // The lower priority goes first, and an entry without one ranks between -1 and 1. The priority
    // is found both under card and under candidate.action.
    const last = { card: { atomicResolvePriority: 1 } };
    const first = { candidate: { action: { atomicResolvePriority: -1 } } };
    expect(duelActions.orderCustomAtomicActionEntries([last, {}, first])).toEqual([first, {}, last]);
  });

  it('index the loaded documents when they are handed none', () => {
    // The counts are those of the shipped documents, so adding a template there means changing the
    // number here.
    expect(duelActions.buildDuelActionTemplateIndexes(null).templateCount).toBe(6);
    expect(duelActions.buildDuelMechanicTemplateIndexes(null).mechanicCount).toBe(19);
  });
});

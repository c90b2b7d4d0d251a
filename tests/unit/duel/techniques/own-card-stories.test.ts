// The families on shipped cards and on cards that a player wrote: through pool, gate, guard and settlement.
import { describe, expect, it } from 'vitest';
import { deepFreeze } from '../../../../game/base/json.ts';
import { randomPick, seededRandom } from '../../../../game/base/random.ts';
import { readDuelCharacterCard } from '../../../../game/duel/fighters/character-card.ts';
import { evaluateDuelCharacterCard } from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import { applyDuelSelectedHandActions } from '../../../../game/duel/hand/play/execution.ts';
import { getDuelActionContext } from '../../../../game/duel/resources/action-context.ts';
import { getStock, getStockMax, type Stock } from '../../../../game/duel/stocks/stocks.ts';
import type { DuelCharacterProfile } from '../../../../game/duel/types.ts';
import { newFighter, newUnit } from '../battle.ts';
import { seat } from '../gates/seat.ts';
import { plan } from '../round/duel.ts';
import { card, lock, play } from '../settlement/bout.ts';
import { fighter, loadShippedDuel, shippedBattle } from '../shipped.ts';

// Runs once when the module loads, so the cases below share one set of shipped data.
loadShippedDuel();

const BLOCKS = { blockToIncomingScale: true };

/** In the form of a battle card. */
function author(...cards: object[]) {
  // What a case writes comes last and wins over the defaults, so a card that names no damage
  // strikes for 50.
  const customHandCards = cards.map((written) => ({ ...card({ damage: 50 }), ...written }));
  // Frozen all the way down, so code that writes to a player's card throws instead of changing it
  // unnoticed.
  const own = readDuelCharacterCard(
    deepFreeze({ characterId: 'own', name: '岚', customDuel: true, customHandCards }),
  );
  return enter(evaluateDuelCharacterCard(own));
}

/** Every blow lands, and nobody runs out of anything but a stock. */
function enter(profile: DuelCharacterProfile) {
  const left = seat(shippedBattle(profile, newFighter('right'), { rng: () => 0 }));
  const { battle, actor, opponent, offered } = left;
  Object.assign(actor, { ce: 1000, maxCe: 1000 });
  Object.assign(opponent, { hp: 1e6, maxHp: 1e6 });
  return {
    ...left,
    stock: (stock: Stock) => getStock(battle, 'left', stock),
    refusal: (id: string) => offered(id).unavailableReason,
    settle: (id: string) => play(battle, offered(id)),
    /** In a turn of its own, locked before it is played. Answers what is left of a blow against it. */
    guard(id: string) {
      // The round moves and the old action context is dropped before the card is fetched, so
      // nothing from an earlier turn counts in the answer. The same card object is then locked and
      // played.
      battle.round += 1;
      battle.actionContext = null;
      const locked = offered(id);
      lock(battle, 'left', locked);
      play(battle, locked);
      return getDuelActionContext(battle, 'left');
    },
  };
}

describe('a stock', () => {
  it('of rope is used up for good', () => {
    const { settle, refusal, stock } = enter(fighter('estravo_corlandis'));
    settle('drisquane_technique_break');
    // The second break takes the rope from 3 to 1. A third is refused although some rope is left,
    // and the restraint then uses up that last 1.
    expect(settle('drisquane_technique_break').drisquane).toMatchObject({ lengthBefore: 3, lengthAfter: 1 });
    expect(refusal('drisquane_technique_break')).toBe('德里斯长度不足');
    settle('drisquane_restraint');
    expect(stock('rope')).toBe(0);
  });

  it('of tickets is refused, stocked and cashed in', () => {
    const { settle, refusal, stock } = enter(fighter('wickhevel_main_start'));
    expect(refusal('recontract_santana_sedan')).toBe('契约票据不足');
    settle('recontract_receipt_stock');
    expect(refusal('recontract_santana_sedan')).toBe('');
    settle('recontract_santana_sedan');
    expect(stock('tickets')).toBe(1);
  });

  // A gain of 5 less a cost of 3 leaves the 2 expected at the end. The factor is what the stock
  // adds to the spending card's blow.
  it.each<[Stock, string, object, object, string, number]>([
    ['humor', 'comedian', { comedianHumorGain: 5 }, { comedianHumorCost: 3 }, '笑点不足', 1.3],
    ['stance', 'wexmoor', { wexmoorStanceGain: 5 }, { wexmoorStanceCost: 3 }, '架势稳定不足', 1.2],
  ])('of %s is refused, built up and spent, and counts once', (kind, family, gain, cost, reason, factor) => {
    const [build, spend] = [`${family}_build`, `${family}_spend`];
    const { settle, refusal, offered, stock } = author({ id: build, ...gain }, { id: spend, ...cost });
    expect(refusal(spend)).toBe(reason);
    const plain = settle(build).directDamage;
    // The hand still shows the written 50, and the stock is counted at settlement. Counted in both
    // places, humor would give 1.3 × 1.3 = 1.69, far outside the tolerance of 0.05.
    expect(offered(spend).effect?.damage).toBe(50);
    expect(settle(spend).directDamage / plain).toBeCloseTo(factor, 1);
    expect(stock(kind)).toBe(2);
  });

  it('that the pool has patched a card for leaves the card its own effects', () => {
    const marked = card(
      { damage: 50, block: 20 },
      { ...BLOCKS, opponentStatuses: [{ id: 'nailed', label: '钉', rounds: 2 }] },
    );
    const { guard, settle, offered, opponent } = author({
      ...marked,
      id: 'nail',
      tacticalResourceKind: 'nailMarks',
      tacticalResourceGain: 2,
    });
    settle('nail');
    // The first play has nailed the opponent already. Clearing the list means that the status
    // found below can only come from the second play, made with the patched card.
    opponent.statusEffects = [];
    expect(offered('nail').unpatched).toBeDefined();
    expect(guard('nail').cardBlockIncomingHpScale).toBeLessThan(1);
    expect(opponent.statusEffects.map(({ id }) => id)).toContain('nailed');
  });

  it('stays within its bounds through ten thousand cards, and a refused card pays nothing', () => {
    // The gain of 1e9 and the negative taboo gain push stocks past either end, so their bounds are
    // really put to the test. The last card draws on two stocks at once, and a refusal over one
    // mustn't take from the other.
    const cards = [
      { id: 'drisquane_loop', drisquaneCost: 1 },
      { id: 'recontract_collect', contractTicketGain: 3 },
      { id: 'recontract_cash_in', contractTicketCost: 5 },
      { id: 'comedian_warm', comedianHumorGain: 1e9, comedianColdReduce: 1, comedianTabooGain: 30 },
      { id: 'comedian_flop', comedianHumorCost: 4, comedianColdGain: 2, comedianTabooGain: -7 },
      { id: 'wexmoor_set', wexmoorStanceGain: 2 },
      { id: 'wexmoor_cut', wexmoorStanceCost: 3, contractTicketCost: 1 },
    ];
    const stocks: Stock[] = ['rope', 'tickets', 'humor', 'cold', 'taboo', 'stance'];
    // One seeded generator serves all 200 duels of 50 steps, so a failure comes back with the same
    // sequence of cards.
    const random = seededRandom('stocks');
    const faults: string[] = [];
    for (let duel = 0; duel < 200; duel += 1) {
      const { battle, actor, opponent, pool, stock } = author(...cards);
      const held = pool().filter(({ customDuelCard }) => customDuelCard);
      for (let step = 0; step < 50; step += 1) {
        const before = stocks.map(stock).join();
        const actions = plan(battle, 'left', randomPick(random, held) ?? { id: '' });
        const { applied } = applyDuelSelectedHandActions(actor, opponent, battle, { actions });
        const after = stocks.map(stock).join();
        const isBounded = stocks.every((kind) => stock(kind) >= 0 && stock(kind) <= getStockMax(kind));
        // Two things count as a fault: a stock outside 0 to its maximum, whether or not the card
        // was applied, and any change made by a card that was refused.
        if (!isBounded || (!applied && after !== before))
          faults.push(`${actions[0]?.id}: ${before} → ${after}`);
      }
      // If every card were refused, nothing would move and the list of faults would stay empty.
      // Spent rope shows that cards were really paid for.
      expect(stock('rope')).toBeLessThan(5);
    }
    expect(faults).toEqual([]);
  });
});

describe('a companion', () => {
  it('lends its first tool to one blow', () => {
    const tool = { id: 'swing', tags: ['咒具'], cost: { ce: 40 } };
    const { settle } = author({ ...card({}), id: 'own_weapon_inventory_curse_cycle' }, tool);
    const plain = settle('swing');
    // The tool settles without cursed energy although its card asks for 40.
    expect(plain.costCe).toBe(0);
    settle('own_weapon_inventory_curse_cycle');
    // The companion's help is worth 1.18 and is gone after one swing: the next one equals the
    // plain blow exactly.
    expect(settle('swing').directDamage / plain.directDamage).toBeCloseTo(1.18, 1);
    expect(settle('swing').directDamage).toBe(plain.directDamage);
  });

  it('on its track thickens a screen that was locked before it was played', () => {
    const { settle, guard, opponent } = author(
      { ...card({}), id: 'shikigami_orbit_domain' },
      { ...card({ block: 20 }, BLOCKS), id: 'shikigami_tracking_screen' },
      { ...card({ block: 36 }, BLOCKS), id: 'wall' },
    );
    // Both guards are measured before the orbit is opened. A lower scale means less HP lost, so
    // the wall of 36 must come out below the screen of 20.
    const [thin, thick] = ['shikigami_tracking_screen', 'wall'].map(
      (id) => guard(id).cardBlockIncomingHpScale,
    );
    expect(thick).toBeLessThan(thin ?? 0);
    settle('shikigami_orbit_domain');
    // With the orbit open, the screen of 20 shields exactly as well as the wall of 36 did.
    expect(guard('shikigami_tracking_screen').cardBlockIncomingHpScale).toBe(thick);
    expect(opponent.statusEffects.map(({ id }) => id)).toContain('kelzornOrbitZoneControl');
  });
});

it('the angel’s ladder is shown plain, and strikes a summoner harder', () => {
  const { settle, offered, battle } = author({ id: 'jacobs_ladder' });
  const plain = settle('jacobs_ladder').directDamage;
  // The unit arrives between the two plays, so it alone accounts for the difference. The hand goes
  // on showing 50, and the extra 16 percent appears at settlement.
  battle.battlefieldUnits = [newUnit('right')];
  expect(offered('jacobs_ladder').effect?.damage).toBe(50);
  expect(settle('jacobs_ladder').directDamage / plain).toBeCloseTo(1.16, 1);
});

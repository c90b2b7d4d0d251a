/*
 * Holds the damage shown on a card against the damage it deals when played. Shipped cards are read
 * once, the battle is changed, and they are read again before the blow; cards written here go
 * through two rounds of looking and striking. Dice and tactics are fixed, so a difference comes
 * from the battle's state. Looking has to leave that state alone, or the strike that follows would
 * start from other numbers.
 */
import { beforeAll, expect, it } from 'vitest';
import { setCounter } from '../../../../game/duel/counters/state.ts';
import { getDuelHandCardViewModel } from '../../../../game/duel/hand/cards/offers.ts';
import { getDuelCompactAttackValue } from '../../../../game/duel/hand/cards/shown-attack.ts';
import { buildDuelActionPool } from '../../../../game/duel/pool/pool.ts';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { use } from '../atomic-runtime/play.ts';
import { loadShippedDuel, shippedBattle } from '../shipped.ts';
import { bout, card, HIT, play } from './bout.ts';

beforeAll(loadShippedDuel);

it.each<[card: string, who: string, meanwhile: (battle: DuelBattle) => unknown]>([
  ['obrastel_see_you_off', 'obrastel_tresholt', (battle) => Object.assign(battle, { round: 5 })],
  [
    'estravo_ever_closer',
    'estravo_corlandis',
    (battle) => setCounter(battle, 'left', 'drisquane', 'length', 1),
  ],
  [
    'ravokai_black_flash',
    'tahlix_brenvoch_after68',
    ({ resourceState }) => Object.assign(resourceState.p1, { hp: 300 }),
  ],
  ['ce_reinforcement', 'obrastel_tresholt', (battle) => Object.assign(battle, { selectedTactic: 'delay' })],
  ['domain_expand', 'morvane_velin', (battle) => Object.assign(battle, { selectedTactic: 'delay' })],
  [
    'basic_physical_strike',
    'obrastel_tresholt',
    ({ resourceState }) => resourceState.p1.statusEffects.push({ id: 'blackFlashWindow', rounds: 1 }),
  ],
])('%s takes what its face says, also when that has changed since it was dealt', (id, who, meanwhile) => {
  const battle = shippedBattle(who, 'burrask_velin', {
    rng: HIT,
    selectedTactic: 'technique',
    opponentTactic: 'technique',
  });
  const { p1, p2 } = battle.resourceState;
  const card = buildDuelActionPool(p1, p2, battle).find((each) => each.id === id);
  if (!card) throw new Error(`${who} has no ${id}`);
  const readFace = () => getDuelCompactAttackValue(getDuelHandCardViewModel(card, p1, p2, battle), card);
  const dealt = readFace();
  // The change comes after the card was taken from the pool, so the second reading has to work
  // from the battle as it now stands and not from numbers fixed at the deal.
  meanwhile(battle);
  const shown = readFace();
  // Guards the row itself: if the change did not move the number, a stale face would pass the
  // comparison below as well.
  expect(shown).not.toBe(dealt);
  expect(play(battle, card).damageApplied).toBe(shown);
});

const EARLY = { trigger: 'pre-damage' };
const STRONGER = { outgoingScale: 1.2, rounds: 2 };

// The second number is for the same card played again. Heat goes from 5 to 10, so the factor 1 +
// 0.1 per point is 1.5 and then 2. The wound takes 500 HP to 200, a ratio of 0.4, which meets the
// condition for 1.3. The status of 1.2 is renewed and not multiplied, so the blow stays at 120.
it.each<[what: string, blows: [first: number, second: number], ...effects: object[]]>([
  ['a status before its blow', [120, 120], use('add_status', STRONGER, EARLY)],
  ['a status behind its blow', [100, 120], use('add_status', STRONGER, { trigger: 'on-hit' })],
  [
    'a counter that grows',
    [150, 200],
    use('adjust_counter', { counterId: 'heat', amount: 5 }, EARLY),
    use(
      'register_counter_modifier',
      { counterId: 'heat', field: 'outgoingScale', offset: 1, perCounter: 0.1 },
      EARLY,
    ),
  ],
  [
    'a wound of its own',
    [130, 130],
    use('adjust_resource', { resource: 'hp', basis: 'current', ratio: -0.6 }, EARLY),
    use(
      'modify_damage',
      { multiplier: 1.3 },
      { when: [{ source: 'self.hpRatio', operator: '<', threshold: 0.5 }] },
    ),
  ],
])('a written card that brings %s takes what its face says', (_what, [first, second], ...effects) => {
  const { battle, left, right } = bout();
  const written = card({ damage: 100, special: { atomicEffects: effects } });
  const look = () => getDuelHandCardViewModel(written, left, right, battle).numericPreview.finalDamage;
  const strike = () => play(battle, written).damageApplied;
  // Looking twice shows that a look leaves nothing behind: had the first one really added its 5
  // heat, the second would read 200.
  expect([look(), look(), strike()]).toEqual([first, first, first]);
  expect([look(), strike()]).toEqual([second, second]);
});

it('throws nothing away for a look at a card that does so before its blow', () => {
  const { battle, left, right } = bout();
  const held = { ...card({ damage: 5 }), cardInstanceId: 'held' };
  battle.handState.left.cards = [held];
  const discard = use('discard_card', { cardInstanceId: 'held' }, EARLY);
  const written = card({ damage: 100, special: { atomicEffects: [discard] } });
  getDuelHandCardViewModel(written, left, right, battle);
  expect(battle.handState.left.cards).toEqual([held]);
});

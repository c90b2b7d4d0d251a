// Battle cards with written effects and summons, as a player meets them: dealt, picked and played in whole rounds.
import { beforeEach, expect, it } from 'vitest';
import { listHeldCards } from '../../../../game/duel/battle/availability.ts';
import { discardDuelCard, selectDuelCard } from '../../../../game/duel/battle/moves.ts';
import { getDuelActionEntry } from '../../../../game/duel/hand-card.ts';
import { readAuthoredCard } from '../../../../game/duel/pool/authored/card.ts';
import { settleDuelRound } from '../../../../game/duel/round/round.ts';
import { state } from '../../../../game/state/state.ts';
import { startDuel } from '../round/duel.ts';
import { bout, play as settle } from '../settlement/bout.ts';
import { fighter, loadShippedDuel, shippedCard } from '../shipped.ts';
import { use } from './play.ts';

beforeEach(loadShippedDuel);

/**
 * The left fighter in each duel here, so the written cards land in this fighter's hand.
 */
const HOLDER = 'calvenne_thimbrel_volume0_true_ysmeer';

/**
 * Copies a shipped card as the model and overwrites whatever would disturb a test: tags, effects
 * and the special block go, the CE cost is 1 and the blow cannot be evaded. `more` is spread last
 * and therefore wins, which is how the companion test replaces even the 'copy' match tag.
 */
function write(id: string, special: object, more: object = {}, model = 'card_divergent_fist_delay') {
  const card = shippedCard(model);
  return {
    ...card,
    id: `card_${id}`,
    actionId: id,
    name: id,
    tags: [],
    matchTags: ['copy'],
    cost: { ...card.cost, ce: 1 },
    accuracy: { ...card.accuracy, evasionAllowed: false },
    effect: { ...card.effect, damage: 5, effects: [], special: { ...special } },
    ...more,
  };
}

const effects = (...atomicEffects: object[]) => ({ atomicEffects });

/** The holder's own cards are these and no others, and his opponent only ever stands by. */
function duelWith(cards: object[], opponent = 'fenstrow_caldrewe_velin') {
  // The tags are joined before matching, so a card drops out if "copy" or "ysmeer" occurs anywhere
  // in any of its match tags. Written cards are added after this filter and are not subject to it.
  const others =
    state.battleCards?.cards.filter(({ matchTags }) => !/copy|ysmeer/.test(matchTags.join())) ?? [];
  Object.assign(state, { battleCards: { ...state.battleCards, cards: [...others, ...cards] } });
  const battle = startDuel({ left: fighter(HOLDER), right: fighter(opponent) });
  // Written cards deal 5 damage, so 5000 HP keeps several rounds of blows from deciding the duel.
  for (const side of [battle.resourceState.p1, battle.resourceState.p2])
    Object.assign(side, { hp: 5000, maxHp: 5000 });

  const held = (id: string) => listHeldCards(battle, 'left').find((card) => card.id === id);
  // Plays one whole round: pay the pending discards, select the given cards in order, then settle
  // with an empty right side. Each selection must succeed before settlement reads the list of
  // selected actions.
  function turn(...ids: string[]): void {
    const hand = battle.handState.left;
    // Special hand cards and permanent ones are not offered as discards. The filter yields a new
    // array, so discarding in the loop below cannot shift the cards still to be visited.
    const spare = hand.cards.filter(
      (card) => !getDuelActionEntry(card).specialHandCard && !card.retainedPermanent,
    );
    for (const { id } of spare.slice(0, hand.pendingDiscardCount ?? 0)) discardDuelCard(battle, id);
    for (const actionId of ids)
      expect(selectDuelCard(battle, { actionId })).toMatchObject({ outcome: 'done' });
    expect(settleDuelRound(battle, { cards: { left: battle.selectedHandActions.left, right: [] } })).toBe(
      'played',
    );
    if (ids.length > 0) expect(battle.currentActions?.map(({ id }) => id)).toEqual(ids);
  }
  return { battle, held, turn };
}

it('deals a finisher once its counter is full, and hides it again when that is spent', () => {
  const gate = { counterId: 'heat', amount: 2, hideWhenUnavailable: true, guaranteedWhenAvailable: true };
  const { held, turn } = duelWith([
    write('stoke', effects(use('adjust_counter', { counterId: 'heat', amount: 1 }))),
    write('burst', effects(use('consume_counter', gate))),
  ]);
  // Heat goes 1, 2, then back to 0 as the finisher consumes its 2. The finisher is therefore
  // absent, dealt, and absent again, with the hand read after each settled round.
  const isDealt = ['stoke', 'stoke', 'burst'].map((id) => {
    turn(id);
    return held('burst') !== undefined;
  });
  expect(isDealt).toEqual([false, true, false]);
});

it("lends the opponent's cards for the turns of the grant", () => {
  // With a duration of 1 that starts next round, the loan covers just the round after "borrow".
  // The borrowed card is playable in the second turn and gone once that turn is settled.
  const loan = { source: 'opponent', slotId: 'loan', durationRounds: 1, durationStartsNextRound: true };
  const { held, turn } = duelWith([write('borrow', effects(use('grant_temporary_technique_tag', loan)))]);
  expect(held('ratio_measure')).toBeUndefined();
  turn('borrow');
  turn('ratio_measure');
  expect(held('ratio_measure')).toBeUndefined();
});

it('shows a borrowed technique by one of its cards, not by its tag', () => {
  const loan = { source: 'opponent', slotId: 'loan', durationRounds: 3 };
  const { battle, turn } = duelWith([write('borrow', effects(use('grant_temporary_technique_tag', loan)))]);
  turn('borrow');
  // The grant stores a technique tag, but the status must show a card's name and the log must not
  // leak the raw tag.
  expect(battle.resourceState.p1.statusEffects.map(({ label }) => label)).toContain('复制术式：「十划」一系');
  expect(battle.resourceLog.map(({ detail }) => detail).join()).not.toContain('ratio_technique');
});

it('offers no card for a unit whose time is over, and lets it be called again at once', () => {
  const summonId = shippedCard('card_transfigured_swarm').summon.unitId;
  // The required unit is the one that the model card itself summons, so "call" is shut while its
  // own unit stands. Two rounds cover the turn of the call and the one after it.
  const call = { ...effects(use('require_summon', { summonId, presence: 'absent' })), durationRounds: 2 };
  const { held, turn } = duelWith([
    write('call', call, {}, 'card_transfigured_swarm'),
    write('urge', effects(use('require_summon', { summonId }))),
  ]);
  // A card can be listed and still be unavailable, so both are asked. One that is not held gives
  // undefined and drops out as well.
  const playable = () => ['call', 'urge'].filter((id) => held(id)?.available);
  turn('call');
  expect(playable()).toEqual(['urge']);
  turn('urge');
  expect(playable()).toEqual(['call']);
});

it("keeps the companion's finisher in the hand for as long as she stands", () => {
  const cannon = 'calvenne_true_pure_love_cannon';
  const manifestation = 'calvenne_ysmeer_full_manifestation';
  const tags = ['calvenne_ysmeer_manifestation_volume0', 'ysmeer_full_manifestation'];
  // The finisher is tied to a unit tag that stands second in `tags` and is left out of the match
  // tags. Three rounds cover the summoning turn and two shots, after which the finisher leaves the
  // hand.
  const { held, turn } = duelWith([
    write(
      manifestation,
      { durationRounds: 3 },
      { tags, matchTags: tags.slice(0, 1) },
      'card_transfigured_swarm',
    ),
    write(cannon, { maintenanceSpec: { mandatoryWhileAnyUnitTag: 'ysmeer_full_manifestation' } }),
  ]);
  expect(held(cannon)).toBeUndefined();
  turn(manifestation);
  turn(cannon);
  turn(cannon);
  expect(held(cannon)).toBeUndefined();
});

it("gives a player's unit the HP that he wrote as its maximum", () => {
  const summon = { unitId: 'crow', unit: { maxHp: 200, damage: 10 } };
  // The card goes through the reader for authored cards first. If the reader returned nothing, the
  // expectation below would fail rather than be skipped.
  const card = readAuthoredCard({ ...write('call', {}), matchTags: [], summon }, 'call');
  expect(card && settle(bout().battle, card).summon).toMatchObject({ hp: 200 });
});

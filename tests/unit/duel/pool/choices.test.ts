/*
 * Pins how duel actions are rated, from the score of a single card, through the choices offered
 * and the first idea of the CPU, to the risk label. A table row often pairs its input with a
 * function that changes a fresh seat in place, and the tested function reads the seat only
 * afterwards, so arranging has to come first. Expected values depend on the shipped duel data,
 * which is loaded once before the tests are defined.
 */
import { describe, expect, it } from 'vitest';
import { getDuelCpuAction, pickDuelActionChoices } from '../../../../game/duel/pool/choices.ts';
import { getDuelActionRiskLabel } from '../../../../game/duel/pool/risk-label.ts';
import { scoreDuelActionCandidate } from '../../../../game/duel/pool/score.ts';
import { setStock } from '../../../../game/duel/stocks/stocks.ts';
import { readSituation } from '../../../../game/duel/techniques/situation.ts';
import type { HeldCard } from '../../../../game/duel/types.ts';
import { idsOf } from '../battle.ts';
import { GAMBLER, HUMAN, JUDGE, openDomain } from '../domains/opening.ts';
import { type Seat, seat } from '../gates/seat.ts';
import { loadShippedDuel, shippedBattle } from '../shipped.ts';

loadShippedDuel();

/**
 * Works by mutating the seat. The return value is ignored, so one-line arrows around Object.assign
 * or setStock fit the type.
 */
type Arrange = (seat: Seat) => unknown;
const asItIs: Arrange = () => {};
/**
 * The assignment is shallow: a field such as statusEffects is replaced as a whole, not merged.
 */
const own =
  (changes: object): Arrange =>
  ({ actor }) =>
    Object.assign(actor, changes);
/**
 * The load is given as a share of the domain's own threshold, so 0.8 means four fifths of it,
 * whatever the seat's threshold is.
 */
const loaded =
  (load: number): Arrange =>
  ({ actor }) =>
    Object.assign(actor.domain, { active: true, load: load * actor.domain.threshold });
const threat: Arrange = ({ opponent }) => Object.assign(opponent.domain, { active: true });
const under = (id: string) => own({ statusEffects: [{ id, value: 1 }] });

describe('the score', () => {
  // The situation is read at the moment of the call, so changes made to the seat later do not
  // count.
  const score = (card: HeldCard, { actor, opponent, battle }: Seat): number =>
    scoreDuelActionCandidate(card, readSituation(actor, opponent, battle));
  const sediment = { id: 'a', name: '反领域', tacticalResourceKind: 'cursedObjectSediment' };
  const flames = {
    id: 'a',
    tags: ['disaster_flames'],
    disasterResourceKind: 'flameHeat',
    disasterResourceCost: 2,
  };
  const release = { id: 'brezzic_mythical_beast_release', tags: ['mythical_beast_amber'] };

  // The last column is not the score but what the card's fields and the state add to it. A refused
  // card at -8 therefore scores between -7 and -6 in total.
  it.each<[string, HeldCard, Arrange, number]>([
    ['a refused card', { id: 'a', available: false }, asItIs, -8],
    ['any card, without cursed energy', { id: 'a' }, own({ ce: 0, maxCe: 0 }), -2],
    ['a guard, low on everything', { id: 'defensive_frame' }, own({ ce: 10, hp: 10, stability: 0.1 }), 6.7],
    ['a dear card while nothing comes back', { id: 'a', costCe: 9 }, under('ceRegenBlocked'), -1.5],
    ['a healing at half HP', { id: 'a', rctHealing: true }, own({ hp: 50 }), 3.3],
    ['output against a human', { id: 'a', rctOutput: true }, asItIs, -6.5],
    ['forcing a strained domain', { id: 'domain_force_sustain' }, loaded(0.8), 0],
    ['releasing it', { id: 'domain_release' }, loaded(0.8), 5.2],
    ['the one answer to a domain', { id: 'domain_survival_guard' }, threat, 2.9],
    ['flames without heat', flames, asItIs, -7],
    ['flames with it', flames, ({ battle }) => setStock(battle, 'left', 'flameHeat', 2), 0],
    ['a ward against no domain', sediment, asItIs, -0.8],
    ['a ward against one', sediment, threat, 6.4],
    [
      'restocking two tickets',
      { id: 'recontract_receipt_stock', tags: ['contract_recreation'] },
      ({ battle }) => setStock(battle, 'left', 'tickets', 2),
      5.2,
    ],
    ['the amber in the first round', release, asItIs, -6.6],
  ])('of %s', (_what, card, arrange, change) => {
    const left = seat();
    arrange(left);
    const total = score({ available: true, ...card }, left) - change;
    // What is left is 1 and the jitter, which has three decimals and follows from the id.
    expect(total).toBeGreaterThanOrEqual(1 - 1e-9);
    expect(total).toBeLessThan(2);
    // Cards with the id 'a' share their jitter with a plain card of that id, so what remains can
    // be compared to nine decimals instead of within a range of 1.
    const calm = seat();
    // Both seats must agree on whether the enemy domain is open, as the ward is also scored
    // against an open one.
    calm.opponent.domain.active = left.opponent.domain.active;
    if (card.id === 'a') expect(total).toBeCloseTo(score({ id: 'a', available: true }, calm), 9);
  });
});

describe('the choices', () => {
  const pick = ({ actor, opponent, battle }: Seat, count?: number) =>
    pickDuelActionChoices(actor, opponent, battle, count);

  it('are three, and refused cards come last', () => {
    const left = seat();
    expect(pick(left)).toHaveLength(3);
    // Asking for 99 must not pad the list: it ends with the pool.
    const verdicts = pick(left, 99).map(({ available }) => available);
    expect(verdicts).toHaveLength(left.pool().length);
    // The last available card must directly precede the first refused one: true, true, false gives
    // 1 + 1 = 2. With no refused card indexOf gives -1 and the test fails, so the pool has to
    // contain one.
    expect(verdicts.lastIndexOf(true) + 1).toBe(verdicts.indexOf(false));
  });

  it.each([
    [JUDGE, 'left', ['present_evidence', 'press_charge']],
    [JUDGE, 'right', ['defend', 'challenge_evidence']],
    [GAMBLER, 'left', ['advance_jackpot', 'raise_probability']],
  ] as const)('in the domain of %s begin, for the %s side, with %o', (owner, side, ids) => {
    // The owner sits on the left, so the row for the right side reads the same domain from his
    // opponent's seat.
    const battle = shippedBattle(owner, HUMAN);
    openDomain(battle);
    expect(idsOf(pick(seat(battle, side), 2))).toEqual(ids);
  });
});

describe('the first idea of the CPU', () => {
  it.each<[string, Arrange, string | undefined]>([
    ['fresh', asItIs, 'domain_expand'],
    ['wounded', own({ hp: 5 }), 'defensive_frame'],
    ['drained', own({ ce: 20 }), 'residue_reading'],
    ['in an easy domain', loaded(0.2), 'domain_force_sustain'],
    ['in a breaking one', loaded(0.8), 'domain_release'],
    ['against a domain', threat, 'domain_clash'],
    ['beaten', own({ hp: 0 }), undefined],
  ])('%s', (_what, arrange, id) => {
    const left = seat(shippedBattle('ketrow_ambrel_corlandis', HUMAN));
    arrange(left);
    // A beaten fighter gets no action at all, which the optional chaining turns into the expected
    // undefined.
    expect(getDuelCpuAction(left.actor, left.opponent, left.battle)?.id).toBe(id);
  });

  it('is the best card where none of the usual ones is there', () => {
    const { actor, opponent, battle } = seat();
    // At this HP the table above grants a healing 3.3, while the jitter spans less than 1.
    actor.hp = 50;
    const pool = [{ id: 'a' }, { id: 'b', rctHealing: true }].map((card) => ({ ...card, available: true }));
    expect(getDuelCpuAction(actor, opponent, battle, pool)?.id).toBe('b');
  });
});

// The state can outrank the declared risk: a sustain marked low is labelled extreme at 0.8 of the
// threshold. A reason for refusal outranks the warning about the imbalance in turn.
it.each<[HeldCard, Arrange, string]>([
  [{ id: 'a' }, asItIs, '风险未知'],
  [{ id: 'domain_clash', risk: 'high' }, asItIs, '高风险'],
  [{ id: 'domain_clash', risk: 'high' }, threat, '高负荷，对抗领域'],
  [{ id: 'domain_force_sustain', risk: 'low' }, loaded(0.8), '极高风险，可能领域崩解'],
  [{ id: 'a', costCe: 9 }, under('ceRegenBlocked'), '咒力回流断裂，慎用高消耗手法'],
  [{ id: 'domain_expand' }, under('techniqueImbalance'), '术式失衡中，风险上升'],
  [{ id: 'domain_expand', unavailableReason: '咒力不足' }, under('techniqueImbalance'), '咒力不足'],
])('the risk label of %o', (card, arrange, label) => {
  const left = seat();
  arrange(left);
  expect(getDuelActionRiskLabel(card, left.actor, left.opponent)).toBe(label);
});

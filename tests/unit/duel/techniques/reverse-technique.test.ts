/*
 * Checks who holds the cards of the reverse technique, how much they heal, and which cards a
 * fighter's identity lets through. The small cases seat a fighter whose profile states just the
 * id, traits, notes, tags or grade that decide the outcome. The case between them goes through the
 * shipped fighters and holds the forecast made from two profiles against the cards built in an
 * actual battle.
 */
import { describe, expect, it } from 'vitest';
import { isDuelActionAllowedByActorIdentity } from '../../../../game/duel/techniques/identity-filter.ts';
import {
  buildReverseCursedTechniqueActions,
  canPurge,
} from '../../../../game/duel/techniques/reverse-technique.ts';
import type { DuelAction, DuelCharacterProfile } from '../../../../game/duel/types.ts';
import { newFighter } from '../battle.ts';
import { fighter, fighterIds, loadShippedDuel, shippedBattle } from '../shipped.ts';
import { sitDown } from './table.ts';

const seat = (profile: Partial<DuelCharacterProfile>) => sitDown({ left: newFighter('left', profile) });

function cardsOf(profile: Partial<DuelCharacterProfile>, hp = 100) {
  const { actor, battle } = seat(profile);
  return buildReverseCursedTechniqueActions(Object.assign(actor, { hp, maxHp: 150 }), battle);
}

describe('the reverse technique', () => {
  // A deeper wound heals more: 16 with 10 HP missing, 20 with 50 and 24 with 100. With only 2
  // missing no card is built.
  it.each([
    [50, [{ healing: 24, weight: 8.4 }]],
    [100, [{ healing: 20, weight: 6.1 }]],
    [140, [{ healing: 16 }]],
    [148, []],
  ])('heals by the wound at %d of 150 HP', (hp, cards) => {
    expect(cardsOf({ id: 'vispell' }, hp)).toMatchObject(cards);
  });

  // The last two rows differ in their notes alone. The bracketed word marks the fighter as a
  // spirit and costs him the card, while a sentence that merely mentions spirits does not.
  it.each<[Partial<DuelCharacterProfile>, string[]]>([
    [{}, []],
    [{ id: 'fennaby_trosslin_support_candidate' }, ['rct_healing', 'rct_output']],
    [{ traits: ['healer'] }, ['rct_healing', 'rct_output']],
    [{ id: 'ysmeer_quellard_modern_full' }, []],
    [{ traits: ['反转术式'], notes: '（咒灵）' }, []],
    [{ traits: ['反转术式'], notes: '常与咒灵交手' }, ['rct_healing']],
  ])('gives %j the cards %j', (profile, types) => {
    expect(cardsOf(profile).map(({ type }) => type)).toEqual(types);
  });
});

it('tells before the duel who could end whom with one card, as the duel itself then has it', () => {
  loadShippedDuel();
  const spirit = fighter('burrask_velin');
  const purgers = fighterIds().filter((id) => canPurge(fighter(id), spirit));
  // Two empty lists would be equal as well, so one known name must be found first.
  expect(purgers).toContain('fennaby_trosslin_support_candidate');
  const holders = fighterIds().filter((id) => {
    const battle = shippedBattle(id, spirit.id);
    return buildReverseCursedTechniqueActions(battle.resourceState.p1, battle).some(
      ({ rctOutput }) => rctOutput,
    );
  });
  // Both lists filter the same ids in the same order, so they can be compared as they stand.
  expect(purgers).toEqual(holders);
  expect(purgers.filter((id) => canPurge(fighter(id), fighter('vispell')))).toEqual([]);
});

describe('the identity filter', () => {
  const cards: DuelAction[] = [
    { id: 'heal', rctHealing: true },
    { id: 'output', rctHealing: true, rctOutput: true },
    { id: 'curse_regen' },
    { id: 'own', rctHealing: true, specialHandCard: true },
    { id: 'dog', specialHandTags: ['ten_shadows'], specialHandCard: true },
  ];

  // A special card without tags passes in all four rows, while the tagged one needs its tag on the
  // profile. The grade in the last row outweighs the healer trait: the general healing cards go
  // and the spirit's own regeneration comes in.
  it.each<[Partial<DuelCharacterProfile>, string[]]>([
    [{ specialHandTags: ['ten_shadows'] }, ['own', 'dog']],
    [{ traits: ['反转术式'] }, ['heal', 'own']],
    [{ traits: ['healer'] }, ['heal', 'output', 'own']],
    [{ traits: ['healer'], officialGrade: '特级咒灵' }, ['curse_regen', 'own']],
  ])('leaves %j the cards %j', (profile, ids) => {
    const { actor, battle } = seat(profile);
    expect(
      cards.filter((card) => isDuelActionAllowedByActorIdentity(card, actor, battle)).map(({ id }) => id),
    ).toEqual(ids);
  });
});

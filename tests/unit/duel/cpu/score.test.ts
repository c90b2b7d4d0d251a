/*
 * Checks three parts of how the CPU values its cards: the strategy chosen from two standings, the
 * score of a single card, and the points a card earns from the cards placed before it. The
 * strategy is a plain function of its arguments, so those rows need no battle. Scores and
 * synergies first survey a situation at a bare table, then prepare a card against it, and finally
 * call the prepared function with the cards already laid.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { prepareScore } from '../../../../game/duel/cpu/score.ts';
import { chooseDuelCpuStrategy, type Standing } from '../../../../game/duel/cpu/strategy.ts';
import { prepareSynergy } from '../../../../game/duel/cpu/synergy.ts';
import type { HeldCard } from '../../../../game/duel/types.ts';
import { loadShippedDuel } from '../shipped.ts';
import { blow, situationOf } from './table.ts';

beforeEach(loadShippedDuel);

describe('the strategy', () => {
  // This same object, unchanged, is the opponent in all the rows; a row overrides only the CPU's
  // own side.
  const even: Standing = {
    hp: 100,
    maxHp: 100,
    ce: 100,
    maxCe: 100,
    domainActive: false,
    domainAccess: true,
  };

  // The rows sit close to the borders. At 24 CE, 36 HP gives DEFENSE and 37 HP gives VALUE, though
  // the expected damage differs as well. The first two rows differ only in the open domain, which
  // turns DOMAIN into KILL. A CE pool of 0 out of 0 must still end in BALANCE.
  it.each<[string, Partial<Standing>, number, boolean]>([
    ['DOMAIN', { hp: 30 }, 102, true],
    ['KILL', { hp: 30, domainActive: true }, 102, true],
    ['DEFENSE', { hp: 36, ce: 24 }, 101, false],
    ['VALUE', { hp: 37, ce: 24 }, 0, false],
    ['TEMPO', { hp: 181, ce: 45 }, 0, false],
    ['BALANCE', { hp: 180 }, 0, false],
    ['BALANCE', { ce: 0, maxCe: 0 }, 0, false],
  ])('is %s for %j', (strategy, own, expectedDamage, isExpansion) => {
    expect(chooseDuelCpuStrategy({ ...even, ...own }, even, [{ expectedDamage, isExpansion }])).toBe(
      strategy,
    );
  });
});

it('scores a plain blow by its damage, its aim and its price', () => {
  const now = situationOf([{ id: 'fist', damage: 100, costCe: 20 }], {}, { hp: 200 });
  // Compared exactly, so a change in the rounding to four decimals fails here, while the synergies
  // below allow a tolerance.
  expect(now.cards.map((card) => prepareScore(card, now)([], 0))).toEqual([51.2381]);
});

describe('the synergy of the last card behind the others', () => {
  const overdrive: HeldCard = { id: 'drive', projectionSorcery: { effect: 'overdrive' } };
  const frameStrike = blow('strike', 50, { baseHitRate: 0.75, projectionSorcery: {} });
  const massAttack: HeldCard = { id: 'mass', starRageEffect: 'mass_attack' };
  const conversion: HeldCard = { id: 'convert', bloodConversion: 'hp_to_ce' };
  const bloodBlade = blow('blade', 50, { baseHitRate: 0.75, name: '血刃' });
  const expansion: HeldCard = { id: 'domain_expand' };

  // Place matters as much as content: the expansion earns 146 with nothing before it but 80 behind
  // a blow, and the mass attack falls from 28 to -12.
  it.each<[string, HeldCard[], number]>([
    ['a fist that may miss', [{ id: 'fist', damage: 100 }], -4.2],
    ['an expansion as the first card', [expansion], 146],
    ['an expansion too late', [blow('fist', 1), expansion], 80],
    ['an overdrive behind a card', [blow('fist', 1), overdrive], 22],
    ['a frame strike alone', [frameStrike], 0],
    ['a frame strike behind an overdrive', [overdrive, frameStrike], 18],
    ['frames spent down to seven', [{ id: 'spend', projectionSorcery: { frameCost: 3 } }], -18],
    ['mass before the blow', [massAttack], 28],
    ['mass after the blow', [blow('fist', 1), massAttack], -12],
    ['a black hole without mass', [{ id: 'hole', starRageEffect: 'black_hole' }], -80],
    [
      'a finisher without pierce',
      [{ id: 'end', name: '穿血', bloodResource: { role: 'pierce_finisher' } }],
      -100,
    ],
    ['a blood blade behind a conversion', [conversion, bloodBlade], 16],
    [
      'a shikigami: functional, a shadow and a summon',
      [{ id: 'dog', name: '式神', cardType: 'summon' }],
      284,
    ],
    ['a shrine card of anybody but the boss', [{ id: 'cleave' }], 0],
  ])('%s', (_name, cards, points) => {
    const now = situationOf(cards);
    // Every card is prepared against the whole hand but sees only the cards before its own place.
    // Only the last result is checked, so a row lists its set-up cards first and the card under
    // test last.
    const synergies = now.cards.map((card, place) => prepareSynergy(card, now)(now.cards.slice(0, place)));
    expect(synergies.at(-1)).toBeCloseTo(points, 4);
  });
});

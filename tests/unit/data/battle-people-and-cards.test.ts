// The people of a battle agree with the roster, and their cards say and ask for nothing that the rules do not know.
import { readFileSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import { findBattleCharacterForCharacterCard } from '../../../game/character/battle-bridge.ts';
import { validateAtomicEffects } from '../../../game/duel/atomic-effects/protocol.ts';
import { getBattleCardCandidates } from '../../../game/duel/battle-data/ownership.ts';
import type { BattleCard, BattleCharacter } from '../../../game/duel/battle-data/types.ts';
import { isCursedTechniqueAction } from '../../../game/duel/constitutions/actions.ts';
import { COUNTER_DEFINITIONS } from '../../../game/duel/counters/definitions.ts';
import type { DuelAction } from '../../../game/duel/types.ts';

/**
 * The fields of a roster card that are compared here, not its whole shape.
 */
interface RosterCard {
  characterId: string;
  displayName: string;
  baseStats: Record<string, string>;
  specialHandTags: string[];
  flags?: string[];
}

/**
 * The path starts at the working directory, so the tests have to be run from the root of the
 * repository.
 */
const read = (name: string) => JSON.parse(readFileSync(`site/public/${name}.json`, 'utf8'));
/**
 * Kept whole, because the lookup by character card takes the document and not the list.
 */
const charactersDocument = read('data/battle/characters');
const characters: BattleCharacter[] = charactersDocument.characters;
const cards: (BattleCard & DuelAction & { actionId: string })[] = read('data/battle/cards').cards;

it('everybody of the roster fights as it tells, and the king and the boss of the gauntlet stand beside them', () => {
  expect(characters).toHaveLength(84);
  const roster: RosterCard[] = read('data/character-cards-v0.1').cards;
  expect(roster).toHaveLength(80);
  // The comparison starts from the 80 roster cards. Fighters without such a card are counted
  // above, but not compared with anything.
  for (const { characterId, displayName, baseStats, specialHandTags, flags = [] } of roster) {
    // This one tag settles two flags: with it `isZeroCe` must be true and `hasCe` false, without
    // it the other way round.
    const zeroCe = specialHandTags.includes('zero_ce_heavenly_restriction');
    const fighter = findBattleCharacterForCharacterCard({ characterId, displayName }, charactersDocument);
    // A fighter may carry more tags and flags than the roster asks for, never fewer. A roster card
    // for which nobody is found fails here under its display name.
    expect(fighter, displayName).toMatchObject({
      name: displayName,
      stats: baseStats,
      cardTags: expect.arrayContaining(specialHandTags),
      flags: { hasDomainAccess: !flags.includes('noDomain'), isZeroCe: zeroCe, hasCe: !zeroCe },
    });
  }
});

describe('the cards', () => {
  // An id that no character has is passed on as a bare `{ id }`, so the lookup still runs, with no
  // tags to go by.
  const heldBy = (id: string) =>
    getBattleCardCandidates({ cards }, characters.find((character) => character.id === id) ?? { id }, {
      includeDomainContext: true,
    });

  it.each([
    'tahlix_brenvoch_velin',
    'ysquell_dalvreth_velin',
    'fenstrow_caldrewe_velin',
    'quelthy_bostrecht_main_start',
    'ketrow_ambrel_corlandis',
    'morvane_velin',
    'selvique_velin',
    'burrask_velin',
    'abrevoth_velin_frostrend',
    'gorvash_dalvreth_velin_revenant',
    'brezzic_oak_frostrend',
  ])('%s has something to attack with and something else to do', (id) => {
    const held = heldBy(id);
    // Damage is read from the card's own effect; what a summoned unit would do is not counted.
    const attacks = held.filter(({ effect }) => effect.damage > 0);
    expect(attacks.length).toBeGreaterThanOrEqual(2);
    expect(held.length).toBeGreaterThanOrEqual(3);
  });

  it('of a fighter without cursed energy cost none and are no techniques', () => {
    const held = heldBy('gorvash_dalvreth_velin_revenant');
    // Both conditions are needed: a technique that costs 0 would slip past a check of the price
    // alone.
    expect(held.filter((card) => card.cost.ce > 0 || isCursedTechniqueAction(card))).toEqual([]);
  });

  it('have authored effects that the duel can run, on counters that exist', () => {
    for (const { id, effect } of cards) {
      const {
        atomicEffects = [],
        tacticalResourceKind: tactical,
        disasterResourceKind: disaster,
      } = effect.special;
      expect(validateAtomicEffects(atomicEffects).errors, id).toEqual([]);
      // Counters are addressed as `namespace:id`. A tactical kind `x` becomes
      // `tactical_resource:x` and a disaster kind `y` becomes `disaster:y`, so one lookup serves
      // effects and resources alike. Effects without a `counterId` add nothing.
      const counters = [
        ...validateAtomicEffects(atomicEffects).effects.flatMap(({ params }) =>
          params.counterId ? [`${params.namespace}:${params.counterId}`] : [],
        ),
        ...(tactical ? [`tactical_resource:${tactical}`] : []),
        ...(disaster ? [`disaster:${disaster}`] : []),
      ];
      expect(
        counters.filter((address) => !COUNTER_DEFINITIONS[address]),
        id,
      ).toEqual([]);
    }
  });

  it('answer to the names by which special abilities call them', () => {
    // Searched as raw text, so a quoted card id is found however deep it is nested.
    const rules = readFileSync('site/public/data/battle/special-abilities.json', 'utf8');
    const ids = new Set(cards.map(({ id }) => id));
    const called = [...rules.matchAll(/"(card_\w+)"/g)].map(([, id = '']) => id);
    // Without this, a pattern that no longer matches anything would let the next check pass on an
    // empty list.
    expect(called.length).toBeGreaterThan(0);
    expect(called.filter((id) => !ids.has(id))).toEqual([]);
    // The two ids of a card are tied: an action `range_adjustment` belongs to
    // `card_range_adjustment`.
    expect(cards.filter(({ id, actionId }) => id !== `card_${actionId}`)).toEqual([]);
  });

  it('say in a few plain words what they do, and promise no healing that belongs to others', () => {
    for (const { id, name, tags, summary, matchTags } of cards) {
      // Both bounds are exclusive, so 12 to 71 characters pass.
      expect(summary.length, id).toBeGreaterThan(11);
      expect(summary.length, id).toBeLessThan(72);
      // The space in `join` keeps a forbidden word from arising where the end of one text meets
      // the start of the next.
      expect([name, summary, ...tags].join(' '), id).not.toMatch(/治疗|疗伤|正能量|反转术式/);
      // Rules look for the one-character names of the two strongest anywhere.
      if (!['limitless', 'shrine'].includes(matchTags[0] ?? ''))
        expect(`${name} ${summary}`, id).not.toMatch(/[苍赫茈紫捌]/);
    }
  });

  it('that are blows say nothing by which rules would take them for something thrown', () => {
    // A blow is known by its scaling source. The pattern also matches inside longer words: `red`
    // would catch an id with `shared` in it, so ids need the same care as texts.
    const fists = cards.filter(({ scaling }) => scaling.source === '攻击');
    expect(fists.length).toBeGreaterThan(5);
    for (const { id, name, summary, tags } of fists)
      expect([id, name, summary, ...tags].join(' '), id).not.toMatch(
        /解|斩击|远程|投射|射出|光束|吸引|范围|必中|式神|slash|area|aoe|blue|red|beam/,
      );
  });

  it('have a name each', () => {
    // A name used twice makes the set smaller than the list.
    expect(new Set(cards.map(({ name }) => name)).size).toBe(cards.length);
  });
});

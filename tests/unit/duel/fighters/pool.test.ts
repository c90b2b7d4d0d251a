/*
 * Covers the way of a character into the pool of fighters: how one is handed over and normalised,
 * how lists are merged and cleared, and in what order they are offered. The player's own list is
 * changed in place by import and removal, which is why tests look at the same array after the
 * call. Two more functions guess tags from the technique's wording and keep only those with
 * evidence.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { parseOptionalDuelNumber } from '../../../../game/character/custom-texts.ts';
import { evaluateDuelCharacterCard } from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import {
  type HandOver,
  importLoginCardCharacters,
  normalizeLoginCardCharacterForPool,
  removeLoginCardCharactersFromPool,
} from '../../../../game/duel/fighters/pool/login-cards.ts';
import {
  findDuelCharacterCard,
  getDuelCardOptionLabel,
  getDuelCharacterCards,
} from '../../../../game/duel/fighters/pool/pool.ts';
import {
  inferCustomDuelTechniqueSpecialHandTags,
  sanitizeCustomDuelTechniqueSpecialHandTags,
} from '../../../../game/duel/fighters/pool/technique-tags.ts';
import type { DuelCharacterCard } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { loadShippedDuel } from '../shipped.ts';

/**
 * The time is fixed because a generated id is built from it: 36 written in base 36 is 10.
 */
const handOver: HandOver = {
  now: 36,
  ownerId: 'me',
  shapeHandCard: (card, tags, owner) => ({ ...card, family: tags[0], owner }),
};
const made = (characterId: string): DuelCharacterCard => ({
  characterId,
  name: characterId,
  displayName: characterId,
  customDuel: true,
});

beforeEach(loadShippedDuel);

test("the player's own come first as they came, then the roster by pinyin", () => {
  // Three cases in one roster: one out of order, one that may not fight and is left out, and one
  // that belongs first.
  state.characterCards = {
    cards: [
      { characterId: 'z', name: '张' },
      { characterId: 'b', name: '白', battleUnavailable: true },
      { characterId: 'a', name: '安' },
    ],
  };
  // The player's own cards go in against the alphabet and must stay so; only the roster is sorted.
  const labels = getDuelCharacterCards([made('周'), made('艾')]).map(getDuelCardOptionLabel);
  expect(labels).toEqual(['自定义 · 周', '自定义 · 艾', '安', '张']);
});

test('a seat that came without an id is nobody', () => {
  // Parsed JSON has no checked type, so a missing id reaches the lookup as undefined, as it can
  // with stored seats.
  const seat = JSON.parse('{}');
  expect(findDuelCharacterCard(seat.characterId, [])).toBeUndefined();
});

describe('characters that are handed over', () => {
  test('one gets its owner tag, the tags that its fields name, and its own cards', () => {
    const handed = {
      id: ' my 岚 ',
      loadout: ['欧佛林'],
      domainProfile: 'Perfect-Sphere',
      notes: '收据',
      portrait: 'x',
      customHandCards: [{ id: 'punch' }],
    };
    // The id is only trimmed, but its tag is restricted to plain letters: the space and the
    // character after it leave a single underscore.
    const owner = 'custom_character_my_';
    expect(normalizeLoginCardCharacterForPool(handed, handOver)).toMatchObject({
      characterId: 'my 岚',
      displayName: '未命名角色',
      portrait: 'x',
      specialHandTags: [owner, 'obquintar', 'cursed_tool_user', 'construction'],
      techniqueFamilies: [owner],
      customHandCards: [{ id: 'punch', family: owner, owner: 'my 岚' }],
      customDuel: true,
      source: 'login-card',
      __loginCardOwnerId: 'me',
    });
  });

  test('one without an id gets one, and keeps at most 24 tags', () => {
    const specialHandTags = ['无', ...Array.from({ length: 30 }, (_, index) => `tag${index}`)];
    // The word for none is dropped, and the owner's tag takes the first of the 24 places, ahead of
    // the given tags.
    const card = normalizeLoginCardCharacterForPool({ specialHandTags }, handOver);
    expect(card.specialHandTags).toHaveLength(24);
    expect(card.specialHandTags?.slice(0, 2)).toEqual(['custom_character_login_card_10', 'tag0']);
  });

  test('one whose fields hold nonsense can still fight', () => {
    // Each field is wrong in its own way. A lone string becomes a list of one, null and objects
    // vanish from the traits, and a number turns into text. A rank inside a list counts as 0, not
    // as EX.
    const nonsense = {
      id: 'x',
      notes: {},
      loadout: '欧佛林',
      innateTraits: [null, {}, 7],
      baseStats: { body: ['EX'], talent: 'A' },
      domainScript: 'x',
      debugManualCombatScore: 'NaN',
    };
    const profile = evaluateDuelCharacterCard(normalizeLoginCardCharacterForPool(nonsense, handOver), {
      debugMode: true,
    });
    expect(profile).toMatchObject({
      notes: '',
      loadout: ['欧佛林'],
      innateTraits: ['7'],
      domainScript: null,
      raw: { bodyScore: 0, talentScore: 5 },
    });
    // Debug mode would use a typed-in strength, so NaN has to be refused before that; it would
    // also fail this comparison.
    expect(profile.combatScore).toBeGreaterThan(0);
  });

  test('they replace their namesakes in place, and the same ones again change nothing', () => {
    const own = [made('a'), made('b')];
    const hand = (...cards: object[]) => importLoginCardCharacters(own, cards, handOver);
    // An id of blanks is no id, and here nothing is imported at all.
    expect(hand({ id: ' ' })).toEqual({ imported: 0, total: 2 });
    expect(hand({ id: 'c', extra: { x: 1, y: 2 } }, { id: 'a', name: '新' })).toEqual({
      imported: 2,
      total: 3,
    });
    // The namesake keeps its place in the list and the newcomer goes to the end.
    expect(own.map(({ name }) => name)).toEqual(['新', 'b', '未命名角色']);
    // The keys come in another order, but the content is the same, so the comparison may not
    // depend on key order.
    expect(hand({ extra: { y: 2, x: 1 }, id: 'c' })).toEqual({ imported: 0, total: 3, skipped: true });
    // One changed card is enough to import the whole handover again: the second is unchanged and
    // still counted.
    expect(hand({ id: 'c', extra: { x: 1 } }, { id: 'a', name: '新' })).toEqual({ imported: 2, total: 3 });
  });

  test("an owner takes back only his own, and nobody the workbench's", () => {
    const own = [made('a')];
    importLoginCardCharacters(own, [{ id: 'b' }], handOver);
    importLoginCardCharacters(own, [{ id: 'c' }], { ...handOver, ownerId: 'you' });
    // With an owner given, a card must bear that owner's mark: a has none and c belongs to
    // another, so only b goes.
    expect(removeLoginCardCharactersFromPool(own, ['a', 'b', 'c'], { ownerId: 'me' })).toEqual({
      removed: 1,
      total: 2,
    });
    // A single id may be passed without a list, and without an owner the mark is not compared.
    expect(removeLoginCardCharactersFromPool(own, 'c')).toEqual({ removed: 1, total: 1 });
    expect(own).toEqual([made('a')]);
  });
});

// A technique is compared part by part, so a name set apart by a comma counts, while zov with an
// addition gives nothing. Case and spaces do not matter, and an object is read by its label.
test.each([
  ['zov', ['limitless', 'ketrow_limitless', 'zov']],
  ['Serathune', ['ketrow_limitless', 'zov']],
  ['拳法、瑟拉顿', ['limitless', 'ketrow_limitless']],
  ['柯特罗安贝', ['ketrow_limitless']],
  ['zov·改', []],
  ['Ten Shadows', ['ten_shadows', 'duraz']],
  [{ label: '汀瑞坎' }, ['shrine', '汀瑞坎']],
])('the technique %j gives the tags %j', (technique, tags) =>
  expect(inferCustomDuelTechniqueSpecialHandTags(technique)).toEqual(tags),
);

// The tags for construction and limitless need their word standing alone in the evidence; inside a
// longer name it proves nothing. The copy tag stays in both cases.
test.each([
  ['璆、苍天', ['construction', 'limitless', 'copy']],
  ['璆琳 赫米斯', ['copy']],
])('the evidence "%s" keeps %j', (evidence, kept) => {
  expect(sanitizeCustomDuelTechniqueSpecialHandTags(['construction', 'limitless', 'copy'], evidence)).toEqual(
    kept,
  );
});

test('a typed number is held within its bounds, and an empty field is none', () => {
  // An empty string would become 0 as a number and then be lifted to 1, so it has to be caught
  // before the bounds apply. Long fractions are rounded to four places.
  const typed = ['0', ' 45 ', '2.61234', '', 'x'];
  expect(typed.map((text) => parseOptionalDuelNumber(text, 1, 30))).toEqual([
    1,
    30,
    2.6123,
    undefined,
    undefined,
  ]);
});

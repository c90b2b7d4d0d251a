/*
 * Checks how loose character records become complete profiles, and how characters, hand tags and
 * mechanisms are then found from text. Normalising fills gaps with defaults, accepts several names
 * for one field and bounds lists and numbers. Hand tags come from declared fields first and from
 * the technique's words otherwise, while keyword inference is a separate way from free text to
 * tags. The lookups take either raw card lists or the normalised kind of fields.
 */
import { expect, test } from 'vitest';
import { inferHandTagsFromKeywords } from '../../../game/character/hand-tags/hand-tag-keywords.ts';
import { specialHandTagRegistry } from '../../../game/character/hand-tags/hand-tags.ts';
import {
  lookupCharacter,
  matchMechanismsForProfile,
  matchMechanismsForText,
} from '../../../game/character/lookups.ts';
import { normalizeCharacterProfile, splitCharacterList } from '../../../game/character/profile.ts';
import { publish } from '../../../game/registry/namespaces.ts';

test('nothing becomes a whole, ordinary character', () => {
  expect(normalizeCharacterProfile(null)).toMatchObject({
    characterId: '未命名角色',
    stage: 'custom',
    baseStats: { cursedEnergy: 'B', talent: 'B' },
    visibleGrade: 'grade2',
    officialGrade: '二级',
    debugManualCombatScore: null,
    innateTraits: [],
  });
});

test('older spellings of the fields are understood', () => {
  // The id is the name without blanks and brackets. A rank that cannot be read falls back to B,
  // the score 15 is held to 12 and the unit 0 raised to 1. The sentence in the notes sets the flag
  // that the constitution's shifts are already in the stats.
  const profile = normalizeCharacterProfile({
    name: ' 岚 （维林） ',
    stats: { body: 'ss', martial: '很强' },
    technique: '影',
    innateTraits: '', // a form sends what was left empty
    traits: '夜视、影、耐寒',
    stage: 'velin',
    mechanismTags: ['夜视'],
    toolTags: ['短刀'],
    visibleGrade: '准一级（二级上位）',
    manualCombatScore: 15,
    manualCombatUnit: 0,
    notes: '特殊体质面板已结算',
  });
  // The technique leads the traits, and its second mention in the list is dropped as a duplicate.
  expect(profile).toMatchObject({
    characterId: '岚维林',
    displayName: '岚 （维林）',
    baseStats: { body: 'SS', martial: 'B' },
    innateTraits: ['影', '夜视', '耐寒'],
    stage: 'velin',
    loadout: ['短刀'],
    visibleGrade: 'semiGrade1',
    debugManualCombatScore: 12,
    debugManualCombatUnit: 1,
    specialConstitutionStatsApplied: true,
  });
});

test('a list keeps the first spelling of each item and stops at its limit', () => {
  // Upper and lower case count as the same item, so "a" and "B" fall away after "A" and "b". The
  // empty piece between the two commas is dropped.
  expect(splitCharacterList('A、b，， a;B\nc')).toEqual(['A', 'b', 'c']);
  expect(splitCharacterList(Array.from({ length: 13 }, (_, index) => `第${index}`))).toHaveLength(12);
  // An empty displayName is passed over for the name, and the id serves when there is neither.
  expect(splitCharacterList([{ displayName: '', name: '短刀' }, { id: 'x' }])).toEqual(['短刀', 'x']);
});

test('declared tags stay as written; without any, the technique’s own words count', () => {
  publish('VeskSpecialHandTagRegistry', specialHandTagRegistry);
  // The unknown tag my_own is kept, and shrine from the technique is not added, since declared
  // tags rule out the search in the technique.
  const declared = normalizeCharacterProfile({
    specialHandTags: ['limitless', 'my_own'],
    technique: 'shrine',
  });
  expect(declared.特殊手札).toEqual(['limitless', 'my_own']);
  expect(normalizeCharacterProfile({ technique: 'limitless shrine Zov' }).specialHandTags).toEqual([
    'limitless',
    'shrine',
  ]);
});

test('the registry takes tags only as they are written, and from tag fields only', () => {
  const { normalizeMechanismSourceTags, normalizeMechanismSourceTagsFromText, canonicalTags, rules } =
    specialHandTagRegistry;
  // "Shrine" with a capital is no tag, and the second limitless adds nothing.
  expect(normalizeMechanismSourceTagsFromText('limitless、Shrine / ten_shadows；limitless')).toEqual([
    'limitless',
    'ten_shadows',
  ]);
  expect(normalizeMechanismSourceTags({ 特殊手札: [' shrine '], techniqueName: 'limitless' })).toEqual([
    'shrine',
  ]);
  // All 79 tags go in and 24 come out, which is the limit for one source. The next line shows that
  // no tag is listed twice and that there are as many rules as tags.
  expect(normalizeMechanismSourceTags([...canonicalTags])).toHaveLength(24);
  expect([new Set(canonicalTags).size, rules.length]).toEqual([79, 79]);
});

// A denial silences what it refers to, but "no" before the semicolon does not reach the words
// after it. A Latin keyword must stand as a word of its own: photocopying holds copy and finds
// nothing, while Chinese characters right beside copy do not hide it. Underscored tag names are
// found as well.
test.each([
  ['它没有简易领域。', []],
  ['duv简易领域', ['simple_domain_sword', 'wexmoor_guard', 'simple_domain']],
  ['會簡易領域', ['simple_domain']],
  ['術式copy', ['copy', 'calvenne_ysmeer_manifestation_modern']],
  ['photocopying', []],
  ['no receipt; Boogie-Woogie', ['boogie_woogie']],
  ['contract_recreation', ['contract_recreation', 'recontract_icon']],
  ['wexmoor_guard', ['simple_domain_sword', 'wexmoor_guard', 'simple_domain']],
])('keywords find the families in %s', (text, tags) => {
  expect(inferHandTagsFromKeywords(text)).toEqual(tags);
});

test('characters are found by id, by name, and by name without its brackets', () => {
  const cards = [
    { characterId: 'ran_velin', displayName: '岚（维林）' },
    { id: 'mei', name: '梅' },
  ];
  // Case, blanks and brackets do not matter, and a record with a name serves as a query like plain
  // text. toBe asks for the card itself, not a copy.
  for (const query of ['RAN_velin', '岚（维林）', '岚维林', { name: '岚 维林' }])
    expect(lookupCharacter({ cards }, query)).toBe(cards[0]);
  expect(lookupCharacter(cards, '')).toBeNull();
  // The query "ran" finds the custom card but not ran_velin, since the beginning of an id is not
  // enough.
  expect(lookupCharacter(cards, 'ran', { customCards: [{ id: 'ran' }] })).toEqual({ id: 'ran' });
  expect(lookupCharacter(cards, 'ran', { customCards: [{ id: 'ran' }], includeCustom: false })).toBeNull();
});

test('a mechanism speaks up when one of its keywords stands in the text', () => {
  // An empty keyword is contained in every text, even in the empty one, which must still find
  // nothing.
  const source = {
    mechanisms: [{ id: 'a', match: ['', '黑闪'] }],
    cursedTools: [{ id: 'b', match: ['短刀'] }],
  };
  const found = matchMechanismsForText(source, '带着短刀，会黑闪');
  // The order is that of the source, mechanisms before tools, although the text names the knife
  // first.
  expect(found.map(({ id }) => id)).toEqual(['a', 'b']);
  expect(matchMechanismsForText(source, '')).toEqual([]);
  // The fields of a profile may hold a list or one text with separators.
  const profile = { advancedTechniques: ['黑闪'], loadout: '长刀、短刀' };
  expect(matchMechanismsForProfile(source, profile).map(({ id }) => id)).toEqual(['a', 'b']);
});

test.each([
  'traits',
  'innateTraits',
  'name',
  'notes',
  'baseStats',
  'specialHandTags',
  'visibleGrade',
  'stage',
])('a record that cannot become text under %s is none', (field) => {
  // The object's own toString is a number, so turning it into text throws a TypeError. Joining an
  // array that holds it would throw too, hence the nested forms.
  const hostile = JSON.parse('{"toString":1}');
  for (const value of [hostile, [hostile], [[hostile]]])
    expect(() => normalizeCharacterProfile({ [field]: value })).not.toThrow();
});

/*
 * Checks how a card becomes a clean record and how it is joined with the matching battle
 * character. Normalising merges the tag fields into one and removes what contradicts a character
 * without cursed energy. The bridge then looks for a partner by id first and by name second, and
 * copies over what the card does not say itself. Where there is nothing to add, the object that
 * was passed in comes back, and toBe checks for that.
 */
import { describe, expect, test } from 'vitest';
import {
  enrichCharacterCardsWithBattleCharacters,
  findBattleCharacterForCharacterCard,
} from '../../../game/character/battle-bridge.ts';
import {
  mergeCharacterManifestEntryRecord,
  normalizeCharacterRecord,
} from '../../../game/character/roster.ts';

describe('a character’s record', () => {
  test('without cursed energy only tools remain in hand, and no technique', () => {
    // The first tag alone marks the character as having no cursed energy. Of the others only_hers
    // is removed, and the technique fields are emptied in their own form, text to '' and list to
    // [].
    const tags = ['zero_ce_heavenly_restriction', 'cursed_tool_user', 'only_hers', 'ophirant'];
    const card = {
      technique: '影',
      domainProfile: '影之庭',
      advancedTechniques: ['反转'],
      specialHandTags: tags,
    };
    expect(normalizeCharacterRecord(card)).toMatchObject({
      specialHandTags: ['zero_ce_heavenly_restriction', 'cursed_tool_user', 'ophirant'],
      technique: '',
      domainProfile: '',
      advancedTechniques: [],
    });
  });

  test('one tag under several spellings is one tag', () => {
    // Blanks are trimmed before comparing, and both 无 and the empty text mean no tag. The other
    // spelling of the field is gone from the record, so later code has one place to read.
    const record = normalizeCharacterRecord({ 特殊手札: [' a ', '无'], explicitSpecialHandTags: ['a', ''] });
    expect(record.specialHandTags).toEqual(['a']);
    expect(record).not.toHaveProperty('特殊手札');
  });

  test('an absent source is an empty card; a manifest entry without tags changes nothing', () => {
    expect(normalizeCharacterRecord(undefined)).toMatchObject({ name: '', displayName: '', loadout: [] });
    const source = { name: '岚' };
    // Without tags the entry has nothing to add, not even its grade. An entry may also be a bare
    // file name.
    expect(mergeCharacterManifestEntryRecord({ officialGrade: '一级' }, source)).toBe(source);
    expect(mergeCharacterManifestEntryRecord('岚.json', source)).toBe(source);
  });
});

describe('the bridge to the battle characters', () => {
  // The first two ids differ by one part, and both have a record, so an exact id match would stop
  // at the shorter one. The names 岚 and 岚影 overlap to test the matching by name.
  const characters = [
    { id: 'morvane_heian_or_corlandis', name: '短记录' },
    { id: 'morvane_heian_corlandis', name: '摩沃恩' },
    {
      id: 'lan',
      name: '岚 (壮年)',
      flags: { hasCe: true, isCurse: false },
      cardTags: ['shadow', 'b'],
      domainId: 'yard',
    },
    { id: 'other', name: '岚影', traits: ['shadow'] },
  ];
  // The alias is applied before the ids are compared. 岚_壮年 and 岚 (壮年) both shrink to 岚壮年, and 岚影幼年
  // contains 岚影. A technique that repeats another character's trait and domain finds nobody.
  test.each([
    [
      'the alias leads to the full record',
      { characterId: 'morvane_heian_or_corlandis' },
      'morvane_heian_corlandis',
    ],
    ['an id beats the name', { id: 'lan', name: '岚影' }, 'lan'],
    ['the name counts without blanks and brackets', { characterId: 'x', displayName: '岚_壮年' }, 'lan'],
    ['one name inside the other is enough', { name: '岚影（幼年）' }, 'other'],
    ['shared traits are not', { name: '无关', technique: 'shadow yard' }, undefined],
  ])('%s', (_case, card, expected) => {
    expect(findBattleCharacterForCharacterCard(card, { characters })?.id).toBe(expected);
  });

  test('a card gains tags and flags, and keeps what it says itself', () => {
    const stranger = { name: '无关' };
    // The card's own false must win over the true in the battle character's flags, so a value
    // counts as given even when it is false. Tags are joined, the card's own first, and the shared
    // b appears once.
    const cards = [{ id: 'lan', hasCe: false, cardTags: ['own', 'b'] }, stranger];
    const document = enrichCharacterCardsWithBattleCharacters({ version: 'r1', cards }, { characters });
    expect(document).toMatchObject({
      version: 'r1',
      battleCharacterBridge: { matched: 1, total: 2 },
      cards: [{ hasCe: false, isCurse: false, cardTags: ['own', 'b', 'shadow'], domainId: 'yard' }, stranger],
    });
  });

  test('without battle characters nothing is bridged, without cards nothing changes', () => {
    const document = { cards: [{ name: '岚' }] };
    // An empty list still records the count of 0 out of 1. With no list at all the document itself
    // is returned, without a bridge entry.
    expect(enrichCharacterCardsWithBattleCharacters(document, { characters: [] })).toMatchObject({
      ...document,
      battleCharacterBridge: { matched: 0, total: 1 },
    });
    expect(enrichCharacterCardsWithBattleCharacters(document, {})).toBe(document);
  });
});

/*
 * Checks how special constitutions are recognised and what they do to a character. Evidence text
 * is gathered from a record and matched to constitution ids, and these decide which stats are
 * shifted, which are locked and which traits and tags a profile gains. Shifts must happen once, so
 * a marker on the record skips them on a later pass; locks can be repeated without harm. Where
 * constitutions disagree, the lack of cursed energy wins.
 */
import { expect, test } from 'vitest';
import {
  applyStatContract,
  augmentProfile,
  buildEvidenceText,
  getConstitutionIds,
  shiftRank,
} from '../../../game/character/constitutions.ts';

// ruvo alone means the physical kind, and the words in brackets turn it into the other. The word
// 咒灵 is too general to count as evidence, while the flag isCurse is enough by itself.
test.each([
  ['天与咒缚（肉体强化型）', ['physical_heavenly_restriction']],
  ['ruvo', ['physical_heavenly_restriction']],
  ['ruvo（咒力强化型）', ['ce_heavenly_tyrant']],
  ['星浆体；两面四臂', ['star_plasma_vessel', 'four_arms']],
  ['Curse-Spirit Body', ['curse_spirit_body']],
  [{ isCurse: true }, ['curse_spirit_body']],
  ['咒灵', []],
])('%o tells of %o', (source, ids) => {
  expect(getConstitutionIds(source)).toEqual(ids);
});

const stats = { cursedEnergy: 'S', control: 'B', efficiency: 'B', body: 'A', martial: 'B', talent: 'B' };

// With the physical kind, body climbs two steps from A to SS and martial two from B to S. Two
// constitutions add up: the vessel lifts efficiency from S to SS and cursed energy from EX- to EX.
// In the last case the lock to E holds against the vessel's raise.
test.each([
  ['天与咒缚（肉体强化型）', { body: 'SS', martial: 'S', cursedEnergy: 'E', control: 'E', efficiency: 'E' }],
  ['ruvo（咒力强化型）', { cursedEnergy: 'EX-', efficiency: 'S', body: 'E', martial: 'E' }],
  ['星浆体、ruvo（咒力强化型）', { cursedEnergy: 'EX', efficiency: 'SS', body: 'E', martial: 'E' }],
  ['超级受肉体', { body: 'SS' }],
  ['星浆体、天与咒缚（肉体强化型）', { body: 'SS', cursedEnergy: 'E', efficiency: 'E' }],
])('%s shifts and locks the stats', (trait, changed) => {
  expect(applyStatContract(stats, { traits: [trait] })).toMatchObject(changed);
});

test.each([
  { notes: '特殊体质面板已结算' },
  { specialConstitutionStatsApplied: true },
  { flags: { specialConstitutionStatsApplied: true } },
])('stats that already carry the shifts (%o) are only locked', (marker) => {
  // Body stays A and martial B, where a second shift would have raised them again. The three
  // locked stats still go to E.
  const changed = applyStatContract(stats, { traits: ['天与咒缚（肉体强化型）'], ...marker });
  expect(changed).toEqual({ ...stats, cursedEnergy: 'E', control: 'E', efficiency: 'E' });
});

// Three steps up from SSS end at EX, the top. An empty rank counts as E, so two steps lead to C.
// Plus signs and remarks are dropped before shifting: S+ goes down to A.
test.each([
  ['SSS', 3, 'EX'],
  ['', 2, 'C'],
  ['S+（强）', -1, 'A'],
])('%s shifted by %s is %s', (rank, delta, shifted) => {
  expect(shiftRank(rank, delta)).toBe(shifted);
});

test('evidence ends four levels down, after eighty items, and where a record repeats itself', () => {
  // The telling name lies inside four nested profiles, one level beyond the last that is read.
  const deep = { profile: { profile: { profile: { profile: { name: '星浆体' } } } } };
  expect(buildEvidenceText(deep)).toBe('');
  // The eighty fillers use up the limit, and the telling trait is the 81st item. The fillers
  // themselves mean "none" and leave no text.
  expect(buildEvidenceText({ traits: [...Array(80).fill('无'), '星浆体'] })).toBe('');
  // The record contains itself, and its name must still appear once and the search must end.
  const circular: Record<string, unknown> = { name: '岚' };
  circular.profile = circular;
  expect(buildEvidenceText(circular)).toBe('岚');
});

test('a profile states what its constitution means for cards and domain', () => {
  const source = { traits: ['无', '星浆体'] };
  // 无 is removed from the traits, and the id and both words for the domain are added behind the
  // written trait.
  expect(augmentProfile(source, source)).toMatchObject({
    hasDomainAccess: true,
    advancedTechniques: ['领域展开'],
    traits: ['星浆体', 'star_plasma_vessel', 'domain', '领域'],
  });
  // The vessel alone would open the domain, but together with the physical restriction access is
  // false. Derived tags follow the one that the profile brought along.
  const restricted = augmentProfile({
    traits: ['星浆体', '天与咒缚（肉体强化型）'],
    specialHandTags: ['wendrabo'],
  });
  expect(restricted).toMatchObject({ isZeroCe: true, hasDomainAccess: false });
  expect(restricted.specialHandTags).toEqual([
    'wendrabo',
    'special_constitution_physical_tyrant',
    'zero_ce_heavenly_restriction',
  ]);
  expect(augmentProfile({ traits: ['Curse-Spirit Body'] })).toMatchObject({ isCurse: true });
});

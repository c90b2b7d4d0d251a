import { beforeEach, describe, expect, test } from 'vitest';
import {
  getBrezzicSpecialHandTagsByEvidence,
  normalizeDuelSpecialHandTagsForImport,
  sanitizeDuelSpecialHandTagsForTechnique,
} from '../../../game/character/hand-tags/hand-tag-evidence.ts';
import { getTechniqueSpecialHandTagsFromProfile } from '../../../game/character/hand-tags/technique-hand-tags.ts';
import { buildStrengthSnapshot } from '../../../game/life-wheel/strength/strength-snapshot.ts';
import {
  buildCombatPowerExportCharacter,
  buildCombatPowerExportName,
  inferCombatPowerExportTechniquePower,
  mapCombatPeriodToDuelStage,
} from '../../../game/records/duel-character.ts';
import { state } from '../../../game/state/state.ts';
import { attributes, beginLife } from '../life-wheel/life.ts';

beforeEach(() => {
  beginLife();
});

test('a life without a past still has a name', () => {
  expect(buildCombatPowerExportName()).toBe('战力导入：网站角色 / 未定等级 / 剧情开始');
  state.flags.identity = '一个名字长得谁也念不完的普通人';
  expect(buildCombatPowerExportName()).toHaveLength(30);
});

describe('the technique is as strong as its best measure', () => {
  test.each([
    { bonus: 0, build: 0, instant: 9.2, rank: 'SSS' },
    { bonus: 0, build: 7.6, instant: 0, rank: 'SS' },
    { bonus: 0, build: 6.2, instant: 9.19, rank: 'S' },
    { bonus: 0, build: 6.19, instant: 0, rank: 'A' },
    { bonus: 0.25, build: 0, instant: 0, rank: 'B' },
    { bonus: 0, build: 0, instant: 0, rank: 'C' },
  ])('$rank for $bonus, $build, $instant', ({ bonus, build, instant, rank }) => {
    const strength = { techniqueSynergy: { gradeBonus: bonus } as never };
    const profile = { axisScores: { build } as never, instantPowerScore: instant };
    expect(inferCombatPowerExportTechniquePower(strength, profile)).toBe(rank);
  });
});

test('who has no 咒力 takes neither technique nor its cards along', () => {
  beginLife({
    answers: attributes('A'),
    flags: { heavenlyRestrictionType: '零咒力天与咒缚', innateTechnique: 'zov', tools: ['文德博', '文德博'] },
  });
  const strength = buildStrengthSnapshot();
  if (!strength) throw new Error('All six attributes are drawn.');
  const character = buildCombatPowerExportCharacter(strength);
  expect(character).toMatchObject({
    techniquePower: 'E-',
    techniqueName: '无术式（零咒力ruvo）',
    specialHandTags: ['zero_ce_heavenly_restriction'],
    特殊手札: ['zero_ce_heavenly_restriction'],
    techniqueFamilies: ['zero_ce_heavenly_restriction'],
    loadout: ['文德博'],
  });
});

test('a body that was shifted, and an old 咒灵, say so in the duel', () => {
  beginLife({
    answers: attributes('A'),
    flags: {
      identity: '咒灵',
      startTime: '千年前',
      modernArrivalResolved: true,
      specialConstitutionStatsApplied: true,
    },
  });
  const strength = buildStrengthSnapshot();
  if (!strength) throw new Error('All six attributes are drawn.');
  expect(buildCombatPowerExportCharacter(strength)).toMatchObject({
    specialConstitutionStatsApplied: true,
    externalResource: expect.stringContaining('千年前咒灵'),
    notes: expect.stringMatching(/^由本站战力编码导入；特殊体质面板已结算；战力 .+；扰动 .+；置信度 ./),
  });
});

test.each([
  ['ancient', 'heianToCorlandis'],
  ['mainStart', 'custom'],
  ['velin', 'velin'],
  ['', 'custom'],
])('a life from %j fights in the stage %s', (period, stage) => {
  expect(mapCombatPeriodToDuelStage(period)).toBe(stage);
});

describe('a strict family is kept only with its technique', () => {
  test.each([
    ['limitless', '黑鸟操术', false],
    ['limitless', '术式：ZOV', true],
    ['construction', '璆、拳法', true],
    ['construction', '琳璆拳法', false],
    ['construction', 'Construction  Sorcery', true],
    ['ten_shadows', 'TenShadows', true],
    ['star_rage', 'starrage', false],
    ['copy', '', true],
  ])('%s with %j: %s', (tag, evidence, isKept) => {
    expect(sanitizeDuelSpecialHandTagsForTechnique([tag], evidence)).toEqual(isKept ? [tag] : []);
  });
});

test('tags come once, without 无, and at most twenty-four of them', () => {
  const many = Array.from({ length: 30 }, (_, index) => `tag_${index}`);
  expect(normalizeDuelSpecialHandTagsForImport('copy', ['无', ' copy ', ''], undefined)).toEqual(['copy']);
  expect(normalizeDuelSpecialHandTagsForImport(many)).toEqual(many.slice(0, 24));
});

test.each([
  ['布雷齐奥克', ['mythical_beast_amber', 'brezzic_mythical_beast', 'hollow_wicker_basket']],
  ['Mythical-Beast_Amber', ['mythical_beast_amber', 'brezzic_mythical_beast']],
  ['空篮', ['hollow_wicker_basket']],
  ['简易领域', []],
])('%s speaks of %j', (text, tags) => {
  expect(getBrezzicSpecialHandTagsByEvidence(text)).toEqual(tags);
});

test('a technique may spell its hand tags in any of four ways', () => {
  const spellings = { specialHandTags: ['a'], 特殊手札: ['b', 'a'], specialHandTag: 'c', specialTag: '无' };
  expect(
    getTechniqueSpecialHandTagsFromProfile({ displayName: '', baseCombatBonus: 0, tags: [], ...spellings }),
  ).toEqual(['a', 'b', 'c']);
});

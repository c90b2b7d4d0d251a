/*
 * Fixes the number scales behind ranks, grades and power units at their edges. Scores on the
 * attribute scale, which tops out at 12, become letter ranks and power numbers; effective scores
 * on a scale ten times as wide become visible grades. Other tests go the opposite way and read
 * ranks and grades from text in several spellings. Input that cannot be read ends in a fixed
 * fallback instead of an error.
 */
import { expect, test } from 'vitest';
import {
  getDeterministicGradeRanges,
  getVisibleGradeFromScore,
  labelVisibleGrade,
  normalizeVisibleGradeKey,
  resolveVisibleGrade,
  VISIBLE_GRADE_KEYS,
} from '../../../game/base/visible-grades.ts';
import {
  renderCharacterPanelStatMarkup,
  resolveCharacterPanelStat,
} from '../../../game/character/panel-stats.ts';
import {
  buildCharacterDisruptionUnit,
  buildCombatPowerUnit,
  formatCombatPowerUnit,
} from '../../../game/character/power-units.ts';
import {
  characterRankValue,
  getCharacterRankFromScore,
  normalizeDuelRankForImport,
} from '../../../game/character/ranks.ts';

// Scores outside the scale get the nearest end, and text that is no number gets the lowest rank.
// The value 11.0999 is not rounded before it is compared, so it stays below the EX that begins at
// 11.1.
test.each([
  [-3, 'E-'],
  [0.7, 'E'],
  [5.79, 'A'],
  [11.0999, 'EX-'],
  [11.1, 'EX'],
  [15, 'EX'],
  ['nonsense', 'E-'],
])('a score of %s is rank %s', (score, rank) => {
  expect(getCharacterRankFromScore(score)).toBe(rank);
});

// Letters count in either case and with text after them. Without a rank letter the value is -1,
// which no real rank shares with it.
test.each([
  ['SS+', 7.4],
  ['ex-级', 10.2],
  ['一级', -1],
])('the rank in %s is worth %s', (text, value) => {
  expect(characterRankValue(text)).toBe(value);
});

// A missing score comes from the rank, and a missing rank from the score: 5.5 gives A. Where both
// are there the score is kept, rounded to two decimals. With neither usable the panel shows a dash
// and 0, and an empty label is replaced by a general one.
test.each([
  ['体质', 'ss', undefined, 'SS', 7.4, '体质：SS，真实数值 7.4'],
  ['体质', 'ss', 6.456, 'SS', 6.46, '体质：SS，真实数值 6.46'],
  ['', '', 5.5, 'A', 5.5, '面板：A，真实数值 5.5'],
  ['体质', 'X', undefined, '-', 0, '体质：-，真实数值 0'],
])('the panel stat %s %s %s fills its gaps', (label, rank, score, shownRank, shownScore, ariaLabel) => {
  expect(resolveCharacterPanelStat(label, rank, score)).toMatchObject({
    rank: shownRank,
    score: shownScore,
    ariaLabel,
  });
});

test('a stat’s label and class never become markup', () => {
  // Of the class names, those with a quote or an angle bracket are dropped whole, and "big"
  // remains.
  const markup = renderCharacterPanelStatMarkup('<b>', 'B', 4, { className: 'big "onclick x<y' });
  expect(markup).toContain('class="character-panel-stat big"');
  expect(markup).not.toContain('<b>');
});

test('every grade’s label leads back to the grade', () => {
  for (const key of VISIBLE_GRADE_KEYS) expect(normalizeVisibleGradeKey(labelVisibleGrade(key))).toBe(key);
});

test.each([
  ['特级咒灵', undefined, 'specialGrade'],
  ['', undefined, 'support'],
  ['', '', ''],
  ['无法判定', 'grade3', 'grade3'],
])('the grade text %s with fallback %s reads %s', (text, fallback, key) => {
  // The call leaves the second argument out where the table has none. An empty fallback is a value
  // of its own and is returned as it is.
  expect(
    fallback === undefined ? normalizeVisibleGradeKey(text) : normalizeVisibleGradeKey(text, fallback),
  ).toBe(key);
});

// A lower bound belongs to its grade: 80 is specialGrade and 79.99 is not yet. The floor lifts a
// score of 30 to grade1.
test.each([
  [79.99, undefined, 'specialGradeLow'],
  [80, undefined, 'specialGrade'],
  [97, undefined, 'specialGradeHigh'],
  [250, undefined, 'specialGradeHigh'],
  [30, 'grade1', 'grade1'],
  ['?', undefined, 'support'],
])('a score of %s with the floor %s shows as %s', (score, floor, grade) => {
  expect(getVisibleGradeFromScore(score, floor)).toBe(grade);
});

test('boundaries up to 12 are written on the scale of the attributes', () => {
  // Both bounds are multiplied by ten, 1.3 to 13 and 2.2 to 22, to meet the scale of the effective
  // scores.
  const ranges = [{ grade: 'grade4', min: 1.3, max: 2.2 }];
  expect(getDeterministicGradeRanges({ ranges })).toEqual([{ grade: 'grade4', min: 13, max: 22 }]);
});

// The official text 特级咒灵 outweighs the visible grade and counts as the low special grade, though
// the same text alone reads specialGrade further up. Tiers and scores serve where no grade is
// given.
test.each([
  [{ officialGrade: '特级咒灵', visibleGrade: 'specialGradeHigh' }, 'specialGradeLow'],
  [{ officialGrade: '特级过咒怨灵' }, 'specialGrade'],
  [{ powerTier: 'disasterCurse' }, 'specialGradeLow'],
  [{ gradeEffectiveScore: 60 }, 'grade1'],
  [{ tier: 'supportHax' }, 'grade2'],
  [{}, 'support'],
])('%o counts as %s', (item, grade) => {
  expect(resolveVisibleGrade(item)).toBe(grade);
});

// Power begins at 100 and stops growing at the score 12, so 99 yields the same 21407. That number
// divided by 10000 and cut to two decimals reads 2.14万.
test.each([
  [0, 100, '100', 'weak'],
  ['?', 100, '100', 'weak'],
  [6.2, 1600, '1,600', 'normal'],
  [12, 21407, '2.14万', 'special'],
  [99, 21407, '2.14万', 'special'],
])('a score of %s is a power of %s', (score, value, label, band) => {
  expect(buildCombatPowerUnit(score)).toMatchObject({ value, label, band });
});

test.each([
  [5200, '5,200'],
  [9999, '9,999'],
  [10000, '1万'],
  [10050, '1万'], // written with two decimals; the number lies just below the half
  [12345, '1.23万'],
  [null, '0'],
])('a power of %s reads %s', (value, label) => {
  expect(formatCombatPowerUnit(value)).toBe(label);
});

test('disruption grows on a flatter curve', () => {
  // The combat power of the same three scores is 100, 1600 and 21407: both curves start together,
  // and this one ends at less than half the height.
  expect([0, 6.2, 12].map((score) => buildCharacterDisruptionUnit(score).value)).toEqual([100, 1021, 8967]);
});

test('an imported rank is taken exactly as written or not at all', () => {
  expect(['S', 'S+', 's', null].map((rank) => normalizeDuelRankForImport(rank))).toEqual([
    'S',
    'B',
    'B',
    'B',
  ]);
  // The second argument replaces the list of allowed ranks. The fallback B is returned even when
  // that list does not hold it.
  expect(normalizeDuelRankForImport('S', ['A'])).toBe('B');
});

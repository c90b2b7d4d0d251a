/*
 * Follows a wheel from weights to SVG text without needing a page. Weights become slices with a
 * start and an end in degrees, the angles become sector paths and turned labels, and long option
 * texts become short names. `weighing` builds options from bare numbers, and `anglesOf` reduces
 * the laid out slices to index, start and end. Paths and rotations are compared as exact strings,
 * so a change in their rounding fails here too.
 */
import { expect, test } from 'vitest';
import {
  buildWheelLabels,
  buildWheelSlices,
  formatWeightDebug,
  formatWheelLabel,
  getLabelMetrics,
  getReadableLabelAngle,
  getSliceFontSize,
  getWheelDensityClass,
  layOutSlices,
  nameOptions,
  sectorPath,
} from '../../../../client/wheel/page/disc/wheel-svg.ts';
import { colorForIndex } from '../../../../client/wheel/page/line-colors.ts';
import type { WeightedWheelOption } from '../../../../game/life-wheel/result-types.ts';

const weighing = (...weights: number[]): WeightedWheelOption[] =>
  weights.map((weight, index) => ({ index, text: `第${index}项`, weight, baseWeight: weight }));

/**
 * An angle is the weight's share of the sum times 360: with 1, 1, 2 the last slice gets 2 / 4,
 * from 180 to 360.
 */
const anglesOf = (...weights: number[]) =>
  layOutSlices(weighing(...weights)).map(({ option, start, end }) => [option.index, start, end]);

test('slices follow each other clockwise, as wide as they are likely', () => {
  expect(anglesOf(1, 1, 2)).toEqual([
    [0, 0, 90],
    [1, 90, 180],
    [2, 180, 360],
  ]);
  // Degree 0 points up, so the first quarter runs from the top (250, 0) to the right edge (500,
  // 250).
  expect(buildWheelSlices(weighing(1, 1, 1, 1)).join('')).toContain(
    'd="M 250 250 L 250.000 0.000 A 250 250 0 0 1 500.000 250.000 Z"',
  );
});

test('what cannot come up has no slice; when nothing can, all share the disc', () => {
  // The left out option keeps its place in the numbering: the third one stays 2, so a slice can
  // still be traced to its option.
  expect(anglesOf(1, 0, 1).map(([index]) => index)).toEqual([0, 2]);
  expect(anglesOf(0, 0).map(([, , end]) => end)).toEqual([180, 360]);
});

test('wide slices take the long way round, and a single one is a whole disc', () => {
  // Beyond 180 degrees the large-arc flag must be 1, or SVG would take the short way between the
  // same two points.
  expect(sectorPath(250, 250, 250, 0, 270)).toBe('M 250 250 L 250.000 0.000 A 250 250 0 1 1 0.000 250.000 Z');
  // A full circle ends where it starts, and SVG draws no arc between equal points. Hence two
  // halves.
  expect(sectorPath(250, 250, 250, 0, 360)).toBe(
    'M 250.000 0.000 A 250 250 0 0 1 250.000 500.000 A 250 250 0 0 1 250.000 0.000 Z',
  );
});

// The fuller the wheel, the shorter the name: up to 8 characters on 5 options, 6 on 12 and 3 on
// 40. A bracketed remark is dropped unless it is the whole text. 普通 may stand alone before its
// comma, but the single 负 is joined with what follows.
test.each([
  ['普通人（无术式）', 5, '普通人'],
  ['一二三四五六七八九', 12, '一二三四五六'],
  ['一二三四五六七八九', 40, '一二三'],
  ['（测试用例）', 5, '（测试用例）'],
  ['电梯里，两层 之间！', 5, '电梯里两层之间'],
  ['E-（弱）', 5, 'E-'],
  ['普通，问路会说谢谢', 12, '普通'],
  ['负，天亮以前没有人说话', 4, '负天亮以前没有人'],
])('%s on a wheel of %i is called %s', (text, count, name) => {
  expect(formatWheelLabel(text, count)).toBe(name);
});

test('two options that begin alike have different names', () => {
  // The second text starts with the whole first one, so it is named after its other part.
  const texts = ['在盒子里', '在盒子里，敦瓦蒂被澜塾夺回', '在路上，未被封印'];
  expect(nameOptions(texts, 3)).toEqual(['在盒子里', '敦瓦蒂被澜塾夺回', '在路上未被封印']);
});

test.each([
  [4, 90, 24, 'wheel-readable'],
  [10, 80, 20, 'wheel-readable'],
  [18, 72, 16, 'wheel-medium'],
  [32, 66, 12, 'wheel-dense'],
  [33, 62, 10, 'wheel-ultra-dense'],
])('%i names stand at %i in size %i', (count, y, fontSize, density) => {
  expect(getLabelMetrics(count)).toEqual({ y, radius: 250 - y, fontSize });
  expect(getWheelDensityClass(count)).toBe(density);
});

test('no name stands upside down, and none is smaller than 7', () => {
  for (let middle = 0; middle < 360; middle += 7.5)
    expect(Math.abs(getReadableLabelAngle(middle - 90))).toBeLessThanOrEqual(90);
  // The halves have their middles at 90 and 270 degrees. The second rotation undoes the first
  // around the label's own place, so both names end up level.
  const [right, left] = buildWheelLabels(weighing(1, 1)).map(String);
  expect(right).toContain('rotate(90.00 250 250) rotate(-90.00 250 90)');
  expect(left).toContain('rotate(270.00 250 250) rotate(-270.00 250 90)');
  expect(getSliceFontSize(10, 1, 188)).toBe(7);
});

test('texts of a wheel never become markup', () => {
  const [label] = buildWheelLabels([{ index: 0, text: '<b>"&', weight: 1, baseWeight: 1 }]).map(String);
  // The text appears twice, as the label and as its tooltip, and has to be escaped in both.
  expect(label).toContain('&lt;b&gt;&quot;&amp;<title>&lt;b&gt;&quot;&amp;</title>');
});

test('colours begin again after the eighteenth; weights are told with at most two decimals', () => {
  expect(colorForIndex(18)).toBe(colorForIndex(0));
  expect(formatWeightDebug({ baseWeight: 2, weight: 2 })).toBe('权重 2');
  expect(formatWeightDebug({ baseWeight: 1.5, weight: 0.333, adjusted: true })).toBe('基础 1.5 / 调整 0.33');
});

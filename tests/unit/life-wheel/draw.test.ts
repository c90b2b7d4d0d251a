/*
 * Checks the chances behind a draw, from a single weighted pick up to the audit that records it.
 * The lowest layer, chance.drawOnce, gets a fixed random value, while the tests above it mostly
 * use drawFirst, so that the outcome follows from the options that remain. Weights depend on the
 * task, on what was picked before and on the remembered flags, which is why remember is called
 * before the shares are measured.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { drawMultiple, drawOne, getWeightedOptions } from '../../../game/life-wheel/odds/draw.ts';
import { VeskLifeWheelRandom as chance } from '../../../game/life-wheel/odds/weighted-pick.ts';
import { connectLifeWheel } from '../../../game/life-wheel/ports.ts';
import { createOptionsSnapshot } from '../../../game/life-wheel/run/options-snapshot.ts';
import type { WheelTask } from '../../../game/life-wheel/types.ts';
import { getTaskWheel } from '../../../game/life-wheel/wheel-data.ts';
import { state } from '../../../game/state/state.ts';
import { drawFirst, openWorld, remember, wheel } from './small-world.ts';

beforeEach(() => openWorld());

test('the chance falls on options by their weight, the border belongs to the earlier one', () => {
  const options = [
    { text: '甲', weight: 2 },
    { text: '乙', weight: 0 },
    { text: '丙', weight: 1 },
  ];
  // The weights add up to 3 and 甲 covers the first 2. A value of 0.66 lands at 1.98 and 2/3
  // exactly on the border, both still 甲, while 0.67 lands at 2.01 and gives 丙. 乙 has no width and
  // is passed over.
  const draw = (value: number) => chance.drawOnce(options, { rng: () => value })?.text;
  expect([0, 0.66, 2 / 3, 0.67, 0.999].map(draw)).toEqual(['甲', '甲', '甲', '丙', '丙']);
  expect(chance.drawOnce([{ text: '甲', weight: 0 }])).toBeNull();
  // The function is handed over without its object, so it must not rely on this. Values that are
  // not positive finite numbers become 1 and not 0, which keeps such an option in the draw.
  expect(['2.5', -3, 0, undefined, Number.NaN, Number.POSITIVE_INFINITY].map(chance.parseWeight)).toEqual([
    2.5, 1, 1, 1, 1, 1,
  ]);
});

test('several draws repeat themselves only where the task allows it', () => {
  openWorld({ wheels: [wheel(86, '类型', '火', '水', '风')] });
  drawFirst();
  const task: WheelTask = { type: 'multiDraw', nodeId: 'types', wheelId: 86, title: '类型' };
  // Five draws from three options end after the third, because the pool is used up; without the
  // scope all five take place.
  expect(drawMultiple({ ...task, noRepeatScope: 'singlePool' }, 5).map((option) => option.text)).toEqual([
    '火',
    '水',
    '风',
  ]);
  expect(drawMultiple(task, 5)).toHaveLength(5);
  expect(drawMultiple({ ...task, wheelId: 999 }, 3)).toEqual([]);
});

describe('领域展开', () => {
  const task: WheelTask = {
    type: 'multiDraw',
    nodeId: 'advancedTechniques',
    options: ['领域展开', '简易领域', '黑闪', '制作咒具', '束缚'].map((text) => ({ text })),
  };
  const shareOfDomain = (selectedAdvancedTechniques: string[] = []): number => {
    // The sum below covers the adjusted weights. The share is read from the first entry, so 领域展开
    // must stay at the head of the task's options.
    const options = getWeightedOptions(getTaskWheel(task), task, { selectedAdvancedTechniques });
    const total = options.reduce((sum, option) => sum + option.weight, 0);
    return (options[0]?.weight ?? 0) / total;
  };
  // Neutral values throughout, so a test that overrides one field sees the influence of that field
  // alone.
  const effort = {
    level: '',
    advancedTechniqueDelta: 0,
    minAdvancedTechniqueCount: 0,
    domainExpansionChanceBonus: 0,
    forceDomainExpansion: false,
    toolCountDelta: 0,
    buildBonus: 0,
    weakBoosts: [],
    allPanelBoost: 0,
    peakBoost: 0,
    labels: [],
  };

  test('grows likelier with every technique that is known', () => {
    remember({ hasTechnique: '是' });
    expect(shareOfDomain()).toBeCloseTo(0.12);
    expect(shareOfDomain(['黑闪'])).toBeCloseTo(0.25);
    expect(shareOfDomain(['黑闪', '束缚'])).toBeCloseTo(0.35);
    // Techniques from the flags count like those passed in, and the spaces around 束缚 do not hide
    // it: two known ones give 0.35 either way.
    remember({ hasTechnique: '是', advancedTechniques: ['黑闪', ' 束缚 '] });
    expect(shareOfDomain()).toBeCloseTo(0.35);
  });

  test('is certain or impossible when effort says so, and never comes twice', () => {
    // The base chance of 0.12 less 0.2 would be negative; it stops at 0.
    remember({ hasTechnique: '是', effortEffects: { ...effort, domainExpansionChanceBonus: -0.2 } });
    expect(shareOfDomain()).toBe(0);
    remember({ effortEffects: { ...effort, forceDomainExpansion: true } });
    expect(shareOfDomain()).toBe(1);
    drawFirst();
    // The forcing still applies after the first pick, yet the later picks are others, although the
    // task names no noRepeatScope.
    expect(drawMultiple(task, 3).map((option) => option.text)).toEqual(['领域展开', '简易领域', '黑闪']);
  });
});

test('the debug view forces one draw, and waits when its option cannot come up', () => {
  openWorld({ wheels: [wheel(4, '年龄', '十五岁', '十七岁')] });
  drawFirst();
  // The wish is the index of an option written as text, so '1' means 十七岁; an empty text means no
  // wish.
  let wanted = '1';
  connectLifeWheel({
    page: {
      readForcedOption: () => wanted,
      clearForcedOption: () => {
        wanted = '';
      },
    },
  });
  const task: WheelTask = { type: 'wheel', nodeId: 'age', wheelId: 4 };
  // Outside debug mode the wish is ignored and also not used up.
  expect(drawOne(task)?.text).toBe('十五岁');
  state.debugMode = true;
  // The wished option is excluded from this draw, so an ordinary one takes place and the wish
  // stays for the next.
  expect(drawOne(task, new Set(['十七岁']))?.text).toBe('十五岁');
  expect(wanted).toBe('1');
  expect([drawOne(task)?.text, drawOne(task)?.text]).toEqual(['十七岁', '十五岁']);
});

test('the audit of a draw shows every chance and the life before it', () => {
  const task: WheelTask = {
    type: 'wheel',
    nodeId: 'fork',
    title: '岔路',
    options: [{ text: '左' }, { text: '右' }, { text: '直走', weight: 2 }],
  };
  remember({ location: '日本', skipPeriods: new Set(['velin']) });
  const snapshot = createOptionsSnapshot(task, { text: '右', index: 1 });
  // An option without a weight counts as 1, so the total is 1 + 1 + 2 = 4 and the chances are 1/4,
  // 1/4 and 2/4.
  expect(snapshot.options.map(({ probability, selected }) => [probability, selected])).toEqual([
    [0.25, false],
    [0.25, true],
    [0.5, false],
  ]);
  expect(snapshot).toMatchObject({
    totalAdjustedWeight: 4,
    wheelTitle: '岔路',
    wheelId: null,
    selectionMode: 'random',
  });
  // The Set appears as a list in the audit, a form that survives being written as JSON.
  expect(snapshot.stateBefore.flags).toMatchObject({ location: '日本', skipPeriods: ['velin'] });
});

/*
 * Checks how wheels and their options are looked up and how the data is reported on. The imported
 * getWheel and getTaskWheel search the world set up by openWorld, so that call comes first, while
 * the functions on the data object are handed their source, which may be one wheel, a list or an
 * object with a wheels list.
 */
import { expect, test } from 'vitest';
import { VeskLifeWheelData as data, getTaskWheel, getWheel } from '../../../game/life-wheel/wheel-data.ts';
import { openWorld, wheel } from './small-world.ts';

test('a wheel answers to its number, its code and anything in between', () => {
  openWorld({ wheels: [wheel(85, '类型数量', '1', '2')] });
  // The id is passed to expect as a message, since a failure inside the loop would not otherwise
  // say which spelling broke.
  for (const id of [85, '85', '085', 'W085', ' W85 '])
    expect(getWheel(id)?.title, String(id)).toBe('类型数量');
  for (const id of ['', null, undefined, 'virtual', 86]) expect(getWheel(id), String(id)).toBeNull();
  expect([7, 'W7', 1234, 'virtual', ''].map(data.formatWheelCode)).toEqual([
    'W007',
    'W007',
    'W1234',
    'virtual',
    '',
  ]);
});

// A filled list of options beats the wheel number; an empty one falls back to wheel 1.
test('a task with options of its own draws from those', () => {
  openWorld({ wheels: [wheel(1, '身份', '玄契师')] });
  const own = [{ text: '左' }, { text: '右' }];
  expect(getTaskWheel({ type: 'wheel', nodeId: 'fork', title: '岔路', wheelId: 1, options: own })).toEqual({
    dbId: 'fork',
    title: '岔路',
    items: own,
  });
  expect(getTaskWheel({ type: 'wheel', nodeId: '', options: own })).toMatchObject({
    dbId: 'virtual',
    title: '虚拟转盘',
  });
  expect(getTaskWheel({ type: 'wheel', nodeId: 'identity', wheelId: 1, options: [] })?.title).toBe('身份');
});

test('options are found by place and by text, in a wheel or through its source', () => {
  // Parsing from text gets the null entry past the type checker. That entry must keep its index,
  // or later options would shift, and a weight of 0 must stay distinct from no weight.
  const count = JSON.parse(
    '{"dbId": 53, "title": "数量", "items": [{"text": "无", "weight": 0}, {"text": "1"}, null]}',
  );
  expect(data.listWheelOptions(count)).toEqual([
    { index: 0, text: '无', rawWeight: 0, hasWeight: true },
    { index: 1, text: '1', rawWeight: null, hasWeight: false },
    { index: 2, text: '', rawWeight: null, hasWeight: false },
  ]);
  expect(data.getWheelOptionByIndex([count], 53, '1')).toMatchObject({ text: '1' });
  expect(data.getWheelOptionByIndex(count, 3)).toBeNull();
  expect(data.getWheelOptionByText({ wheels: [count] }, 'W053', '无')).toHaveLength(1);
});

// Only repeats are reported, so three wheels numbered 9 give two entries, and lookup returns the
// last. A wheel without an id is named by its position. An empty item list is accepted, a missing
// one is not.
test('the report on the data names what is wrong with it', () => {
  const twice = [wheel(9, '甲', '一'), wheel(9, '乙', '二'), wheel(9, '丙')];
  expect(data.validateWheelData(twice)).toEqual({
    ok: false,
    wheelCount: 3,
    missingIds: [],
    missingItems: [],
    duplicateIds: ['9', '9'],
  });
  expect(data.getWheel(twice, 9)?.title).toBe('丙');
  expect(data.validateWheelData({ wheels: [] }).ok).toBe(false);
  expect(data.validateWheelData([{ dbId: '', title: '' }, { dbId: 4 }])).toMatchObject({
    missingIds: [0],
    missingItems: ['0', '4'],
  });
  expect(data.validateWheelData([wheel(4, '空')]).ok).toBe(true);
});

test('the flow reaches wheels through nodes, periods and selections', () => {
  const flow = {
    nodes: {
      a: { wheelId: 30 },
      b: { wheelSelection: [{ wheelId: 'W004' }] },
      c: { wheels: [85], contentWheelId: 4 },
    },
    timeline: { periods: { velin: [{ wheelId: 100 }] } },
    deferredTriggerWheels: [{ wheelId: 139 }],
  };
  // Number 4 appears as W004 and as 4 but is listed once, and the order is numeric: sorted as
  // text, 100 would come first.
  expect(data.collectConfiguredWheelIds(flow, { includeSpecial: false })).toEqual([
    '4',
    '30',
    '85',
    '100',
    '139',
  ]);
  expect(data.collectConfiguredWheelIds(flow)).toContain('124');
});

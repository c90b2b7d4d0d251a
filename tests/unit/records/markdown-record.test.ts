/*
 * Checks the Markdown records of a life and the summary rows that head them. Each test puts a life
 * into the shared state with beginLife, and the builders read it from there, taking only the time
 * as an argument. The public form is compared as whole text, the full form by its headings, nodes
 * and table cells. A last test fills free text with Markdown and HTML marks and reads the output
 * back as a reader would show it.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import type { WheelRecord } from '../../../game/life-wheel/result-types.ts';
import {
  buildFullMarkdownExport,
  buildMarkdownExport,
  buildPublicMarkdownExport,
  getMarkdownFileName,
} from '../../../game/records/markdown-record.ts';
import { getStateSummaryRows } from '../../../game/records/state-summary.ts';
import { state } from '../../../game/state/state.ts';
import { beginLife } from '../life-wheel/life.ts';

/**
 * Months count from zero, so this is 3 February 2026, 12:05:07. It is built in local time, so the
 * expected texts hold in whatever time zone the tests run.
 */
const NOON = new Date(2026, 1, 3, 12, 5, 7);

/**
 * Fills the fields that a test doesn't care about. Records that share a list pass their own id,
 * since the default is 1 for each.
 */
const record = (fields: Partial<WheelRecord>): WheelRecord => ({
  id: 1,
  title: '地点',
  result: '日本',
  ...fields,
});

beforeEach(() => {
  beginLife({ debugMode: false });
});

test('a life that has not begun is told in full', () => {
  expect(buildPublicMarkdownExport(NOON)).toBe(`# 玄契转盘抽取记录

- 导出时间：2026-02-03 12:05:07
- 流程版本：unknown
- 游玩模式：随机模式
- 转盘版本：新转盘
- 有效结果数：0

## 当前摘要

- 模式：随机模式
- 身份：未定
- 时间点：未定
- 地点：未定
- 性别认同：未定
- 术师等级：未定
- 阵营：未定
- 特殊：无

## 抽取结果

尚无抽取记录。
`);
  expect(getMarkdownFileName(NOON)).toBe('vesk-wheel-result-20260203120507.md');
});

describe('the summary', () => {
  // Looks rows up by their label. The order is lost here, so the test on order uses the rows
  // themselves.
  const summary = (): Record<string, string> => Object.fromEntries(getStateSummaryRows());

  test('names what the story has decided, and only that', () => {
    beginLife({
      flags: {
        identity: '普通人',
        identityOverride: '玄契高层',
        effortLevel: '比较勤奋',
        aiFreeInteractionCount: 2,
        aiFreeFactionHint: '澜塾方',
        factionLocked: true,
        ketrowVelinState: 'dunvaltisSecured',
        morvaneNerfDetails: ['咒具没收', '领域受限'],
        appearanceEstravoDebuff: true,
      },
    });
    // The first eight rows, from mode to special, are there even for a life that has not begun.
    // What follows depends on the flags. The exact list also shows that the appearance row is held
    // back while debugMode is false.
    expect(getStateSummaryRows().slice(8)).toEqual([
      ['努力程度', '比较勤奋'],
      ['努力修正', '无修正'],
      ['AI自由互动', '2 次；已影响后续权重'],
      ['维林柯特罗状态', '柯特罗被封印但敦瓦蒂被澜塾夺回'],
      ['摩沃恩削弱项', '咒具没收、领域受限'],
    ]);
    // The override wins over the plain identity, which was set to 普通人 above.
    expect(summary()).toMatchObject({ 身份: '玄契高层' });
    state.debugMode = true;
    expect(summary()).toMatchObject({ 容貌彩蛋: '埃斯特相关战斗胜利权重 +20%' });
  });

  test('shows a state that has no name as it is', () => {
    // The cast gets an unknown value past the type. The row then shows the raw value instead of
    // vanishing or reading undefined.
    beginLife({ flags: { ulmstradPlanState: 'postponed' as 'stopped' } });
    expect(summary()).toMatchObject({ 乌姆斯计划状态: 'postponed' });
  });
});

test('players get what was drawn, in order, with what they chose themselves', () => {
  beginLife({
    aiFreeEnabled: true,
    records: [
      record({ selectionMode: 'halfCustom' }),
      record({ id: 2, title: '领域', result: '跳过', skipped: true }),
      record({
        id: 3,
        title: '维林事变后状态',
        result: '存活',
        selectionMode: 'aiFree',
        aiFreeInteraction: {
          text: '先撤退',
          anchorText: '存活',
          summary: '保命撤退 +1',
          analysis: {} as never,
          sourceSelectionMode: 'random',
        },
        aiFreeAssistTrace: { analysisText: '系统理解：撤退\n边界：不改写' } as never,
      }),
      record({
        id: 4,
        title: '行动展开',
        result: '撤',
        aiFreeBridge: { phase: 'strategy', tags: ['survival'] },
      }),
      record({ id: 5, title: '收束', result: '完', aiFreeBridge: { phase: 'consequence', tags: [] } }),
    ],
  });
  // Numbers count the results shown, not the ids: record 2 was skipped, so id 3 is told as number
  // 2. The line break inside the analysis text becomes a ；, which keeps the list item on one line.
  expect(buildMarkdownExport(NOON).split('## 抽取结果\n\n')[1]).toBe(`1. **地点**（自选）：日本
2. **维林事变后状态**（行动策略）：存活
   - 合法主线结果：存活
   - 行动策略：先撤退
   - 后续倾向：保命撤退 +1
   - AI解析输出：系统理解：撤退；边界：不改写
3. **行动展开**：撤
   - AI桥接：保命撤退
4. **收束**：完
   - AI桥接：收束
`);
  // What stands before the first node heading is thrown away. The first node is the halfCustom
  // record, and the strategy note of the aiFree record must not be labelled as an own choice.
  const [, first = '', ...others] = buildFullMarkdownExport(NOON).split(/^### /m);
  const isOwnChoice = (node: string): boolean => node.includes('半自定义自选');
  expect([isOwnChoice(first), others.some(isOwnChoice)]).toEqual([true, false]);
});

/** What a Markdown reader shows of a line: its escapes are undone. */
const read = (text: string): string => text.replace(/\\([\\`*_[\]<|])/g, '$1');

/**
 * Mixes an element, emphasis, a link, code, a cell border, a backslash, a long run that would show
 * any shortening, and a line break followed by a heading.
 */
const HOSTILE = `<img src=x onerror="alert('1')"> **粗** [链](x) \`码\` | \\ ${'长'.repeat(400)}\n# 标题`;

test('no text becomes a mark, an element, a heading or another cell', () => {
  const option = {
    index: 0,
    text: HOSTILE,
    baseWeight: 1,
    adjustedWeight: 0.33333,
    selectable: true,
    probability: 0.125,
    selected: true,
    resultTags: ['重伤|死亡'],
    optionEffects: [],
  };
  beginLife({
    debugMode: true,
    flags: { location: HOSTILE },
    records: [
      record({
        title: HOSTILE,
        result: HOSTILE,
        why: HOSTILE,
        optionsSnapshot: { condition: '', options: [option] } as never,
      }),
    ],
  });
  for (const text of [buildPublicMarkdownExport(NOON), buildFullMarkdownExport(NOON)]) {
    const lines = text.split('\n');
    // Keeps only the hash signs of each heading. Had the line break in the hostile text survived,
    // its second line would add another '#' to the list. The full form has one '###' more, for its
    // single record.
    expect(lines.filter((line) => /^#+ /.test(line)).map((line) => line.replace(/ .*/s, ''))).toEqual(
      text.includes('流程结果') ? ['#', '##', '##', '###'] : ['#', '##', '##'],
    );
    // The line break element is the one tag the builders may write. Once it is removed, a '<' or a
    // backtick must have a backslash before it.
    expect(text.replace(/<br>/g, '')).not.toMatch(/(?<!\\)<|(?<!\\)`/);
    expect(lines.map(read)).toContain(`- 地点：${HOSTILE.replace('\n', ' ')}`);
  }
  const row = buildFullMarkdownExport(NOON)
    .split('\n')
    .find((line) => line.startsWith('| 是 |'));
  // Splits at unescaped pipes only, so 重伤|死亡 stays one cell. The weight 0.33333 is cut to four
  // decimals, and the probability 0.125 reads 12.5%. One replacement of the break is enough
  // because the hostile text holds a single one.
  const cells = row?.split(/(?<!\\)\|/).map((cell) => read(cell.trim()).replace('<br>', '\n'));
  expect(cells).toEqual(['', '是', HOSTILE, '重伤|死亡', '1', '0.3333', '12.5%', '']);
});

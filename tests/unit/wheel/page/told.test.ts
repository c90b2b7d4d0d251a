// What the wheel page tells of a life besides the wheel: its log, its state lines, its voice.
// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { renderResults } from '../../../../client/wheel/page/results/result-log.ts';
import { measureLongestPhrase, say } from '../../../../client/wheel/page/results/said.ts';
import { normalizeSpeechText, speakResult } from '../../../../client/wheel/page/results/speech.ts';
import { syncDebugMode, syncPlayMode } from '../../../../client/wheel/page/settings/modes.ts';
import {
  formatUsageErrorForDisplay,
  formatUsageNumber,
  formatUsageProvider,
} from '../../../../client/wheel/page/state/usage-panel.ts';
import type { WheelRecord } from '../../../../game/life-wheel/result-types.ts';
import { state } from '../../../../game/state/state.ts';
import { showWholePage } from '../../page/whole-page.ts';

// Page and state are shared by the tests of this file, so both are set back. `debugMode` matters
// most, as several tests switch it on halfway and it changes what the log, the errors and the hint
// say.
beforeEach(() => {
  showWholePage();
  Object.assign(state, { debugMode: false, records: [], aiFreeEnabled: false, playMode: 'random' });
});

/**
 * Draws the log anew and reads it as a player would, row by row, with the placeholder of an empty
 * log counted as a row. Whitespace is folded, so line breaks in the markup don't matter, but texts
 * of neighbouring elements may run together without a gap.
 */
const log = (): string[] => {
  renderResults();
  return [...document.querySelectorAll('#resultLog .log-row, #resultLog .empty')].map((row) =>
    (row.textContent ?? '').replace(/\s+/g, ' ').trim(),
  );
};

const record = (id: number, result: string, more: Partial<WheelRecord> = {}): WheelRecord => ({
  id,
  title: '去哪里',
  result,
  ...more,
});

test('the log tells what was drawn and how; what was passed over is for the debug mode', () => {
  expect(log()).toEqual(['还没有记录。']);
  const aiFreeInteraction = { text: '先观察', anchorText: '站台', summary: '调查 +1' };
  // The first record is hidden from players but still takes its number: it would be 14, so the
  // visible ones begin with 15. The brackets around 站台 must survive in the text, which they would
  // not if the result had been read as markup.
  state.records = [
    record(1, '跳过', { skipped: true, why: '条件不满足' }),
    record(2, '<站台>', { selectionMode: 'aiFree', aiFreeInteraction } as Partial<WheelRecord>),
    record(3, '日本', { selectionMode: 'halfCustom' }),
  ];
  expect(log()).toEqual([
    '15 去哪里 <站台> 合法主线结果：站台行动策略：先观察后续倾向：调查 +1',
    '16 去哪里 日本 半自定义自选',
  ]);
  state.debugMode = true;
  // One snapshot for three rows: a way back is offered just where a snapshot carries the record's
  // id.
  state.backtrackSnapshots = [{ recordId: 3 }] as typeof state.backtrackSnapshots;
  expect(log()[0]).toBe('14 去哪里 · 流程 跳过 条件不满足');
  expect(document.querySelectorAll('[data-backtrack-id]')).toHaveLength(1);
});

test('a phrase is never torn, and a red passage stays red', () => {
  // A break may fall after a comma or before an opening bracket. Punctuation stays with its
  // phrase, and the brackets stay with what they enclose.
  expect(String(say('走散了，跟着队伍（天亮）'))).toBe(
    '<span>走散了，</span><span>跟着队伍</span><span>（天亮）</span>',
  );
  // The marker 红字： is dropped while its brackets stay. The comma inside does not split the
  // passage, and the text is escaped before it goes into the span.
  expect(String(say('结局【红字：死了，<b>】'))).toBe(
    '<span>结局<span class="result-red-alert">【死了，&lt;b&gt;】</span></span>',
  );
  expect(measureLongestPhrase('是')).toBe(1);
});

// For the voice, the red marker and its brackets vanish, an opening round bracket becomes a pause
// and the closing one is dropped. The semicolon becomes a comma, and runs of whitespace shrink to
// one space with none at the ends.
test.each([
  ['【红字：死亡】结局（坏）', '死亡结局，坏'],
  ['第2次，A；B', '第2次，A，B'],
  [' 一\n二 ', '一 二'],
])('%s is read as %s', (text, spoken) => {
  expect(normalizeSpeechText(text)).toBe(spoken);
});

test('results queue up in a Chinese voice; a silent player hears nothing', () => {
  const speak = vi.fn();
  // The Chinese voice is second in the list and writes its language with an underscore in lower
  // case, so neither taking the first voice nor comparing strictly with zh-CN would find it.
  const voices = [
    { lang: 'en-US', name: 'Sam' },
    { lang: 'zh_cn', name: 'Li' },
  ];
  vi.stubGlobal('speechSynthesis', { speak, resume: vi.fn(), getVoices: () => voices });
  vi.stubGlobal(
    'SpeechSynthesisUtterance',
    class {
      text: string;
      constructor(text: string) {
        this.text = text;
      }
    },
  );
  speakResult('是');
  speakResult('  ');
  // Comparing the whole list of calls also shows that the blank text queued nothing.
  expect(speak.mock.calls).toEqual([[expect.objectContaining({ text: '是', voice: voices[1] })]]);
  voices[1] = { lang: 'zh-CN', name: 'Li' }; // the device tells its voices anew
  speakResult('否');
  // The two Li voices differ in `lang`, so a voice remembered from the first result would fail
  // here.
  expect(speak).toHaveBeenLastCalledWith(expect.objectContaining({ voice: voices[1] }));
  state.wheelSettings = { speechEnabled: false } as typeof state.wheelSettings;
  speakResult('否');
  // Still two calls: the last result came after speech had been switched off.
  expect(speak).toHaveBeenCalledTimes(2);
});

// A message about the worker or a failed fetch is replaced by a calm sentence, and one that says
// the backup is already in use gets its own wording. Other messages, such as 余额不足, pass through
// unchanged.
test.each([
  ['', ''],
  ['Worker HTTP 503', '主统计线路暂不可用，已尝试备用统计。'],
  ['worker 无响应，已切换到备用统计', '主统计线路暂不可用，当前显示备用统计。'],
  ['Failed to fetch', '外部统计暂时连接失败，抽取流程不受影响。'],
  ['余额不足', '余额不足'],
])('of the trouble "%s" players read "%s"', (error, shown) => {
  expect(formatUsageErrorForDisplay(error)).toBe(shown);
  // With the debug mode on, the same function gives back the raw message, so a tester sees the
  // cause.
  state.debugMode = true;
  expect(formatUsageErrorForDisplay(error)).toBe(error);
});

test('counts are grouped, and say so when nobody has counted', () => {
  // A missing count must not look like a zero, so null gets a word of its own.
  expect([formatUsageNumber(12345), formatUsageNumber(null)]).toEqual(['12,345', '未同步']);
  expect(formatUsageProvider({ provider: '' })).toBe('未配置');
});

test('the page says in which mode a life is drawn', () => {
  const hint = (): string => document.getElementById('modeHint')?.textContent ?? '';
  syncPlayMode();
  expect(hint()).toBe('随机模式 · 新转盘 · 自动跳转');
  state.playMode = 'semi';
  state.aiFreeEnabled = true;
  syncPlayMode();
  expect(hint()).toBe('半自定义模式 + AI自由辅助 · 新转盘 · 关键人设可自选，AI自由辅助影响后续权重');
  state.debugMode = true;
  syncDebugMode();
  expect(hint()).toContain('调试模式：');
  // The test sets `debugMode` alone; syncing puts the class `debug-summoned` on the body as well.
  expect(document.body.classList.contains('debug-summoned')).toBe(true);

  // The table of strength is chosen before the first visible result.
  const tables = [...document.querySelectorAll<HTMLInputElement>('[name="strengthDistributionMode"]')];
  // Syncs first and then reads the radio buttons as [is modern, checked, disabled]. The elements
  // are looked up once, so syncing has to change them in place and not replace them.
  const showTables = (): boolean[][] => {
    syncPlayMode();
    return tables.map(({ value, checked, disabled }) => [value === 'modern', checked, disabled]);
  };
  expect(showTables()).toEqual([
    [true, true, false],
    [false, false, false],
  ]);
  // One record is enough to lock both tables, as a later change would no longer fit what has been
  // drawn.
  state.records = [record(1, '日本')];
  expect(showTables().map(([, , isLocked]) => isLocked)).toEqual([true, true]);
});

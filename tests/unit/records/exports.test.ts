// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { decodeCombatPowerEnvelope } from '../../../game/character/power-code.ts';
import { attributes, type beginLife } from '../life-wheel/life.ts';

/**
 * Shared by the tests of this file and emptied before each one. An entry begins when a blob gets
 * its URL and receives its name only when the link is clicked.
 */
const files: { name: string; text: Promise<string> }[] = [];
const alerts = vi.fn();
const box = (): HTMLTextAreaElement => document.querySelector('textarea') as HTMLTextAreaElement;

async function openResults(clipboard?: { writeText: (text: string) => Promise<void> }) {
  vi.stubGlobal('alert', alerts);
  Object.defineProperty(navigator, 'clipboard', { value: clipboard, configurable: true });
  // The name stays empty here because the blob doesn't carry it. The click below fills it in from
  // the link's download attribute, so the code must create the URL before it clicks.
  vi.spyOn(URL, 'createObjectURL').mockImplementation((blob) => {
    files.push({ name: '', text: (blob as Blob).text() });
    return 'blob:file';
  });
  // A click without an earlier blob writes to a throwaway object, so it leaves no entry instead of
  // throwing.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    Object.assign(files.at(-1) ?? {}, { name: this.download });
  });
  document.body.innerHTML = '<textarea id="exportBox" hidden></textarea>';
  // Clears the module cache, so the import below gets fresh modules. begin() imports dynamically
  // for the same reason: called after openResults, it reaches the state instance that exports.ts
  // uses. Called before, it would fill a state that is then dropped.
  vi.resetModules();
  const { exportCombatPowerCode, toggleExport } = await import('../../../client/wheel/records/exports.ts');
  return { exportCombatPowerCode, toggleExport };
}

const modes = { modern: { allowsCombatPowerExport: true }, legacy: { allowsCombatPowerExport: false } };

async function begin(life: Parameters<typeof beginLife>[0]) {
  const { beginLife: begin } = await import('../life-wheel/life.ts');
  begin(life);
  const { state } = await import('../../../game/state/state.ts');
  state.strength = { ...state.strength, strengthDistributionModes: modes };
}

beforeEach(() => {
  files.length = 0;
  alerts.mockClear();
});

// Each case lacks one condition. The legacy life has its attributes but a mode that forbids the
// export, and the modern one has the mode but no attributes.
test.each([
  ['legacy', attributes('A'), '旧转盘不支持战力码导出。请重启流程并切换到新转盘后再导出。'],
  ['modern', {}, '当前转盘结果还不足以生成战力编码，请先完成基础属性抽取。'],
] as const)('a %s life without a code says why', async (strengthDistributionMode, answers, message) => {
  const { exportCombatPowerCode } = await openResults();
  await begin({ strengthDistributionMode, answers });
  await exportCombatPowerCode();
  expect(alerts).toHaveBeenCalledExactlyOnceWith(message);
  expect([files.length, box().hidden]).toEqual([0, true]);
});

test('the code stands in the file, in the box and on the clipboard', async () => {
  const copied = vi.fn(async () => {});
  const { exportCombatPowerCode } = await openResults({ writeText: copied });
  await begin({ answers: attributes('A') });
  await exportCombatPowerCode();
  // The clipboard gets the bare code, while box and file hold a longer text in which the code
  // stands on a line of its own.
  const [code] = copied.mock.calls[0] as unknown as [string];
  expect(decodeCombatPowerEnvelope(code)).toMatchObject({ character: { baseStats: { body: 'A' } } });
  expect(files[0]?.name).toMatch(/^veskcp1-\d{14}\.txt$/);
  expect(await files[0]?.text).toBe(box().value);
  expect(box().value).toContain(`\n${code}\n`);
  expect(box().hidden).toBe(false);
  expect(alerts).toHaveBeenLastCalledWith('已导出 VESKCP1 战力编码，并复制编码到剪贴板。');
});

test('a refused clipboard leaves file and box', async () => {
  const { exportCombatPowerCode } = await openResults({
    writeText: () => Promise.reject(new Error('denied')),
  });
  await begin({ answers: attributes('A') });
  await exportCombatPowerCode();
  expect([files.length, box().hidden]).toEqual([1, false]);
  expect(alerts).toHaveBeenLastCalledWith(
    '已导出 VESKCP1 战力编码。浏览器未允许自动复制，请从导出框或文件中复制。',
  );
});

test('each press rebuilds the logic chain, every other one hides it', async () => {
  const { toggleExport } = await openResults();
  await begin({});
  toggleExport();
  expect(JSON.parse(box().value)).toMatchObject({ records: [], logicChain: [], strength: null });
  expect(box().hidden).toBe(false);
  // The flag changes between the presses. The second press hides the box, yet the new identity is
  // in it, which shows that the text is rebuilt on hiding too.
  await begin({ flags: { identity: '普通人' } });
  toggleExport();
  expect(JSON.parse(box().value).flags.identity).toBe('普通人');
  expect(box().hidden).toBe(true);
});

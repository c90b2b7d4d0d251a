/*
 * Tests the four tool submodules: text and file exports, version marks in addresses, schema checks
 * and inspection hooks. The first three are called as plain functions from input to output, mostly
 * in tables that pair an input with its exact result. The hooks keep a list and a switch in a
 * shared object, so they are cleared and switched off after each test.
 */
import { afterEach, describe, expect, test } from 'vitest';
import { exportUtils } from '../../../client/registries/tools/export-utils.ts';
import { inspectionHooks } from '../../../client/registries/tools/inspection-hooks.ts';
import { schemaHelpers } from '../../../client/registries/tools/schema-helpers.ts';
import { versionUtils } from '../../../client/registries/tools/version-utils.ts';
import { toolRegistry } from '../../../client/registries/tools.ts';

test('the tool registry holds its four submodules', () => {
  expect(toolRegistry.listSubmodules().map(({ key }) => toolRegistry.get('adapters', key))).toEqual([
    versionUtils,
    schemaHelpers,
    exportUtils,
    inspectionHooks,
  ]);
});

describe('export texts', () => {
  // Numbers are rounded to four decimals and lose their trailing zeros, so 2.71999 becomes 2.7200
  // and then 2.72. A tiny negative number keeps its sign after rounding, while a true minus zero
  // reads '0'. What isn't a number reads '0' too.
  test.each([
    [2, '2'],
    [0.5, '0.5'],
    [2.71999, '2.72'],
    [1.00005, '1.0001'], // the number lies just above the half
    [-0.00001, '-0'],
    [-0, '0'],
    ['咒力', '0'],
    [1234567.1, '1234567.1'],
  ])('the number %s reads %s', (value, text) => {
    expect(exportUtils.formatNumber(value)).toBe(text);
  });

  // The ratio is multiplied by 100 and rounded to two decimals: 0.12345 gives 12.345 and reads
  // 12.35%. Values outside 0 to 1 are not clamped.
  test.each([
    [0.5, '50%'],
    [1.5, '150%'],
    [-0.25, '-25%'],
    [0.12345, '12.35%'],
    [Number.NaN, '0%'],
  ])('the ratio %s reads %s', (value, text) => {
    expect(exportUtils.formatPercent(value)).toBe(text);
  });

  test('dates are read on the device clock', () => {
    const moment = new Date(2026, 1, 3, 9, 5, 7);
    expect(exportUtils.formatDateForFilename(moment)).toBe('20260203090507');
    expect(exportUtils.formatDateTime(moment.getTime())).toBe('2026-02-03 09:05:07');
    // A zero is not read as the year 1970 but replaced by the present moment.
    expect(exportUtils.formatDateForFilename(0).slice(0, 4)).toBe(String(new Date().getFullYear()));
  });

  test('Markdown escapes its marks, and cells stay on one line', () => {
    expect(exportUtils.markdownInline('a*b_c\\[d]`')).toBe('a\\*b\\_c\\\\\\[d\\]\\`');
    // A Windows line ending counts as one break, not two, and the pipe is escaped so that it
    // doesn't start a new cell.
    expect(exportUtils.markdownTableCell('甲|乙\r\n丙')).toBe('甲\\|乙<br>丙');
    // Only the missing value becomes empty. A zero is kept although it is falsy.
    expect([exportUtils.markdownInline(null), exportUtils.markdownInline(0)]).toEqual(['', '0']);
  });

  // A name with no usable character falls back to export.txt, and a run of blanks shrinks to a
  // single hyphen.
  test.each([
    ['结果', 'export.txt'],
    ['结果.json', '.json'],
    ['my  life!.md', 'my-life-.md'],
  ])('the file name %s becomes %s', (filename, written) => {
    expect(exportUtils.createTextFileDescriptor('x', filename).filename).toBe(written);
  });

  test('JSON files have a name, a type and as many blanks as wanted', () => {
    // Null is written as an empty object. Without a name, the file is called after the time, as 14
    // digits.
    const file = exportUtils.createJsonFileDescriptor(null);
    expect(file).toMatchObject({ text: '{}', type: 'application/json;charset=utf-8', textLength: 2 });
    expect(file.filename).toMatch(/^export-\d{14}\.json$/);
    expect(exportUtils.createJsonFileDescriptor({ a: [1] }, 'a', { spaces: 0 }).text).toBe('{"a":[1]}');
  });

  test('base64url gives every length of bytes back and refuses what is none', () => {
    // The bits of 251 and 255 fall into the sixes 62, 63 and 60, which read '-', '_' and '8'. The
    // first two are where this alphabet differs from plain base64.
    expect(exportUtils.base64UrlEncodeBytes([251, 255])).toBe('-_8');
    // Values outside a byte wrap around: -1 becomes 255, while 256 and NaN become 0.
    expect(exportUtils.base64UrlEncodeBytes([-1, 256, Number.NaN])).toBe('_wAA');
    // Covers each remainder of a division by three, which decides how many characters the last
    // group has. The bytes wrap as well: index 2 gives 264, stored as 8.
    for (const length of [0, 1, 2, 3, 4, 5, 64]) {
      const bytes = Uint8Array.from({ length }, (_, index) => index * 37 + 190);
      const text = exportUtils.base64UrlEncodeBytes(bytes);
      expect(text).toBe(Buffer.from(bytes).toString('base64url'));
      expect(exportUtils.base64UrlDecodeToBytes(text)).toEqual(bytes);
    }
    // Decoding also takes the plain base64 alphabet, padding and stray white space.
    expect([...exportUtils.base64UrlDecodeToBytes(' +/8=\n')]).toEqual([251, 255]);
    // Five characters leave one over after a group of four, and its six bits can't make up a byte.
    expect(() => exportUtils.base64UrlDecodeToBytes('abcde')).toThrow('length');
    expect(() => exportUtils.base64UrlDecodeToBytes('ab!d')).toThrow('characters');
  });
});

describe('versions', () => {
  // The version is trimmed and encoded, so ' r 1 ' becomes r%201. An old v is replaced where it
  // stands instead of being added twice, empty parameters go, and the fragment stays at the end.
  test.each([
    ['app.js', 'app.js?v=r%201'],
    ['app.js?a=1', 'app.js?a=1&v=r%201'],
    ['app.js?', 'app.js?v=r%201'],
    ['app.js?v=old&a=1#top', 'app.js?v=r%201&a=1#top'],
    ['app.js?v=&', 'app.js?v=r%201'],
  ])('%s is asked for as %s', (path, address) => {
    expect(versionUtils.buildCacheBustedUrl(path, ' r 1 ')).toBe(address);
    // Without a version the address must come back unchanged, even one that carries an old v.
    expect(versionUtils.buildCacheBustedUrl(path, '')).toBe(path);
  });

  // The same function reads an address, a piece of source code with the constant, and a bare
  // version.
  test.each([
    ['https://x.test/app.js?a=1&v=r%201#top', 'r 1'],
    ["const APP_BUILD_VERSION = 'r 2';", 'r 2'],
    [' r 3 ', 'r 3'],
  ])('%s names its version', (text, version) => {
    expect(versionUtils.extractBuildVersion(text)).toBe(version);
  });

  test('only the same text is the same version', () => {
    // Blanks around the versions are ignored, but upper and lower case are not.
    expect(versionUtils.assertBuildVersion(' r1', 'r1 ')).toBe(true);
    expect(() => versionUtils.assertBuildVersion('R1', 'r1')).toThrow(
      'VeskVersionUtils: build version mismatch: expected r1, got R1',
    );
  });
});

// Schema and version are required unless the options name other fields. Values are compared with
// their type, so the number 1 is not the text '1'. Arrays and null are refused even when no field
// is required.
describe('schemas', () => {
  test.each([
    [{ schema: 's', version: 1 }, {}, true],
    [{ schema: 's', version: 1 }, { version: '1' }, false],
    [{ schema: 's', version: 1 }, { schema: 't' }, false],
    [{ schema: 's' }, {}, false],
    [{ status: 'done' }, { required: [], status: 'done' }, true],
    [[], { required: [] }, false],
    [null, { required: [] }, false],
  ])('%j with %j is accepted: %s', (value, options, ok) => {
    expect(schemaHelpers.validateSchemaEnvelope(value, options).ok).toBe(ok);
  });

  test('copies share nothing and leave functions out', () => {
    const life = { days: [{ events: ['生'] }], live() {} };
    const copy = schemaHelpers.pickKnownKeys(life, ['days', 'live', 'absent']);
    // Changes the original after copying. A copy of the outer level alone would share the events
    // list and show 死 too.
    life.days[0]?.events.push('死');
    expect(copy.days).toEqual([{ events: ['生'] }]);
    // An unknown key is left out altogether instead of being present with the value undefined.
    expect('absent' in copy).toBe(false);
    expect(schemaHelpers.clonePlain(life)).not.toHaveProperty('live');
  });
});

describe('inspection hooks', () => {
  afterEach(() => inspectionHooks.clearHooks().setEnabled(false));

  test('nothing runs until it is switched on or forced', async () => {
    // The blanks around the name are trimmed, since it is later run as 'count'. The text 'true'
    // doesn't switch the hooks on.
    inspectionHooks.registerHook(' count ', (context: unknown) => context).setEnabled('true');
    expect(await inspectionHooks.runHook('absent')).toMatchObject({ ok: false, reason: 'missing-hook' });
    // A hook held back by the switch still counts as ok, so a caller must read reason to learn
    // that it did not run. An unknown hook is not ok.
    expect(await inspectionHooks.runHook('count', 5)).toMatchObject({ ok: true, reason: 'hooks-disabled' });
    expect(await inspectionHooks.runHook('count', 5, { force: true })).toMatchObject({ ok: true, result: 5 });
  });

  test('hooks run one after another, and a failing one does not stop the rest', async () => {
    const seen: string[] = [];
    inspectionHooks.setEnabled(true);
    // Waits before it reports, so 'quick' would come first in seen if the hooks ran side by side.
    inspectionHooks.registerHook('slow', async () => {
      await new Promise((resolve) => setTimeout(resolve, 5));
      seen.push('slow');
    });
    inspectionHooks.registerHook('broken', () => Promise.reject(new Error('断了')));
    inspectionHooks.registerHook('quick', () => seen.push('quick'));

    const { ok, results } = await inspectionHooks.runHooks();

    expect(ok).toBe(false);
    expect(seen).toEqual(['slow', 'quick']);
    // Results keep the order of registration, and a rejection becomes an entry with its message.
    expect(results[1]).toEqual({ name: 'broken', ok: false, skipped: false, error: '断了' });
  });

  test('a hook needs a name and a function', async () => {
    expect(() => inspectionHooks.registerHook('x', 1)).toThrow('VeskTestHooks: hook must be a function');
    // registerHook throws at once, while runHook returns a promise that rejects, so this check has
    // to be awaited.
    await expect(inspectionHooks.runHook(' ')).rejects.toThrow('VeskTestHooks: hook name is required');
  });
});

// @vitest-environment happy-dom
import { describe, expect, test } from 'vitest';
import { components } from '../../../client/registries/ui/components.ts';
import { mobile } from '../../../client/registries/ui/mobile.ts';
import { panels } from '../../../client/registries/ui/panels.ts';
import { renderHelpers as helpers } from '../../../client/registries/ui/render-helpers.ts';
import { uiRegistry } from '../../../client/registries/ui.ts';

describe('texts for markup', () => {
  // The helpers run while the table is being built, so the body only compares, and a helper that
  // throws breaks the collection of this file instead of one case. Near opposites stand together:
  // htmlAttribute drops false but keeps 0 and the empty string, and escapeHtml leaves the backtick
  // that escapeAttribute turns into an entity. normalizeToken makes one hyphen of each blank
  // without merging them. clamp accepts its bounds in either order, so 5 between 10 and 0 stays 5,
  // and text that is no number lands on the lower bound.
  test.each([
    [helpers.escapeHtml(`<a href="x">&amp;'\``), '&lt;a href=&quot;x&quot;&gt;&amp;amp;&#039;`'],
    [helpers.escapeHtml(null), ''],
    [helpers.escapeAttribute('`0`'), '&#096;0&#096;'],
    [
      helpers.formatRichText('【红字：】<【红字：死<亡】'),
      '【红字：】&lt;<span class="result-red-alert">【死&lt;亡】</span>',
    ],
    [helpers.normalizeText('\u3000a\n\u00a0b '), 'a b'],
    [helpers.htmlAttribute('on click', 1), ''],
    [helpers.htmlAttribute('disabled', true), ' disabled'],
    [helpers.htmlAttribute('aria-busy', true, { boolean: false }), ' aria-busy="true"'],
    [helpers.htmlAttribute('value', 0), ' value="0"'],
    [helpers.htmlAttribute('title', ''), ' title=""'],
    [helpers.htmlAttribute('title', false), ''],
    [helpers.dataAttribute('咒力', 1), ''],
    [helpers.dataAttribute('Option Index', 1), ' data-option-index="1"'],
    [helpers.normalizeToken('a - b'), 'a---b'],
    [helpers.classNames('a', ['b', 'a'], { c: true, d: false }, null, '  e '), 'a b c e'],
    [helpers.clamp(5, 10, 0), 5],
    [helpers.clamp('x', 3, 9), 3],
  ])('gives %j', (text, expected) => {
    expect(text).toBe(expected);
  });

  // Ratios are held between 0 and 1 before they become percent, so 1.7 reads 100% and -3 reads 0%.
  // Rounding comes with the digits asked for: 0.123456 is 12.3456, which at three digits gives
  // 12.346. Zeros at the end are dropped, which is why 99.9999 reads 100% without a decimal point.
  test.each([
    [0.125, {}, '12.5%'],
    [1.7, {}, '100%'],
    [-3, {}, '0%'],
    [0.999999, {}, '100%'],
    [42, { alreadyPercent: true }, '42%'],
    [0.123456, { digits: 3 }, '12.346%'],
    [0.5, { digits: 0 }, '50%'],
    ['x', {}, '0%'],
  ])('%s with %j reads %s', (ratio, options, text) => {
    expect(helpers.formatPercent(ratio, options)).toBe(text);
  });
});

describe('components', () => {
  test('badges show their label in a known tone, or nothing', () => {
    // The tone ends up in a class name, so one that is not on the list falls back to neutral
    // instead of being written out.
    expect(components.renderBadge({ label: '<特级>', tone: 'loud' })).toBe(
      '<span class="ui-badge ui-badge--neutral" title="">&lt;特级&gt;</span>',
    );
    expect(components.renderBadge('')).toBe('');
  });

  // A range of 5 to 5 has no width to divide by and must come out as 0, not as NaN. The second row
  // is (30 - 10) / (50 - 10) = 0.5, with the bounds taken from the input itself.
  test.each([
    [5, { min: 5, max: 5 }, 0, '0%'],
    [{ value: 30, min: 10, max: 50 }, {}, 0.5, '50%'],
    ['x', { max: 4 }, 0, '0%'],
    [9, { max: 4 }, 1, '100%'],
  ])('the progress of %j with %j is %s', (input, options, ratio, percentText) => {
    expect(components.createProgressModel(input, options)).toMatchObject({ ratio, percentText });
  });

  test('a busy button is disabled', () => {
    const button = document.createElement('button');
    components.applyButtonState(button, { busy: true, selected: true, label: '抽取' });
    // No disabled flag was passed: busy alone has to lock the button.
    expect([button.disabled, button.className, button.textContent]).toEqual([
      true,
      'is-busy selected',
      '抽取',
    ]);
    // The same state as markup text. Nothing is selected here, so aria-pressed is written as false
    // rather than left out.
    expect(components.renderButtonAttributes({ busy: true })).toBe(
      ' type="button" class="is-busy" title="" disabled aria-disabled="true" aria-pressed="false"',
    );
  });
});

// A move of 7 pixels, from 193 to 200, changes nothing: the bar stays as previousHidden says. From
// 8 on it counts, hiding on the way down and showing on the way up. At 72 the bar stays although
// the page moved by 72, so the position matters as well as the step.
test.each([
  [{ currentY: 72, lastY: 0 }, false],
  [{ currentY: 200, lastY: 193, previousHidden: true }, true],
  [{ currentY: 200, lastY: 193 }, false],
  [{ currentY: 200, lastY: 192 }, true],
  [{ currentY: 200, lastY: 208, previousHidden: true }, false],
  [{ currentY: 200, lastY: 0, isMobile: false }, false],
])('the top bar with %j is hidden: %s', (input, hidden) => {
  // The row is spread last, so that its own isMobile can replace the true given here.
  expect(mobile.shouldHideTopbar({ isMobile: true, ...input })).toBe(hidden);
});

test('one panel of a group is shown, and its tab says so', () => {
  // The two panels are named in different ways: the first by an id made of the prefix and the
  // tab's key, the second by data-panel-id without a prefix. Both must be matched to their tab.
  document.body.innerHTML = `
    <button data-tab="run"></button><button data-tab="duel"></button>
    <div id="tab-run"></div><div data-panel-id="duel"></div>`;
  const triggers = [...document.querySelectorAll('button')];
  const shown = [...document.querySelectorAll('div')];
  panels.syncPanelGroup({ triggers, panels: shown, activeId: 'run', panelPrefix: 'tab-' });
  expect(triggers.map((trigger) => trigger.getAttribute('aria-selected'))).toEqual(['true', 'false']);
  expect(triggers[0]?.getAttribute('aria-controls')).toBe('tab-run');
  expect(shown.map((panel) => panel.hidden)).toEqual([false, true]);
});

describe('the UI registry', () => {
  test('counts its starts and reports itself with the four modules', () => {
    // The registry is one object for the whole file, so the count of 2 below holds only as long as
    // no earlier test starts it.
    uiRegistry.initialize();
    const report = uiRegistry.initialize({ modules: { guest: { metadata: { layer: 'guest-room' } } } });
    expect(report.initializeCount).toBe(2);
    expect(Object.keys(report.registry)).toEqual([
      'renderHelpers',
      'components',
      'mobile',
      'panels',
      'VESKUI',
      'guest',
    ]);
    expect(report.registry.guest).toMatchObject({
      layer: 'guest-room',
      status: 'registered',
      available: true,
    });
    expect(report.registry.VESKUI).toMatchObject({ initialized: true, layer: 'ui-index' });
  });

  test('an absent module is no error, for all four are optional', () => {
    // The child modules are looked up on globalThis, so deleting the slot is enough to make one
    // absent.
    const shelf = globalThis as unknown as Record<string, unknown>;
    const kept = shelf.VESKUIMobile;
    Reflect.deleteProperty(shelf, 'VESKUIMobile');
    // Without options the optional modules are not counted as missing; the next call has to ask
    // for them by includeOptional.
    expect(uiRegistry.getMissingExpectedChildModules()).toEqual([]);
    expect(uiRegistry.assertExpectedChildModules({ includeOptional: true, warnOnMissing: false })).toEqual({
      ok: false,
      missing: ['VESKUIMobile'],
      optionalOnly: false,
    });
    // Even with registerMissing, a module whose global is gone must not count as present
    // afterwards.
    uiRegistry.refreshChildModules({ registerMissing: true });
    expect(uiRegistry.hasModule('mobile')).toBe(false);
    // Put back because later tests in this file share the same global object.
    shelf.VESKUIMobile = kept;
  });

  test('a module needs a name from somewhere', () => {
    // The blank id is as good as none, and the empty module offers no name to use in its place.
    expect(() => uiRegistry.registerModule(' ', {})).toThrow('VESKUI: registry id is required');
  });
});

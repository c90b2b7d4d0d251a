// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { showWholePage } from './whole-page.ts';

/**
 * Throws instead of returning null, so a missing element is reported by its selector and callers
 * can go on without a check.
 */
const find = (selector: string): HTMLElement => {
  const element = document.querySelector<HTMLElement>(selector);
  if (!element) throw new Error(`The page has no ${selector}.`);
  return element;
};
/**
 * Returns a list, not the first match, so that two panels open at once make a test fail.
 */
const openPanels = (): string[] => [...document.querySelectorAll('.tab-panel.active')].map(({ id }) => id);

/** The page with its events bound, as after the start-up. */
async function openPage() {
  // Clears the module cache, so state and the table of elements start anew. The three modules must
  // be imported after it: only then do the tests hold the same state and els that bindEvents works
  // with.
  vi.resetModules();
  const [{ bindEvents }, { state }, { els }] = await Promise.all([
    import('../../../client/start-up/runtime/bind-events.ts'),
    import('../../../game/state/state.ts'),
    import('../../../client/page/elements.ts'),
  ]);
  return { bindEvents, state, els };
}

// The document outlives a test, so each one starts from a new page. A test that needs an element
// gone removes it before the modules are loaded.
beforeEach(showWholePage);

test('every id stands once, every tab has its panel, every button says what it is', () => {
  const ids = [...document.querySelectorAll('[id]')].map(({ id }) => id);
  // indexOf gives the first place of an id, so only repetitions pass the filter: a, b, a would
  // leave the second a.
  expect(ids.filter((id, index) => ids.indexOf(id) !== index)).toEqual([]);

  const tabs = [...document.querySelectorAll<HTMLElement>('.tab')].map((tab) => tab.dataset.tab);
  const panels = [...document.querySelectorAll('.tab-panel')].map(({ id }) => id);
  // Sorted because tabs and panels may stand in a different order. A panel without a tab fails as
  // well as a tab without a panel.
  expect(panels.toSorted()).toEqual(tabs.toSorted());

  // Without a type a button submits by accident; only in a form may it do so on purpose.
  const submitting = [...document.querySelectorAll('button')].filter(
    (button) => button.type !== 'button' && !button.matches('form [type="submit"]'),
  );
  expect(submitting).toEqual([]);
});

test('the table of elements names the kinds that the page really has', async () => {
  const { els } = await openPage();
  // An entry may be undefined when the page has no such id. It is wrong only when the element is
  // there and the table still does not give it.
  const misread = Object.entries(els)
    .filter(([id, element]) => element === undefined && document.getElementById(id))
    .map(([id]) => id);
  expect(misread).toEqual([]);
});

test('an element is looked up once', async () => {
  // The button is missing while the table is loaded and is back before it is first read. Finding
  // it at the end shows that the lookup happens on access; restartBtn, read before the page was
  // replaced, stays the old element.
  find('#drawBtn').remove();
  const { els } = await openPage();
  const { restartBtn } = els;
  showWholePage();
  expect(els.restartBtn).toBe(restartBtn);
  expect(els.drawBtn).toBe(document.getElementById('drawBtn'));
});

test('without an element that the game needs, nothing is bound', async () => {
  find('#resultLog').remove();
  const { bindEvents } = await openPage();
  expect(bindEvents).toThrow('resultLog');
  // The tab does not react, so the check for needed elements has to come before the first listener
  // is added.
  find('[data-tab="results"]').click();
  expect(openPanels()).toEqual(['run']);
});

test('a tab shows its panel alone and takes away what lay over it', async () => {
  const { bindEvents } = await openPage();
  bindEvents();
  find('[data-opens-sheet="settings"]').click();
  expect(find('.app').dataset.sheet).toBe('settings');

  find('[data-tab="changelog"]').click();
  expect(openPanels()).toEqual(['changelog']);
  expect(find('.app').dataset.sheet).toBeUndefined();
  expect(find('[aria-current="page"]').dataset.tab).toBe('changelog');
});

test.each(['restartBtn', 'competitionAutoGradeBtn'])(
  '%s lets the player see the wheel that it changes',
  async (button) => {
    const { bindEvents } = await openPage();
    bindEvents();
    find('[data-opens-sheet="settings"]').click();
    vi.stubGlobal('alert', () => {}); // there is no life here to be drawn
    find(`#${button}`).click();
    expect(find('.app').dataset.sheet).toBeUndefined();
  },
);

test('one step back closes one layer, and only the last step is left to others', async () => {
  const { bindEvents } = await openPage();
  bindEvents();
  // dispatchEvent returns false once a listener has called preventDefault, so goBack is true when
  // the page has used the step itself.
  const goBack = (): boolean =>
    !document.dispatchEvent(new CustomEvent('vesk-mobile-back-request', { cancelable: true, detail: {} }));

  find('#moreBtn').click();
  expect(find('#moreBtn').textContent).toBe('关闭');
  find('#globalSettingsBtn').click();
  // Opening the settings has closed the menu, which leaves one layer. The first step closes it,
  // and the second finds nothing and is not taken.
  expect(find('.topbar').classList.contains('open')).toBe(false);
  expect(find('#globalSettingsPanel').hidden).toBe(false);
  expect([goBack(), goBack()]).toEqual([true, false]);
  expect(find('#globalSettingsPanel').hidden).toBe(true);
});

test('a mode changes between draws only', async () => {
  const { bindEvents, state } = await openPage();
  bindEvents();
  const semi = find('[name="playMode"][value="semi"]') as HTMLInputElement;

  state.isSpinning = true;
  // The browser checks a radio button on a click, so a refused change has to undo that too, or the
  // control would disagree with the state.
  semi.click();
  expect([state.playMode, semi.checked]).toEqual(['random', false]);

  state.isSpinning = false;
  // A disabled control ignores clicks, so it has to be enabled before the second attempt.
  semi.disabled = false;
  semi.click();
  expect([state.playMode, semi.checked]).toEqual(['semi', true]);
});

test('a click in the log goes back to the record of its button; beside a button it does nothing', async () => {
  const { bindEvents, state } = await openPage();
  bindEvents();
  Object.assign(state, {
    debugMode: true,
    mainIndex: 5,
    backtrackSnapshots: [{ recordId: 3, snapshot: { mainIndex: 2, flags: {} } }],
  });
  // The entry is inserted after bindEvents has run, so the click must be caught by a listener on
  // the log or above it, not on the button.
  find('#resultLog').innerHTML =
    '<li><p>第一次放帐</p><button type="button" data-backtrack-id="3">回溯到此步</button></li>';
  find('#resultLog p').click();
  expect(state.mainIndex).toBe(5);
  // Record 3 holds the snapshot with mainIndex 2, so the index goes from 5 back to 2.
  find('#resultLog button').click();
  expect(state.mainIndex).toBe(2);
});

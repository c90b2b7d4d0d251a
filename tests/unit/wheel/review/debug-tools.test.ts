// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { showWholePage } from '../../page/whole-page.ts';

/**
 * Throws with the id when an element is missing, so a renamed control is easy to find.
 */
const field = (id: string): HTMLInputElement => {
  const found = document.getElementById(id);
  if (!found) throw new Error(`The page has no ${id}.`);
  return found as HTMLInputElement; // selects and text areas have the value, too
};
/**
 * Lists the options of a select as a tester reads them, with a cross behind those that cannot be
 * chosen.
 */
const choices = (id: string): string[] =>
  [...field(id).querySelectorAll('option')].map((option) =>
    option.disabled ? `${option.textContent} ✕` : String(option.textContent),
  );

/** A tester stands before the task; the page shows the tools again whenever it is drawn. */
async function openTools(title = '早餐', texts = ['豆浆', '油条', '粥']) {
  // The modules are dropped first and imported afterwards, so the tools, the draw and this test
  // work on the same new state. A static import at the top would hold on to an older one.
  vi.resetModules();
  showWholePage();
  document.querySelector('.app')?.removeAttribute('inert'); // the tester has passed the gate
  const [{ state }, { connectLifeWheel }, { renderDebugForceControl }, tools, small, { drawOne }] =
    await Promise.all([
      import('../../../../game/state/state.ts'),
      import('../../../../game/life-wheel/ports.ts'),
      import('../../../../client/wheel/review/forced-option.ts'),
      import('../../../../client/wheel/review/views.ts'),
      import('../../life-wheel/small-world.ts'),
      import('../../../../game/life-wheel/odds/draw.ts'),
    ]);
  const { readForcedOption, clearForcedOption } = await import(
    '../../../../client/wheel/review/debug-views.ts'
  );
  // The world has a single wheel with the id 7, which `currentTask` points to and the tools edit.
  small.openWorld({ wheels: [small.wheel(7, title, ...texts)] });
  const render = (): void => renderDebugForceControl(state.currentTask);
  // A random number of 0 makes the weights pick the first option, so a draw that brings another
  // one was forced. `renderAll` is reduced to the debug controls, as nothing else of the page is
  // looked at.
  connectLifeWheel({ random: () => 0, page: { renderAll: render, readForcedOption, clearForcedOption } });
  state.debugMode = true;
  const task = { type: 'wheel', nodeId: 'meal', wheelId: 7, title } as const;
  state.currentTask = task;
  tools.bindDebugTools();
  render();
  // Looks into the loaded wheel at each call, so it shows an edit at once and also holds if the
  // list is replaced. The map has text keys, hence '7' for the wheel 7.
  const entries = (): unknown => state.wheelMap.get('7')?.items;
  const press = (id: string): void => field(id).click();
  const select = (value: string): void => {
    // Setting a select from code fires no event, so the change is announced by hand.
    field('debugEntrySelect').value = value;
    field('debugEntrySelect').dispatchEvent(new Event('change'));
  };
  return { state, render, draw: () => drawOne(task)?.text, entries, press, select };
}

test('the next draw brings the option that was named, the one after it what the weights say', async () => {
  const { draw } = await openTools();
  expect(choices('debugForcedOptionSelect')).toEqual([
    '按权重随机',
    '豆浆（权重 1）',
    '油条（权重 1）',
    '粥（权重 1）',
  ]);
  // The value is the option's index from 0, so 2 names 粥. The first draw uses the choice up, and
  // the second falls back to the weights and gets the first option.
  field('debugForcedOptionSelect').value = '2';
  expect([draw(), draw()]).toEqual(['粥', '豆浆']);
});

test('without a task to draw, or without the debug mode, there are no tools', async () => {
  const { state, render } = await openTools();
  // The comparison with true keeps a missing panel from passing as hidden.
  const areHidden = (): boolean[] =>
    ['debugForcePanel', 'debugEntryPanel'].map((id) => document.getElementById(id)?.hidden === true);
  expect(areHidden()).toEqual([false, false]);
  const task = state.currentTask;
  // An end has nothing to draw. The list shrinks to its first entry, so no option of the former
  // task can still be forced.
  state.currentTask = { type: 'end', title: '完', stage: '', why: '' };
  render();
  expect(areHidden()).toEqual([true, true]);
  expect(choices('debugForcedOptionSelect')).toEqual(['按权重随机']);
  // The task is put back first, so that what hides the panels now is the debug mode alone.
  state.currentTask = task;
  state.debugMode = false;
  render();
  expect(areHidden()).toEqual([true, true]);
});

test('an entry is added, changed and deleted in the loaded wheel', async () => {
  const { entries, press, select } = await openTools('早餐', ['豆浆']);
  // The text loses its outer spaces, and the line break inside becomes one space. The weight is
  // stored with three decimals, 2.346, while the list of forced options shows two, 2.35. The old
  // entry gets no weight written into it.
  field('debugEntryText').value = '  昨天的 \n 面包 ';
  field('debugEntryWeight').value = '2.34567';
  press('debugEntryAddBtn');
  expect(entries()).toEqual([{ text: '豆浆' }, { text: '昨天的 面包', weight: 2.346 }]);
  // The new entry is selected at once, so the save further down changes this one and not the
  // first.
  expect(field('debugEntrySelect').value).toBe('1');
  expect(field('debugEntryStatus').textContent).toBe('已新增调试词条。');
  expect(choices('debugForcedOptionSelect')).toContain('昨天的 面包（权重 2.35）');

  // Text is cut to 220 characters, and a weight below zero becomes 1.
  field('debugEntryText').value = '面'.repeat(300);
  field('debugEntryWeight').value = '-1';
  press('debugEntrySaveBtn');
  expect(entries()).toEqual([{ text: '豆浆' }, { text: '面'.repeat(220), weight: 1 }]);

  // The last of two entries goes, so the selection moves from 1 to 0. Deleting once more leaves an
  // empty list and an empty selection, which the tools have to bear without an error.
  press('debugEntryDeleteBtn');
  expect(field('debugEntryText').value).toBe('豆浆'); // the entry before the last one takes its place
  press('debugEntryDeleteBtn');
  expect(entries()).toEqual([]);
  expect(field('debugEntrySelect').value).toBe('');
  select('');
  expect((document.getElementById('debugEntrySaveBtn') as HTMLButtonElement).disabled).toBe(true);
});

test('an entry needs a text, and a turning wheel keeps its entries', async () => {
  const { state, entries, press } = await openTools('早餐', ['豆浆']);
  // Nothing has been typed yet, so the entry is refused and the focus goes to the field that needs
  // filling.
  press('debugEntryAddBtn');
  expect(field('debugEntryStatus').textContent).toBe('词条文本不能为空。');
  expect(field('debugEntryStatus').className).toContain('error-text');
  expect(document.activeElement?.id).toBe('debugEntryText');

  field('debugEntryText').value = '油条';
  // The text is valid now, so the turning wheel is the sole reason for the refusal.
  state.isSpinning = true;
  press('debugEntryAddBtn');
  expect(entries()).toEqual([{ text: '豆浆' }]);
});

test('an edit while a result waits takes the result back', async () => {
  const { state, press } = await openTools();
  // Kept as a plain number before the edit, as the state's own token is about to move.
  const { spinToken } = state;
  state.pendingResult = { text: '豆浆' };
  field('debugEntryText').value = '油条';
  press('debugEntryAddBtn');
  // The waiting result was drawn from the old entries, so it is dropped, and the token goes up by
  // exactly one.
  expect([state.pendingResult, state.spinToken]).toEqual([null, spinToken + 1]);
});

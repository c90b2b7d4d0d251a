// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { installLegacyTabBridge } from '../../../client/page/tab-bridge.ts';

test('a click on a tab, also on its text, shows the panel; a tab without one changes nothing', () => {
  document.body.innerHTML = `
    <button class="tab active" data-tab="run">转盘</button>
    <button class="tab" data-tab="duel"><b>玄契对战</b></button>
    <button class="tab" data-tab="lost">?</button>
    <section class="tab-panel active" id="run"></section><section class="tab-panel" id="duel"></section>`;
  installLegacyTabBridge();
  // A second installation must not change what a click does.
  installLegacyTabBridge();
  // A tab is listed by its text and an empty panel by its id, so one list shows both halves of the
  // switch.
  const active = () =>
    [...document.querySelectorAll('.active')].map((element) => element.textContent || element.id);
  const click = (target: Node | null | undefined) =>
    target?.dispatchEvent(new Event('click', { bubbles: true }));

  // The target is a text node, which has no closest method, so the bridge must first go up to an
  // element.
  click(document.querySelector('b')?.firstChild);
  expect(active()).toEqual(['玄契对战', 'duel']);
  click(document.querySelector('[data-tab=lost]'));
  // A pointerdown alone, without a click, must not switch back to the run tab.
  document.querySelector('[data-tab=run]')?.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  expect(active()).toEqual(['玄契对战', 'duel']);
});

// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { els } from '../../../client/page/elements.ts';
import { bindCharacterForm } from '../../../client/workbench/character/controls.ts';
import { useCustomDuelCharacter } from '../../../client/workbench/character/own-characters.ts';
import { state } from '../../../game/state/state.ts';
import { build } from '../authoring/pool-card/workbench.ts';
import { showWholePage } from '../page/whole-page.ts';

it('says where a character stands, also once the set-up of the duel has moved him', () => {
  showWholePage();
  bindCharacterForm();
  state.customDuelCards = [build({ name: '岚' }, 'lan')];
  // The entries of `els` may be undefined. The filter drops those and keeps left before right, so
  // index 0 is the left seat.
  const selects = [els.duelLeftSelect, els.duelRightSelect].filter((select) => select !== undefined);
  // A select takes only a value that one of its options has, so the options must exist before a
  // seat is given.
  for (const select of selects)
    select.innerHTML = '<option value="guest"></option><option value="lan"></option>';
  const told = () => els.duelCustomAccessStatus?.textContent;
  const choose = (...ids: string[]) => {
    // Setting `value` from code fires no event. Both seats are therefore set first, and a single
    // `change` then reports the finished pair.
    for (const [place, select] of selects.entries()) select.value = ids[place] ?? '';
    selects[0]?.dispatchEvent(new Event('change'));
  };

  useCustomDuelCharacter('lan', 'right');
  expect(told()).toBe('岚 现在是单人对战的对方。');
  choose('lan', 'guest');
  expect(told()).toBe('岚 现在是单人对战的我方。');
  // With `guest` on both sides he holds neither seat, and the line must go empty.
  choose('guest', 'guest');
  expect(told()).toBe('');
});

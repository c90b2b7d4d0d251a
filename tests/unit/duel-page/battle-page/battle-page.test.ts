// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import type { LoginCard } from '../../../../client/login-card/port.ts';

const root = document.documentElement;
/**
 * One spy serves the whole file, bound to the document once; the setup before each test forgets
 * its calls.
 */
const heard = vi.fn();
document.addEventListener('vesk-battle-page-state', (event) => heard((event as CustomEvent).detail));

/** The page with its battle pages, as it stands after loading. */
async function openPage() {
  // A fresh module starts on the home page with no battle, whatever the test before did.
  vi.resetModules();
  const { BattlePageModule } = await import('../../../../client/duel/battle-page/battle-page.ts');
  return BattlePageModule;
}

beforeEach(() => {
  heard.mockClear();
  // The attributes are a live list, and removing from it while walking along it would skip some;
  // the spread walks over a copy.
  for (const { name } of [...root.attributes]) root.removeAttribute(name);
  document.body.className = '';
  document.body.innerHTML = `
    <button class="tab active" data-tab="run">转盘</button><button class="tab" data-tab="duel">玄契对战</button>
    <section id="run" class="tab-panel active"></section>
    <section id="duel" class="tab-panel" data-vesk-battle-root>
      <button data-vesk-battle-tab="home"></button><button data-vesk-battle-tab="karvelt"></button>
      <div data-vesk-battle-page-panel="home">
        <a href="#card" data-vesk-battle-open="custom" id="customCard"></a>
        <button data-vesk-battle-open="online" data-vesk-battle-mode="online" id="onlineCard"></button>
      </div>
      <div data-vesk-battle-page-panel="karvelt"></div>
      <select data-solo-disabled-when-online></select>
      <button id="duelStartBtn">开始单人对战</button>
    </section>`;
});

/**
 * Throws when nothing is found, so a wrong selector is reported as such and not as a property of
 * null.
 */
const find = <Found extends HTMLElement>(selector: string): Found => {
  const found = document.querySelector<Found>(selector);
  if (!found) throw new Error(`The page has no ${selector}`);
  return found;
};

// The fourth value is the mode before the opening. Solo primes its own mode from none, but not
// when primeMode is false and not over an online battle; the points centre primes one only when it
// is named.
test.each([
  ['an unknown page', 'attic', {}, 'none', { activePage: 'home', mode: 'none' }],
  ['the solo page', 'solo', {}, 'none', { activePage: 'solo', mode: 'solo' }],
  ['the solo page without a new mode', 'solo', { primeMode: false }, 'none', { mode: 'none' }],
  ['the solo page in an online battle', 'solo', {}, 'online', { mode: 'online' }],
  ['the points centre', 'points', {}, 'none', { mode: 'none' }],
  ['the points centre, online', 'points', { primeMode: 'online' }, 'none', { mode: 'online' }],
] as const)('opening %s', async (_name, page, options, before, expected) => {
  const battle = await openPage();
  battle.setBattleMode(before);
  // Setting the mode beforehand may have been told already, so the count starts again here.
  heard.mockClear();
  expect(battle.activateBattlePage(page, options)).toMatchObject(expected);
  // Also in the first row, where an unknown page ends at home with mode none, as before: opening a
  // page is told even when the state stays equal.
  expect(heard).toHaveBeenCalledTimes(1);
});

test('a battle is told once, and told again only when something has changed', async () => {
  const battle = await openPage();
  // The patch holds values that need cleaning: the null id becomes an empty string, the unknown
  // side becomes null, the 1 becomes true, and the mode loses its spaces.
  const patch = { activeBattleId: 'b1', activeRoomId: null, playerSide: 'above', localLocked: 1 };
  const state = battle.setBattleMode(' solo ', patch);
  expect(state).toEqual({
    activePage: 'home',
    mode: 'solo',
    activeBattleId: 'b1',
    activeRoomId: '',
    playerSide: null,
    localLocked: true,
  });
  battle.setBattleMode('solo', patch);
  // Without a patch the battle's id and lock stay as they were, so this call is as silent as the
  // one before it.
  battle.setBattleMode('solo');
  expect(heard.mock.calls).toEqual([[state]]);
  battle.clearBattleMode();
  battle.clearBattleMode();
  // One from the start of the battle and two more from the two clears.
  expect(heard).toHaveBeenCalledTimes(3);
  expect(battle.getBattlePageState()).toMatchObject({ mode: 'none', activeBattleId: '', localLocked: false });
});

test('the page shows the state, and an online battle locks what belongs to solo play', async () => {
  const battle = await openPage();
  battle.initialize();
  // A click on the tab also primes the mode: the page stood at none, and the expedition is played
  // solo.
  find('[data-vesk-battle-tab="karvelt"]').click();
  expect(find('#duel').dataset).toMatchObject({ activeBattlePage: 'karvelt', battleMode: 'solo' });
  expect(find('[data-vesk-battle-page-panel="home"]').hidden).toBe(true);
  expect(find('[data-vesk-battle-tab="karvelt"]').getAttribute('aria-selected')).toBe('true');
  expect(find('#duelStartBtn').textContent).toBe('开始挑战摩沃恩');
  // Stands for a label that other code has written meanwhile; a second initialize must not put the
  // first wording back.
  find('#duelStartBtn').textContent = '继续卡维特远征';
  battle.initialize();
  expect(find('#duelStartBtn').textContent).toBe('继续卡维特远征');

  // The patch may name the page as well, so the mode and the page change in one call.
  battle.setBattleMode('online', { activeRoomId: 'r1', playerSide: 'right', activePage: 'online' });
  expect(find('#duel').dataset.activeBattlePage).toBe('online');
  expect(find<HTMLSelectElement>('select').disabled).toBe(true);
  expect(find('#duel').dataset.playerSide).toBe('right');
  expect(battle.clearBattleMode()).toMatchObject({ activeRoomId: '', playerSide: null });
  // The lock goes with the battle: what setBattleMode switched off for online play must be usable
  // again after the clear.
  expect(find<HTMLSelectElement>('select').disabled).toBe(false);
});

test('a battle is in focus only on the duel tab and outside the expedition', async () => {
  const battle = await openPage();
  document.body.classList.add('battle-focus-mode');
  battle.activateBattlePage('solo');
  battle.setBattleMode('solo', { activeBattleId: 'b1' });
  // The class on the body and a running solo battle are not enough, since the page still stands on
  // the run tab.
  expect(battle.isBattleFocusActive()).toBe(false);
  expect(battle.ensureLegacyDuelTabActive()).toBe(true);
  const shown = [...document.querySelectorAll<HTMLElement>('.active')];
  // The button is named by its data-tab and the section by its id, so two times duel means that
  // both have moved and that neither part of the run tab has stayed active.
  expect(shown.map((element) => element.dataset.tab ?? element.id)).toEqual(['duel', 'duel']);
  expect(battle.isBattleFocusActive()).toBe(true);
  battle.activateBattlePage('velin');
  // The two kinds of focus exclude each other: the expedition page takes the focus although the
  // solo battle's id was not cleared.
  expect([battle.isBattleFocusActive(), battle.isVelinFocusActive()]).toEqual([false, true]);
  expect(root.getAttribute('data-vesk-velin-focus')).toBe('true');
});

test('on a phone the battle begins at the top of the page', async () => {
  const battle = await openPage();
  const scroll = vi.spyOn(window, 'scrollTo');
  battle.activateBattlePage('velin');
  // Without the phone attribute the page must not jump. The second call opens the same page again
  // and scrolls nonetheless, so it is the layout that decides and not a change of page.
  expect(scroll).not.toHaveBeenCalled();
  root.setAttribute('data-vesk-phone-layout', 'true');
  battle.activateBattlePage('velin');
  expect(scroll).toHaveBeenCalledWith({ left: 0, top: 0, behavior: 'instant' });
});

test('the home cards open their pages in their modes; starting twice listens once', async () => {
  const battle = await openPage();
  // Put in before the first start, so that the count covers both starts.
  const bind = vi.spyOn(document, 'addEventListener');
  battle.initialize();
  battle.initialize();
  expect(bind).toHaveBeenCalledTimes(1);
  find('#onlineCard').click();
  // The mode comes from the card's own data-vesk-battle-mode, which stands beside the page that it
  // opens.
  expect(battle.getBattlePageState()).toMatchObject({ activePage: 'online', mode: 'online' });
});

test.each([
  ['a points card', true, 'points'],
  ['a classic competition card', false, 'online'],
])('%s is never shown the design page', async (_name, isPoints, expected) => {
  const activateView = vi.fn();
  vi.stubGlobal('VeskCharacterArena', { activateView });
  const card: LoginCard = { isCompetitionCard: () => true, isPointsCompetitionCard: () => isPoints };
  const battle = await openPage();
  battle.initialize();
  battle.activateBattlePage('custom');
  // The battle page hands the design page on to the arena and says that the call comes from it.
  expect(activateView).toHaveBeenLastCalledWith('design', { fromBattleAlias: true });
  // The arena's own call bears the opposite mark and is not handed back; without it the two
  // modules would call each other without end. The count of one proves it.
  battle.activateBattlePage('custom', { fromCharacterArena: true });
  expect(activateView).toHaveBeenCalledTimes(1);

  // The competition card comes in only now, so the first half shows what happens without one.
  vi.stubGlobal('VeskLoginCard', card);
  // The click must bubble to reach a listener on the document, and must be cancelable, or
  // defaultPrevented would stay false whatever the listener did.
  const click = new MouseEvent('click', { bubbles: true, cancelable: true });
  find('#customCard').dispatchEvent(click);
  expect(click.defaultPrevented).toBe(true);
  expect(battle.getBattlePageState()).toMatchObject({ activePage: expected, mode: 'online' });
  // The redirect holds for a direct call too, not just for the click, and the arena is not asked
  // again.
  expect(battle.activateBattlePage('custom').activePage).toBe(expected);
  expect(activateView).toHaveBeenCalledTimes(1);
});

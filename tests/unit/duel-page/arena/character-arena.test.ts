// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest';
import type { LoginCard } from '../../../../client/login-card/port.ts';
import { showWholePage } from '../../page/whole-page.ts';

const heard: unknown[] = [];
// This listener is bound while the module loads, before openArena starts to note listeners, so the
// clean-up after a test leaves it in place.
document.addEventListener('vesk-character-arena-state', (event) => {
  if (event instanceof CustomEvent) heard.push(event.detail);
});

/**
 * A selector that finds nothing clicks nothing and throws nothing; the mistake then shows in the
 * expectation after it.
 */
const click = (selector: string): void => document.querySelector<HTMLElement>(selector)?.click();
const activePanels = (): string[] =>
  [...document.querySelectorAll('.tab-panel.active')].map((panel) => panel.id);
const shownViews = (): unknown[] =>
  [...document.querySelectorAll<HTMLElement>('[data-character-arena-view]')]
    .filter((view) => !view.hidden)
    .map((view) => view.dataset.characterArenaView);

/** The page with the duel's workbench on it, as the arena finds it. */
async function openArena(card: LoginCard = {}) {
  // The modules are dropped from the cache so that the imports below start with fresh state.
  vi.resetModules();
  heard.length = 0;
  for (const name of document.documentElement.getAttributeNames())
    document.documentElement.removeAttribute(name);
  showWholePage();
  vi.stubGlobal('VeskLoginCard', card);
  // The spy still binds the listeners, and its record lets stop take them off the document again.
  // It must stand before the import and initialize, or their listeners would go unnoted.
  const bind = vi.spyOn(document, 'addEventListener');
  listening.stop = () => {
    for (const [type, listener] of bind.mock.calls) document.removeEventListener(type, listener);
  };
  const { CharacterArenaModule } = await import('../../../../client/duel/arena/character-arena.ts');
  // Imported after the same reset as the arena, this is the very module that the arena works with,
  // so its state can be read here.
  const battlePage = await import('../../../../client/duel/battle-page/battle-page.ts');
  CharacterArenaModule.initialize();
  // initialize is named last so that an export of the same name from the battle page cannot take
  // the arena's place.
  return { ...CharacterArenaModule, ...battlePage, initialize: CharacterArenaModule.initialize };
}

/** An arena listens to its document for good; the next one must be alone there. */
const listening = { stop: (): void => {} };
// stop is looked up at the moment of the call, so it is the one that the latest openArena left.
afterEach(() => listening.stop());

test('the workbench moves in, and only then is anybody led to the arena', async () => {
  await openArena();
  const tab = document.querySelector<HTMLElement>('[data-tab="characterArena"]');
  expect(document.querySelector('[data-character-design-mount] > *')?.id).toBe('customCharacterInterface');
  expect(tab?.hidden).toBe(false);

  // The second half builds a page without the workbench and without a lobby. It cannot use
  // openArena, which would put the whole page back.
  showWholePage();
  document.getElementById('customCharacterInterface')?.remove();
  document.getElementById('arenaLobby')?.replaceChildren();
  vi.resetModules();
  const { CharacterArenaModule } = await import('../../../../client/duel/arena/character-arena.ts');
  expect(CharacterArenaModule.initialize().mounted).toBe(false);
  expect(document.querySelector<HTMLElement>('[data-tab="characterArena"]')?.hidden).toBe(true);
});

test('the workbench of the duel tab is the design view: one switch, told once', async () => {
  const { activateBattlePage, getBattlePageState } = await openArena();
  activateBattlePage('custom');
  expect(activePanels()).toEqual(['characterArena']);
  expect(shownViews()).toEqual(['design']);
  // Exactly one entry: if the arena and the battle page called each other in turn, more would
  // stand here.
  expect(heard).toEqual([{ activeView: 'design', mounted: true, redirected: false }]);
  expect(getBattlePageState().activePage).toBe('custom');
});

test('a click switches the view, also after a second start', async () => {
  const { initialize, activateView } = await openArena();
  // Listeners bound a second time would make the click below be told twice.
  initialize();
  click('[data-character-arena-tab="lobby"]');
  expect(heard).toHaveLength(1);
  expect(shownViews()).toEqual(['lobby']);
  expect(document.querySelector('#characterArena [aria-selected="true"]')?.textContent).toBe('OC 对战厅');

  // An unknown view falls back to the design view, which the lobby shown before makes visible.
  activateView('somewhere', { activateTopLevel: false });
  expect(shownViews()).toEqual(['design']);
});

test('without a wish for it the top-level tabs stay as they are', async () => {
  const { activateView } = await openArena();
  activateView('lobby', { activateTopLevel: false });
  expect(activePanels()).toEqual(['run']);
});

test.each([
  ['online', {}],
  ['points', { isPointsCompetitionCard: () => true }],
])('a competition card is led from the workbench to its competition: %s', async (target, card) => {
  const { getState, getBattlePageState, activateView } = await openArena({
    isCompetitionCard: () => true,
    ...card,
  });
  click('[data-tab="characterArena"]');
  expect(getState().activeView).toBe('lobby');
  // Emptied here so that the expectation below speaks of the redirect alone, not of the click that
  // opened the lobby.
  heard.length = 0;

  // The design view is refused: the arena tells nothing and stays on its lobby, while the battle
  // page goes to the competition and into online mode.
  expect(activateView('design')).toMatchObject({ redirected: true, redirectTarget: target });
  expect(heard).toEqual([]);
  expect(getState().activeView).toBe('lobby');
  expect(getBattlePageState()).toMatchObject({ activePage: target, mode: 'online' });
});

test('a competition card that is read at the workbench leaves no empty page there', async () => {
  const card: LoginCard = {};
  const { activateView, getBattlePageState } = await openArena(card);
  activateView('design');
  const read = () => document.dispatchEvent(new CustomEvent('vesk-login-card-auth-changed', { detail: {} }));
  read();
  expect(getBattlePageState().activePage).toBe('custom');
  // The page holds this same object as its login card, so the method added here is seen at the
  // next reading without another stub. The first reading, still without it, must leave the page
  // alone.
  card.isCompetitionCard = () => true;
  read();
  expect(getBattlePageState().activePage).toBe('online');
});

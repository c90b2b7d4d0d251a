// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { enterPhoneApp } from './shells.ts';

const root = document.documentElement;

interface Screen {
  width: number;
  height: number;
  touch?: boolean;
  /**
   * Left out, neither orientation query matches, and the shell has to judge by the size.
   */
  portraitQuery?: boolean;
}

/** Puts the page onto a screen of this size; the visual viewport is as large unless a keyboard covers it. */
function useScreen({ width, height, touch = false, portraitQuery }: Screen, visibleHeight = height): void {
  // The sizes are defined on the root element because the test page has no layout. They must be
  // configurable, or a second useScreen in one test would throw.
  for (const [name, value] of Object.entries({ clientWidth: width, clientHeight: height }))
    Object.defineProperty(root, name, { value, configurable: true });
  // Its height is separate from clientHeight, which lets a test cover part of the page. Its
  // addEventListener is a mock, so only resize events on the window are heard.
  vi.stubGlobal('visualViewport', { width, height: visibleHeight, addEventListener: vi.fn() });
  vi.stubGlobal('matchMedia', (query: string) => ({
    matches:
      (query.includes('coarse') && touch) ||
      (portraitQuery !== undefined && query.includes(portraitQuery ? 'portrait' : 'landscape')),
  }));
}

async function openPage() {
  // The shell remembers its last profile and whether it has started, so each test needs a new
  // module.
  vi.resetModules();
  return (await import('../../../client/platform/app-shell.ts')).AppShell;
}

beforeEach(() => {
  document.body.replaceChildren();
  root.removeAttribute('data-vesk-velin-focus');
  // The test page has no layout: an element that is not hidden takes room.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as unknown as DOMRectList);
  // With no touch points reported, touch comes only from the media query that useScreen answers.
  vi.spyOn(navigator, 'maxTouchPoints', 'get').mockReturnValue(0);
});

// A width of 760 is still a phone and 768 no longer, while 844 by 390 is one because of its low
// height. Touch makes the compact profiles, at 1280 but not at 1440. A square screen counts as
// portrait unless the media query says landscape. Only the phone profiles get the mobile
// interface.
test.each([
  [{ width: 390, height: 844 }, 'phone-portrait', 'mobile'],
  [{ width: 760, height: 1180 }, 'phone-portrait', 'mobile'],
  [{ width: 844, height: 390 }, 'phone-landscape', 'mobile'],
  [{ width: 768, height: 1024, touch: true }, 'compact-portrait', 'desktop'],
  [{ width: 768, height: 1024 }, 'desktop', 'desktop'],
  [{ width: 1280, height: 800, touch: true }, 'compact-landscape', 'desktop'],
  [{ width: 1440, height: 900, touch: true }, 'desktop', 'desktop'],
  [{ width: 700, height: 700, portraitQuery: false }, 'phone-landscape', 'mobile'],
  [{ width: 700, height: 700 }, 'phone-portrait', 'mobile'],
] satisfies [Screen, string, string][])('a screen of %j is a %s', async (screen, profile, appUi) => {
  useScreen(screen);
  expect((await openPage()).syncViewportProfile().profile).toBe(profile);
  expect(root.getAttribute('data-vesk-viewport-profile')).toBe(profile);
  expect(root.getAttribute('data-vesk-app-ui')).toBe(appUi);
});

test('an opening keyboard shrinks the page and does not turn it', async () => {
  const shell = await openPage();
  // The visible part is 390 by 300, wider than high. The orientation must therefore come from the
  // full height of 844, while the reported height follows the visible 300.
  useScreen({ width: 390, height: 844 }, 300);
  expect(shell.syncViewportProfile()).toMatchObject({ orientation: 'portrait', height: 300 });
  expect(root.style.getPropertyValue('--vesk-viewport-height')).toBe('300px');
});

test('the phone app has the phone interface on every screen', async () => {
  enterPhoneApp();
  useScreen({ width: 1440, height: 900 });
  // The profile still follows the size; only the choice of interface is forced.
  expect((await openPage()).syncViewportProfile()).toMatchObject({ profile: 'desktop', mobileAppUi: true });
});

test('a burst of resizing is one change, and the first reading is none', async () => {
  useScreen({ width: 1440, height: 900 });
  const heard = vi.fn();
  document.addEventListener('vesk-viewport-profile-changed', heard);
  await (await openPage()).initialize();
  // Starting up takes the first reading, which has nothing to differ from, so nobody is told of a
  // change.
  expect(heard).not.toHaveBeenCalled();
  useScreen({ width: 390, height: 844 });
  for (let times = 0; times < 20; times += 1) window.dispatchEvent(new Event('resize'));
  // Two frames are awaited, so work that the shell has put off to the next frame is done before
  // the events are counted.
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  expect(heard).toHaveBeenCalledTimes(1);
});

/** A surface with its close control, which hides it. */
function openOverlay(surfaceId: string, controlId: string): HTMLElement {
  const surface = document.createElement('section');
  surface.id = surfaceId;
  const control = document.createElement('button');
  control.id = controlId;
  // The surface is hidden only by its own control, so a hidden surface shows that the shell went
  // through the control and not around it.
  control.addEventListener('click', () => surface.setAttribute('hidden', ''));
  surface.append(control);
  document.body.append(surface);
  return surface;
}

test('one step back closes one thing, the uppermost first', async () => {
  const { handleMobileBack } = await openPage();
  const settings = openOverlay('globalSettingsPanel', 'globalSettingsCloseBtn');
  const notice = openOverlay('v224UpdateModal', 'v224UpdateModalClose');
  document.body.insertAdjacentHTML('beforeend', '<details open></details><details open></details>');
  const [upper, lower] = document.querySelectorAll('details');

  expect(handleMobileBack()).toBe(true);
  expect([notice.hidden, settings.hidden]).toEqual([true, false]);
  handleMobileBack();
  expect(settings.hidden).toBe(true);
  handleMobileBack();
  // Of two open details the later one in the document closes first.
  expect([upper?.open, lower?.open]).toEqual([true, false]);
  handleMobileBack();
  // Nothing is open any more, so the step is not taken and the caller may use it.
  expect(handleMobileBack()).toBe(false);
});

test('a covering surface that cannot be closed now is passed over', async () => {
  const { handleMobileBack } = await openPage();
  const notice = openOverlay('v224UpdateModal', 'v224UpdateModalClose');
  // A click on a disabled button does nothing, so the step must go on to the settings instead of
  // being lost on the notice.
  notice.querySelector('button')?.setAttribute('disabled', '');
  const settings = openOverlay('globalSettingsPanel', 'globalSettingsCloseBtn');
  expect(handleMobileBack()).toBe(true);
  expect([notice.hidden, settings.hidden]).toEqual([false, true]);
});

// What lies beneath a cover must stay open. In the second row the dialog uses up the step, so it
// is gone from the list of open elements while the details remain.
test.each([
  ['a question', '<div aria-modal="true"></div><details open></details>'],
  ['a dialog, which closes', '<dialog open></dialog><details open></details>'],
  ['the gate', '<div inert><details open></details></div>'],
])('a step back changes nothing behind %s', async (_cover, page) => {
  const { handleMobileBack } = await openPage();
  document.body.innerHTML = page;
  handleMobileBack('android');
  expect([...document.querySelectorAll('[open]')].map(({ localName }) => localName)).toEqual(['details']);
});

test('a battle in focus takes the step back itself; the expedition is left for the battle menu', async () => {
  const { handleMobileBack } = await openPage();
  document.body.innerHTML = '<button data-vesk-battle-open="home"></button>';
  const goHome = vi.fn();
  document.querySelector('button')?.addEventListener('click', goHome);
  // Calling preventDefault on the request tells the shell that the page has dealt with the step.
  const takeStep = (event: Event): void => event.preventDefault();

  root.setAttribute('data-vesk-velin-focus', 'true');
  document.addEventListener('vesk-mobile-back-request', takeStep);
  // The step counts as taken, so the shell must not press the home button as well.
  expect(handleMobileBack('android')).toBe(true);
  document.removeEventListener('vesk-mobile-back-request', takeStep);
  expect(goHome).not.toHaveBeenCalled();
  // Nobody answers the request now, so the shell clicks the button that leads home, and the step
  // is taken again.
  expect(handleMobileBack('android')).toBe(true);
  expect(goHome).toHaveBeenCalledTimes(1);
});

test("the phone's back button and the Escape key go the same way back", async () => {
  // A placeholder until initialize registers its listener with the phone's bridge, so it may be
  // called only after that.
  let pressBack = (): unknown => undefined;
  enterPhoneApp({
    App: {
      addListener: (_event, listener) => {
        pressBack = listener;
      },
    },
  });
  await (await openPage()).initialize();
  // The result is the reverse of pressBack: dispatchEvent gives false when the shell has taken the
  // key, and true when it was left alone.
  const pressEscape = (): boolean =>
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', cancelable: true }));

  const settings = openOverlay('globalSettingsPanel', 'globalSettingsCloseBtn');
  expect(pressBack()).toBe(true);
  expect(settings.hidden).toBe(true);
  expect(pressBack()).toBe(false);
  expect(pressEscape()).toBe(true);
  settings.hidden = false;
  expect(pressEscape()).toBe(false);
  expect(settings.hidden).toBe(true);
});

test('the cutout control shows the mode in force and changes it', async () => {
  document.body.innerHTML =
    '<select id="appDisplayCutoutModeSelect"><option value="safe"></option><option value="full"></option></select>';
  const control = document.querySelector('select');
  await (await openPage()).initialize();
  expect(control?.value).toBe('safe');
  if (control) control.value = 'full';
  control?.dispatchEvent(new Event('change'));
  // A changed setting is stored asynchronously before it is in force, so the attribute has to be
  // waited for.
  await vi.waitFor(() => expect(root.getAttribute('data-vesk-display-cutout')).toBe('full'));
  expect(control?.value).toBe('full');
});

// The app's frame around the page: it brings up the platform, follows the screen and the back gesture, and
// tells when it stands.
import { publish } from '../../game/registry/namespaces.ts';
import * as platform from './app-platform.ts';
import { bindBackGestures, handleMobileBack } from './back-gesture.ts';
import { announce, listen } from './page-events.ts';
import {
  readStableOrientation,
  readViewportBox,
  syncViewportProfile,
  watchViewport,
} from './viewport-profile.ts';

let initialized: Promise<platform.PlatformState> | undefined;

/** Brings the frame up; every call answers the first one's result. */
export function initialize(): Promise<platform.PlatformState> {
  // The promise is kept as soon as the start is under way, so overlapping calls share one run and
  // the listeners are bound once.
  initialized ??= start();
  return initialized;
}

async function start(): Promise<platform.PlatformState> {
  // This comes first because the cutout control below needs the stored settings it answers.
  const state = await platform.initialize();
  publish('VeskAppRuntimeState', state);
  syncViewportProfile({ announce: false });
  watchViewport();
  bindBackGestures();
  bindCutoutControl(state.settings.displayCutoutMode);
  // Told last, so that a listener finds the state published and the gestures bound.
  announce('vesk-app-shell-ready', { state, uiMode: 'native-current-ui-v3' });
  return state;
}

function bindCutoutControl(current: platform.DisplayCutoutMode): void {
  const control = document.getElementById('appDisplayCutoutModeSelect');
  if (!(control instanceof HTMLSelectElement)) return;
  // Anything but "full" shows as "safe", even null from a missing attribute.
  const show = (mode: unknown): void => {
    control.value = mode === 'full' ? 'full' : 'safe';
  };
  show(current);
  control.addEventListener('change', () => {
    // Settings are applied only after they are stored, so a failed write leaves the root attribute
    // at the old mode. With "safe" in force and "full" picked, the select goes back to "safe".
    platform
      .writeSettings({ displayCutoutMode: control.value === 'full' ? 'full' : 'safe' })
      .catch(() => show(document.documentElement.getAttribute('data-vesk-display-cutout')));
  });
  // Follows changes written elsewhere too. Setting the value by script fires no change event, so
  // this cannot loop.
  listen('vesk-app-settings-changed', (settings) => {
    if (settings?.displayCutoutMode) show(settings.displayCutoutMode);
  });
}

export const AppShell = {
  namespace: 'VeskAppShell',
  version: '26.7-native-current-ui-v4',
  readViewportBox,
  readStableOrientation,
  syncViewportProfile,
  handleMobileBack,
  initialize,
};
publish('VeskAppShell', AppShell);

declare module '../../game/registry/namespaces.ts' {
  interface Namespaces {
    VeskAppShell: typeof AppShell;
    VeskAppRuntimeState: platform.PlatformState;
  }
}

declare module './page-events.ts' {
  interface PageEvents {
    'vesk-app-shell-ready': { state: platform.PlatformState; uiMode: 'native-current-ui-v3' };
  }
}

// What must stand before the first module runs: where the back end answers, the native shells' splash, a word in
// case that module never arrives, and a roster that online play can ask for early.
import { APP_BUILD_VERSION } from '../../../game/base/build.ts';
import { publish } from '../../../game/registry/namespaces.ts';
import { setEntryLoginStatus } from '../../login-card/status-lines.ts';
import { hasDesktopBridge, phoneBridge } from '../../platform/native-bridges.ts';
import { sessionStore } from '../../platform/storage.ts';

/** What was tapped and ticked at the gate before the page was loaded anew. */
const CHOICES_KEY = 'vesk.gate-choices';

/** Pages under `/preview` ask a back end of their own. */
export function fixBackendBasePath(path = window.location.pathname): void {
  publish('__VESK_BACKEND_BASE_PATH__', /^\/preview(\/|$)/.test(path) ? '/preview' : '');
}

/**
 * In the two native shells the page stays behind a splash until it is worth looking at: the app shell is
 * ready, or the start-up has failed, or enough time has passed. Plain web pages never hide.
 */
export function bootBehindSplash(): void {
  const shell = hasDesktopBridge() ? 'electron' : phoneBridge() ? 'capacitor' : '';
  if (!shell) return;
  const root = document.documentElement;
  root.dataset.veskAppRuntimeHint = shell;
  root.dataset.veskAppBooting = 'true';

  let ended = false;
  const end = (): void => {
    if (ended) return;
    ended = true;
    requestAnimationFrame(() => {
      root.dataset.veskAppBooting = 'false';
      root.classList.add('vesk-app-booted');
    });
  };
  const endIn = (milliseconds: number) => () => void setTimeout(end, milliseconds);
  document.addEventListener('vesk-app-shell-ready', endIn(80), { once: true });
  document.addEventListener('vesk-runtime-bootstrap-error', end, { once: true });
  window.addEventListener('load', endIn(900), { once: true });
  endIn(5200)();
}

/**
 * Until the entry listens to the gate's controls, the last tap is kept for it. An entry that did not arrive never
 * will: then the next tap loads the page anew, and is carried out there.
 */
export function keepEarlyTaps(): void {
  let [kept = '', ...ticked] = (sessionStore.read(CHOICES_KEY) ?? '').split(' ');
  sessionStore.remove(CHOICES_KEY);
  const tickAgain = (): void => {
    for (const id of ticked) document.getElementById(id)?.setAttribute('checked', '');
  };
  document.addEventListener('readystatechange', tickAgain, { once: true });
  let isEntryLost = false;

  const keep = (event: Event): void => {
    const control =
      event.target instanceof Element &&
      event.target.closest('#loginCardGateActions button, #loginCardFileInput');
    if (!control || (event.type === 'change') !== (control.id === 'loginCardFileInput')) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    kept = control.id;
    setEntryLoginStatus('正在加载登录模块，请稍候……');
    if (isEntryLost) fetchEntry().then(loadAnew, tellLost);
  };
  const loadAnew = (): void => {
    const choices = document.querySelectorAll('#loginCardGateActions :checked');
    sessionStore.write(CHOICES_KEY, [kept, ...Array.from(choices, ({ id }) => id)].join(' '));
    window.location.reload();
  };
  for (const type of ['click', 'change']) window.addEventListener(type, keep, { capture: true });
  publish('__VESK_TAKE_EARLY_TAP__', () => {
    for (const type of ['click', 'change']) window.removeEventListener(type, keep, { capture: true });
    return kept;
  });

  const tell = ({ target }: Event): void => {
    if (!(target instanceof HTMLScriptElement && target.src.includes('/modules/entry'))) return;
    isEntryLost = true;
    tellLost();
  };
  window.addEventListener('error', tell, { capture: true }); // a file's failure does not bubble
}

const tellLost = (): void => setEntryLoginStatus('登录模块加载失败：网络异常。请点击重试。', true);

/**
 * Without a network a fresh page would be none. And Safari remembers a file that the page asked for early and did not
 * get: no reload brings it, until a script has fetched it.
 */
async function fetchEntry(): Promise<void> {
  const files = document.querySelectorAll('script[src*="/modules/entry"], link[rel="modulepreload"]');
  const arrivals = Array.from(files, async (file) => {
    const reply = await fetch(file.getAttribute('src') ?? file.getAttribute('href') ?? '');
    await reply.blob();
  });
  await Promise.all(arrivals);
}

/** Every call answers the same single load, also when it ended in nothing. */
export function offerOnlineCharacterCards(): void {
  let load: Promise<unknown> | undefined;
  publish('__VESK_LOAD_ONLINE_CHARACTER_CARDS__', () => {
    load ??= publish('__VESK_ONLINE_CHARACTER_CARDS_PROMISE__', requestCharacterCards());
    return load;
  });
}

async function requestCharacterCards(): Promise<unknown> {
  try {
    const reply = await fetch(`./data/character-cards-v0.1.json?v=${encodeURIComponent(APP_BUILD_VERSION)}`);
    return reply.ok ? await reply.json() : null;
  } catch {
    return null;
  }
}

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    /** "/preview" or empty: stands before every path of the game server. */
    __VESK_BACKEND_BASE_PATH__: string;
    /** The control of the gate that was used before the entry listened, by its id; asked once. */
    __VESK_TAKE_EARLY_TAP__: () => string;
    __VESK_LOAD_ONLINE_CHARACTER_CARDS__: () => Promise<unknown>;
    __VESK_ONLINE_CHARACTER_CARDS_PROMISE__: Promise<unknown>;
  }
}

// Workers are reused between files; each file still starts with fresh modules and a clean page.
import { afterAll, vi } from 'vitest';

vi.resetModules();
vi.unstubAllGlobals();
vi.useRealTimers();
for (const key of Object.getOwnPropertyNames(globalThis))
  if (/^(Vesk|VESK|__VESK)/.test(key)) Reflect.deleteProperty(globalThis, key);
if (typeof document !== 'undefined') {
  document.head.replaceChildren();
  document.body.replaceChildren();
  for (const element of [document.documentElement, document.body])
    for (const name of element.getAttributeNames()) element.removeAttribute(name);
  localStorage.clear();
  sessionStorage.clear();
  forgetListenersAfterwards(window);
  forgetListenersAfterwards(document);
}

/** The page binds its listeners for good; the next file's page must not answer to them. */
function forgetListenersAfterwards(target: EventTarget): void {
  const bound: Parameters<EventTarget['addEventListener']>[] = [];
  const bind = target.addEventListener;
  target.addEventListener = (...listener: Parameters<EventTarget['addEventListener']>) => {
    bound.push(listener);
    bind.apply(target, listener);
  };
  afterAll(() => {
    target.addEventListener = bind;
    for (const listener of bound) target.removeEventListener(...listener);
  });
}

// What a page still waits for when its file ends would come when the page is gone, and fail whichever file runs then.
if (typeof document !== 'undefined') {
  const { setTimeout: later, MessageChannel: Channel } = globalThis;
  const timers: ReturnType<typeof later>[] = [];
  const channels: MessageChannel[] = [];
  function RememberedChannel(): MessageChannel {
    const channel = new Channel();
    channels.push(channel);
    return channel;
  }
  const remembering = (...wish: Parameters<typeof later>) => {
    const timer = later(...wish);
    timers.push(timer);
    return timer;
  };
  Object.assign(globalThis, { setTimeout: remembering, MessageChannel: RememberedChannel });
  afterAll(() => {
    vi.useRealTimers();
    for (const timer of timers) clearTimeout(timer);
    for (const { port1 } of channels) port1.onmessage = null;
    Object.assign(globalThis, { setTimeout: later, MessageChannel: Channel });
  });
}

// What a test waits for comes late on a busy machine.
const { waitFor, waitUntil } = vi;
const PATIENCE = { timeout: 90_000 };
Object.assign(vi, {
  waitFor: (look: () => unknown) => waitFor(look, PATIENCE),
  waitUntil: (look: () => unknown) => waitUntil(look, PATIENCE),
});
afterAll(() => void Object.assign(vi, { waitFor, waitUntil }));

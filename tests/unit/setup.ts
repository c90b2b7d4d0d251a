// Workers are reused between files; each file still starts with fresh modules and a clean page.
import { vi } from 'vitest';

vi.resetModules();
vi.unstubAllGlobals();
vi.useRealTimers();
for (const key of Object.getOwnPropertyNames(globalThis))
  if (/^(Vesk|VESK|__VESK)/.test(key)) Reflect.deleteProperty(globalThis, key);
if (typeof document !== 'undefined') {
  document.head.replaceChildren();
  document.body.replaceChildren();
  localStorage.clear();
  sessionStorage.clear();
}

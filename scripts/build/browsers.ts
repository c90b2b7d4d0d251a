// The oldest browsers that the game is built for. Android's web views and Chrome are both the Chromium here; of
// Firefox it is the older of the two long-term releases. `tests/unit/browsers.test.ts` finds what is younger.

export const OLDEST_BROWSERS = { chrome: 108, safari: 16.4, firefox: 140 } as const;

export const browserTarget = Object.entries(OLDEST_BROWSERS).map(([name, version]) => `${name}${version}`);

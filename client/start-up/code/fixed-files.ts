// The code files that the page asks for by a fixed address, in the order in which it needs them: `site/NAME.ts` stands
// at `NAME.js`. The build packs what is listed here.

export const LOGIN_MODULE = 'modules/login-card';

/** The runtime chunks expect to find them before they run. */
export const CRITICAL_MODULES = [
  'modules/tools',
  'modules/ui',
  'modules/character',
  'modules/life-wheel',
  'modules/api',
] as const;
/** Loads the duel modules in an order of its own, and finds the others in place. */
export const FIGHT_MODULE = 'modules/fight';

export interface RuntimeChunk {
  id: string;
  path: string;
}

/** They must run completely and strictly in this order; the last one registers the runtime initializer and starts it. */
export const RUNTIME_CHUNKS: readonly RuntimeChunk[] = [
  { id: 'wheel-core', path: 'wheel/runtime-core' },
  { id: 'api-runtime', path: 'api/runtime-api' },
  { id: 'ui-runtime', path: 'UI/runtime-ui' },
  { id: 'tool-fight', path: 'tool/runtime-fight' },
  { id: 'wheel-flow', path: 'wheel/runtime-flow' },
  { id: 'tool-runtime', path: 'tool/runtime-tool' },
  { id: 'wheel-bootstrap', path: 'wheel/runtime-bootstrap' },
];

export const APPLICATION_MODULE = 'modules/main';

// What can be set when the server starts. Without any setting everything works on this machine.

function numberFrom(name: string, fallback: number): number {
  const value = Number(process.env[name]);
  return process.env[name] && Number.isFinite(value) ? value : fallback;
}

export const settings = {
  /** 0 picks a free port; without PORT it is 8080, or a free one when that is taken. */
  port: process.env.PORT === undefined || process.env.PORT === '' ? undefined : numberFrom('PORT', 0),
  /** Where accounts, boards and everything else that lasts are kept. */
  dataFolder: process.env.DATA_DIR || 'server-data',
  /** How many runs each leaderboard remembers one by one. */
  mostRuns: numberFrom('MOST_RUNS', 100_000),
  /** How many players may start up at the same time; the others wait in line. */
  admitAtOnce: numberFrom('ADMIT_AT_ONCE', 400),
  /** How long the ranked queue looks for a person before it offers the CPU. */
  rankedHumanWaitMs: numberFrom('RANKED_HUMAN_WAIT_MS', 30_000),
  /** How hard the site's files are packed, once for each start: from 1, which takes a moment, to 11. */
  packingEffort: numberFrom('PACKING_EFFORT', 9),
  /** For tests alone: rooms deal the same hands every time, so whoever knows it foresees them. */
  testSeed: process.env.TEST_SEED ?? '',
  /** With a name, the server offers an administrator session at an address that it prints. */
  adminName: process.env.ADMIN_NAME ?? '',
  /** Opens that session once more. Without one, only the printed address does. */
  adminPassword: process.env.ADMIN_PASSWORD ?? '',
  /** The OpenAI-compatible endpoint behind the AI proxy. Without address and key the proxy refuses. */
  ai: {
    /** What stands before /chat/completions. */
    address: process.env.AI_BASE_URL ?? '',
    key: process.env.AI_API_KEY ?? '',
    /** The endpoint's names of the models that cost one credit and two. */
    models: { flash: process.env.AI_FLASH_MODEL ?? '', pro: process.env.AI_PRO_MODEL ?? '' },
    /** How long it may stay silent. The page gives up after 90 seconds, and should hear the reason before. */
    idleMs: Math.min(numberFrom('AI_IDLE_MS', 80_000), 85_000),
  },
};

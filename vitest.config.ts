import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['tests/unit/**/*.test.ts', 'tests/simulation/**/*.test.ts'],
    setupFiles: ['tests/unit/setup.ts'],
    // Workers are reused between files (five times faster); setup.ts gives each file a clean start.
    isolate: false,
    unstubGlobals: true,
    restoreMocks: true,
    slowTestThreshold: 5000,
    // A busy machine is slow, not wrong: these limits only end what hangs.
    testTimeout: 900_000,
    hookTimeout: 900_000,
    coverage: { reportsDirectory: 'dist/coverage' },
    experimental: { fsModuleCache: true }, // from the second run on, loading the modules takes half the time
    expect: { poll: { timeout: 90_000 } },
  },
});

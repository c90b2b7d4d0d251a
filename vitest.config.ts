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
    testTimeout: 120_000, // a busy machine is slow, not wrong
    hookTimeout: 120_000,
  },
});

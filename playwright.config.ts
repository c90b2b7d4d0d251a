import { defineConfig } from '@playwright/test';
import { findBrowser } from './scripts/browser.mjs';

const executablePath = findBrowser();

export default defineConfig({
  testDir: 'tests/page',
  outputDir: 'dist/page-tests',
  fullyParallel: true,
  workers: '100%',
  // A busy machine is slow, not wrong: these limits only end what hangs.
  timeout: 900_000,
  expect: { timeout: 90_000 },
  reporter: process.env.CI ? 'line' : 'list',
  use: {
    actionTimeout: 180_000,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    launchOptions: {
      ...(executablePath === undefined ? {} : { executablePath }),
      args: [
        '--disable-quic',
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-sync',
      ],
    },
  },
  projects: [
    // First, since it has the longest tests: at the end they would leave the other cores idle.
    { name: 'desktop', use: { viewport: { width: 1440, height: 900 } } },
    {
      name: 'phone',
      use: { viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, isMobile: true, hasTouch: true },
    },
  ],
  webServer: {
    command: 'node dist/server/main.js',
    cwd: process.cwd(),
    env: {
      PORT: '0',
      ADMIT_AT_ONCE: '1000', // tests leave the page without a word and would keep their places
      DATA_DIR: 'dist/page-tests/server-data', // emptied before every run
    },
    wait: { stdout: /http:\/\/127\.0\.0\.1:(?<site_port>\d+)/ }, // a free port, then in process.env.SITE_PORT
  },
});

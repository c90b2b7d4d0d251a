// npm run shots: pictures of the page on a phone and on a desktop, in dist/shots. Open them after every larger change.
import { defineConfig } from '@playwright/test';
import config from '../../playwright.config.ts';

export default defineConfig({
  ...config,
  testDir: '.',
  testMatch: '*scenes.ts',
  outputDir: '../../dist/shots/work',
  projects: [
    ...(config.projects ?? []),
    { name: 'small', use: { viewport: { width: 360, height: 640 }, deviceScaleFactor: 2, isMobile: true } },
    {
      name: 'sideways',
      use: { viewport: { width: 740, height: 360 }, deviceScaleFactor: 2, isMobile: true },
    },
  ],
});

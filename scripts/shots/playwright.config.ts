// npm run shots: every screen at four sizes, and the battles at two more, checked and pictured in dist/shots. Open them
// after every larger change.
import { defineConfig } from '@playwright/test';
import config from '../../playwright.config.ts';

export default defineConfig({
  ...config,
  testDir: '.',
  testMatch: '*scenes.ts',
  outputDir: '../../dist/page-tests', // emptied before every run, and with it the server's data
  projects: [
    ...(config.projects ?? []),
    // As high as a browser's bars leave a phone of 360 × 640.
    { name: 'small', use: { viewport: { width: 360, height: 560 }, deviceScaleFactor: 2, isMobile: true } },
    {
      name: 'smallest',
      testMatch: /(battle|gauntlet|abrevoth|dravmire)-scenes.ts/,
      use: { viewport: { width: 320, height: 500 }, deviceScaleFactor: 2, isMobile: true },
    },
    // As high as a browser's bars leave a laptop of 1366 × 768.
    {
      name: 'laptop',
      testMatch: /(battle|gauntlet|abrevoth|dravmire|selvique|tower|guest|shadow-line)-scenes.ts/,
      use: { viewport: { width: 1366, height: 640 } },
    },
    {
      name: 'sideways',
      use: { viewport: { width: 740, height: 360 }, deviceScaleFactor: 2, isMobile: true },
    },
  ],
});

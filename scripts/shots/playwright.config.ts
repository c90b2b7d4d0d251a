// npm run shots: pictures of the page on a phone and on a desktop, in dist/shots. Open them after every larger change.
import { defineConfig } from '@playwright/test';
import config from '../../playwright.config.ts';

export default defineConfig({
  ...config,
  testDir: '.',
  testMatch: 'scenes.ts',
  outputDir: '../../dist/shots/work',
});

// npm run firefox: the way in, and what helps when the network fails on it. Firefox forgives a lost module less.
import { resolve } from 'node:path';
import { defineConfig } from '@playwright/test';
import config from '../../playwright.config.ts';

const WAYS = [
  'a guest is let in, stays in after a reload',
  'without the entry itself',
  'without what the runtime chunks share',
  'after a gap in the network the rest',
  'a whole life is drawn',
  'a card carries its character and its face',
  'a whole duel is played',
  'two tabs that lock in the same millisecond',
];

export default defineConfig({
  ...config,
  testDir: '../../tests/page',
  outputDir: '../../dist/page-tests', // emptied before every run, and with it the server's data
  grep: new RegExp(WAYS.join('|')),
  projects: [
    {
      name: 'firefox',
      use: {
        browserName: 'firefox',
        channel: 'moz-firefox',
        launchOptions: { executablePath: resolve(import.meta.dirname, 'firefox.mjs'), args: [] },
        viewport: { width: 1440, height: 900 },
      },
    },
  ],
});

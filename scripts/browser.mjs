// Finds the browser in which the page tests play.
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const chromiums = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
];
const firefoxes = ['firefox-esr', 'firefox'];

/** The path of an installed Chromium: `$CHROMIUM`, else the first known one on PATH, else undefined. */
export const findBrowser = () => process.env.CHROMIUM || findOnPath(chromiums);

/** The path of an installed Firefox: `$FIREFOX`, else the first known one on PATH, else undefined. */
export const findFirefox = () => process.env.FIREFOX || findOnPath(firefoxes);

/** @param {string[]} names */
function findOnPath(names) {
  const folders = (process.env.PATH ?? '').split(delimiter);
  for (const name of names) {
    const found = folders.map((folder) => join(folder, name)).find(isExecutable);
    if (found) return found;
  }
  return undefined;
}

/** @param {string} file */
function isExecutable(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

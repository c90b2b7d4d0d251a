// Installs what is missing: the packages, and with the word `browser` also a browser and Chinese letters
// for the page tests. Plain JavaScript, because it runs before anything is installed.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { findBrowser, findFirefox } from './browser.mjs';

process.chdir(fileURLToPath(new URL('..', import.meta.url)));
if (!packagesMatchLock()) run('npm', 'ci', '--no-audit', '--no-fund');
if (process.argv.includes('browser')) installBrowser();
if (process.argv.includes('firefox')) installFirefox();

function packagesMatchLock() {
  const installed = 'node_modules/.package-lock.json';
  if (!existsSync(installed)) return false;
  const wanted = JSON.parse(readFileSync('package-lock.json', 'utf8')).packages;
  const present = JSON.parse(readFileSync(installed, 'utf8')).packages;
  return Object.keys(wanted).every(
    (path) =>
      path === '' || (present[path] ? present[path].version === wanted[path].version : wanted[path].optional),
  );
}

function installBrowser() {
  const browser = findBrowser();
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    const letters = spawnSync('fc-list', [':lang=zh-cn'], { encoding: 'utf8' }).stdout;
    const missing = [...(browser ? [] : ['chromium-headless-shell']), ...(letters ? [] : ['fonts-noto-cjk'])];
    if (missing.length === 0) return;
    run('apt-get', '-qq', 'update');
    run('apt-get', '-qq', 'install', '-y', '--no-install-recommends', ...missing);
  } else if (!browser) run('npm', 'exec', 'playwright', 'install', 'chromium');
}

function installFirefox() {
  if (findFirefox()) return;
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) {
    process.stderr.write('Install Firefox, or name it: FIREFOX=/path/to/firefox npm run firefox\n');
    process.exit(1);
  }
  run('apt-get', '-qq', 'update');
  run('apt-get', '-qq', 'install', '-y', '--no-install-recommends', 'firefox-esr');
}

/**
 * @param {string} command
 * @param {string[]} words
 */
function run(command, ...words) {
  process.stdout.write(`${[command, ...words].join(' ')}\n`);
  // Windows knows no program of the name `npm`. Whoever has started this by npm says where its code lies.
  const { npm_execpath: npm = '' } = process.env;
  const [program, ...all] =
    command === 'npm' && npm.endsWith('npm-cli.js') ? [process.execPath, npm, ...words] : [command, ...words];
  const result = spawnSync(program, all, {
    stdio: ['ignore', command === 'apt-get' ? 'ignore' : 'inherit', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
  if (result.error) process.stderr.write(`${command} cannot be started: ${result.error.message}\n`);
  if (result.status !== 0) process.exit(1);
}

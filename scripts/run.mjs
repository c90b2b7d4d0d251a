// Runs a TypeScript script: `node scripts/run.mjs lives --count 100` bundles scripts/lives/main.ts in a moment and
// starts it with the arguments that follow.
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'vite';

const root = resolve(import.meta.dirname, '..');
const [name = '', ...args] = process.argv.slice(2);
const outDir = resolve(root, 'dist/scripts');

await build({
  root,
  configFile: false,
  logLevel: 'warn',
  build: {
    ssr: resolve(root, 'scripts', name, 'main.ts'),
    outDir,
    emptyOutDir: false,
    rolldownOptions: { output: { entryFileNames: `${name}.js` } },
  },
});

process.chdir(root);
const script = resolve(outDir, `${name}.js`);
process.argv = [process.execPath, script, ...args];
await import(pathToFileURL(script).href);

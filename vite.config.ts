/*
 * Builds the site and the game server from one configuration, and lets the dev server answer both.
 * HTML pages are first put together from their panels, then bundled with the code entries, whose
 * output names are fixed while shared chunks carry a hash. Because entries are loaded by address,
 * the build is checked twice for imports of them, once on the source modules and once on the
 * finished chunks. In development, requests go to the server's API first and on to Vite if it
 * declines, and startup ends if another server holds the data folder.
 */
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { defineConfig, type Plugin } from 'vite';
import { browserTarget } from './scripts/build/browsers.ts';
import { codeFiles, codeSplitting, compileAhead, entries } from './scripts/build/code-files.ts';
import { foundationParts } from './scripts/build/foundation-parts.ts';
import { inlineScripts } from './scripts/build/inline-scripts.ts';
import { laterPages } from './scripts/build/later-pages.ts';
import { outlines } from './scripts/build/outlines.ts';
import { packing } from './scripts/build/packing.ts';
import { libraries } from './scripts/build/stand-alone.ts';
import { webPackage } from './scripts/build/web-package.ts';

const site = resolve(import.meta.dirname, 'site');

/** `<!-- panel: NAME -->` in the page becomes the text of `site/panels/NAME.html`, panels in panels included. */
const composePanels: Plugin = {
  name: 'compose-panels',
  // Panels are read straight from disk and are no modules Vite knows of, so their folder is
  // watched by hand and a change reloads the whole page.
  configureServer(server) {
    server.watcher.add(resolve(site, 'panels'));
    server.watcher.on('change', (file) => {
      if (file.startsWith(resolve(site, 'panels'))) server.ws.send({ type: 'full-reload' });
    });
  },
  transformIndexHtml: { order: 'pre', handler: withPanels },
};

/**
 * Each panel's text goes through the same function, so a panel may include another; one that
 * included itself would never end. The replacement is a function, so a `$&` in a panel stays plain
 * text. A missing panel makes `readFileSync` throw. Running with order `pre` lets Vite see scripts
 * and links inside panels as part of the page.
 */
function withPanels(page: string): string {
  return page.replace(/<!-- panel: ([\w-]+) -->/g, (_mark, name: string) =>
    withPanels(readFileSync(resolve(site, 'panels', `${name}.html`), 'utf8')),
  );
}

/** Importing a file that is loaded by address would run it a second time beside its `?v=` address. */
const fixedFilesAreLeaves: Plugin = {
  name: 'fixed-files-are-leaves',
  // Looks at the source modules, static and dynamic importers alike. An entry that is not part of
  // the current build has no module info and passes as having no importers.
  buildEnd() {
    for (const name of entries) {
      const info = this.getModuleInfo(resolve(site, `${name}.ts`));
      const importers = [...(info?.importers ?? []), ...(info?.dynamicImporters ?? [])];
      if (importers.length > 0)
        this.error(`${name}.ts is loaded by address, but imported by ${importers.join(', ')}`);
    }
  },
  // The second check is needed because bundling may move shared code into an entry, which other
  // chunks would then import though no source file does. Entries are recognised by their output
  // name, so this relies on `entryFileNames` being `[name].js`.
  generateBundle(_options, bundle) {
    for (const chunk of Object.values(bundle)) {
      if (chunk.type !== 'chunk') continue;
      for (const target of [...chunk.imports, ...chunk.dynamicImports])
        if (entries.some((name) => target === `${name}.js`))
          this.error(`${chunk.fileName} imports ${target}`);
    }
  },
};

/** `vite dev` answers the game server's own routes as well. */
const apiInDev: Plugin = {
  name: 'api-in-dev',
  configureServer(server) {
    // Loading through Vite compiles the server's TypeScript on the fly. Since the module is asked
    // for on each request, an edit takes effect without a restart.
    const load = (file: string) => server.ssrLoadModule(resolve(import.meta.dirname, 'server', file));
    server.middlewares.use((request, response, next) => {
      const answer = async (): Promise<void> => {
        const { handleApi } = (await load('api.ts')) as typeof import('./server/api.ts');
        // `handleApi` resolves to false for a request it does not answer, which then goes on to
        // Vite; a rejection reaches `next` as an error.
        if (!(await handleApi(request, response))) next();
      };
      answer().catch(next);
    });
    server.httpServer?.once('listening', async () => {
      const folder = (await load('data-folder.ts')) as typeof import('./server/data-folder.ts');
      const address = server.httpServer?.address();
      const port = typeof address === 'object' && address ? address.port : '';
      // The folder is claimed only if no other server was found. Either call may return a message,
      // which is printed before the process ends with code 1.
      const taken = (await folder.findOtherServer()) ?? folder.claimDataFolder(`http://localhost:${port}`);
      if (!taken) return;
      process.stderr.write(taken);
      process.exit(1);
    });
  },
};

/**
 * Both output folders lie outside the root `site/`, where Vite does not empty them by itself,
 * hence the explicit `emptyOutDir`.
 */
export default defineConfig({
  root: site,
  base: './',
  appType: 'mpa', // a missing JSON file is a 404, not the page
  plugins: [
    composePanels,
    inlineScripts,
    codeFiles,
    fixedFilesAreLeaves,
    libraries,
    outlines,
    foundationParts,
    laterPages,
    webPackage,
    packing,
    apiInDev,
  ],
  server: {
    fs: { allow: [import.meta.dirname] }, // the code stands beside `site/`
    headers: { 'Cache-Control': 'no-store' }, // `?v=` addresses would otherwise be kept for a year
  },
  builder: {}, // builds the page and the server
  environments: {
    client: {
      build: {
        outDir: resolve(import.meta.dirname, 'dist/site'),
        emptyOutDir: true,
        target: browserTarget,
        sourcemap: true,
        modulePreload: false,
        chunkSizeWarningLimit: 2000,
        rolldownOptions: {
          preserveEntrySignatures: 'strict', // entries keep their exports
          experimental: { chunkOptimization: false }, // shared code never moves into an entry
          input: {
            index: resolve(site, 'index.html'),
            'styles/app': resolve(site, 'styles/app.css'),
            ...Object.fromEntries(entries.map((name) => [name, resolve(site, `${name}.ts`)])),
          },
          output: {
            codeSplitting,
            postBanner: compileAhead,
            entryFileNames: '[name].js',
            chunkFileNames: 'chunks/[name]-[hash].js',
            assetFileNames: 'assets/[name]-[hash][extname]',
          },
        },
      },
    },
    server: {
      consumer: 'server',
      build: {
        outDir: resolve(import.meta.dirname, 'dist/server'),
        emptyOutDir: true,
        copyPublicDir: false,
        rolldownOptions: { input: resolve(import.meta.dirname, 'server/main.ts') },
      },
    },
  },
});

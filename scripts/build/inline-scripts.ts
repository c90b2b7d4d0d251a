// `<!-- script: NAME -->` in the page becomes `client/start-up/inline/NAME.ts`, compiled into one small classic
// script: for what must run while the page is still being read.
import { resolve } from 'node:path';
import { build, type Plugin } from 'vite';

const folder = resolve(import.meta.dirname, '../../client/start-up/inline');

export const inlineScripts: Plugin = {
  name: 'inline-scripts',
  configureServer(server) {
    server.watcher.add(folder);
  },
  transformIndexHtml: {
    order: 'pre',
    async handler(page) {
      const names = [...page.matchAll(/<!-- script: ([\w-]+) -->/g)].map(([, name = '']) => name);
      let result = page;
      for (const name of names) {
        const code = await compile(name);
        result = result.replace(`<!-- script: ${name} -->`, () => `<script>${code}</script>`);
      }
      return result;
    },
  },
};

async function compile(name: string): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    build: {
      write: false,
      minify: true,
      lib: { entry: resolve(folder, `${name}.ts`), formats: ['iife'], name: 'unused' },
    },
  });
  const [output] = Array.isArray(built) ? built : [built];
  if (!output || !('output' in output)) throw new Error(`The page's script ${name} was not built.`);
  // A closing tag inside the code would end the script too early.
  return output.output[0].code.trim().replaceAll('</script', '<\\/script');
}

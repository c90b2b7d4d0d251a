// `<!-- script: NAME -->` in the page becomes `client/start-up/inline/NAME.ts`, compiled into one small classic
// script: for what must run while the page is still being read.
import { resolve } from 'node:path';
import type { Plugin } from 'vite';
import { compileAlone } from './stand-alone.ts';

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
  const code = await compileAlone(resolve(folder, `${name}.ts`), 'iife');
  // A closing tag inside the code would end the script too early.
  return code.replaceAll('</script', '<\\/script');
}

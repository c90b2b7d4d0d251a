// Code that must run without the page's chunks is compiled by itself, with a copy of all that it imports.
import { resolve } from 'node:path';
import { build, type Plugin } from 'vite';
import { browserTarget } from './browsers.ts';

/** They ship beside the page, which never loads them: `site/NAME.ts` becomes `NAME.js`. */
const LIBRARIES = ['modules/velin-boss-interaction'];

export const libraries: Plugin = {
  name: 'libraries',
  apply: 'build',
  applyToEnvironment: ({ name }) => name === 'client',
  async generateBundle() {
    for (const name of LIBRARIES) {
      const source = await compileAlone(resolve(import.meta.dirname, `../../site/${name}.ts`), 'es');
      this.emitFile({ type: 'asset', fileName: `${name}.js`, source });
    }
  },
};

export async function compileAlone(entry: string, format: 'iife' | 'es'): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    build: {
      write: false,
      target: browserTarget,
      minify: true,
      lib: { entry, formats: [format], name: 'unused' },
    },
  });
  const [output] = Array.isArray(built) ? built : [built];
  if (!output || !('output' in output)) throw new Error(`${entry} was not built.`);
  return output.output[0].code.trim();
}

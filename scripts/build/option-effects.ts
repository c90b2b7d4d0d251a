// What wheel options lead to is part of the runtime's foundation document. It also ships as a document of its own,
// for readers who want nothing else.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin, ResolvedConfig } from 'vite';

let config: ResolvedConfig;

export const optionEffects: Plugin = {
  name: 'option-effects',
  apply: 'build',
  applyToEnvironment: ({ name }) => name === 'client',
  configResolved(resolved) {
    config = resolved;
  },
  generateBundle() {
    const foundation = JSON.parse(
      readFileSync(join(config.publicDir, 'data/runtime-foundation.json'), 'utf8'),
    );
    this.emitFile({
      type: 'asset',
      fileName: 'data/option-effects-v0.1.json',
      source: JSON.stringify(foundation.optionEffects),
    });
  },
};

// The mechanism cards and what wheel options lead to are parts of the runtime's foundation document. Each also
// ships as a document of its own, for readers who want nothing else.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin, ResolvedConfig } from 'vite';

const FILES = {
  mechanisms: 'data/mechanism-cards-v0.1.json',
  optionEffects: 'data/option-effects-v0.1.json',
};

let config: ResolvedConfig;

export const foundationParts: Plugin = {
  name: 'foundation-parts',
  apply: 'build',
  applyToEnvironment: ({ name }) => name === 'client',
  configResolved(resolved) {
    config = resolved;
  },
  generateBundle() {
    const foundation = JSON.parse(
      readFileSync(join(config.publicDir, 'data/runtime-foundation.json'), 'utf8'),
    );
    for (const [part, fileName] of Object.entries(FILES))
      this.emitFile({ type: 'asset', fileName, source: JSON.stringify(foundation[part]) });
  },
};

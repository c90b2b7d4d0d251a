// What a player waits for before the first wheel is packed as small as it gets, which takes longer than a server has
// at the first visit. The packed copy stands beside its file: `index.html.br`.
import { readdirSync } from 'node:fs';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress } from 'node:zlib';
import type { Plugin } from 'vite';

const WAITED_FOR =
  /^(index\.html|chunks[\\/](gate|login|runtime)-.*\.js|assets[\\/].*\.(css|html|svg)|data[\\/](wheels|flow|strength|runtime).*\.json|character[\\/]runtime-bundle\.json)$/;

export const packing: Plugin = {
  name: 'packing',
  apply: 'build',
  applyToEnvironment: ({ name }) => name === 'client',
  async writeBundle({ dir = '' }) {
    const files = readdirSync(dir, { recursive: true, encoding: 'utf8' }).filter((file) =>
      WAITED_FOR.test(file),
    );
    await Promise.all(
      files.map(async (file) => {
        const packed = await promisify(brotliCompress)(await readFile(join(dir, file)));
        await writeFile(join(dir, `${file}.br`), packed);
      }),
    );
  },
};

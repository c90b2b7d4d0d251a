// What stands between `<!-- later -->` and `<!-- /later -->` in the page, and the stylesheet that it links below the
// gate, are not needed to draw the gate. Both become files of their own, which the entry fetches once the gate works.
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';

const REGION = /<!-- later -->([\s\S]*?)<!-- \/later -->/g;
const STYLES = /<link rel="stylesheet" href="\.\/styles\/([\w-]+)\.css"[^>]*>/;

export const laterPages: Plugin = {
  name: 'later-pages',
  apply: 'build',
  applyToEnvironment: ({ name }) => name === 'client',
  writeBundle({ dir = '' }) {
    const page = readFileSync(join(dir, 'index.html'), 'utf8');
    const regions = [...page.matchAll(REGION)].map(([, region = '']) => region.trim());
    const markup = regions.join('<!-- later -->');
    const pages = `assets/pages-${createHash('sha256').update(markup).digest('base64url').slice(0, 8)}.html`;
    writeFileSync(join(dir, pages), markup);

    const source = STYLES.exec(page)?.[1];
    const styles = readdirSync(join(dir, 'assets/styles')).find((file) => file.startsWith(`${source}-`));
    if (!styles || regions.length === 0)
      throw new Error('The page has no later part, or its styles are not built.');
    const address = `data-pages="./${pages}" data-styles="./assets/styles/${styles}"`;
    writeFileSync(
      join(dir, 'index.html'),
      page.replace(STYLES, '').replace(REGION, `<template data-later ${address}></template>`),
    );
  },
};

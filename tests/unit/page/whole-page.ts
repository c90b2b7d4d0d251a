// The page as the build composes it, without its scripts and styles.
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';

const site = resolve(import.meta.dirname, '../../../site');

/** Replaces the test's document by a fresh page. */
export function showWholePage(): void {
  const [, body = ''] = /<body>([\s\S]*)<\/body>/.exec(compose('index.html')) ?? [];
  document.body.className = '';
  document.body.innerHTML = body.replace(/<script[\s\S]*?<\/script>|<link[^>]*>/g, '');
}

function compose(file: string): string {
  return readFileSync(resolve(site, file), 'utf8').replace(/<!-- panel: ([\w-]+) -->/g, (_mark, name) =>
    compose(`panels/${name}.html`),
  );
}

// The site's code comes in four parts, in the order in which a player needs them. What several files of a part
// share stands in one chunk, since many small ones cost a phone more time than their bytes do. The page knows
// which chunks a part needs and fetches them at once, instead of one import after another.
import { createHash } from 'node:crypto';
import { resolve } from 'node:path';
import type { Plugin, Rolldown } from 'vite';
import {
  APPLICATION_MODULE,
  CRITICAL_MODULES,
  FIGHT_MODULE,
  LOGIN_MODULE,
  RUNTIME_CHUNKS,
} from '../../client/start-up/code/fixed-files.ts';

const site = resolve(import.meta.dirname, '../../site');
const rules = resolve(import.meta.dirname, '../../game');

const parts = {
  gate: ['modules/native-update', 'modules/entry'], // named by the page itself
  login: [LOGIN_MODULE],
  runtime: [...CRITICAL_MODULES, FIGHT_MODULE, ...RUNTIME_CHUNKS.map(({ path }) => path)],
  application: [APPLICATION_MODULE],
};

/** Files that the page loads by address: `site/NAME.ts` becomes `NAME.js`, without a hash in its name. */
export const entries = Object.values(parts).flat();

/**
 * One for each part. Only the last is so large that running it at once would hold up the player at the wheel, so the
 * rules in it are a chunk that runs before the rest.
 */
const chunks = ['gate', 'login', 'runtime', 'rules', 'application'];

/** A module belongs to the first part that needs it, so later chunks import earlier ones and never the reverse. */
const chunkOf = new Map<string, string>();

export const codeSplitting = {
  groups: chunks.map((chunk, index, { length }) => ({
    name: chunk,
    test: (id: string) => chunkOf.get(id) === chunk,
    priority: length - index, // the earlier chunk takes its modules first
  })),
};

/**
 * A browser compiles a function at its first call, which made a phone wait at the first round of a duel. The part that
 * arrives while somebody already plays has time to be compiled as a whole, beside the page.
 */
export const compileAhead = ({ name }: { name: string }): string =>
  ['rules', 'application'].includes(name) ? '//# allFunctionsCalledOnLoad' : '';

/** The same for as long as all shared code is the same. */
function buildOf(bundle: Rolldown.OutputBundle): string {
  const shared = Object.values(bundle).flatMap((file) =>
    file.type === 'chunk' && !file.isEntry ? file.fileName : [],
  );
  return createHash('sha256').update(shared.sort().join()).digest('hex').slice(0, 12);
}

export const codeFiles: Plugin = {
  name: 'code-files',
  applyToEnvironment: ({ name }) => name === 'client',
  buildEnd() {
    chunkOf.clear();
    for (const [part, names] of Object.entries(parts)) {
      const visit = (id: string): void => {
        for (const imported of this.getModuleInfo(id)?.importedIds ?? []) {
          if (chunkOf.has(imported)) continue;
          const isRule = part === 'application' && imported.startsWith(rules);
          chunkOf.set(imported, isRule ? 'rules' : part);
          visit(imported);
        }
      };
      for (const name of names) visit(resolve(site, `${name}.ts`));
    }
  },
  /** A file without a hash in its name may meet a page of another build, and then begins nothing. */
  generateBundle(_options, bundle) {
    const build = buildOf(bundle);
    for (const name of entries) {
      const file = bundle[`${name}.js`];
      if (file?.type === 'chunk') file.code = `__VESK_JOIN_PAGE__("${build}");${file.code}`;
    }
    this.emitFile({ type: 'asset', fileName: 'build.txt', source: build });
  },
  transformIndexHtml: {
    order: 'post',
    handler(page, { bundle }) {
      if (!bundle) return []; // the dev server has no chunks
      const seen = new Set<string>();
      const collect = (file: string): string[] => {
        const chunk = bundle[file];
        if (chunk?.type !== 'chunk' || seen.has(file)) return [];
        seen.add(file);
        return [...(chunk.isEntry ? [] : [`./${file}`]), ...chunk.imports.flatMap(collect)];
      };
      const { gate = [], ...later } = Object.fromEntries(
        Object.entries(parts).map(([part, names]) => [part, names.flatMap((name) => collect(`${name}.js`))]),
      );
      const build = buildOf(bundle);
      const tags = [
        ...gate.map((href) => ({
          tag: 'link',
          attrs: { rel: 'modulepreload', href },
          injectTo: 'head' as const,
        })),
        {
          tag: 'script',
          attrs: { type: 'application/json', id: 'veskCodeFiles', 'data-build': build },
          children: JSON.stringify(later),
          injectTo: 'body' as const,
        },
      ];
      return { html: page.replace(/(?<=src="\.\/modules\/[\w-]+\.js)(?=")/g, `?build=${build}`), tags };
    },
  },
};

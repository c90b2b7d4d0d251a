// Tells the page which files its code consists of. An import names the next file only when the one before it
// has arrived; with these lists the browser fetches each group at once.
import type { Plugin } from 'vite';

/** In the order in which a player needs them; each group leaves out what an earlier one brings. */
const groups = {
  gate: ['modules/native-update', 'modules/entry'],
  login: ['modules/login-card'],
  runtime: [
    'modules/tools',
    'modules/ui',
    'modules/character',
    'modules/life-wheel',
    'modules/api',
    'modules/fight',
    'wheel/runtime-core',
    'api/runtime-api',
    'UI/runtime-ui',
    'tool/runtime-fight',
    'wheel/runtime-flow',
    'tool/runtime-tool',
    'wheel/runtime-bootstrap',
  ],
  application: ['modules/main'],
};

export const codeFiles: Plugin = {
  name: 'code-files',
  transformIndexHtml: {
    order: 'post',
    handler(_page, { bundle }) {
      if (!bundle) return []; // the dev server has no shared chunks
      const seen = new Set<string>();
      const collect = (file: string): string[] => {
        const chunk = bundle[file];
        if (chunk?.type !== 'chunk' || seen.has(file)) return [];
        seen.add(file);
        return [...(chunk.isEntry ? [] : [`./${file}`]), ...chunk.imports.flatMap(collect)];
      };
      const { gate, ...later } = Object.fromEntries(
        Object.entries(groups).map(([group, names]) => [
          group,
          names.flatMap((name) => collect(`${name}.js`)),
        ]),
      );
      return [
        ...(gate ?? []).map((href) => ({
          tag: 'link',
          attrs: { rel: 'modulepreload', href },
          injectTo: 'head' as const,
        })),
        {
          tag: 'script',
          attrs: { type: 'application/json', id: 'veskCodeFiles' },
          children: JSON.stringify(later),
          injectTo: 'body' as const,
        },
      ];
    },
  },
};

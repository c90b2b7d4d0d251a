// A stylesheet that the page links below the gate stays a file of its own, while those in the head become one.
// Its link names the source; here it gets the built file's name.
import type { Plugin } from 'vite';

export const laterStyles: Plugin = {
  name: 'later-styles',
  transformIndexHtml: {
    order: 'post',
    handler(page, { bundle }) {
      if (!bundle) return page; // the dev server answers the source's address
      const files = Object.keys(bundle);
      return page.replace(/"\.\/styles\/([\w-]+)\.css"/g, (_address, name: string) => {
        const built = files.find((file) => file.startsWith(`assets/styles/${name}-`));
        if (!built) throw new Error(`The stylesheet ${name} is linked, but not built.`);
        return `"./${built}"`;
      });
    },
  },
};

// Lists the built site's files with their digests in `mobile-build.json`. The phone app compares the package
// hash to see whether the server has a newer web package.
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join, sep } from 'node:path';
import type { Plugin } from 'vite';

const MANIFEST = 'mobile-build.json';

export const webPackage: Plugin = {
  name: 'web-package',
  apply: 'build',
  applyToEnvironment: ({ name }) => name === 'client',
  // The hook reads the site back from disk, so `version.json` must already lie in `dir`; without
  // it the read throws and the build ends with an error.
  writeBundle({ dir = '' }) {
    const version = JSON.parse(readFileSync(join(dir, 'version.json'), 'utf8'));
    // The manifest leaves itself out, since it cannot hold its own digest. Packed `.br` copies and
    // source maps stay out too, so the hash does not depend on whether they are written yet.
    // Sorting makes the order independent of how the folder is read.
    const files = readdirSync(dir, { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile() && entry.name !== MANIFEST && !/\.(map|br)$/.test(entry.name))
      .map((entry) =>
        join(entry.parentPath, entry.name)
          .slice(dir.length + 1)
          .split(sep)
          .join('/'),
      )
      .sort()
      .map((path) => {
        const content = readFileSync(join(dir, path));
        return { path, bytes: content.length, sha256: sha256(content) };
      });
    // The package hash covers digests and paths, so renaming a file changes it as well. `builtAt`
    // stands outside it: the same files built again give the same hash.
    const manifest = {
      schema: 'vesk-v267-mobile-web-v1',
      builtAt: new Date().toISOString(),
      appVersion: version.appVersion,
      buildVersion: version.buildVersion,
      webPackageHash: sha256(files.map(({ path, sha256 }) => `${sha256}  ${path}\n`).join('')),
      source: 'site',
      fileCount: files.length,
      files,
    };
    writeFileSync(join(dir, MANIFEST), `${JSON.stringify(manifest, null, 1)}\n`);
  },
};

function sha256(content: Buffer | string): string {
  return createHash('sha256').update(content).digest('hex');
}

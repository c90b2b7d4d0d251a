// The built site's files, compressed once and kept; nothing outside the site's folder can be read.
import { createHash } from 'node:crypto';
import { readFile, realpath, stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join, sep } from 'node:path';
import { acceptedEncoding, compress, EFFORT, type Encoding } from './compression.ts';

/**
 * An extension missing here is sent as application/octet-stream, so a new kind of file in the
 * build needs its line.
 */
const types: Readonly<Record<string, string>> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.woff2': 'font/woff2',
  '.txt': 'text/plain; charset=utf-8',
};
/**
 * PNG and WOFF2 are compressed by their own formats and go out as they are.
 */
const compressible = new Set(['.html', '.js', '.css', '.json', '.map', '.svg', '.txt']);

interface SiteFile {
  changed: number;
  tag: string;
  /**
   * One promise for each encoding, put here before the work is done, so requests that come
   * meanwhile wait for the same bytes.
   */
  bytes: Partial<Record<Encoding, Promise<Buffer>>>;
}

/**
 * By real path, so two addresses that lead to the same file share one entry.
 */
const kept = new Map<string, SiteFile>();

/** Answers with the file at the path; false when the site has none. */
export async function sendSiteFile(
  root: string,
  path: string,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<boolean> {
  const file = await findFile(root, path);
  if (!file) return false;
  const extension = extname(file);
  const found = await open(file);
  // Files with a hash in their name never change; all others are asked about each time.
  const lasting = /^\/(chunks|assets)\//.test(path);
  const headers: Record<string, string> = {
    'Content-Type': types[extension] ?? 'application/octet-stream',
    'Cache-Control': lasting ? 'public, max-age=31536000, immutable' : 'no-cache',
    ETag: found.tag,
    Vary: 'Accept-Encoding',
    'X-Content-Type-Options': 'nosniff',
  };
  // Only this one tag, letter for letter, spares the body. Any other value gets the whole file.
  if (request.headers['if-none-match'] === found.tag) {
    response.writeHead(304, headers).end();
    return true;
  }
  const encoding = compressible.has(extension) ? acceptedEncoding(request) : 'identity';
  found.bytes[encoding] ??= pack(file, encoding);
  const bytes = await found.bytes[encoding];
  if (encoding !== 'identity') headers['Content-Encoding'] = encoding;
  // The length is that of the packed bytes. A HEAD request hears it too, though it gets no body.
  response.writeHead(200, { ...headers, 'Content-Length': bytes.length });
  response.end(request.method === 'HEAD' ? undefined : bytes);
  return true;
}

/** The build has packed some files already. */
async function pack(file: string, encoding: Encoding): Promise<Buffer> {
  // Only Brotli is looked for beside the file. Where no .br can be read, the file is compressed
  // here.
  const packed = encoding === 'br' ? await readFile(`${file}.br`).catch(() => undefined) : undefined;
  return packed ?? compress(await readFile(file), encoding, EFFORT.once);
}

async function findFile(root: string, path: string): Promise<string | undefined> {
  try {
    // Decoded before it is joined, so that an encoded `..` is resolved before the check below.
    const named = decodeURIComponent(path.endsWith('/') ? `${path}index.html` : path);
    const file = await realpath(join(root, named));
    // Both sides are real paths, with links followed. The separator keeps a neighbour out: for a
    // root /site, the folder /site-old begins alike but not with /site/.
    const inside = file.startsWith((await realpath(root)) + sep);
    return inside && (await stat(file)).isFile() ? file : undefined;
  } catch {
    return undefined; // no such file, or a path that cannot be read
  }
}

async function open(file: string): Promise<SiteFile> {
  const changed = (await stat(file)).mtimeMs;
  const known = kept.get(file);
  // The same time of change means the same tag and packed bytes. A newer file gets a fresh entry
  // with empty `bytes`, so nothing packed from the old content is sent under the new tag.
  if (known?.changed === changed) return known;
  const tag = `"${createHash('sha256')
    .update(await readFile(file))
    .digest('base64url')
    .slice(0, 22)}"`;
  const fresh: SiteFile = { changed, tag, bytes: {} };
  kept.set(file, fresh);
  return fresh;
}

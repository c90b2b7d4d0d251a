// The newest web package, as the phone app asks for it: the one that this server serves.
import { readFile } from 'node:fs/promises';
import { recordOf } from '../game/base/json.ts';
import { Refusal, type Route } from './http.ts';

const siteFile = (name: string): URL => new URL(`../site/${name}`, import.meta.url);

export const readReleaseManifest: Route = async () => {
  try {
    const [version, build] = await Promise.all(
      ['version.json', 'mobile-build.json'].map(async (name) =>
        recordOf(JSON.parse(await readFile(siteFile(name), 'utf8'))),
      ),
    );
    // The phone app's page stands on an origin of its own.
    return { headers: { 'Access-Control-Allow-Origin': '*' }, body: { ok: true, ...build, ...version } };
  } catch {
    throw new Refusal(404, 'release-manifest-missing', '尚未发布网页更新包。');
  }
};

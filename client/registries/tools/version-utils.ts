// Build versions: reading them out of addresses and scripts, writing them into addresses, comparing them.
// A version is plain text; there is no older and newer, only the same or another.
import { createSubmodule } from '../../../game/registry/buckets.ts';

const namespace = 'VeskVersionUtils';

export interface VersionRecord {
  schema: 'vesk-version-record';
  version: 1;
  buildVersion: string;
  source: string;
  status: string;
  recordedAt: string;
}

export const versionUtils = createSubmodule(
  namespace,
  { layer: 'tool-version-utils', behavior: 'pure-helper' },
  {
    normalizeBuildVersion,
    extractBuildVersion,
    buildCacheBustedUrl,
    sameBuildVersion,
    createVersionRecord(
      buildVersion: unknown,
      options: { source?: string; status?: string; recordedAt?: string } = {},
    ): VersionRecord {
      return {
        schema: 'vesk-version-record',
        version: 1,
        buildVersion: normalizeBuildVersion(buildVersion),
        source: String(options.source || ''),
        status: options.status || 'CANDIDATE',
        recordedAt: options.recordedAt || new Date().toISOString(),
      };
    },
    assertBuildVersion(actual: unknown, expected: unknown): true {
      if (sameBuildVersion(actual, expected)) return true;
      throw new Error(`${namespace}: build version mismatch: expected ${expected}, got ${actual}`);
    },
  },
);

function normalizeBuildVersion(value: unknown): string {
  return String(value || '').trim();
}

function sameBuildVersion(left: unknown, right: unknown): boolean {
  return normalizeBuildVersion(left) === normalizeBuildVersion(right);
}

/** The version named in an address (`?v=...`) or in a script (`APP_BUILD_VERSION = '...'`), else the text itself. */
function extractBuildVersion(value: unknown): string {
  const text = String(value ?? '');
  const inAddress = /[?&]v=([^&#]+)/.exec(text)?.[1];
  if (inAddress !== undefined) return decodeURIComponent(inAddress);
  const inScript = /APP_BUILD_VERSION\s*=\s*["']([^"']+)["']/.exec(text)?.[1];
  return inScript ?? normalizeBuildVersion(value);
}

function buildCacheBustedUrl(path: unknown, buildVersion: unknown): string {
  const address = String(path ?? '');
  const version = encodeURIComponent(normalizeBuildVersion(buildVersion));
  if (version === '') return address;
  const replaced = address.replace(/([?&]v=)[^&#]*/g, (_found, name: string) => name + version);
  const trimmed = replaced.replace(/[?&]$/, '');
  if (/[?&]v=/.test(address)) return trimmed;
  return `${trimmed}${trimmed.includes('?') ? '&' : '?'}v=${version}`;
}

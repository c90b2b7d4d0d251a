// The server fights by the same documents as the page. They are read once, when a fighter is first needed.
import '../../game/duel/index.ts';
import { existsSync, readFileSync } from 'node:fs';
import { loadDuelDocuments } from '../../game/duel/documents/loading.ts';
import { state } from '../../game/state/state.ts';

/** Beside the built server, or in the sources. */
const SITES = ['../site/', '../../site/public/'];

export function ensureDuelDocuments(): void {
  if (state.battleCards) return;
  const site = SITES.map((path) => new URL(path, import.meta.url)).find((folder) => existsSync(folder));
  loadDuelDocuments((path) => JSON.parse(readFileSync(new URL(path, site), 'utf8')));
}

// The server fights by the same documents as the page. They are read once, when a fighter is first needed.
import '../game/duel/index.ts';
import { existsSync, readFileSync } from 'node:fs';
import { loadDuelDocuments } from '../game/duel/documents/loading.ts';
import { state } from '../game/state/state.ts';

/** In the sources, or beside the built server. */
const SITES = ['../site/public/', '../site/'];

export function ensureDuelDocuments(): void {
  if (state.battleCards) return;
  const site = SITES.map((path) => new URL(path, import.meta.url)).find((folder) => existsSync(folder));
  loadDuelDocuments((path) => JSON.parse(readFileSync(new URL(path, site), 'utf8')));
}

// The duel as the page has it, for scripts: wired, and with the shipped documents loaded.
import '../game/duel/index.ts';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { loadDuelDocuments } from '../game/duel/documents/loading.ts';

export function loadShippedDuel(site = 'site/public'): void {
  loadDuelDocuments((path) => JSON.parse(readFileSync(join(site, path), 'utf8')));
}

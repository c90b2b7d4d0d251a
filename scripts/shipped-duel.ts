// The duel as the page has it, for scripts: wired, and with the shipped documents loaded.
import '../game/duel/index.ts';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { loadDuelDocuments } from '../game/duel/documents/loading.ts';
import { evaluateDuelCharacterCard } from '../game/duel/fighters/evaluation/evaluate.ts';
import { deriveDuelResourcesFromProfile } from '../game/duel/resources/derivation.ts';
import type { DuelCharacterCard, DuelResource } from '../game/duel/types.ts';

export function loadShippedDuel(site = 'site/public'): void {
  loadDuelDocuments((path) => JSON.parse(readFileSync(join(site, path), 'utf8')));
}

/** As the duel brings a character in. */
export function enterDuel(card: DuelCharacterCard): DuelResource {
  return deriveDuelResourcesFromProfile(evaluateDuelCharacterCard(card), null, 'left');
}

// What is remembered about a battle's cards: the index of those that the player sees, and each side's pool. Both
// lie beside the battle, not on it, because online rooms send the battle.
import { emptyRecord } from '../../base/json.ts';
import { getActionId } from '../hand-card.ts';
import type { DuelBattle, DuelSide, HandCard, HeldCard, PerSide } from '../types.ts';

export interface HandCandidateCache {
  schema: 'vesk-battle-runtime-hand-candidate-cache';
  round: number;
  total: number;
  candidates: readonly HandCard[];
  /** The very lists that stood on the battle, and their lengths then. */
  sourceHandCandidates: readonly HandCard[];
  sourceActionChoices: readonly HandCard[];
  sourceDomainHandCandidates: readonly HandCard[];
  sourceHandCandidateCount: number;
  sourceActionChoiceCount: number;
  sourceDomainHandCandidateCount: number;
  /** Of two cards with one id, the later. */
  byId: Record<string, HandCard>;
}

const candidateCaches = new WeakMap<DuelBattle, HandCandidateCache>();
const pools = new WeakMap<DuelBattle, PerSide<{ key: string; pool: readonly HeldCard[] }>>();
let lastInvalidation: number | undefined;

export function buildDuelHandCandidateCache(
  battle: DuelBattle,
  candidates: readonly HandCard[] = [...battle.handCandidates, ...battle.domainHandCandidates],
): HandCandidateCache {
  const byId = emptyRecord<HandCard>();
  for (const card of candidates) {
    const id = card.id || getActionId(card);
    if (id) byId[id] = card;
  }
  const cache: HandCandidateCache = {
    schema: 'vesk-battle-runtime-hand-candidate-cache',
    round: battle.round,
    total: candidates.length,
    candidates,
    sourceHandCandidates: battle.handCandidates,
    sourceActionChoices: battle.actionChoices,
    sourceDomainHandCandidates: battle.domainHandCandidates,
    sourceHandCandidateCount: battle.handCandidates.length,
    sourceActionChoiceCount: battle.actionChoices.length,
    sourceDomainHandCandidateCount: battle.domainHandCandidates.length,
    byId,
  };
  candidateCaches.set(battle, cache);
  return cache;
}

/** A new round, another list or another length is noticed here; nobody has to tell the cache. */
export function getDuelHandCandidateCache(battle: DuelBattle): HandCandidateCache {
  const cache = candidateCaches.get(battle);
  return cache && isFresh(cache, battle) ? cache : buildDuelHandCandidateCache(battle);
}

export function getDuelHandCandidateById(
  battle: DuelBattle,
  cardOrId: HandCard | string,
): HandCard | undefined {
  const id = typeof cardOrId === 'string' ? cardOrId : cardOrId.id || getActionId(cardOrId);
  return getDuelHandCandidateCache(battle).byId[id];
}

export function invalidateDuelHandCandidateCache(battle: DuelBattle): void {
  candidateCaches.delete(battle);
  lastInvalidation = battle.now();
}

export function getDuelHandCandidateCacheStats(): { lastInvalidatedAt: string } {
  return {
    lastInvalidatedAt: lastInvalidation === undefined ? '' : new Date(lastInvalidation).toISOString(),
  };
}

/** The side's pool is built anew when its key has changed. The list is shared: nobody changes it. */
export function recallActionPool(
  battle: DuelBattle,
  side: DuelSide,
  key: string,
  build: () => readonly HeldCard[],
): readonly HeldCard[] {
  const known = pools.get(battle)?.[side];
  if (known?.key === key) return known.pool;
  const pool = build();
  pools.set(battle, { ...pools.get(battle), [side]: { key, pool } });
  return pool;
}

/** For whoever changes which cards a side may have. */
export function dropHandCaches(battle: DuelBattle, side: DuelSide): void {
  delete pools.get(battle)?.[side];
  invalidateDuelHandCandidateCache(battle);
}

function isFresh(cache: HandCandidateCache, battle: DuelBattle): boolean {
  return (
    cache.round === battle.round &&
    cache.sourceHandCandidates === battle.handCandidates &&
    cache.sourceActionChoices === battle.actionChoices &&
    cache.sourceDomainHandCandidates === battle.domainHandCandidates &&
    cache.sourceHandCandidateCount === battle.handCandidates.length &&
    cache.sourceActionChoiceCount === battle.actionChoices.length &&
    cache.sourceDomainHandCandidateCount === battle.domainHandCandidates.length
  );
}

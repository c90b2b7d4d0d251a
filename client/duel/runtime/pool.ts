// The pool as this page has it: the player's own characters, then the official roster.
import { normalizeCustomDuelDirectHandCardShape } from '../../../game/authoring/pool-card/hand-shape.ts';
import * as evaluation from '../../../game/duel/fighters/evaluation/evaluate.ts';
import * as loginCards from '../../../game/duel/fighters/pool/login-cards.ts';
import * as pool from '../../../game/duel/fighters/pool/pool.ts';
import type { DuelCharacterCard, DuelCharacterProfile } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { announce, listen } from '../../platform/page-events.ts';
import { view } from './view-port.ts';

type Owner = Pick<loginCards.HandOver, 'ownerId'>;

/** The cards are not copies. */
export function getDuelCharacterCards(): DuelCharacterCard[] {
  return pool.getDuelCharacterCards(state.customDuelCards);
}

/** The player's own, without those that a room has lent for its battle. */
export const listOwnCharacters = (): DuelCharacterCard[] =>
  state.customDuelCards.filter(({ __onlineTemporaryCustomDuel: isLent }) => !isLent);

export function getDuelCharacterCardById(id: string): DuelCharacterCard | undefined {
  return pool.findDuelCharacterCard(id, state.customDuelCards);
}

/** Under the player's special terms, and in debug mode with the strength that was typed into the card. */
export function evaluateDuelCharacterCard(card: DuelCharacterCard): DuelCharacterProfile {
  const { duelSpecialTerms: specialTerms, debugMode } = state;
  return evaluation.evaluateDuelCharacterCard(card, { specialTerms, debugMode });
}

/** A running battle goes on, here and at a removal. */
export function importLoginCardCharacters(
  cards: unknown,
  { ownerId = '' }: Owner = {},
): loginCards.ImportResult {
  const handOver = { ownerId, now: Date.now(), shapeHandCard: normalizeCustomDuelDirectHandCardShape };
  const result = loginCards.importLoginCardCharacters(state.customDuelCards, cards, handOver);
  if (result.imported > 0) showChangedPool();
  return result;
}

export function removeLoginCardCharactersFromPool(ids: unknown, owner: Owner = {}) {
  const result = loginCards.removeLoginCardCharactersFromPool(state.customDuelCards, ids, owner);
  if (result.removed > 0) showChangedPool();
  return result;
}

/** A login card's characters come and go with it. */
export function followLoginCardCharacters(): void {
  listen('vesk-login-card-characters-imported', (news) => {
    importLoginCardCharacters(news?.characters, { ownerId: news?.ownerId ?? '' });
  });
  listen('vesk-login-card-characters-removed', (news) => {
    removeLoginCardCharactersFromPool(news?.characterIds ?? [], { ownerId: news?.ownerId ?? '' });
  });
}

export function notifyDuelCharacterPoolChanged(): void {
  announce('vesk-duel-character-pool-changed', {
    customCount: state.customDuelCards.length,
    totalCount: getDuelCharacterCards().length,
  });
}

function showChangedPool(): void {
  view.renderOwnCharacters();
  view.render();
  notifyDuelCharacterPoolChanged();
}

interface LoginCardNews extends Owner {
  source?: string;
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-duel-character-pool-changed':
      | { customCount: number; totalCount: number }
      | { source: 'online-fallback-character-cards'; fallbackCount: number }
      | { source: 'runtime-ready'; officialCount: number; customCount: number };
    'vesk-login-card-characters-imported': (LoginCardNews & { characters?: unknown }) | null;
    'vesk-login-card-characters-removed': (LoginCardNews & { characterIds?: unknown }) | null;
  }
}

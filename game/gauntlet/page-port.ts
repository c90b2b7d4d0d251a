// What the gauntlet asks of the page, and what it tells it. Unconnected, a whole gauntlet runs unseen.
import { evaluateDuelCharacterCard } from '../duel/fighters/evaluation/evaluate.ts';
import type { DuelCharacterCard, DuelCharacterProfile, DuelSide } from '../duel/types.ts';
import type { GauntletBattle } from './challenge.ts';

/** Another challenger has come on; one has passed a share of the boss's HP; the boss speaks an incantation. */
export type GauntletNews = 'swap' | 'broadcast' | 'telegraph';

export interface GauntletPage {
  /** Under the player's own terms. */
  evaluateCard(card: DuelCharacterCard): DuelCharacterProfile;
  /** With the strength that a tester has typed in for that side. */
  applyOverride(profile: DuelCharacterProfile, side: DuelSide): DuelCharacterProfile;
  tell(news: GauntletNews, text: string): void;
  ended(battle: GauntletBattle): void;
}

export const page: GauntletPage = {
  evaluateCard: (card) => evaluateDuelCharacterCard(card),
  applyOverride: (profile) => profile,
  tell() {},
  ended() {},
};

export function connectGauntletPage(connected: Partial<GauntletPage>): void {
  Object.assign(page, connected);
}

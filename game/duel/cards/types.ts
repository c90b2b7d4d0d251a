// The faces of the cards: what a template says of a card, and the texts in which it is dressed.

import type { JsonRecord } from '../../base/json.ts';
import type { DuelFighter, HeldCard } from '../types.ts';
import type { DuelCardFinalPreview } from './numbers/final-numbers.ts';

/** What only the hand knows of a card: its costs, whether it can be played or is picked, and who holds it. */
export interface CardBaseView
  extends Partial<Pick<HeldCard, 'id' | 'actionId' | 'apCost' | 'ceCost' | 'costCe' | 'tags' | 'status'>> {
  risk?: string;
  available?: boolean;
  selected?: boolean;
  unavailableReason?: string;
  reason?: string;
  actor?: DuelFighter | undefined;
  /** What would come of it in a battle; without one its numbers are reckoned from the card and the player alone. */
  finalPreview?: DuelCardFinalPreview | undefined;
}

/** The face of one action's card. The shipped ones carry further fields, which the duel's other rooms read. */
export interface DuelCardTemplate extends JsonRecord {
  cardId: string;
  actionId: string;
  name: string;
  /** One of `CARD_TYPES`, or a type that the rules added. */
  cardType: string;
  apCost: number;
  /** Where the cost in cursed energy stands: "from_action", "fixed" or "none". */
  ceCostMode: string;
  tags: string[];
  rarity: string;
  /** How readily a hand draws the card. */
  weight: number;
  contexts: string[];
  /** One sentence. */
  effectSummary: string;
  risk: string;
  status: string;
}

export interface DuelCardCopy {
  actionId: string;
  cardId: string;
  displayName: string;
  subtitle: string;
  shortEffect: string;
  longEffect: string;
  flavorLine: string;
  uiTags: string[];
  tone: string;
  status: string;
}

/** A template in its copy. The template's own `status` stays beside that of the copy. */
export interface DuelCardDisplay
  extends JsonRecord,
    Pick<DuelCardCopy, 'displayName' | 'subtitle' | 'shortEffect' | 'longEffect' | 'flavorLine' | 'uiTags'> {
  copyStatus: string;
  copyTone: string;
}

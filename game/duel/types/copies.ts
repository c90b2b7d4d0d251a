// Cards that borrow another's technique: the copy blade, and the companion's arsenal.
import type { DuelSide } from '../types.ts';

/** On a copy, and among its `effects` too. */
export interface CopyMarks {
  copyBladeCopiedTechnique?: boolean;
  /** It needs neither its owner's technique nor his stock. */
  ysmeerArsenalCopiedSpecialResourceBypass?: boolean;
  /** For the eye only: the settlement asks `getYsmeerArsenalCopyDamageScale`. */
  ysmeerArsenalCopyDamageScale?: number;
}

export interface CopyActionFields extends CopyMarks {
  /** The copy blade: it is played as a card that it draws. */
  legacyCopyBladeDraw?: boolean;
  /** Of the card that the blade drew. */
  copyBladeResolvedTechnique?: boolean;
  copyBladeSourceActionId?: string;
  copyBladeOriginalCardId?: string;
  ysmeerArsenalNextTurnSpecialHand?: boolean;
}

export interface CopyBladeResult {
  sourceActionId: string;
  copiedCardId: string;
  copiedName: string;
  specialResourceBypass: boolean;
  damageScale: number;
}

/** A card that the arsenal owes a hand. All rounds are turns. */
export interface ArsenalDraw {
  id: string;
  side: DuelSide;
  createdRound: number;
  triggerRound: number;
  actionId: string;
  label: string;
  consumed: boolean;
  consumedRound?: number;
  /** These three are absent when there was no card to draw. */
  drawnCardId?: string;
  drawnName?: string;
  expiresAfterRound?: number;
}

// The companion's arsenal lends its holder anybody's card for one turn.
import type { HeldCard } from '../types.ts';

export const YSMEER_ARSENAL_HAND_SOURCE = 'ysmeer-arsenal-free-special';
export const YSMEER_ARSENAL_NAME = '伊斯蜜武库';

/** Only all five marks together prove the loan: one flag is easily written onto a card. */
export function isVerifiedYsmeerArsenalOwnershipBypass(action: HeldCard): boolean {
  return (
    Boolean(action.ysmeerArsenalFreeUse) &&
    action.handSource === YSMEER_ARSENAL_HAND_SOURCE &&
    Boolean(action.ysmeerArsenalSourcePendingId) &&
    Number.isFinite(action.ysmeerArsenalExpiresAfterRound) &&
    action.generatedBy === YSMEER_ARSENAL_NAME
  );
}

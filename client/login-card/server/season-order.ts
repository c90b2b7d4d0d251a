// An installation gets two season cards. So an order is repeated, and not begun anew, until its card lies in a file:
// its answer may be lost, and whoever puts the saving off may close the tab.
import { getPointsEligibilityInfo } from '../../../game/login-card/competition.ts';
import { SEASON_2_COMPETITION_ID } from '../../../game/login-card/points-terms.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';
import { persistentStore } from '../../platform/storage.ts';
import { forgetRequestKey } from './account.ts';

const OPEN_ORDER_KEY = 'vesk-season-card-order-v1';

/** Under the id of the open order the server hands out its card again. Without one, a new order has the new id. */
export function openSeasonOrder(newId: string): string {
  const requestId = persistentStore.read(OPEN_ORDER_KEY) ?? newId;
  persistentStore.write(OPEN_ORDER_KEY, requestId);
  return requestId;
}

/** The card has been saved. Only one that was not saved before ends its order: the other may still be open. */
export function closeSeasonOrder(payload: LoginCardPayload): void {
  const isSeasonCard = getPointsEligibilityInfo(payload)?.competitionId === SEASON_2_COMPETITION_ID;
  if (isSeasonCard && forgetRequestKey(payload.ownerId)) persistentStore.remove(OPEN_ORDER_KEY);
}

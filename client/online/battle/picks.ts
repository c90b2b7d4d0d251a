// The player's picks as they are locked in a room, each as it looks on his screen.
import { formatNumber } from '../../../game/base/format.ts';
import { updateDuelActionAvailability } from '../../../game/duel/battle/availability.ts';
import { updateDuelResourceReplayKey } from '../../../game/duel/chance.ts';
import { getDuelSelectedHandActions } from '../../../game/duel/field/hands.ts';
import { autoDiscardDuelHandOverflow } from '../../../game/duel/hand/dealing/discards.ts';
import { clearDuelSelectedHandActions } from '../../../game/duel/hand/state/selection.ts';
import { getDuelSideResources } from '../../../game/duel/sides.ts';
import type { DuelBattle, DuelSide } from '../../../game/duel/types.ts';
import { type Painter, toLockedAction } from '../../../game/online/battle/locked-cards.ts';
import {
  normalizeVisualSettingsSnapshot,
  type OnlineLockedAction,
} from '../../../game/online/locked-action.ts';
import { state } from '../../../game/state/state.ts';
import { getDuelVisualSettingsSnapshot } from '../../duel/look/duel-settings.ts';
import { getDuelCardSkinCategory } from '../../duel/view/hand/skin-category.ts';
import { requestDuelInteractionRender } from '../../duel/view/schedule.ts';

/** None while the hand is too full: a lock at that moment stands by. */
export function getSelectedOnlineActionSnapshots(
  seat: string | null = state.duelModeState.playerSide,
): OnlineLockedAction[] {
  const battle = state.duelBattle;
  if (!battle) return [];
  // Whatever is not 'right' counts as left, null and a spectator's seat included.
  const side = seat === 'right' ? 'right' : 'left';
  const tooMany = battle.handState[side].pendingDiscardCount;
  if (!tooMany)
    return getDuelSelectedHandActions(battle, side).map((entry) => toLockedAction(entry, battle, paint));
  // Online, the player chooses his own discards: with 2 cards too many he reads a message naming
  // 2, and his hand and picks stay as they are. No render is asked for here.
  if (battle.mode === 'online')
    battle.actionUiMessage = `请先弃置 ${formatNumber(tooMany)} 张溢出手牌，再锁定本回合行动。`;
  else discardOverflow(battle, side);
  // Both overflow branches end here. Even when the discards have just made room, the picks are not
  // read again in this call.
  return [];
}

/**
 * The visual settings are read anew for each card painted, so a lock carries the look of that
 * moment and not of the page load.
 */
const paint: Painter = (view, entry) => {
  const look = getDuelVisualSettingsSnapshot();
  const skinCategory = getDuelCardSkinCategory(view, entry);
  return {
    skinCategory,
    cardSkinCategory: skinCategory,
    cardSkin: look.cardSkin,
    visualCardSkin: look.cardSkin,
    visualSettings: normalizeVisualSettingsSnapshot(look),
  };
};

function discardOverflow(battle: DuelBattle, side: DuelSide): void {
  const { actor } = getDuelSideResources(battle, side);
  const { length } = autoDiscardDuelHandOverflow(actor, battle, 'onlineOverflowAutoDiscard');
  // When nothing was discarded, selection, pending action and message stay untouched, though the
  // caller still answers an empty list.
  if (length === 0) return;
  // Selection and pending action were made with the old hand, so both go before availability is
  // worked out anew from what is left.
  clearDuelSelectedHandActions(battle, side);
  battle.pendingAction = null;
  updateDuelActionAvailability(battle);
  battle.actionUiMessage = `已自动弃置 ${formatNumber(length)} 张溢出手牌，并按待机提交联机行动。`;
  // The key is renewed only after hand, selection and availability have changed, and the render
  // comes last so that it finds the new message.
  updateDuelResourceReplayKey(battle);
  requestDuelInteractionRender();
}

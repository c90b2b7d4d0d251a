// From a picked card to the record that is locked in a room, and from a locked plan back to picks.
import { copyJson, recordFor } from '../../base/json.ts';
import { getDuelInitiativeInvestment } from '../../duel/battle/bids.ts';
import { setDuelTactic } from '../../duel/battle/moves.ts';
import { getDuelSelectedHandActions } from '../../duel/field/hands.ts';
import { getDuelHandCardViewModel } from '../../duel/hand/cards/offers.ts';
import { cardsHeldBy } from '../../duel/hand/play/holdings.ts';
import { selectDuelHandCandidate } from '../../duel/hand/play/picking.ts';
import { clearDuelSelectedHandActions } from '../../duel/hand/state/selection.ts';
import { getActionId, getDuelActionEntry } from '../../duel/hand-card.ts';
import type { RoundOrders } from '../../duel/round/round.ts';
import { getDuelSideResources } from '../../duel/sides.ts';
import { getTacticIdForSide } from '../../duel/tactics/modifiers.ts';
import { readTacticId } from '../../duel/tactics/tactics.ts';
import { DUEL_SIDES, type DuelBattle, type DuelSide, type SelectedHandEntry } from '../../duel/types.ts';
import { isPassAction, type OnlineLockedAction } from '../locked-action.ts';
import type { Plans } from '../types.ts';

/** How the card is painted on its player's screen. A server paints nothing. */
export type Painter = (
  view: ReturnType<typeof getDuelHandCardViewModel>,
  entry: SelectedHandEntry,
) => Pick<
  OnlineLockedAction,
  'skinCategory' | 'cardSkinCategory' | 'cardSkin' | 'visualCardSkin' | 'visualSettings'
>;

export function toLockedAction(
  entry: SelectedHandEntry,
  battle: DuelBattle,
  paint?: Painter,
): OnlineLockedAction {
  const { side, action, actionId, cardInstanceId, label, apCost, ceCost, selectedRound } = entry;
  const { actor, opponent } = getDuelSideResources(battle, side);
  const view = getDuelHandCardViewModel(entry, actor, opponent, battle);
  const marks: Marks = action;
  const onBoth = {
    ...paint?.(view, entry),
    ...recordFor(HAND_FLAGS, (flag) => Boolean(marks[flag])),
    uiTags: view.uiTags,
    specialHandTags: action.specialHandTags ?? [],
    initiativeInvestment: getDuelInitiativeInvestment(battle, side),
    tacticId: getTacticIdForSide(battle, side),
  };
  return copyJson({
    ...onBoth,
    ...recordFor(OWN_CARD_FLAGS, (flag) => Boolean(marks[flag])),
    actionId,
    cardInstanceId,
    apCost,
    ceCost,
    selectedRound,
    displayName: label,
    cardType: action.cardType || action.type || '',
    tags: view.tags,
    action: { ...action, ...onBoth, tags: action.tags?.length ? action.tags : view.tags },
    source: 'player_locked_action',
  });
}

export type LockedPicks = { refusal: string } | { cards: SelectedHandEntry[]; plan: OnlineLockedAction[] };

/**
 * Picks the plan's cards from the side's own hands, each found by its instance. Of a sent card only its aim is
 * believed, and the answered plan holds the picked cards and the true tactic. A refusal leaves no trace.
 */
export function pickLockedCards(
  battle: DuelBattle,
  side: DuelSide,
  sent: readonly OnlineLockedAction[],
): LockedPicks {
  const clear = () => clearDuelSelectedHandActions(battle, side, { preserveResolved: true });
  clear();
  const tacticBefore = getTacticIdForSide(battle, side);
  // The first turn's plan brings the tactic, and the tactic has a say in the prices.
  if (battle.round === 0) setDuelTactic(battle, side, readTacticId(sent[0]?.tacticId));
  const plan: OnlineLockedAction[] = [];
  for (const locked of sent) {
    const picked = isPassAction(locked) ? locked : pickOne(battle, side, locked);
    if (typeof picked === 'string') {
      clear();
      setDuelTactic(battle, side, tacticBefore);
      return { refusal: picked };
    }
    plan.push({ ...picked, tacticId: getTacticIdForSide(battle, side) });
  }
  return { cards: [...getDuelSelectedHandActions(battle, side)], plan };
}

/** The first card of a plan speaks for it. */
export function ordersOfPlans(plans: Plans): Required<Pick<RoundOrders, 'bids' | 'tactics'>> {
  const tactics: RoundOrders['tactics'] = {};
  for (const side of DUEL_SIDES) {
    const tacticId = plans[side][0]?.tacticId;
    if (tacticId) tactics[side] = readTacticId(tacticId);
  }
  return { bids: recordFor(DUEL_SIDES, (side) => plans[side][0]?.initiativeInvestment ?? 0), tactics };
}

const HAND_FLAGS = ['domainHand', 'domainSpecific', 'specialHandCard', 'techniqueFeatureHand'] as const;
const OWN_CARD_FLAGS = ['customDuel', 'customCard', 'customBattleCard'] as const;
type Marks = Partial<Record<(typeof HAND_FLAGS | typeof OWN_CARD_FLAGS)[number], unknown>>;

/** A text is the refusal. */
function pickOne(
  battle: DuelBattle,
  side: DuelSide,
  locked: OnlineLockedAction,
): OnlineLockedAction | string {
  const { cardInstanceId: wanted } = locked;
  // Not among the cards that are laid out: the other side's deal may have cleared those.
  const held = cardsHeldBy(battle, side).find(
    (card) => wanted && (card.cardInstanceId || getDuelActionEntry(card).cardInstanceId) === wanted,
  );
  if (!held) return '手札不在当前手牌中';
  const { actor, opponent } = getDuelSideResources(battle, side);
  const id = getActionId(held);
  const pick = selectDuelHandCandidate(
    { id, actionId: id, action: { ...locked.action, id } },
    actor,
    opponent,
    battle,
  );
  if (!pick.selected) return pick.reason;
  const { actionId, label: displayName, apCost, ceCost, selectedRound, action } = pick.entry;
  return { ...locked, actionId, displayName, apCost, ceCost, selectedRound, action: copyJson(action) };
}

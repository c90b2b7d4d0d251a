// What a player can do between two rounds. The page, the server and the simulated player all move through these,
// for the viewer's side unless they name the other.
import { formatNumber } from '../../base/format.ts';
import { isReverseCursedTechniqueOutputAction } from '../actions/kinds.ts';
import { isMaximumPomberlyAction } from '../actions/summon-kinds.ts';
import { updateDuelResourceReplayKey } from '../chance.ts';
import { getDuelSelectedHandActions } from '../field/hands.ts';
import { discardDuelHandCandidate } from '../hand/dealing/discards.ts';
import { selectDuelHandCandidate, unselectDuelHandCandidate } from '../hand/play/picking.ts';
import { clearDuelSelectedHandActions } from '../hand/state/selection.ts';
import { changeCard, getDuelActionEntry } from '../hand-card.ts';
import { getDuelResourcePair } from '../resources/resource.ts';
import { askScenarios, type ScenarioTarget } from '../scenario.ts';
import { getDuelControlledSide, getDuelSideResources } from '../sides.ts';
import type { DuelTacticId } from '../tactics/tactics.ts';
import {
  type DuelBattle,
  type DuelSide,
  type HandCard,
  OPEN,
  type TargetPlan,
  type Verdict,
} from '../types.ts';
import { answersTo, listCardsOnOffer, showKeptCards } from './availability.ts';
import { setDuelInitiativeInvestment } from './bids.ts';
import { getMaximumPomberlySelectableUnits, startMaximumPomberlyClickSelection } from './curse-release.ts';
import { type DuelMoveResult, finishMove, IGNORED, isOpenToMoves } from './move-result.ts';

/** A card that was pressed, with what its pickers showed. An empty value is none. */
export interface CardChoice {
  actionId: string;
  /**
   * Tells copies of the same action apart. Without it, the first card on offer that answers to the
   * action id is taken.
   */
  cardInstanceId?: string | undefined;
  /** One of `listScenarioTargets`. */
  targetId?: string | undefined;
  /** For a card that gives out reverse technique: `HEAL_SELF`, or the id of a friendly unit. */
  healTargetId?: string | undefined;
}

/**
 * This shares a field with unit ids, so no unit may bear it as its own id.
 */
export const HEAL_SELF = '__self__';

/**
 * The press is matched to a card on offer, aimed at what the pickers showed, put before the
 * scenarios, and only then given to the hand to be picked. Each later step works on the card that
 * the one before it returned.
 */
export function selectDuelCard(
  battle: DuelBattle,
  choice: CardChoice,
  side = getDuelControlledSide(battle),
): DuelMoveResult {
  if (!isOpenToMoves(battle)) return IGNORED;
  // The caller sends only ids, and the card comes from the side's own offer. An id that is not on
  // offer changes nothing.
  const pressed = listCardsOnOffer(battle, side).find((card) => isChosen(card, choice));
  if (!pressed) return IGNORED;
  // While there is a curse to fuse, the press only opens the picker, and the pick waits for its
  // confirmation. With none on the field, the card goes on like any other.
  if (
    isMaximumPomberlyAction(getDuelActionEntry(pressed)) &&
    getMaximumPomberlySelectableUnits(battle, side).length > 0
  )
    return startMaximumPomberlyClickSelection(battle, pressed, side);
  // Turning to another card gives up this side's open picker but leaves one of the other side
  // alone. This happens before the gate, so a refused card closes the picker too.
  if (battle.maximumPomberlySelection?.side === side) battle.maximumPomberlySelection = undefined;

  // A missing or unknown target id finds nothing, and the card stays as it was pressed.
  const target = listScenarioTargets(battle, pressed).find(({ id }) => id === choice.targetId);
  const card = aimHealing(target?.aim(pressed) ?? pressed, side, choice.healTargetId);
  // The scenarios judge the card after it was aimed, so a refusal can depend on the chosen target.
  const gate = getScenarioCardGate(battle, card);
  if (!gate.available) return finishMove(battle, side, 'refused', gate.reason || '该活动战术当前不可执行');

  const { actor, opponent } = getDuelSideResources(battle, side);
  const { selected, reason } = selectDuelHandCandidate(card, actor, opponent, battle);
  return selected
    ? finishMove(battle, side, 'done')
    : finishMove(battle, side, 'refused', reason || '不可执行');
}

/** Takes back the last pick. */
export function undoDuelSelection(battle: DuelBattle, side = getDuelControlledSide(battle)): DuelMoveResult {
  if (!isOpenToMoves(battle)) return IGNORED;
  const last = getDuelSelectedHandActions(battle, side).at(-1);
  // With nothing picked this step is skipped, yet the move still counts as done and clears the
  // viewer's notice.
  if (last) unselectDuelHandCandidate(last.actionId, getDuelResourcePair(battle, side), battle);
  return finishMove(battle, side, 'done');
}

export function clearDuelSelection(battle: DuelBattle, side = getDuelControlledSide(battle)): DuelMoveResult {
  if (!isOpenToMoves(battle)) return IGNORED;
  clearDuelSelectedHandActions(battle, side);
  return finishMove(battle, side, 'done');
}

export function discardDuelCard(
  battle: DuelBattle,
  actionId: string,
  side = getDuelControlledSide(battle),
): DuelMoveResult {
  if (!isOpenToMoves(battle)) return IGNORED;
  const { discarded, reason } = discardDuelHandCandidate(actionId, getDuelResourcePair(battle, side), battle);
  // This runs before the outcome is looked at, so it also follows a refused discard.
  showKeptCards(battle, side);
  if (!discarded) return finishMove(battle, side, 'refused', reason || '弃牌失败');
  // A side without a count is treated as owing 0 cards, which gives the message that discarding is
  // complete.
  return finishMove(battle, side, 'done', tellDiscardsLeft(battle.handState[side].pendingDiscardCount ?? 0));
}

export function tellDiscardsLeft(count: number): string {
  return count > 0 ? `已弃置，仍需弃牌 ${formatNumber(count)} 张。` : '弃牌完成，可以选择手札。';
}

/**
 * Round 0 means that no round has been played yet, so the tactic is fixed once the first one
 * counts.
 */
export function canChooseDuelTactic(battle: DuelBattle): boolean {
  return isOpenToMoves(battle) && battle.round === 0;
}

/** The viewer's choice opens the record of the duel. */
export function chooseDuelTactic(
  battle: DuelBattle,
  tactic: DuelTacticId,
  side = getDuelControlledSide(battle),
): DuelMoveResult {
  if (!canChooseDuelTactic(battle)) return IGNORED;
  setDuelTactic(battle, side, tactic);
  // The list is replaced and not extended, so a viewer who changes his mind before the first round
  // leaves one strategy entry and not two.
  if (side === getDuelControlledSide(battle)) battle.operations = [`strategy:${tactic}`];
  updateDuelResourceReplayKey(battle);
  return QUIETLY_DONE;
}

/**
 * The field depends on left or right, not on who is watching: `opponentTactic` belongs to the
 * right side even when the viewer plays it. Neither the round is checked nor the replay key
 * renewed here, so that is up to the caller.
 */
export function setDuelTactic(battle: DuelBattle, side: DuelSide, tactic: DuelTacticId): void {
  battle[side === 'left' ? 'selectedTactic' : 'opponentTactic'] = tactic;
}

/** The side offers this much HP for acting first, or the most below it that it can pay. */
export function bidForInitiative(
  battle: DuelBattle,
  hp: number,
  side = getDuelControlledSide(battle),
): DuelMoveResult {
  // A spectator's bid is ignored even while the battle is open to moves.
  if (!isOpenToMoves(battle) || battle.onlinePlayerSide === 'spectator') return IGNORED;
  setDuelInitiativeInvestment(battle, side, hp);
  // `finishMove` is passed by to keep the notice and the pending action, so the replay key has to
  // be renewed here.
  updateDuelResourceReplayKey(battle);
  return QUIETLY_DONE;
}

/** What a scenario lets the player aim this card at. */
export function listScenarioTargets(battle: DuelBattle, card: HandCard): readonly ScenarioTarget[] {
  // If no scenario answers, the list is empty, and callers can search it without a check.
  return askScenarios((scenario) => scenario.targets?.(battle, card)) ?? [];
}

/** The first refusal of any scenario. */
export function getScenarioCardGate(battle: DuelBattle, card: HandCard): Verdict {
  const refusal = askScenarios((scenario) => {
    const verdict = scenario.gateCard?.(battle, card);
    // A verdict that allows the card is turned into undefined, so that the next scenario is still
    // asked. Passing it on would let one consent hide a later refusal.
    return verdict?.available ? undefined : verdict;
  });
  return refusal ?? OPEN;
}

/** The notice stays as it was. */
const QUIETLY_DONE: Readonly<DuelMoveResult> = Object.freeze({ outcome: 'done', message: '' });

/**
 * The instance id may sit on the card or on its action, and the card's own comes first. It is
 * compared only if the choice names one.
 */
function isChosen(card: HandCard, { actionId, cardInstanceId }: CardChoice): boolean {
  const instanceId = card.cardInstanceId || getDuelActionEntry(card).cardInstanceId;
  return answersTo(card, actionId) && (!cardInstanceId || instanceId === cardInstanceId);
}

/**
 * Without a target id, or for a card that gives out no reverse technique, the same card comes back
 * unchanged.
 */
function aimHealing(card: HandCard, targetSide: DuelSide, targetId: string | undefined): HandCard {
  const action = getDuelActionEntry(card);
  if (!targetId || !isReverseCursedTechniqueOutputAction(action)) return card;
  // Healing oneself sets an empty `primaryTargetId` on purpose: the merge below would otherwise
  // keep a unit named in the action's earlier plan.
  const aim: TargetPlan =
    targetId === HEAL_SELF
      ? { target: 'self', targetSide, primaryTargetId: '', selectionMode: 'rct_output_explicit_self' }
      : { target: 'ally', targetSide, primaryTargetId: targetId, selectionMode: 'rct_output_explicit_ally' };
  // The new aim is spread last, so it overrides these four fields and leaves the rest of the plan
  // as it was.
  return changeCard(card, { targetPlan: { ...action.targetPlan, ...aim } });
}

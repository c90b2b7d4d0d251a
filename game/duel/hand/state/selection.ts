// The picks of a turn: how many a side may make, how they are cleared, and how far their playing has come.
import { wordTest } from '../../actions/words.ts';
import { getSelectionBonus } from '../../constitutions/hooks.ts';
import { getDuelSelectedHandActions } from '../../field/hands.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import { MAX_CURSE_SPIRIT_PLACEMENTS, releasesStockedCurse } from '../../techniques/curse-stock.ts';
import {
  DUEL_SIDES,
  type DuelBattle,
  type DuelResource,
  type DuelSide,
  type HandCard,
  type SelectedHandEntry,
} from '../../types.ts';
import { isSpecialTaggedHandCard } from './card-kinds.ts';
import { currentHandRules } from './rules.ts';

// The limit

/** For the picks that count towards the limit, with the card that is about to join them. */
export function getDuelSelectionMaxForActions(
  actor: DuelResource,
  counted: readonly (HandCard | SelectedHandEntry)[],
  rules = currentHandRules(),
): number {
  const most = rules.maxSelections + getSelectionBonus(actor);
  return counted.length > 0 && counted.every((card) => releasesStockedCurse(getDuelActionEntry(card)))
    ? Math.max(most, MAX_CURSE_SPIRIT_PLACEMENTS)
    : most;
}

/** Opening a domain never takes a pick. Nor does the tuning ritual, unless it comes as a special card. */
export function ignoresDuelHandSelectionLimit(card: HandCard | SelectedHandEntry): boolean {
  const action = getDuelActionEntry(card);
  const { id, cardId, effects, selection } = action;
  if (
    selection?.ignoreLimit ||
    selection?.doesNotCountTowardLimit ||
    action.ignoreHandSelectionLimit ||
    action.ignoreSelectionLimit ||
    action.doesNotCountTowardSelectionLimit
  )
    return true;
  if (effects?.activateDomain || id === 'domain_expand' || cardId === 'card_domain_expand') return true;
  return !isSpecialTaggedHandCard(action) && namesTuningRitual(action);
}

// Clearing

/** Picks hold for one turn. */
export function ensureSelectedHandActions(battle: DuelBattle): void {
  for (const side of DUEL_SIDES) battle.selectedHandActions[side] = getDuelSelectedHandActions(battle, side);
}

/** Without a side, both. */
export function clearDuelSelectedHandActions(
  battle: DuelBattle,
  side?: DuelSide,
  { preserveResolved = false } = {},
): { cleared: true; count: number } {
  let count = 0;
  for (const cleared of side ? [side] : DUEL_SIDES) {
    count += getDuelSelectedHandActions(battle, cleared).length;
    battle.selectedHandActions[cleared] = [];
    delete battle.pendingHandActions[cleared];
    if (!preserveResolved) battle.resolvedHandActionIds[cleared] = [];
  }
  return { cleared: true, count };
}

// While a plan is played

export function beginDuelHandExecutionTracking(
  battle: DuelBattle,
  side: DuelSide,
  plan: readonly SelectedHandEntry[],
): void {
  battle.pendingHandActions[side] = [...plan];
  battle.resolvedHandActionIds[side] = [];
}

/** The card at that place of the plan has been tried. */
export function updateDuelHandExecutionTracking(
  battle: DuelBattle,
  side: DuelSide,
  plan: readonly SelectedHandEntry[],
  index: number,
  wasApplied: boolean,
): void {
  const actionId = plan[index]?.actionId;
  if (wasApplied && actionId) battle.resolvedHandActionIds[side].push(actionId);
  battle.pendingHandActions[side] = plan.slice(index + 1);
}

export function finishDuelHandExecutionTracking(battle: DuelBattle, side: DuelSide): void {
  delete battle.pendingHandActions[side];
}

const namesTuningRitual = wordTest(
  ({ id, label, name, effectSummary, tags }) => [id, label, name, effectSummary, tags].join(' '),
  /blimmerath_tuning_ritual|调幅仪式/,
);

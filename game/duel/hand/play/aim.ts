// Where a card goes. That is all that a caller may say about it: everything else comes from the hand's own copy.

import { pickFields } from '../../../base/json.ts';
import { isMaximumPomberlyAction } from '../../actions/summon-kinds.ts';
import { withSameWords } from '../../actions/words.ts';
import { copyCard } from '../../card-record.ts';
import { uniqueFeatureList } from '../../feature-text.ts';
import { getDuelBattlefieldUnits } from '../../field/units.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import { getControllingSide, isDuelUnitAlive } from '../../resources/battlefield.ts';
import type { CardAim, DuelBattle, DuelResource, DuelSide, HandCard, HeldCard } from '../../types.ts';

const AIM_FIELDS = [
  'targetId',
  'primaryTargetId',
  'targetSide',
  'primaryTargetSide',
  'targetTeamId',
  'allowUnitInterception',
  'dravmireTargetChoice',
  'dravmireTargetLabel',
] as const satisfies (keyof CardAim)[];

const PLAN_FIELDS = [
  'target',
  'targetSide',
  'primaryTargetSide',
  'primaryTargetId',
  'targetTeamId',
  'explicitTargetId',
  'allowUnitInterception',
  'selectionMode',
] as const;

export function aimOf(card: HandCard): CardAim {
  return pickFields(card, AIM_FIELDS);
}

/** A copy of the held card, aimed as the wished one is. */
export function mergeSafeSelectionOverrides(
  held: HandCard,
  wished: HeldCard,
  battle: DuelBattle,
  side: DuelSide,
): HandCard {
  const action: HeldCard = withSameWords(getDuelActionEntry(held), aimOf(wished));
  if (wished.targetPlan)
    action.targetPlan = { ...action.targetPlan, ...pickFields(wished.targetPlan, PLAN_FIELDS) };
  const unitIds = getSafeSelectedBattlefieldUnitIds(wished, battle, side);
  if (unitIds.length > 0) {
    action.selectedUnitIds = unitIds;
    // The spec makes a card the finisher that fuses curses, so no other card may get one.
    if (isMaximumPomberlyAction(action))
      action.maximumPomberlySpec = { ...action.maximumPomberlySpec, selection: 'manual', unitIds };
    action.targetPlan = { ...action.targetPlan, selectedUnitIds: unitIds };
  }
  return held.action ? copyCard(held, { ...aimOf(action), action }) : action;
}

/** A copy with the plan that the settlement reads. What the card's own plan says holds. */
export function withDuelHandTargetPlan(
  action: HeldCard,
  actor: DuelResource,
  opponent: DuelResource,
): HeldCard {
  const primaryTargetId = action.targetId || action.primaryTargetId || '';
  return withSameWords(action, {
    targetPlan: {
      source: 'duel_hand_selection',
      selectionMode: primaryTargetId ? 'explicit' : 'guard_priority',
      actorSide: actor.side,
      primaryTargetSide: action.targetSide ?? action.primaryTargetSide ?? opponent.side,
      primaryTargetId,
      targetTeamId: action.targetTeamId ?? '',
      allowUnitInterception: action.allowUnitInterception !== false && !action.bypassGuard,
      teamModeReady: true,
      ...action.targetPlan,
    },
  });
}

/** Only units in play that obey this side. */
function getSafeSelectedBattlefieldUnitIds(
  { selectedUnitIds, maximumPomberlySpec, targetPlan }: HeldCard,
  battle: DuelBattle,
  side: DuelSide,
): string[] {
  const wished = uniqueFeatureList(
    [selectedUnitIds, maximumPomberlySpec?.unitIds, targetPlan?.selectedUnitIds].flat(),
  );
  if (wished.length === 0) return [];
  const own = getDuelBattlefieldUnits(battle)
    .filter((unit) => isDuelUnitAlive(unit) && getControllingSide(unit) === side)
    .flatMap(({ id, cardId, actionId }) => [id, cardId, actionId]);
  return wished.filter((id) => own.includes(id));
}

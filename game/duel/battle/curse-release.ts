// 极之番-潘柏 fuses its player's curses into one blow. Before the card is picked, a picker asks which ones go in.
import { formatNumber } from '../../base/format.ts';
import { isMaximumPomberlyConsumableUnit } from '../field/units.ts';
import { selectDuelHandCandidate } from '../hand/play/picking.ts';
import { changeCard, getActionId } from '../hand-card.ts';
import { getDuelSideResources } from '../sides.ts';
import type { BattlefieldUnit, DuelBattle, DuelSide, HandCard } from '../types.ts';
import { answersTo, listHeldCards } from './availability.ts';
import { type DuelMoveResult, finishMove, IGNORED, isOpenToMoves } from './move-result.ts';

/**
 * Shown in two cases: a toggle that leaves nothing chosen, and a confirmation in which no chosen
 * curse can still be consumed.
 */
const CHOOSE_ONE = '至少选择 1 个咒灵，或点击“投入全部”。';

/** The strongest first. */
export function getMaximumPomberlySelectableUnits(battle: DuelBattle, side: DuelSide): BattlefieldUnit[] {
  // `filter` builds a new array, so sorting in place here leaves the order of `battlefieldUnits`
  // alone. A battle without a unit list gives an empty list.
  return (battle.battlefieldUnits ?? [])
    .filter((unit) => isMaximumPomberlyConsumableUnit(unit, side))
    .sort((one, other) => other.hp - one.hp);
}

/** It opens with every curse chosen. */
export function startMaximumPomberlyClickSelection(
  battle: DuelBattle,
  card: HandCard,
  side: DuelSide,
): DuelMoveResult {
  // A battle has one slot for a picker, so this replaces whatever picker was open, for either
  // side. It holds ids and not units, which lets the confirmation check them against the field as
  // it then stands. The card itself is not picked yet.
  battle.maximumPomberlySelection = {
    actionId: getActionId(card),
    side,
    selectedUnitIds: listUnitIds(battle, side),
  };
  const notice = '选择“极之番-潘柏”的融合对象：点击咒灵切换投入，确认后会作为一发 AOE 结算。';
  return finishMove(battle, side, 'asking', notice);
}

/** The card for which the picker is open, while it is still on offer. */
export function resolveMaximumPomberlySelectionAction(battle: DuelBattle): HandCard | undefined {
  const picker = battle.maximumPomberlySelection;
  // Undefined stands for two things: no picker is open, or its card is no longer held. A caller
  // that must tell them apart checks the picker first, as the confirmation does.
  return picker && listHeldCards(battle, picker.side).find((card) => answersTo(card, picker.actionId));
}

export function toggleMaximumPomberlyUnitSelection(battle: DuelBattle, unitId: string): DuelMoveResult {
  const picker = battle.maximumPomberlySelection;
  if (!picker || !unitId || !isOpenToMoves(battle)) return IGNORED;
  const chosen = new Set(picker.selectedUnitIds);
  // `delete` tells whether the id was there, so one call both tests and removes. From [a, b],
  // toggling a gives [b], and toggling it again gives [b, a]. The changed order does no harm,
  // because the confirmation lists the ids by strength again. It also drops an id that is not on
  // the field, which this step does not check.
  if (!chosen.delete(unitId)) chosen.add(unitId);
  picker.selectedUnitIds = [...chosen];
  // This counts every id in the picker, also those of curses that fell meanwhile, so the
  // confirmation may name a smaller number.
  const notice = chosen.size > 0 ? `已选择 ${formatNumber(chosen.size)} 个咒灵投入“潘柏”。` : CHOOSE_ONE;
  return finishMove(battle, picker.side, 'asking', notice);
}

export function selectAllMaximumPomberlyUnits(battle: DuelBattle): DuelMoveResult {
  const picker = battle.maximumPomberlySelection;
  if (!picker || !isOpenToMoves(battle)) return IGNORED;
  // The field is read anew, so curses that arrived after the picker opened are included.
  picker.selectedUnitIds = listUnitIds(battle, picker.side);
  const notice = `已选择全部 ${formatNumber(picker.selectedUnitIds.length)} 个可投入咒灵。`;
  return finishMove(battle, picker.side, 'asking', notice);
}

export function cancelMaximumPomberlySelection(battle: DuelBattle): DuelMoveResult {
  const picker = battle.maximumPomberlySelection;
  // Only an open picker is needed here. Unlike the other moves on it, closing works while the
  // battle runs by itself or after it is resolved.
  if (!picker) return IGNORED;
  battle.maximumPomberlySelection = undefined;
  return finishMove(battle, picker.side, 'done', '已取消极之番-潘柏的咒灵选择。');
}

/** A refusal leaves the picker open, unless its card is gone. Curses that have fallen since do not count. */
export function confirmMaximumPomberlySelection(battle: DuelBattle): DuelMoveResult {
  const picker = battle.maximumPomberlySelection;
  if (!picker || !isOpenToMoves(battle)) return IGNORED;
  const { side, selectedUnitIds } = picker;
  const card = resolveMaximumPomberlySelectionAction(battle);
  if (!card) {
    // With its card gone, the picker could never be confirmed, so this is the one refusal that
    // closes it.
    battle.maximumPomberlySelection = undefined;
    return finishMove(battle, side, 'refused', '极之番-潘柏手札已刷新，请重新选择。');
  }
  // Filtering the current list, and not the chosen ids, drops the fallen and keeps the strongest
  // first. With a and b on the field and [c, b] chosen, only b goes in.
  const unitIds = listUnitIds(battle, side).filter((id) => selectedUnitIds.includes(id));
  if (unitIds.length === 0) return finishMove(battle, side, 'refused', CHOOSE_ONE);

  const { actor, opponent } = getDuelSideResources(battle, side);
  // The chosen ids travel on the card, which is how the pick learns what to fuse.
  const fused = changeCard(card, { selectedUnitIds: unitIds });
  const { selected, reason } = selectDuelHandCandidate(fused, actor, opponent, battle);
  if (!selected) return finishMove(battle, side, 'refused', reason || '极之番-潘柏选择失败。');
  // The picker closes only once the pick is accepted. Closing it sooner would lose the player's
  // choice on a refusal.
  battle.maximumPomberlySelection = undefined;
  return finishMove(
    battle,
    side,
    'done',
    `已确认投入 ${formatNumber(unitIds.length)} 个咒灵发动“极之番-潘柏”。`,
  );
}

function listUnitIds(battle: DuelBattle, side: DuelSide): string[] {
  return getMaximumPomberlySelectableUnits(battle, side).map(({ id }) => id);
}

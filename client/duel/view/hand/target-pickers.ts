// A card that can be aimed carries a select. It keeps no state: its value is read when the card is pressed.
import { formatNumber } from '../../../../game/base/format.ts';
import { isReverseCursedTechniqueOutputAction } from '../../../../game/duel/actions/kinds.ts';
import { HEAL_SELF, listScenarioTargets } from '../../../../game/duel/battle/moves.ts';
import { getDuelBattlefieldUnits, hasDuelMissingHp } from '../../../../game/duel/field/units.ts';
import { getActionId, getDuelActionEntry } from '../../../../game/duel/hand-card.ts';
import { getControllingSide, isDuelUnitAlive } from '../../../../game/duel/resources/battlefield.ts';
import { getDuelSideResources } from '../../../../game/duel/sides.ts';
import type { DuelBattle, HandCard, HeldCard, SelectedHandEntry } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';

/**
 * The id becomes the value of the option. A closed target is still listed but cannot be chosen.
 */
interface Target {
  id: string;
  label: string;
  isClosed?: boolean;
}

interface Picker {
  title: string;
  hint?: string;
  kind: 'dravmire' | 'rct';
  targets: readonly Target[];
  /** The one that a picked card was aimed at. */
  aimOf(picked: HeldCard): string | undefined;
}

/** Once the card is picked, its aim stands in the select's place, so the ticket keeps its height. */
export function renderTargetPickers(
  card: HandCard,
  battle: DuelBattle,
  pick: SelectedHandEntry | undefined,
  isOpen: boolean,
): Markup[] {
  // Both kinds of picker may apply to one card, and each then gets its own row. A pick turns the
  // select into plain text, read from the picked action and not from the card in the hand.
  return listPickers(card, battle).map(({ title, hint, kind, targets, aimOf }) =>
    pick
      ? html`<p class="duel-card-target"><small>${title}</small><b>${aimOf(pick.action)}</b></p>`
      : html`<label class="duel-card-target duel-${kind}-target-picker"><small>${title}</small><select data-duel-${kind}-target="${getActionId(card)}"${hint && html` title="${hint}"`}${!isOpen && html` disabled`}>${targets.map(renderOption)}</select></label>`,
  );
}

function listPickers(card: HandCard, battle: DuelBattle): Picker[] {
  const pickers: Picker[] = [];
  const targets = listScenarioTargets(battle, card);
  // Without scenario targets there is no picker, rather than a select with no options.
  if (targets.length > 0)
    pickers.push({
      title: '本牌目标',
      hint: '拆除咒具可停止守卫与追击；直取德拉米会绕过咒具，但咒具仍会行动。',
      kind: 'dravmire',
      targets,
      aimOf: (picked) => picked.dravmireTargetLabel ?? '已指定',
    });
  if (isReverseCursedTechniqueOutputAction(getDuelActionEntry(card))) pickers.push(pickWhomToHeal(battle));
  return pickers;
}

function pickWhomToHeal(battle: DuelBattle): Picker {
  const { actor, actorSide } = getDuelSideResources(battle);
  // Only living units under the acting side's control can be healed by name; those whose control
  // begins with neutral are left out even on that side.
  const friends = getDuelBattlefieldUnits(battle).filter(
    (unit) =>
      isDuelUnitAlive(unit) && getControllingSide(unit) === actorSide && !unit.control.startsWith('neutral'),
  );
  // The automatic choice must stay first: it is the fallback for the label below and is never
  // closed. A summon with 120 of 100 health is listed with the larger number as its maximum, thus
  // 120/120.
  const targets = [
    { id: '', label: '自动：敌方咒灵优先，否则治疗最危急友方' },
    toPatient(HEAL_SELF, '自己', actor.hp, actor.maxHp),
    ...friends.map(({ id, name, label, hp, maxHp }) =>
      toPatient(id, name || label || '友方召唤物', hp, Math.max(hp, maxHp)),
    ),
  ];
  const aimOf = ({ targetPlan }: HeldCard) => {
    // A plan for oneself is marked by its target and not by a unit id, so it is translated into
    // the id that the option for oneself carries.
    const aimed = targetPlan?.target === 'self' ? HEAL_SELF : targetPlan?.primaryTargetId;
    // The list is built anew at each drawing, so a unit that has fallen since the pick is no
    // longer found, and the label of the automatic choice is shown.
    return (targets.find(({ id }) => id === aimed) ?? targets[0])?.label;
  };
  return { title: '外放目标', kind: 'rct', targets, aimOf };
}

function toPatient(id: string, name: string, hp: number, maxHp: number): Target {
  const label = `${name}（${formatNumber(hp)}/${formatNumber(maxHp)}）`;
  // Someone at full health is closed but remains in the list with the numbers that show why.
  return { id, label, isClosed: !hasDuelMissingHp({ hp, maxHp }) };
}

function renderOption({ id, label, isClosed }: Target): Markup {
  return html`<option value="${id}"${isClosed && html` disabled`}>${label}</option>`;
}

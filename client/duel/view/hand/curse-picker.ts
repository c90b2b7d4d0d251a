// The sheet on which a player says which curses go into 极之番-潘柏.
import { formatNumber } from '../../../../game/base/format.ts';
import { sum } from '../../../../game/base/numbers.ts';
import {
  getMaximumPomberlySelectableUnits,
  resolveMaximumPomberlySelectionAction,
} from '../../../../game/duel/battle/curse-release.ts';
import { getDuelActionEntry } from '../../../../game/duel/hand-card.ts';
import { getDuelResourcePair } from '../../../../game/duel/resources/resource.ts';
import { estimateMaximumPomberlyDamage } from '../../../../game/duel/techniques/finisher.ts';
import type { BattlefieldUnit, DuelBattle, DuelSide } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { getDuelUnitPlacementLabel } from '../panels/unit-labels.ts';

/** Nothing unless it is open for that side. */
export function renderMaximumPomberlySelectionPanel(battle: DuelBattle, side: DuelSide): Markup | undefined {
  // The open picker lives on the battle and belongs to one side. With no picker the comparison
  // sees undefined, which differs from either side, so this one test covers both closed and open
  // for the other side.
  const picker = battle.maximumPomberlySelection;
  if (picker?.side !== side) return undefined;
  const curses = getMaximumPomberlySelectableUnits(battle, side);
  // Filtering the selectable units, not the stored ids, means that an id whose unit can no longer
  // be selected drops out of the count, the sum and the confirm check alike.
  const chosen = curses.filter(({ id }) => picker.selectedUnitIds.includes(id));
  const fusedHp = sum(chosen.map(({ hp }) => hp));
  // If no action can be resolved, an object with just the stored id stands in, so that the entry
  // lookup below still has an id to work from.
  const card = resolveMaximumPomberlySelectionAction(battle) ?? { id: picker.actionId };
  // The estimate is worked out again on each render from the hit points chosen so far. With curses
  // of 40 and 25 chosen, fusedHp is 65. An estimate of 0 leaves its line out.
  const damage = estimateMaximumPomberlyDamage(
    getDuelActionEntry(card),
    getDuelResourcePair(battle, side),
    battle,
    fusedHp,
  );
  return html`<section id="duelCursePicker" class="duel-pomberly-selection-panel enamel" aria-labelledby="duelCursePickerTitle">
    <header>
      <h4 id="duelCursePickerTitle">极之番-潘柏：选择融合对象</h4>
      <p>点击咒灵切换投入；确认后作为一发 AOE 同时命中敌方角色与场上单位。</p>
    </header>
    <div class="duel-pomberly-units">${curses.map((curse) => renderCurse(curse, chosen.includes(curse)))}</div>
    <p class="duel-pomberly-sum">
      <span>已选 <b>${chosen.length} / ${curses.length}</b></span>
      <span>投入体势 <b>${formatNumber(fusedHp)}</b></span>
      ${damage > 0 && html`<span>预计基础伤害 <b>${damage}</b></span>`}
    </p>
    <footer>
      <button type="button" class="plate" data-duel-pomberly-all>投入全部</button>
      <button type="button" class="plate" data-duel-pomberly-cancel>取消</button>
      <button type="button" class="plate" data-duel-pomberly-confirm${chosen.length === 0 && html` disabled`}>确认融合</button>
    </footer>
  </section>`;
}

/**
 * isChosen sets the class, the pressed state and the wording together, so they cannot disagree.
 */
function renderCurse(curse: BattlefieldUnit, isChosen: boolean): Markup {
  // aria-pressed needs the word "false" spelt out, hence String(); elsewhere in this markup a bare
  // false stands for printing nothing. The unit's id in the data attribute tells which curse the
  // button stands for.
  return html`<button type="button" class="duel-pomberly-unit${isChosen ? ' selected' : ''}" data-duel-pomberly-unit="${curse.id}" aria-pressed="${String(isChosen)}">
    <b>${curse.name || curse.label || curse.cardId || '咒灵'}</b>
    <small>${getDuelUnitPlacementLabel(curse)} · 体势 ${formatNumber(curse.hp)}</small>
    <span>${isChosen ? '已投入' : '点击投入'}</span>
  </button>`;
}

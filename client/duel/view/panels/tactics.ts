// The tactic under which the player fights the whole duel. It can be chosen only before the first round.
import { canChooseDuelTactic } from '../../../../game/duel/battle/moves.ts';
import { getDuelControlledSide } from '../../../../game/duel/sides.ts';
import {
  DUEL_TACTICS,
  type DuelTactic,
  getDuelTacticDefinition,
} from '../../../../game/duel/tactics/tactics.ts';
import type { DuelBattle, DuelSide } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';

export function getTacticOf(battle: DuelBattle, side: DuelSide): Readonly<DuelTactic> {
  return getDuelTacticDefinition(side === 'left' ? battle.selectedTactic : battle.opponentTactic);
}

/** A render leaves an open foldout open. Under another id it is a new one, and so shuts when the choice is over. */
export function renderTacticPanel(battle: DuelBattle): Markup {
  const isOpen = battle.round === 0 && !battle.resolved;
  const buttons = DUEL_TACTICS.map((tactic) =>
    renderButton(tactic, battle, html`<b>${tactic.label}</b>${renderEffects(tactic)}`),
  );
  return html`<details class="fold duel-tactic-panel" id="${isOpen ? 'duelTacticChoice' : 'duelTacticChosen'}" ${isOpen && 'open'}>
    <summary>战斗倾向 <small>整场倾向；术式手札才影响当前回合</small></summary>
    <div>${buttons}</div>
  </details>`;
}

/** Stands above the first hand, where it cannot be missed. A wide screen has room for the choice itself. */
export function renderTacticCall(battle: DuelBattle): Markup {
  const { label, description } = getTacticOf(battle, getDuelControlledSide(battle));
  return html`<section class="duel-tactic-call rail" id="duelTacticCall" aria-label="选择战斗倾向">
    <p><b>战斗倾向：${label}</b> <span>只能在第一回合前更改</span> <small>${description}</small></p>
    <button type="button" class="plate" data-duel-open-tactics>更改倾向</button>
    <div>${DUEL_TACTICS.map((tactic) => renderButton(tactic, battle, html`${tactic.label}`))}</div>
  </section>`;
}

/** A line breaks between two effects, never inside one. */
function renderEffects({ description }: DuelTactic): Markup {
  const effects = description.match(/[^，；、]+.?/g) ?? [];
  return html`<small class="said">${effects.map((effect) => html`<span>${effect}</span>`)}</small>`;
}

function renderButton({ id }: DuelTactic, battle: DuelBattle, face: Markup): Markup {
  const isActive = id === getTacticOf(battle, getDuelControlledSide(battle)).id;
  return html`<button type="button" class="duel-tactic ${isActive && 'active'}" data-duel-tactic="${id}"
    aria-pressed="${String(isActive)}" ${!canChooseDuelTactic(battle) && 'disabled'}>${face}</button>`;
}

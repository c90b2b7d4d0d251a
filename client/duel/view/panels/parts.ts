// The few shapes of which the panes are made.
import { clamp } from '../../../../game/base/numbers.ts';
import { getDuelControlledSide, getDuelPerspectiveSideLabel } from '../../../../game/duel/sides.ts';
import { type DuelBattle, type DuelSide, otherSide } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';

/**
 * A value given as markup is passed through as it is; renderFacts measures the length of plain
 * strings only.
 */
export type Fact = readonly [term: string, value: string | Markup];
type PairRow = readonly [term: string, tell: (side: DuelSide) => string | Markup];

/** As a CSS percentage; nothing is a share of 0. */
export function shareOf(value: number, maximum: number): string {
  // 30 of 40 gives 75.0%, and 50 of 40 is held at 100.0%. A maximum of 0 or less gives 0% without
  // dividing.
  return `${maximum > 0 ? (clamp(value / maximum, 0, 1) * 100).toFixed(1) : 0}%`;
}

export function renderBar(value: number, maximum: number): Markup {
  // The share travels in the custom property --v, from which the styles can take the length of the
  // bar.
  return html`<i class="bar" style="--v: ${shareOf(value, maximum)}"></i>`;
}

/** A sentence takes a whole row. */
export function renderFacts(facts: readonly Fact[]): Markup {
  const rows = facts.map(([term, value]) => {
    // Printable ASCII is taken out before counting, so figures and spaces do not make a value
    // long. More than six other characters do: 普通手札上限 8 has exactly six and stays short.
    const isLong = typeof value === 'string' && value.replace(/[ -~]/g, '').length > 6;
    return html`<div class="${isLong && 'whole'}"><dt>${term}</dt><dd>${value}</dd></div>`;
  });
  return html`<dl class="facts">${rows}</dl>`;
}

/** Both sides, row by row, the viewer's own first. */
export function renderPair(battle: DuelBattle, rows: readonly PairRow[]): Markup {
  const own = getDuelControlledSide(battle);
  // Heads and cells are both mapped over this one array, which keeps each column under its own
  // side.
  const sides = [own, otherSide(own)];
  const heads = sides.map((side) => html`<th scope="col">${getDuelPerspectiveSideLabel(side, battle)}</th>`);
  const body = rows.map(
    ([term, tell]) =>
      html`<tr><th scope="row">${term}</th>${sides.map((side) => html`<td>${tell(side)}</td>`)}</tr>`,
  );
  return html`<table class="duel-pair"><thead><tr><td></td>${heads}</tr></thead><tbody>${body}</tbody></table>`;
}

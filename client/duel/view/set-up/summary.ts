// The head of the set-up: two figures and two names across the track. The selects lie unseen over the names.
import { getDuelDisplayGrade, getDuelPowerTierLabel } from '../../../../game/duel/fighters/grades.ts';
import type { DuelCharacterProfile, DuelSide } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { getDuelPerspectiveSideLabel } from '../../runtime/mode.ts';
import { renderFighterFigure, renderFighterName } from '../fighter-marks.ts';

/** The classes of what each side stands on. */
export const GROUNDS: Readonly<Record<DuelSide, string>> = { left: 'enamel', right: 'right night rail' };

export function renderDuelSummary(left: DuelCharacterProfile, right: DuelCharacterProfile): Markup {
  return html`${renderSide(left, 'left')}<b class="duel-versus">VS</b>${renderSide(right, 'right')}`;
}

function renderSide(profile: DuelCharacterProfile, side: DuelSide): Markup {
  return html`<div class="duel-summary-card ${GROUNDS[side]}">
    ${renderFighterFigure(profile)}
    <p>
      <b>${getDuelPerspectiveSideLabel(side)}</b>
      <span class="unseen">${getDuelDisplayGrade(profile)} · </span>${getDuelPowerTierLabel(profile)}
    </p>
    <h2><span class="name">${renderFighterName(profile.name)}</span></h2>
  </div>`;
}

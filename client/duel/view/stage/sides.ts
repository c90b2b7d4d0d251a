// How both fighters stand, at a glance. The opponent is above, the player below, next to his cards.
import { getVisibleDuelBattlefieldUnits } from '../../../../game/duel/field/visible-units.ts';
import { getDuelDisplayGrade } from '../../../../game/duel/fighters/grades.ts';
import { formatSignedDuelDelta } from '../../../../game/duel/resources/log.ts';
import { getDuelResourcePair } from '../../../../game/duel/resources/resource.ts';
import { getDuelControlledSide, getDuelPerspectiveSideLabel } from '../../../../game/duel/sides.ts';
import { type DuelBattle, type DuelSide, otherSide } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { renderFighterFigure, renderFighterName } from '../fighter-marks.ts';
import { renderDuelSpecialCounters } from '../panels/counters.ts';
import { renderInitiativeTag, renderPower, renderStatusTags } from '../panels/resources.ts';
import { getDuelTrialDisplayMeta } from '../panels/trial-texts.ts';
import { renderUnitChip } from '../panels/units.ts';
import { findOpenDomain } from './domain-looks.ts';
import { renderDuelFloatingCombatText } from './floating-text.ts';
import { findRunningSubPhase } from './sub-phase.ts';

/**
 * The controlled side is drawn last and so comes below. Each side is handed the ground it stands
 * on while it has no domain open.
 */
export function renderSides(battle: DuelBattle): Markup {
  const own = getDuelControlledSide(battle);
  return html`<div class="duel-sides" id="duelSides">
    ${renderSide(battle, otherSide(own), 'night rail')}${renderSide(battle, own, 'enamel')}
  </div>`;
}

function renderSide(battle: DuelBattle, side: DuelSide, plainGround: string): Markup {
  const resource = getDuelResourcePair(battle, side);
  const domain = findOpenDomain(battle, side);
  // An open domain replaces the plain ground altogether. For bralvent_pellisord this gives "line
  // deep cut cut-bench"; the colour itself travels separately, in --c.
  const ground = domain ? `line ${domain.isDeep ? 'deep' : ''} cut cut-${domain.cut}` : plainGround;
  const isAbsent = battle.onlineAbsentSides?.includes(side);
  const label = `${getDuelPerspectiveSideLabel(side, battle)}${isAbsent ? '（离线）' : ''}`;
  // A phone has room for the first of these only.
  const [first, ...more] = [domain?.name ?? [], getDuelDisplayGrade(battle[side]).split(' / ')].flat();
  // The styles set a longer name smaller.
  const nameLength = resource.name.replace(/（.+）$/, '').length || 1;
  // Without a domain, the empty array in the list above vanishes in flat(), and the first part of
  // the grade moves up to the front. With one, its name leads and the grade parts follow, each in
  // a span of its own that can be hidden singly. For --n, a closing remark in full-width brackets
  // is not counted, and a name that consists of nothing else counts as 1 instead of 0.
  return html`<section class="duel-side ${ground}" aria-label="${label}" style="--n: ${nameLength}; --c: ${domain?.colour ?? 'none'}">
    ${renderFighterFigure(battle[side])}
    <h2 class="name">${renderFighterName(resource.name)}</h2>
    <p class="duel-who">${label} · ${first}${more.map((word) => html`<span> / ${word}</span>`)}</p>
    <dl class="duel-power">
      <div><dt>体势${renderChange(battle, side, 'hp')}</dt><dd>${renderPower(resource, 'hp', battle)}</dd></div>
      <div><dt>咒力${renderChange(battle, side, 'ce')}</dt><dd>${renderPower(resource, 'ce', battle)}</dd></div>
    </dl>
    ${renderDeeds(battle, side)}${!battle.resolved && renderMarks(battle, side)}
    ${renderDuelFloatingCombatText(battle, side)}
  </section>`;
}

/** What the last round did to this gauge. Cursed energy that was spent and what flowed back stand side by side. */
function renderChange({ lastRoundMemo }: DuelBattle, side: DuelSide, power: 'hp' | 'ce'): Markup | null {
  const change = lastRoundMemo?.[`${side}Change`];
  if (!change) return null;
  // Only cursed energy is split in two. A net change of -30 with 20 regained becomes [-50, 20]:
  // the spending is worked out backwards from the net. If the regained part rounds to 0, the net
  // change stands alone and unrounded.
  const regained = power === 'ce' ? Math.round(change.ceRegained) : 0;
  const parts = regained ? [Math.round(change.ce) - regained, regained] : [change[power]];
  // Parts under 0.05 are left out, so a net gain of 20 that was all regained shows one number and
  // not a zero beside it. If no part remains, the gauge gets no note.
  const told = parts.filter((part) => Math.abs(part) >= 0.05).map(formatSignedDuelDelta);
  return told.length > 0 ? html` <small><span class="unseen">上一回合</span>${told.join(' ')}</small>` : null;
}

/** What the side did in the last round, card by card. */
function renderDeeds(battle: DuelBattle, side: DuelSide): Markup | null {
  const deeds = battle.lastRoundMemo?.[`${side}Deeds`];
  // No record means that there is no last round to tell of, and the line is left out. An empty
  // record is a round in which the side played nothing, and that is said.
  if (!deeds) return null;
  const told = deeds.map(
    ({ label, outcome }) =>
      html`<span class="duel-deed">${label}${outcome && html` <b>${outcome}</b>`}</span> `,
  );
  return html`<p class="duel-memo">${renderInitiativeTag(battle, side)}<span class="unseen">上一回合：</span>${told.length > 0 ? told : '没有出手'}</p>`;
}

/** What does not fit here stands in full in the status pane. */
function renderMarks(battle: DuelBattle, side: DuelSide): Markup {
  const subPhase = findRunningSubPhase(battle);
  // The tag goes to the defender of a running trial only, and only if there are trial texts to
  // take its label from. renderSide skips all these marks once the battle is resolved.
  const accused = subPhase?.type === 'trial' && subPhase.defender === side && getDuelTrialDisplayMeta(battle);
  const units = getVisibleDuelBattlefieldUnits(battle).filter(({ ownerSide }) => ownerSide === side);
  return html`<div class="duel-tags">${[
    accused && html`<span class="duel-status-tag accused">${accused.targetLabel}</span>`,
    renderDuelSpecialCounters(battle, side),
    units.map((unit) => renderUnitChip(unit, battle)),
    renderStatusTags(getDuelResourcePair(battle, side)),
  ]}</div>`;
}

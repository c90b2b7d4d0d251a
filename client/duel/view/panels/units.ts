// Who else stands on the battlefield.
import { formatNumber } from '../../../../game/base/format.ts';
import {
  getVisibleDuelBattlefieldUnits,
  isDuelCursedToolBattlefieldUnit,
} from '../../../../game/duel/field/visible-units.ts';
import { getDuelPerspectiveSideLabel } from '../../../../game/duel/sides.ts';
import type { BattlefieldUnit, DuelBattle, UnitControl } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { renderBar } from './parts.ts';
import { renderDuelResourceBar } from './resources.ts';
import { getDuelUnitPlacementLabel } from './unit-labels.ts';

/**
 * Shows the other units on the battlefield in two forms: a full card in the panel's list and a
 * small chip for use beside a fighter. Both take their name and figure from the same helpers, so a
 * unit looks alike in either. The labels for side, control and figure each ask first whether the
 * unit is a cursed tool, since that answer overrides its control and its placement.
 */
const TITLE = '战场单位 / 咒具 / 式神';

export function renderDuelBattlefieldUnitsPanel(battle: DuelBattle): Markup {
  const units = getVisibleDuelBattlefieldUnits(battle);
  if (units.length === 0)
    return html`<section class="duel-battlefield-units empty">
      <h2>${TITLE}</h2>
      <p class="help">当前没有已显现的咒具、式神、中立单位或内置代打单位。</p>
    </section>`;
  return html`<section class="duel-battlefield-units">
    <h2>${TITLE} <small>${units.length} 个单位显现</small></h2>
    <ul class="duel-battlefield-unit-grid">${units.map((unit) => renderUnitCard(unit, battle))}</ul>
  </section>`;
}

/** As it stands beside the fighter who called it, with the rounds that it has left. */
export function renderUnitChip(unit: BattlefieldUnit, battle: DuelBattle): Markup {
  const name = html`<span>${unit.side === 'neutral' && '中立 '}${nameOf(unit)}</span>`;
  // An expiry of zero or less shows no countdown. A unit that expires after round 7 shows 2 rounds
  // in round 5.
  const rounds = unit.expiresAfterRound > 0 && `（${unit.expiresAfterRound - battle.round}回合）`;
  const hp = html`<small><b>${formatNumber(unit.hp)}</b>${rounds}</small>`;
  return html`<span class="duel-unit-chip">${renderFigure(unit)}${name}${hp}${renderBar(unit.hp, unit.maxHp)}</span>`;
}

/**
 * The gauge is called without a preview, so a card shows only the current HP and never a coming
 * value.
 */
function renderUnitCard(unit: BattlefieldUnit, battle: DuelBattle): Markup {
  return html`<li class="duel-battlefield-unit-card ${unit.side}">
    ${renderFigure(unit)}
    <p>${getDuelUnitSideLabel(unit, battle)} <b>${nameOf(unit)}</b></p>
    <p>单位体势 ${renderDuelResourceBar(unit.hp, unit.maxHp)}</p>
    <p class="help">
      ${getDuelUnitControlLabel(unit)} · ${getDuelUnitPlacementLabel(unit)} · R${unit.spawnedRound} 显现<br>
      基础伤害 ${formatNumber(unit.damage)}；${unit.defeated ? '已被击破' : '仍在场'}
    </p>
  </li>`;
}

/**
 * The Record type demands a label for every UnitControl, so adding a kind of control without one
 * fails the type check.
 */
const CONTROL_LABELS: Readonly<Record<UnitControl, string>> = {
  player_controlled: '友方控制',
  neutral_uncontrolled: '中立失控',
  neutral_berserk: '中立狂暴',
};

function getDuelUnitControlLabel(unit: BattlefieldUnit): string {
  return isDuelCursedToolBattlefieldUnit(unit) ? '自主咒具' : CONTROL_LABELS[unit.control];
}

function getDuelUnitSideLabel(unit: BattlefieldUnit, battle: DuelBattle): string {
  // One mention of the right among the three fields is enough; everything else, a neutral unit
  // without an owner included, counts as left.
  const isRight = [unit.side, unit.ownerSide, unit.controllerSide].includes('right');
  const holder = getDuelPerspectiveSideLabel(isRight ? 'right' : 'left', battle);
  // This must come before the neutral test, or a neutral tool would lose the name of its holder.
  if (isDuelCursedToolBattlefieldUnit(unit)) return `${holder}咒具`;
  return unit.control !== 'player_controlled' || unit.side === 'neutral' ? '中立单位' : `${holder}式神`;
}

/**
 * `||` skips empty strings as well as missing ones, so a blank name gives way to the label and
 * then to the id.
 */
const nameOf = ({ name, label, id }: BattlefieldUnit): string => name || label || id || '未命名单位';

function renderFigure(unit: BattlefieldUnit): Markup {
  return html`<i class="figure ${chooseFigure(unit)}" aria-hidden="true"></i>`;
}

function chooseFigure(unit: BattlefieldUnit): string {
  if (isDuelCursedToolBattlefieldUnit(unit)) return 'blade';
  if (unit.starRagePelldryx) return 'bird';
  // The choice hangs on the wording of the placement label: if the curse zone's name stopped
  // beginning with "咒灵", its units would turn into hounds. A unit's own zone label counts here
  // too.
  return getDuelUnitPlacementLabel(unit).startsWith('咒灵') ? 'curse' : 'hound';
}

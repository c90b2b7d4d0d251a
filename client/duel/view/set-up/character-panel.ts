// Everything that the evaluation found about a fighter. Two of these panels stand side by side, row against row.

import { formatNumber } from '../../../../game/base/format.ts';
import { clamp } from '../../../../game/base/numbers.ts';
import type { CombatAxis } from '../../../../game/character/mechanism-cards.ts';
import {
  renderCharacterPanelStatMarkup,
  renderCharacterRankReferenceTable,
} from '../../../../game/character/panel-stats.ts';
import { formatDuelProfileSpecialTerms } from '../../../../game/duel/fighters/evaluation/special-terms.ts';
import {
  getDuelDisplayGrade,
  getDuelPoolLabel,
  getDuelPowerTierLabel,
} from '../../../../game/duel/fighters/grades.ts';
import type { BaseStat, DuelCharacterProfile, DuelSide } from '../../../../game/duel/types.ts';
import { html, Markup } from '../../../page/markup.ts';
import { GROUNDS } from './summary.ts';

/**
 * The order here is the order of the rows in the panel. Each key also has to exist in the
 * profile's baseStats and, with "Score" appended, in its raw scores, because renderStat looks up
 * both: 'body' reads baseStats.body and raw.bodyScore.
 */
export const STATS: readonly (readonly [BaseStat, label: string])[] = [
  ['cursedEnergy', '咒力总量'],
  ['control', '咒力操纵'],
  ['efficiency', '咒力效率'],
  ['body', '体质'],
  ['martial', '体术'],
  ['talent', '悟性'],
];
export const AXES: readonly (readonly [CombatAxis, label: string])[] = [
  ['vesk', '玄契'],
  ['body', '肉体'],
  ['insight', '悟性'],
  ['build', '构筑'],
];
/**
 * The score at which a stat's bar is full; a higher one still prints its own number but fills no
 * further.
 */
const HIGHEST_SCORE = 12;

export function renderDuelCharacterCard(
  profile: DuelCharacterProfile,
  sideLabel: string,
  side: DuelSide = 'left',
): Markup {
  // The side picks nothing but the ground classes; all figures come from the profile. Empty texts
  // get a word of their own, so that no row collapses and the two panels stay level.
  return html`<article class="duel-fighter ${GROUNDS[side]}">
    <header class="unseen"><p>${sideLabel}</p><h3>${profile.name}</h3></header>
    <ul class="duel-fighter-chips">
      <li class="grade">${getDuelDisplayGrade(profile)}</li>
      <li class="unseen">${getDuelPowerTierLabel(profile)}</li>
      <li>${getDuelPoolLabel(profile)}</li>
      <li class="power-unit">战力 <b>${profile.combatPowerUnit.label}</b></li>
      <li class="disruption">扰动 ${profile.disruptionUnit.label}</li>
    </ul>
    ${STATS.map(([stat, label]) => renderStat(profile, stat, label))}
    <dl>
      <div><dt>四轴</dt><dd>${renderAxes(profile)}</dd></div>
      <div><dt>特质</dt><dd>${formatDuelList(profile.innateTraits)}</dd></div>
      <div><dt>术式/强度</dt><dd>${profile.techniqueText}</dd></div>
      <div><dt>领域</dt><dd>${profile.domainProfile || '未记录'}</dd></div>
      <div><dt>装备/<wbr>外部资源</dt><dd>${formatDuelList([...profile.loadout, profile.externalResource])}</dd></div>
      <div><dt>特殊词条</dt><dd>${formatDuelProfileSpecialTerms(profile) || '无'}</dd></div>
      <div class="debug-only"><dt>机制标签</dt><dd>${formatDuelList(profile.flags)}</dd></div>
      <div><dt>说明</dt><dd>${profile.notes || '无'}</dd></div>
    </dl>
  </article>`;
}

export function renderDuelCharacterRankReferenceTable(): Markup {
  return new Markup(renderCharacterRankReferenceTable({ className: 'duel-rank-reference fold' }));
}

function renderStat({ baseStats, raw }: DuelCharacterProfile, stat: BaseStat, label: string): Markup {
  const score = raw[`${stat}Score`];
  const box = renderCharacterPanelStatMarkup(label, baseStats[stat], score, { className: 'duel-stat' });
  // The bar's width in whole percent: a score of 9 gives 9 / 12, so 75%. The clamp holds a score
  // of 15 at 100% and a negative one at 0%, while the box beside it receives the score unclamped.
  const share = Math.round(clamp(score / HIGHEST_SCORE, 0, 1) * 100);
  return html`<div style="--v: ${share}%">${new Markup(box)}</div>`;
}

function renderAxes({ axes }: DuelCharacterProfile): Markup[] {
  // The stroke goes before each axis but the first, where index > 0 is false and the template gets
  // false instead of markup.
  return AXES.map(
    ([axis, label], index) =>
      html`${index > 0 && html`<span class="duel-axis-stroke"> / </span>`}<span class="duel-axis">${label} ${formatNumber(axes[axis])}</span>`,
  );
}

/**
 * Empty entries are dropped before joining, so a fighter without an external resource leaves no
 * dangling separator: ['a', '', 'b'] becomes 'a、b'. A list with nothing left reads 无.
 */
const formatDuelList = (list: readonly string[]): string => list.filter(Boolean).join('、') || '无';

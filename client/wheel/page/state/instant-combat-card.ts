// The card that tells how strong the character of this life is in a fight right now.
import { formatNumber } from '../../../../game/base/format.ts';
import { clamp } from '../../../../game/base/numbers.ts';
import type { CombatAxis } from '../../../../game/character/mechanism-cards.ts';
import {
  formatInstantVisibleGradeLabel,
  type InstantCombatProfile,
} from '../../../../game/life-wheel/strength/combat-profile.ts';
import { html, type Markup } from '../../../page/markup.ts';

/**
 * The axes are drawn in this order. Each axis is the key by which renderInstantCombatProfile finds
 * its score in axisScores100, while label and note are only shown.
 */
const AXES: readonly { axis: CombatAxis; label: string; note: string }[] = [
  { axis: 'vesk', label: '玄契', note: '咒力总量为底，操纵/效率放大或衰减。' },
  { axis: 'body', label: '肉体', note: '体质为底，体术决定兑现。' },
  { axis: 'insight', label: '悟性', note: '学习理解与复杂构筑兑现。' },
  { axis: 'build', label: '构筑', note: '术式、领域、反领域、咒具和特性。' },
];

/** Empty without a profile. */
export function renderInstantCombatProfile(profile: InstantCombatProfile | null | undefined): Markup {
  if (!profile) return html``;
  const { combatPowerUnit: unit, disruptionUnit: disruption, curseAgeGrowth: growth } = profile;
  // The last row is there only when curse growth applies; otherwise an empty list is spread and
  // the card has seven rows instead of eight.
  const facts: readonly (readonly [term: string, value: string])[] = [
    ['显性', formatInstantVisibleGradeLabel(profile)],
    ['单位', `${unit.label}（${unit.band}）`],
    ['扰动', `${disruption.label}（${disruption.band}）`],
    ['池', profile.pool.label],
    ['置信度', profile.confidence.label],
    ['时间点', profile.stage.label],
    ['咒具', profile.loadout.label],
    ...(growth.applies ? [['咒灵成长', growth.label] as const] : []),
  ];
  // The lists of win paths, risks and tags may be empty. Joining an empty list gives an empty
  // string, which is falsy, so the text after || takes its place and no note stands without
  // content.
  return html`<div class="instant-combat-card">
    <div class="instant-combat-head"><span>即时战力</span><strong>${formatNumber(profile.instantPowerScore100)}</strong></div>
    <dl class="instant-meta">${facts.map(([term, value]) => html`<div><dt>${term}</dt><dd>${value}</dd></div>`)}</dl>
    ${AXES.map(({ axis, label, note }) => renderAxis(label, note, profile.axisScores100[axis]))}
    ${renderNote('胜路：', profile.winPaths.join('；') || '暂无明显胜路')}
    ${renderNote('风险：', profile.risks.join('；') || '暂无主要风险')}
    ${renderNote('机制：', profile.tags.join(' / ') || '无')}
  </div>`;
}

/**
 * Only the bar is held between 0 and 100, since a width outside that range would not fit its
 * frame. The number is shown as it is: a score of 120 draws a full bar at 100% beside the
 * formatted 120.
 */
function renderAxis(label: string, note: string, score: number): Markup {
  return html`<div class="score-line instant-axis"><span>${label}</span>
    <div class="bar"><i style="width:${clamp(score, 0, 100)}%"></i></div><strong>${formatNumber(score)}</strong></div>
    <p class="score-note">${note}</p>`;
}

/**
 * The label brings its own colon, and the caller has already put a fallback in place of empty
 * text.
 */
function renderNote(label: string, text: string): Markup {
  return html`<p class="score-note"><strong>${label}</strong>${text}</p>`;
}

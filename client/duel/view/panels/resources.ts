// All that both sides have left and all that lies on them, and what the last round did to it.

import { formatNumber, formatPercent } from '../../../../game/base/format.ts';
import { isCounterStatus } from '../../../../game/duel/atomic-runtime/tools/counters.ts';
import { getDuelDisplayGrade } from '../../../../game/duel/fighters/grades.ts';
import { getDuelSelectedResourcePreview } from '../../../../game/duel/hand/play/forecast.ts';
import { getDuelResourcePair } from '../../../../game/duel/resources/resource.ts';
import {
  formatDuelPreventedDamageSummary,
  formatDuelStatusEffectLabel,
} from '../../../../game/duel/round/memo.ts';
import type { DuelBattle, DuelDomainGauge, DuelResource, DuelSide } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { renderFighterName } from '../fighter-marks.ts';
import { fillPlace } from '../places.ts';
import { renderDuelSpecialCounters } from './counters.ts';
import { renderBar, renderPair, shareOf } from './parts.ts';

/**
 * Turns a battle into markup for both sides' gauges and marks and for the memo of the last round,
 * and keeps nothing between calls. A panel row pairs a term with a function of the side, and
 * renderPair is given the whole list to lay out. Power gauges pass through renderPower, which
 * looks up what the picked cards would leave, into renderDuelResourceBar, which draws the figure,
 * the limit and any coming value. The tag renderers feed the status row here and are exported for
 * use on their own.
 */
export function renderDuelResourcePanel(battle: DuelBattle): Markup {
  // The resource is looked up only when a side is asked for, so one `tell` serves both columns.
  // `as const` keeps the result a pair of term and function instead of a loose array.
  const row = (term: string, tell: (resource: DuelResource) => string | Markup) =>
    [term, (side: DuelSide) => tell(getDuelResourcePair(battle, side))] as const;
  // While the battle runs, these two stand above every pane.
  const powers = [
    row('体势', (resource) => renderPower(resource, 'hp', battle)),
    row('咒力', (resource) => renderPower(resource, 'ce', battle)),
  ];
  return html`<section class="duel-resource-panel">
    <h2>状态栏</h2>
    ${renderPair(battle, [
      row(
        '角色',
        ({ name, side }) =>
          html`<b class="name">${renderFighterName(name)}</b><br>${getDuelDisplayGrade(battle[side])}`,
      ),
      ...(battle.resolved ? powers : []),
      row('咒力回流', ({ ceRegen }) => html`<b>+${formatNumber(ceRegen)}</b> / 回合`),
      row('咒力稳定', ({ stability }) => html`<b>${formatPercent(stability)}</b>`),
      row('领域负荷', ({ domain }) => renderDomainLoad(domain)),
      row('状态', (resource) => renderMarks(resource, battle)),
    ])}
  </section>`;
}

/**
 * The row functions build their keys from the side, as in `leftMiss` or `rightDelta`, so the memo
 * must hold one field per side under each suffix. The guests' place below is filled only when
 * there is a memo.
 */
export function renderDuelRoundMemoPanel(battle: DuelBattle): Markup {
  const memo = battle.lastRoundMemo;
  if (!memo)
    return html`<aside class="duel-round-memo"><h2>上一回合纪要</h2><p class="help">暂无上一回合纪要。</p></aside>`;
  return html`<aside class="duel-round-memo">
    <h2>上一回合纪要 · R${formatNumber(memo.round)}</h2>
    ${renderPair(battle, [
      ['攻击', (side) => memo[`${side}Miss`]],
      ['变化', (side) => renderChanges(memo[`${side}Delta`])],
      ['抵消伤害', (side) => formatDuelPreventedDamageSummary(memo[`${side}Mitigation`])],
      ['异常', (side) => memo[`${side}Statuses`].join('、') || '无新增'],
    ])}
    ${fillPlace('roundOutcome', battle)}
  </aside>`;
}

/** A change breaks only where the column is too narrow for it, and then before its figure. */
function renderChanges(changes: string): Markup {
  // The lookbehind cuts after a comma and leaves it on its phrase; the lookahead cuts before a
  // sign and leaves it on its figure. "体势-12，咒力+5" thus gives two phrases, and the first splits
  // into "体势" and "-12，".
  const phrases = changes.split(/(?<=，)/).map((phrase) => {
    const [name, ...figures] = phrase.split(/(?=[+-])/);
    return html`<span>${name}${figures.map((figure) => html`<wbr>${figure}`)}</span>`;
  });
  return html`<div class="duel-changes">${phrases}</div>`;
}

/** HP or CE, and where the blood cards that are picked would leave it. */
export function renderPower(resource: DuelResource, kind: 'hp' | 'ce', battle: DuelBattle): Markup {
  // Without a preview this is undefined, so the default parameter of renderDuelResourceBar takes
  // the current value and no arrow appears.
  const preview = getDuelSelectedResourcePreview(resource, battle)?.[kind];
  return renderDuelResourceBar(resource[kind], kind === 'hp' ? resource.maxHp : resource.maxCe, preview);
}

export function renderDuelResourceBar(value: number, maximum: number, preview = value): Markup {
  const figure = formatNumber(value);
  // A difference below 0.05 counts as no change: 40 against 40.04 leaves this empty, which adds
  // nothing to the length test and leads to the plain bar.
  const coming = Math.abs(preview - value) < 0.05 ? '' : formatNumber(preview);
  // A boss's thousands, or two numbers with decimals, would run into the next gauge.
  const isLong = figure.length > 5 || maximum >= 1000 || figure.length + coming.length > 8;
  // A figure of five characters passes the first test alone, but with a coming one of four it
  // makes nine, which is over eight, and so gets the long class even under a small maximum.
  const now = isLong ? html`<b class="long">${figure}</b>` : html`<b>${figure}</b>`;
  // A maximum of zero is replaced by the value in the text only; the bar still receives the zero.
  const limit = html`<span class="limit"> / ${formatNumber(maximum || value)}</span>`;
  if (!coming) return html`${now}${limit}${renderBar(value, maximum)}`;
  const change = preview > value ? 'preview-gain' : 'preview-loss';
  // `--v` takes the lower share and `--to` the higher, whichever way the change goes, and only the
  // class tells gain from loss. A fall from 60 to 45 of 100 gives the share of 45 and then that of
  // 60.
  const span = `--v: ${shareOf(Math.min(value, preview), maximum)}; --to: ${shareOf(Math.max(value, preview), maximum)}`;
  return html`${now}<span class="preview-value"> → ${coming}</span>${limit}<i class="bar ${change}" style="${span}"></i>`;
}

/** Nothing before the first contest. */
export function renderInitiativeTag({ initiativeState: contest }: DuelBattle, side: DuelSide): Markup | null {
  if (!contest) return null;
  const role = contest.firstSide === side ? 'first' : 'second';
  const { label, detail } = INITIATIVE_ROLES[role];
  const bid = contest[`${side}Investment`];
  // A bid of zero is left out here and in the tag. With a bid of 5 in round 3, the side that goes
  // first reads "第3回合先手，投入 5 体势" and its tag ends in "-5".
  const when = `第${contest.round}回合${label}${bid > 0 ? `，投入 ${formatNumber(bid)} 体势` : ''}`;
  return html`<span class="duel-status-tag initiative-${role}" data-duel-initiative-status="${role}" title="${when}：${detail}" aria-label="${when}，${detail}">${label}${bid > 0 && ` -${formatNumber(bid)}`}</span>`;
}

export function renderStatusTags({ statusEffects }: DuelResource): Markup[] {
  return statusEffects.map((status) => {
    // Only a counter status shows a number, and one without a value shows zero.
    const count = isCounterStatus(status) && html` <b>${formatNumber(status.value ?? 0)}</b>`;
    return html`<span class="duel-status-tag condition">${formatDuelStatusEffectLabel(status)}${count}</span>`;
  });
}

/**
 * The keys are also the role strings that go into the class and the data attribute. The
 * percentages are fixed text, not read from the battle, so a change to the rule has to be repeated
 * here.
 */
const INITIATIVE_ROLES = {
  first: { label: '先手', detail: 'CE消耗-5%' },
  second: { label: '后手', detail: '承伤-10%' },
};

function renderDomainLoad({ active, load, threshold }: DuelDomainGauge): Markup {
  const figures = html`<b>${formatNumber(load)} / ${formatNumber(threshold)}</b>`;
  // The test is on the threshold, not on the load: a threshold of zero means that there is no
  // gauge to speak of, whatever `active` says.
  const text = threshold ? html`${active ? '维持中' : '未展开'} · ${figures}` : '无领域负荷';
  return html`${text}${renderBar(load, threshold)}`;
}

function renderMarks(resource: DuelResource, battle: DuelBattle): Markup {
  // "无" answers for the initiative and status tags alone. The special counters are added after the
  // test, so they can stand beside it.
  const tags = html`${renderInitiativeTag(battle, resource.side)}${renderStatusTags(resource)}`;
  return html`<div class="duel-tags">${tags.text ? tags : '无'}${renderDuelSpecialCounters(battle, resource.side)}</div>`;
}

// 卡牌详情: all that does not fit on a ticket. It opens from the stub, over the two fighters, so no ticket moves.
import { formatNumber } from '../../../../game/base/format.ts';
import { SHOWN_TAGS } from '../../../../game/duel/cards/copy.ts';
import type { HandCardView } from '../../../../game/duel/hand/cards/view-model.ts';
import type { DuelAction, UnitControl } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { getDuelSummonPlacementLabel } from '../panels/unit-labels.ts';
import { getDuelCardNumericBrief } from './card-numbers.ts';
import { getDuelReadableEffectPreview } from './readable.ts';

/**
 * The panel is a native details element, so the browser opens and closes it without a script. The
 * shared name "duel-card" ties the panels of the hand into one group, in which opening one closes
 * the one that was open. The status markup comes from the caller, which can put the same line on
 * the ticket's face.
 */
export function renderDuelCardDetails(view: HandCardView, action: DuelAction, status: Markup): Markup {
  // These five lists fill the five sections below. The first two each gain a row made in this
  // module, the summon line and the numeric brief.
  const { descriptions, numbers, statuses, conditions, risks } = getDuelReadableEffectPreview(view, action);
  return html`<details class="duel-card-details" name="duel-card">
    <summary aria-label="卡牌详情：${view.displayName}"><span>卡牌</span>详情</summary>
    <div class="enamel" tabindex="0" role="group" aria-label="${view.displayName}">
      <header>
        <h4>${view.displayName} <small>${view.subtitle}</small></h4>
        <p><span>实付咒力：${formatNumber(view.ceCost)}</span><span>类型：${view.cardTypeLabel}</span><span>风险：${view.riskLabel}</span>${renderTagLine(view, action)}${status}</p>
      </header>
      ${renderDuelReadableSection('效果说明', [...descriptions, renderDuelSummonInlinePreview(action)])}
      ${renderDuelReadableSection('数值预览', [...numbers, getDuelCardNumericBrief(view)])}
      ${renderDuelReadableSection('状态变化', statuses)}
      ${renderDuelReadableSection('适用条件', conditions)}
      ${renderDuelReadableSection('风险说明', risks)}
      ${state.debugMode && renderDuelDeveloperDetails(view)}
    </div>
  </details>`;
}

/**
 * An empty string is passed through as it is, so a row with nothing to say leaves no empty bullet.
 * The heading is printed even when no row remains.
 */
function renderDuelReadableSection(title: string, rows: readonly (string | Markup)[]): Markup {
  const items = rows.map((row) => row && html`<li>${row}</li>`);
  return html`<section class="duel-card-detail-section"><h5>${title}</h5><ul>${items}</ul></section>`;
}

/** A tag such as "medium" or "ten_shadows", which is there for the rules. */
const RULE_KEY = /^[a-z][a-z\d_]*$/;

/** Where the card's copy chooses no tag for players, the card's own are shown. */
function renderTagLine({ uiTags, tags }: HandCardView, action: DuelAction): Markup {
  // Empty tags are dropped before joining, and a list with nothing left reads 未标记 instead of a
  // blank.
  const line = (list: readonly string[]) => list.filter(Boolean).join(' / ') || '未标记';
  // The order decides: the view's uiTags are tried first, then the action's tags, both without
  // rule keys. With uiTags ["medium"] and action tags ["近战", "ten_shadows"], the lists become []
  // and ["近战"], so 近战 is shown.
  const readable = [uiTags, action.tags ?? []].map((list) => list.filter((tag) => !RULE_KEY.test(tag)));
  const shown = readable.find((list) => list.length > 0) ?? [];
  // The tooltip holds the view's own tags unfiltered and uncut, rule keys included. Only the
  // visible text is limited to SHOWN_TAGS.
  return html`<span title="${line(tags)}">标签：${line(shown.slice(0, SHOWN_TAGS))}</span>`;
}

/**
 * The Record type makes the compiler ask for a label whenever UnitControl gains a value. At run
 * time a value without a label is printed as it stands.
 */
const CONTROL_LABELS: Readonly<Record<UnitControl, string>> = {
  player_controlled: '友方',
  neutral_uncontrolled: '中立失控',
  neutral_berserk: '中立狂暴',
};

/**
 * Returns an empty string for an action that summons nothing, which the section then leaves out.
 */
function renderDuelSummonInlinePreview({ summonSpec: spec, unitStats }: DuelAction): Markup | '' {
  if (!spec) return '';
  // The action's unitStats replace those of the spec as a whole; the two are not merged field by
  // field.
  const { maxHp, currentHp, damage } = unitStats ?? spec.unitStats ?? {};
  // Written with || so that a maxHp of 0 also falls through to currentHp.
  const hp = maxHp || currentHp || 0;
  const { durationRounds = 0, control } = spec;
  // False entries are filtered out before joining. The damage shares an entry with the hit points,
  // so at 0 hit points both vanish, and a duration of 0 prints no rounds.
  const facts = [
    spec.unitName || spec.unitCardId || '召唤单位',
    control ? (CONTROL_LABELS[control] ?? control) : '控制未定',
    getDuelSummonPlacementLabel(spec),
    hp > 0 && `体势 ${formatNumber(hp)}｜伤害 ${formatNumber(damage)}`,
    durationRounds > 0 && `${formatNumber(durationRounds)} 回合`,
  ];
  return html`<b>召唤</b> ${facts.filter(Boolean).join('｜')}`;
}

/**
 * Values come from view.debug first, and where a row names a second source, from the view itself.
 * Empty lists read "none" or "normal". effectTags may be absent, whereas mechanicIds and contexts
 * must be arrays, because join is called on them directly.
 */
function renderDuelDeveloperDetails(view: HandCardView): Markup {
  const { debug } = view;
  const rows = [
    ['cardId（卡牌ID）', debug.cardId],
    ['actionId（来源动作ID）', debug.actionId || view.actionId],
    ['mechanicIds（机制ID）', debug.mechanicIds.join(' / ') || 'none'],
    ['contexts（允许场景）', debug.contexts.join(' / ') || 'normal'],
    ['longEffect（长效果）', view.longEffect],
    ['flavorLine（风味文本）', view.flavorLine],
    ['actionId（动作ID）', debug.actionId || view.actionId],
    ['cardType（卡牌类型）', debug.cardType],
    ['rarity（稀有度）', debug.rarity],
    ['effectTags（效果标签）', debug.effectTags?.join(' / ') || 'none'],
    ['status（状态）', debug.status || view.status],
    ['copyStatus（文案状态）', view.copyStatus],
    ['source（来源）', debug.source || view.source],
    ['weight（权重）', debug.weight],
  ];
  return html`<details class="duel-card-debug">
    <summary>调试信息（仅开发模式）</summary>
    <dl>${rows.map(([label, value]) => html`<dt>${label}</dt><dd>${value || 'n/a'}</dd>`)}</dl>
  </details>`;
}

// The picks of this turn, with the two buttons that take them back. They lie in the tray, under the thumb.
import { currentHandRules } from '../../../../game/duel/hand/state/rules.ts';
import { isBlimmerathProxyActive } from '../../../../game/duel/sides.ts';
import type { DuelBattle, SelectedHandEntry } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { formatRoughly } from './card-numbers.ts';
import { isActivityTactic } from './skin-category.ts';
import type { Turn } from './turn.ts';

/**
 * Both buttons depend on the last pick: without one, or once the turn is locked, they are
 * disabled. The undo button names that pick, so the player sees what will be taken back.
 */
export function renderToolbar({ picks, isLocked }: Turn): Markup {
  const last = picks.at(-1);
  // Activity tactics are left out of the list only. With 3 picks of which one is such a tactic,
  // the heading counts 3 and the list has 2 rows.
  const cards = picks.filter(({ action }) => !isActivityTactic(action));
  const disabled = (!last || isLocked) && html` disabled`;
  return html`<section class="duel-action-toolbar">
    <div class="duel-selected-hand-summary">
      <h3>已选择手札：${picks.length} / ${currentHandRules().maxSelections}</h3>
      ${cards.length > 0 && html`<ol>${cards.map(renderPick)}</ol>`}${!last && html`<p>尚未选择本回合手札</p>`}
    </div>
    <div class="duel-hand-control-buttons">
      <button type="button" class="plate" data-duel-hand-undo${disabled}>${last ? html`撤销：<span>${last.label || last.actionId}</span>` : '撤销上一张'}</button>
      <button type="button" class="plate" data-duel-hand-clear${disabled}>清空选择</button>
    </div>
  </section>`;
}

/**
 * The first case that applies wins: discards, then the proxy, then the lock, then the picks. The
 * notices use this text too, for the proxy's barrier and for the spoken answer while cards must be
 * discarded.
 */
export function getSelectionHint(battle: DuelBattle, turn: Turn): string {
  const hasPicks = turn.picks.length > 0;
  if (turn.toDiscard > 0)
    return `手牌超过上限，请先弃置 ${turn.toDiscard} 张。弃牌范围包含原有手牌与本轮新增手牌。`;
  if (isBlimmerathProxyActive(battle, turn.side))
    return '布丽默拉已经接管行动；手牌区每回合后台随机锁定，由布丽默拉自行行动。';
  if (turn.isLocked) return '联机行动已锁定；等待对方锁定或结算。';
  if (turn.endsByLock)
    return hasPicks
      ? '可以锁定行动；若继续选择手札，主要受咒力和状态限制。'
      : '未选择手札时也可以锁定待机，用于咒力归零或没有可用手札的回合。';
  return hasPicks
    ? '可以执行回合，也可以继续选择咒力足够且状态允许的手札。'
    : '未选择手札时将以 0 咒力待机行动推进回合。';
}

/**
 * The index starts at 0 and counts the listed rows, so the first row reads 1.
 */
function renderPick({ label, actionId, ceCost }: SelectedHandEntry, index: number): Markup {
  return html`<li><b>${index + 1}</b> ${label || actionId} CE ${formatRoughly(ceCost)}</li>`;
}

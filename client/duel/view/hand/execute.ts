// The button that ends the turn. It stands twice, in the hand and under a phone's thumb; the styles make one of
// them the edge. Standing by is never yellow: then the edge says what to do, and its button stands aside.
import { getActiveDuelHandLockMessage } from '../../../../game/duel/sides.ts';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { formatRoughly } from './card-numbers.ts';
import { readTurn, type Turn } from './turn.ts';

/**
 * Both buttons are drawn from this one state, so their text, hint and disabled flag agree.
 */
export interface ExecuteControlState {
  /** Of the main button. */
  id: 'duelOnlineLockFromHandBtn' | 'duelAutoRunBtn';
  /**
   * Also the accessible name of the compact button.
   */
  buttonText: string;
  /** What a press will do. */
  resolveHint: string;
  /**
   * True while the battle runs by itself, once it is resolved, and once this turn is locked.
   */
  disabled: boolean;
}

/**
 * A caller that has already read the turn passes it in, so that control and edge rest on the same
 * reading; otherwise it is read here.
 */
export function getDuelTurnExecuteControlState(
  battle: DuelBattle,
  turn = readTurn(battle),
): ExecuteControlState {
  return {
    id: turn.endsByLock ? 'duelOnlineLockFromHandBtn' : 'duelAutoRunBtn',
    buttonText: labelOf(turn, battle.autoRunning),
    resolveHint: hintOf(turn),
    disabled: battle.autoRunning || battle.resolved || turn.isLocked,
  };
}

export function renderDuelTurnExecuteControl(battle: DuelBattle, turn = readTurn(battle)): Markup {
  const control = getDuelTurnExecuteControlState(battle, turn);
  // Only this button gets the id. The compact one is marked with a data attribute instead, since
  // an id may stand only once in a page.
  return html`<div class="duel-hand-execute-control">
    <p class="duel-action-hint">${control.resolveHint}</p>
    ${renderEdge(battle, turn, control, 'duel-main-edge', html`id="${control.id}"`)}
  </div>`;
}

export function renderDuelCompactTurnExecuteButton(battle: DuelBattle): Markup {
  const turn = readTurn(battle);
  const control = getDuelTurnExecuteControlState(battle, turn);
  const marks = html`class="duel-native-lock-button" data-duel-compact-execute aria-label="${control.buttonText}"`;
  return renderEdge(battle, turn, control, 'duel-compact-edge', marks);
}

function renderEdge(
  battle: DuelBattle,
  turn: Turn,
  { buttonText, resolveHint, disabled }: ExecuteControlState,
  place: string,
  marks: Markup,
): Markup {
  // A press would only stand by when cards must go first or nothing is picked. With 2 picks and 1
  // card to discard the edge shows the discard prompt; with 2 picks and none to discard it shows
  // the price. A disabled button never stands aside, and without picks its line stays empty.
  const standsBy = !disabled && (turn.toDiscard > 0 || turn.picks.length === 0);
  return html`<div class="edge duel-turn-edge ${place}${standsBy ? ' aside' : ''}">
    <button type="button" ${marks} title="${resolveHint}"${disabled && html` disabled`}>${buttonText}</button>
    <p>${standsBy ? renderPrompt(battle, turn) : turn.picks.length > 0 && renderPrice(turn)}</p>
  </div>`;
}

/**
 * Discarding comes before the lock message, because toDiscard is tested first.
 */
function renderPrompt(battle: DuelBattle, { toDiscard, side }: Turn): Markup {
  if (toDiscard > 0) return html`请先弃置 <b>${toDiscard}</b> 张`;
  return getActiveDuelHandLockMessage(battle, side) ? html`本回合不能出牌` : html`请选择手札`;
}

function renderPrice({ pickedCe, ceLeft }: Turn): Markup {
  return html`已选 CE：${formatRoughly(pickedCe)}<br>预计剩余：${formatRoughly(ceLeft)}`;
}

/**
 * The order of the tests is the rule. A locked turn wins over everything, and an overflowing hand
 * wins over the picks: with 2 cards too many the label announces 2 discards and standing by, even
 * if cards are picked. endsByLock is tested before isRunning, so a turn that ends by lock never
 * shows the running text.
 */
function labelOf({ isLocked, endsByLock, toDiscard, picks }: Turn, isRunning: boolean): string {
  if (isLocked) return '已锁定，等待对手';
  if (toDiscard > 0) return `自动弃牌 ${toDiscard} 张并${endsByLock ? '锁定待机' : '待机'}`;
  if (endsByLock) return picks.length > 0 ? '锁定行动' : '锁定待机';
  if (isRunning) return '生成阶段中...';
  return picks.length > 0 ? '执行回合' : '待机过回合';
}

/**
 * Follows the order of labelOf, so that hint and label describe the same case. There is no running
 * case here; the hint then still depends on the picks.
 */
function hintOf({ isLocked, endsByLock, toDiscard, picks }: Turn): string {
  if (isLocked) return '联机行动已锁定；等待对方锁定后结算。';
  if (toDiscard > 0)
    return endsByLock
      ? '手牌超过上限；点击后会自动弃掉低优先级手牌，并以待机行动锁定本回合。'
      : '手牌超过上限；点击后会自动弃掉低优先级手牌并以待机行动推进，避免连续测试卡住。';
  if (picks.length > 0)
    return endsByLock
      ? '锁定后会提交到新版联机回合状态，不会触发单人结算。'
      : '将按顺序结算已选手札；普通出牌以咒力预算为主。';
  return `当前没有选择手札；将以 0 咒力待机行动${endsByLock ? '锁定本回合' : '推进回合'}，避免流程卡死。`;
}

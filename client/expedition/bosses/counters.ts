// A boss's tactic cards are not shown in the hand. Each is a button of its panel.
import { getScenarioCardGate } from '../../../game/duel/battle/moves.ts';
import { canSelectDuelHandCandidate } from '../../../game/duel/hand/play/check.ts';
import { getActionId, getDuelActionEntry } from '../../../game/duel/hand-card.ts';
import type { DuelBattle, HandCard } from '../../../game/duel/types.ts';
import { selectDuelAction } from '../../duel/view/controls/battle-controls.ts';
import { move } from '../../duel/view/controls/control.ts';
import { readTurn } from '../../duel/view/hand/turn.ts';
import { html, type Markup } from '../../page/markup.ts';

export interface CounterLook {
  /** Of the family's own attribute, `data-duel-…-counter-action`. */
  family: string;
  kicker: string;
}

export const COUNTER_CONTROL = move(
  '[data-boss-counter]',
  (battle, { dataset }) => selectDuelAction(battle, { actionId: dataset.bossCounter ?? '' }),
  '.boss-panel',
);

/** A chosen answer is taken back in the hand's tray, like any other pick. */
export function renderCounter(battle: DuelBattle, card: HandCard, { family, kicker }: CounterLook): Markup {
  const id = getActionId(card);
  const { label, description = '' } = getDuelActionEntry(card);
  const [standing, reason] = judgeCounter(battle, card);
  return html`<button type="button" class="boss-counter is-${standing}" data-boss-counter="${id}"
    data-duel-${family}-counter-action="${id}" aria-pressed="${String(standing === 'selected')}" ${standing !== 'available' && 'disabled'}>
    <small>${kicker}</small>
    <b>${label || '观察后应对'}</b>
    <span class="boss-summary">${description.replace(SLOT_NOTE, '')}</span>
    <em class="boss-reason">${reason}</em>
  </button>`;
}

/** The heading above the buttons says it once for all. */
const SLOT_NOTE = /\s*占用1个出牌位，不计入手牌上限。?\s*$/;

function judgeCounter(battle: DuelBattle, card: HandCard): ['selected' | 'available' | 'blocked', string] {
  const { picks, isLocked, toDiscard } = readTurn(battle);
  if (picks.some((pick) => getActionId(pick) === getActionId(card))) return ['selected', '已选为本回合互动'];
  if (isLocked) return ['blocked', '联机行动已锁定'];
  if (toDiscard > 0) return ['blocked', '请先完成弃牌'];
  const gate = getScenarioCardGate(battle, card);
  if (!gate.available) return ['blocked', gate.reason || '当前不可用'];
  const { ok, reason } = canSelectDuelHandCandidate(
    card,
    battle.resourceState.p1,
    battle.resourceState.p2,
    battle,
  );
  return ok ? ['available', '可用 · 点击选择互动'] : ['blocked', reason || '当前不可用'];
}

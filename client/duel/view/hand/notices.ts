// What the hand has to say this turn. What holds all turn stands above the tickets; what a press brings about is
// said where it moves none of them.
import { tellDiscardsLeft } from '../../../../game/duel/battle/moves.ts';
import { currentHandRules } from '../../../../game/duel/hand/state/rules.ts';
import {
  getActiveDuelHandLockMessage,
  isBlimmerathProxyActive,
  PROXY_NOTICE,
} from '../../../../game/duel/sides.ts';
import { getDuelStatusEffectValue } from '../../../../game/duel/statuses.ts';
import { getDuelActionTurnNumber } from '../../../../game/duel/turns.ts';
import type { DuelBattle, DuelResource, HandCardSummary } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { getSelectionHint } from './picks.ts';
import type { Turn } from './turn.ts';

export function renderWarnings({ toDiscard, actor }: Turn): Markup {
  const danger = getDanger(actor);
  return html`${toDiscard > 0 && renderOverflow(toDiscard)}${danger && html`<p class="duel-hand-danger">${danger}</p>`}`;
}

/** The barrier in front of a hand from which nothing may be played. */
export function renderHandLock(battle: DuelBattle, turn: Turn): Markup | '' {
  if (isBlimmerathProxyActive(battle, turn.side))
    return html`<p class="duel-hand-barrier duel-blimmerath-banner"><b>${PROXY_NOTICE}</b>${getSelectionHint(battle, turn)}</p>`;
  const message = getActiveDuelHandLockMessage(battle, turn.side);
  return message && html`<p class="duel-hand-barrier duel-hand-lock-message"><b>手札封锁</b>${message}</p>`;
}

/** The cards that have left and joined the hand outside the draw. */
export function listHandNews(battle: DuelBattle, { side }: Turn): string[] {
  const { lastInjected, lastDiscarded } = battle.handState[side];
  const tell = (opening: string, cards: readonly HandCardSummary[]) =>
    cards.length > 0 ? [opening + cards.map(({ label, actionId }) => label || actionId).join('、')] : [];
  const joined = lastInjected.filter(({ reason }) => !reason?.includes('boss-tactic'));
  return [...tell('已弃置：', lastDiscarded), ...tell('本轮额外加入手牌：', joined)];
}

/** The answer to the last press. Where the stage already says or shows the same, it is only read aloud. */
export function renderAnswer(battle: DuelBattle, turn: Turn): Markup {
  const { actionUiMessage: message, karveltGauntlet, standingHand } = battle;
  const standing = [
    tellDiscardsLeft(turn.toDiscard),
    PROXY_NOTICE,
    karveltGauntlet?.secondLifeIntent?.notice,
  ];
  const isShownElsewhere = standing.includes(message);
  const answer = message
    ? html`${message}${standingHand && '。对方已经出完，请重新选牌。'}`
    : tellPicks(battle, turn);
  return html`<p class="duel-hand-answer${isShownElsewhere || !message ? ' unseen' : ''}" role="status">${answer}</p>`;
}

function tellPicks(battle: DuelBattle, turn: Turn): string {
  const { picks, toDiscard } = turn;
  if (toDiscard > 0) return getSelectionHint(battle, turn);
  const names = picks.map(({ label, actionId }) => label || actionId).join('、');
  return names
    ? `已选择 ${picks.length} 张：${names}。`
    : `第 ${getDuelActionTurnNumber(battle)} 回合，请选择手札。`;
}

function renderOverflow(toDiscard: number): Markup {
  return html`<p class="duel-hand-overflow said"><b>手牌溢出：请在下方手牌中选择 ${toDiscard} 张弃置<span>，</span></b><span>直到计入上限的手牌为 ${currentHandRules().maxHandSize} 张或更少后才能出牌；</span><span>常驻免计牌不占槽位。</span></p>`;
}

const DANGEROUS_LOAD = 0.72;

function getDanger(actor: DuelResource): string {
  if (getDuelStatusEffectValue(actor, 'ceRegenBlocked') > 0) return '咒力回流断裂，慎用高消耗手法。';
  const { active, load, threshold } = actor.domain;
  if (!(threshold > 0 && load / threshold > DANGEROUS_LOAD)) return '';
  return active
    ? '领域负荷接近阈值，强行维持可能触发领域崩解和术式烧断。'
    : '领域负荷没有退，现在展开领域，当回合就可能崩解。';
}

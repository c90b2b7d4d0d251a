// The hand area: the viewer's tickets, the tray under them and the button that ends the turn.
import { formatNumber } from '../../../../game/base/format.ts';
import { updateDuelActionAvailability } from '../../../../game/duel/battle/availability.ts';
import { isDuelHandLimitExemptCard } from '../../../../game/duel/hand/state/card-kinds.ts';
import { currentHandRules } from '../../../../game/duel/hand/state/rules.ts';
import { isBlimmerathProxyActive } from '../../../../game/duel/sides.ts';
import { getDuelActionTurnNumber } from '../../../../game/duel/turns.ts';
import type { DuelBattle, HandCard } from '../../../../game/duel/types.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { isOnlineDuelModeActive } from '../../battle-page/battle-page.ts';
import { asPiece } from '../pieces.ts';
import { renderDuelActionChoice } from './card.ts';
import { renderMaximumPomberlySelectionPanel } from './curse-picker.ts';
import { renderDuelTurnExecuteControl } from './execute.ts';
import { queueHandAnimations } from './motion.ts';
import { listHandNews, renderAnswer, renderHandLock, renderWarnings } from './notices.ts';
import { getSelectionHint, renderToolbar } from './picks.ts';
import { keepPlaces, splitHands, type VisibleHands } from './places.ts';
import { readTurn, type Turn } from './turn.ts';

/** What others put into the hand area. */
export interface HandPlaces {
  /** In the tray, beside the picks. */
  initiative?: Markup;
  /** Paragraphs for the foldout. */
  help?: Markup;
  /** Above the tickets. */
  panels?: Markup;
}

/** Before anything is drawn, so that no builder deals a card. */
export function refreshStaleHand(battle: DuelBattle): void {
  // Compares the turn the choices were worked out for with the current one. With `actionRound` 3
  // and turn 4 they are worked out again; while both are 4, further renders leave the hand alone.
  // A resolved battle is skipped, as no hand is drawn for it.
  if (!battle.resolved && battle.actionRound !== getDuelActionTurnNumber(battle))
    updateDuelActionAvailability(battle);
}

/** A decided battle has no hand. */
export function renderDuelActionChoices(battle: DuelBattle, places: HandPlaces = {}): Markup {
  // Leaves before `queueHandAnimations`, so a decided battle queues no movement for tickets that
  // will not be there.
  if (battle.resolved) return html``;
  // Turn and hands are read once and passed down, so that warnings, tickets, counts and the
  // execute button all describe the same moment.
  const turn = readTurn(battle);
  const hands = splitHands(battle);
  // Only queued here, because the tickets are still markup. `showStage` applies the pending
  // animations after its commit, when there are elements to move.
  queueHandAnimations(battle, turn, hands);
  // Both conditions are needed: rules that grant domain places, and a viewer's side for which no
  // proxy is active. Otherwise the normal hand stands alone.
  const hasDomainHand = currentHandRules().domainHandSize > 0 && !isBlimmerathProxyActive(battle, turn.side);
  return html`<section class="duel-action-panel${turn.toDiscard > 0 ? ' discarding' : ''}${turn.isLocked ? ' locked' : ''}">
    <div class="duel-action-scroll">
      <div class="duel-hand-panels">${places.panels}</div>
      <div class="duel-hand-notices">${renderWarnings(turn)}${renderHandLock(battle, turn)}</div>
      <div class="duel-hands">
        ${renderNormalHand(battle, turn, hands)}${hasDomainHand && renderDomainHand(battle, turn, hands)}
      </div>
      <div class="duel-hand-dock">
        ${renderAnswer(battle, turn)}${renderMaximumPomberlySelectionPanel(battle, turn.side)}
        <div id="duelHandTray" class="duel-hand-tray">${places.initiative}${renderToolbar(turn)}</div>
      </div>
      ${renderDuelTurnExecuteControl(battle, turn)}
      ${renderHelp(battle, turn, hands, places.help)}
    </div>
  </section>`;
}

function renderNormalHand(battle: DuelBattle, turn: Turn, { normal }: VisibleHands): Markup {
  const { picks } = turn;
  const discardMode = turn.toDiscard > 0;
  // `keepPlaces` may return cards that are no longer in `normal`. They are drawn as `gone`, so
  // that the tickets beside them do not shift under the finger between two discards.
  const tickets = keepPlaces(battle, normal, discardMode).map((card, dealIndex) =>
    renderDuelActionChoice(card, battle, { picks, discardMode, dealIndex, gone: !normal.includes(card) }),
  );
  // Counts from `normal`, not from the drawn tickets, so a place kept for a discarded card adds
  // nothing. With 8 cards, 2 of them exempt, the head shows 6 against the limit.
  const counted = normal.length - countExempt(normal);
  // `full` goes by the tickets drawn, kept places included: six do without it, the seventh brings
  // it.
  return html`<header class="duel-action-head">
      <h3>${isOnlineDuelModeActive() ? '联机手札' : '术式手札'}</h3>
      <p class="duel-hand-news">${listHandNews(battle, turn).join('；')}</p>
      <p class="duel-hand-count${discardMode ? ' warning' : ''}">计入上限：<b>${counted} / ${currentHandRules().maxHandSize}</b></p>
    </header>
    <ul class="duel-hand-choices duel-tickets${tickets.length > 6 ? ' full' : ''}">${tickets.map(asPiece)}</ul>`;
}

/** Its cards take no room in the hand, so none of them is ever thrown away. */
function renderDomainHand(battle: DuelBattle, { picks }: Turn, { normal, domain }: VisibleHands): Markup {
  // The deal index runs on from the normal hand: after 5 normal cards the first domain card has
  // index 5, not 0, and so does not share its place in the dealing order with the first normal
  // card. Leaving out `discardMode` is what keeps these tickets from being offered for discarding.
  const tickets = domain.map((card, index) =>
    renderDuelActionChoice(card, battle, { picks, dealIndex: normal.length + index }),
  );
  // The head and its count stay even when the hand is empty; a single line then takes the place of
  // the tickets.
  return html`<header class="duel-domain-hand-head">
      <h3>领域操控手札</h3>
      <p class="duel-hand-news">展开或挡住领域</p>
      <p class="duel-hand-count">领域操控：<b>${domain.length} / ${currentHandRules().domainHandSize}</b></p>
    </header>
    <ul class="duel-domain-hand-choices duel-tickets">${tickets.length > 0 ? tickets.map(asPiece) : html`<li class="duel-no-tickets">当前没有可用领域操控手札。</li>`}</ul>`;
}

/** The standing explanations, and the counters that no decision of the turn hangs on. */
function renderHelp(
  battle: DuelBattle,
  turn: Turn,
  { normal }: VisibleHands,
  more: Markup | undefined,
): Markup {
  const { drawPerTurn, domainHandSize } = currentHandRules();
  const exempt = countExempt(normal);
  // With no exempt card the entry is `false`, and the `counter &&` below makes no list item of it.
  const counters = [
    `R${getDuelActionTurnNumber(battle)}`,
    `当前咒力：${formatNumber(turn.actor.ce)} / ${formatNumber(turn.actor.maxCe)}`,
    `已选 CE：${formatNumber(turn.pickedCe)}，预计剩余：${formatNumber(turn.ceLeft)}`,
    exempt > 0 && `常驻免计：${exempt}`,
    `每回合补牌：${drawPerTurn}`,
  ];
  // The news in the head of the hand is joined into one line; here each piece gets a paragraph of
  // its own. Entries that are `false` or empty, such as the domain text when the rules grant no
  // domain places, yield no paragraph.
  const paragraphs = [
    ...listHandNews(battle, turn),
    getSelectionHint(battle, turn),
    isOnlineDuelModeActive()
      ? '选择手札后点击锁定行动；双方锁定前不会展示对方具体手札。'
      : '以咒力为主要资源选择 1 到多张手札，点击执行回合后统一结算。',
    domainHandSize > 0 &&
      `领域展开以后，领域本身的攻击必中，手札仍可能落空。领域操控手札用来展开它，或者挡住它：独立 ${domainHandSize} 位，每轮刷新；特色领域角色更容易抽到领域展开 / 维持牌。`,
  ];
  return html`<details id="duelHandHelp" class="fold duel-hand-help">
    <summary>出牌与先手说明</summary>
    <ul>${counters.map((counter) => counter && html`<li>${counter}</li>`)}</ul>
    ${paragraphs.map((text) => text && html`<p>${text}</p>`)}${more}
  </details>`;
}

/**
 * Shared by the head of the hand and the foldout, so the number left out of the limit there is the
 * number named here.
 */
const countExempt = (cards: readonly HandCard[]): number => cards.filter(isDuelHandLimitExemptCard).length;

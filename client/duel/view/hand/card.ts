// One card as a ticket. Its face plays it, or throws it away; its stub shows the price and opens the details.
// Whether it is chosen changes its colour and one line, never its size.
import { getScenarioCardGate } from '../../../../game/duel/battle/moves.ts';
import { getDuelHandCardViewModel } from '../../../../game/duel/hand/cards/offers.ts';
import { getDuelCompactAttackValue } from '../../../../game/duel/hand/cards/shown-attack.ts';
import type { HandCardView } from '../../../../game/duel/hand/cards/view-model.ts';
import { isDuelHandLimitExemptCard } from '../../../../game/duel/hand/state/card-kinds.ts';
import { getDuelActionEntry } from '../../../../game/duel/hand-card.ts';
import { getDuelSideResources } from '../../../../game/duel/sides.ts';
import type { DuelBattle, DuelSide, HandCard, SelectedHandEntry } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { isOnlineDuelModeActive } from '../../battle-page/battle-page.ts';
import { getEffectiveDuelVisualSettings } from '../../look/duel-settings.ts';
import { renderDuelCardDetails } from './card-details.ts';
import { formatRoughly, getDuelCompactDefenseValue } from './card-numbers.ts';
import { getEffectAtAGlance } from './readable.ts';
import { getDuelCardSkinCategory } from './skin-category.ts';
import { renderTargetPickers } from './target-pickers.ts';

export interface CardOptions {
  /** Whose numbers it shows; the viewer's own unless named. */
  side?: DuelSide;
  /** The side's picks of this turn, in their order. */
  picks?: readonly SelectedHandEntry[];
  discardMode?: boolean;
  /** It has just been thrown away, and keeps its place until the last has gone. */
  gone?: boolean;
  /** Somebody else has locked it: it can be read, and is neither open nor closed. */
  spectator?: boolean;
  /** Its place among all tickets of the hand, from 0. */
  dealIndex?: number;
}

export function renderDuelActionChoice(
  card: HandCard,
  battle: DuelBattle,
  options: CardOptions = {},
): Markup {
  const ticket = readTicket(card, battle, options);
  const { view, order, isLite, discardMode, gone, spectator, dealIndex, picks = [] } = ticket;
  const status = renderStatusLine(ticket);
  const isPressable = ticket.isAvailable && !(ticket.isLocked || discardMode || order || spectator);
  const delays =
    dealIndex !== undefined && html` style="--deal-index: ${dealIndex}; --play-index: ${order || dealIndex}"`;
  return html`<li class="${classesOf(ticket)}" data-duel-card-id="${view.actionId}"${delays}>
    <button type="button" class="duel-action-choice duel-hand-main${order ? ' active' : ''}" data-duel-action="${view.actionId}" data-card-instance-id="${view.cardInstanceId}"${!isPressable && html` disabled`}>${renderFace(ticket, status)}</button>
    ${!discardMode && !spectator && renderTargetPickers(card, battle, picks[order - 1], isPressable)}
    ${ticket.isDiscardable && renderDiscardButton(ticket)}
    ${!isLite && !gone && renderDuelCardDetails(view, getDuelActionEntry(card), status)}
  </li>`;
}

interface Ticket extends CardOptions {
  card: HandCard;
  view: HandCardView;
  title: string;
  attack: number;
  defense: number;
  /** Its place among the picks, from 1; 0 while it is not chosen. */
  order: number;
  isAvailable: boolean;
  /** Why it is not available. */
  reason: string;
  isDiscardable: boolean;
  isLocked: boolean;
  isLite: boolean;
  skin: string;
}

function readTicket(card: HandCard, battle: DuelBattle, options: CardOptions): Ticket {
  const { actor, opponent } = getDuelSideResources(battle, options.side);
  const view = getDuelHandCardViewModel(card, actor, opponent, battle);
  const gate = getScenarioCardGate(battle, card);
  const { liteMode, cardSkin } = getEffectiveDuelVisualSettings();
  return {
    ...options,
    card,
    view,
    title: view.displayName || '未命名手札',
    attack: getDuelCompactAttackValue(view, getDuelActionEntry(card)),
    defense: getDuelCompactDefenseValue(view),
    order: (options.picks ?? []).findIndex(({ actionId }) => actionId === view.actionId) + 1,
    isAvailable: Boolean(options.spectator) || (view.available && gate.available),
    reason: gate.reason || view.availabilityMessage,
    isDiscardable: Boolean(options.discardMode) && !isDuelHandLimitExemptCard(card),
    isLocked: isOnlineDuelModeActive() && state.duelModeState.localLocked,
    isLite: liteMode,
    skin: cardSkin,
  };
}

/** So many characters fit on one line of a phone's ticket: in the usual size, and in the small one. */
const NAME_FITS = 7;
const SMALL_NAME_FITS = 8;
const COST_FITS = 4;
const TUNING_RITUAL = /blimmerath_tuning_ritual|布丽默拉调幅仪式/;

function classesOf(ticket: Ticket): string {
  const { card, view, title, order, isAvailable } = ticket;
  const { id, label, name } = getDuelActionEntry(card);
  return [
    'duel-hand-card',
    // With a prefix, because an author names the type, and the page has classes of its own.
    `duel-card-type-${view.cardType.toLowerCase().replace(/[^a-z\d_-]+/g, '-')}`,
    TUNING_RITUAL.test([view.actionId, title, view.name, id, label, name].join(' ')) && 'blimmerath-ritual',
    `duel-skin-${getDuelCardSkinCategory(view, card)}`,
    `duel-card-skin-${ticket.skin}`,
    order > 0 && 'active',
    !isAvailable && 'disabled',
    isClosed(ticket) && 'closed',
    ticket.gone && 'gone',
    title.length > NAME_FITS && 'small-name',
    title.length > SMALL_NAME_FITS && 'long-name',
    hasValues(ticket) && 'with-values',
  ]
    .filter(Boolean)
    .join(' ');
}

const isClosed = ({ isAvailable, isLocked, order }: Ticket): boolean =>
  !((isAvailable && !isLocked) || order);
/** A card that neither attacks nor defends gives that line to its effect. */
const hasValues = ({ attack, defense, isLite }: Ticket): boolean => attack > 0 || defense > 0 || isLite;

function renderFace(ticket: Ticket, status: Markup): Markup {
  const { view, order, isLite, discardMode } = ticket;
  const cost = formatRoughly(view.ceCost);
  const values = html`${renderValue('攻击', ticket.attack)} ${renderValue('防御', ticket.defense)}`;
  const effect = !isLite && getEffectAtAGlance(view, getDuelActionEntry(ticket.card));
  const showsStatus = discardMode ? !ticket.isDiscardable : isLite || isClosed(ticket);
  return html`<b class="duel-card-name">${ticket.title}</b>
    <span class="duel-card-cost${cost.length > COST_FITS ? ' long' : ''}"><small>咒力</small> ${cost}</span>
    ${hasValues(ticket) && html`<span class="duel-card-values">${values}</span>`}
    ${effect && html`<span class="duel-card-effect"><span class="unseen">效果：</span>${effect}</span>`}
    ${order > 0 && html`<em class="duel-card-order">第 ${order} 手</em>`}
    ${showsStatus && status}`;
}

function renderValue(label: string, value: number): Markup {
  return html`<span>${label} ${value > 0 ? html`<b>${formatRoughly(value)}</b>` : 0}</span>`;
}

function renderStatusLine(ticket: Ticket): Markup {
  const kind = ticket.order ? 'selected' : ticket.isAvailable ? 'available' : 'blocked';
  return html`<em class="duel-card-status ${kind}">${describeStatus(ticket)}</em>`;
}

function describeStatus(ticket: Ticket): string {
  if (ticket.isLocked) return '状态：已锁定，等待联机同步';
  if (ticket.discardMode) return ticket.isDiscardable ? '状态：可选择弃置' : '状态：免计上限，不需要弃置';
  if (ticket.order) return '状态：已选择，本回合将执行';
  return ticket.isAvailable ? `风险：${ticket.view.riskLabel}` : ticket.reason;
}

/** It lies over the whole face: one tap anywhere, one card. */
function renderDiscardButton({ view, title, gone }: Ticket): Markup {
  const word = gone ? '已弃置' : '弃置';
  return html`<button type="button" class="duel-card-discard" data-duel-discard="${view.cardInstanceId || view.actionId}" data-duel-discard-action="${view.actionId}" aria-label="${word}：${title}"${gone && html` disabled`}><span>${word}</span></button>`;
}

// The stage of somebody who only watches an online battle: both sides, and the cards that each has locked.
import type { OnlinePlanEntry } from '../../../../game/duel/round/online-plan.ts';
import { watchesRaid } from '../../../../game/duel/sides.ts';
import type {
  DuelBattle,
  DuelSide,
  HandCard,
  KarveltDamageShare,
  KarveltGauntlet,
} from '../../../../game/duel/types.ts';
import { getKarveltLocalPlayerIndex } from '../../../../game/gauntlet/challenge.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { LINE_IS_DOWN } from '../../runtime/online-port.ts';
import { renderDuelActionChoice } from '../hand/card.ts';
import { getBattleExit } from '../layout/focus.ts';
import { renderDuelBattleLog } from '../panels/logs.ts';
import { fillPlace } from '../places.ts';
import { renderBattleHead } from './head.ts';
import { renderRoundNews } from './round-news.ts';
import { renderSides } from './sides.ts';
import { renderRoundPanel, renderStatusPane } from './stage.ts';
import { renderSubPhaseLine } from './sub-phase.ts';

const OWNER_IS_AWAY = '房主已离线，战局停在这里；他回来后接着打，不想等可以离开房间。';

export function renderDuelSpectatorStage(battle: DuelBattle): Markup {
  // Empty for a plain onlooker. Any text marks a member of the boss room, and that also decides
  // the exit button and the headings over the cards.
  const place = describeOwnChallenger(battle);
  const news = battle.onlineOwnerIsAway ? OWNER_IS_AWAY : place;
  // One line has room for one message, and the more pressing wins: a broken connection, then an
  // absent owner, then the place of one's own challenger.
  const note = battle.actionUiMessage === LINE_IS_DOWN ? LINE_IS_DOWN : news;
  // A room member leaves through the same button id and label as the battle's own exit; a plain
  // onlooker gets a button that ends the watching.
  const exit = place
    ? html`<button type="button" class="link" id="duelExitFocusBtn">${getBattleExit(battle).label}</button>`
    : html`<button type="button" class="link" data-online-spectator-exit>退出观战</button>`;
  return html`<div class="duel-spectator-stage">
    ${renderRoundNews(battle)}
    ${renderBattleHead(battle, exit)}
    ${!battle.resolved && renderSides(battle)}
    ${fillPlace('statusChips', battle)}
    ${renderSubPhaseLine(battle)}
    <div class="duel-spectator-columns">
      ${renderLockedCards(battle, 'left', place ? '房主的手札' : '左方手札', note)}
      <div class="duel-spectator-center">${renderRoundPanel(battle)}${renderDuelBattleLog(battle)}</div>
      ${renderLockedCards(battle, 'right', place ? `${battle.right.name}的手札` : '右方手札')}
    </div>
    ${renderStatusPane(battle)}
  </div>`;
}

/** A member of a boss room looks on while its owner plays. Empty for everybody else. */
function describeOwnChallenger(battle: DuelBattle): string {
  const gauntlet = battle.karveltGauntlet;
  // Undefined outside a gauntlet, or when no slot belongs to this player's index; both end in the
  // empty text below.
  const own = gauntlet?.damageBySlot[getKarveltLocalPlayerIndex(battle)];
  if (!own || !watchesRaid(battle) || battle.onlineSpectator) return '';
  return `本场由房主出牌，你的「${own.name}」${placeOf(own, gauntlet)}。`;
}

function placeOf({ index, defeated }: KarveltDamageShare, gauntlet: KarveltGauntlet): string {
  const isRaid = gauntlet.challengeMode === 'raid';
  // Being defeated is checked before the current index, so a fallen challenger is not called
  // active. In a raid the allies fight together and an index behind the current one proves
  // nothing; elsewhere it means that the turn has passed. With currentIndex 1, index 0 has fallen,
  // and index 3 is announced as number 4.
  if (defeated || (!isRaid && index < gauntlet.currentIndex)) return '已经倒下';
  if (index === gauntlet.currentIndex) return '正在场上';
  return isRaid ? '作为盟友同战' : `第 ${index + 1} 位上阵`;
}

function renderLockedCards(battle: DuelBattle, side: DuelSide, heading: string, note = ''): Markup {
  // Before any cards are locked the list is empty, and the waiting text stands in for it.
  const cards = (battle.spectatorActions?.[side] ?? []).map((entry) =>
    renderDuelActionChoice(toSpectatorCard(entry), battle, { side, spectator: true }),
  );
  const waiting = html`<p class="help">等待本回合手札锁定；上一回合卡面会保留到下一次锁定。</p>`;
  return html`<section class="duel-spectator-hand ${side}">
    <h2>${heading}</h2>
    ${note && html`<p class="help">${note}</p>`}
    ${cards.length > 0 ? html`<ul class="duel-tickets">${cards}</ul>` : waiting}
  </section>`;
}

/** The action, completed by what its sender has told of its price and its look. */
function toSpectatorCard(entry: OnlinePlanEntry): HandCard {
  const { action } = entry;
  // The action's own list wins as a whole and is not merged with the entry's. An empty list counts
  // as missing, hence the check of its length and not just ??.
  const list = (name: 'tags' | 'specialHandTags'): string[] =>
    action[name]?.length ? action[name] : (entry[name] ?? []);
  // The prices use ??, so that a card costing 0 keeps its 0 and does not take the entry's price;
  // the texts use ||, so that an empty one falls through. The energy price is sought from the most
  // specific place outwards: cost.ce, cost.flatCe, ceCost, then the entry. For the look the order
  // is turned round, and the entry comes before the action.
  return {
    ...action,
    actionId: entry.actionId,
    cardType: action.cardType || entry.cardType || action.type || 'action',
    apCost: action.apCost ?? entry.apCost,
    ceCost: action.cost?.ce ?? action.cost?.flatCe ?? action.ceCost ?? entry.ceCost,
    skinCategory: entry.skinCategory || action.skinCategory || '',
    tags: list('tags'),
    specialHandTags: list('specialHandTags'),
  };
}

// For the spectator of a 2v2 or a raid: every seat with the cards that it has played.

import { labelHandCardType } from '../../../game/authoring/hand-card/card-types.ts';
import { recordOf } from '../../../game/base/json.ts';
import { toSafeText } from '../../../game/base/text.ts';
import { DUEL_SIDES, type DuelSide, type KarveltSlot } from '../../../game/duel/types.ts';
import { KARVELT_SLOTS } from '../../../game/gauntlet/challenge.ts';
import type { OnlineLockedAction } from '../../../game/online/locked-action.ts';
import { allyOf } from '../../../game/online/room/characters.ts';
import { isKarveltRoom } from '../../../game/online/room/kinds.ts';
import { hasBothLockedActions } from '../../../game/online/room/phases.ts';
import { seatOf } from '../../../game/online/room/seats.ts';
import { type SeatSide, seatName, seatNumber } from '../../../game/online/sides.ts';
import type { OnlineRoom, SeatCharacter } from '../../../game/online/types.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { setShown, setText } from '../../page/writes.ts';
import { actionName, actionNames, cardOfSeat, characterName, countSeats } from './labels.ts';
import { renderLastTurn, renderRoomLog } from './spectator.ts';
import type { Viewer } from './viewer.ts';

/**
 * The common shape to which team members, challengers and the boss are brought, so that one card
 * template and the archive can serve them without asking what kind of room it is.
 */
interface SpectatorSeat {
  /**
   * Goes into the card's `data-role` attribute, as `sideName` goes into `data-side`.
   */
  role: 'primary' | 'ally' | 'challenger' | 'boss';
  sideName: SeatSide;
  seatLabel: string;
  playerLabel: string;
  characterLabel: string;
  /**
   * For a 2v2 both members carry the lock of their one player, as they do his connection.
   */
  locked: boolean;
  connected: boolean;
  actions: readonly OnlineLockedAction[];
  /**
   * Says how the cards were come by, or, when there are none, what is being waited for.
   */
  note: string;
}

/**
 * Used when no turn has been resolved yet and the archive falls back to the room's log.
 */
const LOG_LINES = 8;
/** The fields by which a card may say whose it is. */
const OWNER_FIELDS = [
  'actorId',
  'actorCharacterId',
  'actorName',
  'characterId',
  'characterName',
  'ownerCharacterId',
  'ownerId',
  'ownerName',
];

/**
 * A wheel challenge gets no board. seats.ts asks the same question to hide the roster, so a raid's
 * spectator sees one of the two and not both.
 */
export function isSpecialSpectatorPanelActive(room: OnlineRoom, viewer: Viewer): boolean {
  const isRaid = isKarveltRoom(room) && room.karveltBattleMode !== 'wheel';
  return viewer === 'spectator' && (room.mode === '2v2' || isRaid);
}

export function renderSpecialSpectatorPanel(room: OnlineRoom | null, viewer: Viewer): void {
  const isActive = room !== null && isSpecialSpectatorPanelActive(room, viewer);
  setShown(els.onlineSpecialSpectatorPanel, isActive);
  // Written on every call, active or not, so that the cards of a room just left are replaced. The
  // `&&` keeps the seat builders from running without a room.
  show(els.onlineSpecialSpectatorGrid, html`${isActive && listSpectatorSeats(room).map(renderSeatCard)}`);
  show(els.onlineSpecialSpectatorArchive, html`${isActive && renderArchive(room)}`);
  // The title and stage keep their last words while the panel is hidden, and are written anew when
  // it is active.
  if (!isActive) return;
  const { locked, seats } = countSeats(room);
  const [title, stage] = isKarveltRoom(room)
    ? ['五人团战摩沃恩出牌观战', '五人团战摩沃恩 · 挑战者锁定']
    : ['2V2 四人出牌观战', '2V2 四席观战 · 队伍锁定'];
  setText(els.onlineSpecialSpectatorTitle, title);
  setText(els.onlineSpecialSpectatorStage, `第 ${room.round} 回合 · ${stage} ${locked}/${seats}`);
}

/**
 * The order is that of the screen and of the archive line: challengers by slot and then the boss,
 * or each side's primary followed by its ally.
 */
export function listSpectatorSeats(room: OnlineRoom): SpectatorSeat[] {
  return isKarveltRoom(room)
    ? [...KARVELT_SLOTS.map((slot) => challengerSeat(room, slot)), bossSeat(room)]
    : DUEL_SIDES.flatMap((side) => teamSeats(room, side));
}

/** The running turn's cards are shown only once both sides have locked theirs. */
function playedBy(room: OnlineRoom, side: DuelSide): OnlineLockedAction[] {
  // Three sources in order: a published frame, the last resolved turn, then the running turn. The
  // battle's frame hides the resolved turn's frame even when unpublished; in that case the choice
  // passes to `resolved.actions`.
  const resolved = room.reviewState.lastResolvedTurn;
  const frame = room.battleState?.spectatorFrame ?? resolved?.spectatorFrame;
  const running = hasBothLockedActions(room) ? room.turnState.actions : undefined;
  const plans = (frame?.published ? frame.actions : undefined) ?? resolved?.actions ?? running;
  // The chosen source holds both sides. A side missing from it yields an empty list, not a search
  // in the next source.
  return plans?.[side] ?? [];
}

/**
 * One player commands two characters, so his side's cards are shared out by the owner that each
 * card names.
 */
function teamSeats(room: OnlineRoom, side: DuelSide): SpectatorSeat[] {
  const player = room.players[side];
  const played = playedBy(room, side);
  const waiting = player.characterLocked ? '等待本回合出牌同步' : '等待角色锁定';
  return (['primary', 'ally'] as const).map((role) => {
    const member = role === 'primary' ? player : allyOf(player);
    const own = played.filter((action) => isCardOf(action, member));
    // If no card names the primary, he is shown the side's whole list. Three cards that name
    // nobody give him all three, noted as the team's merged play, while the ally shows none and
    // the waiting note.
    const actions = own.length === 0 && role === 'primary' ? played : own;
    return {
      role,
      sideName: side,
      seatLabel: `${seatName(side)}${role === 'primary' ? '主将' : '队友'}`,
      playerLabel: player.displayName || (side === 'left' ? '房主' : '加入者'),
      characterLabel: characterName(member),
      locked: player.characterLocked,
      connected: player.connected,
      actions,
      note: own.length > 0 ? '成员出牌' : actions.length > 0 ? '队伍合并出牌' : waiting,
    };
  });
}

function isCardOf({ action }: OnlineLockedAction, member: SeatCharacter): boolean {
  const card = cardOfSeat(member);
  // Empty names are taken out, or a card with a blank owner field would match a member whose name
  // is not set.
  const names = [member.characterId, card?.displayName, card?.name].filter(Boolean);
  // One matching field is enough, and it may hold the id or either name.
  return OWNER_FIELDS.some((field) => names.includes(toSafeText(recordOf(action)[field]).trim()));
}

function challengerSeat(room: OnlineRoom, slot: KarveltSlot): SpectatorSeat {
  const player = seatOf(room, slot);
  const seatLabel = `挑战者 ${seatNumber(slot)}`;
  const running = room.turnState.karveltActions[slot] ?? [];
  // Tested by length because an empty list is not null: `??` would keep it and never reach the
  // cards held in the battle state.
  const actions = running.length > 0 ? running : (room.battleState?.karveltActions?.[slot] ?? []);
  const waiting = player.characterLocked ? '等待本回合同步' : '等待角色锁定';
  return {
    role: 'challenger',
    sideName: slot,
    seatLabel,
    playerLabel: player.playerId ? player.displayName || seatLabel : '等待加入',
    characterLabel: characterName(player),
    locked: player.characterLocked,
    connected: player.connected,
    actions,
    note: actions.length > 0 ? '本回合出牌' : waiting,
  };
}

function bossSeat({ battleState }: OnlineRoom): SpectatorSeat {
  // Here `??` does keep an empty `bossActions`; `morvaneActions` is read when the former is
  // absent.
  const actions = battleState?.bossActions ?? battleState?.morvaneActions ?? [];
  // The boss has no player behind him, so his lock and connection are fixed as true and his card
  // never reads as offline.
  return {
    role: 'boss',
    sideName: 'right',
    seatLabel: '摩沃恩',
    playerLabel: '卡维特大陆',
    characterLabel: '摩沃恩',
    locked: true,
    connected: true,
    actions,
    note: actions.length > 0 ? '摩沃恩本回合出牌' : '等待摩沃恩行动同步',
  };
}

function renderSeatCard(seat: SpectatorSeat): Markup {
  // Shown while the seat is connected; otherwise the offline word takes its place.
  const lock = seat.locked ? '已锁定' : '未锁定';
  const cards = seat.actions.map(
    (action) => html`<li>${actionName(action)} <small>${describeCost(action)}</small></li>`,
  );
  return html`<article class="rail" data-side="${seat.sideName}" data-role="${seat.role}">
    <header><small>${seat.seatLabel}</small><b>${seat.connected ? lock : '离线'}</b></header>
    <h3>${seat.playerLabel}</h3>
    <p>角色：${seat.characterLabel}</p>
    <p class="help">${seat.note}</p>
    ${cards.length > 0 ? html`<ul class="online-chips">${cards}</ul>` : html`<p class="help">暂无出牌同步。</p>`}
  </article>`;
}

function describeCost({ cardType, apCost, ceCost, domainHand }: OnlineLockedAction): string {
  const kind = cardType && labelHandCardType(cardType);
  // A cost of 0 is falsy and is filtered out with the absent parts: AP 2, CE 0 and no domain leave
  // the card's kind and "AP 2".
  return [kind, apCost && `AP ${apCost}`, ceCost && `CE ${ceCost}`, domainHand && '领域']
    .filter(Boolean)
    .join(' · ');
}

function renderArchive(room: OnlineRoom): Markup {
  const resolved = room.reviewState.lastResolvedTurn;
  // A missing turn and turn 0 both count as nothing resolved yet.
  if (!resolved?.turn) return renderRoomLog(room, LOG_LINES);
  if (!isKarveltRoom(room)) return renderLastTurn(resolved);
  // The space in a challenger's label is removed so that the one left in each entry parts the seat
  // from its cards.
  const played = listSpectatorSeats(room).map(
    ({ seatLabel, actions }) => `${seatLabel.replace(' ', '')} ${actionNames(actions)}`,
  );
  return html`<p><b>最近回合 R${resolved.turn}</b>：${played.join('；')}；${resolved.result.summary}</p>`;
}

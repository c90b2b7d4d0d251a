// The two cards by which a room is made and joined. Inside a room the seat borrows its card's character fields.
import { isKarveltRoom, normalizeRoomMode } from '../../../game/online/room/kinds.ts';
import { seatOf } from '../../../game/online/room/seats.ts';
import { els } from '../../page/elements.ts';
import { uiState } from '../state.ts';
import { setShown, setText } from './status.ts';
import { shouldUseJoinCharacterSelect } from './viewer.ts';

/** Each field that stands beside the seat, and the mark that keeps its place in its card. */
const borrowed = new Map<Element, Comment>();

export function syncOnlineTeamModeControls(): void {
  const room = uiState.roomId ? uiState.currentRoom : null;
  const mode = normalizeRoomMode(els.onlineCreateModeSelect?.value);
  showGroup(els.onlineCreate2v2OptionsDetails, mode === '2v2');
  showGroup(els.onlineCreateKarveltOptionsDetails, mode === 'karvelt');
  setShown(fieldOf(els.onlineJoinAllyCharacterSelect), room?.mode === '2v2');
  caption(els.onlineCreateCharacterSelect, mode === 'karvelt');
  caption(els.onlineJoinCharacterSelect, isKarveltRoom(room));
  placeBesideSeat(listOpenChoices().flatMap((select) => fieldOf(select) ?? []));
}

export function getCharacterSelectForOnlineSide(
  side = uiState.side,
  kind: 'main' | 'ally' = 'main',
): HTMLSelectElement | undefined {
  const joins = shouldUseJoinCharacterSelect(uiState.currentRoom, side);
  if (kind === 'ally') return joins ? els.onlineJoinAllyCharacterSelect : els.onlineCreateAllyCharacterSelect;
  return joins ? els.onlineJoinCharacterSelect : els.onlineCreateCharacterSelect;
}

/** The selects in which the player has still to make up his mind. */
function listOpenChoices(): (HTMLSelectElement | undefined)[] {
  const { currentRoom: room, side } = uiState;
  if (room?.phase !== 'preparing' || side === '' || side === 'spectator') return [];
  if (seatOf(room, side).characterLocked) return [];
  const kinds = room.mode === '2v2' ? (['main', 'ally'] as const) : (['main'] as const);
  return kinds.map((kind) => getCharacterSelectForOnlineSide(side, kind));
}

/** A field that is in its place is not touched: it may be open under the player's finger. */
function placeBesideSeat(fields: readonly Element[]): void {
  for (const [field, mark] of borrowed) {
    if (fields.includes(field)) continue;
    mark.replaceWith(field);
    borrowed.delete(field);
  }
  for (const field of fields) {
    if (borrowed.has(field)) continue;
    const mark = document.createComment('');
    field.replaceWith(mark);
    els.onlineSeatChoices?.append(field);
    borrowed.set(field, mark);
  }
}

function showGroup(group: HTMLDetailsElement | undefined, isShown: boolean): void {
  setShown(group, isShown);
  group?.toggleAttribute('open', isShown);
}

function caption(select: HTMLSelectElement | undefined, isChallenger: boolean): void {
  setText(fieldOf(select)?.querySelector('span') ?? undefined, isChallenger ? '我的挑战者角色' : '我的角色');
}

const fieldOf = (select: HTMLSelectElement | undefined): Element | undefined =>
  select?.closest('.field') ?? undefined;

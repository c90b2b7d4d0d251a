// The two cards by which a room is made and joined. Inside a room the seat borrows its card's character fields.
import { isKarveltRoom, normalizeRoomMode } from '../../../game/online/room/kinds.ts';
import { seatOf } from '../../../game/online/room/seats.ts';
import { els } from '../../page/elements.ts';
import { pickOption, setShown, setText } from '../../page/writes.ts';
import { uiState } from '../state.ts';
import { shouldUseJoinCharacterSelect } from './viewer.ts';

interface Choice {
  select: HTMLSelectElement | undefined;
  /** The character that the seat holds for now. */
  seated: string;
}

/** Each field that stands beside the seat, and the mark that keeps its place in its card. */
const borrowed = new Map<Element, Comment>();
/** The borrowed fields that have been set to what the seat holds. From then on they are the player's. */
const preset = new Set<Element>();

export function syncOnlineTeamModeControls(): void {
  const room = uiState.roomId ? uiState.currentRoom : null;
  const mode = normalizeRoomMode(els.onlineCreateModeSelect?.value);
  showGroup(els.onlineCreate2v2OptionsDetails, mode === '2v2');
  showGroup(els.onlineCreateKarveltOptionsDetails, mode === 'karvelt');
  setShown(fieldOf(els.onlineJoinAllyCharacterSelect), room?.mode === '2v2');
  caption(els.onlineCreateCharacterSelect, mode === 'karvelt');
  caption(els.onlineJoinCharacterSelect, isKarveltRoom(room));
  showFielded();
  const choices = listOpenChoices();
  placeBesideSeat(choices.flatMap(({ select }) => fieldOf(select) ?? []));
  for (const choice of choices) showSeated(choice);
}

export function getCharacterSelectForOnlineSide(
  side = uiState.side,
  kind: 'main' | 'ally' = 'main',
): HTMLSelectElement | undefined {
  const joins = shouldUseJoinCharacterSelect(uiState.currentRoom, side);
  if (kind === 'ally') return joins ? els.onlineJoinAllyCharacterSelect : els.onlineCreateAllyCharacterSelect;
  return joins ? els.onlineJoinCharacterSelect : els.onlineCreateCharacterSelect;
}

let battleShown = '';

/** A rematch empties the seats, and after a reload the selects would offer somebody else than who has just fought. */
function showFielded(): void {
  const { currentRoom: room, side } = uiState;
  const battleId = room?.battleState?.battleId;
  if (!battleId || battleId === battleShown || side === '' || side === 'spectator') return;
  const { characterId, allyCharacterId } = seatOf(room, side);
  const isShown = pickOption(getCharacterSelectForOnlineSide(side), characterId);
  if (allyCharacterId) pickOption(getCharacterSelectForOnlineSide(side, 'ally'), allyCharacterId);
  if (isShown) battleShown = battleId;
}

/** The selects in which the player has still to make up his mind. */
function listOpenChoices(): Choice[] {
  const { currentRoom: room, side } = uiState;
  if (room?.phase !== 'preparing' || side === '' || side === 'spectator') return [];
  const seat = seatOf(room, side);
  if (seat.characterLocked) return [];
  const main = { select: getCharacterSelectForOnlineSide(side), seated: seat.characterId };
  const ally = { select: getCharacterSelectForOnlineSide(side, 'ally'), seated: seat.allyCharacterId };
  return room.mode === '2v2' ? [main, ally] : [main];
}

/** A lock takes what the select shows. After a reload, or for the maker of a points room, that is somebody else. */
function showSeated({ select, seated }: Choice): void {
  const field = fieldOf(select);
  if (!select || !field || preset.has(field)) return;
  // The character may still be on its way into the list.
  if (!seated || pickOption(select, seated)) preset.add(field);
}

/** A field that is in its place is not touched: it may be open under the player's finger. */
function placeBesideSeat(fields: readonly Element[]): void {
  for (const [field, mark] of borrowed) {
    if (fields.includes(field)) continue;
    mark.replaceWith(field);
    borrowed.delete(field);
    preset.delete(field);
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

// A seat chooses its character and locks it; the owner of a boss room seats bots beside it.
import { hasKarveltMorvaneRuntimeCard } from '../../../game/gauntlet/roster.ts';
import { DECLARATION_LIMIT } from '../../../game/online/constants.ts';
import {
  isLikelyMorvaneCard,
  seatCharacterOf,
  seatCharacters,
} from '../../../game/online/room/characters.ts';
import * as bots from '../../../game/online/rules/bots.ts';
import { authorizeSide } from '../../../game/online/rules/caller.ts';
import * as rules from '../../../game/online/rules/choosing.ts';
import { isKarveltSide, type SeatSide } from '../../../game/online/sides.ts';
import type { OnlineRoom, SeatCharacter } from '../../../game/online/types.ts';
import { isCompetitionLoginCard } from '../card.ts';
import {
  getCharacterById,
  getCharacterCards,
  loadOnlineFallbackCharacterCards,
  syncCharacterSelects,
} from '../connection/characters.ts';
import { markPendingCharacterLock } from '../connection/locks.ts';
import { shouldUseRemote } from '../connection/settings.ts';
import { requireLocalRoom } from '../local-rooms.ts';
import { onlinePage } from '../page-port.ts';
import { clearPendingCharacterLock, confirmPendingCharacterLock } from '../pending-locks.ts';
import type { OperationOptions } from '../requests.ts';
import { shownRoom } from '../state.ts';
import { applyLocally, callerOf, type LocalRule, perform, send } from './backends.ts';

/** In place of what the seat's selects show. */
export interface LockOptions extends OperationOptions {
  characterId?: string | undefined;
  allyCharacterId?: string | undefined;
}

export async function selectCharacter(
  roomId: string,
  side: SeatSide,
  characterId: string,
  options: OperationOptions = {},
): Promise<OnlineRoom> {
  const character = characterOf(characterId);
  const local: LocalRule = (room, caller, now) => rules.selectCharacter(room, caller, character, now);
  return perform(roomId, { name: 'selectCharacter', payload: { ...character }, local }, { ...options, side });
}

export async function lockCharacter(
  roomId: string,
  side: SeatSide,
  options: LockOptions = {},
): Promise<OnlineRoom> {
  return shouldUseRemote(options) ? lockOnServer(roomId, side, options) : lockLocally(roomId, side, options);
}

export async function unlockCharacter(
  roomId: string,
  side: SeatSide,
  options: OperationOptions = {},
): Promise<OnlineRoom> {
  if (!shouldUseRemote(options)) throw new Error('角色锁定后不可取消；如需重选，请由房主重置房间准备状态。');
  return send(roomId, 'unlockCharacter', {}, { ...options, side });
}

export async function fillKarveltBots(roomId: string, options: OperationOptions = {}): Promise<OnlineRoom> {
  const known = shownRoom(roomId) ?? requireLocalRoom(roomId);
  const botPlayers = bots.buildKarveltBotPlayers(known, getCharacterCards(), Date.now());
  if (botPlayers.length === 0) throw new Error('卡维特房间没有可填入的人机空位。');
  const local: LocalRule = (room, caller, now) => bots.fillKarveltBots(room, caller, botPlayers, now);
  return perform(roomId, { name: 'fillKarveltBots', payload: { botPlayers }, local }, options);
}

/** Whether the boss is there to be fought. If he is not, the roster is fetched for a later try. */
export function ensureOnlineKarveltMorvaneRuntimeCard(): boolean {
  if (hasKarveltMorvaneRuntimeCard()) return true;
  if (!getCharacterCards().some(isLikelyMorvaneCard))
    void loadOnlineFallbackCharacterCards().then(() => syncCharacterSelects());
  return false;
}

/** What the selects show is locked, and shown as locked while the server answers. */
async function lockOnServer(roomId: string, side: SeatSide, options: LockOptions): Promise<OnlineRoom> {
  const characterId = options.characterId || onlinePage().chosenCharacterId(side, 'main');
  const payload = {
    ...seatCharacters(characterOf(characterId), characterOf(chosenAllyId(side, options))),
    preBattleDeclaration: isCompetitionLoginCard() ? askForDeclaration('') : '',
  };
  markPendingCharacterLock(roomId, side, payload);
  try {
    const room = await send(roomId, 'lockCharacter', payload, { ...options, side });
    confirmPendingCharacterLock(roomId, side, room.revision);
    return room;
  } catch (error) {
    clearPendingCharacterLock(roomId, side);
    throw error;
  }
}

/** What the seat has chosen is locked. */
async function lockLocally(roomId: string, side: SeatSide, options: LockOptions): Promise<OnlineRoom> {
  // The question holds this page for as long as it stands, but no other tab: the room is read again after it.
  const declaration = askBeforeLocalLock(roomId, side, options);
  const lock: LocalRule = (room, caller, now) => {
    const allyId = chosenAllyId(authorizeSide(room, caller).side, options);
    return rules.lockCharacter(
      room,
      caller,
      { ally: allyId ? characterOf(allyId) : undefined, declaration },
      now,
    );
  };
  const room = await applyLocally(roomId, lock, { ...options, side });
  if (room.phase === 'turn_selecting') onlinePage().enterBattleView(room, room.viewerSide || side);
  return room;
}

/** Only in a competition, and only when the lock is going to hold. */
function askBeforeLocalLock(roomId: string, side: SeatSide, options: LockOptions): string | undefined {
  const room = requireLocalRoom(roomId);
  const seat = authorizeSide(room, callerOf({ ...options, side }));
  const willHold = room.phase === 'preparing' && !seat.characterLocked && seat.characterId !== '';
  return room.competitionRoom && willHold ? askForDeclaration(seat.preBattleDeclaration ?? '') : undefined;
}

function askForDeclaration(earlier: string): string {
  return (window.prompt('输入一句战前宣言：', earlier) ?? '').slice(0, DECLARATION_LIMIT);
}

function chosenAllyId(side: SeatSide, { allyCharacterId }: LockOptions): string {
  return allyCharacterId || (isKarveltSide(side) ? '' : onlinePage().chosenCharacterId(side, 'ally'));
}

/** An id that the pool does not know has no snapshot. */
function characterOf(characterId: string): SeatCharacter {
  const card = getCharacterById(characterId);
  return card ? seatCharacterOf(card) : { characterId, characterSnapshot: null };
}

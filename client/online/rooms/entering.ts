// Making a room, taking a seat in one, and coming to watch.

import { normalizeRoomId } from '../../../game/online/fields.ts';
import { seatCharacterOf } from '../../../game/online/room/characters.ts';
import { isPointsCompetitionRoom, normalizeCompetitionType } from '../../../game/online/room/kinds.ts';
import { competitionTypeOf, createRoomObject, type RoomWishes } from '../../../game/online/room/new-room.ts';
import { type Entrant, getPlayerSide, makePlayer, makeSpectator } from '../../../game/online/room/seats.ts';
import * as rules from '../../../game/online/rules/entering.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { loginCard } from '../../login-card/port.ts';
import { getRankedLoginCardAccessToken, isCompetitionLoginCard, isPointsEligibleLoginCard } from '../card.ts';
import {
  getCharacterById,
  getDefaultCharacterId,
  RETRIES_FOR_CHARACTERS,
  scheduleCharacterSelectSync,
} from '../connection/characters.ts';
import {
  canJoinPointsCompetition,
  getCompetitionIdentity,
  getCompetitionPlayerName,
} from '../connection/competition-identity.ts';
import {
  extractRoomIdFromInput,
  generateRoomId,
  getOrCreatePlayerId,
  getOrCreateSpectatorId,
} from '../connection/identities.ts';
import { remember } from '../connection/remembered.ts';
import { getBackendSettings, shouldUseRemote } from '../connection/settings.ts';
import { snapshot } from '../connection/viewer-copy.ts';
import { readLocalRoom, writeLocalRoom } from '../local-rooms.ts';
import type { OperationOptions } from '../requests.ts';
import { applyLocally, type LocalRule, send } from './backends.ts';

/**
 * Brings a player or a spectator into a room, on the server or in local storage. createRoom,
 * joinRoom and watchRoom each settle an id and an entrant, then either send a payload or run a
 * rule locally. The local paths also remember the room themselves, which the transport does for
 * server rooms. In a points competition the character is assessed before anything is created or
 * sent, so a refusal leaves no room behind.
 */
export interface JoinOptions extends OperationOptions {
  displayName?: string | undefined;
  characterId?: string | undefined;
  allyCharacterId?: string | undefined;
  /** Whoever says that it is a points room has his character assessed before he asks to join. */
  competitionType?: string | undefined;
}

export interface CreateOptions extends JoinOptions, RoomWishes {
  /** The code that is wanted. */
  roomId?: string | undefined;
  seasonId?: string | undefined;
}

export interface WatchOptions extends OperationOptions {
  displayName?: string | undefined;
  forceSpectator?: boolean;
}

const NO_LOCAL_POINTS = '积分赛只允许连接具备比赛卡校验和权威计分的服务器，不能使用本地 mock。';

export async function createRoom(options: CreateOptions = {}): Promise<OnlineRoom> {
  const type = competitionTypeOf(options);
  const isPoints = type === 'points';
  const isRemote = shouldUseRemote(options);
  // The checks that can fail at once come before the assessment, which has to be awaited.
  if (isPoints && !isRemote) throw new Error(NO_LOCAL_POINTS);
  if (isPoints && !canJoinPointsCompetition()) throw new Error('请先使用已登记的登录卡登录。');
  const characterId = options.characterId || getDefaultCharacterId(0);
  // A formal competition may be opened without a character; its owner gets a spectator's id below,
  // not a player's.
  if (!characterId && type !== 'formal') throw stillLoading('角色数据仍在加载，请稍等后再创建房间。');
  if (isPoints) await assess(characterId);

  const playerId = options.playerId || (type === 'formal' ? getOrCreateSpectatorId() : getOrCreatePlayerId());
  const owner = entrantOf(playerId, characterId, options, isPoints);
  const rankedSeasonId = options.rankedSeasonId || options.seasonId || getCompetitionIdentity().seasonId;
  // The room is built from its code on demand, because the local path may have to change the code
  // before it finds a free one.
  const build = (roomId: string) =>
    createRoomObject(roomId, { ...options, rankedSeasonId }, owner, Date.now());
  let roomId = normalizeRoomId(options.roomId) || generateRoomId();
  if (isRemote) {
    const payload = {
      room: build(roomId),
      ...(isPoints && { loginCardToken: getRankedLoginCardAccessToken() }),
    };
    // The new room carries its own code, so the operation itself is addressed to no room.
    return send('', 'createRoom', payload, { ...options, playerId });
  }

  // A wanted code that is already in use locally gives way to a generated one without an error, so
  // callers must read the code from the answer and not from their options.
  while (readLocalRoom(roomId)) roomId = generateRoomId();
  const room = writeLocalRoom(build(roomId));
  // The side is looked up in the finished room, since an owner of a formal competition and an
  // owner who plays need not stand in the same place. The same value is remembered and used for
  // the snapshot.
  const side = getPlayerSide(room, playerId);
  remember(roomId, playerId, side, getBackendSettings(options));
  return snapshot(room, side);
}

/** By its code, or by an invite link. */
export async function joinRoom(input?: string, options: JoinOptions = {}): Promise<OnlineRoom> {
  const roomId = extractRoomIdFromInput(input);
  if (!roomId) throw new Error('请先输入房间码或邀请链接。');
  const characterId = options.characterId || getDefaultCharacterId(1);
  if (!characterId) throw stillLoading('角色数据仍在加载，请稍等后再加入房间。');
  const playerId = options.playerId || getOrCreatePlayerId();

  if (!shouldUseRemote(options))
    return enterLocally(roomId, playerId, options, (room, _caller, now) => {
      // Whether this is a points room is known only once the room has been read, so the test sits
      // inside the rule. Throwing here comes before the write and leaves the stored room as it
      // was.
      if (isPointsCompetitionRoom(room)) throw new Error(NO_LOCAL_POINTS);
      // Locally the room can be asked, so the card's name is used only in a competition; elsewhere
      // the chosen display name stands.
      const usesCardName = room.competitionRoom && isCompetitiveLogin();
      return rules.joinRoom(room, entrantOf(playerId, characterId, options, usesCardName), now);
    });

  const isEligible = isPointsEligibleLoginCard();
  // The room's kind is not looked up before joining, so the assessment depends on what the caller
  // says in competitionType. Without it a points-eligible card still sends its token, but no
  // assessment is made here.
  if (isEligible && normalizeCompetitionType(options.competitionType) === 'points') await assess(characterId);
  // Unlike the local path, this one has no room to ask, so a competitive login sends the card's
  // name whatever kind of room it is.
  const entrant = entrantOf(playerId, characterId, options, isCompetitiveLogin());
  const payload = {
    player: makePlayer('right', entrant, Date.now()),
    competitionPlayer: isCompetitiveLogin(),
    competitionIdentity: entrant.competitionIdentity,
    ...(isEligible && { loginCardToken: getRankedLoginCardAccessToken() }),
  };
  return send(roomId, 'joinRoom', payload, { ...options, playerId });
}

export async function watchRoom(roomId: string, options: WatchOptions = {}): Promise<OnlineRoom> {
  // Watching draws on the spectator id, kept apart from the player id that joinRoom uses.
  const playerId = options.playerId || getOrCreateSpectatorId();
  const entrant = { playerId, displayName: options.displayName };
  if (!shouldUseRemote(options))
    return enterLocally(roomId, playerId, options, (room, _caller, now) =>
      rules.watchRoom(room, entrant, now),
    );
  const payload = {
    spectator: makeSpectator(entrant, Date.now()),
    forceSpectator: options.forceSpectator ?? false,
  };
  return send(roomId, 'watchRoom', payload, { ...options, playerId });
}

/** A room that the server answers is remembered by the transport. */
async function enterLocally(
  roomId: string,
  playerId: string,
  options: OperationOptions,
  rule: LocalRule,
): Promise<OnlineRoom> {
  // Remembering comes after the rule has passed, so a refused entry is not remembered.
  const room = await applyLocally(roomId, rule, { ...options, playerId });
  remember(room.roomId, playerId, room.viewerSide ?? '', getBackendSettings(options));
  return room;
}

function entrantOf(
  playerId: string,
  characterId: string,
  options: JoinOptions,
  usesCardName: boolean,
): Entrant {
  // An id the pool does not know falls back on the first default character, even for a joiner,
  // whose own default is the second one. The ally has no such fallback.
  const card = getCharacterById(characterId) ?? getCharacterById(getDefaultCharacterId(0));
  return {
    playerId,
    displayName: usesCardName ? getCompetitionPlayerName() : options.displayName,
    character: seatCharacterOf(card),
    ally: seatCharacterOf(getCharacterById(options.allyCharacterId ?? '')),
    competitionIdentity: isCompetitiveLogin() ? getCompetitionIdentity() : null,
  };
}

function isCompetitiveLogin(): boolean {
  return isCompetitionLoginCard() || isPointsEligibleLoginCard();
}

async function assess(characterId: string): Promise<void> {
  // If the login card offers no assessment, the optional call gives undefined and the character is
  // refused like one that failed.
  const answer = await loginCard().ensureRankedCharacterAssessment?.(characterId);
  if (!answer?.ok) throw new Error(answer?.message || '所选角色未通过积分赛战力评估。');
}

function stillLoading(message: string): Error {
  // The sync is scheduled while the error is being made, so a later try may find the characters
  // loaded. The error is returned, not thrown: the caller has to throw it.
  scheduleCharacterSelectSync(RETRIES_FOR_CHARACTERS);
  return new Error(message);
}

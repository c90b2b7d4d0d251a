// The room endpoint: this server's one hall under the real clock.
import { randomInt } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';
import { seededRandom } from '../../game/base/random.ts';
import { ONLINE_ROOM_PATH } from '../../game/online/constants.ts';
import { type OnlineRequestEnvelope, readRequestEnvelope } from '../../game/online/protocol.ts';
import { type RefusalCode, RoomRefusal } from '../../game/online/rules/caller.ts';
import { askingCard } from '../accounts/asking.ts';
import { type Answer, type Call, headerOf, pack, Refusal } from '../http.ts';
import type { Routes } from '../router.ts';
import { settings } from '../settings.ts';
import { createHall } from './hall.ts';
import { AS_TOLD, operate } from './operations.ts';
import { payDebts, payRewards } from './rewards.ts';

const ROOM_BODY_LIMIT = 4 * 1024 * 1024;

/** Never 404, which the page takes for the end of its room. */
const STATUSES: Readonly<Record<RefusalCode, number>> = {
  INVALID_REQUEST: 400,
  NOT_ALLOWED: 403,
  STALE_TURN: 409,
  WRONG_PHASE: 422,
  ROOM_FULL: 422,
};

export const hall = createHall({
  now: () => Date.now(),
  random: settings.testSeed ? seededRandom(settings.testSeed) : () => randomInt(2 ** 32) / 2 ** 32,
  onResult: payRewards,
});

export const roomRoutes: Routes = {
  [ONLINE_ROOM_PATH]: { POST: answerRoomRequest },
};

async function answerRoomRequest(call: Call): Promise<Answer> {
  try {
    const envelope = readRequestEnvelope(await call.readBody(ROOM_BODY_LIMIT));
    if (!envelope) throw new RoomRefusal('INVALID_REQUEST', '无法识别的房间操作。');
    payDebts();
    if (envelope.operation === 'getRoom') await waitForTurn();
    return await answerFrom(envelope, call);
  } catch (error) {
    if (error instanceof RoomRefusal) return refuse(STATUSES[error.code], error.code, error);
    if (error instanceof Refusal) return refuse(error.status, error.reasonCode, error);
    throw error;
  }
}

/** Most polls bring nothing new, and packing a room costs a hundred times as much as sending it. */
async function answerFrom(envelope: OnlineRequestEnvelope, call: Call): Promise<Answer> {
  const { playerId } = envelope;
  const accepted = headerOf(call, 'accept-encoding');
  const told = hall.rooms.get(envelope.roomId)?.told.get(playerId);
  const known = told?.accepted === accepted ? told : undefined;
  const answer = operate(hall, envelope, askingCard(call), known?.revision);
  if (answer === AS_TOLD) return known ? { packed: await known.packed } : {};
  if (!('room' in answer)) return { body: answer };
  const { revision, roomId } = answer.room;
  const packed = pack(answer, call.request);
  const kept = hall.rooms.get(roomId);
  if (kept && answer.side) {
    // Older ones serve nobody any more, and a stream of spectators would leave one each.
    for (const [listener, heard] of kept.told) if (heard.revision !== revision) kept.told.delete(listener);
    kept.told.set(playerId, { revision, accepted, packed });
  }
  return { packed: await packed };
}

/** Pages that are answered together ask together again, so a crowd is let through one after another. */
const [APART_MS, LONGEST_WAIT_MS] = [4, 400];
let lastTurn = 0;

async function waitForTurn(): Promise<void> {
  const now = performance.now();
  lastTurn = Math.min(Math.max(now, lastTurn + APART_MS), now + LONGEST_WAIT_MS);
  if (lastTurn > now) await wait(lastTurn - now);
}

/** The page's rooms read the code as `code`. */
function refuse(status: number, code: string, { message }: Error): Answer {
  return { status, body: { ok: false, error: message, reasonCode: code, code } };
}

// Players for tests of the room endpoint. They speak raw JSON, so a test can forge whatever it likes.
import { type JsonRecord, recordOf } from '../../../game/base/json.ts';
import type { OnlineRoomReply } from '../../../game/online/protocol.ts';
import roster from '../../../site/public/data/character-cards-v0.1.json' with { type: 'json' };
import type { TestServer } from './server-fixture.ts';

export const ROOM = 'ROOM42';
export const OFFICIAL_IDS = roster.cards
  .filter((card) => !recordOf(card).battleUnavailable)
  .map(({ characterId }) => characterId);

/** An answer and a refusal in one, with its status. */
export type Heard = OnlineRoomReply & { status: number; code?: string; error?: string };
export type Player = ReturnType<typeof playerAt>;

export function playerAt(
  server: TestServer,
  playerId: string,
  headers: Record<string, string> = {},
  roomId = ROOM,
) {
  async function ask(operation: string, payload: JsonRecord = {}, more: JsonRecord = {}): Promise<Heard> {
    const request = { operation, roomId, playerId, payload, ...more };
    const { status, body } = await server.ask('/online-room', request, { headers });
    return { ...body, status } as Heard;
  }
  /** For the room's present turn, unless the fields say otherwise. */
  async function command(fields: JsonRecord, more: JsonRecord = {}): Promise<Heard> {
    const { room } = await ask('getRoom');
    const head = {
      turnId: room.turnState.turnId,
      expectedRound: room.round,
      expectedBattleRevision: room.battleRevision,
    };
    return ask('battleCommand', { command: { ...head, ...fields } }, more);
  }
  return {
    playerId,
    ask,
    command,
    create: (kind: JsonRecord = {}) => ask('createRoom', { room: { roomId: ROOM, ...kind } }),
    pass: (fields: JsonRecord = {}) =>
      command({ type: 'lock_actions', actions: [{ actionId: 'online_pass_turn' }], ...fields }),
  };
}

/** The host's is the stronger by far, so that a fight to the end is short. */
export const UNEVEN_IDS = ['morvane_heian_or_corlandis', 'trovick_main_start'];

export async function startBattle(host: Player, guest: Player, kind: JsonRecord = {}): Promise<Heard> {
  await host.create(kind);
  await host.ask('joinRoom');
  await guest.ask('joinRoom');
  await host.ask('lockCharacter', { characterId: UNEVEN_IDS[0] });
  return guest.ask('lockCharacter', { characterId: UNEVEN_IDS[1] });
}

/** The attacker plays the hardest blow that he may, turn after turn, while the other stands by. */
export async function fightToTheEnd(attacker: Player, other: Player): Promise<Heard> {
  for (;;) {
    let heard = await attacker.ask('getRoom');
    if (heard.room.phase !== 'turn_selecting') return heard;
    const blows = (heard.privateState?.handState.cards ?? []).toSorted(
      (one, next) => (next.action?.damage ?? 0) - (one.action?.damage ?? 0),
    );
    for (const { cardInstanceId } of blows.toReversed())
      if (heard.privateState?.handState.pendingDiscardCount) {
        const after = await attacker.command({ type: 'discard_cards', cardInstanceIds: [cardInstanceId] });
        if (after.ok) heard = after;
      }
    for (const { cardInstanceId } of blows)
      if ((await attacker.command({ type: 'lock_actions', actions: [{ cardInstanceId }] })).ok) break;
    await attacker.pass();
    await other.pass();
  }
}

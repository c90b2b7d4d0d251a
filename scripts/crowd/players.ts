// Players in rooms for two, who ask for their room as often as a page does and stand by whenever they have thought.
import { setTimeout as wait } from 'node:timers/promises';
import { type JsonRecord, recordOf } from '../../game/base/json.ts';
import { ONLINE_ROOM_PATH } from '../../game/online/constants.ts';
import roster from '../../site/public/data/character-cards-v0.1.json' with { type: 'json' };
import { ask, type Heard } from './request.ts';

/**
 * The pause runs from the answer, not from the question, so a slow server is also asked less
 * often.
 */
const POLL_AFTER_MS = 1600;
const THINKS_FOR_MS = 8000;

export async function playInPairs(origin: string, players: number, forMs: number) {
  const [polls, locks]: [number[], number[]] = [[], []];
  const endpoint = new URL(ONLINE_ROOM_PATH, origin).href;
  // The room follows from the digits of the player's id: `host_3` and `guest_3` both speak to
  // `CROWD3`.
  const say = (playerId: string, operation: string, payload: JsonRecord = {}, accepted?: string) => {
    const roomId = `CROWD${playerId.replace(/\D/g, '')}`;
    return ask(endpoint, { operation, roomId, playerId, payload }, accepted);
  };

  // The random first wait keeps the players from asking in step. The time is checked before each
  // question, so the last answer may come after `until`.
  async function poll(playerId: string, until: number): Promise<void> {
    await wait(Math.random() * POLL_AFTER_MS);
    while (performance.now() < until) {
      polls.push((await say(playerId, 'getRoom', {}, 'br')).milliseconds);
      await wait(POLL_AFTER_MS);
    }
  }
  // Thinking takes 4 to 12 seconds. The time is checked after it, so nobody locks once the run is
  // over.
  async function standBy(playerId: string, until: number): Promise<void> {
    for (;;) {
      await wait(THINKS_FOR_MS * (0.5 + Math.random()));
      if (performance.now() > until) return;
      // The command has to name the present turn, round and revision, so the room is read anew
      // just before. Only the command's time goes into `locks`.
      const { room } = (await say(playerId, 'getRoom')).body;
      locks.push(
        (await say(playerId, 'battleCommand', { command: standByIn(recordOf(room)) }, 'br')).milliseconds,
      );
    }
  }

  // Places 4 and 5 become `host_2` and `guest_2`. With an odd number of players the last host sits
  // alone.
  const ids = Array.from({ length: players }, (_, place) => `${place % 2 ? 'guest' : 'host'}_${place >> 1}`);
  // One after another, since a host must have created the room before the guest joins it. None of
  // these requests is measured.
  for (const [place, playerId] of ids.entries()) {
    const isHost = place % 2 === 0;
    const { characterId } = roster.cards[place % roster.cards.length] ?? {};
    if (isHost) await say(playerId, 'createRoom', { room: { roomId: `CROWD${place >> 1}` } });
    await say(playerId, 'joinRoom');
    expectOk(await say(playerId, 'lockCharacter', { characterId }));
  }
  // The end is set only now, so that seating many players does not shorten the time they play.
  const until = performance.now() + forMs;
  // Each player polls and stands by side by side. One failing request rejects the whole run.
  await Promise.all(ids.flatMap((playerId) => [poll(playerId, until), standBy(playerId, until)]));
  return { polls, locks };
}

function standByIn({ turnState, round, battleRevision }: JsonRecord): JsonRecord {
  const { turnId } = recordOf(turnState);
  const actions = [{ actionId: 'online_pass_turn' }];
  return {
    type: 'lock_actions',
    turnId,
    expectedRound: round,
    expectedBattleRevision: battleRevision,
    actions,
  };
}

function expectOk({ status, body }: Heard): void {
  if (status !== 200) throw new Error(String(body.error));
}

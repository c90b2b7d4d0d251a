// A night walked through without fighting: battles count as won.

import { connectNight } from '../../../../game/expedition/ports.ts';
import { getActiveRun, saveRun } from '../../../../game/expedition/records/card-record.ts';
import { getLoginIdentity } from '../../../../game/expedition/records/identity.ts';
import { advanceRoute } from '../../../../game/expedition/road/advance.ts';
import { completeCurrentNode, currentNode } from '../../../../game/expedition/run/nodes.ts';
import { resolveNode } from '../../../../game/expedition/scenes/resolve-node.ts';
import { startRunFlow } from '../../../../game/expedition/scenes/start.ts';
import { createVelinScoreOutbox } from '../../../../game/expedition/scores/outbox.ts';
import { type ScoreReply, uploadScore } from '../../../../game/expedition/scores/score-server.ts';
import type { VelinDialog, VelinRun } from '../../../../game/expedition/types.ts';
import { characterOf } from '../../../../scripts/nights/characters.ts';
import { openNight } from '../night-fixture.ts';

/**
 * Narrows the type and fails at the spot where something is missing. Zero, false and an empty
 * string count as present.
 */
export function given<Value>(value: Value | null | undefined): Value {
  if (value === null || value === undefined) throw new Error('It is not there.');
  return value;
}

/** Dialogs are answered with the first of `answers` that they offer, else with their first button. */
export async function beginWalk(...answers: string[]) {
  const { store: memory, statuses } = openNight();
  const world = {
    answers,
    dialogs: [] as VelinDialog[],
    statuses,
    /** Storage refuses the keys that hold this text. */
    refuses: 'nothing',
    /** In place of the receipt. */
    reply: undefined as ScoreReply | undefined,
  };
  const store = {
    read: memory.read,
    // Returns false for a refused key and writes nothing. The text is read at each call, so a test
    // can begin refusing in mid-walk.
    write: (key: string, value: string) => !key.includes(world.refuses) && memory.write(key, value),
  };
  // Without a set reply the server sends the same run back, which uploadScore takes as the
  // receipt.
  const post = async (_to: string, run: object) => world.reply ?? { status: 200, data: { ok: true, run } };
  const link = { origins: () => ['here'], post, get: () => Promise.reject() };
  // Handed out as well, so that a test can put a new outbox over the same storage, as a reload
  // would.
  const openOutbox = () =>
    connectNight({
      outbox: createVelinScoreOutbox({
        storage: store,
        now: Date.now,
        upload: (run) => uploadScore(link, run),
      }),
    });
  openOutbox();
  connectNight({
    store,
    async ask(dialog) {
      world.dialogs.push(dialog);
      const offered = [...dialog.actions, ...(dialog.choices ?? [])].map(({ id }) => id);
      // Closing goes before any answer that would fit.
      if (world.answers.includes(`close ${dialog.kind}`)) return null;
      // The order of the answers decides, not that of the buttons: with answers b, a and buttons
      // a, b the result is b. A dialog that offers nothing gets null.
      return world.answers.find((id) => offered.includes(id)) ?? offered[0] ?? null;
    },
    loginCard: {
      holder: () => ({ nickname: '甲', isCompetitionCard: false }),
      characterCards: () => [characterOf({ character: 'middling' })],
    },
  });
  await startRunFlow();

  const identity = given(getLoginIdentity());
  // Throws once no run is active, for instance after an ending.
  const run = () => given(getActiveRun(identity));
  const node = () => given(currentNode(run()));
  const tap = () => resolveNode(node().id);
  // The edit has to change the run in place, since its return value is ignored; saveRun then makes
  // the change last.
  const change = (edit: (run: VelinRun) => unknown) => {
    const changed = run();
    edit(changed);
    saveRun(identity, changed);
  };
  async function walkTo(action: string): Promise<void> {
    // The node is looked up anew on every pass. Nodes with an encounter are completed and the
    // route advanced without a fight; the others are tapped and answer their dialogs. An action
    // that the chosen road lacks is not reported as such: the walk goes on until a lookup or a
    // step throws.
    while (node().action !== action)
      if (node().encounterId) change((won) => advanceRoute(won, given(completeCurrentNode(won))));
      else await tap();
  }
  return { world, identity, run, node, tap, change, walkTo, openOutbox };
}

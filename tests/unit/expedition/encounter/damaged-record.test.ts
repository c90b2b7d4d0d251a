/*
 * Hands a battle over to a second fighter, then damages its stored record again and again and
 * checks that the night still leads into a battle that can be played with finite health and
 * energy. Every trial starts from the same sound record, so damage does not add up from one to the
 * next.
 */
import { expect, test } from 'vitest';
import { seededRandom } from '../../../../game/base/random.ts';
import { connectNight, nightPorts } from '../../../../game/expedition/ports.ts';
import { STORAGE_KEY } from '../../../../game/expedition/records/store.ts';
import { currentNode } from '../../../../game/expedition/run/nodes.ts';
import { resolveNode } from '../../../../game/expedition/scenes/resolve-node.ts';
import { continueCurrentRun } from '../../../../game/expedition/scenes/start.ts';
import { openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { closePage, playRound, runningBattle } from '../../../../scripts/nights/duel.ts';
import { damageJson } from '../../damage.ts';
import { openNight } from '../night-fixture.ts';
import { given, storedRun } from './fight.ts';

const TRIALS = 25;

test.each(['klothwin', 'abrevoth_station'])(
  'a damaged record of the handed-over battle of %s still leads into a battle',
  async (encounterId) => {
    openNight();
    const fight = await openBossFight(encounterId);
    await playRound(fight.battle());
    // No health at the start of the round brings about the fall, and with it the handoff that the
    // flag below confirms.
    fight.battle().resourceState.p1.hp = 0;
    await playRound(fight.battle());
    const record = JSON.stringify(fight.run().activeEncounter);
    const store = given(nightPorts.store.read(STORAGE_KEY));
    expect(record).toContain('"fateHandoffUsed":true');
    // The trials replace this exact text inside the store. If it were not there, `split` and
    // `join` would change nothing and sound data would be tested.
    expect(store).toContain(record);

    const random = seededRandom(encounterId);
    // Takes the last action, or else the first choice.
    connectNight({ ask: async ({ actions, choices }) => (actions.at(-1) ?? choices?.[0])?.id ?? null });
    for (let trial = 0; trial < TRIALS; trial += 1) {
      const { json, how } = damageJson(record, random);
      nightPorts.store.write(STORAGE_KEY, store.split(record).join(json));
      closePage();
      await continueCurrentRun();
      // A record that cannot be used is dropped, and its stop is played afresh.
      if (!runningBattle()) await resolveNode(given(currentNode(storedRun())).id);
      const battle = runningBattle();
      expect(battle, how).not.toBeNull();
      await playRound(given(battle));
      const { p1, p2 } = given(battle).resourceState;
      expect([p1.hp, p1.ce, p2.hp, p2.ce].every(Number.isFinite), how).toBe(true);
    }
  },
  60_000,
);

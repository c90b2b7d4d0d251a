// What a full store costs: every end check of a battle reads the run, and every step saves it.
import { evaluateBattleState } from '../../game/expedition/battle/objectives.ts';
import { createMemoryStore } from '../../game/expedition/ports.ts';
import { getActiveRun, saveRun, updateCardRecord } from '../../game/expedition/records/card-record.ts';
import { getLoginIdentity } from '../../game/expedition/records/identity.ts';
import { MOST_KEPT_RUNS } from '../../game/expedition/records/profile.ts';
import { STORAGE_KEY } from '../../game/expedition/records/store.ts';
import { currentNode } from '../../game/expedition/run/nodes.ts';
import { resolveNode } from '../../game/expedition/scenes/resolve-node.ts';
import { startRunFlow } from '../../game/expedition/scenes/start.ts';
import type { VelinLoginIdentity } from '../../game/expedition/types.ts';
import { runningBattle } from '../nights/duel.ts';
import { loadShippedNight, playNight } from '../nights/night.ts';
import { drawPlan } from '../nights/plan.ts';
import { loadShippedDuel } from '../shipped-duel.ts';
import { inTurn, timeLine } from './measure.ts';

/**
 * Settled runs to play for real. fillStore repeats them until the list holds MOST_KEPT_RUNS
 * entries.
 */
const PLAYED_NIGHTS = 3;

export async function measureNights(): Promise<string[]> {
  // The store has to be filled first, since both timed lines work on the run and the battle that
  // this returns.
  const { store, identity, run, battle } = await fillStore();
  const size = Math.round((store.read(STORAGE_KEY) ?? '').length / 1000);
  return [
    timeLine('for an end check', () => evaluateBattleState(battle)),
    timeLine('to save the run and read it again', () => saveRun(identity, run) && getActiveRun(identity)),
    `${size.toLocaleString('en').padStart(9)} thousand characters in the store`,
  ];
}

/** Thirty settled nights, and one that stands in its first battle. Few are played: copies weigh as much. */
export async function fillStore() {
  loadShippedDuel();
  loadShippedNight();
  const store = createMemoryStore();
  // The nights are played one after another into the same store, with seeds 0, 1 and 2, so their
  // runs gather in one record.
  for (let seed = 0; seed < PLAYED_NIGHTS; seed += 1)
    await playNight(drawPlan(seed, { character: 'strong', reload: '0' }), { store });
  const identity = getLoginIdentity();
  if (!identity) throw new Error('Nobody is logged in.');
  updateCardRecord(identity, (record) => {
    // The old list is read to the end before the new one replaces it. The copies share their
    // nested objects here and differ only in runId, which keeps them apart as runs.
    record.runs = Array.from({ length: MOST_KEPT_RUNS }, (_, place) => ({
      ...inTurn(record.runs, place),
      runId: `velin-run-${place}`,
    }));
  });
  // The last night starts only after the list is full, so its run is saved on top of the settled
  // ones.
  return { store, identity, ...(await walkIntoBattle(identity)) };
}

async function walkIntoBattle(identity: VelinLoginIdentity) {
  await startRunFlow();
  // Each pass reads the run and the battle anew, because resolving a node changes what they are.
  // The walk ends at the first node that leaves a battle running, and a missing run or node throws
  // instead of looping on.
  for (;;) {
    const [run, battle] = [getActiveRun(identity), runningBattle()];
    const node = run && currentNode(run);
    if (!run || !node) throw new Error('The night has not begun.');
    if (battle) return { run, battle };
    await resolveNode(node.id);
  }
}

// A night that begins at one boss: the run stands on that boss's branch with a fresh party, and all else is real.
import { ownEntry } from '../../game/base/json.ts';
import type { VelinBattle } from '../../game/expedition/battle/types.ts';
import { nightConfig } from '../../game/expedition/night.ts';
import { getActiveRun, saveRun } from '../../game/expedition/records/card-record.ts';
import { getLoginIdentity } from '../../game/expedition/records/identity.ts';
import { finishExpeditionStage } from '../../game/expedition/run/expedition.ts';
import { recordHistoryMilestone } from '../../game/expedition/run/history.ts';
import { currentNode } from '../../game/expedition/run/nodes.ts';
import { ensurePartyPresent } from '../../game/expedition/run/party.ts';
import { createRun } from '../../game/expedition/run/run.ts';
import { resolveNode } from '../../game/expedition/scenes/resolve-node.ts';
import type { VelinDialog, VelinRun, VelinRunNode } from '../../game/expedition/types.ts';
import { playerOf, type Way } from './answers.ts';
import { characterOf } from './characters.ts';
import { type CardPlayer, closePage, playBattle, runningBattle } from './duel.ts';
import { sitDown } from './night.ts';
import { drawPlan, type PlanOptions } from './plan.ts';
import { rideTo } from './ride.ts';

export interface FightSetting extends Partial<Pick<PlanOptions, 'character' | 'buff'>> {
  seed?: number;
  /** What the night has changed so far. Naming any also gives the keys and stages that every gate asks for. */
  milestones?: readonly string[];
  /** The last word on the run before it is saved. */
  prepare?(run: VelinRun): void;
}

export interface BossFight {
  /** The one that is running; throws where none is. */
  battle(): VelinBattle;
  /** The stored one; throws once it is settled. */
  run(): VelinRun;
  /** All that were shown so far. */
  dialogs(): VelinDialog[];
  /** Closes the page, and taps the boss's node again. */
  reload(): Promise<void>;
  /** To the end of the last battle, handoffs and rotations included. Answers the battles. */
  play(how: Way | CardPlayer): Promise<VelinBattle[]>;
}

/** A boss that no branch lists is reached through the scene that adds its node. */
const LEAD_INS = { morvane_death_battle: 'dravmire_ambush' };

/** The shipped duel and night must be loaded. The boss's node has been tapped, and its dialogs are answered. */
export async function openBossFight(encounterId: string, setting: FightSetting = {}): Promise<BossFight> {
  const { seed = 1, character = 'middling', buff = '', milestones, prepare } = setting;
  const plan = drawPlan(seed, { character, buff, reload: '0' });
  const { moments } = sitDown(plan, {});
  const identity = there(getLoginIdentity(), 'login card');
  const run = createRun(identity, characterOf(plan));
  const leadIn = ownEntry(LEAD_INS, encounterId);
  let node = standBefore(run, leadIn ?? encounterId, milestones);
  prepare?.(run);
  saveRun(identity, run);
  if (leadIn) {
    await resolveNode(node.id);
    const led = there(getActiveRun(identity), 'active run');
    delete led.flags.pendingStageRest;
    saveRun(identity, led);
    node = there(currentNode(led), 'node');
  }
  await resolveNode(node.id);

  return {
    battle: () => there(runningBattle(), 'running battle'),
    run: () => there(getActiveRun(identity), 'active run'),
    dialogs: () => moments.flatMap((moment) => (moment.kind === 'dialog' ? [moment.dialog] : [])),
    async reload() {
      closePage();
      await resolveNode(node.id);
    },
    async play(how) {
      const battles: VelinBattle[] = [];
      for (let battle = runningBattle(); battle; battle = runningBattle()) {
        battles.push(battle);
        await playBattle(battle, typeof how === 'string' ? playerOf(how) : how);
      }
      return battles;
    },
  };
}

/** Puts a new run before that encounter's node, with everybody present. */
export function standBefore(
  run: VelinRun,
  encounterId: string,
  milestones?: readonly string[],
): VelinRunNode {
  const { openingParty, reinforcements, additionalParty } = nightConfig();
  ensurePartyPresent(
    run,
    [...openingParty, ...reinforcements, ...additionalParty].map(({ id }) => id),
  );
  if (milestones) changeHistory(run, milestones);
  return rideTo(run, encounterId);
}

function changeHistory(run: VelinRun, milestones: readonly string[]): void {
  const early = nightConfig().expeditionDesign.stages.filter(({ danger }) => danger <= 3);
  for (const [place, { id: stageId }] of early.entries()) {
    const key = { id: `key:${stageId}`, kind: place % 2 ? 'rescue' : 'intelligence', label: '', stageId };
    run.expedition.causalKeys[key.id] = { ...key, nodeId: '', acquiredAt: run.startedAt };
    finishExpeditionStage(run.expedition, stageId);
  }
  for (const id of milestones) there(recordHistoryMilestone(run, id), `milestone ${id}`);
}

function there<Value>(value: Value | null | undefined, name: string): Value {
  if (value === null || value === undefined) throw new Error(`There is no ${name}.`);
  return value;
}

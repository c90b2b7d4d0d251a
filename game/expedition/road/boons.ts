// After a victory that matters, the party takes one of three boons for the rest of the night.
import { getEncounter } from '../battle/scene.ts';
import type { VelinBattle } from '../battle/types.ts';
import type { BattleEnd } from '../encounter/types.ts';
import { ask, nightConfig } from '../night.ts';
import { saveRun } from '../records/card-record.ts';
import { applyBoonChoice, getBoonOffers, recordKeyVictory } from '../run/boons.ts';
import type { Boon, VelinDialog, VelinEncounter, VelinLoginIdentity, VelinRun } from '../types.ts';

/** What the party only watches or lives through earns it nothing. */
const WITHOUT_BOON = ['morvane_burrask_challenge', 'burrask_flashover'];

function isKeyVictoryEncounter(encounter: VelinEncounter, battle: VelinBattle): boolean {
  const { encounterId, rotationIndex } = battle.activityContext;
  const isHalfWon = encounterId === 'pholbri_rotation' && rotationIndex < 2;
  const matters = (encounter.boss || encounter.named) && !WITHOUT_BOON.includes(encounterId);
  return battle.winnerSide === 'left' && matters && !isHalfWon;
}

/** Won is won: this is saved with the battle's outcome, before the party is asked for anything. */
export function recordWonBattle({ run, node, encounter, battle }: WonBattle): void {
  const { encounterId } = battle.activityContext;
  if (isKeyVictoryEncounter(encounter, battle)) recordKeyVictory(run.expedition, encounterId, node.id);
}

type WonBattle = Pick<BattleEnd, 'run' | 'node' | 'encounter' | 'battle'>;

/** For each key victory that has brought none yet; a page closed over the question asks again. */
export async function chooseOpenBoons(identity: VelinLoginIdentity, run: VelinRun): Promise<void> {
  const { runId, expedition: state } = run;
  for (const [place, victory] of state.keyVictories.entries()) {
    const { encounterId, nodeId, stageId } = victory;
    const isChosen = state.boonHistory.some(
      (boon) => boon.encounterId === encounterId && boon.nodeId === nodeId,
    );
    const victoryOrdinal = place + 1;
    const config = nightConfig();
    const offers = isChosen
      ? []
      : getBoonOffers({ runId, stageId, encounterId, victoryOrdinal, config, state });
    const [first] = offers;
    if (!first) continue;
    const node = run.nodes.find(({ id }) => id === nodeId);
    const answer = await ask(
      boonDialog(node?.label || getEncounter(encounterId).label || '关键节点', offers),
    );
    const boon = offers.find(({ id }) => id === answer) ?? first;
    const taken = applyBoonChoice(state, boon, { encounterId, nodeId, stageId });
    if (taken)
      run.message += `获得持久赐福「${taken.label}」${taken.stacks > 1 ? `第${taken.stacks}层` : ''}。`;
    saveRun(identity, run);
  }
}

function boonDialog(victory: string, offers: readonly Boon[]): VelinDialog {
  return {
    kind: 'boon',
    title: `${victory} · 战后抉择`,
    paragraphs: [
      '关键战果已经改变后续作战条件。选择一项全队持久增益；不同构筑会改变资源、承伤与机制回应的价值。',
    ],
    choices: offers.map(({ id, label, description, maxStacks }) => ({
      id,
      label,
      description,
      tags: ['持久赐福', `最多 ${maxStacks} 层`],
    })),
    actions: offers.map(({ id, label }, place) => ({ id, label, primary: place === 0 })),
    closable: false,
  };
}

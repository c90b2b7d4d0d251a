// After a victory that matters, the party takes one of three boons for the rest of the night.
import type { VelinBattle } from '../battle/types.ts';
import { ask, nightConfig } from '../night.ts';
import { applyBoonChoice, getBoonOffers, recordKeyVictory } from '../run/boons.ts';
import type { Boon, BoonRecord, VelinDialog, VelinEncounter, VelinRun, VelinRunNode } from '../types.ts';

/** What the party only watches or lives through earns it nothing. */
const WITHOUT_BOON = ['morvane_burrask_challenge', 'burrask_flashover'];

function isKeyVictoryEncounter(encounter: VelinEncounter, battle: VelinBattle): boolean {
  const { encounterId, rotationIndex } = battle.activityContext;
  const isHalfWon = encounterId === 'pholbri_rotation' && rotationIndex < 2;
  const matters = (encounter.boss || encounter.named) && !WITHOUT_BOON.includes(encounterId);
  return battle.winnerSide === 'left' && matters && !isHalfWon;
}

export async function choosePersistentBoonAfterKeyVictory(
  run: VelinRun,
  node: VelinRunNode,
  encounter: VelinEncounter,
  battle: VelinBattle,
): Promise<BoonRecord | null> {
  const { runId, expedition: state } = run;
  const { encounterId } = battle.activityContext;
  const isCounted = state.keyVictories.some(
    (won) => won.encounterId === encounterId && won.nodeId === node.id,
  );
  if (!isKeyVictoryEncounter(encounter, battle) || isCounted) return null;

  const stageId = state.currentStageId;
  const victoryOrdinal = state.keyVictories.length + 1;
  const offers = getBoonOffers({ runId, stageId, encounterId, victoryOrdinal, config: nightConfig(), state });
  recordKeyVictory(state, encounterId, node.id, stageId);
  const [first] = offers;
  if (!first) return null;

  const answer = await ask(boonDialog(node.label || encounter.label || '关键节点', offers));
  const boon = offers.find(({ id }) => id === answer) ?? first;
  const taken = applyBoonChoice(state, boon, { encounterId, nodeId: node.id, stageId });
  if (taken) run.message = `获得持久赐福「${taken.label}」${taken.stacks > 1 ? `第${taken.stacks}层` : ''}。`;
  return taken;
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

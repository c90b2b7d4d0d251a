// A key victory offers three boons, and the one that is taken stays with the party for the rest of the night.
import { copyJson, ownEntry } from '../../base/json.ts';
import { type Random, randomInt } from '../../base/random.ts';
import { nowIso } from '../night.ts';
import { TRADEOFF_SCALES } from '../types/config.ts';
import type {
  Boon,
  BoonEffect,
  BoonRecord,
  ExpeditionState,
  KeyVictory,
  VelinIncidentConfig,
} from '../types.ts';
import { chanceOf } from './seeds.ts';

export function getBoonOffers(victory: {
  runId: string;
  stageId: string;
  encounterId: string;
  /** Counted from 1. */
  victoryOrdinal: number;
  config: VelinIncidentConfig;
  state: ExpeditionState;
}): Boon[] {
  const { runId, stageId, encounterId, victoryOrdinal, config, state } = victory;
  const open = config.expeditionDesign.boonPool.filter((boon) => stacksOf(state, boon) < boon.maxStacks);
  return copyJson(shuffle(open, chanceOf(runId, stageId, encounterId, victoryOrdinal, 'boons')).slice(0, 3));
}

/** The same encounter on the same node is one victory, however often it is told. */
export function recordKeyVictory(
  state: ExpeditionState,
  encounterId: string,
  nodeId = '',
  stageId = '',
): KeyVictory | null {
  if (!encounterId) return null;
  const known = state.keyVictories.find((won) => won.encounterId === encounterId && won.nodeId === nodeId);
  if (known) return { ...known };
  const victory = { encounterId, nodeId, stageId: stageId || state.currentStageId, completedAt: nowIso() };
  state.keyVictories.push(victory);
  return { ...victory };
}

/** Null for a boon that has all its stacks. */
export function applyBoonChoice(
  state: ExpeditionState,
  boon: Boon,
  { encounterId = '', nodeId = '', stageId = '' } = {},
): BoonRecord | null {
  const stacks = stacksOf(state, boon) + 1;
  if (stacks > boon.maxStacks) return null;
  const { id, label, effect, tradeoff } = copyJson(boon);
  state.boons[id] = { id, label, stacks, effect, tradeoff };
  const record = {
    id,
    label,
    stacks,
    encounterId,
    nodeId,
    stageId: stageId || state.currentStageId,
    acquiredAt: nowIso(),
  };
  state.boonHistory.push(record);
  return { ...record };
}

export type BoonAggregate = Required<BoonEffect>;

/** Scales multiply with every stack, the bonus of a rest adds up. */
export function getBoonAggregate(state: ExpeditionState): BoonAggregate {
  const aggregate: BoonAggregate = {
    maxHpScale: 1,
    maxCeScale: 1,
    outgoingScale: 1,
    incomingHpScale: 1,
    techniqueWeightScale: 1,
    mechanicResponseScale: 1,
    restRecoveryBonus: 0,
  };
  for (const { effect, tradeoff, stacks } of Object.values(state.boons)) {
    const factor = (scale: number | undefined) => Math.max(0.1, scale || 1) ** stacks;
    for (const name of TRADEOFF_SCALES) aggregate[name] *= factor(effect[name]) * factor(tradeoff[name]);
    aggregate.techniqueWeightScale *= factor(effect.techniqueWeightScale);
    aggregate.mechanicResponseScale *= factor(effect.mechanicResponseScale);
    aggregate.restRecoveryBonus += (effect.restRecoveryBonus ?? 0) * stacks;
  }
  return aggregate;
}

function stacksOf(state: ExpeditionState, { id }: Boon): number {
  return ownEntry(state.boons, id)?.stacks ?? 0;
}

/** From the end to the front, one draw a step. */
function shuffle(boons: readonly Boon[], random: Random): Boon[] {
  const order = [...boons];
  for (let place = order.length - 1; place > 0; place -= 1) {
    const other = randomInt(random, 0, place);
    const [here, there] = [order[place], order[other]];
    if (here && there) [order[place], order[other]] = [there, here];
  }
  return order;
}

// What the fire leaves in the run: three wounds that no choice changes, and the price and the points of the choice.
import { copyJson, isRecord, type JsonRecord, recordOf } from '../../../base/json.ts';
import { nowIso } from '../../night.ts';
import { currentNode } from '../../run/nodes.ts';
import { addScore, scoreFor } from '../../run/score.ts';
import type { VelinRun } from '../../types.ts';
import { capHp, findReadyMember, leaveNode } from '../contract/outcome.ts';
import {
  FLASHOVER_ENCOUNTER_ID,
  type FlashoverActorState,
  findFlashoverMechanic,
  PLAIN_REACTION,
} from './mechanic.ts';

/**
 * Keeps the record of the fire in the run's flags and applies its consequences to the party.
 * Initializing creates the record or finds the one already there; settling calls it, wounds the
 * members, charges the player, adds the points, completes the record and leaves the node. The
 * record is changed in place, so the object returned to callers and the one in the flags are the
 * same at that moment.
 */
const STATE_SCHEMA = 'vesk.velin.burrask-flashover.interaction.state.v1';

/** Of a run, of its flags, or the state itself. No rule reads it: it is kept for the record. */
export function getBurraskFlashoverBossInteractionState(source: object): JsonRecord | null {
  // The default lets one lookup serve three kinds of source. Flags hold the state under its own
  // name, a bare state has no such field and stands for itself, and a run is reached through the
  // second candidate. The schema then sorts out the wrong candidates, such as the run itself.
  const { burraskFlashoverInteraction = source, flags } = recordOf(source);
  const candidates = [burraskFlashoverInteraction, recordOf(flags).burraskFlashoverInteraction];
  return candidates.filter(isRecord).find(({ schema }) => schema === STATE_SCHEMA) ?? null;
}

export function initializeBurraskFlashoverBossMechanic(run: VelinRun): JsonRecord | null {
  const mechanic = findFlashoverMechanic();
  if (!mechanic) return null;
  const known = getBurraskFlashoverBossInteractionState(run);
  // A record with the same id is returned untouched, so opening the scene again does not set it
  // back to awaiting a choice.
  if (known?.id === mechanic.id) return known;
  run.flags.burraskFlashoverInteraction = {
    schema: STATE_SCHEMA,
    id: mechanic.id,
    status: 'awaiting_afterheat_choice',
    reactionId: '',
    fixedOutcomeApplied: false,
    burraskDefeated: false,
    actorStates: copyJson(mechanic.actorStates),
    gameplayAbstraction: true,
    recordedAt: '',
  };
  return run.flags.burraskFlashoverInteraction;
}

export function settleBurraskFlashoverCanonicalOutcome(
  run: VelinRun,
  reactionId: string,
  node = currentNode(run),
) {
  const mechanic = findFlashoverMechanic();
  const interaction = initializeBurraskFlashoverBossMechanic(run);
  if (!mechanic || !interaction || !node) return null;
  const { reactions, actorStates } = mechanic;
  // An id that is not listed falls back to the first reaction, and an empty list to the plain one.
  const reaction = reactions.find(({ id }) => id === reactionId) ?? reactions[0] ?? PLAIN_REACTION;

  // A member who is not found ready yields an empty list, which flatMap drops, so the result names
  // only those really wounded.
  const applied = actorStates.flatMap((actorState) => burn(run, actorState) ?? []);
  const playerHpCost = singePlayer(run, reaction.playerHpCostRatio);
  const score = addScore(run, 'event', scoreFor(run, 'event') * reaction.scoreScale, node);
  Object.assign(interaction, {
    status: 'canon_outcome_applied',
    reactionId: reaction.id,
    reactionLabel: reaction.label,
    fixedOutcomeApplied: true,
    playerHpCost,
    score,
    appliedActorStates: copyJson(applied),
    recordedAt: nowIso(),
  });
  // Copied once the record is complete; later changes to the record do not reach this one.
  run.flags.burraskFlashoverOutcome = copyJson(interaction);
  const next = leaveNode({ run, node });
  run.message = `布拉斯的瞬袭没有被改写。芬斯卓带着重伤继续前进，温莉丝与赫米斯退出当前战线；下一节点：${next}。`;
  return { mechanic, interaction, reaction, applied, playerHpCost, score };
}

function burn(run: VelinRun, { actorId, injury, hpRatioCap, remainsPresentAfterScene }: FlashoverActorState) {
  const member = findReadyMember(run, actorId);
  if (!member) return undefined;
  capHp(member, hpRatioCap);
  member.present = remainsPresentAfterScene;
  member.canonicalInjury = {
    id: `burrask_flashover_${injury}`,
    injury,
    hpRatioCap,
    incapacitatedInScene: true,
    sourceEncounterId: FLASHOVER_ENCOUNTER_ID,
    gameplayAbstraction: true,
  };
  // Read after the cap and the new presence are set, so the report shows the member as the fire
  // left them.
  const { name, currentHp, maxHp, present } = member;
  return { actorId, name, injury, currentHp, maxHp, present };
}

/** Answers the cost, though it never takes the last point. */
function singePlayer(run: VelinRun, ratio: number): number {
  const player = findReadyMember(run, 'player');
  if (!player) return 0;
  const cost = Math.round(player.maxHp * ratio);
  // With a maximum of 40 and a ratio of 0.25 the cost is 10. From 30 that leaves 20; from 6 it
  // leaves 1, and the answer is still 10. A current value of 0 is taken as the full maximum.
  player.currentHp = Math.max(1, (player.currentHp || player.maxHp) - cost);
  return cost;
}

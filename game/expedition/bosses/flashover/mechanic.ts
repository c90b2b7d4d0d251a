// 布拉斯's fire in the passage, as the document has it: whom it hurts, and what is left for the player to do.
import { type JsonRecord, recordOf, recordsOf } from '../../../base/json.ts';
import { clamp } from '../../../base/numbers.ts';
import { findEncounter } from '../../battle/scene.ts';
import { withDefaults } from '../../document/fields.ts';
import { mechanicReader } from '../contract/mechanic.ts';

/**
 * Reads the encounter's mechanic from the document into actor states and reactions whose numbers
 * are held in range. The lookup hands the encounter's bossMechanic to the normalizer, which
 * answers null unless schema and id both match. Callers therefore have to expect null before they
 * touch the run.
 */
export const FLASHOVER_ENCOUNTER_ID = 'burrask_flashover';
export const FLASHOVER_MECHANIC_ID = 'burrask_flashover_canon_crisis';

export interface FlashoverMechanic {
  id: string;
  actorStates: FlashoverActorState[];
  reactions: FlashoverReaction[];
}

export interface FlashoverActorState {
  actorId: string;
  incapacitated: boolean;
  injury: string;
  hpRatioCap: number;
  remainsPresentAfterScene: boolean;
}

export interface FlashoverReaction {
  id: string;
  label: string;
  summary: string;
  playerHpCostRatio: number;
  scoreScale: number;
}

/**
 * Serves twice: as the defaults for fields a written reaction lacks, and as the whole reaction
 * when the document lists none.
 */
export const PLAIN_REACTION: FlashoverReaction = {
  id: 'afterheat',
  label: '处理余焰',
  summary: '只影响后续交接。',
  playerHpCostRatio: 0,
  scoreScale: 1,
};

export const normalizeBurraskFlashoverBossMechanic = mechanicReader((written): FlashoverMechanic | null => {
  if (written.schema !== 'vesk.velin.burrask-flashover-boss.v1' || written.id !== FLASHOVER_MECHANIC_ID)
    return null;
  return {
    id: FLASHOVER_MECHANIC_ID,
    actorStates: recordsOf(recordOf(written.fixedOutcome).actorStates).map(readActorState),
    reactions: recordsOf(written.reactions).map(readReaction),
  };
});

export function findFlashoverMechanic(): FlashoverMechanic | null {
  return normalizeBurraskFlashoverBossMechanic(findEncounter(FLASHOVER_ENCOUNTER_ID)?.bossMechanic);
}

function readActorState(written: JsonRecord): FlashoverActorState {
  const state = withDefaults<FlashoverActorState>(written, {
    actorId: '',
    incapacitated: true,
    injury: 'severe',
    hpRatioCap: 0,
    remainsPresentAfterScene: false,
  });
  // A cap of 0 counts as not written and becomes 0.05. Other values are held between 0.01 and 0.3,
  // so 0.5 gives 0.3.
  return { ...state, hpRatioCap: clamp(state.hpRatioCap || 0.05, 0.01, 0.3) };
}

function readReaction(written: JsonRecord): FlashoverReaction {
  const reaction = withDefaults(written, PLAIN_REACTION);
  // Here 0 is a real value, a free choice, and the cost stops at a quarter of the maximum. A
  // scoreScale of 0 is read as 1, while a negative one ends at 0.
  return {
    ...reaction,
    playerHpCostRatio: clamp(reaction.playerHpCostRatio, 0, 0.25),
    scoreScale: Math.max(0, reaction.scoreScale || 1),
  };
}

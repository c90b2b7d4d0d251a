// One turn of the hunt: it is shown, answered and settled. Each step may be asked again without harm.
import type {
  DuelBattle,
  DuelSide,
  HandCard,
  HandCardResult,
  SelectedHandEntry,
} from '../../../duel/types.ts';
import { suppressHandSword } from './hand-sword.ts';
import { chooseDravmireBossIntents } from './intents.ts';
import { classifyDravmireInteractionResponses } from './responses.ts';
import { settleHuntTurn } from './settlement.ts';
import { openHunt } from './state.ts';
import { updateDravmireBossMechanicStatuses } from './statuses.ts';
import { injectDravmireTacticCards } from './tactics.ts';
import { type DravmireInteraction, type Hunt, RESPONSE_IDS } from './types.ts';
import { openHuntFromView, syncDravmireInteractionStateView } from './view.ts';

/**
 * Leads a turn of the hunt through its steps: preparing chooses the intents and deals the cards,
 * resolving turns the picked cards into responses, and completing settles the meters. The steps
 * share the race record on the battle, where three round numbers tell which of them this turn has
 * been through. Resolving prepares the turn if needed, and completing resolves it if nobody has.
 * Without a hunt, or once the battle is resolved, the steps give null.
 */
export function prepareDravmireBossInteractionTurn(battle: DuelBattle): DravmireInteraction | null {
  return prepare(battle)?.state ?? null;
}

export function injectDravmireInteractionTacticalCards(
  battle: DuelBattle,
  side: DuelSide = 'left',
): HandCard[] {
  // Opens the hunt without preparing it, so dealing cards again does not choose new intents. The
  // right side gets none.
  const hunt = side === 'left' && openHuntFromView(battle);
  return hunt ? deal(hunt) : [];
}

export function resolveDravmireBossInteractionSelections(
  battle: DuelBattle,
  cards: readonly SelectedHandEntry[],
) {
  const hunt = prepare(battle);
  if (!hunt) return null;
  const { state, turn } = hunt;
  const { responses, labels } = classifyDravmireInteractionResponses(hunt, cards);
  Object.assign(state, { responses, selectedLabels: labels, responseRound: turn });
  // Only the plain suppression acts on the sword here; an attack on it has to wait for the hands.
  if (responses.suppress_tool) suppressHandSword(battle);
  // Follows the order of RESPONSE_IDS, not of the cards: protecting and blocking in turn 3 give
  // dravmire-response:3:protect_target+block_exit.
  const given = RESPONSE_IDS.filter((id) => responses[id]);
  battle.operations.push(`dravmire-response:${turn}:${given.join('+') || 'none'}`);
  return { turn, responses, labels, interaction: state };
}

export function completeDravmireBossInteractionRound(
  battle: DuelBattle,
  cards: readonly SelectedHandEntry[],
  handResults: readonly HandCardResult[] = [],
) {
  const hunt = !battle.resolved && openHunt(battle);
  if (!hunt) return null;
  const { state: interaction, turn } = hunt;
  // A second call for a settled turn stops here, so no meter moves twice.
  if (interaction.roundResolved >= turn) return { duplicate: true, turn, interaction };
  if (interaction.responseRound !== turn) resolveDravmireBossInteractionSelections(battle, cards);
  // Read after the step above, which may only now have filled it in.
  const { responses } = interaction;
  if (!responses) return null;
  const messages = settleHuntTurn(hunt, responses, handResults);
  updateDravmireBossMechanicStatuses(hunt.battle);
  return { turn, interaction, responses, messages, handResults };
}

/** The intents stay for the turn, even if the sword breaks meanwhile. */
function prepare(battle: DuelBattle): Hunt | null {
  const hunt = !battle.resolved && openHuntFromView(battle);
  if (!hunt) return null;
  const { state, turn } = hunt;
  // Only the first call in a turn gets in. The intents are chosen before the reset takes effect,
  // so the choice can still look at last turn's answers.
  if (state.roundPrepared !== turn)
    Object.assign(state, chooseDravmireBossIntents(hunt), {
      roundPrepared: turn,
      responses: null,
      responseRound: 0,
      selectedLabels: [],
      miracleMarksAtTurnStart: state.miracleMarks.lit,
    });
  // Has to follow the choice of intents, because the built-in deck is dealt from their counters.
  deal(hunt);
  updateDravmireBossMechanicStatuses(hunt.battle);
  return hunt;
}

function deal(hunt: Hunt): HandCard[] {
  syncDravmireInteractionStateView(hunt, { temporaryCardInjectionRound: hunt.turn });
  return injectDravmireTacticCards(hunt);
}

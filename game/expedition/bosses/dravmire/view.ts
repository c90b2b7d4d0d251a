// The hunt as it is shown to the outside, and the three published ways to steer it from there. Of all that is
// written into the view, only hearts and pressure come back into the rules.
import { copyJson } from '../../../base/json.ts';
import { nullable, number, optional, record, text, truth } from '../../../base/shape.ts';
import type { DuelBattle } from '../../../duel/types.ts';
import { findLiveHandSword, getDravmireCursedToolHpRatio, suppressHandSword } from './hand-sword.ts';
import { chooseDravmireBossIntents } from './intents.ts';
import { objectiveProgressShape } from './objectives.ts';
import { intentShape, keepInBounds, openHunt } from './state.ts';
import type { DravmireInteractionView, Hunt } from './types.ts';

/**
 * Publishes the state of a hunt as a plain record on the battle's activityContext and lets callers
 * steer through that same record. The entry points open the hunt, take hearts and pressure back
 * from the record, change something and write the record anew. Opening has to come before writing,
 * because a write takes both numbers from the state and would bury what a caller had put there. A
 * preview is the exception: it neither reads the record nor writes it.
 */
export function syncDravmireInteractionStateView(
  { battle, rules, state }: Hunt,
  news: Partial<DravmireInteractionView> = {},
): DravmireInteractionView {
  const context = battle.activityContext;
  // Position in the literal decides who wins. Keys above the old record are starting values, used
  // until the record holds its own; keys below it come from the state at every write; the news
  // goes over both. So a route once set to 'closed' stays closed through later writes, while a
  // pressure from the old record is replaced.
  context.dravmireInteractionState = copyJson({
    schema: 'vesk.velin.dravmire.interaction.state.v1',
    escortLabel: state.protectee.label,
    escapeRouteState: rules.initialRouteState,
    escapeRouteClosedRound: 0,
    temporaryCardInjectionRound: 0,
    ...context.dravmireInteractionState,
    escortHearts: state.protectee.hp,
    maxEscortHearts: state.protectee.maxHp,
    protectedRounds: state.protectedRounds,
    pressure: state.pressure,
    maxPressure: state.maxPressure,
    dravmireIntent: state.dravmireIntent,
    cursedToolIntent: state.toolIntent,
    cursedToolHpRatio: getDravmireCursedToolHpRatio(battle),
    objectiveProgress: state.objectiveProgress,
    ...news,
  });
  return context.dravmireInteractionState;
}

export function openHuntFromView(battle: DuelBattle): Hunt | null {
  const hunt = openHunt(battle);
  const view = hunt?.battle.activityContext.dravmireInteractionState;
  if (!hunt || !view) return hunt;
  hunt.state.protectee.hp = view.escortHearts;
  hunt.state.pressure = view.pressure;
  // Both numbers are copied just as the record has them, so the bounds can only be applied after
  // the two assignments.
  keepInBounds(hunt);
  return hunt;
}

export function initializeDravmireInteraction(battle: DuelBattle): DravmireInteractionView | null {
  const hunt = openHuntFromView(battle);
  return hunt && syncDravmireInteractionStateView(hunt);
}

export function resolveDravmireInteractionIntents(battle: DuelBattle, { previewOnly = false } = {}) {
  // A preview works from the state alone, so hearts or pressure changed in the record do not
  // influence it.
  const hunt = previewOnly ? openHunt(battle) : openHuntFromView(battle);
  if (!hunt) return null;
  const intents = chooseDravmireBossIntents(hunt);
  if (!previewOnly) {
    // The copy keeps the stored intents apart from the objects handed back to the caller below.
    Object.assign(hunt.state, copyJson(intents));
    syncDravmireInteractionStateView(hunt);
  }
  return { turn: hunt.turn, dravmireIntent: intents.dravmireIntent, cursedToolIntent: intents.toolIntent };
}

/** It answers no intent, as a played card would; but a suppressed sword does hold still. */
export function applyDravmireInteractionTactic(
  battle: DuelBattle,
  tacticId: string,
): DravmireInteractionView | null {
  const hunt = openHuntFromView(battle);
  // The tactic runs as an argument, before the record is written, so the tool's HP ratio in it is
  // measured after a suppression.
  return hunt && syncDravmireInteractionStateView(hunt, applyDirectly(hunt, tacticId));
}

function applyDirectly(hunt: Hunt, tacticId: string): Partial<DravmireInteractionView> {
  const { battle, turn } = hunt;
  switch (tacticId) {
    case 'activity_dravmire_cover_escort':
    case 'protect_target':
      return { protected: true, protectedRound: turn };
    case 'activity_dravmire_suppress_cursed_tool':
    case 'suppress_tool':
      suppressHandSword(battle);
      return { cursedToolSuppressed: true, cursedToolSuppressedRound: turn };
    case 'activity_dravmire_block_escape':
    case 'block_exit':
      return { escapeRouteState: 'closed', escapeRouteClosedRound: turn };
    case 'activity_dravmire_fenstrow_ratio_intercept':
    case 'fenstrow_ratio_intercept':
      // Picks one of the two plain tactics by whether a live sword is found. Both ids have a case
      // of their own above, so the recursion ends after one step.
      return applyDirectly(hunt, findLiveHandSword(battle) ? 'suppress_tool' : 'block_exit');
    default:
      // An unknown id adds no news, yet the caller still gets a refreshed record and not null.
      return {};
  }
}

/**
 * The optional fields are those that only a tactic writes; they are absent until the first one is
 * used.
 */
export const viewShape = record<DravmireInteractionView>({
  schema: text,
  escortLabel: text,
  escortHearts: number,
  maxEscortHearts: number,
  protectedRounds: number,
  pressure: number,
  maxPressure: number,
  escapeRouteState: text,
  escapeRouteClosedRound: number,
  dravmireIntent: nullable(intentShape),
  cursedToolIntent: nullable(intentShape),
  cursedToolHpRatio: number,
  objectiveProgress: objectiveProgressShape,
  temporaryCardInjectionRound: number,
  protected: optional(truth),
  protectedRound: optional(number),
  cursedToolSuppressed: optional(truth),
  cursedToolSuppressedRound: optional(number),
});

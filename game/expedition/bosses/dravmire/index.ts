// 德拉米, the hunter who saves up miracles: his place in the table of bosses, and his published names.
import { copyJson } from '../../../base/json.ts';
import { setDuelMiracleStockpile } from '../../../duel/stocks/miracles.ts';
import type { VelinBattle } from '../../battle/types.ts';
import type { BattleEnd } from '../../encounter/types.ts';
import type { Boss } from '../boss.ts';
import { earnMilestone } from '../contract/outcome.ts';
import { isLentTactic } from '../contract/tactics.ts';
import { type CarriedHunt, captureHunt, carriedHuntShape, restoreHunt } from './carry.ts';
import { getDravmireHandSword, releaseHandSword } from './hand-sword.ts';
import { DRAVMIRE_MECHANIC_ID, normalizeDravmireBossMechanic } from './mechanic.ts';
import { resolveDravmireOrdinaryCardCounter } from './responses.ts';
import { checkRaceLost } from './settlement.ts';
import { openHunt } from './state.ts';
import { updateDravmireBossMechanicStatuses } from './statuses.ts';
import { DRAVMIRE_DECK } from './tactics.ts';
import { listDravmireTargets } from './targets.ts';
import {
  completeDravmireBossInteractionRound,
  injectDravmireInteractionTacticalCards,
  prepareDravmireBossInteractionTurn,
  resolveDravmireBossInteractionSelections,
} from './turn.ts';
import {
  applyDravmireInteractionTactic,
  initializeDravmireInteraction,
  resolveDravmireInteractionIntents,
} from './view.ts';

/**
 * Ties the hunt to the steps of a battle. At the start the miracles are counted out and the sword
 * is released; each turn is then prepared, the player's selections are resolved before the hands
 * and the round is completed after them. Evaluation refreshes the statuses and checks whether the
 * race is lost, both in the ordinary run and after a takeover. What lasts between these steps
 * lives in the battle's activity context, which the settlement reads at the end.
 */
export const DRAVMIRE: Boss<CarriedHunt> = {
  mechanicIds: [DRAVMIRE_MECHANIC_ID],
  start: initializeDravmireBossMechanic,
  prepareTurn: prepareDravmireBossInteractionTurn,
  lendsCard: (battle, card) => isLentTactic(battle, DRAVMIRE_DECK, card),
  targets: listDravmireTargets,
  beforeHands: (battle, { left }) => resolveDravmireBossInteractionSelections(battle, left),
  afterHands(battle, cards, { left }) {
    completeDravmireBossInteractionRound(battle, cards.left, left.results);
    return false;
  },
  evaluate(battle) {
    // Once the player is down, neither the statuses nor the lost race are looked at any more.
    if (battle.resourceState.p1.hp > 0) evaluateDravmireBossMechanic(battle);
  },
  carry: {
    shape: carriedHuntShape,
    capture: captureHunt,
    restore(battle, carried) {
      restoreHunt(battle, carried);
      // Evaluation has to follow the restore, since it reads the same battle that the restore has
      // just filled.
      evaluateDravmireBossMechanic(battle);
    },
  },
  settle: { record: keepSupportLine },
};

export const DRAVMIRE_MEMBERS = {
  prepareDravmireBossInteractionTurn,
  resolveDravmireBossInteractionSelections,
  completeDravmireBossInteractionRound,
  initializeDravmireInteraction,
  resolveDravmireInteractionIntents,
  applyDravmireInteractionTactic,
  injectDravmireInteractionTacticalCards,
  resolveDravmireOrdinaryCardCounter,
};

/** Run again, it gives back neither a spent miracle nor a broken sword. */
function initializeDravmireBossMechanic(battle: VelinBattle): void {
  const mechanic = normalizeDravmireBossMechanic(battle);
  // A battle with another mechanic is left untouched: no stockpile, no sword, no statuses.
  if (!mechanic) return;
  const context = battle.activityContext;
  // The duel's rules of miracles read their numbers there, and know no defaults of ours.
  context.bossMechanic = { ...context.bossMechanic, ...mechanic.settings, id: DRAVMIRE_MECHANIC_ID };
  // The right side runs only while the field is unset, so the stockpile is filled once. A
  // remembered 0 counts as set and does not fill it again.
  context.dravmireInitialMiracles ??= setDuelMiracleStockpile(battle, 'right', mechanic.miracleCharges);
  // The lookup finds a broken sword too, and that is what keeps a second one from being released.
  if (!getDravmireHandSword(battle)) releaseHandSword(battle, mechanic.cursedTool);
  updateDravmireBossMechanicStatuses(battle);
}

/** Running out of miracles ends nothing: he gets away only step by step, and in plain sight. */
function evaluateDravmireBossMechanic(battle: VelinBattle): void {
  // This comes before the race is opened and does not depend on it, because the marks and the
  // sword also exist where the race is switched off.
  updateDravmireBossMechanicStatuses(battle);
  const hunt = openHunt(battle);
  if (hunt) checkRaceLost(hunt);
}

function keepSupportLine(end: BattleEnd): void {
  const { encounterId, dravmireInteraction } = end.battle.activityContext;
  // The milestone belongs to this one encounter. It gets its own copy of the progress, or an empty
  // record if there was no interaction.
  if (encounterId === 'manager_hunter')
    earnMilestone(end, 'support_line_preserved', copyJson(dravmireInteraction?.objectiveProgress ?? {}));
}

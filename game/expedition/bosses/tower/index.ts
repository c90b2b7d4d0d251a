// The seance and 珂洛温: their places in the table of bosses, and the names under which they are published.
import { nullable, number, record, text } from '../../../base/shape.ts';
import type { DuelBattle, SelectedHandEntry } from '../../../duel/types.ts';
import type { CarriedBossState, VelinBattle } from '../../battle/types.ts';
import type { BattleEnd } from '../../encounter/types.ts';
import type { Boss } from '../boss.ts';
import { copiedMechanic } from '../contract/mechanic.ts';
import { earnMilestone } from '../contract/outcome.ts';
import { isLentTactic } from '../contract/tactics.ts';
import {
  buildTowerVisibleIntensitySelectionSnapshot,
  getTowerTacticSelectionGate,
  TOWER_DECK,
} from './cards.ts';
import { getTowerInverseDamageAdjustment } from './inverse.ts';
import { getTowerBossMechanic, INVERSE_ID, SEANCE_ID } from './mechanic.ts';
import { createSeanceEnemyCard } from './phase-switch.ts';
import { lookAtTower } from './scene.ts';
import { type TowerState, towerStateShape } from './state.ts';
import {
  classifyTowerSelections,
  completeTowerBossInteractionRound,
  evaluateTower,
  openTower,
  prepareTowerTurn,
  resolveTowerBossInteractionSelections,
} from './turn.ts';

/**
 * Both tower fights share one set of hooks here, and the functions the rest of the game calls are
 * gathered under their published names. The fight's state lives in the battle's activityContext,
 * as phase and towerInteraction, so the hooks keep nothing of their own. Selections are resolved
 * from the left side's cards in beforeHands, and afterHands completes the round and answers
 * whether the scene has just changed. A carried fight passes through capture and restore in the
 * shape given beside them.
 */
interface CarriedTower extends CarriedBossState {
  phase: number;
  interaction: TowerState | null;
}

const TOWER_HOOKS: Omit<Boss<CarriedTower>, 'mechanicIds'> = {
  start: (battle) => void openTower(battle),
  prepareTurn: (battle) => void prepareTowerTurn(battle),
  gateCard: getTowerTacticSelectionGate,
  lendsCard: (battle, card) => isLentTactic(battle, TOWER_DECK, card),
  beforeHands(battle, { left }) {
    resolveTowerBossInteractionSelections(battle, buildTowerVisibleIntensitySelectionSnapshot(battle, left));
  },
  afterHands(battle, { left }) {
    completeTowerBossInteractionRound(battle, left);
    // Read before it is cleared, so that a switch is reported for one round only. Clearing first
    // would lose the news that replaceTailGrannyWithGorvash left here.
    const isNewScene = battle.towerPhaseTransitionedThisRound;
    battle.towerPhaseTransitionedThisRound = false;
    return isNewScene;
  },
  evaluate: evaluateTower,
  carry: {
    shape: record<CarriedTower>({ id: text, phase: number, interaction: nullable(towerStateShape) }),
    // The default turns an absent state into null, which the nullable shape accepts. The state
    // object itself is passed on, not a copy.
    capture: ({ activityContext: { bossMechanicId, phase, towerInteraction = null } }) => ({
      id: bossMechanicId,
      phase,
      interaction: towerInteraction,
    }),
    restore(battle, { phase, interaction }) {
      // Without a carried state the phase is dropped too, and the battle is left as it was.
      if (!interaction) return;
      // Both fields are written before openTower is called, because lookAtTower picks the ritual
      // or the hunt by the context's phase. A carried 0 becomes 1.
      Object.assign(battle.activityContext, { phase: Math.max(1, phase), towerInteraction: interaction });
      openTower(battle);
    },
  },
};

export const SEANCE: Boss = { mechanicIds: [SEANCE_ID], ...TOWER_HOOKS, enemyCard: createSeanceEnemyCard };

export const KLOTHWIN: Boss = {
  mechanicIds: [INVERSE_ID],
  ...TOWER_HOOKS,
  hidesBody: (_battle, { side }) => side === 'right',
  adjustDamage: (battle, { action, actor, opponent }, damage) =>
    getTowerInverseDamageAdjustment(action, actor, opponent, battle, damage),
  settle: { record: openCurtain },
};

export const TOWER_MEMBERS = {
  getTowerBossMechanic: copiedMechanic(getTowerBossMechanic),
  getTowerBossInteractionState: (battle: DuelBattle) => lookAtTower(battle)?.state ?? null,
  initializeTowerBossMechanic: (battle: VelinBattle) => openTower(battle)?.state ?? null,
  prepareTowerBossInteractionTurn: (battle: VelinBattle) => prepareTowerTurn(battle)?.state ?? null,
  classifyTowerBossSelections(battle: VelinBattle, cards: SelectedHandEntry[]) {
    const scene = lookAtTower(battle);
    // Null when no tower scene is on, so callers must expect it.
    return scene && classifyTowerSelections(scene, cards);
  },
  resolveTowerBossInteractionSelections,
  completeTowerBossInteractionRound,
  getTowerInverseDamageAdjustment,
};

function openCurtain(end: BattleEnd): void {
  // A battle without a tower state reports 0 for both meters.
  const { deductionClues = 0, anchorOpenings = 0 } = end.battle.activityContext.towerInteraction ?? {};
  earnMilestone(end, 'curtain_opened', { deductionClues, anchorOpenings });
}

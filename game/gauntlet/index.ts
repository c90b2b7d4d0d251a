// The gauntlet as one of the duel's scenarios: where in a round each of its rules has its place. Importing this
// file adds it to the duel.
import { addDuelScenario } from '../duel/scenario.ts';
import { isGauntletBattle, isKarveltRaidBattle } from './challenge.ts';
import { recordKarveltActionDamage } from './damage-shares.ts';
import { initializeKarveltGauntletBattle } from './opening.ts';
import { page } from './page-port.ts';
import { applyKarveltRaidBossHandToAllies } from './raid.ts';
import { isKarveltSecondLifeBattle } from './second-life/intents.ts';
import {
  answersAnnouncedAttack,
  applyKarveltSecondLifeCounterToBossActions,
  getKarveltSecondLifeBossSelections,
  prepareKarveltSecondLifeTelegraphForPlayerTurn,
  withKarveltCounterDefenseWindow,
} from './second-life/turn.ts';
import { handleKarveltGauntletTransitions, isEndHeldForOwner } from './transitions.ts';
import { resolveKarveltPendingBoundWorldSlash } from './world-slash.ts';

addDuelScenario({
  setUp(battle, { karveltGauntlet, cpuComputeMode }) {
    if (karveltGauntlet) initializeKarveltGauntletBattle(battle, karveltGauntlet, cpuComputeMode);
  },
  prepareTurn(battle) {
    if (isKarveltSecondLifeBattle(battle)) prepareKarveltSecondLifeTelegraphForPlayerTurn(battle);
  },
  lendsCard: (battle, card) =>
    isKarveltSecondLifeBattle(battle) ? answersAnnouncedAttack(battle, card) : undefined,

  replaceRound(battle) {
    if (isEndHeldForOwner(battle)) return true;
    if (!isGauntletBattle(battle) || !resolveKarveltPendingBoundWorldSlash(battle)) return false;
    handleKarveltGauntletTransitions(battle);
    return true;
  },
  opponentCards: {
    script: (battle) =>
      isKarveltSecondLifeBattle(battle) ? getKarveltSecondLifeBossSelections(battle) : undefined,
    answer: (battle, cards) =>
      isKarveltSecondLifeBattle(battle)
        ? applyKarveltSecondLifeCounterToBossActions(battle, cards)
        : undefined,
  },
  aroundHand: (battle, { side, cards }, play) =>
    side === 'left' && isKarveltSecondLifeBattle(battle)
      ? withKarveltCounterDefenseWindow(battle, cards, play)
      : play(),
  recordHit(action, { side }, _opponent, result, battle) {
    if (side === 'left' && isGauntletBattle(battle)) recordKarveltActionDamage(battle, action, result);
  },
  afterHands(battle, _cards, { left, right }) {
    // Once the verdict stands, its figures are on their way to the leaderboard.
    if (isGauntletBattle(battle) && isKarveltRaidBattle(battle) && left.applied && !battle.resolved)
      applyKarveltRaidBossHandToAllies(battle, right);
    return false;
  },

  takeOver: (battle) =>
    isGauntletBattle(battle) && (handleKarveltGauntletTransitions(battle) || isEndHeldForOwner(battle)),
  ended(battle) {
    if (isGauntletBattle(battle)) page.ended(battle);
  },
});

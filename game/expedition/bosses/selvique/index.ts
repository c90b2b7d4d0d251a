// 塞维克, against 芬斯卓 and against 布伦沃: his card, his place in the table of bosses, and his published names.
import { unite } from '../../../base/lists.ts';
import type { DuelCharacterCard } from '../../../duel/types.ts';
import type { EnemyOrder } from '../../battle/enemy-card.ts';
import type { Boss } from '../boss.ts';
import { carryAlso, ENEMY_STATUSES } from '../contract/carry.ts';
import { castEnemy } from '../contract/enemy.ts';
import { copiedMechanic } from '../contract/mechanic.ts';
import { PLAYER_CARRY, persistSelviqueActiveEncounterSnapshot } from './carry.ts';
import { getSelviqueBossMechanic, isLastStand, SELVIQUE_MECHANIC_IDS } from './mechanic.ts';
import { recordSelviqueFinaleOutcome, settleLastStand } from './outcome.ts';
import {
  completeSelviqueDamageThresholdAfterLeftHand,
  getSelviqueCanonRoundPresentation,
  isSelviqueTurnSettled,
  selviqueScene,
} from './scene.ts';

/**
 * Joins the fight's mechanic, scene, carry and outcome functions into one row for the table of
 * bosses, and builds his card for both fights. The scene's hooks are spread in first, so members
 * written below them win over any of the same name, and carry reuses the one it replaces. During
 * battle the row may close a turn early on the damage goal and saves a snapshot after the round.
 * At the end, settle sends a won last stand down its own path and gives the finale its own
 * telling.
 */
export const SELVIQUE: Boss = {
  mechanicIds: SELVIQUE_MECHANIC_IDS,
  enemyCard,
  ...selviqueScene.hooks,
  // A hand that was not applied must not settle the turn, so nothing is checked for it.
  afterLeftHand(battle, cards, { applied }) {
    if (applied) completeSelviqueDamageThresholdAfterLeftHand(battle, cards);
  },
  presentEvent: getSelviqueCanonRoundPresentation,
  afterRound: (battle) => void persistSelviqueActiveEncounterSnapshot(battle, { roundResultApplied: true }),
  carry: carryAlso(selviqueScene.hooks.carry, ENEMY_STATUSES),
  playerCarry: PLAYER_CARRY,
  isTurnSettled: isSelviqueTurnSettled,
  settle: {
    // Yields undefined for a loss, for a battle without a scene and for the finale; only a won
    // last stand is settled here.
    instead(end) {
      const scene = selviqueScene.look(end.battle);
      return end.isWon && scene && isLastStand(scene) ? settleLastStand(end, scene) : undefined;
    },
    victory(end) {
      const scene = selviqueScene.look(end.battle);
      return scene ? recordSelviqueFinaleOutcome(end, scene) : undefined;
    },
  },
};

/**
 * table.ts spreads these into one object with the members of the other bosses, so a key used twice
 * there would keep only the later one.
 */
export const SELVIQUE_MEMBERS = {
  getSelviqueBossMechanic: copiedMechanic(getSelviqueBossMechanic),
  getSelviqueBossInteractionState: selviqueScene.getState,
  initializeSelviqueBossMechanic: selviqueScene.initialize,
  prepareSelviqueBossInteractionTurn: selviqueScene.prepare,
  resolveSelviqueBossInteractionSelections: selviqueScene.resolve,
  alignSelviqueBossEnemySelections: selviqueScene.align,
  completeSelviqueDamageThresholdAfterLeftHand,
  completeSelviqueBossInteractionRound: selviqueScene.complete,
  evaluateSelviqueBossMechanic: selviqueScene.evaluate,
  getSelviqueCanonRoundPresentation,
  persistSelviqueActiveEncounterSnapshot,
};

/**
 * Read only when enemyCard runs, which is why it can stand below SELVIQUE.
 */
const BUILT_IN: DuelCharacterCard = {
  characterId: 'selvique_velin',
  name: '塞维克（维林）',
  displayName: '塞维克（维林）',
  stage: 'velin',
  visibleGrade: '特级',
  officialGrade: '特级咒灵',
  powerTier: 'disasterCurse',
  baseStats: { cursedEnergy: 'SS', control: 'S', efficiency: 'S', body: 'A', martial: 'A', talent: 'SS' },
  techniqueDescription: '触碰灵魂，身体便跟着改变形状。',
  innateTraits: ['灾害咒灵', '咒灵之躯', '灵魂干涉', '灵魂改造'],
};

function enemyCard({ encounterId, encounter }: EnemyOrder): DuelCharacterCard {
  // The built-in card is only the base of the cast, so its traits, the tags and the technique name
  // are put on again afterwards. The encounter id goes in as a card tag, which tells the cards of
  // the two fights apart.
  const card = castEnemy(BUILT_IN, ['塞维克（维林）', '塞维克']);
  return {
    ...card,
    techniqueName: 'rure',
    innateTraits: unite(card.innateTraits, BUILT_IN.innateTraits),
    advancedTechniques: unite(card.advancedTechniques, ['领域展开']),
    specialHandTags: unite(card.specialHandTags, encounter.specialHandTags, [
      'idle_transfiguration',
      'velin_transfigured_human_swarm',
    ]),
    cardTags: unite(card.cardTags, [
      'velin_emergency_enemy',
      'velin_named_enemy',
      'velin_selvique',
      encounterId,
    ]),
  };
}

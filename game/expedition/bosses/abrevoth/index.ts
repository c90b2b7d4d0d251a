// 阿布雷 in the station: his card, his place in the table of bosses, and the names under which he is published.
import { unite } from '../../../base/lists.ts';
import type { DuelCharacterCard } from '../../../duel/types.ts';
import type { EnemyOrder } from '../../battle/enemy-card.ts';
import type { Boss } from '../boss.ts';
import { castEnemy } from '../contract/enemy.ts';
import { copiedMechanic } from '../contract/mechanic.ts';
import { ABREVOTH_MECHANIC_ID, getAbrevothBossMechanic } from './mechanic.ts';
import { settleStation } from './outcome.ts';
import { abrevothScene } from './scene.ts';

/**
 * Registers the fight in the boss table and publishes the same scene under longer names. The turn
 * hooks are spread in from abrevothScene, while the enemy card and the victory step are added
 * here, settle last so that no hook can replace it. The card is put together only when an
 * EnemyOrder arrives: castEnemy answers a base, and BUILT_IN's lists are then joined to it.
 */
export const ABREVOTH: Boss = {
  mechanicIds: [ABREVOTH_MECHANIC_ID],
  enemyCard,
  ...abrevothScene.hooks,
  settle: { victory: settleStation },
};

/**
 * The scene's functions are taken off their object here, so none of them may rely on `this` being
 * abrevothScene.
 */
export const ABREVOTH_MEMBERS = {
  getAbrevothBossMechanic: copiedMechanic(getAbrevothBossMechanic),
  getAbrevothBossInteractionState: abrevothScene.getState,
  initializeAbrevothBossMechanic: abrevothScene.initialize,
  prepareAbrevothBossInteractionTurn: abrevothScene.prepare,
  classifyAbrevothBossSelections: abrevothScene.classify,
  resolveAbrevothBossInteractionSelections: abrevothScene.resolve,
  alignAbrevothBossEnemySelections: abrevothScene.align,
  completeAbrevothBossInteractionRound: abrevothScene.complete,
  evaluateAbrevothBossMechanic: abrevothScene.evaluate,
};

const BUILT_IN: DuelCharacterCard = {
  characterId: 'abrevoth_velin_frostrend',
  name: '阿布雷（维林）',
  displayName: '阿布雷（维林）',
  stage: 'velin',
  visibleGrade: '特级',
  officialGrade: '贝拉卡洛一号',
  powerTier: 'specialGrade',
  baseStats: { cursedEnergy: 'SS', control: 'S', efficiency: 'A', body: 'S', martial: 'SS', talent: 'S' },
  techniqueDescription: '把咒力换成血，再把血当作武器。',
  innateTraits: ['受肉术师', '贝拉卡洛一号', '咒力化血'],
  traits: ['受肉术师', '贝拉卡洛一号', '长兄'],
  advancedTechniques: ['百敛', '穿血', '超新星', '血刃'],
};

/**
 * The spread comes first, so the technique name below replaces whatever castEnemy's card carries,
 * while the lists are joined to that card's own. BUILT_IN has no hand tags or card tags; those
 * come from the cast card, the encounter and the literals here.
 */
function enemyCard({ encounter }: EnemyOrder): DuelCharacterCard {
  const card = castEnemy(BUILT_IN, ['阿布雷', 'Abrevoth']);
  return {
    ...card,
    techniqueName: 'zozo',
    innateTraits: unite(card.innateTraits, BUILT_IN.innateTraits),
    traits: unite(card.traits, BUILT_IN.traits),
    advancedTechniques: unite(card.advancedTechniques, BUILT_IN.advancedTechniques),
    specialHandTags: unite(card.specialHandTags, encounter.specialHandTags, ['blood_manipulation']),
    cardTags: unite(card.cardTags, [
      'velin_emergency_enemy',
      'velin_named_enemy',
      'velin_abrevoth_station',
      'blood_manipulation',
    ]),
  };
}

// The nameless pursuer: his card, his place in the table of bosses, and the names under which he is published.
import { recordOf } from '../../../base/json.ts';
import { unite } from '../../../base/lists.ts';
import type { DuelCharacterCard } from '../../../duel/types.ts';
import type { EnemyOrder } from '../../battle/enemy-card.ts';
import type { Boss } from '../boss.ts';
import { carryAlso, ENEMY_STATUSES } from '../contract/carry.ts';
import { castEnemy } from '../contract/enemy.ts';
import { copiedMechanic } from '../contract/mechanic.ts';
import { getYsquellGorvashBossMechanic, PURSUER, PURSUIT_MECHANIC_ID } from './mechanic.ts';
import { settlePursuit } from './outcome.ts';
import { pursuitScene } from './scene.ts';

/**
 * The scene's hooks are spread before carry and settle, so those two keys replace what the hooks
 * may bring under the same names; moving the spread down would undo that. The carry built here
 * still wraps the hook's own and adds the enemy's statuses to it.
 */
export const PURSUIT: Boss = {
  mechanicIds: [PURSUIT_MECHANIC_ID],
  enemyCard,
  ...pursuitScene.hooks,
  carry: carryAlso(pursuitScene.hooks.carry, ENEMY_STATUSES),
  settle: {
    // Takes over the settling only when the battle is won and the pursuit's scene is found in it.
    // Otherwise it returns undefined and settlePursuit does not run, so a lost hunt leaves no
    // wound and no outcome record through this path.
    instead(end) {
      const scene = pursuitScene.look(end.battle);
      return end.isWon && scene ? settlePursuit(end, scene) : undefined;
    },
  },
};

/**
 * These names lead to the same pursuitScene that supplies the hooks of PURSUIT, so a change to the
 * machine reaches both. The mechanic reader alone is wrapped, by copiedMechanic.
 */
export const PURSUIT_MEMBERS = {
  getYsquellGorvashBossMechanic: copiedMechanic(getYsquellGorvashBossMechanic),
  getYsquellGorvashBossInteractionState: pursuitScene.getState,
  initializeYsquellGorvashBossMechanic: pursuitScene.initialize,
  prepareYsquellGorvashBossInteractionTurn: pursuitScene.prepare,
  classifyYsquellGorvashBossSelections: pursuitScene.classify,
  resolveYsquellGorvashBossInteractionSelections: pursuitScene.resolve,
  alignYsquellGorvashBossEnemySelections: pursuitScene.align,
  completeYsquellGorvashBossInteractionRound: pursuitScene.complete,
  evaluateYsquellGorvashBossMechanic: pursuitScene.evaluate,
};

/** Whatever the pool says of him, this is all that the player may know. */
const UNKNOWN = {
  visibleGrade: '无法判定',
  officialGrade: '无法判定',
  techniqueName: '无',
  techniqueDescription: '没有咒力，也没有生得术式。威胁来自身体、速度和手里的咒具。',
};

/**
 * Serves twice: as the card handed to castEnemy, and as the source of traits and loadout that
 * enemyCard puts back whatever card it receives.
 */
const BUILT_IN: DuelCharacterCard = {
  ...UNKNOWN,
  characterId: 'gorvash_dalvreth_velin_revenant',
  name: PURSUER,
  displayName: PURSUER,
  stage: 'velin',
  powerTier: 'topTierPhysical',
  baseStats: {
    cursedEnergy: 'E-',
    control: 'E-',
    efficiency: 'E-',
    body: 'SSS',
    martial: 'SSS',
    talent: 'S',
  },
  innateTraits: ['天与咒缚', '零咒力'],
  traits: ['天与咒缚', '咒具使用者'],
  loadout: ['文德博'],
};

/**
 * Goes into both specialHandTags and cardTags, so a tag added here appears in two lists of the
 * card.
 */
const HAND_TAGS = ['zero_ce_heavenly_restriction', 'cursed_tool_user', 'gorvash_revenant', 'wendrabo'];

function enemyCard({ encounter }: EnemyOrder): DuelCharacterCard {
  // The order of the spreads below decides who wins. The cast card comes first, UNKNOWN then
  // covers its grades and technique, and the lists are united so that its own entries survive
  // beside the built-in ones. Advanced techniques are emptied rather than united, and the fixed
  // flags follow the card's flags, so a card that claims cursed energy or a domain still ends with
  // hasCe and hasDomainAccess false.
  const card = castEnemy(BUILT_IN, ['达弗雷戈瓦什（维林通灵）', '达弗雷戈瓦什']);
  return {
    ...card,
    ...UNKNOWN,
    innateTraits: unite(card.innateTraits, BUILT_IN.innateTraits),
    traits: unite(card.traits, BUILT_IN.traits),
    loadout: unite(card.loadout, BUILT_IN.loadout),
    advancedTechniques: [],
    specialHandTags: unite(card.specialHandTags, encounter.specialHandTags, HAND_TAGS),
    cardTags: unite(
      card.cardTags,
      ['velin_emergency_enemy', 'velin_named_enemy', 'velin_ysquell_gorvash'],
      HAND_TAGS,
    ),
    flags: {
      ...recordOf(card.flags),
      hasCe: false,
      ceLimited: true,
      hasInnateTechnique: false,
      hasDomainAccess: false,
      isZeroCe: true,
      usesCursedTools: true,
    },
  };
}

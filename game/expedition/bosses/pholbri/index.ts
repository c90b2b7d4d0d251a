// 弗尔布 in its sea: its card, its place in the table of bosses, and the names under which it is published.
import { recordOf } from '../../../base/json.ts';
import { unite } from '../../../base/lists.ts';
import type { DuelCharacterCard } from '../../../duel/types.ts';
import type { EnemyOrder } from '../../battle/enemy-card.ts';
import type { Boss } from '../boss.ts';
import { castEnemy } from '../contract/enemy.ts';
import { copiedMechanic } from '../contract/mechanic.ts';
import { SEA_CARRY } from './carry.ts';
import { getPholbriBossMechanic, PHOLBRI_MECHANIC_ID } from './mechanic.ts';
import { continueRotation, enterDomain, leaveDomain, recordStableExit } from './rotation.ts';
import { pholbriScene } from './scene.ts';

/**
 * Joins the scene machine's hooks, the enemy card, the carried state and the steps of the rotation
 * into one boss entry. The order of the fields matters: the hooks are spread first, so that the
 * carry set after them replaces theirs, which it already contains, and adds the sea. Settling has
 * separate steps for recording a stable exit, for going on to the next battle instead, and for the
 * final victory.
 */
export const PHOLBRI: Boss = {
  mechanicIds: [PHOLBRI_MECHANIC_ID],
  enemyCard,
  ...pholbriScene.hooks,
  carry: SEA_CARRY,
  openNode: enterDomain,
  settle: { record: recordStableExit, instead: continueRotation, victory: leaveDomain },
};

/**
 * Only the mechanic goes out through a copying wrapper. The other members are the scene machine's
 * own functions, so callers from outside run the same code as the machine does.
 */
export const PHOLBRI_MEMBERS = {
  getPholbriBossMechanic: copiedMechanic(getPholbriBossMechanic),
  getPholbriBossInteractionState: pholbriScene.getState,
  initializePholbriBossMechanic: pholbriScene.initialize,
  preparePholbriBossInteractionTurn: pholbriScene.prepare,
  classifyPholbriBossSelections: pholbriScene.classify,
  resolvePholbriBossInteractionSelections: pholbriScene.resolve,
  completePholbriBossInteractionRound: pholbriScene.complete,
};

/**
 * This is the card before casting; its technique name, tags and flags are added in enemyCard. The
 * domain's name is also written out there and in the scene's activation step, so a new name has to
 * be set in all three places.
 */
const BUILT_IN: DuelCharacterCard = {
  characterId: 'pholbri_velin_domain',
  name: '弗尔布（维林，领域展开）',
  displayName: '弗尔布（维林，领域展开）',
  stage: 'velin',
  visibleGrade: '特级',
  officialGrade: '特级咒灵',
  powerTier: 'disasterCurse',
  baseStats: { cursedEnergy: 'SS', control: 'S', efficiency: 'A', body: 'SS', martial: 'A', talent: 'A' },
  techniqueDescription: '唤来海水，和海水里吃不饱的式神。',
  domainProfile: '领域展开：奥什维',
  domainScript: {
    id: 'pholbri-horizon-oshvelline',
    language: 'json-rule-v1',
    domainName: '奥什维',
    scriptType: 'auto_attack',
    activation: 'onDomainResolved',
    blockedBy: [
      'domain_clash',
      'simple_domain_guard',
      'hollow_wicker_basket_guard',
      'falling_blossom_emotion',
    ],
    effectTags: ['shikigami_auto_attack', 'sure_hit'],
    effectSummary: '海水与式神群不停地压向领域内的目标。',
    resourceRules: { domainLoadBase: 14, stabilityPressure: 0.04 },
    effects: {
      placeholderDamage: 0,
      damage: 24,
      nextRoundDamage: 14,
      opponentStabilityDelta: -10,
      opponentCeDamage: 0,
    },
    fallback: { strategy: 'placeholder_plus_10_damage', damage: 10, reason: '领域脚本降级为固定候选伤害。' },
    source: 'v2.3-domain-remake',
  },
};

/**
 * The cast card is spread first, so whatever follows takes precedence. Lists are joined with what
 * the card already has, and the encounter can add hand tags of its own. Flags on the card survive
 * unless they are among those set here, which hold whatever the cast card says.
 */
function enemyCard({ encounter }: EnemyOrder): DuelCharacterCard {
  const card = castEnemy(BUILT_IN, ['弗尔布']);
  return {
    ...card,
    techniqueName: '奥什维',
    innateTraits: unite(card.innateTraits, ['咒灵之躯', '灾害咒灵']),
    traits: unite(card.traits, ['咒灵之躯', '灾害咒灵', '领域展开']),
    advancedTechniques: unite(card.advancedTechniques, ['领域展开']),
    specialHandTags: unite(card.specialHandTags, encounter.specialHandTags, ['disaster_tides']),
    cardTags: unite(card.cardTags, [
      'velin_emergency_enemy',
      'velin_named_enemy',
      'velin_pholbri_domain',
      'disaster_tides',
    ]),
    flags: {
      ...recordOf(card.flags),
      hasCe: true,
      ceLimited: false,
      hasInnateTechnique: true,
      hasDomainAccess: true,
      isZeroCe: false,
      isCurse: true,
    },
  };
}

// 布拉斯 challenges 摩沃恩: the enemy's card, the place in the table of bosses, and the published names.
import { unite } from '../../../base/lists.ts';
import type { DuelBattle, DuelCharacterCard } from '../../../duel/types.ts';
import type { Boss } from '../boss.ts';
import { castEnemy } from '../contract/enemy.ts';
import { BURRASK_MECHANIC_ID } from './mechanic.ts';
import { settleChallenge } from './outcome.ts';
import {
  alignMorvaneBurraskBossEnemySelections,
  completeMorvaneBurraskBossInteractionRound,
  prepareMorvaneBurraskBossInteractionTurn,
  resolveMorvaneBurraskBossInteractionSelections,
  stabilizeMorvaneBurraskGuestHand,
} from './round.ts';
import {
  challenge,
  enforceMorvaneBurraskCanonOutcome,
  evaluateMorvaneBurraskBossMechanic,
  getMorvaneBurraskCanonEvasionOverride,
  getMorvaneBurraskCanonRoundPresentation,
  settleMorvaneBurraskCanonicalOutcome,
} from './scene.ts';

/**
 * start and prepareTurn share one function, and prepareTurn runs several times a turn, so that
 * function has to bear being repeated.
 */
export const BURRASK: Boss = {
  mechanicIds: [BURRASK_MECHANIC_ID],
  enemyCard,
  start: prepareMorvaneBurraskBossInteractionTurn,
  prepareTurn: prepareMorvaneBurraskBossInteractionTurn,
  opponentCards: alignMorvaneBurraskBossEnemySelections,
  // Notes the selection before the hands are played; afterHands then closes the round with it.
  beforeHands: (battle, { left }) => resolveMorvaneBurraskBossInteractionSelections(battle, left),
  // The void matters: a true answer from afterHands means that the scene has changed and the turn
  // gets a new hand. This boss has to answer undefined.
  afterHands: (battle, cards, { left }) =>
    void completeMorvaneBurraskBossInteractionRound(battle, cards.left, left.results),
  // The scene answers null where it has no say, while the duel's question expects undefined for
  // that.
  overrideEvasion: (battle, attacker, defender) =>
    getMorvaneBurraskCanonEvasionOverride(battle, attacker, defender) ?? undefined,
  presentEvent: (battle) => getMorvaneBurraskCanonRoundPresentation(battle) ?? undefined,
  evaluate: evaluateMorvaneBurraskBossMechanic,
  settle: {
    // With a challenge state the returned promise replaces the whole settlement, saving and dialog
    // included. Without one the answer is undefined, and the usual settlement goes on.
    instead(end) {
      const state = challenge.look(end.battle)?.state;
      return state && settleChallenge(end, state);
    },
  },
};

/**
 * The first two entries differ in how they reach the scene, one by look and the other by open.
 * Both turn a missing state into null.
 */
export const BURRASK_MEMBERS = {
  getMorvaneBurraskBossInteractionState: (battle: DuelBattle) => challenge.look(battle)?.state ?? null,
  initializeMorvaneBurraskBossMechanic: (battle: DuelBattle) => challenge.open(battle)?.state ?? null,
  prepareMorvaneBurraskBossInteractionTurn,
  resolveMorvaneBurraskBossInteractionSelections,
  alignMorvaneBurraskBossEnemySelections,
  completeMorvaneBurraskBossInteractionRound,
  enforceMorvaneBurraskCanonOutcome,
  getMorvaneBurraskCanonEvasionOverride,
  getMorvaneBurraskCanonRoundPresentation,
  stabilizeMorvaneBurraskGuestHand,
  settleMorvaneBurraskCanonicalOutcome,
};

/**
 * Handed to castEnemy as the base card, and read again below for its traits.
 */
const BUILT_IN: DuelCharacterCard = {
  characterId: 'morvane_velin',
  name: '摩沃恩（维林）',
  displayName: '摩沃恩（维林）',
  visibleGrade: '特级',
  officialGrade: '诅咒之王',
  powerTier: 'canonCeiling',
  baseStats: {
    cursedEnergy: 'SSS',
    control: 'SSS',
    efficiency: 'S',
    body: 'SS',
    martial: 'SSS',
    talent: 'SSS',
  },
  innateTraits: ['诅咒之王', '受肉术师', '短暂苏醒'],
  techniqueDescription: '先是看不见的斩击，然后是火。',
  domainProfile: '开放领域：凯维斯坦',
};

/**
 * The cast card is spread first, so the fields after it win. Traits and advanced techniques are
 * united with what the card has, whereas specialHandTags and cardTags replace its own lists.
 */
function enemyCard(): DuelCharacterCard {
  const card = castEnemy(BUILT_IN, ['摩沃恩（维林）']);
  return {
    ...card,
    stage: 'velin',
    techniqueName: '汀瑞坎',
    innateTraits: unite(card.innateTraits, BUILT_IN.innateTraits),
    advancedTechniques: unite(card.advancedTechniques, ['领域展开']),
    specialHandTags: ['shrine'],
    cardTags: ['velin_emergency_enemy', 'velin_named_enemy', 'velin_morvane_burrask', 'shrine'],
  };
}

// The four attacks of the second life. He no longer plans: the number of the turn says which one comes.
import { ownEntry } from '../../base/json.ts';
import { getDuelActionTurnNumber } from '../../duel/turns.ts';
import type { DuelBattle, PlayedCard } from '../../duel/types.ts';
import type { GauntletBattle } from '../challenge.ts';
import { KARVELT_SECOND_LIFE_INTENT_CONFIG } from './intents.ts';

/**
 * These four ids are also the keys of KARVELT_SECOND_LIFE_INTENT_CONFIG. If one is changed on one
 * side alone, announceIntent finds no entry and that attack comes unannounced.
 */
export const BOUND_WORLD_SLASH = 'karvelt_bound_world_slash';
const DISMANTLE = 'karvelt_second_life_dismantle';
const CLEAVE = 'karvelt_second_life_cleave';
const FURNACE = 'karvelt_second_life_furnace';

/** The cycle runs on the battle's turns, not on those since he rose. */
export function chooseKarveltSecondLifeIntentId(battle: GauntletBattle): string {
  const turn = getDuelActionTurnNumber(battle);
  // Without an earlier World Slash, -99 lies far enough back for the gap below to be met from the
  // first turn on.
  const { boundWorldSlashLastRound = -99 } = battle.karveltGauntlet;
  // A full turn must lie between two: after one in turn 4, turn 5 fails the test (4 <= 3) and turn
  // 6 passes it (4 <= 4).
  const finisher = boundWorldSlashLastRound <= turn - 2 ? BOUND_WORLD_SLASH : DISMANTLE;
  // Turns 1, 2 and 3 take the three shrine attacks. Turn 4 gives place 3, which the list does not
  // have, so the finisher steps in; turn 5 starts over at place 0.
  return [DISMANTLE, CLEAVE, FURNACE][(turn - 1) % 4] ?? finisher;
}

const TAGS = ['汀瑞坎', '斩击', '卡维特第二命'];

type Attack = Partial<PlayedCard> & { damage: number };

/**
 * What stands here overrides the common fields in buildKarveltSecondLifeBossAction. The furnace
 * brings its own `tags` for that reason, and so has to repeat the common ones.
 */
const SHRINE_ATTACKS: Readonly<Record<string, Attack>> = {
  [DISMANTLE]: {
    cardId: 'card_dismantle_pressure',
    shrineBaseActionId: 'dismantle_pressure',
    damage: 118,
    accuracyProfile: 'technique_projectile',
    baseHitRate: 0.82,
    effectSummary: '第二命「解」：针对物理轮廓的斩击。',
  },
  [CLEAVE]: {
    cardId: 'card_cleave_adaptation',
    shrineBaseActionId: 'cleave_adaptation',
    damage: 132,
    accuracyProfile: 'technique_projectile',
    baseHitRate: 0.78,
    effectSummary: '第二命「捌」：针对咒力强度的斩击。',
  },
  [FURNACE]: {
    cardId: 'card_feature_shrine_119',
    shrineBaseActionId: 'feature_shrine_119',
    damage: 195,
    accuracyProfile: 'technique_area',
    baseHitRate: 0.54,
    hitRateModifier: -0.12,
    tags: [...TAGS, '火炎'],
    effectSummary: '第二命「灶·开」：高伤害单体火炎，基础命中偏低。',
  },
};

/** What is none of the shrine's three is the bound World Slash. */
export function buildKarveltSecondLifeBossAction(intentId: string, battle: DuelBattle): PlayedCard {
  const attack = ownEntry(SHRINE_ATTACKS, intentId) ?? describeBoundWorldSlash(battle);
  // None of the shrine's entries has an `id`, so they keep the intent's. An intent id that is not
  // known becomes the World Slash in id and label too, while `karveltSecondLifeIntent` still holds
  // the id that was asked for.
  const id = attack.id ?? intentId;
  const label = ownEntry(KARVELT_SECOND_LIFE_INTENT_CONFIG, id)?.label ?? id;
  // The order matters: common values first, then the attack's own, and `effect` last, so that its
  // damage is the same number as the top-level `damage`.
  return {
    id,
    label,
    name: label,
    cardType: 'technique',
    type: 'karvelt_second_life_slash',
    tags: [...TAGS],
    specialHandTags: ['shrine', 'World Slash'],
    apCost: 1,
    ceCost: 0,
    cost: { ce: 0 },
    costType: 'flat',
    damageType: 'hp',
    scalingProfile: 'none',
    evasionAllowed: true,
    risk: 'critical',
    rarity: 'legendary',
    karveltSecondLifeIntent: intentId,
    weight: 999,
    status: 'CONFIRMED',
    ...attack,
    effect: { ...attack.effects, damage: attack.damage },
  };
}

/**
 * The damage follows the player's HP at the moment of the call: 100 HP give 1099. At 0 HP the
 * maximum is used instead.
 */
function describeBoundWorldSlash({ resourceState: { p1 } }: DuelBattle): Attack {
  return {
    id: BOUND_WORLD_SLASH,
    cardId: `card_${BOUND_WORLD_SLASH}`,
    type: BOUND_WORLD_SLASH,
    damage: Math.max(1, p1.hp || p1.maxHp) + 999,
    accuracyProfile: 'world_slash',
    baseHitRate: 0.94,
    karveltForcedHitRate: 0.94,
    instantKillOnHit: true,
    effects: {
      instantKillOnHit: true,
      karveltImmediateWorldSlash: true,
      karveltSecondLifeBoundWorldSlash: true,
    },
    effectSummary: '第二命束缚世界斩：本回合立即结算，至少间隔一回合才能再次使用。',
  };
}

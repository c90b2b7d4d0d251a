// 布丽默拉, the general of the ten shadows whom its user has not tamed. Whoever dares the ritual hands the fight over to it:
// it strikes in his place until it falls, and he falls with it.

import { deepFreeze, isRecord } from '../../base/json.ts';
import { isBlimmerathTuningRitualAction } from '../actions/summon-kinds.ts';
import { makeCard } from '../card-record.ts';
import { duelRandom } from '../chance.ts';
import { applyBlimmerathAdaptation, getBlimmerathProxyState } from '../damage/proxy.ts';
import {
  buildRuntimeUnitFromHandInjection,
  getDuelCharacterV2RuntimeProfile,
} from '../field/hand-injections.ts';
import { markUnattunedGeneralSummoned } from '../field/once-summons.ts';
import { getDuelBattlefieldUnits } from '../field/units.ts';
import { file, type Play } from '../play.ts';
import { removeStatus } from '../statuses.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { BattlefieldUnit, DuelAction, DuelBattle, DuelSide, HandCard, RitualReport } from '../types.ts';
import type { TechniqueFamily } from './family.ts';
import { hasAdjustedBlimmerathAccess, isKarveltMorvaneFirstLifeActor } from './gauntlet-boss.ts';
import { hasTenShadows } from './identity-filter.ts';

/**
 * Offers the taming ritual to users of the ten shadows, puts the general on the field when it is
 * played, and supplies the attacks it makes in its summoner's stead. `complete` adds the card to
 * the pool or strips it, `summon` performs the ritual, and `parry` lets the general's adaptation
 * change a blow on the opponent of whoever plays the card. The link between them is the side's
 * entry in `battle.blimmerathProxy`, which `performRitual` writes. `createBlimmerathAutoAction`
 * then draws a card for the general from a fixed list of three.
 */
export const untamedGeneral = {
  /** Every user of the ten shadows can dare the ritual, but none who commands the general already. */
  complete(pool, actor, battle) {
    // Whoever already commands the general loses any ritual card found in the pool, and this early
    // return also keeps the one below from being added.
    if (isKarveltMorvaneFirstLifeActor(actor, battle) || hasAdjustedBlimmerathAccess(actor, battle))
      return pool.filter((action) => !isBlimmerathTuningRitualAction(action));
    // The pool is searched by id and by predicate, so a ritual card already there under one of its
    // other ids is not doubled.
    const isMissing =
      hasTenShadows(actor, battle) &&
      !pool.some((action) => TUNING_RITUAL_IDS.has(action.id) || isBlimmerathTuningRitualAction(action));
    // Builds a new array and leaves the caller's pool as it was.
    return isMissing ? [...pool, TUNING_RITUAL] : pool;
  },

  /** What reaches its summoner makes it adapt. */
  parry(play) {
    const { action, opponent, battle, blow } = play;
    const adaptation = applyBlimmerathAdaptation(action, opponent, battle, blow.damage, blow.shock);
    if (!adaptation) return;
    file(play, 'blimmerathAdaptation', adaptation);
    // Damage and shock are replaced together, both worked out from the values the blow had on
    // entry. When there is no adaptation the method has already returned and the blow stands.
    blow.damage = adaptation.adaptedDamage;
    blow.shock = adaptation.adaptedStabilityShock;
  },

  summon(play) {
    if (!isBlimmerathTuningRitualAction(play.action)) return false;
    // The report is filed even when the ritual comes to nothing; its `active` field tells the two
    // cases apart, while `summon` answers true for both.
    file(play, 'blimmerathProxy', performRitual(play));
    return true;
  },
} satisfies TechniqueFamily;

// The ritual

const TUNING_RITUAL_IDS: ReadonlySet<string> = new Set([
  'blimmerath_tuning_ritual',
  'ten_shadows_blimmerath_tuning_ritual',
  'card_ten_shadows_blimmerath_tuning_ritual',
]);

/**
 * The same constant goes into every pool that lacks the ritual. The record is frozen at depth so
 * that no battle can write into what the next one will be offered.
 */
export const TUNING_RITUAL = makeCard(
  deepFreeze<DuelAction>({
    id: 'blimmerath_tuning_ritual',
    actionId: 'blimmerath_tuning_ritual',
    label: '布丽默拉调幅仪式',
    name: '布丽默拉调幅仪式',
    cardType: 'summon',
    type: 'ten_shadows_ritual',
    normalHandOnly: true,
    tags: ['十影', '布丽默拉', '调幅仪式', '召唤', '式神', '仪式'],
    specialHandTags: ['ten_shadows'],
    sourceTechniqueFamily: 'ten_shadows',
    exclusiveToArchetypes: [],
    requiresCe: true,
    requirements: { domainActive: 'any' },
    apCost: 2,
    // A printed price holds over a share, here as on every card: a last resort is never out of reach.
    cost: { ce: 0 },
    ceCost: 0,
    costType: 'percentage',
    ceCostRatio: 0.5,
    damage: 0,
    effect: { damage: 0 },
    risk: 'critical',
    effects: {
      activateDomain: false,
      summonBlimmerathProxy: true,
      stabilityDelta: 0,
      weightDeltas: { ten_shadows_ritual: 5 },
    },
    effectSummary: '召来未调幅布丽默拉强制接手战斗。布丽默拉存活期间保护召唤者；布丽默拉死亡时召唤者落败。',
    flavorSummary: '召来布丽默拉替你打。它在，你不倒；它倒，你落败。',
    status: 'CONFIRMED',
  }),
);

const STANDS_IN = '夸德里韦 布丽默拉 代打中';
const SUBSTITUTE = { id: 'blimmerathSubstitute', label: STANDS_IN, rounds: 999, value: 1 };

/** A second ritual beside a living general is paid for, and does nothing. */
function performRitual(play: Play): RitualReport {
  const { action, actor, battle } = play;
  const { side } = actor;
  // This return comes before the first change, so a second ritual leaves hit points, statuses and
  // the field alone.
  if (getBlimmerathProxyState(battle, side)) return { active: false, reason: '布丽默拉已经存在于战场' };

  const general = callGeneral(play);
  // The once-a-battle record is written as soon as the general exists, apart from the proxy entry
  // below, which says who is standing in now.
  markUnattunedGeneralSummoned(battle, side, general);
  getDuelBattlefieldUnits(battle).push(general);

  // Whatever the summoner had left, he is set to 1 hit point, upward or downward.
  actor.hp = 1;
  // Clear an older substitute status first, or the push below would leave two of them.
  removeStatus(actor, SUBSTITUTE.id);
  const written = getDuelCharacterV2RuntimeProfile('blimmerathProxy')?.statusEffect;
  // The runtime profile is spread last, so its fields win over the defaults in `SUBSTITUTE`;
  // without a usable record nothing is spread and the defaults stand.
  actor.statusEffects.push({ ...SUBSTITUTE, ...(isRecord(written) && written) });
  battle.actionUiMessage = STANDS_IN;
  battle.blimmerathProxy ??= {};
  // Each side has its own entry, so one side's ritual leaves the other's alone. `unitId` ties the
  // entry to the unit just pushed, and `attackMemory` starts empty for each new general.
  battle.blimmerathProxy[side] = {
    active: true,
    side,
    unitId: general.id,
    startedRound: getDuelActionTurnNumber(battle),
    ritualActionId: action.id,
    attackMemory: {},
  };
  return { active: true, side, unitId: general.id, name: general.name };
}

/**
 * The general stands on the neutral side under neutral control, while `ownerSide` keeps who called
 * it. Its id is made of side and turn: the left side calling with 3 rounds played gives
 * `blimmerath_unsubdued_left_4`, since the turn is one ahead of the rounds.
 */
function callGeneral({ action, actor: { side }, battle }: Play): BattlefieldUnit {
  return buildRuntimeUnitFromHandInjection('blimmerath_unattuned_unit', {
    id: `blimmerath_unsubdued_${side}_${getDuelActionTurnNumber(battle)}`,
    cardId: 'card_unit_blimmerath_unattuned',
    actionId: 'unit_blimmerath_unattuned',
    name: '夸德里韦 布丽默拉',
    label: '夸德里韦 布丽默拉（未调幅）',
    side: 'neutral',
    ownerSide: side,
    controllerSide: 'neutral',
    control: 'neutral_berserk',
    placement: 'battlefield',
    tags: ['布丽默拉', '狂暴', '适应'],
    active: true,
    spawnedBy: action.id,
    spawnedRound: getDuelActionTurnNumber(battle),
    durationRounds: 0,
    expiresAfterRound: 0,
  });
}

// In its summoner's place

type Attack = Pick<DuelAction, 'id' | 'effects'> & {
  label: string;
  effectSummary: string;
  block: number;
  stabilityDamage: number;
};

/**
 * All three attacks share this damage; they differ in block, stability damage and effects.
 */
const DAMAGE = 200;
const ATTACKS = [
  {
    id: 'blimmerath_quadrivel',
    label: '布丽默拉·夸德里韦斩击',
    effectSummary: '布丽默拉自主代打，以夸德里韦进行强压斩击。',
    block: 100,
    stabilityDamage: 34,
    effects: {},
  },
  {
    id: 'blimmerath_adaptive_counter',
    label: '布丽默拉·适应反击',
    effectSummary: '法轮记录攻击模式后反打，并略微降低本回合承伤。',
    block: 130,
    stabilityDamage: 28,
    effects: { incomingHpScale: 0.62 },
  },
  {
    id: 'blimmerath_guard_break_step',
    label: '布丽默拉·破防踏碎',
    effectSummary: '以巨力破坏站位与防御结构。',
    block: 110,
    stabilityDamage: 42,
    effects: { opponentStabilityDelta: -0.045 },
  },
] as const satisfies readonly Attack[];

/** One of three, by chance. */
export function createBlimmerathAutoAction(battle: DuelBattle, side: DuelSide): HandCard & { label: string } {
  // The draw is scaled by the length of the list and rounded down, so 0.5 gives 1.5, then index 1,
  // the adaptive counter. The key carries the side, so left and right draw under different names.
  const drawn = Math.floor(duelRandom(battle, `blimmerath:${side}:action`) * ATTACKS.length);
  // An index past the end falls back to the third attack. `stabilityDamage` and `effects` are
  // taken out here because they are placed by hand below; what remains in `attack`, `block`
  // included, is spread onto the card.
  const { stabilityDamage, effects, ...attack } = ATTACKS[drawn] ?? ATTACKS[2];
  return makeCard({
    ...attack,
    cardId: `card_${attack.id}`,
    cardType: 'blimmerath_proxy',
    type: 'attack',
    risk: 'high',
    tags: ['布丽默拉', '代打', '适应'],
    apCost: 0,
    costCe: 0,
    ceCost: 0,
    cost: { ce: 0 },
    damage: DAMAGE,
    effect: { damage: DAMAGE, block: attack.block, stabilityDamage },
    effects: { ...effects },
    damageType: 'physical',
    scalingProfile: 'blimmerath_proxy',
    accuracyProfile: 'weapon',
    evasionAllowed: true,
    playableInHandBeta: true,
    available: true,
    handSource: 'blimmerath-proxy',
    logTemplate: '我方布丽默拉代替术师自主行动。',
  });
}

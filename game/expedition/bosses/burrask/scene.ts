// The result that the story has fixed: 摩沃恩 is never hurt, and 布拉斯 stands until his last round is over.

import { hasDeclaredEnd } from '../../../duel/battle/end-conditions.ts';
import { getDuelMartialScoreForEvasion } from '../../../duel/damage/hit-rates.ts';
import type { DuelBattle, DuelResource, EvasionResult } from '../../../duel/types.ts';
import { getEncounter, setSpecialBattleEnd } from '../../battle/scene.ts';
import { showSceneStatus } from '../contract/battle.ts';
import { createGuestRounds, type GuestScene, newGuestState } from '../contract/guest.ts';
import {
  BURRASK_ENCOUNTER_ID,
  type BurraskMechanic,
  type BurraskState,
  getMorvaneBurraskBossMechanic,
} from './mechanic.ts';

/**
 * Plays a guest fight whose ending is fixed: the left fighter, p1, falls when his rounds are
 * spent, and the right one, p2, is put back to full HP. `challenge` supplies the shared round
 * steps and keeps their state in the activity context. Evaluation first corrects both HP values,
 * then compares the completed rounds with the limit and settles the battle once it is reached.
 * Evasion is answered separately, with a ready-made miss for blows from left to right.
 */
export const CHALLENGE_ROUNDS = 5;

export const challenge = createGuestRounds<BurraskMechanic, BurraskState>({
  getMechanic: getMorvaneBurraskBossMechanic,
  // The shared steps compare this state's id with the mechanic's. A state with another id counts
  // as none, and `begin` replaces it.
  findState: (context) => context.morvaneBurraskInteraction,
  begin(context, { id, initialState }) {
    // The order of the spreads matters: `initialState` may override the blank guest fields, and
    // the counters and flags written after it win over both.
    context.morvaneBurraskInteraction = {
      ...newGuestState('vesk.velin.morvane-burrask.interaction.state.v1', id),
      ...initialState,
      maximumMeteorReleased: false,
      maximumMeteorHit: false,
      actualHitCount: 0,
      morvaneDamageDealt: 0,
      canonDefeatReached: false,
      history: [],
    };
  },
  beginRound({ state, round }) {
    state.roundPrepared = round;
  },
  showStatuses,
});

export function isBurntOut({ totalRounds }: BurraskState): boolean {
  // `totalRounds` holds completed rounds, so with a limit of 5 the answer is false at 4 and true
  // at 5. A `surviveRounds` of 0 falls back to the constant, and a negative one is raised to 1.
  return totalRounds >= Math.max(1, getEncounter(BURRASK_ENCOUNTER_ID).surviveRounds || CHALLENGE_ROUNDS);
}

/** A card that cannot be evaded still wounds him; this undoes it. */
export function enforceMorvaneBurraskCanonOutcome(battle: DuelBattle) {
  const scene = challenge.open(battle);
  if (!scene) return { applied: false, reason: 'not_morvane_burrask' };
  const { p1: burrask, p2: morvane } = battle.resourceState;
  morvane.hp = Math.max(1, morvane.maxHp);
  // At 0 HP after 3 of 5 rounds he is set back to 1. Once the rounds are spent or an end is
  // declared, the 0 stays, or the settled defeat would be undone at the next call.
  if (burrask.hp <= 0 && !isBurntOut(scene.state) && !hasDeclaredEnd(battle)) burrask.hp = 1;
  showStatuses(scene);
  return { applied: true, reason: 'canon_no_hit_enforced', interaction: scene.state, enemyHp: morvane.hp };
}

export function settleMorvaneBurraskCanonicalOutcome(battle: DuelBattle) {
  // Enforcing comes first because it may lift p1 to 1 HP; the zero below has to be written after
  // it. The round limit is not checked here but by the evaluation.
  const interaction = enforceMorvaneBurraskCanonOutcome(battle).interaction;
  if (!interaction) return null;
  interaction.canonDefeatReached = true;
  battle.resourceState.p1.hp = 0;
  setSpecialBattleEnd(battle, END.winnerSide, END.endReason, END.detail);
  return { ...END, objectiveCompleted: true, interaction };
}

export function evaluateMorvaneBurraskBossMechanic(battle: DuelBattle): BurraskState | null {
  const interaction = battle.resolved ? undefined : enforceMorvaneBurraskCanonOutcome(battle).interaction;
  // A declared end keeps the settlement from running again on later checks.
  if (interaction && isBurntOut(interaction) && !hasDeclaredEnd(battle))
    settleMorvaneBurraskCanonicalOutcome(battle);
  return interaction ?? null;
}

/** 摩沃恩's own blows are rolled for as usual. */
export function getMorvaneBurraskCanonEvasionOverride(
  battle: DuelBattle,
  attacker: DuelResource,
  defender: DuelResource,
): EvasionResult | null {
  if (!getMorvaneBurraskBossMechanic(battle) || attacker.side !== 'left' || defender.side !== 'right')
    return null;
  // The spread gives the caller a fresh object and leaves the shared constant alone. Both martial
  // scores are the real ones, while `martialDiff` stays 0.
  return {
    ...NO_HIT,
    attackerMartial: getDuelMartialScoreForEvasion(attacker),
    defenderMartial: getDuelMartialScoreForEvasion(defender),
  };
}

export function getMorvaneBurraskCanonRoundPresentation(battle: DuelBattle) {
  return getMorvaneBurraskBossMechanic(battle) && ROUND_EVENT;
}

function showStatuses({ battle, state, stage }: GuestScene<BurraskMechanic, BurraskState>): void {
  const { p1: burrask, p2: morvane } = battle.resourceState;
  const { totalRounds, morvaneInterest, maxMorvaneInterest } = state;
  const view = `客串视角｜${stage.displayName || '追逐一次命中'}`;
  // 1 HP after 3 rounds shows the ember; 2 HP, or 5 completed rounds, makes the label false, which
  // takes the status off.
  const isEmber = burrask.hp <= 1 && totalRounds < CHALLENGE_ROUNDS;
  const rating = `攻势评价 ${morvaneInterest}/${maxMorvaneInterest}`;
  // The value is the number of completed rounds and the stacks are the round under way: after one
  // round, 1 and 2.
  showSceneStatus(burrask, 'burraskCanonGuest', '剧情状态', view, totalRounds, totalRounds + 1);
  showSceneStatus(burrask, 'burraskLastEmber', '剧情状态', isEmber && '残火未灭｜火焰终结前保留1体势');
  showSceneStatus(morvane, 'morvaneBurraskUntouched', '机制状态', '未被命中｜体势不是本战目标');
  showSceneStatus(morvane, 'morvaneBurraskInterest', '场景目标', rating, morvaneInterest);
}

const END = {
  winnerSide: 'right',
  endReason: 'velin_morvane_burrask_canon_defeat',
  detail:
    '布拉斯完成了最后的火焰攻势，却始终没有真正命中摩沃恩。摩沃恩取得胜利并留下评价；布拉斯在泪水中结束这场战斗。这里不解释那句评价究竟出于认可还是戏弄。',
} as const;

const NO_HIT: EvasionResult = {
  applied: true,
  checked: true,
  evaded: true,
  canonicalNoHit: true,
  profile: 'morvane_burrask_canon_no_hit',
  reason: 'morvane_burrask_canon_no_hit',
  hitRate: 0,
  roll: 1,
  martialDiff: 0,
  defenderEvasionBonus: 1,
  damageScaleOnMiss: 0,
  ceScaleOnMiss: 0,
  stabilityScaleOnMiss: 0,
  mythicalBeastAmberAoeFullDodge: false,
  keepCardOnMiss: false,
};

const ROUND_EVENT = {
  applied: true,
  label: '追逐仍在继续',
  detail: '摩沃恩持续压倒布拉斯；随机战局层不再补写额外招式，实际过程只以双方本回合使用的真实手牌为准。',
};

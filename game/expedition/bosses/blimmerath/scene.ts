// The result that the story has fixed: neither can fall, until fire ends the ritual.
import { hasDeclaredEnd } from '../../../duel/battle/end-conditions.ts';
import type { DuelBattle, DuelResource } from '../../../duel/types.ts';
import { setSpecialBattleEnd } from '../../battle/scene.ts';
import { showSceneStatus } from '../contract/battle.ts';
import { createGuestRounds, type GuestScene, newGuestState } from '../contract/guest.ts';
import {
  type BlimmerathMechanic,
  type BlimmerathState,
  getMorvaneBlimmerathBossMechanic,
} from './mechanic.ts';
import { listAdapted, namePhenomena } from './phenomena.ts';

/**
 * The rest of this boss's code reaches its state through this object, so the state is found and
 * begun in one way everywhere.
 */
export const exorcism = createGuestRounds<BlimmerathMechanic, BlimmerathState>({
  getMechanic: getMorvaneBlimmerathBossMechanic,
  findState: (context) => context.morvaneBlimmerathInteraction,
  // The three meters are copied out of the mechanic into the state, so turning the wheel leaves
  // the mechanic's initialState as it was written.
  begin(context, { id, initialState: { wheelTurns, analysisProgress, maxAnalysisProgress } }) {
    context.morvaneBlimmerathInteraction = {
      ...newGuestState('vesk.velin.morvane-blimmerath.interaction.state.v1', id),
      adaptedPhenomena: {},
      wheelTurns,
      analysisProgress,
      maxAnalysisProgress,
      domainDeployed: false,
      domainCostRecorded: false,
      fireFinisherReleased: false,
      ritualAnchors: {
        ysquell: { state: 'critical_but_alive', canAct: false },
        dravmire: { state: 'ritual_participant', canAct: false },
      },
      canonOutcomeReached: false,
      history: [],
    };
  },
  // HP may have been pushed below zero, so the noted value is floored: -15 is kept as 0.
  beginRound({ battle, state }) {
    state.enemyHpAtTurnStart = Math.max(0, battle.resourceState.p2.hp);
  },
  showStatuses,
});

/**
 * While the ritual is open, a fighter at 0 HP or less is put back to 1. This must stop once an end
 * is declared or the finisher is out, or the 0 HP that the settlement gives 布丽默拉 would be raised
 * to 1 again.
 */
export function enforceMorvaneBlimmerathCanonOutcome(battle: DuelBattle) {
  const scene = exorcism.open(battle);
  if (!scene) return { applied: false, reason: 'not_morvane_blimmerath' };
  if (hasDeclaredEnd(battle) || scene.state.fireFinisherReleased)
    return { applied: true, reason: 'canon_outcome_reached', heldPlayer: false, heldEnemy: false };
  const { p1, p2 } = battle.resourceState;
  // Both sides are checked each time, and the answer says who had to be lifted. With p1 at -20 and
  // p2 at 35, p1 becomes 1 and is reported as held, while p2 keeps 35.
  return { applied: true, reason: 'canon_exorcism_pending', heldPlayer: holdUp(p1), heldEnemy: holdUp(p2) };
}

/**
 * Ends the ritual for 摩沃恩, whether by the player's fire or because the last round was reached. The
 * values it writes are fixed, so settling twice leaves the same state.
 */
export function settleMorvaneBlimmerathCanonicalOutcome(battle: DuelBattle) {
  const interaction = exorcism.open(battle)?.state;
  if (!interaction) return null;
  // From here on enforceMorvaneBlimmerathCanonOutcome no longer lifts anyone, which lets the 0 HP
  // below stand.
  interaction.fireFinisherReleased = true;
  interaction.canonOutcomeReached = true;
  // Set here as well, because a ritual cut short in round 10 may never have seen the domain
  // played.
  interaction.domainCostRecorded = true;
  battle.resourceState.p2.hp = 0;
  // The winner has to be standing: if both went down in the last exchange, 摩沃恩 is left at 1 HP.
  holdUp(battle.resourceState.p1);
  setSpecialBattleEnd(battle, END.winnerSide, END.endReason, END.detail);
  return { ...END, objectiveCompleted: true, interaction };
}

/**
 * A resolved battle is left alone and answers null, so its HP is not touched after the end.
 */
export function evaluateMorvaneBlimmerathBossMechanic(battle: DuelBattle): BlimmerathState | null {
  const state = battle.resolved ? undefined : exorcism.open(battle)?.state;
  if (!state) return null;
  // If the finisher is out but no end is declared, the settlement is done again so that the end
  // gets declared. Otherwise the fighters are merely kept up.
  if (state.fireFinisherReleased && !hasDeclaredEnd(battle)) settleMorvaneBlimmerathCanonicalOutcome(battle);
  else enforceMorvaneBlimmerathCanonOutcome(battle);
  return state;
}

/**
 * Without a scene the falsy answer of look is passed on in place of the event.
 */
export function getMorvaneBlimmerathCanonRoundPresentation(battle: DuelBattle) {
  return exorcism.look(battle) && ROUND_EVENT;
}

/** Answers whether it was down. */
function holdUp(fighter: DuelResource): boolean {
  // Read before the HP changes, since afterwards the fighter is at 1 and would seem never to have
  // been down.
  const isDown = fighter.hp <= 0;
  if (isDown) fighter.hp = 1;
  return isDown;
}

/**
 * Rebuilds the lines shown on both fighters from the current state. The wheel's count and the
 * adapted phenomena stand on 布丽默拉, the stage and the open ritual on 摩沃恩.
 */
function showStatuses({ battle, state, stage }: GuestScene<BlimmerathMechanic, BlimmerathState>): void {
  const { p1: morvane, p2: general } = battle.resourceState;
  const { totalRounds, wheelTurns } = state;
  const adapted = listAdapted(state.adaptedPhenomena);
  // A stage with an empty displayName falls back to a fixed title.
  const view = `调伏介入｜${stage.displayName || '看清转轮'}`;
  const memory = adapted.length > 0 ? `已经适应｜${namePhenomena(adapted)}` : '尚未完成任何现象适应';
  showSceneStatus(morvane, 'morvaneBlimmerathOperator', '剧情状态', view, totalRounds, totalRounds + 1);
  showSceneStatus(morvane, 'morvaneBlimmerathCanonLock', '剧情状态', '调伏未决｜战斗尚未收束');
  showSceneStatus(general, 'blimmerathWheel', '机制状态', `法阵转轮｜已响应${wheelTurns}次`, wheelTurns);
  showSceneStatus(general, 'blimmerathAdaptedPhenomena', '机制状态', memory, adapted.length);
  showSceneStatus(general, 'blimmerathCanonLock', '剧情状态', '调伏未决｜斩击无法结束仪式');
}

/**
 * The same end serves both ways of finishing, and it is also spread into the settlement's answer.
 * The const assertion keeps winnerSide as the literal 'left' instead of any string.
 */
const END = {
  winnerSide: 'left',
  endReason: 'velin_morvane_blimmerath_canon_exorcism',
  detail:
    '摩沃恩以不同于斩击的火焰收束战斗，布丽默拉败北，当前调伏仪式解除。达弗雷仍处于濒死重伤，菲利安德拉米曾被卷入仪式；凯维斯坦留下的大范围破坏和平民伤亡不会转化为奖励。',
} as const;

/**
 * One fixed text for each round; it points to the real hand and the shown adaptation instead of
 * reporting them.
 */
const ROUND_EVENT = {
  applied: true,
  label: '布丽默拉继续逼近',
  detail: '未调伏的式神持续压迫摩沃恩。具体交锋以本回合真实手牌和公开适应状态为准。',
};

// After both hands: the responses meet the two intents, the meters move, and the race may be decided.
import { copyJson, ownEntry } from '../../../base/json.ts';
import { appendLimited } from '../../../base/lists.ts';
import type { HandCardResult } from '../../../duel/types.ts';
import { setSpecialBattleEnd, toPercent } from '../../battle/scene.ts';
import { recordSceneLog } from '../contract/battle.ts';
import { findLiveHandSword } from './hand-sword.ts';
import { isToolDisabled } from './intents.ts';
import { formatDravmireObjectiveProgress } from './objectives.ts';
import { keepInBounds } from './state.ts';
import type { DravmireInteraction, Hunt, HuntReading, HuntResponses, HuntStanding } from './types.ts';
import { syncDravmireInteractionStateView } from './view.ts';

/**
 * Moves the meters of the race once both hands are played, then records the turn and ends the
 * battle if a limit is reached. settleHuntTurn runs four checks on one shared state; a check
 * changes the raw meters and hands back a message, or an empty string when nothing happened. Raw
 * values may leave their range until keepInBounds clamps them and works out the objectives anew.
 * Only then are mood, history, view and scene log written, and judgeRace comes last.
 */
const HISTORY_LENGTH = 24;
/** Of the most pressure: from here on he thinks of nothing but the exit. */
const PANIC_SHARE = 0.66;

/** Answers the turn's messages. */
export function settleHuntTurn(
  hunt: Hunt,
  responses: HuntResponses,
  played: readonly HandCardResult[],
): string[] {
  const { state, turn } = hunt;
  // The lit marks have been recounted since the turn began, so a plain reading would show them
  // after the turn. The count kept at the turn's start replaces it.
  const before = { ...readMeters(state), miracleMarks: state.miracleMarksAtTurnStart };
  const happened = [
    meetHunter(hunt, responses),
    meetSword(hunt, responses),
    countMiracle(hunt, responses),
    countHeavyHit(hunt, played),
  ];
  // Set before keepInBounds, which works out the objectives from this state; otherwise they would
  // not count the turn being settled.
  state.roundResolved = turn;
  keepInBounds(hunt);
  // One step towards the exit is enough, whatever the pressure. Otherwise the share is rounded up:
  // a maximum of 5 gives 3.3, so he panics from 4.
  const isPanicking =
    state.escapeProgress > 0 || state.pressure >= Math.ceil(state.maxPressure * PANIC_SHARE);
  state.mentalState = isPanicking ? '逃意' : state.pressure > 0 ? '狐疑' : '得意';
  state.subdueWindow = state.pressure >= state.maxPressure;

  const messages = [...happened.filter(Boolean), formatDravmireObjectiveProgress(state.objectiveProgress)];
  recordTurn(hunt, { responses, before, messages });
  judgeRace(hunt);
  return messages;
}

/** The two ways to lose, for every end check. A settlement finds them first, and says it in its own words. */
export function checkRaceLost(
  { battle, state }: Hunt,
  fall = '在追猎中倒下，护送任务失败。',
  flight = '德拉米已经沿公开逃路离开战场。',
): void {
  // Hearts are looked at first, so if both limits are reached in one turn the end names the
  // protectee. The label is put before the first text, which must read on from a name; the second
  // is a whole sentence.
  if (state.protectee.hp <= 0)
    setSpecialBattleEnd(battle, 'right', 'velin_dravmire_protectee_down', state.protectee.label + fall);
  else if (state.escapeProgress >= state.maxEscapeProgress)
    setSpecialBattleEnd(battle, 'right', 'velin_dravmire_escaped', flight);
}

interface Move {
  /**
   * Limits the key to counters of HuntStanding whose names end in Rounds. heavyHitRounds is
   * declared outside that type and cannot be used here.
   */
  count: keyof HuntStanding & `${string}Rounds`;
  answered: string;
  /** Answers its message. */
  succeed(state: DravmireInteraction): string;
}

/**
 * Keyed by the intent's kind. A kind without an entry is passed over by meetHunter, with no
 * message and no movement.
 */
const MOVES: Readonly<Record<string, Move>> = {
  hunt_protectee: {
    count: 'protectedRounds',
    answered: '你截断了追猎线，护送目标没有受伤',
    succeed({ protectee }) {
      protectee.hp -= 1;
      return `${protectee.label}被德拉米追上，护送余地更少了`;
    },
  },
  slip_exit: {
    count: 'escapeInterruptedRounds',
    answered: '出口被封锁，德拉米的逃路没有推进',
    succeed: (state) => gainGround(state, '无人封路，德拉米又向出口靠近了一段'),
  },
  false_surrender: {
    count: 'feintReadRounds',
    answered: '假求饶被识破，德拉米反而暴露了位置',
    succeed: (state) => gainGround(state, '注意力被假求饶牵走，德拉米趁机接近出口'),
  },
};

/**
 * One given answer among the counterIds is enough, and a second adds nothing. An intent with no
 * counterIds cannot be stopped.
 */
function meetHunter({ state }: Hunt, responses: Readonly<Record<string, boolean>>): string {
  const intent = state.dravmireIntent;
  const move = intent && ownEntry(MOVES, intent.kind);
  if (!move) return '';
  if (!intent.counterIds.some((id) => responses[id])) return move.succeed(state);
  state.pressure += 1;
  state.successfulDravmireResponses += 1;
  state[move.count] += 1;
  return move.answered;
}

/** A blow at the sword counts only if it breaks it. */
function meetSword({ battle, state, turn }: Hunt, responses: HuntResponses): string {
  const intent = state.toolIntent;
  if (!intent || isToolDisabled(intent)) return '';
  const isWhole = findLiveHandSword(battle) !== undefined;
  // A plain suppression counts whether or not the sword still stands; the attack needs it gone by
  // now.
  if (responses.suppress_tool || (responses.suppress_tool_attack && !isWhole)) {
    state.pressure += 1;
    state.toolSuppressedRounds += 1;
    return '手形刀柄咒具的意图被压制';
  }
  // A suppressed scout has already returned above, so its turn number is not written and the
  // target lock does not follow from it.
  if (intent.kind !== 'tool_scout' || !isWhole) return '';
  state.toolScoutedRound = turn;
  return '咒具完成侦测，下轮追猎目标将保持公开锁定';
}

/** Several in one turn count once. */
function countMiracle({ rules, state }: Hunt, responses: HuntResponses): string {
  // This comes on top of meetHunter: an unanswered slip_exit and a faded mark bring him two steps
  // nearer in one turn.
  if (!rules.miracleCreatesDistance || state.miracleMarks.lit >= state.miracleMarksAtTurnStart) return '';
  if (!responses.block_exit) return gainGround(state, '一枚眼下印记褪色；偶发意外替德拉米制造了1格距离');
  state.pressure += 1;
  return '一枚眼下印记褪色，但你提前封路，没有让意外制造距离';
}

function countHeavyHit(
  { battle, rules: { heavyHit }, state }: Hunt,
  played: readonly HandCardResult[],
): string {
  if (!heavyHit?.delta) return '';
  // With 1000 maximum and a ratio of 0.2, one card must take 200; two cards of 150 do not add up.
  // The floor of 1 keeps a ratio of 0 from counting cards that did no damage.
  const threshold = Math.max(1, battle.resourceState.p2.maxHp * heavyHit.thresholdRatio);
  if (!played.some((card) => damageToBoss(card) >= threshold)) return '';
  state.pressure += heavyHit.delta;
  state.heavyHitRounds += 1;
  return `本回合有一击削去德拉米至少${toPercent(heavyHit.thresholdRatio)}%最大体势，压迫增加${heavyHit.delta}点`;
}

/**
 * Gives 0 for a card that was not applied or was blocked, and for damage to anything but the
 * character on the right side.
 */
function damageToBoss({ applied, result }: HandCardResult): number {
  if (!applied || !result || 'blocked' in result) return 0;
  const { damageTarget, damageApplied = 0 } = result;
  return damageTarget?.type === 'character' && damageTarget.side === 'right' ? damageApplied : 0;
}

function gainGround(state: DravmireInteraction, message: string): string {
  state.escapeProgress += 1;
  return message;
}

/**
 * Serves both the before and the after reading, so that the two can be subtracted field by field.
 */
function readMeters({ protectee, pressure, escapeProgress, miracleMarks }: DravmireInteraction): HuntReading {
  return { protecteeHp: protectee.hp, pressure, escapeProgress, miracleMarks: miracleMarks.lit };
}

function recordTurn(
  hunt: Hunt,
  told: { responses: HuntResponses; before: HuntReading; messages: string[] },
): void {
  const { battle, state, turn } = hunt;
  const { responses, before, messages } = told;
  const after = { ...readMeters(state), objectiveProgress: state.objectiveProgress };
  const intents = {
    dravmireIntentId: state.dravmireIntent?.id ?? '',
    toolIntentId: state.toolIntent?.id ?? '',
  };
  state.history = appendLimited(
    state.history,
    copyJson({ turn, ...intents, ...told, after }),
    HISTORY_LENGTH,
  );
  // The route reads as closed whenever the exit was blocked, even if he was not making for it this
  // turn.
  syncDravmireInteractionStateView(
    hunt,
    responses.block_exit
      ? { escapeRouteState: 'closed', escapeRouteClosedRound: turn }
      : { escapeRouteState: 'open' },
  );
  // The changes are taken between clamped values: an answer given at full pressure shows a change
  // of 0.
  recordSceneLog(battle, {
    round: turn,
    title: '德拉米场景结算',
    detail: messages.join('；'),
    delta: {
      dravmirePressure: after.pressure - before.pressure,
      dravmireEscape: after.escapeProgress - before.escapeProgress,
      protecteeHp: after.protecteeHp - before.protecteeHp,
    },
  });
  battle.operations.push(
    `dravmire-scene:${turn}:protectee:${after.protecteeHp}:pressure:${after.pressure}:escape:${after.escapeProgress}:marks:${after.miracleMarks}`,
  );
}

/** The first end that is declared stays, so a loss goes before a win of the same turn. */
function judgeRace(hunt: Hunt): void {
  const { battle, state } = hunt;
  checkRaceLost(hunt, '在连续追猎中倒下，护送任务失败。', '德拉米的逃路已经完全打开；公开意图未被及时封锁。');
  // Completed objectives end the battle just for the two variants below; with another variant the
  // fight goes on.
  if (!state.objectiveProgress.complete) return;
  if (state.variant === 'tutorial') {
    const detail = `${state.protectee.label}撑过了3回合；你也至少一次看穿并截住了德拉米的公开意图，护送完成。`;
    setSpecialBattleEnd(battle, 'left', 'velin_dravmire_escort_complete', detail);
  } else if (state.variant === 'fenstrow') {
    const detail = '博斯特与斯佩罗已经护住，咒具或佯退已被看破，真正的逃路也被截断；德拉米被当场制伏。';
    setSpecialBattleEnd(battle, 'left', 'velin_dravmire_contained', detail);
  }
}

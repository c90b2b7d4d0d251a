// Five turns before a man without cursed energy: whoever reads his body wins a step, and whoever waits is caught up.
import { pickFields } from '../../../base/json.ts';
import { clamp } from '../../../base/numbers.ts';
import { showSceneStatus } from '../contract/battle.ts';
import { hasCardId, takeEnemyCards } from '../contract/enemy.ts';
import type { CountedTurn } from '../contract/family.ts';
import { createSceneMachine } from '../contract/machine.ts';
import { boundMeter, newSceneState } from '../contract/state.ts';
import type { ResponseTier } from '../contract/types.ts';
import { judgePursuit } from './ends.ts';
import {
  getYsquellGorvashBossMechanic,
  PURSUER,
  type PursuitMechanic,
  type PursuitScene,
  type PursuitState,
  pursuitStateShape,
  TRACKS,
} from './mechanic.ts';

/**
 * Hands the shared machine everything that is particular to this hunt: how its state is made,
 * checked and stored, which cards the enemy plays, what the player is told, and how an answer
 * moves the meters. judgePursuit serves both as the step after a turn and as the evaluation, so
 * both ask the same question.
 */
export const pursuitScene = createSceneMachine<PursuitMechanic, PursuitState>({
  word: 'ysquell-gorvash',
  deck: {
    family: 'gorvash',
    idPrefix: 'card_gorvash_tactic_',
    handSource: 'ysquell-gorvash-boss-tactic',
    marks: ['ysquellGorvashTacticId', 'gorvashResponseId'],
    tags: ['不明追猎'],
    keyWord: 'ysquell-gorvash',
    category: 'defense',
    summary: '回应追猎者本回合公开的身体动向。',
  },
  getMechanic: getYsquellGorvashBossMechanic,
  state: {
    // The meters come from the mechanic's initial state and are spread into a new object, so
    // counting turns doesn't change the mechanic. No turn is prepared yet, hence 0.
    create: ({ id, initialState }) => ({
      ...newSceneState('vesk.velin.ysquell-gorvash-boss.interaction.state.v1', id),
      ...initialState,
      opponentLabel: PURSUER,
      publicOpponentLabel: PURSUER,
      roundPrepared: 0,
    }),
    shape: pursuitStateShape,
    // The state lives on the battle's activity context; get and set must name the same field.
    get: (context) => context.ysquellGorvashInteraction,
    set(context, state) {
      context.ysquellGorvashInteraction = state;
    },
  },
  historyLength: 15,
  show,
  beginTurn({ state, turn }) {
    state.roundPrepared = turn;
  },
  // Takes no more cards than were planned, but allows one even when the plan is empty: two planned
  // cards let two through, none still lets one through.
  enemyCards: ({ battle }, { enemyCardIds }, planned) =>
    takeEnemyCards(battle, enemyCardIds, hasCardId).slice(0, Math.max(1, planned.length)),
  window: {
    guardId: 'gorvashReadGuard',
    missedId: 'gorvashMissedRead',
    // An intent without a label falls back to a general word, so the quotation marks are never
    // empty.
    label(tier, intentLabel, percent) {
      const lunge = intentLabel || '这次追身';
      return {
        best: `读准“${lunge}”｜本回合承伤降低${percent}%`,
        safe: `护过“${lunge}”｜本回合承伤降低${percent}%，但没有拉开距离`,
        miss: `误判“${lunge}”｜本回合承伤提高${percent}%`,
      }[tier];
    },
  },
  count,
  afterTurn: judgePursuit,
  evaluate: judgePursuit,
});

function show({ battle, mechanic: { initialState }, state, stage }: PursuitScene): void {
  // The meters are bounded before the status text is built from them, so a value out of range is
  // not shown.
  boundMeter(state, initialState, 'huntPressure', 'maxHuntPressure');
  for (const { value, maximum } of TRACKS) boundMeter(state, initialState, value, maximum);

  // Set again on each showing, so cursed energy that he gained in between is back at 0.
  const boss = Object.assign(battle.resourceState.p2, { maxCe: 0, ce: 0, isZeroCe: true });
  const scene = `${stage.sceneLabel || '维林街区'}｜追猎 ${state.huntPressure}/${state.maxHuntPressure}`;
  const intent = state.publicIntents[0]?.label;
  showSceneStatus(boss, 'gorvashPursuitScene', '场景目标', scene, state.huntPressure);
  showSceneStatus(boss, 'gorvashZeroCe', '机制状态', '零咒力｜没有术式起手可供感知');
  // Without a public intent or a label, the falsy value is passed on instead of a sentence with
  // its end missing.
  showSceneStatus(boss, 'gorvashPublicIntent', '危险意图', intent && `追猎者的动向：${intent}`);
  // Appears only once his HP is down to 1 or less, to tell the player that this does not end the
  // hunt: judgePursuit never looks at his HP.
  showSceneStatus(boss, 'gorvashHeldAtOne', '机制状态', boss.hp <= 1 && '追猎没有停止｜体势不是通关目标');
}

function count({ battle, state, stage }: PursuitScene, tier: ResponseTier): CountedTurn {
  // Kept so that the change reported below is the real one. A miss at 5 of 5 stays at 5 and
  // reports 0, while a best answer at 1 goes to 0 and reports -1.
  const before = state.huntPressure;
  state.huntPressure = clamp(before + { best: -1, safe: 0, miss: 1 }[tier], 0, state.maxHuntPressure);
  const track = TRACKS.find(({ stageId }) => stageId === stage.id);
  // Only a best answer advances a track, and only that of the current stage, up to its maximum.
  // Reading him well in one stage therefore can't make up for another, which a precise ending
  // requires. A stage without a track moves the pressure alone.
  if (track && tier === 'best') state[track.value] = Math.min(state[track.value] + 1, state[track.maximum]);

  const lunge = state.publicIntents[0]?.label || '下一次追身';
  // After a handoff it is the player who runs, so the message has to name somebody else.
  const runner = battle.activityContext.fateHandoffUsed ? '你' : '达弗雷';
  const message = {
    best: `碎石先一步裂开。${runner}抢在“${lunge}”落下前让开要害，终于从追身里切出一步`,
    safe: `${runner}护住要害，却仍被“${lunge}”的风压逼回原位`,
    miss: `没有咒力，也没有预兆。等${runner}看清“${lunge}”时，那道身影已经贴到眼前`,
  }[tier];
  // Read after both updates, so the meters and the mark hold the values at the end of the turn. A
  // best answer in the first stage from pressure 1 and empty tracks gives
  // tier:best:pressure:0:line:1:route:0:landing:0.
  const { huntPressure, breakLineProgress, routeReadProgress, landingReadProgress } = state;
  const tracks = pickFields(
    state,
    TRACKS.map(({ value }) => value),
  );
  return {
    messages: [message],
    title: stage.sceneLabel || '维林街区',
    delta: { huntPressure: huntPressure - before, ...tracks },
    meters: { huntPressure, ...tracks },
    mark: `tier:${tier}:pressure:${huntPressure}:line:${breakLineProgress}:route:${routeReadProgress}:landing:${landingReadProgress}`,
  };
}

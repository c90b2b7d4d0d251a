// The one way in which a staged boss fights. Each turn it shows an intent and deals its tactic cards; the player's
// cards are graded before the hands, and counted after them. Every step may be asked twice, and then changes nothing.
import { copyJson } from '../../../base/json.ts';
import { appendLimited } from '../../../base/lists.ts';
import { record, text } from '../../../base/shape.ts';
import type { DuelBattle, SelectedHandEntry } from '../../../duel/types.ts';
import { isVelinBattle, toPercent } from '../../battle/scene.ts';
import type { CarriedBossState, VelinBattle } from '../../battle/types.ts';
import type { Boss } from '../boss.ts';
import {
  getVelinBossRound,
  holdBossAtOne,
  isOriginalForcedActorDown,
  isSceneOver,
  recordSceneLog,
} from './battle.ts';
import type { SceneFamily } from './family.ts';
import { gradeSelections } from './grading.ts';
import { blankTurn, enterStage, findStageOfTurn, isTurnUnderWay } from './state.ts';
import { dealTactics, isLentTactic } from './tactics.ts';
import type { Scene, SceneState, StagedMechanic } from './types.ts';
import { openResponseWindow, rewardAnswer, scaleOfTier } from './window.ts';

/**
 * Builds the turn steps of a staged boss from a family's table. Opening finds or makes the state
 * in the activity context and sets the stage; preparing adds the intent and the tactic cards.
 * Before the hands the player's cards are graded and a response window is opened, and after them
 * the turn is counted and the family may end the fight. Keys stored in the shared state tell each
 * step which turn was prepared, answered or counted. Between battles the meters are carried over,
 * while the turn's own fields are blanked.
 */
export interface CarriedScene<State> extends CarriedBossState {
  interaction: State;
}

type Cards = SelectedHandEntry[];

const COUNTERS = { best: 'successfulResponses', safe: 'safeResponses', miss: 'missedResponses' } as const;

/** In another boss's battle every operation answers null, and `align` the cards that it was given. */
export function createSceneMachine<Mechanic extends StagedMechanic, State extends SceneState>(
  family: SceneFamily<Mechanic, State>,
) {
  type Own = Scene<Mechanic, State>;

  function getState(battle: DuelBattle): State | null {
    const state = isVelinBattle(battle) ? family.state.get(battle.activityContext) : undefined;
    // A state left by another mechanic does not match the id and counts as none, so `open` makes a
    // new one in its place.
    return state && state.id === family.getMechanic(battle)?.id ? state : null;
  }

  /** The fight as it stands; looking changes nothing. */
  function look(battle: DuelBattle): Own | null {
    const mechanic = family.getMechanic(battle);
    const state = getState(battle);
    if (!mechanic || !state || !isVelinBattle(battle)) return null;
    // The stage last entered has priority over the one that the turn would give, so looking in the
    // middle of a round does not move the fight on.
    const stage = mechanic.stages.find(({ id }) => id === state.stageId) ?? stageNow(battle, mechanic);
    return { battle, mechanic, state, stage, turn: getVelinBossRound(battle) };
  }

  function open(battle: VelinBattle): Own | null {
    const mechanic = family.getMechanic(battle);
    if (!mechanic) return null;
    const state = getState(battle) ?? family.state.create(mechanic);
    family.state.set(battle.activityContext, state);
    battle.preferSpecialEndCondition = true;
    const stage = stageNow(battle, mechanic);
    enterStage(state, stage, mechanic.stages.indexOf(stage));
    const scene = { battle, mechanic, state, stage, turn: getVelinBossRound(battle) };
    family.show(scene);
    return scene;
  }

  function stageNow(battle: VelinBattle, mechanic: Mechanic): Own['stage'] {
    return (
      family.stageOf?.(mechanic, battle.activityContext) ??
      findStageOfTurn(mechanic.stages, getVelinBossRound(battle))
    );
  }

  // By default turn 4 in stage s2 gives "s2:4". A family's own key must stay the same throughout a
  // turn and change with the next, because the steps compare it to recognise a repeat.
  const keyOf = (scene: Own): string => family.keyOf?.(scene) ?? `${scene.stage.id}:${scene.turn}`;

  function prepare(battle: VelinBattle): Own | null {
    const scene = isSceneOver(battle) ? null : open(battle);
    if (!scene) return null;
    const { state, stage, turn } = scene;
    if (state.roundPreparedKey !== keyOf(scene)) {
      // With a stage from turn 4 and two intents, turn 6 gives place 0 and turn 7 place 1. The
      // lower bound serves a family that chooses a stage before its `roundStart`. Without intents
      // the remainder is NaN, which `slice` reads as 0, so the list stays empty.
      const place = Math.max(0, turn - stage.roundStart) % stage.intents.length;
      // `roundResolvedKey` is written back after the blank turn, so the record of the last counted
      // turn outlives the reset. The intent is copied so that changes to the state do not reach
      // the mechanic's table.
      Object.assign(state, blankTurn(), {
        roundPreparedKey: keyOf(scene),
        roundResolvedKey: state.roundResolvedKey,
        publicIntents: copyJson(stage.intents.slice(place, place + 1)),
      });
      family.beginTurn?.(scene);
    }
    // This stands outside the key check, so the tactics are dealt on every call, also in a turn
    // that is already prepared.
    state.availableTactics = dealTactics(battle, family.deck, stage.tacticalCards, turn);
    family.show(scene);
    return scene;
  }

  function classify(battle: VelinBattle, cards: Cards) {
    const scene = prepare(battle);
    // Gives the grade alone: no window is opened and no answer is stored, so it can serve as a
    // preview.
    return scene && gradeSelections(family.deck, scene.state.publicIntents[0], cards);
  }

  function align(battle: VelinBattle, planned: Cards): Cards {
    const scene = prepare(battle);
    const intent = scene?.state.publicIntents[0];
    // A missing intent, a missing hook and an empty result all lead to the empty list, and the
    // planner's cards are then kept.
    const named = (scene && intent && family.enemyCards?.(scene, intent, planned)) || [];
    return named.length > 0 ? named : planned;
  }

  function resolve(battle: VelinBattle, cards: Cards) {
    const scene = prepare(battle);
    if (!scene) return null;
    const { state, stage } = scene;
    const [intent] = state.publicIntents;
    const grade = gradeSelections(family.deck, intent, cards);
    const { expected, answered, responseTier, responses, labels, ordinaryMatches } = grade;
    const key = keyOf(scene);

    // A family's scale replaces the stage's entirely. It must be an object that may be written to,
    // since a best answer changes it below.
    const scale = family.window.scale?.(scene, responseTier) ?? {
      incomingHpScale: scaleOfTier(stage, responseTier),
    };
    // The reward has to be applied before the label is made, or the percentage shown would differ
    // from the scale in the window.
    if (responseTier === 'best') scale.incomingHpScale = rewardAnswer(battle, scale.incomingHpScale);
    const label = family.window.label(
      responseTier,
      intent?.label ?? '',
      toPercent(Math.abs(1 - scale.incomingHpScale)),
    );
    const statusId = openResponseWindow(battle, family.window, { ...scale, responseTier, label });
    const responseWindow = { key, stageId: stage.id, expected, answered, responseTier, ...scale, statusId };
    // `responseKey` marks the turn as answered, which `complete` checks. The copy separates the
    // stored answer from the objects returned to the caller.
    Object.assign(
      state,
      copyJson({
        responseKey: key,
        responseTier,
        responses,
        selectedLabels: labels,
        ordinaryMatches,
        responseWindow,
      }),
    );

    const mark = family.markAnswer?.(grade) ?? `${responseTier}:${expected || 'none'}`;
    battle.operations.push(`${family.word}-response:${key}:${mark}`);
    return { ...grade, responseWindow, interaction: state };
  }

  function complete(battle: VelinBattle, cards: Cards) {
    const scene = isSceneOver(battle) ? null : open(battle);
    if (!scene) return null;
    const { state, stage } = scene;
    const key = keyOf(scene);
    // A second call for a counted turn stops here, before any counter moves, and its result has no
    // messages or tier.
    if (state.roundResolvedKey === key) return { duplicate: true, key, interaction: state };
    // If the turn was not graded before the hands, it is graded now, so that counting does not use
    // an answer from another turn.
    if (state.responseKey !== key) resolve(battle, cards);

    const { expected, answered, responseTier, messages } = countTurn(scene, key);
    // The boss is lifted to 1 HP before the statuses are drawn and before `afterTurn`, which may
    // then declare the end.
    holdBossAtOne(battle);
    family.show(scene);
    family.afterTurn(scene);
    // Read after `afterTurn`, because an end declared there rules out a handoff.
    const awaitingFateHandoff = !isSceneOver(battle) && isOriginalForcedActorDown(battle);
    return {
      key,
      stage,
      interaction: state,
      expected,
      answered,
      responseTier,
      messages,
      awaitingFateHandoff,
    };
  }

  function countTurn(scene: Own, key: string) {
    const { battle, stage, turn: round } = scene;
    // The wider type lets the counter be written through a computed name, which the generic
    // `State` would not allow.
    const state: SceneState = scene.state;
    const {
      responseTier,
      selectedLabels,
      ordinaryMatches,
      publicIntents: [intent],
    } = state;
    // Counters and key come before `family.count`, which relies on them holding this turn: a
    // second safe answer is seen there as 2. Running this twice would count double, so the caller
    // checks for a repeat first.
    state[COUNTERS[responseTier]] += 1;
    state.totalRounds += 1;
    state.roundResolvedKey = key;
    const { messages, title, delta, meters, mark } = family.count(scene, responseTier);

    // The family's meters may override the fields above them, but not the messages, which come
    // last. The copy keeps the entry as it was when the state changes later.
    const entry = copyJson({
      key,
      round,
      stageId: stage.id,
      intentId: intent?.id ?? '',
      expected: intent?.counterId ?? '',
      answered: responseTier !== 'miss',
      responseTier,
      selectedLabels,
      ordinaryMatches,
      ...meters,
      messages,
    });
    state.history = appendLimited(state.history, entry, family.historyLength);
    recordSceneLog(battle, { round, title, detail: messages.join('；'), delta });
    battle.operations.push(`${family.word}-scene:${key}:${mark}`);
    return entry;
  }

  function evaluate(battle: VelinBattle): State | null {
    if (isSceneOver(battle)) return null;
    // A check between the hands counts the round one higher, and must not carry the turn's answer into the next stage.
    const standing = look(battle);
    // During a turn the standing scene is used as it is; otherwise `open` brings the stage up to
    // date before the family judges.
    const scene = standing && isTurnUnderWay(standing.state) ? standing : open(battle);
    if (!scene) return null;
    holdBossAtOne(battle);
    family.evaluate(scene);
    return scene.state;
  }

  /** The next battle of the fight takes the meters, and begins a turn of its own. */
  const carry = {
    shape: record<CarriedScene<State>>({ id: text, interaction: family.state.shape }),
    capture(battle: VelinBattle): CarriedScene<State> {
      // A battle without a state is opened first. If there is still none, it throws instead of
      // carrying an empty scene. The state is handed over itself, not as a copy.
      const interaction = getState(battle) ?? open(battle)?.state;
      if (!interaction) throw new Error(`${family.word} was asked to keep a battle that is not its own.`);
      return { id: interaction.id, interaction };
    },
    restore(battle: VelinBattle, { interaction }: CarriedScene<State>): void {
      // The blank turn is spread last, so that old keys and answers do not pass for the new
      // battle's. `open` then sets the stage by the new battle.
      family.state.set(battle.activityContext, { ...interaction, ...blankTurn() });
      open(battle);
    },
  };

  /** To be spread into the family's `Boss`. */
  const hooks = {
    start: (battle) => void open(battle),
    prepareTurn: (battle) => void prepare(battle),
    lendsCard: (battle, card) => isLentTactic(battle, family.deck, card),
    opponentCards: align,
    // Both hand hooks pass on only the left side's cards. `void` drops the results, which direct
    // callers of the machine can still read.
    beforeHands: (battle, { left }) => void resolve(battle, left),
    afterHands: (battle, { left }) => void complete(battle, left),
    evaluate: (battle) => void evaluate(battle),
    carry,
  } satisfies Omit<Boss<CarriedScene<State>>, 'mechanicIds'>;

  return {
    deck: family.deck,
    hooks,
    look,
    keyOf,
    getState,
    // This and `prepare` return the bare state instead of the whole scene.
    initialize: (battle: VelinBattle) => open(battle)?.state ?? null,
    prepare: (battle: VelinBattle) => prepare(battle)?.state ?? null,
    classify,
    align,
    resolve,
    complete,
    evaluate,
  };
}

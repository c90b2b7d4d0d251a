// A line held against the sea. An answer eases its pressure; a miss raises it, and wounds whom the wave was meant for.
import { clamp, roundTo } from '../../../base/numbers.ts';
import { orStandBy } from '../../../duel/round/stand-by.ts';
import type { VelinBattle } from '../../battle/types.ts';
import { showSceneStatus } from '../contract/battle.ts';
import type { CountedTurn } from '../contract/family.ts';
import { createSceneMachine } from '../contract/machine.ts';
import { saveFight } from '../contract/outcome.ts';
import { boundMeter, newSceneState } from '../contract/state.ts';
import type { ResponseTier } from '../contract/types.ts';
import type { WindowScale } from '../contract/window.ts';
import { checkStageEnd, judgeStageTurn } from './ends.ts';
import {
  type AllyCondition,
  createPholbriAllyConditions,
  getPholbriBossMechanic,
  hasLifeline,
  listAllies,
  type PholbriMechanic,
  type PholbriScene,
  type PholbriState,
  pholbriStateShape,
} from './mechanic.ts';

/**
 * Sets up the shared scene machine with the rules of this boss. The state lives in the battle's
 * activity context, and the stage is chosen by the place in the rotation. Showing the scene first
 * brings the meters into range and raises the domain, then writes the status lines from them.
 * Counting a turn moves the pressure, may wound an ally and may widen the lifeline; after a turn
 * the fight is saved and the stage judged.
 */
export const pholbriScene = createSceneMachine<PholbriMechanic, PholbriState>({
  word: 'pholbri',
  deck: {
    family: 'pholbri',
    idPrefix: 'card_pholbri_tactic_',
    handSource: 'pholbri-boss-tactic',
    marks: ['pholbriTacticId', 'pholbriResponseId'],
    tags: ['弗尔布Boss互动', '领域支援'],
    keyWord: 'pholbri',
    category: 'support',
    summary: '处理本回合公开动向。占用1个出牌位，不计入手牌上限。',
  },
  getMechanic: getPholbriBossMechanic,
  state: {
    // The meters are spread into the new state and each ally gets an object of its own. Counting
    // changes them in place, so sharing them with the mechanic would spoil its starting values.
    create: (mechanic) => ({
      ...newSceneState('vesk.velin.pholbri-boss.interaction.state.v1', mechanic.id),
      ...mechanic.initialState,
      allyConditions: createPholbriAllyConditions(mechanic),
    }),
    shape: pholbriStateShape,
    get: (context) => context.pholbriInteraction,
    set(context, state) {
      context.pholbriInteraction = state;
    },
  },
  historyLength: 36,
  stageOf({ stages }, context) {
    // With three stages an index of 7 is held to 2. The stage that states this index is preferred;
    // the place in the list serves only when none does.
    const index = clamp(context.rotationIndex, 0, stages.length - 1);
    return stages.find(({ rotationIndex }) => rotationIndex === index) ?? stages[index] ?? stages[0];
  },
  // Turns start again at 1 in each battle, so the turn alone would repeat. The second battle's
  // third turn is 1:3.
  keyOf: ({ stage, turn }) => `${stage.rotationIndex}:${turn}`,
  show,
  /** Short of energy he would close the domain, and it would stand again at the next step. */
  enemyCards: ({ battle }, _intent, planned) =>
    orStandBy(
      planned.filter(({ action }) => !action.effects?.releaseDomain),
      'right',
      battle,
    ),
  window: {
    guardId: 'pholbriResponseGuard',
    missedId: 'pholbriMissedIntent',
    scale: scaleUnderPressure,
    // Each tier other than a miss is worded as an answer, with the percent taken off the damage
    // instead of added to it.
    label(tier, intentLabel, percent) {
      const wave = intentLabel || '这次攻势';
      return tier === 'miss'
        ? `未能接住“${wave}” · 本回合承伤+${percent}%`
        : `接住“${wave}” · 本回合承伤-${percent}%`;
    },
  },
  markAnswer: ({ answered, expected }) => (answered ? expected : 'none'),
  count,
  afterTurn(scene) {
    // The save is asked for before the judgement, which may end the battle on this same turn.
    saveFight(scene.battle, { roundOffset: scene.turn });
    judgeStageTurn(scene);
  },
  evaluate: checkStageEnd,
});

/**
 * The bounds are applied before any status is written, because the lines below print these meters.
 */
function show(scene: PholbriScene): void {
  const { battle, mechanic, state } = scene;
  boundMeter(state, mechanic.initialState, 'domainPressure', 'maxDomainPressure');
  boundMeter(state, mechanic.initialState, 'lifelineProgress', 'maxLifelineProgress');
  for (const ally of listAllies(state)) {
    // The maximum goes first, since the HP is then held to it. With 3 in the mechanic, a stored 5
    // of 9 becomes 3 of 3. It stays at least 1 because the condition is later divided by it.
    ally.maxHp = clamp(ally.maxHp, 1, mechanic.ally.maxHp);
    ally.hp = clamp(ally.hp, 0, ally.maxHp);
  }
  activatePholbriDomainEncounter(battle);

  const { p1: player, p2: boss } = battle.resourceState;
  const { domainPressure: pressure, lifelineProgress: lifeline } = state;
  const isOpen = hasLifeline(scene);
  const wayOut = isOpen ? `活路 ${lifeline}/${state.maxLifelineProgress}` : '达弗雷伊斯尚未介入';
  const standing = `同一场领域战｜海域压力 ${pressure}/${state.maxDomainPressure}｜${wayOut}`;
  const intent = state.publicIntents[0]?.label;
  // The number beside the standing changes its meaning: it is the pressure until the lifeline
  // opens, and the lifeline's progress from then on.
  showSceneStatus(boss, 'pholbriDomainScene', '场景目标', standing, isOpen ? lifeline : pressure);
  showSceneStatus(boss, 'pholbriDomainIntent', '危险意图', intent && `本回合动向：${intent}`);
  showSceneStatus(
    boss,
    'pholbriSuppressedAtOne',
    '机制状态',
    boss.hp <= 1 && '弗尔布已被压制｜领域战仍未结束',
  );
  showSceneStatus(
    player,
    'pholbriLifelineSupport',
    '场景支援',
    isOpen && '达弗雷伊斯已介入｜众人看见了脱困的活路',
    lifeline,
  );
}

/** The domain stands for the whole fight: one that has melted down is up again at the next step. */
function activatePholbriDomainEncounter({ resourceState: { p2: boss }, activityContext }: VelinBattle): void {
  // The domain is changed in place. Names and a threshold that are already set stay, while a
  // threshold of 0 counts as unset; the turns are raised to 1 but never lowered.
  const { domain } = boss;
  domain.name ||= '奥什维';
  domain.label ||= '奥什维';
  domain.threshold ||= 100;
  domain.turnsActive = Math.max(1, domain.turnsActive);
  domain.active = true;
  activityContext.pholbriDomainActive = true;
  showSceneStatus(boss, 'pholbriDomainActive', '领域状态', '领域展开中：奥什维');
}

/** Pressure above its first level lets more through, though never so much that an answer does harm. */
function scaleUnderPressure({ mechanic, state, stage }: PholbriScene, tier: ResponseTier): WindowScale {
  // Only pressure above the starting level counts. From 2 to 4 the excess is 2 and the penalty
  // 0.15, which turns an answer's 0.82 into 0.97 and a miss's 1.12 into 1.27. The penalty stops
  // growing at 0.3.
  const excess = Math.max(0, state.domainPressure - mechanic.initialState.domainPressure);
  const penalty = roundTo(Math.min(0.3, excess * 0.075), 4);
  // At pressure 5 with the same numbers an answer would come to 1.045 and is held to 1. A miss in
  // turn never falls below 1.
  const scale =
    tier === 'miss'
      ? Math.max(1, stage.missedIncomingScale + penalty)
      : clamp(stage.responseIncomingScale + penalty, 0.05, 1);
  return { incomingHpScale: roundTo(scale, 4), pressureScalePenalty: penalty };
}

function count(scene: PholbriScene, tier: ResponseTier): CountedTurn {
  const { state, stage, turn } = scene;
  // A shallow copy is enough, because only the two number meters are compared with it; the allies
  // in it are still the live ones.
  const before = { ...state };
  const answered = tier !== 'miss';
  const { label = '', targetId = '' } = state.publicIntents[0] ?? {};
  // At the bounds the pressure stays put and its delta is 0: a miss at 5 of 5 still wounds an ally
  // but adds no pressure.
  state.domainPressure = clamp(state.domainPressure + (answered ? -1 : 1), 0, state.maxDomainPressure);
  const wounded = answered ? undefined : getPholbriIntentTarget(state, targetId);
  if (wounded) wounded.hp = Math.max(0, wounded.hp - 1);

  const messages = [
    answered
      ? `你迎着“${label || '弗尔布的攻势'}”补上缺口。浪头撞碎在防线上，没能再把众人分开`
      : tellMiss(wounded),
  ];
  // This has to run before the meters are read below, or the delta, the meters and the mark would
  // lack this turn's progress. A miss widens the lifeline too, only by less.
  if (hasLifeline(scene)) messages.push(widenLifeline(scene, answered));
  const { domainPressure, lifelineProgress } = state;
  return {
    messages,
    title: '海岸上的战况',
    delta: {
      domainPressure: domainPressure - before.domainPressure,
      lifelineProgress: lifelineProgress - before.lifelineProgress,
      woundedAllies: wounded ? 1 : 0,
    },
    meters: {
      stageIndex: stage.rotationIndex,
      stageRound: turn,
      targetId,
      domainPressure,
      lifelineProgress,
      woundedAllyId: wounded?.id ?? '',
    },
    mark: `answered:${answered ? 1 : 0}:pressure:${domainPressure}:lifeline:${lifelineProgress}`,
  };
}

/**
 * An ally named by id is found even at 0 HP, whereas lowest looks only among those above 0. The
 * sort is stable, so equals keep the order in which the allies are listed. An empty or unknown id
 * finds nobody, and the miss is then told without a name.
 */
function getPholbriIntentTarget(state: PholbriState, targetId: string): AllyCondition | undefined {
  const allies = listAllies(state);
  if (targetId !== 'lowest') return allies.find(({ id }) => id === targetId);
  return allies.filter(({ hp }) => hp > 0).sort((one, other) => one.hp - other.hp)[0];
}

function tellMiss(wounded: AllyCondition | undefined): string {
  return wounded
    ? `${wounded.label}被浪头卷入，旧伤在海水里重新裂开`
    : '海水切开了队形，弗尔布把防线又向后压了一步';
}

/** Answers what the log says of it. */
function widenLifeline({ state, stage }: PholbriScene, answered: boolean): string {
  // With a base and a bonus of 1 each, an answer adds 2 and a miss 1. At 4 of 5 an answer stops at
  // 5.
  const gain = stage.lifelineBaseProgressPerRound + (answered ? stage.lifelineCorrectBonus : 0);
  state.lifelineProgress = Math.min(state.lifelineProgress + gain, state.maxLifelineProgress);
  return answered
    ? '达弗雷伊斯得以稳住术式。海面上，那道活路终于又亮了一线'
    : '达弗雷伊斯被迫分神补住缺口，海面上的活路只剩一线将断未断的光';
}

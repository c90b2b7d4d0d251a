// A turn against 塞维克: he plays exactly the cards that he has announced, a good answer tears an opening, and a miss
// lets him closer.
import { copyJson } from '../../../base/json.ts';
import { clamp, sum } from '../../../base/numbers.ts';
import { getDuelActionApCost, getDuelApState } from '../../../duel/hand/state/action-points.ts';
import { getDuelActionEntry } from '../../../duel/hand-card.ts';
import type { DuelBattle, DuelRoundEvent, SelectedHandEntry } from '../../../duel/types.ts';
import { toPercent } from '../../battle/scene.ts';
import type { VelinBattle } from '../../battle/types.ts';
import { getVelinBossRound, isSceneOver, showSceneStatus, TURNS_EACH } from '../contract/battle.ts';
import { hasCardId, takeEnemyCards } from '../contract/enemy.ts';
import type { CountedTurn } from '../contract/family.ts';
import { createSceneMachine } from '../contract/machine.ts';
import { boundMeter, findStageOfTurn, newSceneState } from '../contract/state.ts';
import type { BossIntent, ResponseTier } from '../contract/types.ts';
import {
  checkSelviqueEnd,
  judgeSelviqueTurn,
  meetsDamageGoal,
  strikeThroughOpening,
  trackDamage,
} from './ends.ts';
import {
  getSelviqueBossMechanic,
  getSelviqueRequiredRounds,
  isInheritedStand,
  isLastStand,
  type SelviqueMechanic,
  type SelviqueScene,
  type SelviqueState,
  selviqueStateShape,
} from './mechanic.ts';

/**
 * Runs his turns on the shared scene machine, for the last stand and the finale alike. His intent
 * is announced and its cards are taken; the tier of the player's answer then moves pressure and
 * opening in count, and judgeSelviqueTurn follows. All of it lives in one state object on the
 * activity context, which the status display reads too. Outside the machine, the damage goal can
 * complete a turn early, and two helpers read the history and the resolved key afterwards.
 */
export const selviqueScene = createSceneMachine<SelviqueMechanic, SelviqueState>({
  word: 'selvique',
  deck: {
    family: 'selvique',
    idPrefix: 'card_selvique_scene_',
    handSource: 'selvique-boss-tactic',
    marks: ['selviqueSceneTacticId', 'selviqueResponseId'],
    tags: ['塞维克Boss互动'],
    category: 'support',
    summary: '回应塞维克本回合公开的动向。占用1个出牌位，不计入手牌上限。',
  },
  getMechanic: getSelviqueBossMechanic,
  state: {
    // The order of the spreads matters: the meters of the mechanic go over the fresh scene state,
    // and mode and the damage fields are set last.
    create: ({ id, mode, initialState }) => ({
      ...newSceneState('vesk.velin.selvique-boss.interaction.state.v1', id),
      ...initialState,
      mode,
      outcomeMethod: '',
      cumulativeEnemyDamage: 0,
      damageRatio: 0,
    }),
    shape: selviqueStateShape,
    get: (context) => context.selviqueInteraction,
    set(context, state) {
      context.selviqueInteraction = state;
    },
  },
  historyLength: 15,
  show,
  beginTurn(scene) {
    keepLastForm(scene);
    // Set once, on the first turn after the takeover, and kept by ??= from then on. The current
    // turn counts as well: if TURNS_EACH were 3, a takeover on turn 4 would make turn 6 the last.
    if (isInheritedStand(scene)) scene.state.lastTurn ??= scene.turn + TURNS_EACH - 1;
  },
  enemyCards,
  window: {
    guardId: 'selviqueReadGuard',
    missedId: 'selviqueMissedRead',
    label(tier, intentLabel, percent) {
      const approach = intentLabel || '这次接近';
      return {
        best: `读准“${approach}”｜本回合承伤降低${percent}%`,
        safe: `稳住“${approach}”｜本回合承伤降低${percent}%，但没有制造空隙`,
        miss: `误判“${approach}”｜本回合承伤提高${percent}%`,
      }[tier];
    },
  },
  count,
  afterTurn: judgeSelviqueTurn,
  // The end is checked before the statuses are drawn, so they show the state as the check left it.
  evaluate(scene) {
    checkSelviqueEnd(scene);
    show(scene);
  },
});

/** The hand that reaches the damage goal settles its turn at once, and so ends the fight before he can answer. */
export function completeSelviqueDamageThresholdAfterLeftHand(
  battle: VelinBattle,
  cards: SelectedHandEntry[],
) {
  // A scene that is already over is not looked at, so a finished fight cannot be completed again
  // from here.
  const scene = isSceneOver(battle) ? null : selviqueScene.look(battle);
  const result = scene && meetsDamageGoal(scene) ? selviqueScene.complete(battle, cards) : null;
  // Stays null when nothing was completed, so the objective is reported only along with a real
  // result.
  return result && { ...result, objectiveReached: 'damage' };
}

/** In place of a drawn event. The turn has moved on by now, so the stage is that of the last counted one. */
export function getSelviqueCanonRoundPresentation(
  battle: DuelBattle,
  { actor = 'neutral', kind = 'neutral' }: Partial<Pick<DuelRoundEvent, 'actor' | 'kind'>> = {},
) {
  const scene = selviqueScene.look(battle);
  if (!scene) return undefined;
  const last = scene.state.history.at(-1);
  // Falls back to the current stage when no turn has been counted yet, or when the recorded id is
  // not among the stages.
  const stage = scene.mechanic.stages.find(({ id }) => id === last?.stageId) ?? scene.stage;
  // An empty list of messages joins to an empty string, which the || passes over in favour of the
  // stage's public rule.
  const detail = last?.messages.join('；') || stage.publicRule || '战斗仍按公开动向推进。';
  return { applied: true, actor, kind, label: stage.displayName || '塞维克战', detail };
}

export function isSelviqueTurnSettled(battle: VelinBattle): boolean {
  const scene = selviqueScene.look(battle);
  if (!scene) return false;
  // The key is rebuilt with the stage of the battle's own boss round in place of the scene's, and
  // the turn is settled only if it equals the key stored when a turn was resolved.
  const stage = findStageOfTurn(scene.mechanic.stages, getVelinBossRound(battle));
  return scene.state.roundResolvedKey === selviqueScene.keyOf({ ...scene, stage });
}

/**
 * A turn that is lost to a handoff is made up after the last. His hand then holds the last card of his schedule again,
 * so the intents do not begin anew.
 */
function keepLastForm(scene: SelviqueScene): void {
  // With 5 required rounds this begins on turn 6. The intent is copied, so changes to the state do
  // not reach the stage of the mechanic.
  if (scene.turn > getSelviqueRequiredRounds(scene))
    scene.state.publicIntents = copyJson(scene.stage.intents.slice(-1));
}

function enemyCards(scene: SelviqueScene, { enemyCardIds }: BossIntent): SelectedHandEntry[] {
  const { battle } = scene;
  const cards = takeEnemyCards(battle, enemyCardIds, hasCardId);
  // Only a combination gets its points raised; a single card is left to the points he has.
  if (cards.length > 1) {
    const needed = sum(cards.map((card) => getDuelActionApCost(getDuelActionEntry(card))));
    const points = getDuelApState(battle, 'right');
    // Raises and never lowers. A combination that costs 5 lifts 3 of 4 points to 5 of 5, while a
    // current value of 6 stays. Without this he could announce cards that he cannot pay for.
    points.current = Math.max(points.current, needed);
    points.max = Math.max(points.max, needed);
    battle.operations.push(
      `selvique-authored-combo:${selviqueScene.keyOf(scene)}:cards:${cards.length}:ap:${needed}`,
    );
  }
  return cards;
}

function show(scene: SelviqueScene): void {
  const { battle, mechanic, state, stage } = scene;
  // Both meters are bounded against the mechanic's initial state before anything is shown, so the
  // texts below use the corrected values.
  boundMeter(state, mechanic.initialState, 'pressure', 'maxPressure');
  boundMeter(state, mechanic.initialState, 'openingProgress', 'maxOpeningProgress');

  const { p1: player, p2: boss } = battle.resourceState;
  const [meter, held] = isLastStand(scene)
    ? ['接触压力', '塞维克尚未被击败｜完成托付条件后才会收束']
    : ['战线压力', '塞维克尚未被祓除｜终局前体势保留为1'];
  const place = stage.sceneLabel || stage.displayName || '维林站构内';
  const intent = state.publicIntents[0]?.label;
  const { pressure, maxPressure } = state;
  showSceneStatus(
    boss,
    'selviqueScene',
    '场景目标',
    `${place}｜${meter} ${pressure}/${maxPressure}`,
    pressure,
  );
  showSceneStatus(boss, 'selviquePublicIntent', '危险意图', intent && `塞维克的动向：${intent}`);
  // Passes false instead of a text while he has more than 1 HP.
  showSceneStatus(boss, 'selviqueHeldAtOne', '机制状态', boss.hp <= 1 && held);
  showSceneStatus(player, 'selviqueRoundGoal', '场景目标', describeGoal(scene), state.totalRounds);
}

function describeGoal(scene: SelviqueScene): string {
  const { totalRounds, damageRatio, openingProgress, maxOpeningProgress } = scene.state;
  const required = getSelviqueRequiredRounds(scene);
  // Capped for display only: a sixth turn made up after a handoff still reads 5/5, while
  // totalRounds itself goes on.
  const rounds = `${Math.min(required, totalRounds)}/${required}`;
  if (!isLastStand(scene)) return `终战 ${rounds}｜有效判断 ${openingProgress}/${maxOpeningProgress}`;
  return scene.battle.activityContext.fateHandoffUsed
    ? `接过战线｜累计伤害 ${toPercent(damageRatio)}% / 50%`
    : `芬斯卓坚持 ${rounds}｜或累计伤害达到50%`;
}

function count(scene: SelviqueScene, tier: ResponseTier): CountedTurn {
  const { state, stage } = scene;
  // A best answer takes 1 off, a safe one changes nothing and a miss adds 1. At 5 of 5 a miss
  // stays at 5, and at 0 a best answer stays at 0.
  state.pressure = clamp(state.pressure + { best: -1, safe: 0, miss: 1 }[tier], 0, state.maxPressure);
  if (tier === 'best') {
    // Raised before the strike, which therefore sees the new opening; it stops at the maximum, but
    // the strike is still called there.
    state.openingProgress = Math.min(state.openingProgress + 1, state.maxOpeningProgress);
    strikeThroughOpening(scene);
  }

  const approach = state.publicIntents[0]?.label || '塞维克的动向';
  const message = {
    best: `你顺着“${approach}”的起势横切进去，塞维克的接近被迫中断；战线裂开一道空隙`,
    safe: `“${approach}”压上来时，你只来得及守住要害。伤势没有扩大，空隙也没有出现`,
    miss: `当你辨清“${approach}”时，塞维克已经越过遮挡，离防线又近了一步`,
  }[tier];
  const { pressure, openingProgress } = state;
  // trackDamage comes after the strike, so it measures the battle as the strike left it.
  const meters = { pressure, openingProgress, damageRatio: trackDamage(scene) };
  // The mark spells out the turn's result, for example
  // tier:best:pressure:2:opening:1:damage:0.2500, with the ratio always at four decimals.
  return {
    messages: [message],
    title: stage.sceneLabel || '维林站构内',
    delta: meters,
    meters,
    mark: `tier:${tier}:pressure:${pressure}:opening:${openingProgress}:damage:${meters.damageRatio.toFixed(4)}`,
  };
}

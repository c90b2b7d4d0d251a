// The panel of 布拉斯's challenge.
import type { DuelBattle } from '../../../game/duel/types.ts';
import { CHALLENGE_ROUNDS, challenge } from '../../../game/expedition/bosses/burrask/scene.ts';
import type { Markup } from '../../page/markup.ts';
import { renderBossPanel } from './frame.ts';
import { type GuestStageTexts, renderAdvice, renderGuestRoute } from './guest.ts';
import { renderMeter } from './meter.ts';

/**
 * Draws the panel of a challenge whose outcome is fixed, so the intent's place tells the result
 * instead of a next move. The scene's state fills three meters for approach, flame and rating,
 * while the stage texts here supply the route and the advice. It offers no answer buttons: the
 * player uses the hand as it is.
 */
const STAGES: GuestStageTexts = {
  velin_pursuit: {
    step: '逼近',
    advice: '熔岩沿街面追去，摩沃恩始终只在一步之外。用现有火焰手牌，把那一步逼到极限。',
  },
  maximum_meteor: {
    step: '陨',
    advice: '天空被火光压低。第3回合后「陨」进入手牌；先积蓄火势，再决定何时压下。',
  },
  final_fire: { step: '终火', advice: '火势已经燃到尽头。把最后一次攻势烧完，迎向这场挑战的终局。' },
};

/**
 * Gives undefined for a battle outside this challenge.
 */
export function renderMorvaneBurraskBossInteractionPanel(battle: DuelBattle): Markup | undefined {
  const scene = challenge.look(battle);
  if (!scene) return undefined;
  const { state, stage, round } = scene;
  // The one changing part of the fixed result below: it tells whether the meteor has been
  // released, and a released one has still missed.
  const meteor = state.maximumMeteorReleased ? '已释放，未命中' : '尚未释放';

  // The round is capped, so a count that has run past `CHALLENGE_ROUNDS` still shows the last
  // round.
  return renderBossPanel(battle, {
    name: '摩沃恩与布拉斯的火焰挑战',
    isReadWhole: true,
    classes: `duel-morvane-burrask-interaction is-${stage.id}`,
    marker: ['morvane-burrask-stage', stage.id],
    place: stage.sceneLabel || '维林各处',
    heading: stage.displayName || '追逐一次命中',
    route: renderGuestRoute('布拉斯攻势阶段', 'morvane-burrask', STAGES, scene),
    round: `第${Math.min(round, CHALLENGE_ROUNDS)} / ${CHALLENGE_ROUNDS}回合`,
    meters: [
      {
        label: '逼近一击',
        value: state.approachProgress,
        maximum: state.maxApproachProgress,
        tone: 'approach',
      },
      { label: '火势', value: state.flameMomentum, maximum: state.maxFlameMomentum, tone: 'pressure' },
      {
        label: '攻势评价',
        value: state.morvaneInterest,
        maximum: state.maxMorvaneInterest,
        tone: 'response',
      },
    ].map(renderMeter),
    intents: [
      {
        eyebrow: '既定结果',
        title: '实际命中 0 · 摩沃恩体势不下降',
        detail: `极之番：${meteor}；5回合后由摩沃恩获胜。`,
      },
    ],
    noIntent: '',
    extra: renderAdvice(STAGES, scene),
    goalLabel: '当前操作：',
    goal: '使用布拉斯现有手牌；选牌、火焰热度与资源管理决定攻势评价。',
    sceneNote: '',
    rule: stage.publicRule || '火势越过街区，摩沃恩始终只在一步之外。',
  });
}

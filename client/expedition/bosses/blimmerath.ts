// The panel of the exorcism: what the wheel remembers stands where another boss shows its intent.
import type { DuelBattle } from '../../../game/duel/types.ts';
import type { BlimmerathState } from '../../../game/expedition/bosses/blimmerath/mechanic.ts';
import { listAdapted, PHENOMENON_LABELS } from '../../../game/expedition/bosses/blimmerath/phenomena.ts';
import { FINISHING_ROUND, LAST_ROUND } from '../../../game/expedition/bosses/blimmerath/round.ts';
import { exorcism } from '../../../game/expedition/bosses/blimmerath/scene.ts';
import { DEEP_ADAPTATION } from '../../../game/expedition/bosses/blimmerath/wheel.ts';
import { html, type Markup } from '../../page/markup.ts';
import { renderBossPanel, type ShownIntent } from './frame.ts';
import { type GuestStageTexts, renderAdvice, renderGuestRoute } from './guest.ts';
import { renderMeter } from './meter.ts';

/**
 * Draws the panel of the ritual against the wheel. The scene's state feeds three meters and the
 * turning wheel, and `tellMemory` puts what the wheel has adapted to into the place of an intent.
 * The stage texts here supply the route and the advice. There are no answer buttons, so the player
 * acts through ordinary cards.
 */
const STAGES: GuestStageTexts = {
  read_adaptation: {
    step: '转轮',
    advice: '法阵在第一次斩击后转动。不要只看招式名称，要看它记住了哪一种现象。',
  },
  kelvistane: {
    step: '领域',
    advice: '汀瑞坎张开，街区与布丽默拉一同被纳入斩击。领域能推进战局，也会留下无法抹去的代价。',
  },
  different_finish: { step: '终结', advice: '斩击已经走到尽头。若要结束调伏，必须换一种现象。' },
};

/**
 * Gives undefined for a battle that is not in this scene.
 */
export function renderMorvaneBlimmerathBossInteractionPanel(battle: DuelBattle): Markup | undefined {
  const scene = exorcism.look(battle);
  if (!scene) return undefined;
  const { state, stage, round } = scene;
  // `wheelTurns` sets both the first meter and the wheel's style, and `domainDeployed` both the
  // third meter and the warning, so each pair agrees.
  const { wheelTurns, analysisProgress, maxAnalysisProgress, domainDeployed } = state;
  // Without this line a player who has passed over the domain would throw fire for ever.
  const lacksDomain = round >= FINISHING_ROUND && !domainDeployed;

  // The wheel's meter has a maximum of at least 4: an analysis maximum of 3 gives 4, one of 6
  // gives 6. The domain is a yes or no, drawn as 0 or 1 of 1. One intent is always passed, so the
  // empty `noIntent` never shows.
  return renderBossPanel(battle, {
    name: '摩沃恩对未调伏布丽默拉',
    isReadWhole: true,
    classes: `duel-morvane-blimmerath-interaction is-${stage.id}`,
    marker: ['morvane-blimmerath-stage', stage.id],
    place: stage.sceneLabel || '23:07 · 坡道街',
    heading: stage.displayName || '看清转轮',
    route: renderGuestRoute('调伏仪式阶段', 'morvane-blimmerath', STAGES, scene),
    round: `第${round} / ${LAST_ROUND}回合`,
    meters: [
      { label: '转轮响应', value: wheelTurns, maximum: Math.max(4, maxAnalysisProgress), tone: 'pressure' },
      { label: '识破程度', value: analysisProgress, maximum: maxAnalysisProgress, tone: 'response' },
      { label: '凯维斯坦', value: Number(domainDeployed), maximum: 1, tone: 'approach' },
    ].map(renderMeter),
    intents: [tellMemory(state)],
    noIntent: '',
    extra: html`<i class="guest-wheel" aria-hidden="true" style="--turns: ${wheelTurns}"></i>
      ${renderAdvice(STAGES, scene)}
      ${lacksDomain && html`<p class="guest-advice"><b>凯维斯坦尚未展开，仪式还不能收束。</b></p>`}
      <ul class="guest-anchors">
        <li><b>达弗雷伊斯</b>濒死 · 仪式锚点 · 不可出牌</li>
        <li><b>菲利安德拉米</b>被卷入调伏仪式</li>
      </ul>`,
    goalLabel: '既定结果：',
    goal: '摩沃恩击败布丽默拉；达弗雷重伤存活；区域破坏与平民伤亡保留。',
    sceneNote: '',
    rule: stage.publicRule || '法阵已经开始转动。先认出它记住了什么。',
  });
}

function tellMemory({ adaptedPhenomena }: BlimmerathState): ShownIntent {
  // A phenomenon counts as deep from `DEEP_ADAPTATION` on, that value included, and a missing
  // entry counts as 0. With two adapted and only the first deep, the title reads as the first
  // label with "（深度适应）", then "、", then the second label.
  const adapted = listAdapted(adaptedPhenomena).map((phenomenon) => {
    const isDeep = (adaptedPhenomena[phenomenon] ?? 0) >= DEEP_ADAPTATION;
    return `${PHENOMENON_LABELS[phenomenon]}${isDeep ? '（深度适应）' : ''}`;
  });
  // Joining an empty list gives an empty string, which `||` turns into "尚未适应". The detail tests
  // the same list, so title and detail change together with the first adaptation.
  return {
    eyebrow: '转轮记录',
    title: adapted.join('、') || '尚未适应',
    detail:
      adapted.length > 0
        ? '再次使用同类现象会明显减伤。只有真正命中的攻击才会被法阵记住。'
        : '第一次真正命中后，法阵才会对该现象作出响应。',
  };
}

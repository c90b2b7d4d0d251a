// The panel of the three battles in the sea: the pressure, the way out, and how the allies stand.
import { ownEntry } from '../../../game/base/json.ts';
import type { DuelBattle } from '../../../game/duel/types.ts';
import { listTacticCards } from '../../../game/expedition/bosses/contract/tactics.ts';
import { getStageLength } from '../../../game/expedition/bosses/pholbri/ends.ts';
import {
  ALLY_NAMES,
  type AllyCondition,
  hasLifeline,
  listAllies,
} from '../../../game/expedition/bosses/pholbri/mechanic.ts';
import { pholbriScene } from '../../../game/expedition/bosses/pholbri/scene.ts';
import { html, type Markup } from '../../page/markup.ts';
import { renderCounter } from './counters.ts';
import { renderBossPanel } from './frame.ts';
import { renderMeter, renderTile } from './meter.ts';

/**
 * Looked up by an intent's targetId. The ally names are spread first, so one of the four entries
 * below would win over an ally with the same id. An id found in neither is shown as 战场一侧.
 */
const TARGETS = {
  ...ALLY_NAMES,
  lowest: '伤势最重者',
  formation: '整条防线',
  player: '你',
  lifeline: '众人的活路',
};

/** By the place in the rotation. */
const NOTES = [
  '赫米斯的术式已经用过了。芬斯卓、温莉丝、赫米斯，三个人都陷在领域里。',
  '达弗雷伊斯还没有到。能让彼此站着的，只有领域里的人。',
];
/**
 * Stands in where NOTES has no entry: it covers rotation indexes 0 and 1, so index 2 gets this
 * text. A further battle put into the rotation would get it too until it has a note of its own.
 */
const LIFELINE_NOTE = '达弗雷伊斯刚刚介入，撑开了一条出路。戈瓦什还没有闯进来，领域里的战斗仍在继续。';

/**
 * Builds the panel from what the scene reads out of the battle. Where the scene finds nothing of
 * its own it returns undefined, and panels.ts goes on to the next answer.
 */
export function renderPholbriBossInteractionPanel(battle: DuelBattle): Markup | undefined {
  const scene = pholbriScene.look(battle);
  if (!scene) return undefined;
  const { state, stage, turn } = scene;
  // Decides three things together: whether the second meter shows progress or a locked tile,
  // whether ysquell is listed, and which goal is told. They have to agree, or the panel would show
  // him before his arrival.
  const isOpen = hasLifeline(scene);
  // The length of this stage, not of all three battles. The round line is capped by it: turn 6 of
  // a stage of 5 reads 5 / 5.
  const turns = getStageLength(scene);
  // Until the way out is open the tile says that he has not stepped in yet, so he is kept off the
  // list. The others keep their order.
  const allies = listAllies(state).filter(({ id }) => isOpen || id !== 'ysquell');

  return renderBossPanel(battle, {
    name: '弗尔布领域战况与应对',
    classes: `duel-pholbri-interaction is-stage-${stage.rotationIndex}`,
    marker: ['pholbri-stage', stage.rotationIndex],
    place: stage.sceneLabel || '维林站连接通路 · 领域内',
    heading: stage.displayName || '奥什维',
    round: `本段 ${Math.min(turn, turns)} / ${turns}`,
    meters: [
      renderMeter({
        label: '海域压力',
        value: state.domainPressure,
        maximum: state.maxDomainPressure,
        tone: 'pressure',
      }),
      isOpen
        ? renderMeter({
            label: '活路进度',
            value: state.lifelineProgress,
            maximum: state.maxLifelineProgress,
            tone: 'lifeline',
          })
        : renderTile('达弗雷伊斯介入', '尚未发生', '先守住当前防线', 'locked'),
    ],
    intents: state.publicIntents.map(({ label, detail, targetId, ordinaryCounterCategories }) => ({
      eyebrow: `弗尔布本回合动向 · 目标：${ownEntry(TARGETS, targetId) ?? '战场一侧'}`,
      title: label || '动作未判明',
      detail: detail || '式神群正在改变方向。',
      hints: [
        '观察目标与水势，再判断这一轮该从哪里补位。',
        ordinaryCounterCategories.length > 0 && '普通手札也可能奏效；根据目标与水势自行判断。',
      ],
    })),
    noIntent: '水面还没有变化。稍等弗尔布露出下一步。',
    extra: html`<ul class="pholbri-allies" aria-label="领域内队友状态">${allies.map(renderAlly)}</ul>`,
    answers: {
      heading: 'BOSS互动区 · 从哪里补位',
      note: '不会混入手牌；会占用1个出牌位。',
      buttons: listTacticCards(battle, pholbriScene.deck).map((card) =>
        renderCounter(battle, card, { family: 'pholbri', kicker: '临场动作' }),
      ),
      none: '专属支援动作尚未载入；仍可按下方牌型提示使用普通手牌。',
    },
    goal: isOpen ? '别让刚出现的活路立刻被海域吞没。' : '守住队形与伤者，别让海域压力把三人逐个拆开。',
    sceneNote: NOTES[stage.rotationIndex] ?? LIFELINE_NOTE,
    rule: stage.publicRule || '先看弗尔布动向，再决定从哪里补位。',
  });
}

/**
 * Needs hp between 0 and maxHp, since repeat throws on a negative count. With 2 of 3 the row reads
 * ●●○.
 */
function renderAlly({ label, hp, maxHp }: AllyCondition): Markup {
  const [look, condition] = judgeAlly(hp, maxHp);
  // The dots are marked as an image with the condition as its label, so a screen reader speaks the
  // word instead of spelling out circles.
  return html`<li class="${look}"><b>${label}</b>
    <span role="img" aria-label="状态 ${condition}">${'●'.repeat(hp)}${'○'.repeat(maxHp - hp)}</span><small>${condition}</small></li>`;
}

/**
 * Gives the class and the word together, so colour and text cannot drift apart. The lowest state
 * is tested first: 1 of 3 is 危急, though it is below the maximum as well.
 */
function judgeAlly(hp: number, maxHp: number): [look: string, condition: string] {
  if (hp <= 1) return ['is-critical', hp === 0 ? '重伤' : '危急'];
  // At full health there is no class, and the item keeps its plain look.
  return hp < maxHp ? ['is-wounded', '负伤'] : ['', '尚可'];
}

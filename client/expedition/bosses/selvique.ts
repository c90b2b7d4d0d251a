// The panel of 芬斯卓's last stand, and of the finale.
import { ownEntry } from '../../../game/base/json.ts';
import type { DuelBattle } from '../../../game/duel/types.ts';
import { toPercent } from '../../../game/expedition/battle/scene.ts';
import { listTacticCards } from '../../../game/expedition/bosses/contract/tactics.ts';
import { OPENING_WOUND } from '../../../game/expedition/bosses/selvique/ends.ts';
import {
  getSelviqueRequiredRounds,
  isInheritedStand,
  isLastStand,
} from '../../../game/expedition/bosses/selvique/mechanic.ts';
import { selviqueScene } from '../../../game/expedition/bosses/selvique/scene.ts';
import { html, type Markup } from '../../page/markup.ts';
import { renderCounter } from './counters.ts';
import { ORDINARY_CARD_HINT, renderBossPanel } from './frame.ts';
import { renderMeter, renderStageRoute } from './meter.ts';

/**
 * Serves both fights, with three stages for the last stand and three for the finale. An id that is
 * not here takes its displayName as the step, or 阶段 and its number, and a general line as the
 * note.
 */
const STAGES: Readonly<Record<string, { step: string; note: string }>> = {
  clear_the_corridor: {
    step: '清路',
    note: '改造人的脚步声堵在走廊尽头。芬斯卓仍在挥刀，而塞维克正借着人群逼近。',
  },
  selvique_closes_in: {
    step: '逼近',
    note: '影子在遮挡间忽近忽远。芬斯卓必须认出塞维克真正的来路，才能让脚步再向前一次。',
  },
  last_trust: { step: '托付', note: '奔来的脚步已经近了。芬斯卓要做的，只是再把这条走廊守住一瞬。' },
  among_civilians: {
    step: '人群',
    note: '塞维克利用一般人压缩布伦沃的行动空间；先分清本体的路线，再决定追击。',
  },
  two_fronts_converge: { step: '汇合', note: '另一条战线仍在继续。掌声尚未响起，布伦沃必须先稳住脚步。' },
  final_curse_fight: {
    step: '终局',
    note: '拍手声一响，位置便不再可信。别追塞维克的影子，等格维林撕开真正的空隙。',
  },
};

/**
 * The 50% in this goal is also the maximum of the damage meter further down, where it is written
 * out again. Change one and the other must follow.
 */
const LAST_STAND = {
  name: '芬斯卓最后托付战',
  mark: 'is-fenstrow-last-stand',
  pressure: '接触压力',
  goal: '芬斯卓存活并完成5个有效回合，或累计削减塞维克50%体势；达标后进入最后的托付。',
  cast: { 芬斯卓: '伤痕累累，仍在走廊中前进', 布伦沃: '正从走廊另一端赶来', 塞维克: '借改造人与遮挡逼近' },
};

/**
 * Differs from the last stand in its goal alone; name, mark, pressure label and cast are taken
 * over. The share of the opening wound is worked into the text once, when the module loads.
 */
const INHERITED_STAND = {
  ...LAST_STAND,
  goal: `自选角色已接战：仅累计削减塞维克50%体势可达标；回合数不再计入芬斯卓的坚持条件。每答对一次动向，另削去${toPercent(OPENING_WOUND)}%；回合用尽，走廊失守。`,
};

/**
 * The goal states six rounds in words, while the round line and the meter take theirs from the
 * scene.
 */
const FINALE = {
  name: '布伦沃与格维林迎战塞维克',
  mark: 'is-tahlix-finale',
  pressure: '战线压力',
  goal: '完成6个有效回合；格维林制造空隙后，由布伦沃完成最后一击。',
  cast: {
    博斯特: '在另一处迎战塞维克分身',
    '格维林、斯佩罗奥布': '正在向战场靠近',
    布伦沃: '守住最后一击的位置',
    塞维克: '两条战线正在向本体合拢',
  },
};

/**
 * Chooses one of three sets of texts, then fills the same frame for all. The meters differ too:
 * the last stand measures damage, the finale right judgements.
 */
export function renderSelviqueBossInteractionPanel(battle: DuelBattle): Markup | undefined {
  const scene = selviqueScene.look(battle);
  if (!scene) return undefined;
  const { mechanic, state, stage, turn } = scene;
  // Besides choosing the goal, this takes the 有效回合 meter away, because rounds no longer count
  // toward winning an inherited stand. The false left in its place is dropped by flatMap.
  const isInherited = isInheritedStand(scene);
  // The inherited stand is asked for first. If the scene passes as a last stand too, the plain
  // goal would otherwise win and promise a victory by rounds.
  const fight = isInherited ? INHERITED_STAND : isLastStand(scene) ? LAST_STAND : FINALE;
  // A last turn set in the state goes before the required rounds, and even a 0 there would count
  // as set. The number is both the cap of the round line and the maximum of the 有效回合 meter.
  const rounds = state.lastTurn ?? getSelviqueRequiredRounds(scene);
  // Steps stay in the order of the mechanic's stages, since state.stageIndex marks the active one
  // by its place.
  const steps = mechanic.stages.map(
    ({ id, displayName }, place) => ownEntry(STAGES, id)?.step ?? (displayName || `阶段${place + 1}`),
  );
  // Capped because renderMeter tells a value above its maximum as it is: 63 percent would read 63
  // / 50, and here it reads 50 / 50.
  const progress = isLastStand(scene)
    ? { label: '累计伤害', value: Math.min(toPercent(state.damageRatio), 50), maximum: 50 }
    : { label: '有效判断', value: state.openingProgress, maximum: state.maxOpeningProgress };

  return renderBossPanel(battle, {
    name: fight.name,
    isReadWhole: true,
    classes: `duel-selvique-interaction ${fight.mark} is-${stage.id}`,
    marker: ['selvique-stage', stage.id],
    place: stage.sceneLabel || '维林站构内',
    heading: stage.displayName || '塞维克正在逼近',
    route: renderStageRoute('塞维克战阶段', steps, state.stageIndex),
    round: `第${Math.min(turn, rounds)} / ${rounds}回合`,
    meters: [
      { label: fight.pressure, value: state.pressure, maximum: state.maxPressure, tone: 'pressure' },
      !isInherited && { label: '有效回合', value: state.totalRounds, maximum: rounds, tone: 'approach' },
      { ...progress, tone: 'response' },
    ].flatMap((meter) => (meter ? renderMeter(meter) : [])),
    intents: state.publicIntents.map(({ label, detail, ordinaryCounterCategories }) => ({
      eyebrow: '本回合可见动向',
      title: label || '塞维克的动作尚未判明',
      detail: detail || '先确认接近路线，再选择回应。',
      hints: [ordinaryCounterCategories.length > 0 && ORDINARY_CARD_HINT],
    })),
    noIntent: '塞维克的动向尚未出现。稍等本回合手牌完成载入。',
    answers: {
      heading: '这一轮怎么回应',
      note: '临场回应不消耗咒力，但会占用1个出牌位。',
      buttons: listTacticCards(battle, selviqueScene.deck).map((card) =>
        renderCounter(battle, card, { family: 'selvique', kicker: '临场回应' }),
      ),
      none: '临场回应尚未进入手牌。仍可按公开动向，用符合提示类型的普通牌应对。',
    },
    goal: fight.goal,
    sceneNote: ownEntry(STAGES, stage.id)?.note ?? '守住当前战线，等待下一次动向。',
    rule: stage.publicRule || '每回合只公开一条动向。看清以后再出牌。',
    orders: renderCast(fight.cast),
  });
}

/**
 * Lists the roles in the order they are written in the cast.
 */
function renderCast(roles: Readonly<Record<string, string>>): Markup {
  const people = Object.entries(roles).map(([name, role]) => html`<li><b>${name}</b> ${role}</li>`);
  return html`<div class="boss-cast"><dt>这一刻，他们各自的位置</dt><dd><ul aria-label="原著人物节点">${people}</ul></dd></div>`;
}

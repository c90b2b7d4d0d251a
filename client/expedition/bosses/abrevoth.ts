// The panel of the fight in the station.
import type { DuelBattle } from '../../../game/duel/types.ts';
import { TRACKS } from '../../../game/expedition/bosses/abrevoth/mechanic.ts';
import { abrevothScene } from '../../../game/expedition/bosses/abrevoth/scene.ts';
import { listTacticCards } from '../../../game/expedition/bosses/contract/tactics.ts';
import type { Markup } from '../../page/markup.ts';
import { renderCounter } from './counters.ts';
import { ORDINARY_CARD_HINT, renderBossPanel } from './frame.ts';
import { nameSteps, renderMeter, renderStageRoute } from './meter.ts';

/**
 * Draws the panel of a fight in three legs. The scene supplies mechanic, state, stage and turn,
 * and the shared boss frame lays them out. What a leg shows is joined from two tables by stage id:
 * `TRACKS` names the state fields that hold its progress and maximum, and this one adds the step
 * name, the meter's label and tone, and the note. The boss's tactic cards become buttons beside
 * the intents.
 */
const STAGES = {
  station_corridor: {
    step: '走廊',
    meter: { label: '逼近距离', tone: 'approach' },
    note: '阿布雷为德雷洛和奥比斯克而来。走廊太窄，正面的血箭几乎无处可躲。',
  },
  water_plan: {
    step: '引水',
    meter: { label: '引水进度', tone: 'water' },
    note: '克拉维托只能指路。水能扰乱体外的血，却封不住术式。',
  },
  bathroom_melee: {
    step: '近身',
    meter: { label: '有效反击', tone: 'counter' },
    note: '水改变了距离。阿布雷把血收回体内，用强化过的身体贴上来。',
  },
};

/**
 * Gives undefined, not an empty panel, for a battle in which the scene finds nothing to show.
 */
export function renderAbrevothBossInteractionPanel(battle: DuelBattle): Markup | undefined {
  const scene = abrevothScene.look(battle);
  if (!scene) return undefined;
  const { mechanic, state, stage, turn } = scene;
  // A stage without a track falls back to the first one. Meter label, numbers and scene note all
  // go by this track, so they describe the same leg even then.
  const track = TRACKS.find(({ stageId }) => stageId === stage.id) ?? TRACKS[0];
  // The end of the third leg is the length of the fight. The shown turn is capped by it: were it
  // 6, turn 7 would still read "第6 / 6回合".
  const turns = mechanic.stages[2].roundEnd;

  // The texts fall back with `||`, so an empty label or detail is replaced as well as a missing
  // one. A hint is false when an intent has no ordinary counter, and the frame skips it.
  return renderBossPanel(battle, {
    name: '阿布雷站内战况与临场应对',
    isReadWhole: true,
    classes: `duel-abrevoth-interaction is-${stage.id}`,
    marker: ['abrevoth-stage', stage.id],
    place: stage.sceneLabel || '维林站构内',
    heading: stage.displayName || '阿布雷 · 塔维洛恩',
    route: renderStageRoute('站内战斗阶段', nameSteps(mechanic.stages, STAGES), state.stageIndex),
    round: `第${Math.min(turn, turns)} / ${turns}回合`,
    meters: [
      { label: '血势压迫', value: state.bloodPressure, maximum: state.maxBloodPressure, tone: 'pressure' },
      { ...STAGES[track.stageId].meter, value: state[track.value], maximum: state[track.maximum] },
      {
        label: '有效回应',
        value: state.successfulResponses,
        maximum: mechanic.clear.minimumSuccessfulResponses,
        tone: 'response',
      },
    ].map(renderMeter),
    intents: state.publicIntents.map(({ label, detail, ordinaryCounterCategories }) => ({
      eyebrow: '阿布雷本回合动向',
      title: label || '起手未判明',
      detail: detail || '血液正在改变形态。先看清方向。',
      hints: [ordinaryCounterCategories.length > 0 && ORDINARY_CARD_HINT],
    })),
    noIntent: '阿布雷还没有显露下一步。稍等这一回合的动向出现。',
    answers: {
      heading: '这一轮怎么接',
      note: '临场动作不消耗咒力，但会占用1个出牌位。',
      buttons: listTacticCards(battle, abrevothScene.deck).map((card) =>
        renderCounter(battle, card, { family: 'abrevoth', kicker: '临场应对' }),
      ),
      none: '临场动作尚未进入手牌；仍可依照动向，用符合类型的普通牌回应。',
    },
    goal: '完成三段战线，并在血势压迫满前抵达终点；每段至少完成1次有效回应。',
    sceneNote: STAGES[track.stageId].note,
    rule: stage.publicRule || '先看清阿布雷的起手，再决定这一轮如何接近。',
  });
}

// The panel of the hunt through the streets.
import type { DuelBattle } from '../../../game/duel/types.ts';
import { listTacticCards } from '../../../game/expedition/bosses/contract/tactics.ts';
import { PURSUER, TRACKS } from '../../../game/expedition/bosses/pursuit/mechanic.ts';
import { pursuitScene } from '../../../game/expedition/bosses/pursuit/scene.ts';
import type { Markup } from '../../page/markup.ts';
import { renderCounter } from './counters.ts';
import { ORDINARY_CARD_HINT, renderBossPanel } from './frame.ts';
import { nameSteps, renderMeter, renderStageRoute } from './meter.ts';

/**
 * The keys are stage ids and must match both the mechanic's stages and the stageId of a track. A
 * meter here has only its label and tone; its value and maximum are read from the state through
 * the track.
 */
const STAGES = {
  blind_pursuit: {
    step: '切线',
    meter: { label: '切出直线', tone: 'approach' },
    note: '对方没有咒力，等术式的预兆总会慢一步。线索只有地面、风压和肩线。',
  },
  break_the_lock: {
    step: '断线',
    meter: { label: '断线次数', tone: 'water' },
    note: '兔群和窄路只能让他跟丢一瞬，困不住他，更打不倒他。',
  },
  read_the_landing: {
    step: '落点',
    meter: { label: '落点判断', tone: 'counter' },
    note: '最后一轮没有不受伤的答案。判断只决定达弗雷带着多重的伤活下来。',
  },
};

/**
 * The first and last meters stay the same through the fight, while the middle one changes with the
 * stage. The stage's own name, place and rule come before the fixed texts wherever they are filled
 * in.
 */
export function renderYsquellGorvashBossInteractionPanel(battle: DuelBattle): Markup | undefined {
  const scene = pursuitScene.look(battle);
  if (!scene) return undefined;
  const { mechanic, state, stage, turn } = scene;
  // A stage without a track takes the first one. The middle meter and the scene note both go
  // through track.stageId instead of stage.id, so they find an entry in STAGES even then.
  const track = TRACKS.find(({ stageId }) => stageId === stage.id) ?? TRACKS[0];
  // The end of the third stage is the end of the whole hunt, so the mechanic must have at least
  // three stages. It caps the round line: with an end of 5, a sixth turn still reads 第5 / 5回合. The
  // goal below names its five rounds in words and does not follow this number, so the two have to
  // be changed together.
  const turns = mechanic.stages[2].roundEnd;

  return renderBossPanel(battle, {
    name: '达弗雷伊斯遭遇不明追猎者',
    isReadWhole: true,
    classes: `duel-ysquell-gorvash-interaction duel-abrevoth-interaction is-${stage.id}`,
    marker: ['ysquell-gorvash-stage', stage.id],
    place: stage.sceneLabel || '维林街区',
    heading: stage.displayName || PURSUER,
    route: renderStageRoute('追猎阶段', nameSteps(mechanic.stages, STAGES), state.stageIndex),
    round: `第${Math.min(state.roundPrepared || turn, turns)} / ${turns}回合`,
    meters: [
      { label: '追猎压力', value: state.huntPressure, maximum: state.maxHuntPressure, tone: 'pressure' },
      { ...STAGES[track.stageId].meter, value: state[track.value], maximum: state[track.maximum] },
      {
        label: '有效判断',
        value: state.successfulResponses,
        maximum: mechanic.clear.minimumSuccessfulResponses,
        tone: 'response',
      },
    ].map(renderMeter),
    intents: state.publicIntents.map(({ label, detail, ordinaryCounterCategories }) => ({
      eyebrow: '本回合可见动向',
      title: label || '动作未判明',
      detail: detail || '没有咒力的预兆。先看地面和身体。',
      hints: [ordinaryCounterCategories.length > 0 && ORDINARY_CARD_HINT],
    })),
    noIntent: '没有咒力可供感知。稍等身体动向出现。',
    answers: {
      heading: '这一轮怎么活',
      note: '临场判断不消耗咒力，但会占用1个出牌位。',
      buttons: listTacticCards(battle, pursuitScene.deck).map((card) =>
        renderCounter(battle, card, { family: 'ysquell-gorvash', kicker: '临场判断' }),
      ),
      none: '临场动作尚未进入手牌；仍可依照身体动向，用符合类型的普通牌回应。',
    },
    goal: '撑过5轮，直到追猎者问名并停手；攻击仅用于争取距离，不判定为击杀。',
    sceneNote: STAGES[track.stageId].note,
    rule: stage.publicRule || '不要等咒力预兆，只看身体动向。',
  });
}

// The panel of the fights at the tower: the ritual, the hunt that follows it, and 珂洛温 with the curtain's nails.
import { ownEntry } from '../../../game/base/json.ts';
import type { DuelBattle, HandCard } from '../../../game/duel/types.ts';
import { getTacticId, listTacticCards } from '../../../game/expedition/bosses/contract/tactics.ts';
import { TOWER_DECK } from '../../../game/expedition/bosses/tower/cards.ts';
import {
  getLastPuzzleTurn,
  getTowerInverseSelectionPreview,
} from '../../../game/expedition/bosses/tower/inverse.ts';
import {
  type HuntScene,
  lookAtTower,
  type PuzzleScene,
  type RitualScene,
  type TowerScene,
} from '../../../game/expedition/bosses/tower/scene.ts';
import { html, type Markup } from '../../page/markup.ts';
import { renderCounter } from './counters.ts';
import { type BossPanel, renderBossPanel } from './frame.ts';
import { renderMeter, renderTile } from './meter.ts';

/**
 * Holds what differs between the three tower fights; the panel function adds what they share.
 * owners, rule and lastTurn are not handed on with the rest, because the frame's intents and round
 * line are first made from them.
 */
interface SceneLook
  extends Pick<
    BossPanel,
    'name' | 'place' | 'heading' | 'meters' | 'sceneNote' | 'goal' | 'goalLabel' | 'extra'
  > {
  /** Whose the intents are, in their order. */
  owners: [first: string, later?: string];
  /**
   * Only the puzzle gives one. For the other two the panel passes an empty text.
   */
  rule?: string;
  /** After which nobody waits any more. */
  lastTurn?: number;
}

/**
 * Looked up by the counterId of an intent. tagOf compares the same ids with those of the tactic
 * cards. An unknown id is hinted as 观察后应对, and an empty one gives no hint at all.
 */
const RESPONSE_LABELS: Readonly<Record<string, string>> = {
  interrupt_chant: '扰乱咏唱',
  suppress_grandson: '逼退护卫',
  guard_vitals: '守住要害',
  brace_impact: '架开冲撞',
  break_pursuit_line: '横切换线',
  refuse_pursuit: '不上他的钩',
  toad_weak_pincer: '蛤蟆弱击牵制',
  last_moment_pull: '临门收力',
  analyze_inverse: '比对承伤',
  break_curtain_anchor: '夺回帐钉',
};

/**
 * The common part of the three fights. lookOf supplies the texts and meters by kind, and the
 * intents, round line and answers are built here in one way for all.
 */
export function renderTowerBossInteractionPanel(battle: DuelBattle): Markup | undefined {
  const scene = lookAtTower(battle);
  if (!scene) return undefined;
  const { kind, state } = scene;
  const { owners, rule = '', lastTurn, ...look } = lookOf(scene);
  // With one owner, later intents are his as well. The ritual has two: the first intent is 皮芙蕾娜's,
  // and any after it belong to the grandson.
  const [first, later = first] = owners;
  // battle.round lags one behind the turn being played, so before a turn is prepared, round 3 is
  // shown as turn 4.
  const turn = state.roundPrepared || battle.round + 1;

  return renderBossPanel(battle, {
    ...look,
    rule,
    classes: `duel-tower-interaction is-${kind}`,
    marker: ['tower-encounter', kind],
    round: lastTurn ? `第${turn} / ${lastTurn}回合` : `第${turn}回合 · 动向已公开`,
    intents: state.publicIntents.map(({ label, detail, counterId }, place) => ({
      eyebrow: place === 0 ? first : later,
      title: label || '动作未判明',
      detail: detail || '本回合动作已经公开。',
      hints: [counterId !== '' && `可回应：${ownEntry(RESPONSE_LABELS, counterId) ?? '观察后应对'}`],
    })),
    noIntent: '对方还没有起手。先等动作出现。',
    answers: {
      heading: '临场应对',
      note: '独立互动区，不会混入手牌；会占用1个出牌位。',
      buttons: listTacticCards(battle, TOWER_DECK).map((card) =>
        renderCounter(battle, card, { family: 'tower', kicker: tagOf(scene, card) }),
      ),
      none: '本回合没有活动战术牌；普通攻击、防御、控制和支援牌仍会按公开提示参与机制。',
    },
  });
}

/**
 * The small tag on a card's button, which tells how the card stands to this turn's intents.
 */
function tagOf({ state }: TowerScene, card: HandCard): string {
  const id = getTacticId(TOWER_DECK, card);
  // Tested before the nail card's own tag, so when an intent names that card as its counter it
  // reads 正面应对 and not 夺钉机会.
  if (state.publicIntents.some(({ counterId }) => counterId === id)) return '正面应对';
  return id === 'break_curtain_anchor' ? '夺钉机会' : '临场应对';
}

/**
 * The kind narrows the scene to the type that each look needs. Whatever is neither klothwin nor
 * pivrenna ends up as the hunt, so a new kind needs a branch of its own before that.
 */
function lookOf(scene: TowerScene): SceneLook {
  if (scene.kind === 'klothwin') return lookOfPuzzle(scene);
  return scene.kind === 'pivrenna' ? lookOfRitual(scene) : lookOfHunt(scene);
}

/**
 * Shared by the ritual and the hunt. The puzzle sets its own name, place and goal label.
 */
const TOWER_TOP = { name: '维林塔战况与应对', place: '维林塔 · 动向已公开', goalLabel: '应对提示：' };

/**
 * The values come from the state and the limits from the stage. The goal tells the player that a
 * full guard meter does not complete the ritual in its place.
 */
function lookOfRitual({ stage, state }: RitualScene): SceneLook {
  return {
    ...TOWER_TOP,
    heading: '皮芙蕾娜与其孙 · 降灵仪式',
    owners: ['皮芙蕾娜动向', '孙的动向'],
    meters: [
      { label: '降灵进度', value: state.ritualProgress, maximum: stage.ritual.maxProgress, tone: 'ritual' },
      {
        label: '咏唱被扰乱',
        value: state.ritualInterference,
        maximum: stage.maxRitualInterference,
        tone: 'counter',
      },
      {
        label: '护卫被逼退',
        value: state.vesselInstability,
        maximum: stage.maxGrandsonPressure,
        tone: 'vessel',
      },
    ].map(renderMeter),
    sceneNote: '皮芙蕾娜继续咏唱，护卫同时挡在前方。扰乱只能争取时间；降灵完成后的力量不会因此被削弱。',
    goal: '扰乱咏唱、逼退护卫，或先守住要害；把护卫逼到极限也不会替仪式补完。',
  };
}

/**
 * Gives no lastTurn, so the round line shows the turn without a total, and the length of the hunt
 * is read from its second meter.
 */
function lookOfHunt({ stage: { surviveRounds }, state }: HuntScene): SceneLook {
  // Capped, so that 5 finished rounds where 4 are asked for read 4 / 4.
  const survived = Math.min(state.phaseRoundsCompleted, surviveRounds);
  return {
    ...TOWER_TOP,
    heading: '达弗雷戈瓦什 · 零咒力追猎',
    owners: ['戈瓦什动向'],
    meters: [
      renderMeter({ label: '追击压力', value: state.huntLock, maximum: state.maxHuntLock, tone: 'hunt' }),
      renderMeter({ label: '已撑过回合', value: survived, maximum: surviveRounds, tone: 'survival' }),
      renderTile('咒力', '无', '徒手追猎', 'zero-ce'),
    ],
    sceneNote: '没有咒力，也没有咒具。只剩一具快得不讲理的肉体——先看他的起手。',
    goal: '正面突入就守，连续追身就换线；若他故意留下空隙，不要贸然追上去。',
  };
}

/**
 * Heading, note and verdict switch together once the technique is seen through. paired and single
 * answer the strengths chosen for this round, so they can change within a turn while the rest
 * stays.
 */
const PUZZLE_TEXTS = {
  hidden: {
    heading: '珂洛温乌贝尔 · 异常承伤',
    sceneNote: '攻击落下后的结果总与预想不符。先比较不同力道的承伤，别急着把全部力量压在一拳上。',
    paired: '两种力道将同时落下；这次结果足以再确认一条线索。',
    single: '这轮力道仍然单一，只能观察一种承伤结果。',
    verdict: '还需要继续对照',
  },
  revealed: {
    heading: '珂洛温乌贝尔 · 强弱颠倒',
    sceneNote: '强击会被化轻，弱击反而被放大。把两种力道塞进同一轮，逼他漏出护住帐钉的位置。',
    paired: '轻重错拍已经形成：珂洛温的判断慢了一拍。',
    single: '力道仍然单一；混入轻击、蛤蟆牵制或临门收力。',
    verdict: '术式规律已经看穿',
  },
};

/** So many before the last he is told that the nails will be gone. */
const WARNED_TURNS = 8;

/**
 * Before the technique is revealed the goal asks for clues, and afterwards for openings to take
 * back the nails. Both meters are shown throughout.
 */
function lookOfPuzzle(scene: PuzzleScene): SceneLook {
  const { deduction, curtainAnchor, publicRule } = scene.stage;
  const { deductionClues, anchorOpenings, techniqueRevealed } = scene.state;
  const lastTurn = getLastPuzzleTurn(scene);
  // Counts the present turn as well: with a last turn of 20, turn 20 leaves 1 and turn 13 leaves
  // 8, which is when the warning first appears.
  const turnsLeft = lastTurn - scene.turn + 1;
  // Falls below zero when more clues were gathered than required. Such a number is not shown,
  // since the next line then takes the technique as revealed.
  const cluesLeft = deduction.requiredClues - deductionClues;
  // Either the flag or enough clues will do, so the texts do not wait for the flag to be set.
  const isRevealed = techniqueRevealed || cluesLeft <= 0;
  const texts = PUZZLE_TEXTS[isRevealed ? 'revealed' : 'hidden'];
  const { light, medium, heavy, paired } = getTowerInverseSelectionPreview(scene);
  // With 3 openings required and 1 made, tellOpenings gets 2. While clues are still missing, their
  // number is told instead.
  const hint = isRevealed
    ? tellOpenings(curtainAnchor.requiredOpenings - anchorOpenings)
    : `先比较不同力道造成的实际承伤；还需要 ${cluesLeft} 条线索。`;
  // Having a lastTurn makes the panel write the round line with its total, which the other two
  // fights go without.
  return {
    name: '珂洛温乌贝尔战况与应对',
    place: 'zadi · 动向已公开',
    lastTurn,
    heading: texts.heading,
    owners: ['珂洛温动向'],
    meters: [
      { label: '术式线索', value: deductionClues, maximum: deduction.requiredClues, tone: 'clue' },
      { label: '夺钉机会', value: anchorOpenings, maximum: curtainAnchor.requiredOpenings, tone: 'anchor' },
    ].map(renderMeter),
    extra: html`<div class="tower-intensity ${paired && 'is-paired'}">
      <small>本回合力度组合</small>
      <b>轻击 ${light} · 中击 ${medium} · 重击 ${heavy}</b>
      <p>${paired ? texts.paired : texts.single}<span>${texts.verdict}</span></p>
      ${turnsLeft <= WARNED_TURNS && html`<p>再过 ${turnsLeft} 回合，他就会带着帐钉离开。</p>`}
    </div>`,
    sceneNote: texts.sceneNote,
    goalLabel: '战况判断：',
    goal: hint,
    rule: publicRule,
  };
}

/**
 * Zero or less means that the way to the nails is open, so surplus openings read the same as just
 * enough.
 */
function tellOpenings(left: number): string {
  return left > 0
    ? `每让珂洛温误判一次，就多一个夺回帐钉的机会；还差 ${left} 次。`
    : '珂洛温已经漏出空位。现在可以夺回并破坏帐钉。';
}

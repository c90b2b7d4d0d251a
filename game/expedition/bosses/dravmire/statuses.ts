// What stands on the hunter's status list. The orders show only the first few of a category, so the order counts.

import { LASTING, toPercent } from '../../battle/scene.ts';
import type { VelinBattle } from '../../battle/types.ts';
import { removeVelinStatuses, type SceneCategory, upsertVelinStatus } from '../contract/battle.ts';
import { findLiveHandSword } from './hand-sword.ts';
import { type DravmireMechanic, normalizeDravmireBossMechanic } from './mechanic.ts';
import { formatDravmireObjectiveProgress } from './objectives.ts';
import { countMarks, openHunt } from './state.ts';
import type { DravmireInteraction } from './types.ts';

/** Without a label it is taken off. */
type Row = [
  id: string,
  category: SceneCategory,
  label: string | false | null,
  value?: number,
  stacks?: number,
];

export function updateDravmireBossMechanicStatuses(battle: VelinBattle): void {
  const mechanic = normalizeDravmireBossMechanic(battle);
  if (!mechanic) return;
  const state = openHunt(battle)?.state;
  const boss = battle.resourceState.p2;
  const rows = [
    ...tellRules(battle, mechanic),
    ...tellSword(battle, state),
    ...(state ? tellRace(state) : []),
  ];
  for (const [id, category, label, value = 1, stacks = 1] of rows) {
    if (label)
      upsertVelinStatus(boss, { id, category, label, value, stacks, rounds: LASTING, displayOnly: true });
    else removeVelinStatuses(boss, [id]);
  }
}

function tellRules(battle: VelinBattle, mechanic: DravmireMechanic): Row[] {
  const { lit, total } = countMarks(battle, mechanic);
  const {
    weakTargetThreshold,
    weakTargetDamageMultiplier,
    fenstrowRatioFollowupMultiplier: followUp = 1,
  } = mechanic.settings;
  const weakHunt = `欺软避强（玩家体势≤${toPercent(weakTargetThreshold)}%时，追击伤害提高${toPercent(weakTargetDamageMultiplier - 1)}%）`;
  const window = followUp > 1 && `七三追击窗口（惊魂未定时，芬斯卓斜律伤害+${toPercent(followUp - 1)}%）`;
  return [
    [
      'dravmireMiracleRule',
      '机制状态',
      `眼下印记（${tally(lit, total, '●', '○')}；致死时褪色1枚并停在1体势）`,
      lit,
      lit,
    ],
    ['dravmireWeakHunterRule', '机制状态', weakHunt, weakTargetThreshold],
    ['dravmireFenstrowRatioWindowRule', '机制状态', window, followUp],
  ];
}

function tellSword(battle: VelinBattle, state: DravmireInteraction | undefined): Row[] {
  const sword = findLiveHandSword(battle);
  const intent = `手形刀柄咒具（${state?.toolIntent?.label || '等待意图'}；可压制、击破或明确绕过）`;
  return [
    ['dravmireHandSwordIntent', '机制状态', sword ? intent : null, sword?.damage ?? 0],
    ['dravmireHandSwordSuppressed', '机制状态', !sword && '手形刀柄咒具已失效（侦测、拦截与独立追击停止）'],
  ];
}

function tellRace(state: DravmireInteraction): Row[] {
  const { protectee, pressure, objectiveProgress: progress, dravmireIntent: intent } = state;
  const hearts = tally(protectee.hp, protectee.maxHp, '♥', '♡');
  const summary = `护送 ${protectee.label} ${hearts}｜压迫 ${pressure}/${state.maxPressure}｜逃路 ${state.escapeProgress}/${state.maxEscapeProgress}`;
  const danger = intent?.label
    ? `德拉米意图：${intent.label}｜反制：${intent.counterLabel || '直接压制'}`
    : null;
  return [
    ['dravmireInteractionSummary', '场景目标', summary, pressure, Math.max(1, protectee.hp)],
    [
      'dravmireObjectiveProgress',
      '场景目标',
      formatDravmireObjectiveProgress(progress),
      Number(progress.complete),
    ],
    ['dravmireSceneIntent', '危险意图', danger],
  ];
}

function tally(left: number, total: number, kept: string, lost: string): string {
  return kept.repeat(left) + lost.repeat(Math.max(0, total - left));
}

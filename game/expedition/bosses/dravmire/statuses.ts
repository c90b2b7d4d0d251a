// What stands on the hunter's status list. The orders show only the first few of a category, so the order counts.
import { toPercent } from '../../battle/scene.ts';
import type { VelinBattle } from '../../battle/types.ts';
import { showSceneStatus } from '../contract/battle.ts';
import { findLiveHandSword } from './hand-sword.ts';
import { type DravmireMechanic, normalizeDravmireBossMechanic } from './mechanic.ts';
import { formatDravmireObjectiveProgress } from './objectives.ts';
import { isAnsweredByBlow } from './responses.ts';
import { countMarks, openHunt } from './state.ts';
import type { DravmireIntent, DravmireInteraction } from './types.ts';

/**
 * Writes the hunt's state onto the boss's status list as readable lines: first the standing rules,
 * then the sword, then the race. The rules and the sword are shown for a battle that has the
 * mechanic, while the race needs interaction rules as well. It keeps nothing itself and builds the
 * texts from the battle as it stands, so it has to run again after a meter, an intent or the sword
 * has changed. Opening the hunt here also recounts the marks and begins the race if there is none.
 */
export function updateDravmireBossMechanicStatuses(battle: VelinBattle): void {
  const mechanic = normalizeDravmireBossMechanic(battle);
  if (!mechanic) return;
  const state = openHunt(battle)?.state;
  showRules(battle, mechanic);
  showSword(battle, state);
  if (state) showRace(battle, state);
}

function showRules(battle: VelinBattle, mechanic: DravmireMechanic): void {
  const boss = battle.resourceState.p2;
  const { lit, total } = countMarks(battle, mechanic);
  // A missing follow-up multiplier counts as 1, which means no bonus, and the window line then
  // gets no text.
  const {
    weakTargetThreshold,
    weakTargetDamageMultiplier,
    fenstrowRatioFollowupMultiplier: followUp = 1,
  } = mechanic.settings;
  const marks = `眼下印记（${tally(lit, total, '●', '○')}；致死时褪色1枚并停在1体势）`;
  // The multiplier is shown as the part above 1: 1.25 reads as 25%.
  const weakHunt = `欺软避强（玩家体势≤${toPercent(weakTargetThreshold)}%时，追击伤害提高${toPercent(weakTargetDamageMultiplier - 1)}%）`;
  const window = followUp > 1 && `七三追击窗口（惊魂未定时，芬斯卓斜律伤害+${toPercent(followUp - 1)}%）`;
  showSceneStatus(boss, 'dravmireMiracleRule', '机制状态', marks, lit, lit);
  showSceneStatus(boss, 'dravmireWeakHunterRule', '机制状态', weakHunt, weakTargetThreshold);
  showSceneStatus(boss, 'dravmireFenstrowRatioWindowRule', '机制状态', window, followUp, 1);
}

function showSword(battle: VelinBattle, state: DravmireInteraction | undefined): void {
  const boss = battle.resourceState.p2;
  const sword = findLiveHandSword(battle);
  // The waiting text stands in when there is no race, no intent yet, or an intent with an empty
  // label.
  const whole = sword && `手形刀柄咒具（${state?.toolIntent?.label || '等待意图'}；可压制、击破或明确绕过）`;
  // Exactly one of the two sword texts is set, but both statuses are passed on, so the pair
  // follows the sword when it breaks.
  const broken = !sword && '手形刀柄咒具已失效（侦测、拦截与独立追击停止）';
  showSceneStatus(boss, 'dravmireHandSwordIntent', '机制状态', whole, sword?.damage ?? 0, 1);
  showSceneStatus(boss, 'dravmireHandSwordSuppressed', '机制状态', broken);
}

function showRace(battle: VelinBattle, state: DravmireInteraction): void {
  const boss = battle.resourceState.p2;
  const { protectee, pressure, objectiveProgress: progress, dravmireIntent: intent } = state;
  const hearts = tally(protectee.hp, protectee.maxHp, '♥', '♡');
  const summary = `护送 ${protectee.label} ${hearts}｜压迫 ${pressure}/${state.maxPressure}｜逃路 ${state.escapeProgress}/${state.maxEscapeProgress}`;
  const goals = formatDravmireObjectiveProgress(progress);
  // Without an intent or its label there is no danger line. If no counter text is left, the line
  // advises direct pressure.
  const danger =
    intent?.label && `德拉米意图：${intent.label}｜反制：${tellCounters(intent, battle) || '直接压制'}`;
  showSceneStatus(
    boss,
    'dravmireInteractionSummary',
    '场景目标',
    summary,
    pressure,
    Math.max(1, protectee.hp),
  );
  showSceneStatus(boss, 'dravmireObjectiveProgress', '场景目标', goals, Number(progress.complete));
  showSceneStatus(boss, 'dravmireSceneIntent', '危险意图', danger);
}

/** 贴身压制 is a blow at him. */
const tellCounters = ({ id, counterLabel }: DravmireIntent, battle: VelinBattle): string =>
  isAnsweredByBlow(id, battle) ? counterLabel : counterLabel.replace(/或贴身.+/, '');

/**
 * Two of three hearts give ♥♥♡. More kept than the total adds no lost signs; the floor of 0 is
 * needed because repeat throws on a negative count.
 */
function tally(left: number, total: number, kept: string, lost: string): string {
  return kept.repeat(left) + lost.repeat(Math.max(0, total - left));
}

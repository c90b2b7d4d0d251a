// The end check, and the end itself. The check is no mere question: miracles and scenarios act in it before the
// verdict is taken, so it runs only where a round has its place for it.
import { formatNumber } from '../../base/format.ts';
import { roundStored } from '../../base/numbers.ts';
import { updateDuelResourceReplayKey } from '../chance.ts';
import { recordDuelResourceChange } from '../resources/log.ts';
import { askScenarios, tellScenarios } from '../scenario.ts';
import { resolveDuelMiracleLethalPreventionForBattle } from '../stocks/miracles.ts';
import { endDuelSubPhase, getRunningTrial } from '../sub-phase.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelBattle, DuelBattleEndResult, DuelEnding, DuelWinner } from '../types.ts';
import { hasDeclaredEnd, resolveDuelBattleEnd } from './end-conditions.ts';
import { cleanupDefeatedDuelDomains } from './fallen.ts';
import { computeDuelBattleFinalRate } from './final-rate.ts';
import { buildDuelFinalSnapshot } from './final-snapshot.ts';

/** Answers whether the round must stop: the duel is decided, or somebody else has taken the field. */
export function maybeResolveDuelBattle(battle: DuelBattle): boolean {
  // A finished duel answers at once, so miracles and scenarios do not act in it again.
  if (battle.resolved) return true;
  // The order counts. Miracles and scenarios may still change the battle, and the cleanup after
  // them closes the domain of whoever is then at 0 HP. The verdict reads what all of them leave
  // behind.
  resolveDuelMiracleLethalPreventionForBattle(battle);
  if (battle.activityContext) tellScenarios((scenario) => scenario.progressed?.(battle));
  tellScenarios((scenario) => scenario.holdEnd?.(battle));
  cleanupDefeatedDuelDomains(battle);
  // A plain false becomes undefined, so that it does not count as an answer. When a scenario takes
  // over, the result is true although `resolved` may still be false, so callers must not read true
  // as "there is a winner".
  if (askScenarios((scenario) => scenario.takeOver?.(battle) || undefined)) return true;
  applyDuelBattleEndResult(battle, resolveDuelBattleEnd(battle));
  return battle.resolved;
}

/** The same in the middle of a round. A hand that stops the round has made it count. */
export function maybeResolveDuelBattleAfterHandActions(battle: DuelBattle): boolean {
  // Without a declared end or a side at 0 HP nothing is asked, which keeps miracles and scenarios
  // from acting after every hand.
  if (battle.resolved || !hasDuelImmediateEndSignal(battle)) return false;
  const roundsPlayed = battle.round;
  // The verdict compares `battle.round` with the survival floor and the safety cap, and the ending
  // records it. If 4 rounds are stored and the action turn is 5, an end here is booked in round 5.
  // If the duel goes on, the 4 is put back.
  setDuelRound(battle, getDuelActionTurnNumber(battle));
  if (maybeResolveDuelBattle(battle)) return true;
  setDuelRound(battle, roundsPlayed);
  return false;
}

/**
 * This is only a reason to ask. A survival floor or a proxy unit can still keep a side at 0 HP in
 * the duel.
 */
function hasDuelImmediateEndSignal(battle: DuelBattle): boolean {
  const { p1, p2 } = battle.resourceState;
  return hasDeclaredEnd(battle) || p1.hp <= 0 || p2.hp <= 0;
}

/**
 * The round is stored twice, and both copies must change together.
 */
export function setDuelRound(battle: DuelBattle, round: number): void {
  battle.round = round;
  battle.resourceState.round = round;
}

/** A duel ends once: a second verdict changes nothing. */
export function applyDuelBattleEndResult(battle: DuelBattle, verdict: DuelBattleEndResult): void {
  if (battle.resolved || !verdict.ended) return;
  // Callers may bring a verdict without having gone through the check, so the cleanup runs here
  // too. It must precede the rate, which subtracts the meltdown risk of an active domain.
  cleanupDefeatedDuelDomains(battle);
  const { winnerSide, endReason } = verdict;
  const finalRate = computeDuelBattleFinalRate(battle);
  // A declared end in either slot takes the scene's label, even when the verdict itself came from
  // HP.
  const label = hasDeclaredEnd(battle) ? SCENE_LABELS[winnerSide] : verdict.endReasonLabel;

  battle.battleEnded = true;
  battle.winnerSide = winnerSide;
  battle.endReason = endReason;
  battle.resolutionReason = endReason;
  battle.endReasonLabel = label;
  battle.endDetail = verdict.detail;
  battle.endingRound = battle.round;
  battle.finalRate = finalRate;
  // The snapshot reads the winner, the reason and the ending round from the battle, so those
  // fields must be written before it is built.
  keepFinalSnapshot(battle);
  recordDuelResourceChange(battle, {
    side: winnerSide === 'draw' ? 'neutral' : winnerSide,
    title: label,
    detail: `第 ${formatNumber(battle.round)} 回合：${tellEnding(battle, verdict, label)}`,
    type: 'system',
    delta: { battleEnded: true, winnerSide, endReason, finalRateReference: roundStored(finalRate, 4) },
  });

  const trial = getRunningTrial(battle);
  // The trial is closed after the snapshot was taken, so the snapshot keeps the sub-phase as it
  // stood at the end.
  if (trial) endDuelSubPhase(battle, trial.owner, 'battleEnded');
  battle.resolved = true;
  updateDuelResourceReplayKey(battle);

  if (battle.__duelBattleEndedEventDispatched) return;
  // The mark is set before the scenarios are told, so a scenario that leads back here cannot set
  // off a second announcement.
  battle.__duelBattleEndedEventDispatched = true;
  tellScenarios((scenario) => scenario.ended?.(battle));
}

/**
 * The wording takes the left side's view: its win means the goal was met.
 */
const SCENE_LABELS: Readonly<Record<DuelWinner, string>> = {
  left: '场景目标达成',
  right: '场景目标失败',
  draw: '场景目标结束',
};

/**
 * The three separate fields point into the same snapshot object, so a change to one shows in both
 * places.
 */
export function keepFinalSnapshot(battle: DuelBattle): void {
  const snapshot = buildDuelFinalSnapshot(battle);
  battle.finalSnapshot = snapshot;
  battle.finalResourceSnapshot = snapshot.finalResourceSnapshot;
  battle.finalHandState = snapshot.finalHandState;
  battle.finalDomainState = snapshot.finalDomainState;
}

/**
 * The first match wins: a declared end's own detail, the safety cap, a mutual collapse, then the
 * plain loss of HP.
 */
function tellEnding(battle: DuelBattle, verdict: DuelEnding, label: string): string {
  const { winnerSide, loserSide, endReason, detail, safetyRoundCap } = verdict;
  if (hasDeclaredEnd(battle) && detail) return detail;
  const why = `结束原因：${label}。`;
  // The rules can rename the cap's reason, so the presence of `safetyRoundCap` is tested as well
  // as the usual name.
  if (safetyRoundCap || endReason === 'safety_cap_reached')
    return `战斗达到技术安全上限，未自然结束。系统判定为长期僵持，请导出反馈。${why}`;
  if (endReason === 'mutual_collapse') return `双方体势同时归零，无法继续战斗。${why}`;
  const loser = loserSide === 'left' || loserSide === 'right' ? battle[loserSide].name : '双方';
  const winner = winnerSide === 'draw' ? '无胜者' : battle[winnerSide].name;
  return `${loser}体势归零，无法继续战斗。胜者：${winner}。${why}`;
}

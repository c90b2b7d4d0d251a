// The effects that wait: for the blow to land or miss, for their side's last card, or for a later turn.
import { roundStored } from '../../base/numbers.ts';
import { findCustomAtomicState, getCustomAtomicState } from '../field/atomic-state.ts';
import { formatSignedDuelDelta, nameFighter, recordDuelResourceChange } from '../resources/log.ts';
import { removeStatus } from '../statuses.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  AtomicEffect,
  AtomicEffectReport,
  AtomicQueueReport,
  AtomicTimerReport,
  CustomAtomicReport,
  CustomAtomicRuntime,
  DuelAction,
  DuelBattle,
  DuelResource,
} from '../types.ts';
import { applyCustomAtomicPostOperation, runAtomicEffect } from './operations.ts';
import { type AtomicPlay, isLostOnMiss, recordCustomAtomicEvent } from './play.ts';
import { settleCustomAtomicDelegations } from './tools/delegations.ts';
import { nameTimer, recountTimer, timerStatusId } from './tools/timers.ts';

/** After the damage and the summon of a card. */
export function applyCustomAtomicPostRuntime(
  runtime: CustomAtomicRuntime,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  { missed, action }: { missed: boolean; action: DuelAction },
): CustomAtomicReport['post'] {
  const play = { actor, opponent, battle, action, missed };
  const due = [...(missed ? runtime.onMiss : runtime.onHit), ...runtime.post];
  const reports = [
    ...due.map((effect) => runAtomicEffect(effect, play)),
    ...runtime.turnEnd.map((effect) => queueForTurnEnd(effect, play)),
  ];
  // The card may have advanced a timer to this very turn, and tells of it as its own blow.
  settleCustomAtomicTimers(actor, opponent, battle, { isToldByCard: true });
  return reports;
}

/** After the last card of the actor's plan: all that its side has queued, in whichever turn. */
export function settleCustomAtomicTurnEndEffects(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): AtomicEffectReport[] {
  const state = findCustomAtomicState(battle);
  if (!state) return [];
  const due = state.turnEndEffects.filter(({ ownerSide }) => ownerSide === actor.side);
  state.turnEndEffects = state.turnEndEffects.filter(({ ownerSide }) => ownerSide !== actor.side);
  return due.map(({ id, effect }) => {
    const report = runAtomicEffect(effect, { actor, opponent, battle });
    recordCustomAtomicEvent(battle, actor.side, `回合结束效果「${id}」发动。`, {
      effectId: id,
      tool: effect.tool,
    });
    return report;
  });
}

/** What the editor calls a timer that its author has not named. */
const UNNAMED = '预约效果';
/** 体力-5 says already what the change will say. */
const AMOUNT = /(?<=^体力)[-+][\d.]+$/;

/** Before every card, a pass too: the timers of both sides fire, whoever is acting. */
export function settleCustomAtomicTimers(
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
  { isToldByCard = false } = {},
): AtomicTimerReport[] {
  const state = findCustomAtomicState(battle);
  if (!state) return [];
  settleCustomAtomicDelegations(actor, opponent, battle);
  const turn = getDuelActionTurnNumber(battle);
  const due = state.timers.filter(({ triggerRound }) => triggerRound <= turn);
  state.timers = state.timers.filter(({ triggerRound }) => triggerRound > turn);
  for (const timer of state.timers)
    recountTimer(timer, timer.ownerSide === actor.side ? actor : opponent, battle);
  return due.map(({ id: timerId, ownerSide, effect }) => {
    const [owner, other] = ownerSide === actor.side ? [actor, opponent] : [opponent, actor];
    const name = nameTimer(timerId, owner);
    removeStatus(owner, timerStatusId(timerId));
    const before = [owner.hp, other.hp];
    const result = applyCustomAtomicPostOperation(effect, { actor: owner, opponent: other, battle });
    if (!isToldByCard)
      for (const [index, struck] of [owner, other].entries())
        tellHp(battle, struck, name.replace(AMOUNT, ''), struck.hp - (before[index] ?? 0));
    const ownName = name === UNNAMED ? timerId : name;
    recordCustomAtomicEvent(battle, ownerSide, `预约效果「${ownName}」发动。`, { timerId });
    return { timerId, result };
  });
}

function tellHp(battle: DuelBattle, struck: DuelResource, title: string, change: number): void {
  const hp = roundStored(change, 1);
  if (!hp) return;
  const detail = `${nameFighter(struck, struck.side)} 体势 ${formatSignedDuelDelta(hp)}。`;
  recordDuelResourceChange(battle, { side: struck.side, title, detail, type: 'special', delta: { hp } });
}

function queueForTurnEnd(effect: AtomicEffect, play: AtomicPlay): AtomicQueueReport {
  const { id, tool } = effect;
  if (isLostOnMiss(effect, play)) return { id, tool, queued: false, skipped: true, reason: 'missed' };
  getCustomAtomicState(play.battle).turnEndEffects.push({
    id,
    ownerSide: play.actor.side,
    queuedRound: getDuelActionTurnNumber(play.battle),
    effect: { ...effect, params: { ...effect.params } },
  });
  return { id, tool, queued: true, timing: 'turn-end' };
}

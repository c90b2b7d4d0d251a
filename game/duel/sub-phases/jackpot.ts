// A jackpot: its owner drives a gauge and a count of cycles until he may claim. There is no chance in it; a claim
// succeeds when the jackpot is ready, and costs when it is not.
import { formatNumber } from '../../base/format.ts';
import { clamp, roundStored } from '../../base/numbers.ts';
import { getActionLabel } from '../actions/words.ts';
import { invalidateDuelActionChoices } from '../choices.ts';
import { readCounter, resetCounterNamespace, setCounter } from '../counters/state.ts';
import { appendDuelDomainProfileLog } from '../domains/log.ts';
import { formatSignedDuelDelta } from '../resources/log.ts';
import {
  changeStability,
  clampDuelResource,
  getCeCap,
  getDuelResourcePair,
  getHpCap,
} from '../resources/resource.ts';
import { addOrRefreshDuelStatusEffect } from '../statuses.ts';
import type {
  DomainProfile,
  DuelAction,
  DuelBattle,
  DuelResource,
  DuelSide,
  JackpotResult,
  JackpotSubPhase,
} from '../types.ts';
import { releaseHands } from './lifecycle.ts';

/** It takes the place of any sub-phase. */
export function createDuelJackpotSubPhase(
  domain: DomainProfile,
  actor: DuelResource,
  opponent: DuelResource,
  battle: DuelBattle,
): JackpotSubPhase {
  // Must run while the old sub-phase still stands. `releaseHands` looks at its type to see that a
  // trial took the cards; with the jackpot already in place it would go the other way and not undo
  // the trial.
  releaseHands(battle);
  // Clears the side's counters in this namespace, so nothing from an earlier jackpot carries over.
  resetCounterNamespace(battle, actor.side, GAUGE.namespace);
  setGauge(battle, actor.side, 0);
  // The count of cycles starts at 1 and 3 makes it ready, so two further cycles are enough even if
  // the gauge stays at 0.
  const jackpot: JackpotSubPhase = {
    type: 'jackpot',
    owner: actor.side,
    defender: opponent.side,
    domainId: domain.id,
    domainName: domain.domainName,
    jackpotRound: 1,
    jackpotReady: false,
    jackpotResolved: false,
    status: 'CANDIDATE',
  };
  // The context belongs to a trial. Left in place, it would go on describing one that this jackpot
  // has replaced.
  battle.domainTrialContext = null;
  battle.domainSubPhase = jackpot;
  invalidateDuelActionChoices(battle);
  const detail = `${actor.name} 的${domain.domainName}进入概率规则循环，中奖期待度开始推进；未中奖前会持续带来领域负荷与咒力压力。`;
  tell(battle, actor.side, '赞德洛子阶段', detail);
  return jackpot;
}

export function applyDuelJackpotAction(
  action: DuelAction,
  actor: DuelResource,
  jackpot: JackpotSubPhase,
  battle: DuelBattle,
): { jackpot: JackpotResult } {
  const { effects = {} } = action;
  // Both values are taken before anything changes, so the result can report what really moved
  // after the limits, not what the card promised.
  const gaugeBefore = readJackpotGauge(battle, jackpot.owner);
  const roundBefore = jackpot.jackpotRound;
  if (effects.jackpotGaugeDelta) setGauge(battle, jackpot.owner, gaugeBefore + effects.jackpotGaugeDelta);
  jackpot.jackpotRound += effects.jackpotRoundDelta ?? 0;
  // Such a card makes the jackpot ready at once, whatever gauge and cycles say.
  if (effects.jackpotProgress) jackpot.jackpotReady = true;
  // The card's own progress is settled before its claim is looked at. A claim card that also lifts
  // the gauge from 95 to 100 therefore pays out.
  updateDuelJackpotState(jackpot, battle);
  if (effects.claimJackpot) return resolveDuelJackpot(actor, jackpot, battle, gaugeBefore);

  const gauge = readJackpotGauge(battle, jackpot.owner);
  const { jackpotRound, jackpotReady } = jackpot;
  // Subtracting decimals leaves tails, as 10.3 - 10 gives 0.3000000000000007, so the difference is
  // rounded before it is shown.
  const jackpotGauge = roundStored(gauge - gaugeBefore, 1);
  const detail = `${actor.name} 推进${jackpot.domainName}规则循环；中奖期待度 ${formatSignedDuelDelta(jackpotGauge)}，当前 ${formatNumber(gauge)} / 100，循环回合 ${jackpotRound}。`;
  tell(battle, actor.side, `赞德洛：${getActionLabel(action)}`, detail);
  // `jackpotRound` in the result is the change, not the count: going from 1 to 2 answers 1, and
  // one more cycle at 6 answers 0, because the count is held at 6.
  return { jackpot: { jackpotGauge, jackpotRound: jackpotRound - roundBefore, jackpotReady } };
}

export function resolveDuelJackpot(
  actor: DuelResource,
  jackpot: JackpotSubPhase,
  battle: DuelBattle,
  gaugeBefore: number,
): { jackpot: JackpotResult } {
  // Repeated here so that a direct call also decides on settled values. After
  // `applyDuelJackpotAction` it changes nothing.
  updateDuelJackpotState(jackpot, battle);
  if (jackpot.jackpotReady) payOut(actor, jackpot, battle);
  else forceClaim(actor, jackpot, battle);
  // Read after the settlement, since both outcomes can change these. `jackpotResult` is set only
  // by a payout, so `status` is absent from the answer to a failed claim.
  const { jackpotReady, jackpotResolved, jackpotResult: status } = jackpot;
  const jackpotGauge = roundStored(readJackpotGauge(battle, jackpot.owner) - gaugeBefore, 1);
  return { jackpot: { jackpotGauge, jackpotReady, jackpotResolved, ...(status && { status }) } };
}

/** Holds gauge and cycles within their bounds, and sees whether the jackpot is ready. */
export function updateDuelJackpotState(jackpot: JackpotSubPhase, battle: DuelBattle): JackpotSubPhase {
  const gauge = roundStored(readJackpotGauge(battle, jackpot.owner), 1);
  setGauge(battle, jackpot.owner, gauge);
  jackpot.jackpotRound = clamp(Math.round(jackpot.jackpotRound), 1, 6);
  // Once ready, it stays ready: `||=` does not take it back when the gauge falls below 100 later.
  jackpot.jackpotReady ||= gauge >= FULL_GAUGE || jackpot.jackpotRound >= 3;
  return jackpot;
}

/** From 0 to 120. It stays 0 for a fighter who does not own the counter; only the cycles make his jackpot ready. */
export function readJackpotGauge(battle: DuelBattle, side: DuelSide): number {
  return readCounter(battle, side, GAUGE.namespace, GAUGE.id);
}

const GAUGE = { namespace: 'zandrovel', id: 'jackpot_gauge' } as const;
const FULL_GAUGE = 100;

function setGauge(battle: DuelBattle, side: DuelSide, value: number): void {
  setCounter(battle, side, GAUGE.namespace, GAUGE.id, value);
}

function forceClaim(actor: DuelResource, jackpot: JackpotSubPhase, battle: DuelBattle): void {
  const owner = getDuelResourcePair(battle, jackpot.owner);
  // A failed claim still brings the next one closer, but not past 100. From 95 the gauge goes to
  // 100, not 103, and the update below makes the jackpot ready. This claim pays nothing all the
  // same.
  setGauge(battle, owner.side, Math.min(FULL_GAUGE, readJackpotGauge(battle, owner.side) + 8));
  owner.domain.load += 8;
  changeStability(owner, -0.02);
  updateDuelJackpotState(jackpot, battle);
  // Load and stability were changed just above, so the owner is brought back within bounds before
  // the log is written.
  clampDuelResource(owner);
  const detail = `${actor.name} 强行结算中奖，但期待度尚未成熟；领域负荷上升，循环继续压迫咒力与稳定。`;
  tell(battle, actor.side, '赞德洛未中', detail);
}

function payOut(actor: DuelResource, jackpot: JackpotSubPhase, battle: DuelBattle): void {
  // The payout goes to the jackpot's owner, looked up by side; `actor` only lends the name in the
  // log.
  const owner = getDuelResourcePair(battle, jackpot.owner);
  addOrRefreshDuelStatusEffect(owner, {
    id: 'jackpotStateCandidate',
    label: '中奖状态',
    rounds: 3,
    value: 1,
  });
  addOrRefreshDuelStatusEffect(owner, {
    id: 'jackpotCycleCandidate',
    label: '赞德洛循环',
    rounds: 2,
    value: 1.2,
  });
  // The gains are shares of the maximum, not of what is left: with `maxCe` 200 it is 36, with
  // `maxHp` 100 it is 8. The caps can cut them short.
  owner.ce = Math.min(getCeCap(owner), owner.ce + owner.maxCe * 0.18);
  owner.hp = Math.min(getHpCap(owner), owner.hp + owner.maxHp * 0.08);
  changeStability(owner, 0.06);
  clampDuelResource(owner);
  // A jackpot won through its cycles may have a gauge of 40, which is lifted to 100. One already
  // at 110 stays there.
  setGauge(battle, owner.side, Math.max(FULL_GAUGE, readJackpotGauge(battle, owner.side)));
  // Must be set before `releaseHands`. That spares the owner's hand while the jackpot still counts
  // as running, so in the other order the jackpot cards would stay.
  jackpot.jackpotResolved = true;
  jackpot.jackpotResult = 'jackpotStateCandidate';
  releaseHands(battle);
  invalidateDuelActionChoices(battle);
  const detail = `${jackpot.domainName}完成中奖结算，${actor.name} 获得中奖状态：咒力回流、体势恢复和承伤减免开始生效。`;
  tell(battle, owner.side, '赞德洛中奖', detail);
}

function tell(battle: DuelBattle, side: DuelSide, title: string, detail: string): void {
  // Every line of a jackpot is logged as 'subphase', so callers give only side, title and text.
  appendDuelDomainProfileLog(battle, { side, title, detail, type: 'subphase' });
}

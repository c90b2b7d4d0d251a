// What a card does whether it hits or not: to the two domains, and to its own player.
import { roundStored } from '../../base/numbers.ts';
import { applyDirectBattleCounterOperations } from '../actions/counter-operations.ts';
import { ensureDuelDomainStateForActivation } from '../field/domain-gauge.ts';
import { getDuelActionTemporaryResourceCap } from '../field/status-scales.ts';
import type { PaidPlay } from '../play.ts';
import { changeStability } from '../resources/resource.ts';
import { upsertDuelStatusEffect } from '../statuses.ts';
import { closeDuelDomain } from '../sub-phase.ts';
import { letTechniquesAct } from '../techniques/orders.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DelayedStatus, DuelBattle, DuelResource, DuelStatusEffect } from '../types.ts';

/** Below it, a reckless card hurts its player. */
const LOW_STABILITY = 0.38;

export function moveDomains(play: PaidPlay): undefined {
  const { action, actor, opponent, battle, effects, packet, tactic } = play;
  changeStability(actor, effects.stabilityDelta ?? 0);
  // Opening and closing come before the loads, because `loadDomain` asks whether the domain is
  // open at that moment. If a card does both, the closing has the last word.
  if (effects.activateDomain)
    Object.assign(ensureDuelDomainStateForActivation(actor, action), { active: true, turnsActive: 0 });
  if (effects.releaseDomain) closeDuelDomain(battle, actor, 'domainManuallyEnded');

  // The tactic scales both parts together: a packet load of 10 and a delta of 5 at 0.8 give 12. A
  // card without a packet brings only its delta.
  loadDomain(
    play,
    actor,
    ((packet?.domainLoad ?? 0) + (effects.domainLoadDelta ?? 0)) * tactic.domainLoadScale,
  );
  loadDomain(play, opponent, (packet?.domainPressure ?? 0) * tactic.domainPressureScale);
}

export function applyOwnEffects(play: PaidPlay): undefined {
  const { actor, battle, effects } = play;
  restoreCe(actor, effects.selfCeRestoreFlat ?? 0);
  putStatuses(actor, effects.selfStatuses, battle);
  letTechniquesAct('early', play);
  // The record is made only if the player's own counters moved; the opponent's list starts empty.
  const self = applyDirectBattleCounterOperations(effects.selfCounterOperations, battle, actor);
  if (self.length > 0) play.records.directCounters = { self, opponent: [] };
  putStatuses(
    actor,
    effects.delayedSelfStatuses?.map((status) => schedule(status, battle)),
    battle,
  );
  letTechniquesAct('late', play);
  // Comes last, so stability is judged after the card's statuses and techniques have worked.
  // Exactly 0.38 does not hurt. HP is not limited here; `closeBooks` clamps it.
  if (actor.stability < LOW_STABILITY) actor.hp -= effects.lowStabilityHpRecoil ?? 0;
}

/** Only a battle card loads a domain that is not open. */
export function loadDomain({ packet }: PaidPlay, { domain }: DuelResource, load: number): void {
  if (domain.active || packet) domain.load += load;
}

export function putStatuses(
  holder: DuelResource,
  statuses: readonly DuelStatusEffect[] | undefined,
  battle: DuelBattle,
): void {
  // A status without an id is passed over, and a missing list counts as an empty one.
  for (const status of statuses ?? []) if (status.id) upsertDuelStatusEffect(holder, status, battle);
}

function restoreCe(actor: DuelResource, amount: number): void {
  // A fighter without a CE pool gets nothing. The cap limits the sum: 95 plus 10 under a cap of
  // 100 gives 100.
  if (amount > 0 && actor.maxCe > 0)
    actor.ce = roundStored(Math.min(actor.ce + amount, getDuelActionTemporaryResourceCap(actor, 'ce')), 1);
}

function schedule({ triggerDelayTurns = 0, ...status }: DelayedStatus, battle: DuelBattle): DuelStatusEffect {
  // A trigger round that is already set wins over a delay. Without a delay above 0 the status
  // works at once.
  if (status.triggerRound || !(triggerDelayTurns > 0)) return status;
  // It ages while it waits.
  const rounds = (status.rounds ?? 1) + triggerDelayTurns;
  // In turn 4, a status of 2 rounds with a delay of 3 gets 5 rounds and trigger round 7, so the
  // wait does not eat into its 2 rounds.
  return { ...status, rounds, triggerRound: getDuelActionTurnNumber(battle) + triggerDelayTurns };
}

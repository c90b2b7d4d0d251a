// Before every deal and at the end of every round: a sub-phase whose domain is gone ends, the context says where
// the trial stands, and nobody's cards stay put aside for something that is over.
import { dropOwnCards } from '../field/hands.ts';
import { getDuelResourcePair } from '../resources/resource.ts';
import {
  endDuelSubPhase,
  getRunningJackpot,
  getRunningTrial,
  updateDuelDomainTrialContext,
} from '../sub-phase.ts';
import { DUEL_SIDES, type DuelBattle, type DuelDomainSubPhase, type TrialSubPhase } from '../types.ts';
import { getRunningStatus } from './trial-context.ts';
import { removeTrialCardsFromHandState } from './trial-hands.ts';

export function syncDuelTrialSubPhaseLifecycle(battle: DuelBattle): DuelDomainSubPhase | null {
  const running = getRunningTrial(battle) ?? getRunningJackpot(battle);
  if (running && !getDuelResourcePair(battle, running.owner).domain.active)
    endDuelSubPhase(battle, running.owner, running.trialEndReason || 'domainManuallyEnded');

  const subPhase = battle.domainSubPhase;
  if (subPhase?.type === 'trial') tellContext(subPhase, battle);
  if (!getRunningTrial(battle)) releaseHands(battle);
  return subPhase;
}

/** A trial gives back what it took. A jackpot gives back nothing, and keeps its owner's cards while it runs. */
export function releaseHands(battle: DuelBattle): void {
  for (const side of DUEL_SIDES) {
    if (!battle.handState[side].preTrialCards) continue;
    if (battle.domainSubPhase?.type === 'trial') removeTrialCardsFromHandState(battle, side);
    else if (getRunningJackpot(battle)?.owner !== side) dropOwnCards(battle, side);
  }
}

function tellContext(trial: TrialSubPhase, battle: DuelBattle): void {
  if (!trial.verdictResolved) {
    updateDuelDomainTrialContext(battle, { trialStatus: getRunningStatus(trial), trialEndReason: '' });
    return;
  }
  trial.trialEndReason ||= inferTrialEndReason(trial);
  const { trialEndReason, verdict = '' } = trial;
  updateDuelDomainTrialContext(battle, { trialStatus: 'resolved', trialEndReason, verdict });
}

export function inferTrialEndReason({ endedByMeltdown, endedByRelease, verdict }: TrialSubPhase) {
  if (endedByMeltdown) return 'domainMeltdown';
  if (endedByRelease) return 'domainManuallyEnded';
  return verdict ? 'verdictResolved' : 'domainResponseDisrupted';
}

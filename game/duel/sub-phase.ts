// Whether a trial or a jackpot is running, and how one ends. Meltdown, release, defeat, verdict and the end of
// the battle all end it here; the hands follow at the next `syncDuelTrialSubPhaseLifecycle`.
import { invalidateDuelActionChoices } from './choices.ts';
import type {
  DomainTrialContext,
  DuelBattle,
  DuelResource,
  DuelSide,
  JackpotSubPhase,
  TrialEndReason,
  TrialResponseStatus,
  TrialSubPhase,
} from './types.ts';

export function getRunningTrial({
  domainSubPhase,
}: Pick<DuelBattle, 'domainSubPhase'>): TrialSubPhase | null {
  return domainSubPhase?.type === 'trial' && !domainSubPhase.verdictResolved ? domainSubPhase : null;
}

export function getRunningJackpot({
  domainSubPhase,
}: Pick<DuelBattle, 'domainSubPhase'>): JackpotSubPhase | null {
  return domainSubPhase?.type === 'jackpot' && !domainSubPhase.jackpotResolved ? domainSubPhase : null;
}

/** The side's domain falls, and with it whatever it held. Its load stays. */
export function closeDuelDomain(battle: DuelBattle, owner: DuelResource, reason: TrialEndReason): void {
  owner.domain.active = false;
  delete battle.domainProfileStates[owner.side];
  if (battle.domainProfileState?.ownerSide === owner.side) battle.domainProfileState = null;
  endDuelSubPhase(battle, owner.side, reason);
}

/** Answers whether the side owned one. One that was over already takes the new reason. */
export function endDuelSubPhase(battle: DuelBattle, owner: DuelSide, reason: TrialEndReason): boolean {
  const subPhase = battle.domainSubPhase;
  if (subPhase?.owner !== owner) return false;
  const ending = { trialStatus: 'resolved', trialEndReason: reason } as const;
  Object.assign(subPhase, { verdictResolved: true }, ending, END_MARKS[reason]);
  if (subPhase.type === 'trial') subPhase.violenceRestricted = false;
  // Left standing, an unwon jackpot would bind its owner to cards that nobody offers any more.
  else if (!subPhase.jackpotResolved) battle.domainSubPhase = null;
  updateDuelDomainTrialContext(battle, ending);
  invalidateDuelActionChoices(battle);
  return true;
}

export type TrialContextPatch = Partial<Omit<DomainTrialContext, 'responseStatus'>> & {
  responseStatus?: Partial<TrialResponseStatus>;
};

/** Without a context there is nothing to update. */
export function updateDuelDomainTrialContext(
  battle: DuelBattle,
  { responseStatus, ...fields }: TrialContextPatch,
): DomainTrialContext | null {
  const context = battle.domainTrialContext;
  if (!context) return null;
  Object.assign(context.responseStatus, responseStatus);
  return Object.assign(context, fields);
}

const END_MARKS: Partial<
  Record<TrialEndReason, Pick<TrialSubPhase, 'endedByMeltdown' | 'endedByRelease' | 'endedByDefeat'>>
> = {
  domainMeltdown: { endedByMeltdown: true },
  domainManuallyEnded: { endedByRelease: true },
  domainOwnerDefeated: { endedByDefeat: true },
};

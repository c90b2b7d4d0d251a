// A finished duel in a few numbers, for the feedback package and for whoever tells its story.
import type {
  DuelBattle,
  DuelFinalSnapshot,
  DuelResource,
  DuelSide,
  FinalDomain,
  FinalPick,
  FinalResource,
} from '../types.ts';

/**
 * Just the fields that the snapshot reads, so a caller can supply them without holding a whole
 * battle.
 */
export interface FinishedBattle
  extends Pick<DuelBattle, 'resolved' | 'battleEnded' | 'winnerSide' | 'endReason' | 'resolutionReason'>,
    Pick<DuelBattle, 'round' | 'endingRound' | 'domainSubPhase'>,
    Pick<DuelBattle, 'actionRound' | 'actionChoices'> {
  /**
   * The order is left out because it follows from the place in the list.
   */
  selectedHandActions: Record<DuelSide, readonly Omit<FinalPick, 'order'>[]>;
  /** A published caller may know neither. */
  resourceState: Record<'p1' | 'p2', DuelResource | undefined>;
}

/**
 * The values are read out into new objects, so the summary does not follow later changes of HP or
 * CE. Empty values fall back: an ending round of 0 gives the current round, and a missing reason
 * becomes `special_rule` for a resolved duel and `ongoing` for an open one. An unknown side shows
 * 0 HP and 0 CE in the flat figures, but null in the nested ones. Only the null tells it apart
 * from a fighter who really stands at 0.
 */
export function buildDuelFinalSnapshot(battle: FinishedBattle): DuelFinalSnapshot {
  const { resolved, selectedHandActions, domainSubPhase } = battle;
  const { p1, p2 } = battle.resourceState;
  return {
    battleEnded: resolved || battle.battleEnded,
    winner: battle.winnerSide || 'none',
    endReason: battle.endReason || battle.resolutionReason || (resolved ? 'special_rule' : 'ongoing'),
    endingRound: battle.endingRound || battle.round,
    leftHp: p1?.hp ?? 0,
    rightHp: p2?.hp ?? 0,
    leftCe: p1?.ce ?? 0,
    rightCe: p2?.ce ?? 0,
    finalResourceSnapshot: {
      left: p1 ? summarizeResource(p1) : null,
      right: p2 ? summarizeResource(p2) : null,
    },
    finalHandState: {
      actionRound: battle.actionRound,
      selectedHandActions: {
        left: selectedHandActions.left.map(summarizePick),
        right: selectedHandActions.right.map(summarizePick),
      },
      candidateCount: battle.actionChoices.length,
    },
    finalDomainState: {
      subPhaseType: domainSubPhase?.type ?? '',
      subPhaseStatus: domainSubPhase?.trialStatus ?? '',
      leftDomain: p1 ? summarizeDomain(p1) : null,
      rightDomain: p2 ? summarizeDomain(p2) : null,
    },
  };
}

/**
 * Fields are named one by one, so anything added to a resource stays out of the snapshot until it
 * is listed here.
 */
export function summarizeResource(resource: DuelResource): FinalResource {
  const { side, name, hp, maxHp, ce, maxCe, stability } = resource;
  return { side, name, hp, maxHp, ce, maxCe, stability, domain: summarizeDomain(resource) };
}

/** A meltdown closes its domain at once, so no gauge is ever found in one. */
export function summarizeDomain({ domain: { active, load, threshold } }: DuelResource): FinalDomain {
  return { active, load, threshold, meltdown: false };
}

/**
 * `map` passes the place counted from 0, so the first pick gets order 1.
 */
function summarizePick(
  { actionId, label, apCost, ceCost }: Omit<FinalPick, 'order'>,
  place: number,
): FinalPick {
  return { order: place + 1, actionId, label, apCost, ceCost };
}

// What a side's cards leave behind for the rest of the turn. A context never outlives its turn for those who write it.
import { roundStored } from '../../base/numbers.ts';
import { isSafeKey } from '../authored.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelActionContext, DuelBattle, DuelSide } from '../types.ts';

type ContextHolder = Pick<DuelBattle, 'actionContext' | 'round'>;

export function createEmptyDuelActionContext(turn = 0): DuelActionContext {
  return {
    turn,
    outgoingScale: 1,
    incomingHpScale: 1,
    cardBlockIncomingHpScale: 1,
    cappedIncomingHpScale: 1,
    incomingHpReductionCap: 0,
    incomingCeScale: 1,
    sureHitScale: 1,
    domainPressureScale: 1,
    manualAttackScale: 1,
    domainLoadScale: 1,
    evasionBonus: 0,
    nextAttackAoe: false,
    nextAttackAoeDamageScale: 1,
    consumeOutgoingScaleOnDamage: true,
    weightDeltas: {},
    actionLabels: [],
  };
}

/** The side's context of the turn being played; one of an earlier turn gives way to a neutral one. */
export function normalizeDuelActionContextForTurn(battle: ContextHolder, side: DuelSide): DuelActionContext {
  battle.actionContext ??= {};
  const context = peekAtActionContext(battle, side);
  battle.actionContext[side] = context;
  return context;
}

/** The same for somebody who only looks: the one of an earlier turn stays where it is. */
function peekAtActionContext(battle: ContextHolder, side: DuelSide): DuelActionContext {
  const turn = getDuelActionTurnNumber(battle);
  const stored = battle.actionContext?.[side];
  return stored?.turn === turn ? stored : createEmptyDuelActionContext(turn);
}

export function ensureDuelActionContext(battle: ContextHolder): Record<DuelSide, DuelActionContext> {
  return {
    left: normalizeDuelActionContextForTurn(battle, 'left'),
    right: normalizeDuelActionContextForTurn(battle, 'right'),
  };
}

/**
 * The side's context of whichever turn, or a neutral one that nobody keeps. The round event reads here: the round
 * is counted by then, and it wants the turn that was just played.
 */
export function getDuelActionContext(
  battle: Pick<DuelBattle, 'actionContext'>,
  side: DuelSide,
): DuelActionContext {
  return battle.actionContext?.[side] ?? createEmptyDuelActionContext();
}

/** A guard with a budget stands apart, so that its limit holds back no other. */
export function addGuard(
  context: DuelActionContext,
  incomingHpScale: number,
  budget: number,
  hasBudget = budget > 0,
): void {
  context[hasBudget ? 'cappedIncomingHpScale' : 'incomingHpScale'] *= incomingHpScale;
  context.incomingHpReductionCap += budget;
}

export function addDuelActionWeightDeltas(
  { weightDeltas }: DuelActionContext,
  deltas: Readonly<Partial<Record<string, number>>> = {},
): void {
  for (const [factor, delta = 0] of Object.entries(deltas))
    if (isSafeKey(factor)) weightDeltas[factor] = roundStored((weightDeltas[factor] ?? 0) + delta, 3);
}

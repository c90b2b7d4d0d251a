// A card's defence joins its side's context exactly once: when the plan is locked, or else when the card is played.
// A marker tells the one of the other.
import { addGuard } from '../resources/action-context.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  DefensePrimeState,
  DuelAction,
  DuelActionContext,
  DuelBattle,
  DuelEffects,
  DuelSide,
} from '../types.ts';

const DEFENSIVE_SCALES = [
  'incomingHpScale',
  'incomingCeScale',
  'sureHitScale',
  'domainPressureScale',
  'manualAttackScale',
  'domainLoadScale',
] as const;

export function hasDefence(effects: DuelEffects, blockScale: number): boolean {
  return (
    blockScale !== 1 ||
    getReductionCap(effects) > 0 ||
    Boolean(effects.evasionBonus) ||
    DEFENSIVE_SCALES.some((scale) => (effects[scale] ?? 1) !== 1)
  );
}

export function foldDefence(context: DuelActionContext, effects: DuelEffects, blockScale: number): void {
  const { incomingHpScale = 1, incomingHpReductionCapFromBloodHpCostMultiplier: perHpPaid = 0 } = effects;
  const budget = getReductionCap(effects);
  for (const scale of DEFENSIVE_SCALES)
    if (scale !== 'incomingHpScale') context[scale] *= effects[scale] ?? 1;
  // What is paid in HP adds to the budget when the card is played.
  addGuard(context, incomingHpScale, budget, budget > 0 || perHpPaid > 0);
  context.cardBlockIncomingHpScale *= blockScale;
  context.evasionBonus += effects.evasionBonus ?? 0;
}

export function getReductionCap({ incomingHpReductionCap = 0 }: DuelEffects): number {
  return Math.max(0, incomingHpReductionCap);
}

/** That of an earlier turn gives way, with the markers that nobody used. */
export function ensureDuelDefensePrimeState(battle: DuelBattle): DefensePrimeState {
  const turn = getDuelActionTurnNumber(battle);
  if (battle.defensePrimeState?.turn !== turn) battle.defensePrimeState = { turn, sides: {}, consumable: {} };
  return battle.defensePrimeState;
}

export function leaveDefenseMarker(battle: DuelBattle, side: DuelSide, action: DuelAction): void {
  const { consumable } = ensureDuelDefensePrimeState(battle);
  const key = markerKey(side, action);
  consumable[key] = (consumable[key] ?? 0) + 1;
}

/** Answers whether the card's defence is in the context already. */
export function consumeDuelPrecommittedDefenseMarker(
  battle: DuelBattle,
  side: DuelSide,
  action: DuelAction,
): boolean {
  const { consumable } = ensureDuelDefensePrimeState(battle);
  const key = markerKey(side, action);
  const left = consumable[key] ?? 0;
  if (left > 0) consumable[key] = left - 1;
  return left > 0;
}

const markerKey = (side: DuelSide, { id }: DuelAction): string => `${side}:${id}`;

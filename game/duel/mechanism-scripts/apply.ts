// Carries out the special mechanisms of an action: its numbers change on a copy, statuses go to the two sides.

import { messageOf } from '../../base/errors.ts';
import { clamp } from '../../base/numbers.ts';
import { copyCard } from '../card-record.ts';
import { findStatus, type StatusHolder } from '../statuses.ts';
import type { DuelAction, DuelBattle, HeldCard } from '../types.ts';
import { parseSafeSpecialMechanismScript } from './script.ts';
import { type MechanismStatus, type SpecialMechanismSpec, sanitizeSpecialMechanismSpec } from './spec.ts';

/**
 * The account of one mechanism that took effect. A failed one leaves its message in
 * specialMechanismErrors instead.
 */
export interface AppliedMechanism {
  id: string;
  label: string;
  phase: string;
  log: string;
}

const ERROR_LIMIT = 8;

/** A mechanism that cannot be read is skipped and told to the battle; the others still apply. */
export function applyActionPatch(
  action: DuelAction,
  actor: StatusHolder,
  opponent: StatusHolder,
  battle: Pick<DuelBattle, 'specialMechanismErrors'>,
): { action: DuelAction; applied: AppliedMechanism[] } {
  // Each mechanism works on the result of the one before: damage 40 with 10 added and then a
  // multiplier of 1.5 gives 75. Without any mechanism the given action itself is returned, not a
  // copy.
  let patched = action;
  const applied: AppliedMechanism[] = [];
  for (const written of listMechanisms(action)) {
    // The try stands inside the loop so that one failure does not end it. Reading comes before any
    // change, so a mechanism that cannot be read leaves neither numbers nor statuses behind.
    try {
      const spec =
        typeof written === 'string'
          ? parseSafeSpecialMechanismScript(written)
          : sanitizeSpecialMechanismSpec(written);
      patched = applyPatchToAction(patched, spec);
      // Unlike the action, both fighters are changed in place. Applying the same action again adds
      // the status values again.
      appendStatuses(actor, spec.actorStatus);
      appendStatuses(opponent, spec.opponentStatus);
      applied.push({ id: spec.id, label: spec.label, phase: spec.phase, log: spec.log });
    } catch (failure) {
      const error = { actionId: action.id, message: messageOf(failure, '特殊机制解析失败。') };
      // The newest error stands first, and a ninth pushes out the oldest.
      battle.specialMechanismErrors = [error, ...(battle.specialMechanismErrors ?? [])].slice(0, ERROR_LIMIT);
    }
  }
  return { action: patched, applied };
}

/** All the places in which a card may carry one; a record with a script is two mechanisms. */
function listMechanisms(action: DuelAction): unknown[] {
  // The list is taken from the action as it came, before any patch. Doubles are not removed: a
  // mechanism written in two of these places applies twice.
  const { specialMechanism, specialMechanismSpec, mechanismScript, specialMechanismScript } = action;
  const nested = action.mechanismSpec;
  return [
    ...[specialMechanism, specialMechanismSpec, mechanismScript, specialMechanismScript],
    ...[nested?.specialMechanism, nested, nested?.script],
  ].filter(Boolean);
}

function applyPatchToAction(action: DuelAction, { actionPatch, ...rest }: SpecialMechanismSpec): DuelAction {
  const { damageAdd, damageMultiplier, blockAdd, blockMultiplier } = actionPatch;
  const { ceCostAdd, ceCostMultiplier, domainLoadDeltaAdd } = actionPatch;
  // Old values are read from action and new ones written to result. Nested records are replaced
  // rather than changed, so the action that was passed in keeps its numbers.
  const result: HeldCard = copyCard(action, {});

  // A multiplier of 0 is a real order to bring the number to 0, hence the test against undefined.
  // With nothing to add and no multiplier the fields stay as they are.
  if (damageAdd || damageMultiplier !== undefined)
    writeEffectNumber(result, 'damage', change(readEffect(action, 'damage'), damageAdd, damageMultiplier));
  if (blockAdd || blockMultiplier !== undefined)
    writeEffectNumber(result, 'block', change(readEffect(action, 'block'), blockAdd, blockMultiplier));
  // The cost is written to both places so that they agree afterwards.
  if (ceCostAdd || ceCostMultiplier !== undefined) {
    result.ceCost = change(action.cost?.ce ?? action.ceCost, ceCostAdd, ceCostMultiplier);
    result.cost = { ...action.cost, ce: result.ceCost };
  }
  if (domainLoadDeltaAdd) {
    const load = action.domainLoadDelta ?? action.effect?.domainLoadDelta ?? action.effects?.domainLoadDelta;
    writeEffectNumber(result, 'domainLoadDelta', change(load, domainLoadDeltaAdd));
  }
  // The larger ratio wins and they are not added: 0.3 and 0.5 give 0.5, and 0.95 is the ceiling.
  if (actionPatch.blockIgnoreRatio !== undefined)
    result.blockIgnoreRatio = clamp(
      Math.max(action.blockIgnoreRatio ?? 0, actionPatch.blockIgnoreRatio),
      0,
      0.95,
    );
  // Modifiers do add up, within -1 and 1.
  if (actionPatch.hitRateModifier !== undefined)
    result.hitRateModifier = clamp((action.hitRateModifier ?? 0) + actionPatch.hitRateModifier, -1, 1);
  // This spreads the effects of result, not of action, or the numbers just written would be lost.
  // The patch's own effects come last and win over them.
  result.effects = { ...result.effects, ...actionPatch.effects };
  // One slot only: after several mechanisms it holds the last one applied.
  result.genericSpecialMechanismRuntime = { ...rest, actionPatch };
  return result;
}

/**
 * The first place that has a number decides, even if that number is 0.
 */
function readEffect(action: DuelAction, field: 'damage' | 'block'): number | undefined {
  return action.effect?.[field] ?? action.effects?.[field] ?? action[field];
}

/** An action says its numbers in three places. */
function writeEffectNumber(
  action: DuelAction,
  field: 'damage' | 'block' | 'domainLoadDelta',
  value: number,
): void {
  action[field] = value;
  // An action without an effect record gets one that starts from its effects, so later reads,
  // which look there first, find the new number.
  action.effect = { ...(action.effect ?? action.effects), [field]: value };
  action.effects = { ...action.effects, [field]: value };
}

/**
 * Multiplies before it adds: 40 with 10 added and a multiplier of 1.5 is 70, not 75. A result
 * below 0 becomes 0.
 */
function change(base = 0, add = 0, multiplier = 1): number {
  return clamp(Math.round(base * multiplier + add), 0, Number.MAX_SAFE_INTEGER);
}

/** The same status twice adds its values and keeps the longer time. */
function appendStatuses(holder: StatusHolder, statuses: readonly MechanismStatus[]): void {
  for (const status of statuses) {
    const existing = findStatus(holder, status.id);
    if (!existing) {
      // A copy goes in, because a later match adds to the held status in place and would otherwise
      // alter the spec.
      holder.statusEffects.push({ ...status });
      continue;
    }
    // A value of 2 for 3 rounds, met by 1 for 2 rounds, becomes 3 for 3 rounds.
    existing.value = (existing.value ?? 0) + status.value;
    existing.rounds = Math.max(existing.rounds ?? 0, status.rounds);
    if (status.label) existing.label = status.label;
  }
}

// What each tool does to a battle. Conditions are not asked here: they were when the card was compiled.
import type { AtomicToolId } from '../atomic-effects/tools.ts';
import type { AtomicEffect, AtomicEffectReport, AtomicOutcome } from '../types.ts';
import { type AtomicPlay, getCustomAtomicTarget, isLostOnMiss, type ToolUse } from './play.ts';
import { adjustResource, branchOnValue, emitBattleEvent, setCombatRange } from './tools/battle.ts';
import { grantTechnique } from './tools/borrowing.ts';
import { changeCounter, registerCounterModifier } from './tools/counters.ts';
import { delegateControl, endDelegation } from './tools/delegations.ts';
import { discardCard, grantCard, removeCard, transformCard } from './tools/hand.ts';
import {
  addComputedStatus,
  addStatus,
  dropStatus,
  modifyStatus,
  useRequiredStatus,
} from './tools/statuses.ts';
import { dismissSummon, updateSummon } from './tools/summons.ts';
import { advanceTimer, cancelTimer, scheduleEffect } from './tools/timers.ts';

/**
 * What a handler returns is spread into the outcome after the tool's name, so a field called tool
 * in it would replace that name.
 */
type Operation = (use: ToolUse) => AtomicOutcome;

/** A tool that is not listed is accepted and changes nothing. */
const OPERATIONS: ReadonlyMap<string, Operation> = new Map<AtomicToolId, Operation>([
  ['adjust_resource', adjustResource],
  ['grant_temporary_technique_tag', grantTechnique],
  ['add_status', addStatus],
  ['add_computed_status', addComputedStatus],
  ['require_status', useRequiredStatus],
  ['remove_status', dropStatus],
  ['modify_status', modifyStatus],
  ['set_counter', (use) => changeCounter(use, 'set')],
  ['adjust_counter', (use) => changeCounter(use, 'adjust')],
  ['consume_counter', (use) => changeCounter(use, 'consume')],
  ['register_counter_modifier', registerCounterModifier],
  ['schedule_effect', scheduleEffect],
  ['advance_timer', advanceTimer],
  ['cancel_timer', cancelTimer],
  ['grant_card', grantCard],
  ['discard_card', discardCard],
  ['remove_card', removeCard],
  ['transform_card', transformCard],
  ['update_summon', updateSummon],
  ['destroy_summon', (use) => dismissSummon(use, 'custom-atomic-destroy')],
  ['recall_summon', (use) => dismissSummon(use, 'custom-atomic-recall')],
  ['delegate_control', delegateControl],
  ['end_delegation', endDelegation],
  ['branch_on_value', branchOnValue],
  ['set_combat_range', setCombatRange],
  ['emit_battle_event', emitBattleEvent],
]);

/**
 * There are three ways out: lost with a missed blow, no handler in the table, or the handler's own
 * result. Effects that compile.ts runs before the damage come without a missed flag, so the first
 * way out cannot apply to them.
 */
export function applyCustomAtomicPostOperation(effect: AtomicEffect, play: AtomicPlay): AtomicOutcome {
  // This is asked before the handler is looked up, so nothing of a lost effect reaches the battle.
  // An effect on the actor, or one with applyOnMiss set to true, passes even when the blow was
  // evaded.
  if (isLostOnMiss(effect, play)) return { skipped: true, reason: 'missed' };
  const { tool, params } = effect;
  const operation = OPERATIONS.get(tool);
  // A summon_unit effect has no handler, for example. The first one on a card becomes its
  // summonSpec while compiling, and a further one is queued and would end here.
  if (!operation) return { tool, stored: true };
  // The target is settled once here from effect.target, so handlers change the resource they are
  // given and need not choose between actor and opponent.
  return { tool, ...operation({ ...play, effect, params, target: getCustomAtomicTarget(effect, play) }) };
}

/**
 * Adds the effect's id, which the bare outcome lacks, so that entries in runtime.pre can be told
 * apart. compileDamage drops the report and wants only the changes made to its battle.
 */
export function runAtomicEffect(effect: AtomicEffect, play: AtomicPlay): AtomicEffectReport {
  return { id: effect.id, tool: effect.tool, result: applyCustomAtomicPostOperation(effect, play) };
}

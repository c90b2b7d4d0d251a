// A context that is over its budget loses first its old list entries, then the ends of its long texts, and last, one by
// one, the oldest of what the player has done. What is still too large after that is sent as it is, and says so.
import { copyJson, isRecord, type JsonRecord, recordOf } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { firstWords } from '../replies/reply-text.ts';
import type { AiTrimReport } from '../types.ts';
import { estimatePromptTokenBudget } from './budget.ts';
import { clampBudget } from './read-rules.ts';
import { getAiProviderRules } from './registry.ts';
import type { AiTokenBudget } from './types.ts';

/**
 * These keys are looked for at the top level of the context only. Each row pairs a limit of the
 * rules with the lists it applies to, and the newest entries are the ones kept.
 */
const CAPPED_LISTS: readonly (readonly [keyof AiTokenBudget, readonly string[]])[] = [
  ['recentLogLimit', ['logs', 'log', 'recentLogs', 'recentRoundEvents', 'roundEvents', 'recentRecords']],
  ['recentLogLimit', ['records', 'aiFreeAssistTimeline', 'resourceLog', 'actionLog']],
  ['maxCardSummary', ['cards', 'cardSummary', 'handCards']],
  ['maxActionSummary', ['actions', 'actionSummary', 'handActions', 'handActionSummary']],
  ['maxDomainSummary', ['domainResponses', 'domainSnapshot', 'domainState']],
];
const BATTLE_HISTORIES = ['battleHistory', 'battles', 'duelHistory', 'recentBattles'];
/** In the order of time, and with room for a player's words. They may stand anywhere in the context. */
const DEEDS = ['recentRecords', 'aiFreeInfluences', 'aiFreeBridgeEvents'];
const MAX_AI_BATTLE_HISTORY = 20;
/**
 * Longer texts are cut to 2200 characters plus a ten-character mark, so 2401 become 2210. As that
 * is below this limit, a text that was cut once is not cut again.
 */
const LONGEST_TEXT = 2400;
const KEPT_OF_LONG_TEXT = 2200;

/**
 * The estimate is taken anew after each stage, and the work stops as soon as it fits. A context
 * within its budget passes through with no steps, and one that still does not fit is returned all
 * the same, with the final estimate in the report.
 */
export function trimAiContextToBudget(
  whole: unknown,
  options: { maxPromptTokens?: number } = {},
): { context: JsonRecord; metadata: AiTrimReport } {
  const rules = getAiProviderRules();
  const wanted = toNumber(options.maxPromptTokens) || rules.maxPromptTokens;
  const maxPromptTokens = clampBudget('maxPromptTokens', wanted);
  // The stages change their argument in place, so they are given a copy and the caller's records
  // stay whole.
  const context: JsonRecord = copyJson(recordOf(whole));
  const trimSteps: string[] = [];
  let estimatedPromptTokens = estimatePromptTokenBudget(context);
  // A stage that has begun runs to its end, even if its first cut would have been enough. Long
  // texts are touched only when shortening the lists did not suffice.
  for (const stage of [trimKnownCollections, shrinkTextFields]) {
    if (estimatedPromptTokens <= maxPromptTokens) break;
    stage(context, trimSteps);
    estimatedPromptTokens = estimatePromptTokenBudget(context);
  }
  // Ends in either case, since each round removes one entry and forgetOldest answers false once no
  // such list has entries left.
  while (estimatedPromptTokens > maxPromptTokens && forgetOldest(context, trimSteps))
    estimatedPromptTokens = estimatePromptTokenBudget(context);
  // Also true when nothing could be cut and the context is still over its budget, in which case
  // trimSteps is empty.
  const trimmed = trimSteps.length > 0 || estimatedPromptTokens > maxPromptTokens;
  return { context, metadata: { maxPromptTokens, estimatedPromptTokens, trimmed, trimSteps } };
}

/**
 * Keeps the newest 20 battles and reduces each record to a few short fields. Entries that are no
 * records stay as they are, and so does a history that is no array.
 */
export function compactBattleHistoryForAi(history: unknown): unknown {
  if (!Array.isArray(history)) return history;
  return history
    .slice(-MAX_AI_BATTLE_HISTORY)
    .map((entry: unknown, place) => (isRecord(entry) ? compactBattle(entry, place) : entry));
}

function trimKnownCollections(context: JsonRecord, steps: string[]): void {
  for (const [cap, keys] of CAPPED_LISTS) {
    const limit = getAiProviderRules()[cap];
    for (const key of keys) {
      const list = context[key];
      if (!Array.isArray(list) || list.length <= limit) continue;
      context[key] = list.slice(-limit);
      steps.push(`trimmed ${key} to ${limit}`);
    }
  }
  // A history of 20 battles or fewer is left alone, so its entries also keep their full form. Only
  // a longer one is both cut and compacted. `name` is what the report calls it, which differs from
  // the key for the nested battle.history.
  const compact = (holder: JsonRecord, key: string, name: string) => {
    const list = holder[key];
    if (!Array.isArray(list) || list.length <= MAX_AI_BATTLE_HISTORY) return;
    holder[key] = compactBattleHistoryForAi(list);
    steps.push(`trimmed ${name} to ${MAX_AI_BATTLE_HISTORY}`);
  };
  for (const key of BATTLE_HISTORIES) compact(context, key, key);
  if (isRecord(context.battle)) compact(context.battle, 'history', 'battle.history');
  for (const key of ['debug', 'raw'].filter((name) => context[name])) {
    delete context[key];
    steps.push(`removed ${key}`);
  }
}

/** Texts that are entries of a list stay whole. */
function shrinkTextFields(value: unknown, steps: string[]): void {
  // Records inside a list are searched as well, but a text that is itself an entry has no key to
  // be replaced under, so it ends at the check below.
  if (Array.isArray(value)) for (const entry of value) shrinkTextFields(entry, steps);
  if (!isRecord(value)) return;
  for (const [key, field] of Object.entries(value)) {
    if (typeof field === 'string' && field.length > LONGEST_TEXT) {
      value[key] = `${field.slice(0, KEPT_OF_LONG_TEXT)}\n[trimmed]`;
      steps.push(`trimmed text field ${key}`);
    } else shrinkTextFields(field, steps);
  }
}

/** One entry of the list that takes the most room. False when nothing is left to forget. */
function forgetOldest(context: JsonRecord, steps: string[]): boolean {
  const sizeOf = ([, list]: [string, unknown[]]): number => estimatePromptTokenBudget(list);
  // The lists are gathered and measured again on each call, because the last removal may have made
  // another one the largest. Several lists thus shrink in turn instead of one being emptied first.
  const [largest] = listDeeds(context).sort((one, other) => sizeOf(other) - sizeOf(one));
  if (!largest) return false;
  const [key, list] = largest;
  // Removes the entry from the very array that the context holds, which is why listDeeds must hand
  // out the lists themselves and not copies.
  list.shift();
  const step = `forgot the oldest of ${key}`;
  // Noted once for each key, or a long list would fill the report with the same sentence.
  if (!steps.includes(step)) steps.push(step);
  return true;
}

/**
 * Goes down through nested records, so a list at storyFacts.recentRecords is found too, but not
 * into the entries of arrays. Empty lists are left out, which lets forgetOldest see that nothing
 * remains.
 */
function listDeeds(value: unknown): [key: string, list: unknown[]][] {
  return Object.entries(recordOf(value)).flatMap(([key, field]) => {
    if (!Array.isArray(field)) return listDeeds(field);
    return DEEDS.includes(key) && field.length > 0 ? [[key, field]] : [];
  });
}

/**
 * `place` counts from 0 within the battles that were kept, and serves only when the record has
 * neither an index nor a round other than 0. Of 30 unnumbered battles the eleventh is the first
 * one kept and gets index 1. The summary is cut at 240 characters.
 */
function compactBattle(battle: JsonRecord, place: number) {
  return {
    index: toNumber(battle.index) || toNumber(battle.round) || place + 1,
    battleId: firstWords(battle.battleId, battle.id),
    left: firstWords(recordOf(battle.left).name, battle.leftName, battle.playerName),
    right: firstWords(recordOf(battle.right).name, battle.rightName, battle.opponentName),
    winner: firstWords(battle.winnerName, battle.winner, battle.result),
    reason: firstWords(battle.endReason, battle.resolutionReason),
    summary: firstWords(battle.summary, battle.battleText, battle.resultText, battle.detail).slice(0, 240),
  };
}

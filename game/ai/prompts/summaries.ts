// Records made small and harmless before they leave the game.
import { isRecord, listOf, recordOf } from '../../base/json.ts';
import { clamp, toNumber } from '../../base/numbers.ts';
import { toSafeText } from '../../base/text.ts';
import { firstWords } from '../replies/reply-text.ts';
import { getAiProviderRules } from './registry.ts';

/**
 * Field names are compared exactly, case included, which is why authorization stands here twice. A
 * settings field that comes to hold a key under another name has to be added.
 */
const SECRET_FIELDS = ['apiKey', 'byokKey', 'authorization', 'Authorization', 'openAiApiKey'];

export function summarizeLogsForAi(logs: unknown, options: { limit?: number } = {}) {
  // The lower bound of 1 matters to the slice below, since slice(-0) would return the whole list.
  // A limit of 0 counts as not given and takes the rules' limit.
  const limit = clamp(toNumber(options.limit || getAiProviderRules().recentLogLimit, 12), 1, 120);
  return listOf(logs).slice(-limit).map(summarizeEntry);
}

/**
 * The names of the sides are taken from their records first and from the flat fields after. The
 * log is cut to its newest entries by the rules' limit.
 */
export function summarizeBattleForAi(record: unknown) {
  const battle = recordOf(record);
  return {
    battleId: firstWords(battle.battleId),
    left: firstWords(recordOf(battle.left).name, battle.leftName),
    right: firstWords(recordOf(battle.right).name, battle.rightName),
    winnerSide: firstWords(battle.winnerSide),
    endReason: firstWords(battle.endReason, battle.resolutionReason),
    round: toNumber(battle.endingRound || battle.round),
    finalRate: battle.finalRate,
    recentRoundEvents: summarizeLogsForAi(battle.log || battle.roundEvents),
  };
}

/** A copy without keys, however deep they lay. */
export function sanitizeAiSettingsForExport(settings: unknown): unknown {
  // JSON.stringify calls the replacer for fields at every depth and leaves out those it answers
  // with undefined. Parsing the result gives a separate object, so the player's live settings keep
  // their keys. Null or missing settings become an empty record.
  return JSON.parse(
    JSON.stringify(settings ?? {}, (field, value: unknown) =>
      SECRET_FIELDS.includes(field) ? undefined : value,
    ),
  );
}

/**
 * An entry that is no record is kept as text under `detail`. `delta` appears only when it holds
 * something, so a change of 0 is left out.
 */
function summarizeEntry(entry: unknown) {
  if (!isRecord(entry)) return { detail: toSafeText(entry) };
  return {
    round: entry.round,
    title: firstWords(entry.title, entry.label),
    detail: firstWords(entry.detail, entry.text, entry.message),
    ...(entry.delta ? { delta: entry.delta } : {}),
  };
}

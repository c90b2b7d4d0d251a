// A name means the same on all cards of a character. An older card may have given it an id that words would not give it
// today: a new card then takes that id, or the two would never meet.
import { type JsonRecord, recordOf } from '../../base/json.ts';
import { memberOf } from '../../base/lists.ts';
import { isFromWords } from '../../duel/actions/words-ids.ts';
import { textParam } from '../../duel/atomic-effects/parameters.ts';
import { NAMING_TOOLS } from '../character/effect-check.ts';
import type { ToolCall } from './graph.ts';
import { stableIdentifier } from './stable-id.ts';

/** By the id that words would give a name, the one that it has. */
export type KnownIds = ReadonlyMap<unknown, string>;

/** `known` are the effects of the character's cards. Where several ids bear one name, the first counts. */
export function findKnownIds(known: readonly ToolCall[]): KnownIds {
  const ids = new Map<unknown, string>();
  for (const { tool, params } of known) {
    const label = textParam(params.label);
    const isCounter = memberOf(NAMING_TOOLS, tool) !== undefined && params.namespace === 'custom';
    const id = textParam(isCounter ? params.counterId : tool.startsWith('add_') && params.statusId);
    const usual = stableIdentifier(isCounter ? 'counter' : 'status', label);
    if (label && id && !isFromWords({ id }) && !ids.has(usual)) ids.set(usual, id);
  }
  return ids;
}

export function withKnownIds(call: ToolCall, ids: KnownIds): ToolCall {
  const rename = (record: JsonRecord): JsonRecord =>
    Object.fromEntries(Object.entries(record).map(([key, value]) => [key, ids.get(value) ?? value]));
  return {
    ...call,
    params: rename(call.params),
    when: call.when.map((condition) => rename(recordOf(condition))),
  };
}

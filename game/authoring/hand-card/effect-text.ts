// A card's effects from text: typed lines are compiled at once, and words that the local rules leave over go to one
// of the AI's two readers.
import { isSameJson, type JsonRecord } from '../../base/json.ts';
import { isFromWords } from '../../duel/actions/words-ids.ts';
import { isCounterTool } from '../../duel/atomic-effects/protocol.ts';
import { authoredText } from '../../duel/authored.ts';
import type { AtomicEffect } from '../../duel/types.ts';
import { findEffectTool } from '../character/tools.ts';
import { compileAtomicEffectGraph } from '../effects/graph.ts';
import { parseAtomicEffectDsl } from '../effects/line-reader.ts';
import { findOutOfRange } from '../effects/sentences/call.ts';
import type { ChineseEffectNormalization } from '../effects/types.ts';
import type { OcSourceDocumentRecord } from '../interpretation/source-document.ts';
import { accept, refuse } from '../pool-card/outcome.ts';
import type { Outcome } from '../pool-card/types.ts';
import { findLostWait, readNamesAsIds } from './effect-form.ts';

/** The estimate of the price and the request itself must cut the text alike. */
export const EFFECT_TEXT_BATCHES = { maxBatches: 3, targetChars: 1600, targetSegments: 45 } as const;

/** A long or mostly unknown text is read as a whole; otherwise the AI sees only the open fragments. */
export function shouldUseOcSemanticInterpreter(
  text: string,
  { segments }: OcSourceDocumentRecord,
  { graph, unresolved }: ChineseEffectNormalization,
): boolean {
  const isLong = text.trim().length > 400 || segments.length > 6;
  const roots = graph.roots.length;
  return isLong || unresolved.length > 3 || (roots > 1 && unresolved.length / roots >= 0.6);
}

/** All lines or none. `known` are the effects of the character's cards. */
export function compileEffectLines(
  text: string,
  known: readonly AtomicEffect[] = [],
): Outcome<AtomicEffect[]> {
  if (text.trim() === '') return refuse('dsl', 'required', '请先填写中文 DSL。');
  const { graph, errors } = parseAtomicEffectDsl(text, { graphId: 'custom-duel-dsl-import' });
  if (errors.length > 0) return refuse('dsl', 'dsl', errors.map(({ message }) => message).join('；'));
  const effects = compileAtomicEffectGraph(graph);
  for (const { tool, params } of effects) {
    if (isCounterTool(tool)) completeCounter(params);
    readNamesAsIds(params, known);
  }
  const wrong = effects.flatMap(({ tool, params }) =>
    [listUnknownFields(tool, params), findOutOfRange(tool, params) ?? findLostWait(params) ?? []].flat(),
  );
  return wrong.length > 0 ? refuse('dsl', 'field', wrong.join('；')) : accept(effects);
}

/** A line may leave out what the form fills in by itself. */
function completeCounter(params: JsonRecord): void {
  delete params.legacyCustomCounter;
  params.namespace ||= 'custom';
  params.label ||= /[\u3400-\u9fff]/.test(authoredText(params.counterId)) ? params.counterId : '自定义层数';
}

/** Whatever ids they bear. */
export function isSameChain(...chains: readonly (readonly AtomicEffect[])[]): boolean {
  const [one, other] = chains.map((chain) =>
    chain.map(({ id: _id, params, ...call }) => {
      const { timerId: _timerId, statusId = '', ...others } = params;
      return [call, others, isFromWords({ id: authoredText(statusId) }) || statusId];
    }),
  );
  return isSameJson(one, other);
}

function listUnknownFields(tool: string, params: JsonRecord): string[] {
  const { label, fields } = findEffectTool(tool) ?? { label: tool, fields: [] };
  return Object.keys(params)
    .filter((name) => !fields.some(({ key }) => key === name))
    .map((name) => `“${label}”没有“${name}”这一项`);
}

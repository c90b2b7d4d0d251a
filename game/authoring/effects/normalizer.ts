// A card's effect text, sentence by sentence: what the local rules understand becomes a tool node, and the rest
// stays as unresolved words that are never carried out.
import { isList } from '../../base/lists.ts';
import { toSafeText } from '../../base/text.ts';
import { isFromWords } from '../../duel/actions/words-ids.ts';
import { authoredText } from '../../duel/authored.ts';
import type { AtomicEffect } from '../../duel/types.ts';
import { candidateToolsFor } from './candidates.ts';
import { addRoot, compileAtomicEffectGraph, emptyGraph, toolNode } from './graph.ts';
import { findKnownIds, withKnownIds } from './known-names.ts';
import { laysLayers } from './layers.ts';
import { uniqueNodeId } from './nodes.ts';
import { callsIn, type Finding } from './sentences/call.ts';
import type { PrintedFigures } from './sentences/compile.ts';
import { explain } from './sentences/explain.ts';
import { readSentence } from './sentences/sentence.ts';
import { stableIdentifier } from './stable-id.ts';
import {
  ATOMIC_NORMALIZATION_SCHEMA,
  type ChineseEffectNormalization,
  type ProvenanceEntry,
  type TextFragment,
  type UnresolvedFragment,
} from './types.ts';

export function normalizeChineseEffectText(
  input: unknown,
  options?: {
    sourceId?: string;
    printed?: PrintedFigures;
    /** The effects of the character's cards. */
    known?: readonly AtomicEffect[];
    /** Those of them that are this card's. What came of its words is read anew. */
    own?: readonly AtomicEffect[];
  },
): ChineseEffectNormalization {
  const sourceText = toSafeText(input);
  const sourceId = authoredText(options?.sourceId);
  const identifier = stableIdentifier('source', sourceId || 'effect');
  const graph = emptyGraph(`${identifier}-graph`, { source: 'deterministic-chinese-normalizer', sourceId });
  const provenance: ProvenanceEntry[] = [];
  const unresolved: UnresolvedFragment[] = [];
  const { printed, known = [], own = [] } = options ?? {};
  const ids = findKnownIds(known);
  const sentences = splitFragments(sourceText);
  const others = known.filter((effect) => !own.includes(effect));
  const built = own.filter((effect) => laysLayers(effect) && !isFromWords(effect));
  // What lays the layers may stand behind what they change.
  const said = callsIn(
    sentences.map(({ text }) => readSentence(text, { id: identifier, printed, own: built, others })),
  ).filter(laysLayers);

  for (const [index, sentence] of sentences.entries()) {
    const idFor = (kind: string) => `${identifier}-${kind}-${index + 1}`;
    const read = (words: string) =>
      readSentence(words, { id: idFor('own'), printed, own: [...built, ...said], others });
    const understood = read(sentence.text);
    if (isList(understood)) {
      for (const { kind, call, findings } of understood) {
        addRoot(graph, toolNode(uniqueNodeId(graph.nodes, idFor(kind)), withKnownIds(call, ids)));
        provenance.push(...findings.map((finding) => toProvenance(finding, sentence)));
      }
      continue;
    }
    const fragment = {
      id: idFor('unresolved'),
      ...sentence,
      candidateTools: candidateToolsFor(sentence.text),
      ...explain(sentence.text, understood, read),
    };
    unresolved.push(fragment);
    addRoot(graph, { type: 'unresolved', children: {}, ...fragment });
  }
  const schema = ATOMIC_NORMALIZATION_SCHEMA;
  return { schema, sourceId, sourceText, graph, provenance, ...reportUnresolved(unresolved, '有') };
}

/** What a card does for the time being: the unresolved words are left out. */
export function compileUnderstoodEffects({ graph }: ChineseEffectNormalization): AtomicEffect[] {
  const nodes = Object.fromEntries(
    Object.entries(graph.nodes).filter(([, node]) => node.type !== 'unresolved'),
  );
  return compileAtomicEffectGraph({ ...graph, nodes, roots: graph.roots.filter((id) => id in nodes) });
}

export function reportUnresolved(
  unresolved: UnresolvedFragment[],
  opening: '有' | '仍有',
): Pick<ChineseEffectNormalization, 'unresolved' | 'aiRequired' | 'diagnostics'> {
  const aiRequired = unresolved.length > 0;
  const message = `${opening} ${unresolved.length} 个片段需要补全`;
  return {
    unresolved,
    aiRequired,
    diagnostics: aiRequired ? [{ code: 'ambiguous-fragments', message }] : [],
  };
}

/** From its first character that is no blank, with the one mark that ends it. A stop behind a figure may be its point. */
const SENTENCE = /[^。！？!?.．\s](?:[^。！？!?.．\n]|(?<![\u3400-\u9fff%％）)」”])[.．])*[。！？!?.．]?/g;

export function splitFragments(text: string): TextFragment[] {
  return Array.from(text.matchAll(SENTENCE), (match) => placed(match[0].trimEnd(), match.index));
}

function toProvenance({ field, rule, span, value }: Finding, { text, range }: TextFragment): ProvenanceEntry {
  return {
    field,
    rule,
    ...placed(text.slice(span.start, span.end), range.start + span.start),
    value,
    confidence: 1,
  };
}

function placed(text: string, start: number): TextFragment {
  return { text, range: { start, end: start + text.length } };
}

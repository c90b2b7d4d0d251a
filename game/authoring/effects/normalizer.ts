// A card's effect text, sentence by sentence: what the local rules understand becomes a tool node, and the rest
// stays as unresolved words that are never carried out.
import { toSafeText } from '../../base/text.ts';
import { authoredText } from '../../duel/authored.ts';
import type { AtomicEffect } from '../../duel/types.ts';
import { candidateToolsFor } from './candidates.ts';
import { addRoot, compileAtomicEffectGraph, emptyGraph, toolNode } from './graph.ts';
import { type Finding, recognizeSentence, stableIdentifier } from './sentence-rules.ts';
import {
  ATOMIC_NORMALIZATION_SCHEMA,
  type ChineseEffectNormalization,
  type ProvenanceEntry,
  type TextFragment,
  type UnresolvedFragment,
} from './types.ts';

export function normalizeChineseEffectText(
  input: unknown,
  options?: { sourceId?: string },
): ChineseEffectNormalization {
  const sourceText = toSafeText(input);
  const sourceId = authoredText(options?.sourceId);
  const identifier = stableIdentifier('source', sourceId || 'effect');
  const graph = emptyGraph(`${identifier}-graph`, { source: 'deterministic-chinese-normalizer', sourceId });
  const provenance: ProvenanceEntry[] = [];
  const unresolved: UnresolvedFragment[] = [];

  for (const [index, sentence] of splitFragments(sourceText).entries()) {
    const idFor = (kind: string) => `${identifier}-${kind}-${index + 1}`;
    const understood = recognizeSentence(sentence.text);
    if (understood) {
      addRoot(graph, toolNode(idFor(understood.kind), understood.call));
      provenance.push(...understood.findings.map((finding) => toProvenance(finding, sentence)));
    }
    const text = understood ? residualTextForFragment(sentence.text, understood.findings) : sentence.text;
    if (text === '') continue;
    const fragment = {
      id: idFor('unresolved'),
      text,
      ...(understood && { sourceText: sentence.text }),
      range: sentence.range,
      candidateTools: candidateToolsFor(text),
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

/** From its first character that is no blank, with the one mark that ends it. */
const SENTENCE = /[^。！？!?\s][^。！？!?\n]*[。！？!?]?/g;

function splitFragments(text: string): TextFragment[] {
  return Array.from(text.matchAll(SENTENCE), (match) => placed(match[0].trimEnd(), match.index));
}

function toProvenance({ field, rule, match, value }: Finding, sentence: TextFragment): ProvenanceEntry {
  return { field, rule, ...placed(match[0], sentence.range.start + match.index), value, confidence: 1 };
}

function placed(text: string, start: number): TextFragment {
  return { text, range: { start, end: start + text.length } };
}

const PUNCTUATION = /[，,。！？!?；;：:（）()「」『』【】[\]\s]/g;
const FILLERS = /[使令让为向对给]|自身|自己|己方/g;

/** The words that gave no value, unless they are only those that hold a sentence together. */
function residualTextForFragment(sentence: string, findings: readonly Finding[]): string {
  const units = sentence.split('');
  for (const { match } of findings) units.fill('', match.index, match.index + match[0].length);
  const rest = units.join('').replace(PUNCTUATION, '');
  return rest.replace(FILLERS, '') === '' ? '' : rest;
}

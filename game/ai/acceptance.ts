// Whether the page will take a reply for the answer to its question. The proxy goes by it, so that nobody pays for an
// answer which he is then refused.
import { AI_DRAFT_SCHEMA } from '../authoring/character/types.ts';
import { createAtomicEffectGraph } from '../authoring/effects/graph.ts';
import { ATOMIC_NORMALIZATION_SCHEMA, type ChineseEffectNormalization } from '../authoring/effects/types.ts';
import {
  OC_SOURCE_DOCUMENT_SCHEMA,
  type OcSourceDocumentRecord,
} from '../authoring/interpretation/source-document.ts';
import { type JsonRecord, listOf, ownEntry, parseJson, recordOf, recordsOf } from '../base/json.ts';
import { sum } from '../base/numbers.ts';
import { ATOMIC_TOOL_IDS } from '../duel/atomic-effects/tools.ts';
import { readInterpretation, readResolution } from './duel/effect-answers.ts';
import { designCharacter } from './duel/strict-draft.ts';
import { extractAnswer, type WrittenReply } from './replies/answer.ts';
import { firstWords } from './replies/reply-text.ts';
import type { AiTemplateId } from './types.ts';

/** Fails where the page does. `told` is what the page has told the model. */
type Reader = (reply: WrittenReply, told: Readonly<JsonRecord>) => unknown;

const READERS: Partial<Record<AiTemplateId, Reader>> = {
  duel_character_assist: (reply, { sourceDocument }) =>
    designCharacter(extractAnswer(reply, AI_DRAFT_SCHEMA, ''), {
      ...reply,
      generatedAt: '',
      sourceDocument: toSourceDocument(sourceDocument),
    }),
  duel_oc_effect_interpretation: (reply, { sourceDocument }) =>
    readInterpretation(reply, toSourceDocument(sourceDocument)),
  duel_atomic_effect_resolution: (reply, { fragments }) => readResolution(reply, toNormalization(fragments)),
};

const readAnyObject: Reader = (reply) => extractAnswer(reply, '', '');

/** No page tells more. To hold an answer against such a text would keep everybody else waiting. */
const [MOST_SENTENCES, MOST_LETTERS] = [5000, 20_000];

/** `question` is the user message of a request for one object. */
export function isAcceptable(question: string, text: string): boolean {
  const { templateId, dynamicContext } = recordOf(parseJson(question));
  const told = recordOf(dynamicContext);
  const sentences = recordsOf(recordOf(told.sourceDocument).segments);
  const isLong =
    sentences.length > MOST_SENTENCES ||
    sum(sentences.map((one) => firstWords(one.text).length)) > MOST_LETTERS;
  const read = (!isLong && ownEntry<Reader>(READERS, firstWords(templateId))) || readAnyObject;
  try {
    read({ provider: '', model: '', text }, told);
    return true;
  } catch {
    return false;
  }
}

const NOWHERE = { start: 0, end: 0 };

function toSourceDocument(told: unknown): OcSourceDocumentRecord {
  const { sourceHash, segments } = recordOf(told);
  return {
    schema: OC_SOURCE_DOCUMENT_SCHEMA,
    sourceId: '',
    sourceHash: firstWords(sourceHash),
    sourceText: '',
    segments: recordsOf(segments).map(({ id, text }) => ({
      id: firstWords(id),
      text: firstWords(text),
      range: NOWHERE,
      hint: 'unknown',
    })),
  };
}

/** A card of which nothing is known but what the local rules have left open. */
function toNormalization(fragments: unknown): ChineseEffectNormalization {
  const unresolved = recordsOf(fragments).map(({ unresolvedId, text, candidateTools }) => ({
    id: firstWords(unresolvedId),
    text: firstWords(text),
    range: NOWHERE,
    candidateTools: ATOMIC_TOOL_IDS.filter((tool) => listOf(candidateTools).includes(tool)),
  }));
  return {
    schema: ATOMIC_NORMALIZATION_SCHEMA,
    sourceId: '',
    sourceText: '',
    graph: { ...createAtomicEffectGraph([]), roots: unresolved.map(({ id }) => id) },
    provenance: [],
    unresolved,
    aiRequired: true,
    diagnostics: [],
  };
}

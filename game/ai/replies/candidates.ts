// Every stretch of a reply that might be the object we asked for, with how likely its place makes it.
import { listOf, recordOf } from '../../base/json.ts';
import { extractBalancedJsonObjects, findFencedBlocks } from './json-text.ts';
import {
  firstWords,
  flattenProviderContent,
  getAiResponseMessage,
  textOfChoice,
  withoutThoughts,
} from './reply-text.ts';

export interface StructuredCandidate {
  text: string;
  kind: string;
  /**
   * Scores only rank candidates against each other: the whole reply starts at 100, top-level
   * fields at 95, choices at 90 or 92, and tool calls between 110 and 115, before their index is
   * taken off.
   */
  baseScore: number;
}

const TEXT_FIELDS = ['text', 'markdown', 'output_text', 'rawText', 'content'];
const MOST_OBJECTS_OF_A_TEXT = 8;

/**
 * Each source offers its whole text, then its fenced blocks, then its balanced objects. For a
 * source at 100, a fence gets 105 and the balanced objects 103, 102 and so on. Nothing is parsed
 * or sorted here: candidates come back in the order they were found.
 */
export function collectStructuredCandidates(reply: unknown): {
  candidates: StructuredCandidate[];
  firstText: string;
  sawUnclosedObject: boolean;
} {
  const sources = listTextSources(reply);
  const byText = new Map<string, StructuredCandidate>();
  const add = (written: string, kind: string, baseScore: number) => {
    // Trimming also takes a byte-order mark away.
    const text = written.trim();
    // The first find of a text keeps its kind and score, even if a later one would score higher. A
    // source that is nothing but one object therefore stays `raw`, and its `balanced-0` twin is
    // dropped.
    if (text && !byText.has(text)) byText.set(text, { text, kind, baseScore });
  };
  let sawUnclosedObject = false;
  for (const { text, kind, baseScore } of sources) {
    const scan = extractBalancedJsonObjects(text, MOST_OBJECTS_OF_A_TEXT);
    add(text, `${kind}:raw`, baseScore);
    for (const block of findFencedBlocks(text)) add(block, `${kind}:fence`, baseScore + 5);
    for (const [index, object] of scan.objects.entries())
      add(object, `${kind}:balanced-${index}`, baseScore + 3 - index);
    sawUnclosedObject ||= scan.sawUnclosedObject;
  }
  return { candidates: [...byText.values()], firstText: sources[0]?.text ?? '', sawUnclosedObject };
}

function listTextSources(data: unknown): StructuredCandidate[] {
  const reply = recordOf(data);
  // Taking the thoughts out can leave nothing, so empty sources are dropped only after that. The
  // order of this list also decides which text becomes `firstText`.
  return [
    { text: firstWords(data), kind: 'string', baseScore: 100 },
    ...TEXT_FIELDS.map((field) => ({
      text: flattenProviderContent(reply[field]),
      kind: 'top-level-text',
      baseScore: 95,
    })),
    ...choiceSources(reply.choices, '', 90),
    ...choiceSources(recordOf(reply.response).choices, 'nested-', 92),
    ...toolCallSources(getAiResponseMessage(reply), 'tool-call-message', 115),
  ]
    .map((source) => ({ ...source, text: withoutThoughts(source.text) }))
    .filter((source) => source.text !== '');
}

/**
 * Each later choice loses a point, but the tool calls of every choice start from the same score:
 * 110 in a plain reply, 112 in a nested one.
 */
function choiceSources(choices: unknown, prefix: string, baseScore: number): StructuredCandidate[] {
  return listOf(choices).flatMap((choice, index) => [
    { text: textOfChoice(choice), kind: `${prefix}choice-${index}`, baseScore: baseScore - index },
    ...toolCallSources(recordOf(choice).message, `${prefix}tool-call`, baseScore + 20),
  ]);
}

function toolCallSources(message: unknown, kind: string, baseScore: number): StructuredCandidate[] {
  return listOf(recordOf(message).tool_calls).map((call, index) => ({
    text: firstWords(recordOf(recordOf(call).function).arguments),
    kind: `${kind}-${index}`,
    baseScore: baseScore - index,
  }));
}

// A streamed reply, read piece by piece and put together as if it had come whole.
import { INTERRUPTED } from '../../../game/ai/replies/answer.ts';
import {
  createAiProviderError,
  readAiServerBudget,
  readAiServerFailure,
} from '../../../game/ai/replies/error.ts';
import { firstWords } from '../../../game/ai/replies/reply-text.ts';
import { addChunk, beginReply, type StreamedReply } from '../../../game/ai/replies/streamed.ts';
import { createEventSplitter, STREAM_DONE, type StreamEvent } from '../../../game/ai/stream-events.ts';
import type { AiServerBudget } from '../../../game/ai/types.ts';
import { type JsonRecord, parseJson, recordOf } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';

/**
 * Reads a response body as server-sent events and folds each chunk into one growing reply. Bytes
 * become text, text becomes events, and events become parsed chunks, while the request id and
 * budget come from the headers before the body is read. Reading stops at the done marker, at the
 * end of the body or at the first error.
 */
export type AiStreamedReply = StreamedReply & { requestId: string; budget: AiServerBudget };

export async function parseOpenAiEventStream({ body, headers }: Response): Promise<AiStreamedReply> {
  if (!body) throw new Error('Streaming response body is unavailable.');
  const reply = { ...beginReply(), requestId: requestIdOf(headers), budget: budgetOf(headers) };
  for await (const event of eventsOf(body)) {
    if (event.data === STREAM_DONE) return reply;
    addChunk(reply, readChunk(event, reply.requestId));
  }
  // Reached only when the body ended without the done marker. A finish reason that a chunk has
  // already given is kept.
  reply.choices[0].finish_reason ||= INTERRUPTED;
  return reply;
}

export const requestIdOf = (headers: Headers): string => headers.get('x-vesk-ai-request-id') ?? '';

async function* eventsOf(body: ReadableStream<Uint8Array>): AsyncGenerator<StreamEvent> {
  const [reader, decoder, splitter] = [body.getReader(), new TextDecoder(), createEventSplitter()];
  try {
    // A character of several bytes may be split between two pieces. With stream set, the decoder
    // holds its first part back until the rest arrives.
    for (let piece = await reader.read(); !piece.done; piece = await reader.read())
      yield* splitter.add(decoder.decode(piece.value, { stream: true }));
    // Flushes what the decoder still holds, and must come before the splitter is told that the
    // text has ended.
    yield* splitter.add(decoder.decode());
    yield* splitter.end();
  } finally {
    // This also runs when the consumer stops early, at the done marker or a failing event, because
    // leaving a for await loop closes the generator. The cancel is not awaited, so it cannot delay
    // the reply.
    reader.cancel().catch(() => {
      // A body that has broken off needs no releasing.
    });
  }
}

function readChunk({ name, data }: StreamEvent, requestId: string): Readonly<JsonRecord> {
  const parsed = parseJson(data);
  if (parsed === undefined)
    throw createAiProviderError('AI stream returned an invalid SSE JSON event.', {
      reasonCode: 'invalid-provider-stream-event',
      data: { eventName: name },
    });
  const chunk = recordOf(parsed);
  // Either sign is enough for a failure: the name of the event or an error field in its data.
  if (name !== 'error' && !chunk.error) return chunk;
  // What the server tells is spread after the defaults and can replace them. A missing status, or
  // 0, becomes 502.
  throw createAiProviderError(
    firstWords(chunk.error, recordOf(chunk.error).message, chunk.message, 'AI stream failed.'),
    {
      status: toNumber(chunk.status) || 502,
      reasonCode: 'provider-stream-error',
      stage: 'provider-stream',
      requestId,
      ...readAiServerFailure(chunk),
      data: chunk,
    },
  );
}

function budgetOf(headers: Headers): AiServerBudget {
  try {
    // A malformed percent escape makes decodeURIComponent throw. The budget is then empty and the
    // reply is still read.
    return readAiServerBudget(parseJson(decodeURIComponent(headers.get('x-vesk-ai-budget') ?? '')));
  } catch {
    return {};
  }
}

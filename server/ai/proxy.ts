// The AI proxy: a card pays, the endpoint answers, and its reply is handed on. Whoever gets no answer, or half of
// one, keeps his credits. Neither the question nor the reply is kept.
import { randomBytes } from 'node:crypto';
import { isAcceptable } from '../../game/ai/acceptance.ts';
import { CREDIT_MODELS } from '../../game/ai/credits.ts';
import { describeCut } from '../../game/ai/replies/answer.ts';
import { parseProviderText } from '../../game/ai/replies/reply-text.ts';
import { addChunk, beginReply, type StreamedReply } from '../../game/ai/replies/streamed.ts';
import { STREAM_DONE } from '../../game/ai/stream-events.ts';
import { type JsonRecord, recordOf } from '../../game/base/json.ts';
import { requireCard } from '../accounts/asking.ts';
import { takeTurn } from '../capacity.ts';
import { type Answer, type Call, headerOf, Refusal, type Route, refusalAnswer } from '../http.ts';
import { askEndpoint, requireEndpoint } from './endpoint.ts';
import { holdCredits, releaseCredits } from './ledger.ts';
import { type Order, readOrder } from './order.ts';

/** The requests under way, each as its card and its request key. */
const running = new Set<string>();

export const proxyCompletion: Route = async (call) => {
  const requestId = `ai-${randomBytes(8).toString('hex')}`;
  try {
    const { cardId } = requireCard(call);
    const order = await readOrder(call);
    requireEndpoint(order);
    return await streamAnswer(paidReply(call, cardId, order), order, requestId);
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    return { status: error.status, body: failureOf(error, requestId) };
  }
};

/**
 * Signs of life while the endpoint writes, then the whole reply at once. No page shows a part of it, and who hangs up
 * in the middle has had nothing that he would owe for.
 */
async function* paidReply(call: Call, cardId: string, order: Order): AsyncGenerator<string> {
  const { price } = CREDIT_MODELS[order.choice];
  const key = `${cardId} ${headerOf(call, 'x-vesk-ai-request-key') || randomBytes(8).toString('hex')}`;
  if (running.has(key)) throw new Refusal(409, 'duplicate-request', '相同的请求仍在处理中。');
  if (!holdCredits(cardId, price, Date.now()))
    throw new Refusal(402, 'insufficient-credits', `AI 积分不足：本次需要 ${price} 分。`);
  running.add(key);
  const reply = beginReply();
  let hasAnswered = false;
  try {
    for await (const chunk of askEndpoint(order, call.left)) {
      if (chunk) addChunk(reply, chunk);
      else yield ALIVE;
    }
    await takeTurn();
    hasAnswered = !call.left.aborted && isAnswer(reply, order);
  } finally {
    running.delete(key);
    releaseCredits(cardId, price, hasAnswered, Date.now());
  }
  yield dataEvent(reply);
}

/** Waits for the first sign of life, so that an endpoint which refuses is still told by a status. */
async function streamAnswer(
  reply: AsyncGenerator<string>,
  { budget }: Order,
  requestId: string,
): Promise<Answer> {
  const first = await reply.next();
  async function* events(): AsyncGenerator<string> {
    try {
      if (!first.done) yield first.value;
      yield* reply;
      yield `data: ${STREAM_DONE}\n\n`;
    } catch (error) {
      yield `event: error\n${dataEvent(failureOf(error, requestId))}`;
    }
  }
  return {
    headers: {
      'Content-Type': 'text/event-stream; charset=utf-8',
      'Cache-Control': 'no-store',
      'X-Accel-Buffering': 'no', // or a web server in front of this one collects the pieces
      'X-VESK-AI-Request-ID': requestId,
      'X-VESK-AI-Budget': encodeURIComponent(JSON.stringify(budget)),
    },
    pieces: events(),
  };
}

/** A comment in the stream. */
const ALIVE = ':\n\n';

const dataEvent = (data: JsonRecord): string => `data: ${JSON.stringify(data)}\n\n`;

function failureOf(error: unknown, requestId: string): JsonRecord {
  const { status, body } = refusalAnswer(error);
  return { ...recordOf(body), status, requestId };
}

/** Half a reply is none, and neither is an object that the page will refuse. */
function isAnswer(reply: StreamedReply, { wantsJson, messages }: Order): boolean {
  const text = parseProviderText(reply);
  if (text.trim() === '' || describeCut(reply)) return false;
  return !wantsJson || isAcceptable(messages.at(-1)?.content ?? '', text);
}

// The model's endpoint, as the server's settings name it: its reply piece by piece, or why there is none.
import { createEventSplitter, STREAM_DONE, type StreamEvent } from '../../game/ai/stream-events.ts';
import { isRecord, type JsonRecord, parseJson, recordOf, recordsOf } from '../../game/base/json.ts';
import { Refusal } from '../http.ts';
import { settings } from '../settings.ts';
import type { Order } from './order.ts';

const TOTAL_TIME_MS = 600_000;

/** The endpoint's status, the words that tell two cases of it apart, and what the player's page is told. */
const REFUSALS: readonly [statuses: number[], words: RegExp, status: number, reasonCode: string][] = [
  [[401], /^/, 502, 'provider-auth-invalid'],
  [[403], /model|模型/i, 502, 'model-forbidden'],
  [[403], /^/, 502, 'provider-forbidden'],
  [[404], /^/, 502, 'model-not-available'],
  [[413], /^/, 502, 'provider-prompt-too-large'],
  [[400, 422], /context.(length|window)|too long|上下文/i, 502, 'provider-prompt-too-large'],
  [[400, 422], /^/, 502, 'provider-bad-request'],
  [[402, 429], /^/, 429, 'provider-rate-limit'],
  [[408, 504], /^/, 504, 'provider-timeout'],
];

export function requireEndpoint({ choice }: Order): void {
  const { address, key, models } = settings.ai;
  if (!address || !key) throw new Refusal(503, 'missing-server-ai-key', '服务器尚未配置 AI 服务。');
  if (!models[choice]) throw new Refusal(503, 'missing-server-ai-model', '服务器尚未配置这个模型。');
}

/** The chunks of a whole reply, and null for a mere sign of life. Fails with a `Refusal`, at any time. */
export async function* askEndpoint(order: Order, playerLeft: AbortSignal): AsyncGenerator<JsonRecord | null> {
  const stop = new AbortController();
  const giveUp = (reasonCode: string) => () => stop.abort(new Refusal(504, reasonCode, 'AI 服务响应超时。'));
  const silence = setTimeout(giveUp('provider-stream-idle-timeout'), settings.ai.idleMs);
  const total = setTimeout(giveUp('provider-stream-total-timeout'), TOTAL_TIME_MS);
  playerLeft.addEventListener('abort', () => stop.abort());
  try {
    playerLeft.throwIfAborted();
    const response = await send(order, stop.signal);
    if (!response.ok) throw refusalOf(response.status, await response.text());
    yield* chunksOf(eventsOf(response, () => silence.refresh()));
  } catch (error) {
    throw error instanceof Refusal
      ? error
      : new Refusal(502, 'provider-server', '与 AI 服务的连接失败或中断。');
  } finally {
    clearTimeout(silence);
    clearTimeout(total);
    stop.abort();
  }
}

function send(order: Order, signal: AbortSignal): Promise<Response> {
  const { address, key, models } = settings.ai;
  return fetch(`${address.replace(/\/+$/, '')}/chat/completions`, {
    method: 'POST',
    signal,
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${key}` },
    body: JSON.stringify({
      model: models[order.choice],
      messages: order.messages,
      max_tokens: order.maxTokens,
      temperature: order.temperature,
      ...(order.wantsJson && { response_format: { type: 'json_object' } }),
      stream: true,
    }),
  });
}

/** Comments are no events, but they keep a line open on which a model still thinks. */
async function* eventsOf({ body }: Response, onLife: () => void): AsyncGenerator<StreamEvent | null> {
  const splitter = createEventSplitter();
  for await (const piece of body?.pipeThrough(new TextDecoderStream()) ?? []) {
    onLife();
    yield null;
    yield* splitter.add(piece);
  }
  yield* splitter.end();
}

/** A stream that just stops, without a last word of any kind, is half a reply. Some endpoints send a whole one. */
async function* chunksOf(events: AsyncIterable<StreamEvent | null>): AsyncGenerator<JsonRecord | null> {
  let [hasBegun, isFinished] = [false, false];
  for await (const event of events) {
    if (event?.data === STREAM_DONE) return;
    const chunk = event && readChunk(event);
    hasBegun ||= chunk !== null;
    isFinished ||= recordsOf(chunk?.choices).some((choice) => choice.finish_reason || choice.message);
    yield chunk;
  }
  if (!hasBegun) throw unreadable();
  if (!isFinished) throw new Refusal(502, 'provider-stream-error', 'AI 服务的回复中途断开。');
}

const unreadable = (): Refusal =>
  new Refusal(502, 'invalid-provider-stream-event', 'AI 服务返回了无法读取的内容。');

function readChunk({ name, data }: StreamEvent): JsonRecord {
  const chunk = parseJson(data);
  if (name === 'error' || recordOf(chunk).error)
    throw new Refusal(502, 'provider-stream-error', wordsOf(data) || 'AI 服务在回复途中报错。');
  if (!isRecord(chunk)) throw unreadable();
  return chunk;
}

function refusalOf(status: number, body: string): Refusal {
  const words = wordsOf(body);
  const [, , told = 502, reasonCode = 'provider-server'] =
    REFUSALS.find(([statuses, pattern]) => statuses.includes(status) && pattern.test(words)) ?? [];
  // A refused key is often quoted in part, and no redaction finds that.
  return new Refusal(told, reasonCode, (status !== 401 && words) || `HTTP ${status}`);
}

/** What the endpoint says went wrong, without the server's key. */
function wordsOf(body: string): string {
  const { error, message } = recordOf(parseJson(body));
  const words = [error, recordOf(error).message, message].find((said) => typeof said === 'string') ?? '';
  return words.replaceAll(settings.ai.key, '[redacted-key]').slice(0, 260);
}

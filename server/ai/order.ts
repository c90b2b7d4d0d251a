// The proxy's door: what a player asks of the model. Only what is read here travels on.
import { createHash } from 'node:crypto';
import { AI_PROXY_PATH, CREDIT_MODELS, type CreditModelChoice } from '../../game/ai/credits.ts';
import { keysOf, recordOf } from '../../game/base/json.ts';
import { clamp, toNumber } from '../../game/base/numbers.ts';
import { list, oneOf, record, text } from '../../game/base/shape.ts';
import { isAsserted } from '../device-installations.ts';
import { type Call, headerOf, parseBody, Refusal, readBytes } from '../http.ts';

const BODY_BYTES_LIMIT = 512 * 1024;
const MOST_OUTPUT_TOKENS = 8000;

interface Message {
  role: 'system' | 'user';
  content: string;
}

export interface Order {
  choice: CreditModelChoice;
  messages: Message[];
  maxTokens: number;
  temperature: number;
  wantsJson: boolean;
  /** The page's own figures, with the size that really arrived. They go back to its diagnostics. */
  budget: Record<string, number>;
}

/**
 * Checks the shape only; an empty list is refused separately in `readOrder`.
 */
const areMessages = list(record<Message>({ role: oneOf('system', 'user'), content: text }));
const BUDGET_FIGURES = ['systemTokens', 'userTokens', 'contractTokens', 'contextTokens', 'totalPromptTokens'];

/**
 * The raw bytes are kept until the device check is done, since a signature covers their hash;
 * parsing and writing them again could change it. Each refusal comes before any order exists.
 */
export async function readOrder(call: Call): Promise<Order> {
  const bytes = await readBytes(call.request, BODY_BYTES_LIMIT);
  if (!bytes) throw new Refusal(413, 'ai-request-body-too-large', '请求内容过大。');
  checkDevice(call, bytes);
  const { model, messages, max_tokens, temperature, response_format, metadata } = parseBody(bytes);
  // The page sends a model's public name, but the order carries its key in `CREDIT_MODELS`. The
  // endpoint looks up its own model name by that key.
  const choice = keysOf(CREDIT_MODELS).find((name) => CREDIT_MODELS[name].model === model);
  if (!choice) throw new Refusal(400, 'model-not-available', '服务器只提供 Flash 与 Pro 两种模型。');
  if (!areMessages(messages) || messages.length === 0)
    throw new Refusal(400, 'invalid-field', '缺少或无效的字段：messages。');
  const claimed = recordOf(recordOf(metadata).budget);
  // Messages are rebuilt from two fields, so extra ones are dropped. Figures out of range are
  // moved to the nearest limit instead of refused: 20000 output tokens become 8000, 0 becomes 1,
  // and a temperature of 3 becomes 2.
  return {
    choice,
    messages: messages.map(({ role, content }) => ({ role, content })),
    maxTokens: Math.round(clamp(toNumber(max_tokens, MOST_OUTPUT_TOKENS), 1, MOST_OUTPUT_TOKENS)),
    temperature: clamp(toNumber(temperature, 0.4), 0, 2),
    wantsJson: recordOf(response_format).type === 'json_object',
    budget: {
      ...Object.fromEntries(BUDGET_FIGURES.map((name) => [name, toNumber(claimed[name])])),
      bodyBytes: bytes.length,
      bodyBytesLimit: BODY_BYTES_LIMIT,
    },
  };
}

/** A device that cannot sign may still ask; one that signs must have signed this very request. */
function checkDevice(call: Call, bytes: Buffer): void {
  const assertion = headerOf(call, 'x-vesk-device-assertion');
  // Method and path are constants, so a signature made for another route does not fit here. The
  // body's hash ties it to these exact bytes.
  const request = {
    method: 'POST',
    path: AI_PROXY_PATH,
    requestId: headerOf(call, 'x-vesk-device-request-id'),
    bodyHash: createHash('sha256').update(bytes).digest('base64url'),
  };
  if (assertion && !isAsserted(assertion, request))
    throw new Refusal(400, 'invalid-device-assertion', '设备校验未通过，请重试。');
}

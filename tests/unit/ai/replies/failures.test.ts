/*
 * Turns failures of AI requests into the sentences that a player reads, and checks that
 * credentials are gone from them. Most cases go the whole way: an error is made from a message and
 * details, decorated, then formatted, and a phrase is looked for in the result. The others call
 * the story's message builder, the redaction functions or the reply parser directly.
 */
import { afterEach, expect, test } from 'vitest';
import {
  type AiFailureDetails,
  createAiProviderError,
  decorateAiProviderError,
} from '../../../../game/ai/replies/error.ts';
import {
  buildAiFailureMessage,
  formatAiProviderFailureMessage,
} from '../../../../game/ai/replies/failure-message.ts';
import {
  connectAiSecrets,
  redactAiDiagnosticText,
  redactAiFailureText,
} from '../../../../game/ai/replies/redaction.ts';
import { parseStructuredAiResponseDetailed } from '../../../../game/ai/replies/structured.ts';

// The source of secrets is shared by the module, so it is emptied after each test. A key left
// connected would be cut from the texts of the next one.
afterEach(() => connectAiSecrets(() => []));

const tell = (details: AiFailureDetails, message = 'oops') =>
  formatAiProviderFailureMessage(decorateAiProviderError(createAiProviderError(message, details)));

// A known reason code goes before the status, so a 401 can be told in two ways. An unusable code,
// such as an object, is passed over and the status 502 decides. Waiting times are rounded up, 200
// ms to 1 second, and 15 seconds are told when no time is given. Byte figures appear when both the
// size and its limit are there.
test.each<[AiFailureDetails, string]>([
  [{ status: 401 }, '：Key 无效、权限不足，或该 Key 没有访问当前模型的权限。 原始信息：oops'],
  [{ status: 401, serverProxy: true }, '：服务器代理 Key 无效、权限不足'],
  [{ status: 401, data: { reasonCode: 'provider-auth-invalid' } }, '：Provider 鉴权失败'],
  [{ status: 504, timeoutMs: 20_000 }, '：超过 20 秒未响应'],
  [{ status: 409 }, '请等待 15 秒'],
  [{ status: 409, data: { retryAfterMs: 200 } }, '请等待 1 秒'],
  [{ status: 413, data: { budget: { bodyBytes: 9, bodyBytesLimit: 8 } } }, '上限（9 / 8 bytes）。'],
  [{ reasonCode: 'player-input-too-large', budget: { userTokens: 9 } }, '超过额度。系统'],
  [
    { status: 502, data: { reasonCode: { odd: 1 }, requestId: 'r1' } },
    '，请求 ID：r1）：Provider 服务器返回 502',
  ],
  [{ stage: 'preflight', model: 'm' }, 'AI请求失败（连通性预检，Provider：unknown，模型：m）：oops'],
])('%j', (details, words) => expect(tell(details)).toContain(words));

test('an aborted request is a time-out, unless a stream timer stopped it', () => {
  // The error has the name that an aborted fetch gives. Without a reason code it is told as the
  // 150 second limit, and the code of the idle timer turns that into 90 seconds of silence.
  const aborted = (details: AiFailureDetails) =>
    formatAiProviderFailureMessage(decorateAiProviderError(new DOMException('x', 'AbortError'), details));
  expect(aborted({})).toContain('超过 150 秒');
  expect(aborted({ reasonCode: 'client-stream-idle-timeout' })).toContain('连续 90 秒');
});

test('whatever is thrown gets a sentence, and the gates their own', () => {
  expect(formatAiProviderFailureMessage(decorateAiProviderError('Failed to fetch'))).toContain('网络/CORS');
  expect(formatAiProviderFailureMessage(new Error(''))).toMatch(/）：服务暂时不可用。$/);
  // An exact comparison: this sentence comes without the usual prefix about a failed request.
  expect(tell({ reasonCode: 'login-card-required' })).toBe('登陆后才能使用AI功能哦');
});

test('a story that fails without a reason names the setting that is missing', () => {
  const settings = { aiMode: 'custom', providerId: 'p', baseUrl: '', model: 'm' } as const;
  // Key, model and provider are filled in, which leaves the base URL as the one empty setting.
  // With status 429 the same settings give the reason of the failure instead.
  const situation = { settings, hasStoredKey: true, debugMode: false };
  expect(buildAiFailureMessage(new Error('x'), situation)).toContain('Base URL');
  expect(buildAiFailureMessage(createAiProviderError('x', { status: 429 }), situation)).toContain('触发限流');
});

test('credentials, keys and ids are taken out; our own names stay', () => {
  // The name vesk-ai-draft contains "sk-ai-draft", which looks like a key unless the start of the
  // word is respected. The NUL becomes a blank, while the line break stays.
  const text = 'bearer abc，sk-a_1 vesk-ai-draft 123e4567-e89b-12d3-a456-426614174000\0\n';
  expect(redactAiDiagnosticText(text)).toBe(
    'Bearer [redacted]，[redacted-key] vesk-ai-draft [redacted-id] \n',
  );
  expect(redactAiFailureText('字'.repeat(400))).toHaveLength(260);
});

test("no piece of the player's own key is shown or kept, whatever its form", () => {
  const key = 'Zq9.odd+key/with.a.long.tail';
  connectAiSecrets(() => [key, '']);
  // 251 characters stand before the key. If the text were cut to 260 first, nine characters of the
  // key would remain and no longer match the whole, so redaction has to come before the cut.
  expect(tell({ status: 401, requestId: key }, `${'x'.repeat(250)} ${key}`)).not.toContain('Zq9');
  expect(JSON.stringify(parseStructuredAiResponseDetailed(`${key} is wrong`).diagnostics)).not.toContain(
    'Zq9',
  );
});

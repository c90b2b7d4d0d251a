// What the player is told about a failure. The first row that fits speaks: reason codes before bare statuses.
import { recordOf } from '../../base/json.ts';
import { type AiProviderError, isAbortedRequest, readAiServerFailure } from './error.ts';
import type { AiReasonCode } from './reasons.ts';
import { redactAiFailureText } from './redaction.ts';

type FailureTest = (error: AiProviderError) => boolean;

/**
 * `explain` uses the text of a row as it is, so a `says` function has to redact any foreign text
 * that it quotes.
 */
export interface FailureRow {
  when: FailureTest;
  says: string | ((error: AiProviderError) => string);
  /** Said instead when the key is the server's, and the player can do nothing about it. */
  viaProxy?: string;
  /**
   * Adds the redacted error message behind the text, unless that message is empty. Rows that quote
   * the message themselves leave this out, or the player would read it twice.
   */
  withDetail?: true;
}

/**
 * Without a reason code the test fails, so such a row never speaks for a failure known only by its
 * status.
 */
const because =
  (...codes: AiReasonCode[]): FailureTest =>
  ({ reasonCode }) =>
    reasonCode !== undefined && codes.includes(reasonCode);
/**
 * Either match is enough, so a 401 fits the `auth` row whatever its reason code says. Rows for
 * finer reasons, such as `provider-auth-invalid`, must therefore stand above it. A missing status
 * becomes 0, which no row lists.
 */
const becauseOrStatus =
  (code: AiReasonCode, ...statuses: number[]): FailureTest =>
  ({ reasonCode, status = 0 }) =>
    reasonCode === code || statuses.includes(status);

/**
 * Moving a row can change what the player reads, because several rows may fit one failure. A
 * reason code without a row is allowed: unless an abort or a status matches one, the error's own
 * message is shown.
 */
export const FAILURE_ROWS: readonly FailureRow[] = [
  {
    // An abort without a reason counts as a timeout. A reason containing `stream-`, such as
    // `client-stream-idle-timeout`, is passed over here, so that the stream rows below can speak
    // even when the error is an AbortError.
    when: (error) =>
      error.reasonCode === 'timeout' || (isAbortedRequest(error) && !error.reasonCode?.includes('stream-')),
    // A missing or zero limit is told as 150 seconds.
    says: ({ timeoutMs }) =>
      `超过 ${seconds(timeoutMs || 150_000)} 秒未响应。请重试，或缩短描述/减少特殊手札数量。`,
  },
  {
    when: because('client-stream-idle-timeout', 'provider-stream-idle-timeout'),
    // Here the fallback is 90 seconds.
    says: ({ timeoutMs }) =>
      `流式响应连续 ${seconds(timeoutMs || 90_000)} 秒没有任何新数据，连接已中止；已收到的半截内容不会被当作角色。请重试并提供请求 ID。`,
  },
  {
    when: because('client-stream-total-timeout', 'provider-stream-total-timeout'),
    says: '流式生成超过绝对安全时限，连接已中止；持续有输出时不会触发普通空闲超时。请重试并提供请求 ID。',
  },
  {
    when: because('missing-api-key'),
    says: '缺少 API Key。请在 AI 设置中填写 Key；普通用户使用自定义角色卡时不需要填写 Key。',
  },
  { when: because('missing-provider-config'), says: 'Base URL 或 Model 未配置完整。' },
  { when: because('builder-unavailable'), says: '前端 AI 模块未加载，请刷新页面后再试。' },
  { when: because('login-card-required'), says: ({ message }) => redactAiFailureText(message) },
  {
    when: because('unknown-ip'),
    says: '登录卡 IP 为 UNKNOWN 或无法识别，已被服务器安全策略拒绝。请重新生成登录卡或联系站长解除误封。',
  },
  {
    when: because('invalid-nickname'),
    says: '登录卡昵称包含编码残留、控制字符或非法占位名，已被服务器安全策略拒绝。请修改昵称后重新生成登录卡。',
  },
  {
    when: because('blacklist'),
    says: '当前登录卡 IP 或访问 IP 已在 AI 黑名单中，服务器拒绝连接。请联系站长核查是否误封。',
  },
  {
    when: because('missing-server-ai-key'),
    says: '服务器未配置 AI 代理 Key；普通用户不需要填写 Key，请联系站长检查服务器环境变量。',
  },
  {
    when: because('missing-server-ai-model'),
    says: '服务器未配置默认 AI 模型；普通用户不需要填写 Key，请联系站长检查服务器配置。',
  },
  {
    when: because('provider-auth-invalid'),
    says: 'Provider 鉴权失败，服务器代理 Key 无效或已过期。普通用户不需要填写 Key，请联系站长检查服务器 Key。',
    withDetail: true,
  },
  {
    when: because('model-forbidden'),
    says: '当前模型没有开通访问权限，或 Provider 拒绝此模型调用。请检查模型名与账号权限。',
    viaProxy:
      '服务器代理账号没有当前模型权限，或模型未在 Provider 后台开通；普通用户不需要填写 Key，请联系站长开通/修正模型。',
    withDetail: true,
  },
  {
    when: because('provider-forbidden'),
    says: 'Provider 拒绝访问本次请求，可能是账号权限、模型权限或安全策略导致。',
    viaProxy:
      'Provider 拒绝服务器代理请求，可能是服务器账号权限、模型权限或安全策略导致；普通用户不需要填写 Key。',
    withDetail: true,
  },
  {
    when: because('model-not-available'),
    says: '当前模型或接口路径不可用。请检查模型名是否正确、是否已开通，以及接口路径是否为 /chat/completions。',
    viaProxy:
      '服务器代理当前模型或接口路径不可用；普通用户不需要填写 Key，请联系站长检查模型名和 /chat/completions 路径。',
    withDetail: true,
  },
  {
    when: because('provider-bad-request'),
    says: 'Provider 认为请求格式或参数不合法。请检查模型名、输出长度、上下文结构。',
    withDetail: true,
  },
  {
    when: because('provider-prompt-too-large'),
    says: 'Provider 上下文窗口不足，人生记录或手札上下文仍然过长。请重试或缩短记录。',
    withDetail: true,
  },
  {
    when: because('provider-rate-limit'),
    says: 'Provider 返回限流或额度不足，请稍后再试；这不是登录卡黑名单。',
    withDetail: true,
  },
  {
    when: because('provider-timeout'),
    says: 'Provider 超时未返回，请稍后重试或缩短输入。',
    withDetail: true,
  },
  {
    when: because('player-input-too-large'),
    says: ({ budget }) =>
      `玩家直接输入超过额度${usedOf(budget?.userTokens, budget?.playerInputTokenLimit, 'token')}。系统提示词没有计入这项额度；请只缩短玩家输入。`,
  },
  {
    when: because('dynamic-context-too-large'),
    // The defaults let a failure without a budget through. Only the limit decides whether figures
    // appear, and a missing count is shown as 0: a contract of 3000 with no context count and a
    // limit of 8000 reads `合同 3000 + 上下文 0 / 8000`.
    says: ({ budget: { contractTokens = 0, contextTokens = 0, contextTokenLimit } = {} }) => {
      const figures = contextTokenLimit
        ? `（合同 ${contractTokens} + 上下文 ${contextTokens} / ${contextTokenLimit} token）`
        : '';
      return `系统动态合同与上下文过大${figures}。这不是玩家设定过长，请复制请求 ID 给管理员。`;
    },
  },
  {
    when: because('total-prompt-too-large'),
    says: ({ budget }) =>
      `合并后的总上下文超过 Provider 安全额度${usedOf(budget?.totalPromptTokens, budget?.totalPromptLimit, 'token')}。system 与玩家输入已分项计量，请复制请求 ID 给管理员。`,
  },
  {
    when: because('ai-request-body-too-large'),
    says: ({ budget }) =>
      `请求体超过服务器保护上限${usedOf(budget?.bodyBytes, budget?.bodyBytesLimit, 'bytes')}。请复制请求 ID 给管理员检查系统上下文裁剪。`,
  },
  {
    when: because('oversized-ai-prompt'),
    says: (error) => {
      // The figures may be on the error already or only in the server's raw reply, so the reply is
      // read as a fallback. Unless both are known and not zero, the sentence goes without them.
      const told = readAiServerFailure(error.data);
      const used = error.promptTokens || told.promptTokens;
      const limit = error.promptTokenLimit || told.promptTokenLimit;
      const figures = used && limit ? `（估算 ${used} / 上限 ${limit}）` : '';
      return `Prompt 超过服务器上限${figures}。系统已放宽人生总结额度并压缩记录；若仍失败，请减少超长自由行动或手札描述后重试。`;
    },
  },
  {
    when: becauseOrStatus('auth', 401, 403),
    says: 'Key 无效、权限不足，或该 Key 没有访问当前模型的权限。',
    viaProxy:
      '服务器代理 Key 无效、权限不足，或没有访问当前模型的权限；普通用户不需要填写 Key，请联系站长检查服务器配置。',
    withDetail: true,
  },
  {
    when: becauseOrStatus('not-found', 404),
    says: '接口或模型不存在。请检查 Base URL 和模型名；接口路径固定为 /chat/completions。',
    viaProxy: '服务器代理当前模型不可用或未开通；普通用户不需要填写 Key，请联系站长检查 Ark 模型开通状态。',
    withDetail: true,
  },
  {
    when: becauseOrStatus('rate-limit', 429),
    says: '触发限流或额度不足，请稍后重试或更换 Key/模型。',
    withDetail: true,
  },
  {
    when: becauseOrStatus('duplicate-request', 409),
    says: (error) => {
      // The waiting time in the reply comes first, then the one on the error, then 15 seconds. It
      // is rounded up, so that the player does not retry too early: 1200 ms is told as 2 seconds.
      const waitMs = readAiServerFailure(error.data).retryAfterMs || error.retryAfterMs || 15_000;
      return `相同请求刚提交过或仍在处理中，请等待 ${Math.max(1, Math.ceil(waitMs / 1000))} 秒后重试。`;
    },
  },
  {
    // Any status from 500 up fits, which a list of statuses could not express. A
    // `provider-timeout` that carries a 504 has already been matched by its own row above.
    when: ({ reasonCode, status = 0 }) => reasonCode === 'provider-server' || status >= 500,
    says: ({ status }) => `Provider 服务器返回 ${status || '5xx'}，通常是服务端繁忙或模型暂不可用。`,
    withDetail: true,
  },
  {
    when: because('network'),
    says: '网络/CORS/域名连接失败。请检查 Base URL 是否可访问，或通过代理线路调用。',
    viaProxy: '与游戏服务器的连接断开了。请检查网络，恢复后再试一次。',
  },
  {
    when: because('invalid-structured-json'),
    says: ({ sample, message, diagnostics }) => {
      // A failure without diagnostics passes this comparison too, so its message includes the hint
      // about `suggestion.cards`.
      const isCharacter = diagnostics?.expectedSchema !== '';
      return `模型没有返回单一严格 JSON 对象${isCharacter ? '，或缺少 suggestion.cards' : ''}。请重试；原始片段：${redactAiFailureText(sample || message)}`;
    },
  },
  {
    when: because('structured-schema-mismatch'),
    says: ({ diagnostics, data }) => {
      // The schema found by our own parse is preferred, then the one in the diagnostics of the
      // server's reply, and last a fixed word for a missing one.
      const actual =
        diagnostics?.actualSchema || recordOf(data?.structuredDiagnostics).actualSchema || '未提供';
      return `角色文件 schema 不匹配；需要 vesk.custom-character.ai-draft.v1，实际为 ${redactAiFailureText(actual)}。请重新生成完整角色候选。`;
    },
  },
  {
    when: because('invalid-character-draft'),
    says: ({ message }) =>
      `模型返回的角色草稿未通过结构、数值预算或原子效果白名单校验。${redactAiFailureText(message)}`,
  },
  {
    when: because('invalid-atomic-card-effects'),
    says: ({ message }) =>
      `角色字段已读取，但卡牌原子效果编译失败。请根据首个错误路径调整效果描述后重试。${redactAiFailureText(message)}`,
  },
];

/**
 * Rounds to the nearest second, unlike the waiting time of a duplicate request: 1400 ms gives 1.
 */
function seconds(ms: number): number {
  return Math.round(ms / 1000);
}

/**
 * Both figures are needed, and zero counts as missing. 5200 and 4000 give `（5200 / 4000 token）`;
 * without a limit the result is empty and the sentence around it still reads on.
 */
function usedOf(used: number | undefined, limit: number | undefined, unit: string): string {
  return used && limit ? `（${used} / ${limit} ${unit}）` : '';
}

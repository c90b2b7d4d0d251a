// A failure as the sentence for a status line: what failed, where, with whom, and what to do about it.
import type { AiMode } from '../modes.ts';
import type { AiProviderSettings } from '../types.ts';
import { type AiProviderError, asAiProviderError, gateMessageOf, isAbortedRequest } from './error.ts';
import { FAILURE_ROWS } from './failure-rows.ts';
import type { AiStage } from './reasons.ts';
import { redactAiFailureText, redactAiSecrets } from './redaction.ts';

export interface FailureMessageOptions {
  taskLabel?: string;
  /** The current settings, which name provider and model when the failure does not. */
  settings?: Pick<AiProviderSettings, 'aiMode' | 'providerId' | 'model'>;
}

export interface StoryFailureSituation {
  settings: Pick<AiProviderSettings, 'aiMode' | 'providerId' | 'model' | 'baseUrl'>;
  /** A key that is only typed into its field does not count. */
  hasStoredKey: boolean;
  debugMode: boolean;
}

/**
 * A stage without an entry, `request` among them, is told as a plain remote request.
 */
const STAGE_LABELS: Readonly<Partial<Record<AiStage, string>>> = {
  preflight: '连通性预检',
  'response-stream': '流式响应',
  'provider-stream': '流式响应',
  'response-parse': '返回解析',
};

const MODE_HINTS: Readonly<Record<AiMode, string>> = {
  off: 'AI 已关闭：不会调用任何远程服务。',
  default: '当前为默认模式：生成模型由页面内的 Flash / Pro 选项控制，切换后用于下一次 AI 请求。',
  custom: '当前为自定义模式：三个 AI 入口统一使用你填写的 OpenAI-compatible Base URL、Model 和 Key。',
};

export function formatAiProviderFailureMessage(caught: unknown, options: FailureMessageOptions = {}): string {
  const error = asAiProviderError(caught);
  // The gates' words are complete sentences, so they go out without task, provider or model around
  // them.
  const gate = gateMessageOf(error);
  if (gate) return gate;
  const { taskLabel, settings } = options;
  // The names use `||`, so an empty one falls through to the next source. When neither the failure
  // nor the settings name a provider, the mode stands in for it, and after that `unknown`.
  const circumstances = [
    STAGE_LABELS[error.stage ?? 'request'] ?? '远程请求',
    `Provider：${error.providerId || error.provider || settings?.providerId || settings?.aiMode || 'unknown'}`,
    `模型：${error.model || settings?.model || '未设置'}`,
    ...(error.requestId ? [`请求 ID：${error.requestId}`] : []),
  ];
  // Names and the request id can come from a server's reply, so the joined circumstances are
  // redacted here. `explain` redacts the error message that it quotes.
  return `${taskLabel || 'AI请求'}失败（${redactAiSecrets(circumstances.join('，'))}）：${explain(error)}`;
}

/** Why the life story could not be told. */
export function buildAiFailureMessage(caught: unknown, situation: StoryFailureSituation): string {
  const error = asAiProviderError(caught);
  const { settings, hasStoredKey, debugMode } = situation;
  // An abort can arrive with neither status nor reason code, so it is tested by itself. Only a
  // failure with none of the three goes on to the guesses from the settings below.
  if (isAbortedRequest(error) || error.status || error.reasonCode)
    return formatAiProviderFailureMessage(error, { taskLabel: 'AI人生总结', settings });
  // The first gap is the one reported, in the order key, Base URL, model. With all three present,
  // custom mode goes on to the debug text or the general sentence at the end.
  if (settings.aiMode === 'custom') {
    if (!hasStoredKey) return 'AI人生总结失败：未配置自定义 Provider API Key。';
    if (!settings.baseUrl) return 'AI人生总结失败：未配置自定义 Provider 的 Base URL。';
    if (!settings.model) return 'AI人生总结失败：未配置自定义 Provider 的 Model。';
  }
  if (settings.aiMode === 'off') return '当前没有调用远程 AI。';
  if (debugMode) return redactAiFailureText(error.message) || '人生经历记录生成失败。';
  return 'AI人生总结失败：AI Provider 暂时不可用。';
}

export function getAiEndpointModeHint(mode: AiMode): string {
  return MODE_HINTS[mode];
}

/**
 * The first fitting row supplies the text. When none fits, as with `insufficient-credits` and a
 * status of 402, the redacted error message speaks for itself.
 */
function explain(error: AiProviderError): string {
  const detail = redactAiFailureText(error.message);
  const row = FAILURE_ROWS.find(({ when }) => when(error));
  if (!row) return detail || '服务暂时不可用。';
  // The proxy wording needs both the flag on the error and a text in the row; otherwise `says`
  // serves both cases.
  const says = (error.serverProxy && row.viaProxy) || row.says;
  const text = typeof says === 'string' ? says : says(error);
  return row.withDetail && detail ? `${text} 原始信息：${detail}` : text;
}

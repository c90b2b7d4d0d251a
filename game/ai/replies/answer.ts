// Whether a reply is the answer that was asked for, and what to say when only a part of it came.
import { type JsonRecord, ownEntry } from '../../base/json.ts';
import { createAiProviderError } from './error.ts';
import { getAiResponseFinishReason } from './reply-text.ts';
import { parseStructuredAiResponseDetailed } from './structured.ts';

/** The finish reason that we write ourselves, for a stream that ends without any last word. */
export const INTERRUPTED = 'interrupted';

const CUTS: Readonly<Record<string, string>> = {
  length: '回复写到最大输出 token 就停了，可以缩短内容；使用自己的接口时，也可以在 AI 设置中调高这个上限',
  content_filter: '模型服务的内容审核中止了回复',
  insufficient_system_resource: '模型服务资源不足，回复停在了中途',
  [INTERRUPTED]: '连接中途断开，只收到一部分回复',
};

/** Why a reply has no end. Empty for a whole one. */
export const describeCut = (reply: unknown): string => ownEntry(CUTS, getAiResponseFinishReason(reply)) ?? '';

/** The one object of this schema in a reply, or of any when none is named; else it fails with `complaint`. */
export function extractAnswer(
  reply: { provider: string; model: string; text: string },
  expectedSchema: string,
  complaint: string,
): JsonRecord {
  const found = parseStructuredAiResponseDetailed(reply, { expectedSchema });
  if (found.ok) return found.value;
  const { diagnostics } = found;
  throw createAiProviderError(describeCut(reply) || complaint, {
    reasonCode: diagnostics.reasonCode,
    stage: 'response-parse',
    providerId: reply.provider,
    model: reply.model,
    sample: diagnostics.safeExcerpt,
    diagnostics,
  });
}

// Whether a reply is the answer that was asked for, and what to say when only a part of it came.
import { type JsonRecord, ownEntry } from '../../base/json.ts';
import { createAiProviderError } from './error.ts';
import { getAiResponseFinishReason } from './reply-text.ts';
import { parseStructuredAiResponseDetailed } from './structured.ts';

/** The finish reason that we write ourselves, for a stream that ends without any last word. */
export const INTERRUPTED = 'interrupted';

const CUTS: Readonly<Record<string, string>> = {
  length: '回复写到长度上限就停了，可以缩短内容',
  content_filter: '模型服务的内容审核中止了回复',
  insufficient_system_resource: '模型服务资源不足，回复停在了中途',
  [INTERRUPTED]: '连接中途断开，只收到一部分回复',
};

/** Why a reply has no end. Empty for a whole one. */
export const describeCut = (reply: unknown): string => ownEntry(CUTS, getAiResponseFinishReason(reply)) ?? '';

/** What a reader needs to know of a reply. */
export interface WrittenReply {
  provider: string;
  model: string;
  text: string;
  incompleteReason?: string;
}

/** The one object of this schema in a reply, or of any when none is named; else it fails with `complaint`. */
export function extractAnswer(reply: WrittenReply, expectedSchema: string, complaint: string): JsonRecord {
  const found = parseStructuredAiResponseDetailed(reply, { expectedSchema });
  if (found.ok) return found.value;
  const { diagnostics } = found;
  throw createAiProviderError(reply.incompleteReason || complaint, {
    reasonCode: diagnostics.reasonCode,
    stage: 'response-parse',
    providerId: reply.provider,
    model: reply.model,
    sample: diagnostics.safeExcerpt,
    diagnostics,
  });
}

// Where the local rules stop reading a card's text: a few unclear words resolved, or a long text read as a whole.
// Neither has a local substitute.
import { toPromptDocument } from '../../../game/ai/duel/assist-context.ts';
import { extractAnswer } from '../../../game/ai/replies/answer.ts';
import { createAiProviderError } from '../../../game/ai/replies/error.ts';
import { applyAtomicResolutionPatch } from '../../../game/authoring/effects/resolution-patch.ts';
import { createAtomicResolutionPrompt } from '../../../game/authoring/effects/resolution-request.ts';
import {
  ATOMIC_RESOLUTION_PATCH_SCHEMA,
  type ChineseEffectNormalization,
} from '../../../game/authoring/effects/types.ts';
import { EFFECT_TEXT_BATCHES } from '../../../game/authoring/hand-card/effect-text.ts';
import { OC_EFFECT_INTERPRETATION_SCHEMA } from '../../../game/authoring/interpretation/answer.ts';
import {
  buildOcEffectInterpretationBatches,
  mergeOcEffectInterpretationBatches,
} from '../../../game/authoring/interpretation/batches.ts';
import { buildOcEffectDslContract } from '../../../game/authoring/interpretation/contract.ts';
import type { OcSourceDocumentRecord } from '../../../game/authoring/interpretation/source-document.ts';
import {
  type OcInterpretationValidation,
  validateOcEffectInterpretation,
} from '../../../game/authoring/interpretation/validation.ts';
import { AI_PROVIDER_PREFLIGHT_TIMEOUT_MS, DUEL_AI_CHARACTER_TIMEOUT_MS } from '../limits.ts';
import { requestAiGoverned } from '../service/pipeline.ts';

const REMOTE_ONLY = {
  timeoutMs: DUEL_AI_CHARACTER_TIMEOUT_MS,
  preflightTimeoutMs: AI_PROVIDER_PREFLIGHT_TIMEOUT_MS,
  throwOnRemoteFailure: true,
};

export async function requestCustomDuelAtomicResolution(
  normalization: ChineseEffectNormalization,
  card: { cardId: string; cardName: string; cardText: string },
): Promise<ChineseEffectNormalization> {
  const request = createAtomicResolutionPrompt(normalization, card);
  if (request.fragments.length === 0) return normalization;
  const options = { ...REMOTE_ONLY, maxOutputTokens: 5000 };
  const reply = await requestAiGoverned('duel_atomic_effect_resolution', request, options);
  const patch = extractAnswer(reply, ATOMIC_RESOLUTION_PATCH_SCHEMA, 'AI 返回的原子效果补丁不是完整 JSON。');
  return applyAtomicResolutionPatch(normalization, patch);
}

/** One batch after the other: the first failure ends it, and those behind it are not paid for. */
export async function requestCustomDuelOcEffectInterpretation(
  sourceDocument: OcSourceDocumentRecord,
  { onBatchStart }: { onBatchStart(batch: { index: number; count: number }): void },
): Promise<OcInterpretationValidation> {
  const batches = buildOcEffectInterpretationBatches(sourceDocument, EFFECT_TEXT_BATCHES);
  const read: OcInterpretationValidation[] = [];
  for (const batch of batches) {
    onBatchStart({ index: read.length + 1, count: batches.length });
    read.push(await requestCustomDuelOcEffectInterpretationBatch(batch));
  }
  if (read[0] && read.length === 1) return { ...read[0], batchCount: 1 };
  const merged = mergeOcEffectInterpretationBatches(read, sourceDocument);
  if (merged.ok) return merged;
  throw createAiProviderError('AI 分批语义解释已返回，但合并后的来源、数值或 DSL 安全校验未通过。', {
    reasonCode: 'invalid-merged-oc-effect-interpretation',
    stage: 'semantic-merge',
    validationErrors: merged.errors,
    semanticValidation: merged,
  });
}

async function requestCustomDuelOcEffectInterpretationBatch(sourceDocument: OcSourceDocumentRecord) {
  const request = {
    sourceDocument: toPromptDocument(sourceDocument),
    dslContract: buildOcEffectDslContract(),
  };
  const options = { ...REMOTE_ONLY, maxOutputTokens: 8000 };
  const reply = await requestAiGoverned('duel_oc_effect_interpretation', request, options);
  const answer = extractAnswer(
    reply,
    OC_EFFECT_INTERPRETATION_SCHEMA,
    'AI 返回的真实 OC 语义解释不是完整 JSON。',
  );
  const validation = validateOcEffectInterpretation(answer, { sourceDocument });
  if (validation.ok) return validation;
  throw createAiProviderError('AI 已返回语义解释，但来源、数值或 DSL 安全校验未通过。', {
    reasonCode: 'invalid-oc-effect-interpretation',
    stage: 'semantic-validation',
    validationErrors: validation.errors,
    semanticValidation: validation,
  });
}

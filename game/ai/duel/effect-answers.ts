// The doors for a model's reading of a card's text: a few words resolved, or a long text taken apart.
import { applyAtomicResolutionPatch } from '../../authoring/effects/resolution-patch.ts';
import {
  ATOMIC_RESOLUTION_PATCH_SCHEMA,
  type ChineseEffectNormalization,
} from '../../authoring/effects/types.ts';
import { OC_EFFECT_INTERPRETATION_SCHEMA } from '../../authoring/interpretation/answer.ts';
import type { OcSourceDocumentRecord } from '../../authoring/interpretation/source-document.ts';
import {
  type OcInterpretationValidation,
  validateOcEffectInterpretation,
} from '../../authoring/interpretation/validation.ts';
import { extractAnswer, type WrittenReply } from '../replies/answer.ts';
import { createAiProviderError } from '../replies/error.ts';

/**
 * Refusal means throwing. The acceptance check ignores what is returned and takes any error as a
 * no, so a failure handed back as a value would count as accepted.
 */
export function readResolution(
  reply: WrittenReply,
  normalization: ChineseEffectNormalization,
): ChineseEffectNormalization {
  const patch = extractAnswer(reply, ATOMIC_RESOLUTION_PATCH_SCHEMA, 'AI 返回的原子效果补丁不是完整 JSON。');
  return applyAtomicResolutionPatch(normalization, patch);
}

export function readInterpretation(
  reply: WrittenReply,
  sourceDocument: OcSourceDocumentRecord,
): OcInterpretationValidation {
  const complaint = 'AI 返回的真实 OC 语义解释不是完整 JSON。';
  const answer = extractAnswer(reply, OC_EFFECT_INTERPRETATION_SCHEMA, complaint);
  // The validator reports failure in its result, which is turned into an error below. The
  // acceptance check passes a document rebuilt from ids and texts, with an empty `sourceText`,
  // ranges of 0 to 0 and 'unknown' hints; a rule that leaned on those would make its verdict
  // differ from the page's.
  const validation = validateOcEffectInterpretation(answer, { sourceDocument });
  if (validation.ok) return validation;
  throw createAiProviderError('AI 已返回语义解释，但来源、数值或 DSL 安全校验未通过。', {
    reasonCode: 'invalid-oc-effect-interpretation',
    stage: 'semantic-validation',
    validationErrors: validation.errors,
    semanticValidation: validation,
  });
}

// Where the local rules stop reading a card's text: a few unclear words resolved, or a long text read as a whole.
// Neither has a local substitute.
import { CREDIT_MODELS } from '../../../game/ai/credits.ts';
import { toPromptDocument } from '../../../game/ai/duel/assist-context.ts';
import { readInterpretation, readResolution } from '../../../game/ai/duel/effect-answers.ts';
import { createAiProviderError } from '../../../game/ai/replies/error.ts';
import { createAtomicResolutionPrompt } from '../../../game/authoring/effects/resolution-request.ts';
import type { ChineseEffectNormalization } from '../../../game/authoring/effects/types.ts';
import { EFFECT_TEXT_BATCHES } from '../../../game/authoring/hand-card/effect-text.ts';
import {
  buildOcEffectInterpretationBatches,
  mergeOcEffectInterpretationBatches,
} from '../../../game/authoring/interpretation/batches.ts';
import { buildOcEffectDslContract } from '../../../game/authoring/interpretation/contract.ts';
import type { OcSourceDocumentRecord } from '../../../game/authoring/interpretation/source-document.ts';
import type { OcInterpretationValidation } from '../../../game/authoring/interpretation/validation.ts';
import { AI_PROVIDER_PREFLIGHT_TIMEOUT_MS, DUEL_AI_CHARACTER_TIMEOUT_MS } from '../limits.ts';
import { getAiCreditModelChoice } from '../service/model-choice.ts';
import { requestAiGoverned } from '../service/pipeline.ts';
import { getAiProviderMode } from '../service/provider-settings.ts';

/**
 * Sends two kinds of effect request to a model and checks each reply against the material it was
 * asked about. Unclear fragments go out in a single request, while a long text is split into
 * batches that are read in turn and merged at the end. Finished batches are kept in a map shared
 * with the price estimate, so after a break both count only what is still open. These common
 * options make a remote failure throw.
 */
const REMOTE_ONLY = {
  timeoutMs: DUEL_AI_CHARACTER_TIMEOUT_MS,
  preflightTimeoutMs: AI_PROVIDER_PREFLIGHT_TIMEOUT_MS,
  throwOnRemoteFailure: true,
};

/**
 * The signal is split off from the card, so the prompt is built from the id, name and text alone
 * and the signal goes to the request.
 */
export async function requestCustomDuelAtomicResolution(
  normalization: ChineseEffectNormalization,
  { signal, ...card }: { cardId: string; cardName: string; cardText: string; signal?: AbortSignal },
): Promise<ChineseEffectNormalization> {
  const request = createAtomicResolutionPrompt(normalization, card);
  // Nothing is unclear, so the normalization goes back as it came and no request is made.
  if (request.fragments.length === 0) return normalization;
  const options = { ...REMOTE_ONLY, maxOutputTokens: 5000, signal };
  return readResolution(
    await requestAiGoverned('duel_atomic_effect_resolution', request, options),
    normalization,
  );
}

/** What has been read, and paid for, of a text whose reading broke off. The next try asks for the rest alone. */
const readBatches = new Map<string, OcInterpretationValidation>();

/**
 * Made into a string because a Map compares arrays by identity, and batches are built anew on each
 * call. With the segments in the key, two batches that share a hash stay apart.
 */
const keyOf = ({ sourceHash, segments }: OcSourceDocumentRecord): string =>
  JSON.stringify([sourceHash, segments]);

/** In credits; with an own key it costs none. */
export function priceOcEffectInterpretation(sourceDocument: OcSourceDocumentRecord): number {
  if (getAiProviderMode() !== 'default') return 0;
  const batches = buildOcEffectInterpretationBatches(sourceDocument, EFFECT_TEXT_BATCHES);
  // Uses the same split as the request itself, so the price matches what will be asked. With three
  // batches, one of them already read, and a model at 2 credits, the result is 2 × 2 = 4.
  const open = batches.filter((batch) => !readBatches.has(keyOf(batch)));
  return open.length * CREDIT_MODELS[getAiCreditModelChoice()].price;
}

export interface StartedBatch {
  /** From 1. */
  index: number;
  /**
   * Counts the whole split, including batches kept from an earlier try.
   */
  count: number;
  /**
   * The batch about to be read, not the whole document.
   */
  sourceDocument: OcSourceDocumentRecord;
}

/** One batch after the other: the first failure ends it, and those behind it are not paid for. */
export async function requestCustomDuelOcEffectInterpretation(
  sourceDocument: OcSourceDocumentRecord,
  { onBatchStart, signal }: { onBatchStart(batch: StartedBatch): void; signal?: AbortSignal },
): Promise<OcInterpretationValidation> {
  const batches = buildOcEffectInterpretationBatches(sourceDocument, EFFECT_TEXT_BATCHES);
  const read: OcInterpretationValidation[] = [];
  for (const batch of batches) {
    const key = keyOf(batch);
    // Kept batches are not announced but still move the index: if the first of three is kept, the
    // first announcement is 2 of 3.
    if (!readBatches.has(key))
      onBatchStart({ index: read.length + 1, count: batches.length, sourceDocument: batch });
    const answer =
      readBatches.get(key) ?? (await requestCustomDuelOcEffectInterpretationBatch(batch, signal));
    // Stored as soon as it has been read, so a failure in the next batch does not lose it.
    readBatches.set(key, answer);
    read.push(answer);
  }
  // Reached only when each batch has an answer. Clearing before the merge means that a try after a
  // failed merge asks for new readings instead of merging the same ones again.
  readBatches.clear();
  // A single batch already covers the text and needs no merge.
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

async function requestCustomDuelOcEffectInterpretationBatch(
  sourceDocument: OcSourceDocumentRecord,
  signal: AbortSignal | undefined,
) {
  const request = {
    sourceDocument: toPromptDocument(sourceDocument),
    dslContract: buildOcEffectDslContract(),
  };
  const options = { ...REMOTE_ONLY, maxOutputTokens: 8000, signal };
  // The reply is checked against the full batch record, not against the form made for the prompt.
  return readInterpretation(
    await requestAiGoverned('duel_oc_effect_interpretation', request, options),
    sourceDocument,
  );
}

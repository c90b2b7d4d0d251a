// From a model's reply to a candidate for the workbench. Whatever is less than a whole character, with every rule
// traced to the player's own words, is refused.
import { AI_DRAFT_SCHEMA, type ValidationIssue } from '../../authoring/character/types.ts';
import type {
  DesignedDraft,
  DraftStandardization,
  DuelAiSuggestion,
} from '../../authoring/drafts/candidate.ts';
import { prepareAiDraft } from '../../authoring/drafts/prepare.ts';
import { standardizeCharacterDraft } from '../../authoring/drafts/standardizer.ts';
import type { OcSourceDocumentRecord } from '../../authoring/interpretation/source-document.ts';
import { validateOcEffectInterpretation } from '../../authoring/interpretation/validation.ts';
import { type JsonRecord, recordOf, recordsOf } from '../../base/json.ts';
import { extractAnswer } from '../replies/answer.ts';
import { createAiProviderError } from '../replies/error.ts';
import { firstWords } from '../replies/reply-text.ts';
import { normalizeDuelAiSuggestion } from './suggestion.ts';

/**
 * Comes from the caller and not from the reply's own claims. Whether sourceDocument is present
 * decides if the interpretation has to be traced.
 */
export interface DraftOrigin {
  provider: string;
  model: string;
  /** An ISO time. */
  generatedAt: string;
  /** The words from which it was made; a draft that was pasted has none. */
  sourceDocument?: OcSourceDocumentRecord;
}

/**
 * The suggestion fills the form; the standardization carries the remaining report, without the
 * draft, which the suggestion already holds as aiDraft.
 */
export interface DesignedCharacter {
  suggestion: DuelAiSuggestion;
  standardization: DraftStandardization;
}

/**
 * Runs the gates in order: the strict draft check, tracing to the source, compiling the card
 * effects, then conversion for the form. The first gate that fails throws, so a caller gets a
 * whole character or an exception, not a part of one.
 */
export function designCharacter(answer: JsonRecord, origin: DraftOrigin): DesignedCharacter {
  const { draft, ...standardization } = standardizeCharacterDraft(prepareStrictDuelAiDraft(answer, origin));
  const { canApply, errors } = standardization;
  // The message quotes the first error; the full list travels in validationErrors for whoever
  // needs the details.
  if (!canApply)
    throw createAiProviderError(`AI 卡牌原子效果编译失败${errors[0] ? `：${errors[0].message}` : '。'}`, {
      reasonCode: 'invalid-atomic-card-effects',
      stage: 'atomic-standardize',
      validationErrors: errors,
    });
  // The whole answer goes along, not the envelope: generatedTerms is not among ENVELOPE_KEYS and
  // could not be read from the draft.
  const suggestion = normalizeDuelAiSuggestion(draft, answer);
  // A draft can pass the checks above and still have no cards to edit. This is a plain Error, so
  // it carries no reason code or stage.
  if (suggestion.specialHands.length === 0) throw new Error('严格角色草稿没有可编辑卡牌。');
  return { suggestion, standardization };
}

/**
 * Sends pasted text through the same gates as a reply. No source document is given, so the tracing
 * step is skipped, while the draft and card checks still apply.
 */
export function readPastedCharacter(text: string, generatedAt: string): DesignedCharacter {
  const pasted = { provider: 'manual', model: 'manual' };
  const answer = extractAnswer({ ...pasted, text }, AI_DRAFT_SCHEMA, '模型返回的结构化角色数据不可用。');
  // The model named in the pasted answer replaces the placeholder, so model must come after the
  // spread; the provider stays manual.
  return designCharacter(answer, { ...pasted, model: firstWords(answer.model, 'manual'), generatedAt });
}

/**
 * Joins up to the given number of issues into one line. An issue with an empty path and the
 * message 缺少名称 reads $：缺少名称; one without a message shows its code.
 */
export function listIssues(issues: readonly ValidationIssue[], most: number): string {
  return issues
    .slice(0, most)
    .map(({ path, message, code }) => `${path || '$'}：${message || code}`)
    .join('；');
}

/**
 * The top-level keys of a reply that the draft check gets to see. A new part of the reply must be
 * named here, or it is dropped before prepareAiDraft.
 */
const ENVELOPE_KEYS = ['schema', 'suggestion', 'sourceInterpretation', 'analysis', 'warnings', 'validation'];

/**
 * Yields a draft that can be saved, with its interpretation attached if there are source words to
 * trace it to.
 */
function prepareStrictDuelAiDraft(answer: JsonRecord, origin: DraftOrigin): DesignedDraft {
  const { provider, model, generatedAt, sourceDocument } = origin;
  // Drops unlisted top-level keys, among them the reply's own model, so that the model and time
  // passed below are those of the origin.
  const envelope = Object.fromEntries(Object.entries(answer).filter(([key]) => ENVELOPE_KEYS.includes(key)));
  const draft = prepareAiDraft(envelope, { model, generatedAt });
  const { errors } = draft.validation;
  // Up to five issues go into the message; without any, the sentence simply ends.
  if (!draft.canSave)
    throw createAiProviderError(
      `AI 角色草稿未通过严格校验${errors[0] ? `：${listIssues(errors, 5)}` : '。'}`,
      {
        reasonCode: 'invalid-character-draft',
        stage: 'response-validate',
        providerId: provider,
        model,
        validationErrors: errors,
      },
    );
  if (!sourceDocument) return draft;
  const semanticValidation = traceToSource(answer, sourceDocument);
  // The interpretation stored is the value returned by the validation, not the raw one from the
  // answer, so it has to follow the spread of the draft.
  return { ...draft, sourceDocument, sourceInterpretation: semanticValidation.value, semanticValidation };
}

/**
 * Returns a validation only if it is ok; both failures throw with the same stage but different
 * reason codes.
 */
function traceToSource(
  { sourceInterpretation, suggestion }: JsonRecord,
  sourceDocument: OcSourceDocumentRecord,
) {
  // A missing interpretation is told apart from a faulty one, so that a caller can see which of
  // the two happened.
  if (!sourceInterpretation)
    throw createAiProviderError('AI 角色草稿缺少可追溯的原文语义解释。', {
      reasonCode: 'missing-oc-source-interpretation',
      stage: 'semantic-validation',
    });
  // The interpretation may refer to cards, but the permitted ids are those of the cards in this
  // same answer. An id without words becomes an empty list, which flatMap removes.
  const validation = validateOcEffectInterpretation(sourceInterpretation, {
    sourceDocument,
    allowCardRefsForDirect: true,
    allowedCardIds: recordsOf(recordOf(suggestion).cards).flatMap(({ id }) => firstWords(id) || []),
  });
  if (validation.ok) return validation;
  throw createAiProviderError(
    `AI 原文语义解释未通过安全校验：${validation.errors[0]?.message || '未知错误'}`,
    {
      reasonCode: 'invalid-oc-source-interpretation',
      stage: 'semantic-validation',
      validationErrors: validation.errors,
    },
  );
}
